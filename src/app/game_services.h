#pragma once

#include "engine/base/task.h"
#include "host/api/service_collection.h"

namespace Kestrova::Configuration {
class IConfiguration;
}

// What the application root registers for the game, in this order. Each feature is made when it is first asked for, and
// initialized with the host in the order of its registration.

namespace Kestrova::Tillwick {

// The flow's state machine with all its states.
void AddStates(IServiceCollection& services);
// Pictures, prices, the player's country, and what else serves all features.
void AddGameServices(IServiceCollection& services, const Configuration::IConfiguration& configuration);
void AddFeatureContext(IServiceCollection& services);
// `playerReady` ends when the player's record can be saved.
void AddFeatures(IServiceCollection& services, const Configuration::IConfiguration& configuration,
                 engine::Task<void> playerReady);

}  // namespace Kestrova::Tillwick
