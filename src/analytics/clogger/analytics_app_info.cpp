/*
 * Tells an analytics entry about the app and the device; device facts and reachability are asked
 * of the platform's current services on each call and not kept here, so a change shows in the next
 * entry.
 */
#include "analytics/api/analytics_app_info.h"

#include "core/api/device_utilities.h"
#include "platform/services.h"

namespace Kestrova::Analytics::CLogger {

AnalyticsAppInfo::AnalyticsAppInfo(const App::IApplicationBuildInfo& buildInfo,
                                   const App::SessionInfo::IApplicationSessionInfo& sessionInfo)
    : _buildInfo(buildInfo), _sessionInfo(sessionInfo) {}

const platform::DeviceFacts& AnalyticsAppInfo::Device() {
    return platform::Services::current().device;
}

// Major 2, minor 10 and patch 3 give "2.10.3". The parts aren't padded, so these texts don't sort
// in the order of the versions.
std::string AnalyticsAppInfo::Version() const {
    return std::to_string(_buildInfo.Major()) + "." + std::to_string(_buildInfo.Minor()) + "." +
           std::to_string(_buildInfo.Patch());
}

std::string AnalyticsAppInfo::SystemLanguageIsoCode() const {
    return LanguageUtility::GetIsoCode();
}

platform::Reachability AnalyticsAppInfo::InternetReachability() const {
    return platform::Services::current().reachability();
}

std::optional<std::pair<int, int>> AnalyticsAppInfo::ScreenResolution() const {
    const platform::DeviceFacts& device = Device();
    // One unknown side makes the whole unknown: 1080 by 0 gives nothing, and the entry then has no
    // resolution at all.
    if (device.screenWidth <= 0 || device.screenHeight <= 0) return std::nullopt;
    return std::pair(device.screenWidth, device.screenHeight);
}

}  // namespace Kestrova::Analytics::CLogger
