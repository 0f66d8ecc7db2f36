#include "rewards/api/rewards.h"

#include "features/api/feature_collection.h"
#include "rewards/boosters/in_game_boosters_feature.h"
#include "rewards/locations/location_reward_feature.h"
#include "rewards/timed/timed_rewards.h"

namespace Kestrova::Tillwick {

void AddRewardFeatures(IServiceCollection& services) {
    Features::AddFeature<InGameBoostersFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<InGameBoostersFeature>(provider.Get<Features::FeatureContext>());
    });
    services.AddSingleton<IInGameBoostersFeature>([](IServiceProvider& provider) -> InGameBoostersFeature& {
        return provider.Get<InGameBoostersFeature>();
    });
    AddTimedRewards(services);
    Features::AddFeature<LocationRewardFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<LocationRewardFeature>(provider.Get<Features::FeatureContext>());
    });
    services.AddSingleton<ILocationRewardFeature>([](IServiceProvider& provider) -> LocationRewardFeature& {
        return provider.Get<LocationRewardFeature>();
    });
}

}  // namespace Kestrova::Tillwick
