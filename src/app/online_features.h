#pragma once

#include <vector>

#include "engine/base/event.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// Lets the features that need the network stand still while there is none, and go on when it is back. It
// follows the connection, returns to the lobby, and purchases that free the player from ads. During a level
// nothing changes: the connection isn't even looked at then.
class OnlineFeatures final {
public:
    explicit OnlineFeatures(IServiceProvider& services);

    void UpdateFeaturesPausedState(bool haveConnection, bool noAdsActive);

private:
    void ConnectionChanged();
    void Update();

    IServiceProvider& _services;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
