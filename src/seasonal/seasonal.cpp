#include "seasonal/api/seasonal.h"

#include "analytics/api/analytics.h"
#include "data/api/record_catalog.h"
#include "engine/base/session.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "seasonal/level_rush/level_rush_screens.h"

namespace Kestrova::Tillwick {
namespace {

void AddRushPlugin(LevelRushFeature& feature) {
    using Plugin = WordPuzzleLevelRushPlugin;
    const auto make = [&feature](std::optional<Plugin::State> state) {
        return std::make_shared<Plugin>(feature, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::LevelRush,
         [make](const NewPuzzle& puzzle) {
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
             "LevelRush",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame&) { return plugin.GetState(); },
             make)});
}

// As long as the services live.
struct Hooks final : engine::Object {
    std::vector<engine::Subscription> all;
};

}  // namespace

void AddSeasonalFeatures(IServiceCollection& services) {
    Features::AddFeature<LevelRushFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<LevelRushFeature>(provider.Get<Features::FeatureContext>(),
                                                  provider.Find<Analytics::IAnalyticsProvider>());
    });
    services.AddSingleton<Hooks>([](IServiceProvider&) { return std::make_unique<Hooks>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& feature = provider.Get<LevelRushFeature>();
            AddRushPlugin(feature);
            provider.Get<Hooks>().all =
                Presentation::AddLevelRushHooks(provider.Get<PlacementCollection>(), feature);
        },
        "LevelRushHooks");
}

void AddSeasonalRecords(Data::RecordCatalog& catalog) {
    catalog.Add<LevelRushConfig>();
}

void registerSeasonalTypes(engine::TypeRegistry& types) {
    types.add<Presentation::LevelRushDropdownIconController>();
    types.add<Presentation::LevelRushBuyTimePopup>();
    types.add<Presentation::LevelRushStageView>();
    types.add<Presentation::LevelRushMainPopup>();
    types.add<Presentation::LevelRushCompletePopup>();
    types.add<Presentation::LevelRushLobbyButtonController>();
}

}  // namespace Kestrova::Tillwick
