/*
 * Connects the gift features to the rest of the game: it registers them as services, adds their
 * puzzle plugins and turns notifications, push messages and links into popup actions.
 * AddGiftFeatures registers the services and the host initializers, and these take the finished
 * features from the provider to attach plugins and listeners. Subscriptions made on the way are
 * gathered in the single GiftHooks object. AddGiftRecords and registerGiftTypes fill two separate
 * catalogs, for config records and for engine types.
 */
#include "gifts/api/gifts.h"
#include "ui/api/popup_id.h"

#include "cloud/api/cloud.h"
#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "gifts/bubble/bubble_gift_plugin.h"
#include "gifts/bubble/bubble_gift_screens.h"
#include "gifts/flying/farm_gift.h"
#include "gifts/flying/gift_popups.h"
#include "gifts/level/end_level_reward_feature.h"
#include "gifts/level/in_game_rewards_feature.h"
#include "gifts/level/in_game_rewards_plugin.h"
#include "gifts/offers/offer_reward_popup.h"
#include "gifts/views/stamp_item.h"
#include "gifts/views/vip_reward_popup.h"
#include "gifts/waiting/gift_actions.h"
#include "gifts/welcome/welcome_features.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "host/api/service_alias.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {
namespace {

// Adds one catalog entry with two ways to a plugin: the first makes it for a new puzzle, the
// second restores it from saved state. Both keep a reference to the feature, which therefore has
// to outlive the catalog's use of them.
void AddPlugin(InGameRewardsFeature& feature) {
    using Plugin = WordPuzzleInGameRewardsPlugin;
    // Shared by both ways: an empty state means a fresh plugin, a filled one comes from the
    // serializer.
    const auto make = [&feature](std::optional<Plugin::StateDto> state) {
        return std::make_shared<Plugin>(feature, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::InGameRewards,
         [make](const NewPuzzle& puzzle) {
             // DailyChase puzzles get no plugin, and null says so.
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::StateDto>>(
             "InGameRewards",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                 return plugin.GetState(game);
             },
             make)});
}

// As long as the services live.
struct GiftHooks final : engine::Object {
    // The handlers behind these hold references to features and placements, so they belong with
    // the services and not with the initializer that makes them.
    std::vector<engine::Subscription> all;
};

// A gift of a notification is shown when the player comes by it, and when it arrives while he plays.
void ListenToNotifications(GiftsFeature& feature, PlacementCollection& placements, GiftHooks& hooks) {
    auto& notifications = platform::Services::current().notifications;
    // Without a notification service neither listener below is set up.
    if (!notifications) return;
    // Copied into both listeners, which outlive this call. It captures only the feature, itself a
    // reference to a service; a local variable captured the same way would dangle.
    const auto take = [&](const platform::Notification& notification) -> ActionPtr {
        // One funnel runs through collecting the gift and showing it, so both steps are tracked
        // together.
        const auto funnel = std::make_shared<Tracking::Funnel>();
        const auto item = feature.TryCollectNotificationGift(notification, funnel);
        // A notification that yields no gift gives a null action.
        if (!item) return nullptr;
        using Data = TillwickShared::UI::UIBonusPopupInData;
        return std::make_shared<Marrowtap::PopupAction>(PopupID::bonuses, Data{*item, nullptr, funnel},
                                                        nullptr, funnel);
    };
    hooks.all.push_back(
        notifications->received.subscribe([&placements, take](const platform::Notification& notification) {
            // While the game runs there is no queue to join, so the action is invoked directly,
            // and only if there is one.
            if (ActionPtr action = take(notification)) placements.Invoke(std::move(action));
        }));
    // The notification that opened the game is asked for when AppLoaded fires, so that its popup
    // takes its place in that placement's queue.
    placements["AppLoaded"].AddListener([take](IUiActionQueue& queue, PlacementArgs&) {
        if (const auto opened = platform::Services::current().notifications->openedBy())
            queue.Add(take(*opened));
    });
}

// A push message by which the player has come may bring a gift, as a link does.
void ListenToPushMessages(GiftsFeature& feature, PlacementCollection& placements, IFirebaseApi& cloud,
                          GiftHooks& hooks) {
    // Outlives this call like the handlers above, and its captures are references to services. A
    // message whose reward value leads to no action is passed over.
    hooks.all.push_back(cloud.MessageReceived.subscribe([&](const FirebaseMessageReceivedEventArgs& message) {
        if (ActionPtr action = DeeplinkGiftAction::FromDeeplink(message.Value("reward"), feature, nullptr,
                                                                std::make_shared<Tracking::Funnel>()))
            placements.Invoke(std::move(action));
    }));
}

void AddWaitingGifts(IServiceCollection& services) {
    // A singleton, so the initializer below adds to the same list that the services keep alive.
    services.AddSingleton<GiftHooks>([](IServiceProvider&) { return std::make_unique<GiftHooks>(); });
    // Needs its own factory, because the feature takes sign-in and user data besides the usual
    // context.
    Features::AddFeature<GiftsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<GiftsFeature>(provider.Get<Features::FeatureContext>(),
                                              provider.Get<ISignInApi>(), provider.Get<IUserDataAccess>());
    });
    AddAlias<IGiftsFeature, GiftsFeature>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& feature = provider.Get<GiftsFeature>();
            auto& placements = provider.Get<PlacementCollection>();
            auto& hooks = provider.Get<GiftHooks>();
            // Registering links returns a subscription that has to be kept; the invite placements
            // on the next line return nothing to hold.
            hooks.all.push_back(
                DeeplinkGiftAction::RegisterPlacements(placements, feature, provider.Get<IDeeplinkApi>()));
            InviteGiftAction::RegisterPlacements(placements, feature);
            ListenToNotifications(feature, placements, hooks);
            ListenToPushMessages(feature, placements, provider.Get<IFirebaseApi>(), hooks);
            hooks.all.push_back(ListenToOfferRewards(placements));
        },
        "WaitingGifts");
}

