/*
 * Writes the settings it gets as one line of the log and keeps none of them; the two flags appear
 * there as 0 or 1.
 */
#include "platform/hang_supervisor.h"

#include <string>

#include "engine/base/log.h"

namespace platform {

void DesktopHangSupervisor::updateSettings(bool enabled, std::int32_t timeoutMs, std::int32_t intervalMs,
                                           std::int32_t action, bool sendEvent) {
    engine::logInfo("Hang supervisor: enabled=" + std::to_string(enabled) +
                    ", timeout=" + std::to_string(timeoutMs) + " ms, interval=" + std::to_string(intervalMs) +
                    " ms, action=" + std::to_string(action) + ", event=" + std::to_string(sendEvent));
}

}  // namespace platform
