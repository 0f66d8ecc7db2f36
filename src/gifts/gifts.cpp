#include "gifts/api/gifts.h"

#include "data/api/record_catalog.h"
#include "features/api/feature_collection.h"
#include "gifts/level/end_level_reward_feature.h"
#include "gifts/level/in_game_rewards_feature.h"
#include "gifts/level/in_game_rewards_plugin.h"
#include "gifts/welcome/welcome_features.h"
#include "host/api/hosting.h"
#include "level/api/puzzle_plugin_catalog.h"

namespace Kestrova::Tillwick {
namespace {

void AddPlugin(InGameRewardsFeature& feature) {
    using Plugin = WordPuzzleInGameRewardsPlugin;
    const auto make = [&feature](std::optional<Plugin::StateDto> state) {
        return std::make_shared<Plugin>(feature, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::InGameRewards,
         [make](const NewPuzzle& puzzle) {
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::StateDto>>(
             "InGameRewards",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                 return plugin.GetState(game);
             },
             make)});
}

}  // namespace

void AddGiftFeatures(IServiceCollection& services) {
    using Features::AddFeature;
    using Features::FeatureContext;
    AddFeature<InGameRewardsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<InGameRewardsFeature>(provider.Get<FeatureContext>());
    });
    AddFeature<EndLevelRewardFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<EndLevelRewardFeature>(provider.Get<FeatureContext>());
    });
    services.AddSingleton<IEndLevelRewardFeature>([](IServiceProvider& provider) -> EndLevelRewardFeature& {
        return provider.Get<EndLevelRewardFeature>();
    });
    AddFeature<WelcomeBonusFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<WelcomeBonusFeature>(provider.Get<FeatureContext>());
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            AddPlugin(provider.Get<InGameRewardsFeature>());
            return engine::doneTask();
        },
        "InGameRewardsPlugin");
}

void AddGiftRecords(Data::RecordCatalog& catalog) {
    catalog.Add<InGameRewardConfig>();
    catalog.Add<EndLevelRewardConfig>();
    catalog.Add<WelcomeBonusConfig>();
}

}  // namespace Kestrova::Tillwick
