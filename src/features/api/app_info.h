#pragma once

#include <string>

#include "host/api/application.h"

namespace Kestrova::Tillwick {

// What the running application tells of itself in addresses and events.
class IAppInfo : public IAppConfig {
public:
    virtual std::string LoadingFunnelId() const = 0;
    virtual std::string GameFunnelId() const = 0;
    virtual std::string GameModeId() const = 0;
};

}  // namespace Kestrova::Tillwick
