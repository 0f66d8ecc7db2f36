/*
 * Fills the shared PlacementCollection with the named points of the game's flow, then ties some of
 * them to what sets them off and what answers them. Running out of coins and running out of disk
 * space are raised elsewhere as events; here each is passed on as an invocation of the point with
 * the same name. The answers to a full disk and to lost progress are listeners added here, and the
 * word game and the lobby add theirs afterwards. The subscriptions and listeners made here are
 * tied to the scope passed in.
 */
#include "app/game_placements.h"

#include "core/api/analytics_event.h"
#include "engine/base/session.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "hud/level/run_word_game_action.h"
#include "lobby/api/lobby.h"
#include "player/api/player.h"
#include "player/api/save_manager.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

namespace {

// The names go out to analytics and stand in configurations, so they stay as they are spelt.
constexpr const char* placementNames[] = {"AppLoaded",
                                          "BackToLobby",
                                          "EnteredSeasonal",
                                          "LevelStarted",
                                          "LevelCompleted",
                                          "LevelFailed",
                                          "LevelQuit",
                                          "LevelRetry",
                                          "WrongWord",
                                          "BoosterUsed",
                                          "TaskCompleted",
                                          "SubLocationCompleted",
                                          "LocationCompleted",
                                          "SetCompletedEnd",
                                          "ChoiceSelected",
                                          "Purchase",
                                          "Store",
                                          "StoreClosed",
                                          "OutOfCoins",
                                          "OutOfDiskSpace",
                                          "InterstitialAdsClosed",
                                          "RewardedAdsCompleted",
                                          "OutOfBoostersExceptHose",
                                          "OutOfBoostersClosed",
                                          "PersonalOffer",
                                          "PersonalOfferClosed",
                                          "ThreePartedPromotion",
                                          "ThreePartedPromotionClosed",
                                          "MiltiplePromotion",
                                          "PiggyBankClosed",
                                          "HourlyBonus",
                                          "WeeklyBonus",
                                          "WelcomeBackGiftClosed",
                                          "SeasonalQuest",
                                          "SeasonalQuestClosed",
                                          "GAELobbyProgressClosed",
                                          "GaeBarCollected",
                                          "QuestLevelCollected",
                                          "StampCardReceived",
                                          "DesignPointsMilestoneReached",
                                          "WofSpinned",
                                          "TrailOutOfSpins",
                                          "Wordle",
                                          "WordleCalendar",
                                          "ChallengeCenter",
                                          "Collections",
                                          "CollectionEvent",
                                          "Saga",
                                          "VipSubscribed",
                                          "ExclusiveItem",
                                          "ExclusiveItemReceived",
                                          "ExclusiveSetCompleted",
                                          "ExclusiveCollectionCompleted"};

// The player is told at most every five minutes; it is reported each time.
void OnOutOfDiskSpace(double& shownAt) {
    Event("memory_error").Send();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const double now = engine::Session::current().clock().realtime();
    constexpr double interval = 300;
    // Zero in shownAt means that nothing was shown yet, so the first time passes whatever the
    // clock says. After a popup at 100 s, a call at 350 s is dropped (250 <= 300) and one at 401 s
    // shows it again. Without a popup manager shownAt stays as it is, so the wait doesn't begin
    // for a popup nobody saw.
    if (!popups || (shownAt > 0 && now - shownAt <= interval)) return;
    shownAt = now;
    popups->ShowLowDiskSpacePopup();
}

}  // namespace

void InitPlacements(engine::Scope& scope) {
    auto& placements = AM::Get<PlacementCollection>();
    // Indexing by the name is the whole point here; the result is dropped.
    for (const char* name : placementNames) placements[name];

    // The lambda holds placements by reference, so the collection has to outlive the scope. The
    // funnel travels in the arguments, where listeners can read it.
    AM::Get<Player>().UserInventory().OutOfCoins.subscribe(
        scope, [&placements](const Tracking::FunnelPtr& funnel) {
            placements.InvokeImmediate("OutOfCoins", PlacementArgs(funnel));
        });
    AM::Get<Marrowtap::SaveManager>().OutOfDiskSpace.subscribe(
        scope, [&placements] { placements.InvokeImmediate("OutOfDiskSpace"); });
    // The time of the last popup lives inside this listener: it lasts from one call to the next,
    // and starts at zero again when the listener is registered anew. The popup is opened directly,
    // which is why the queue is left unused.
    placements["OutOfDiskSpace"].AddListener(
        scope, [shownAt = 0.0](IUiActionQueue&, PlacementArgs&) mutable { OnOutOfDiskSpace(shownAt); });

    // Registered ahead of the word game and the lobby, so the news of lost progress comes before
    // anything they add at the same point. Whether progress is lost is asked when the point is
    // reached, not at registration.
    placements["AppLoaded"].AddListener(scope, [](IUiActionQueue& queue, PlacementArgs& args) {
        if (!AM::Get<Marrowtap::SaveManager>().IsProgressLost()) return;
        queue.Add(std::make_shared<MessageAction>(
            Localized("message.popup.save_lost.title", "We are sorry!"),
            Localized(
                "message.popup.save_lost.text",
                "Your saved game can't be read, so you're starting over. We kept a copy: please write to "
                "our support."),
            "Ok", args.Placement(), args.Funnel()));
    });
    // The order of these two calls counts: at a point that both use, the word game's actions run
    // before the lobby's.
    RunWordGameAction::RegisterPlacements(placements);
    RegisterLobbyPlacements(placements);
}

}  // namespace Kestrova::Tillwick
