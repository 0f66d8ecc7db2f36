#pragma once

#include <optional>
#include <string>
#include <utility>

#include "engine/base/object.h"
#include "host/api/application.h"
#include "platform/device.h"

namespace Kestrova::Analytics::CLogger {

// The device and the build, as analytics names them. Reads cost nothing and are never old.
class AnalyticsAppInfo final : public engine::Object {
public:
    AnalyticsAppInfo(const App::IApplicationBuildInfo& buildInfo,
                     const App::SessionInfo::IApplicationSessionInfo& sessionInfo);

    const std::string& SessionId() const { return _sessionInfo.SessionId(); }
    const std::string& PlatformName() const { return Device().platformName; }
    // Without the last digit, which only tells the builds of one version apart.
    int VersionCode() const { return _buildInfo.VersionCode() / 10; }
    bool IsAdvertisingTrackingEnabled() const { return true; }
    bool IsRelease() const { return _buildInfo.IsRelease(); }
    // "1.2.3"
    std::string Version() const;
    const std::string& DeviceUniqueIdentifier() const { return Device().deviceId; }
    const std::string& OperatingSystem() const { return Device().systemName; }
    const std::string& DeviceModel() const { return Device().model; }
    std::string SystemLanguageIsoCode() const;
    const std::string& GraphicDeviceName() const { return Device().graphicsName; }
    platform::Reachability InternetReachability() const;
    int GraphicMemorySize() const { return Device().graphicsMemoryMb; }
    int SystemMemorySize() const { return Device().memoryMb; }
    // Width and height; none while there is no display.
    std::optional<std::pair<int, int>> ScreenResolution() const;

private:
    static const platform::DeviceFacts& Device();

    const App::IApplicationBuildInfo& _buildInfo;
    const App::SessionInfo::IApplicationSessionInfo& _sessionInfo;
};

}  // namespace Kestrova::Analytics::CLogger
