/*
 * Wires the reward features into the program. AddRewardFeatures registers services, with factories
 * where a constructor needs more than the usual, and host initializers that later take the
 * finished features from the provider and connect them to placements, scene views and the puzzle
 * plugin catalog. Registration therefore comes first and nothing is resolved until a factory or an
 * initializer runs. The component types go through registerRewardTypes, a separate pass over the
 * engine's registry.
 */
#include "rewards/api/rewards.h"

#include "data/api/http_client.h"
#include "engine/base/type_info.h"
#include "features/api/bi_properties.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "player/api/owed_rewards.h"
#include "player/api/player2.h"
#include "rewards/boosters/in_game_boosters_feature.h"
#include "rewards/boosters/pregame_boosters_feature.h"
#include "rewards/chase/daily_chase_level_views.h"
#include "rewards/chase/daily_chase_plugin.h"
#include "rewards/chase/daily_chase_popups.h"
#include "rewards/daily/daily_bonus_popup.h"
#include "rewards/festival/playtime_festival_popup.h"
#include "rewards/level_reward/level_reward_feature.h"
#include "rewards/locations/location_reward_feature.h"
#include "rewards/points/progress_events.h"
#include "rewards/screens/auto_collect_popup.h"
#include "rewards/screens/dormant_calendar_popup.h"
#include "rewards/screens/reward_items_view.h"
#include "rewards/splash/dynamic_splash_screen.h"
#include "rewards/timed/hourly_bonus_button.h"
#include "rewards/timed/timed_rewards.h"

namespace Kestrova::Tillwick {
namespace {

// Teaches the puzzle catalog to build the daily chase plugin in two ways, for a new puzzle and
// from saved state. Both go through the same make, which looks up the campaign at the moment of
// the call, so a campaign that starts or ends after this registration is taken into account. The
// closures keep a reference to the feature, which must outlive their use.
void AddChasePlugin(DailyChaseFeature& feature) {
    using Plugin = WordPuzzleGameDailyChasePlugin;
    const auto make = [&feature](std::optional<Plugin::State> state) -> std::shared_ptr<Plugin> {
        // The plugin can't exist without a campaign. Throwing here stops a saved chase level from
        // being restored as if it were a plain one, and applies to a new chase puzzle as well.
        DailyChaseCampaign* campaign = feature.TryGetCampaign();
        if (campaign) return std::make_shared<Plugin>(*campaign, feature.Logger(), std::move(state));
        throw engine::Error::invalidOperation("Unable to restore the daily chase plugin.");
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::DailyChase,
         [make](const NewPuzzle& puzzle) {
             // Other level types get a null plugin. The empty braces are an empty optional,
             // meaning that there is no saved state to start from.
             return puzzle.Type == LevelType::DailyChase ? make({}) : nullptr;
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
             "DailyChase",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                 return plugin.GetState(game);
             },
             make)});
}

void AddDailyChase(IServiceCollection& services) {
    // A factory is needed because the constructor takes an HTTP client factory and options besides
    // the feature context. The options are local to the call and moved into the feature.
    Features::AddFeature<DailyChaseFeature>(services, [](IServiceProvider& provider) {
        DailyChaseOptions options;
        options.ContentKey = "DailyChase";
        options.TutorialLevelName = "0";
        return std::make_unique<DailyChaseFeature>(provider.Get<Features::FeatureContext>(),
                                                   provider.Get<Http::IHttpClientFactory>(),
                                                   std::move(options));
    });
    AddAlias<IDailyChaseFeature, DailyChaseFeature>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            // The initializer resolves the feature once and hands the same object to the plugin
            // catalog and to the popups, so both work on one campaign.
            auto& feature = provider.Get<DailyChaseFeature>();
            AddChasePlugin(feature);
            Presentation::DailyChasePopupAction::RegisterPlacements(provider.Get<PlacementCollection>(),
                                                                    feature);
        },
        "DailyChase");
}

void AddSplashScreen(IServiceCollection& services) {
    using namespace DynamicSplashScreen;
    // A singleton because two sides share it: the view gets it in the initializer below, the
    // feature in its factory. Separate objects would let the two drift apart.
    services.AddSingleton<DynamicSplashScreenSettings>(
        [](IServiceProvider&) { return std::make_unique<DynamicSplashScreenSettings>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            // A scene need not contain the splash view; without it nothing is initialized, and the
            // feature is registered all the same.
            if (auto* view = AM::Scene<DynamicSplashScreenView>())
                view->Initialize(provider.Get<DynamicSplashScreenSettings>(),
                                 provider.Get<Assets::IImageLoader>());
        },
        "SplashScreen");
    Features::AddFeature<DynamicSplashScreenFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<DynamicSplashScreenFeature>(provider.Get<Features::FeatureContext>(),
                                                            provider.Get<Assets::IImageLoader>(),
                                                            provider.Get<DynamicSplashScreenSettings>());
    });
}

// As long as the services live.
struct RewardHooks final : engine::Object {
    // Empty until the festival initializer stores what RegisterPlacements returns. Kept in a local
    // variable there, the subscription would end with the initializer.
    engine::Subscription festival;
};

