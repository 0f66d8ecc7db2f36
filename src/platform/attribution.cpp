#include "platform/attribution.h"

#include "engine/base/async.h"

namespace platform {

engine::Task<std::optional<IAttribution::InstallReferrer>> DesktopAttribution::installReferrer() {
    co_await engine::nextFrame();
    co_return std::nullopt;
}

}  // namespace platform
