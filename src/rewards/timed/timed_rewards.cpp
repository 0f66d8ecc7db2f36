/*
 * Registers the timed reward features with the service collection, and their configuration records
 * with the catalog. Each feature comes from a factory that fetches the context and builds the
 * analytics adapter when it is called. A new feature of this kind needs an entry in both
 * functions.
 */
#include "rewards/timed/timed_rewards.h"

#include "data/api/record_catalog.h"
#include "features/api/feature_collection.h"
#include "rewards/timed/timed_reward_analytics.h"

namespace Kestrova::Tillwick {

using Analytics::IAnalyticsProvider;
using Features::FeatureContext;

void AddTimedRewards(IServiceCollection& services) {
    Features::AddFeature<DailyBonusFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<DailyBonusFeature>(
            provider.Get<FeatureContext>(),
            std::make_shared<DailyBonusAnalytics>(provider.Find<IAnalyticsProvider>()));
    });
    // Asks the provider for the daily bonus feature, so that one must be registered in the same
    // collection. The adapter is of the same class as above, but an instance of its own.
    Features::AddFeature<MonthlyRewardsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<MonthlyRewardsFeature>(
            provider.Get<FeatureContext>(), provider.Get<DailyBonusFeature>(),
            std::make_shared<DailyBonusAnalytics>(provider.Find<IAnalyticsProvider>()));
    });
    Features::AddFeature<DormantCalendarFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<DormantCalendarFeature>(
            provider.Get<FeatureContext>(),
            std::make_shared<DormantCalendarAnalytics>(provider.Find<IAnalyticsProvider>()));
    });
    Features::AddFeature<HourlyBonusFeature>(services, [](IServiceProvider& provider) {
        auto& context = provider.Get<FeatureContext>();
        auto feature = std::make_unique<HourlyBonusFeature>(
            context,
            std::make_shared<HourlyBonusAnalytics>(provider.Find<IAnalyticsProvider>(), context.AppInfo));
        // Set before the feature is handed out, so that no reward can be paid without it. The
        // other features get no modifier here.
        feature->RewardModifier = std::make_shared<HourlyBonusRewardModifier>(context.Player.Inventory());
        return feature;
    });
}

void AddTimedRewardRecords(Data::RecordCatalog& catalog) {
    catalog.Add<DailyBonusConfig>();
    catalog.Add<MonthlyRewardsConfig>();
    catalog.Add<DormantCalendarConfig>();
    catalog.Add<HourlyBonusConfig>();
}

}  // namespace Kestrova::Tillwick
