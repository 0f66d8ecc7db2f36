#pragma once

#include <cstdint>

namespace platform {

// The watcher that the platform runs beside the application to notice that it hangs.
class IHangSupervisor {
public:
    virtual ~IHangSupervisor() = default;
    // `action`: 0 nothing, 1 restart, 2 kill.
    virtual void updateSettings(bool enabled, std::int32_t timeoutMs, std::int32_t intervalMs,
                                std::int32_t action, bool sendEvent) = 0;
};

// The desktop has its own watcher for programs that don't answer, so this one only logs what it was asked.
class DesktopHangSupervisor final : public IHangSupervisor {
public:
    void updateSettings(bool enabled, std::int32_t timeoutMs, std::int32_t intervalMs, std::int32_t action,
                        bool sendEvent) override;
};

}  // namespace platform
