/*
 * Wires level rush, the quest with its pass, the saga, exclusive items and rooms into the service
 * collection. AddSeasonalFeatures registers factories, which take what they need from the provider
 * when they are called, and host initializers, which fetch the finished services and connect them
 * to the puzzle plugin catalog and the placements. Features and their hooks are therefore
 * registered side by side but joined only once a provider exists. Two further entry points work
 * without services: one adds configuration record types to a catalog, the other adds view and
 * controller types to the engine's registry.
 */
#include "seasonal/api/seasonal.h"

#include "analytics/api/analytics.h"
#include "data/api/configuration.h"
#include "data/api/http_factory.h"
#include "data/api/record_catalog.h"
#include "engine/base/session.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "seasonal/exclusive/exclusive_items_screens.h"
#include "seasonal/level_rush/level_rush_farm.h"
#include "seasonal/level_rush/level_rush_in_level.h"
#include "seasonal/level_rush/level_rush_screens.h"
#include "seasonal/quest/seasonal_quest_plugin.h"
#include "seasonal/quest/seasonal_quest_screens.h"
#include "seasonal/rooms/season_room_controller.h"
#include "seasonal/rooms/seasonal_map.h"
#include "seasonal/rooms/seasonal_options.h"
#include "seasonal/rooms/seasonal_room_actions.h"
#include "seasonal/rooms/seasonal_room_buttons.h"
#include "seasonal/rooms/seasonal_room_tasks.h"
#include "seasonal/rooms/seasonal_share.h"
#include "seasonal/rooms/tasks_buttons_popup.h"
#include "seasonal/saga/saga_lobby.h"
#include "seasonal/saga/saga_lock_screen.h"
#include "seasonal/saga/saga_map.h"

namespace Kestrova::Tillwick {
namespace {

// Adds one catalog entry with two ways to get a plugin: a factory for new puzzles and a serializer
// for saved ones. Both build it through the same lambda, so a new constructor argument has to be
// supplied in one place only.
void AddRushPlugin(LevelRushFeature& feature) {
    using Plugin = WordPuzzleLevelRushPlugin;
    // Capturing the reference parameter binds to the feature itself, so the copies of this lambda
    // held by the catalog still work after the function returns. The feature has to outlive those
    // copies.
    const auto make = [&feature](std::optional<Plugin::State> state) {
        return std::make_shared<Plugin>(feature, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::LevelRush,
         [make](const NewPuzzle& puzzle) {
             // A DailyChase puzzle gets a null plugin. For other types the braces make an empty
             // optional, so the plugin starts without an earlier state; one restored from a save
             // can pass its state through the same parameter.
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
             "LevelRush",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame&) { return plugin.GetState(); },
             make)});
}

// Follows the pattern of AddRushPlugin, with the quest's own place and serializer name. The
// feature is again held by reference and has to outlive the catalog entry.
void AddQuestPlugin(SeasonalQuestFeature& feature) {
    using Plugin = WordPuzzleSeasonalQuestPlugin;
    const auto make = [&feature](std::optional<Plugin::State> state) {
        return std::make_shared<Plugin>(feature, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::SeasonalQuest,
         [make](const NewPuzzle& puzzle) {
             // The same exclusion as for level rush: DailyChase puzzles carry no quest plugin, and
             // a new puzzle starts with no state.
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
             "SeasonalQuest",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                 // Unlike the rush plugin, this one needs the running game to produce its state,
                 // so the game is passed on instead of being ignored.
                 return plugin.GetState(game);
             },
             make)});
}

