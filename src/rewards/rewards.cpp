#include "rewards/api/rewards.h"

#include "features/api/feature_collection.h"
#include "rewards/boosters/in_game_boosters_feature.h"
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
}

}  // namespace Kestrova::Tillwick