// Both features need only the context, so no factory is given. The initializer adds the payment at
// start for a player who installed the app but never returned to its popup.
void AddFlyingGifts(IServiceCollection& services) {
    Features::AddFeature<InGameRVGiftFeature>(services);
    Features::AddFeature<InGameInstallGiftFeature>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            Presentation::RegisterInstallGiftReward(provider.Get<PlacementCollection>(),
                                                    provider.Get<InGameInstallGiftFeature>());
        },
        "FlyingGifts");
}

void AddBubbleGifts(IServiceCollection& services) {
    Features::AddFeature<BubbleGiftFeature>(services, [](IServiceProvider& provider) {
        // Purchasing and payment pages are required and come through Get. The properties and
        // analytics are asked for with Find, whose result may be null.
        return std::make_unique<BubbleGiftFeature>(
            provider.Get<Features::FeatureContext>(), provider.Get<IPurchasingApi>(),
            provider.Get<IPaymentPages>(), provider.Find<Segments::BiProperties::IBiPropertyCollection>(),
            provider.Find<Analytics::IAnalyticsProvider>());
    });
    const auto addPlugin = [](IServiceProvider& provider) {
        using Plugin = WordPuzzleBubbleGiftPlugin;
        // Binds the feature itself and not the provider, because this lambda lives on in the
        // catalog after the initializer has returned.
        const auto make = [&feature = provider.Get<BubbleGiftFeature>()](std::optional<Plugin::State> state) {
            return std::make_shared<Plugin>(feature, std::move(state));
        };
        // Follows the same pattern as AddPlugin: an empty state for a new puzzle, the saved one on
        // restore, and nothing for DailyChase.
        PuzzlePluginCatalog::Current().Add(
            {PuzzlePluginCatalog::Place::BubbleGift,
             [make](const NewPuzzle& puzzle) {
                 return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
             },
             std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
                 "BubbleGift",
                 [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                     return plugin.GetState(game);
                 },
                 make)});
    };
    Hosting::AddHostInitializer(services, addPlugin, "BubbleGiftPlugin");
}

}  // namespace

void AddGiftFeatures(IServiceCollection& services) {
    using Features::AddFeature;
    using Features::FeatureContext;
    AddFeature<InGameRewardsFeature>(services);
    AddFeature<EndLevelRewardFeature>(services);
    AddAlias<IEndLevelRewardFeature, EndLevelRewardFeature>(services);
    AddFeature<WelcomeBonusFeature>(services);
    AddFeature<WelcomeBackGiftFeature>(services);
    // This form of initializer returns a task; adding a plugin finishes on the spot, so the task
    // is already done.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            AddPlugin(provider.Get<InGameRewardsFeature>());
            return engine::doneTask();
        },
        "InGameRewardsPlugin");
    AddWaitingGifts(services);
    AddFlyingGifts(services);
    AddBubbleGifts(services);
}

// Goes together with AddGiftFeatures: each of the eight features registered there has its config
// record here, and a new one with a config needs a line in both.
void AddGiftRecords(Data::RecordCatalog& catalog) {
    catalog.Add<InGameRewardConfig>();
    catalog.Add<EndLevelRewardConfig>();
    catalog.Add<WelcomeBonusConfig>();
    catalog.Add<WelcomeBackGiftConfig>();
    catalog.Add<GiftsConfig>();
    catalog.Add<InGameRVGiftConfig>();
    catalog.Add<InGameInstallGiftConfig>();
    catalog.Add<BubbleGiftConfig>();
}

// Holds popups, their parts, views and controllers. Popup actions are absent, since they are plain
// objects that the code builds itself, as ListenToNotifications does.
void registerGiftTypes(engine::TypeRegistry& types) {
    types.add<TillwickShared::UI::UIBonusPopup>();
    types.add<Presentation::RewardRow>();
    types.add<Presentation::StampItem>();
    types.add<Presentation::PanelTransitionsView>();
    types.add<Presentation::RevURewardPopup>();
    types.add<Presentation::VipFlyItem>();
    types.add<Presentation::VipRewardPopup>();
    types.add<Presentation::InGameRVGiftView>();
    types.add<Presentation::InGameFlyingGiftController>();
    types.add<Presentation::RvGiftX2Popup>();
    types.add<Presentation::VistasRvGiftController>();
    types.add<Presentation::InstallForRewardPopup>();
    types.add<Presentation::BubbleGiftButtonView>();
    types.add<Presentation::BubbleGiftButtonController>();
    types.add<Presentation::BubbleGiftPopup>();
}

}  // namespace Kestrova::Tillwick