// Registers the collectable items and the pass beside the quest because the quest's factory asks
// for both. Leaving either out would leave SeasonalQuestFeature without a constructor argument.
void AddQuest(IServiceCollection& services) {
    using Features::FeatureContext;
    Features::AddFeature<InGameCollectableItemsFeature>(services);
    Features::AddFeature<PipkinsPassFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<PipkinsPassFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>(),
            provider.Find<Analytics::IAnalyticsProvider>());
    });
    // Lets other code depend on the interface alone. The concrete type stays registered too, since
    // the quest's factory asks for PipkinsPassFeature by class.
    AddAlias<IPipkinsPassFeature, PipkinsPassFeature>(services);
    Features::AddFeature<SeasonalQuestFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<SeasonalQuestFeature>(
            provider.Get<FeatureContext>(), provider.Get<InGameCollectableItemsFeature>(),
            provider.Get<PipkinsPassFeature>(), provider.Get<Assets::IImageLoader>(),
            provider.Find<Analytics::IAnalyticsProvider>());
    });
    AddAlias<ISeasonalQuestFeature, SeasonalQuestFeature>(services);
    // The catalog and the placements take the feature object itself, so this work waits for a
    // provider instead of being done during registration.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            // One reference serves both calls, so the plugin in the puzzle and the placements work
            // on the same quest.
            auto& feature = provider.Get<SeasonalQuestFeature>();
            AddQuestPlugin(feature);
            Presentation::SeasonalQuestAction::RegisterPlacements(provider.Get<PlacementCollection>(),
                                                                  feature);
        },
        "SeasonalQuest");
}

void AddSaga(IServiceCollection& services) {
    Features::AddFeature<SagaFeature>(services, [](IServiceProvider& provider) {
        // The level bank is built inside the factory because its asset address, logging and HTTP
        // clients all come from the provider. The feature receives the finished bank and needs to
        // know nothing of where the levels are kept.
        return std::make_unique<SagaFeature>(
            provider.Get<Features::FeatureContext>(),
            LevelBank::CreateShippedLevelBank(
                "saga/saga.json", Configuration::GetAssetsUrl(provider.Get<IConfiguration>()),
                provider.Get<Logging::ILoggerFactory>(), provider.Get<Http::IHttpClientFactory>()),
            provider.Find<Analytics::IAnalyticsProvider>());
    });
    AddAlias<ISagaFeature, SagaFeature>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            Presentation::AddSagaPlacements(provider.Get<PlacementCollection>(), provider.Get<SagaFeature>());
        },
        "Saga");
}

// Works in two stages: the feature is built from the placements, then the action from the
// placements and the feature. The initializer asks only for the action, and the feature is created
// on the way.
void AddExclusiveItems(IServiceCollection& services) {
    using Presentation::ExclusiveItemAction;
    Features::AddFeature<ExclusiveItemsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<ExclusiveItemsFeature>(provider.Get<Features::FeatureContext>(),
                                                       provider.Get<PlacementCollection>());
    });
    services.AddSingleton<ExclusiveItemAction>([](IServiceProvider& provider) {
        return std::make_unique<ExclusiveItemAction>(provider.Get<PlacementCollection>(),
                                                     provider.Get<ExclusiveItemsFeature>());
    });
    // The result is dropped on purpose: asking for the action is what gets it constructed. Without
    // this request its factory would wait until some other code wanted it.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<ExclusiveItemAction>(); }, "ExclusiveItems");
}

void AddRooms(IServiceCollection& services) {
    Features::AddFeature<SeasonalRoomsFeature>(services);
    AddAlias<ISeasonalRoomsFeature, SeasonalRoomsFeature>(services);
    // Registered directly under its interface, so it needs no alias, but code can't ask for
    // IndicatorsController by class. Its factory uses the concrete rooms feature, not
    // ISeasonalRoomsFeature.
    services.AddSingleton<IIndicatorsController>([](IServiceProvider& provider) {
        return std::make_unique<IndicatorsController>(provider.Get<SeasonalRoomsFeature>());
    });
    // Both registrations need just the placement collection, so this initializer doesn't itself
    // ask for the rooms feature.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            OpenSeasonalViewAction::RegisterPlacements(placements);
            Presentation::TasksButtonsPopupAction::RegisterPlacements(placements);
        },
        "SeasonalRooms");
}

// As long as the services live.
struct Hooks final : engine::Object {
    // Owns the subscriptions that AddLevelRushHooks returns; destroying this object destroys them
    // as well.
    std::vector<engine::Subscription> all;
};

}  // namespace

