#pragma once

#include <vector>

#include "cloud/profiles/user_profile_feature.h"
#include "engine/base/event.h"

namespace Kestrova::Tillwick {

// Tells the feature what happens in the game, from the start of the services to their end.
class UserProfileController final : public engine::Object {
public:
    UserProfileController(UserProfileFeature& feature, class Player& player);

private:
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
