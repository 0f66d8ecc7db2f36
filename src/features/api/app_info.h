#pragma once

#include <string>

#include "host/api/application.h"

namespace Kestrova::Tillwick {

// What the running application tells of itself in addresses and events, and what others decide by.
class IAppInfo : public IAppConfig {
public:
    // The flow of this start, and that of the level that is being played.
    virtual std::string LoadingFunnelId() const = 0;
    virtual std::string GameFunnelId() const = 0;
    // "in_level", "lobby", "seasonal", or empty.
    virtual std::string GameModeId() const = 0;
    virtual std::string SessionId() const = 0;
    virtual std::string PlatformName() const = 0;
    virtual std::string Idfa() const = 0;  // the advertising id; empty for none
    virtual int VersionCode() const = 0;
    int VersionCodeNoPatch() const { return VersionCode() / 100; }
    // Loading is over, however it went.
    virtual bool IsInitialized() const = 0;
    virtual bool IsRelease() const = 0;
    virtual bool IsDegradedMode() const = 0;  // a weak device: fewer effects, lower resolution
    virtual bool IsFirstRun() const = 0;
    virtual bool IsInLevel() const = 0;
};

}  // namespace Kestrova::Tillwick