// Level rush is registered here directly, the other features through their helpers. Each helper
// keeps a feature together with its aliases and initializer, so one can be changed or removed
// without touching the rest.
void AddSeasonalFeatures(IServiceCollection& services) {
    Features::AddFeature<LevelRushFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<LevelRushFeature>(provider.Get<Features::FeatureContext>(),
                                                  provider.GetAll<Tournaments::ITrophyTournaments>(),
                                                  provider.Find<Analytics::IAnalyticsProvider>());
    });
    // A singleton holder is needed because the initializer is a function that returns: a local
    // list of subscriptions would be gone as soon as it ended.
    services.AddSingleton<Hooks>([](IServiceProvider&) { return std::make_unique<Hooks>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& feature = provider.Get<LevelRushFeature>();
            AddRushPlugin(feature);
            // The assignment replaces the whole list. Hooks from another source have to be
            // appended after it, or they would be lost here.
            provider.Get<Hooks>().all =
                Presentation::AddLevelRushHooks(provider.Get<PlacementCollection>(), feature);
        },
        "LevelRushHooks");
    AddQuest(services);
    AddSaga(services);
    AddExclusiveItems(services);
    AddRooms(services);
}

// Adds types only; no configuration is read at this point. The quest, the pass and the saga have
// no record type of their own in this list.
void AddSeasonalRecords(Data::RecordCatalog& catalog) {
    catalog.Add<ExclusiveItemConfig>();
    catalog.Add<LevelRushConfig>();
    catalog.Add<InGameCollectableItemConfig>();
    catalog.Add<SeasonalRoomConfig>();
}

// Registers classes with the engine by type, without creating an object. The entries are grouped
// by feature: exclusive items, level rush, saga, rooms and sharing, then the quest with its pass.
// A new class belongs in its group.
void registerSeasonalTypes(engine::TypeRegistry& types) {
    types.add<Presentation::ExclusiveItemItemController>();
    types.add<Presentation::ExclusiveItemPanel>();
    types.add<Presentation::ExclusiveItemProgress>();
    types.add<Presentation::ExclusiveLocationTitle>();
    types.add<Presentation::ExclusiveItemsVistasController>();
    types.add<Presentation::LevelRushDropdownIconController>();
    types.add<Presentation::LevelRushBuyTimePopup>();
    types.add<Presentation::LevelRushRewardView>();
    types.add<Presentation::LevelRushStageView>();
    types.add<Presentation::LevelRushMainPopup>();
    types.add<Presentation::LevelRushCompletePopup>();
    types.add<Presentation::LevelRushLobbyButtonController>();
    types.add<Presentation::SagaInfoView>();
    types.add<Presentation::SagaLevelSlot>();
    types.add<Presentation::SagaMainPopup>();
    types.add<Presentation::SagaLockScreenPopup>();
    types.add<Presentation::SagaLessonNight>();
    types.add<Presentation::SagaLobbyButtonController>();
    // This type and TaskButtonsLocations come from the Vistas namespace, while the others here are
    // in Presentation.
    types.add<Vistas::SeasonRoomController>();
    types.add<Presentation::SeasonalRoomButtonController>();
    types.add<Presentation::SeasonalRoomReturnButton>();
    types.add<Presentation::SeasonalInfoButton>();
    types.add<Presentation::SeasonalRoomTaskButtonView>();
    types.add<Presentation::SeasonalRoomTaskButtonController>();
    types.add<Presentation::SeasonalRoomTaskPopup>();
    types.add<Vistas::TaskButtonsLocations>();
    types.add<Presentation::TaskButton>();
    types.add<Presentation::TasksButtonsPopup>();
    types.add<Presentation::SeasonalShareButtonController>();
    types.add<Presentation::ShareSeasonalPopup>();
    types.add<Presentation::SeasonalNavigationItemUI>();
    types.add<Presentation::SeasonalNavigationItemTransition>();
    types.add<Presentation::SeasonalTabController>();
    types.add<Presentation::SeasonalOptionsScreenPopupButtonView>();
    types.add<Presentation::SeasonalOptionsScreenPopup>();
    types.add<Presentation::UILooseProgressHint>();
    types.add<Presentation::SeasonalQuestItemTooltipView>();
    types.add<Presentation::SeasonalQuestRewardItemView>();
    types.add<Presentation::SeasonalQuestLevelView>();
    types.add<Presentation::SeasonalQuestPopup>();
    types.add<Presentation::PipkinsPassPopup>();
    types.add<Presentation::SeasonalQuestButtonController>();
    types.add<Presentation::QuestItemDropdownIconController>();
}

}  // namespace Kestrova::Tillwick
