#pragma once

#include <string>

#include "engine/base/datetime.h"

namespace Kestrova::App {

class IApplicationBuildInfo {
public:
    virtual ~IApplicationBuildInfo() = default;
    virtual int Major() const = 0;
    virtual int Minor() const = 0;
    virtual int Patch() const = 0;
    virtual const std::string& MajorMinorPatch() const = 0;
    virtual int VersionCode() const = 0;
    virtual bool IsRelease() const = 0;
};

}  // namespace Kestrova::App

namespace Kestrova::App::SessionInfo {

// This run of the application on this device.
class IApplicationSessionInfo {
public:
    virtual ~IApplicationSessionInfo() = default;
    // 18 digits, new for each run.
    virtual const std::string& SessionId() const = 0;
    // The number of earlier runs: 0 in the first one.
    virtual int SessionIndex() const = 0;
    // The time that the application has been in front.
    virtual engine::TimeSpan SessionTimer() const = 0;
};

}  // namespace Kestrova::App::SessionInfo

namespace Kestrova::App::CountryCode {

class IPlayerCountryCodeUpdater {
public:
    virtual ~IPlayerCountryCodeUpdater() = default;
    // Brings the player's country up to date, in the background. Asks the services at most once an hour.
    virtual void Update() = 0;
};

}  // namespace Kestrova::App::CountryCode

namespace Kestrova::Tillwick {

// Texts that take part in the addresses of content; empty unless the configuration asset overrides them.
class IAppConfig {
public:
    virtual ~IAppConfig() = default;
    virtual std::string UserName() const = 0;
    virtual std::string VersionTag() const = 0;
    virtual std::string PlatformTag() const = 0;
};

}  // namespace Kestrova::Tillwick