// Besides the festival, this initializer pays owed rewards and registers the placements of the
// auto collect popup and the dormant calendar. That is why it is named RewardPlacements, and why
// it needs the player and the calendar feature to be registered too.
void AddFestival(IServiceCollection& services) {
    using PlaytimeFestival::PlaytimeFestivalFeature;
    Features::AddFeature<PlaytimeFestivalFeature>(services, [](IServiceProvider& provider) {
        // Find is used for the properties, as they may be absent; habit then answers 0 for any
        // name.
        const auto* properties = provider.Find<Segments::BiProperties::IBiPropertyCollection>();
        // Looks the property up anew at each call, so a value that has expired since the feature
        // was built counts as 0. A float value wins over an integer one: with no float and an
        // integer of 3 the result is 3.0, and with neither it is 0.
        const auto habit = [properties](const std::string& name) -> double {
            const auto property = properties ? properties->TryGetValue(name) : nullptr;
            if (!property || property->IsExpired()) return 0;
            return property->FloatValue().value_or(static_cast<double>(property->IntValue().value_or(0)));
        };
        return std::make_unique<PlaytimeFestivalFeature>(provider.Get<Features::FeatureContext>(), habit,
                                                         provider.Find<Analytics::IAnalyticsProvider>());
    });
    services.AddSingleton<RewardHooks>([](IServiceProvider&) { return std::make_unique<RewardHooks>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            provider.Get<RewardHooks>().festival =
                Presentation::PlaytimeFestivalPopupAction::RegisterPlacements(
                    placements, provider.Get<PlaytimeFestivalFeature>());
            // Runs before the auto collect action starts to listen for changes in the untold
            // rewards. Whatever is untold by then is still found, because the constructor of that
            // action adds up the whole list afresh.
            PayOwedRewards(provider.Get<IPlayer>());
            Presentation::AutoCollectRewardAction::RegisterPlacements(placements, provider.Get<IPlayer>());
            Presentation::DormantCalendarAction::RegisterPlacements(placements,
                                                                    provider.Get<DormantCalendarFeature>());
        },
        "RewardPlacements");
}

}  // namespace

// The order here is that of registration, not of use: factories and initializers resolve what they
// need later, from the provider. An alias makes a feature available under its interface; where
// there is none, as for PregameBoostersFeature, callers have to ask for the concrete type.
void AddRewardFeatures(IServiceCollection& services) {
    AddSplashScreen(services);
    Features::AddFeature<InGameBoostersFeature>(services);
    AddAlias<IInGameBoostersFeature, InGameBoostersFeature>(services);
    Features::AddFeature<PregameBoostersFeature>(services);
    AddTimedRewards(services);
    AddDailyChase(services);
    AddFestival(services);
    Features::AddFeature<LevelRewardFeature>(services);
    AddAlias<ILevelRewardFeature, LevelRewardFeature>(services);
    AddProgressEvents(services);
    Features::AddFeature<LocationRewardFeature>(services);
    AddAlias<ILocationRewardFeature, LocationRewardFeature>(services);
}

// AddRewardFeatures doesn't call this itself, so whoever sets up the services has to.
// DailyBonusFeature and Player2 must be registered by the time the initializer runs.
void AddDailyBonusPlacements(IServiceCollection& services) {
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            Presentation::DailyBonusAction::RegisterPlacements(provider.Get<PlacementCollection>(),
                                                               provider.Get<DailyBonusFeature>(),
                                                               provider.Get<Player2>());
        },
        "DailyBonusPlacements");
}

// Holds the reward components except those of the progress events, which
// registerProgressEventTypes adds in the middle of the list. A type belongs in one of the two
// lists, not in both.
void registerRewardTypes(engine::TypeRegistry& types) {
    types.add<Presentation::DailyRewardLampView>();
    types.add<Presentation::DailyRewardOfferView>();
    types.add<Presentation::DailyRewardTabItemView>();
    types.add<Presentation::MonthlyRewardsChestItem>();
    types.add<Presentation::MonthlyRewardsView>();
    types.add<Presentation::DailyBonusPopup>();
    types.add<Presentation::DailyBonusButtonController>();
    types.add<HourlyBonusButtonView>();
    types.add<HourlyBonusButtonController>();
    types.add<DynamicSplashScreen::DynamicSplashScreenView>();
    registerProgressEventTypes(types);
    types.add<Presentation::RewardItemsView>();
    types.add<Presentation::AutoCollectRewardPopup>();
    types.add<Presentation::DormantCalendarDayItemView>();
    types.add<Presentation::DormantCalendarPopup>();
    types.add<Presentation::PlaytimeFestivalCubeView>();
    types.add<Presentation::PlayTimeFestivalPopup>();
    types.add<Presentation::PlaytimeFestivalLobbyButtonController>();
    types.add<Presentation::DailyChaseMilestoneView>();
    types.add<Presentation::DailyChaseLevelProgressView>();
    types.add<Presentation::DailyChaseLevelButtonController>();
    types.add<Presentation::DailyChaseTutorial>();
    types.add<Presentation::DailyChaseController>();
    types.add<Presentation::DailyChaseLobbyButtonController>();
    types.add<Presentation::DailyChaseLobbyTutorial>();
    types.add<Presentation::DailyChaseLobbyTooltip>();
    types.add<Presentation::DailyChaseCompletedPopup>();
    types.add<Presentation::DailyChaseRewardPopup>();
    types.add<Presentation::BeesForRvPopup>();
}

}  // namespace Kestrova::Tillwick
