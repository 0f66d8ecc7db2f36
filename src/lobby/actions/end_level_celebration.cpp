/*
 * Leads the player from a completed level to what comes next. The LevelCompleted placement ends
 * the level in WordGameFeature and queues the action with a copy of the result. The action shows
 * its popup or skips it, and both ways meet in ScheduleNextActions, which picks the level-complete
 * screen or the return to the farm. On the return, the reward is put together before the game mode
 * changes, and its flight is scheduled last.
 */
#include "lobby/actions/end_level_celebration.h"

#include <limits>

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "gifts/api/vip_double_reward.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/messages.h"
#include "hud/level/level_completed.h"
#include "lobby/popups/end_level_celebration_popup.h"
#include "player/api/player.h"
#include "promotions/api/rolling_banners.h"
#include "puzzle/features/word_game_feature.h"
#include "rewards/api/level_features.h"
#include "store/api/vip_benefits.h"
#include "ui/api/actions.h"
#include "ui/api/popup_id.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Tillwick {

using Tracking::FunnelPtr;

namespace {

constexpr int first = std::numeric_limits<int>::max();
// Before that, the player learns to go back and forth between levels and farm.
constexpr int levelsBeforeChoice = 5;

engine::Task<void> ShowInterstitial() {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !ads->HasAdsData("LevelCompleted")) return engine::doneTask();
    return ads->ShowInterstitialAsync("LevelCompleted", false);
}

}  // namespace

// The base is initialized before `_result`, so the popup's data copies `result` while it is still
// whole; only then is it moved.
EndLevelCelebrationPopupAction::EndLevelCelebrationPopupAction(const Tillwick::Placement* placement,
                                                               FunnelPtr funnel, WordGameResult result)
    : PopupAction(PopupID::end_level_celebration_popup, Presentation::EndLevelCelebrationPopupInData{result},
                  placement, std::move(funnel)),
      _result(std::move(result)) {}

void EndLevelCelebrationPopupAction::RegisterPlacements(PlacementCollection& placements) {
    placements["LevelCompleted"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* result = args.ObjectParam<WordGameResult>();
        // Without a WordGameResult among the arguments, the level isn't ended here either.
        if (!result) return;
        if (auto* feature = AM::Find<WordGameFeature>()) feature->EndLevel();
        queue.Add(std::make_shared<EndLevelCelebrationPopupAction>(args.Placement(), args.Funnel(), *result),
                  first);
    });
}

engine::Task<void> EndLevelCelebrationPopupAction::InvokeAsync(engine::CancelToken token) {
    // A player in both segments gets no celebration: the short one wins.
    if (IsPlayerIn(EndLevelCelebrationSegments) && !IsPlayerIn(EndLevelShortCelebrationSegments)) {
        engine::Task<void> celebration = PopupAction::InvokeAsync(std::move(token));
        // The level must end also when the popup can't be shown.
        if (!celebration.isCancelled()) return celebration;
    }
    ScheduleNextActions(Self(), true).forget();
    return engine::doneTask();
}

void EndLevelCelebrationPopupAction::OnPopupClosed(bool, const std::any&) {
    ScheduleNextActions(Self(), false).forget();
}

// Static, with the shared pointer taken by value: the coroutine can outlive the call that started
// it, and the pointer keeps the action alive while the ad is awaited.
engine::Task<void> EndLevelCelebrationPopupAction::ScheduleNextActions(SelfPtr self, bool popupSkipped) {
    const int lastWon = AM::Get<Player>().LastLevelWon();
    const bool knowsTheWay = lastWon >= levelsBeforeChoice;
    auto* feature = AM::Find<WordGameFeature>();
    auto* banners = AM::Find<IRollingBanners>();
    // The level-complete screen needs a LastLevelWon of at least 5 and one of three reasons:
    // banners, tasks to show, or no wish of the feature to go back to the lobby. Without a
    // WordGameFeature the last reason holds. At 4 the first test fails, and
    // TrySkipLevelCompletePopup isn't even called.
    if (knowsTheWay && !(feature && feature->TrySkipLevelCompletePopup()) &&
        ((banners && banners->HasBanners()) ||
         Vistas::TasksUtility::IsAbleToShowTasksInLevelCompletePopup() ||
         !(feature && feature->ShouldGoBackToLobbyWhenOutOfTasks()))) {
        self->ScheduleLevelComplete(popupSkipped);
        co_return;
    }
    if (!AM::Find<IGameManager>()) co_return;
    // Beginners and players who have just closed the celebration see no ad here. A failing ad is
    // only logged, so that the return to the farm still happens.
    if (popupSkipped && knowsTheWay) {
        try {
            co_await ShowInterstitial();
        } catch (...) {
            engine::logException(engine::Error::current(), "EndLevelCelebrationPopupAction");
        }
    }
    self->GoBackToFarm();
}

void EndLevelCelebrationPopupAction::ScheduleLevelComplete(bool popupSkipped) {
    if (popupSkipped) {
        // The last word is still on its way to the board.
        const auto arrives = engine::delay(engine::TimeSpan::fromMilliseconds(1000));
        ScheduleNextAction(std::make_shared<WaitAction>(arrives, Placement(), Funnel()));
    }
    ScheduleAction(std::make_shared<Presentation::LevelCompletedAction>(_result, Funnel(), popupSkipped), -1);
}

void EndLevelCelebrationPopupAction::GoBackToFarm() {
    Messaging::Messenger::Send(LevelCompletedPopupSkippedMessage());
    SkuBundle reward = Presentation::RewardOf(_result);
    StopActionQueue();
    // From now on, the farm's counters wait for it.
    auto* vip = AM::Find<IVipBenefitsFeature>();
    // A missing feature counts as factor 1 and takes the plain flight below; a factor of 2 takes
    // the popup.
    const float factor = vip ? vip->WordGameRewardMultiplier() : 1;
    ActionPtr flight;
    if (factor > 1) {
        // What a subscription multiplies is shown together.
        auto* brilliance =
            vip->BrilliancePointsMultiplier() > 1 ? AM::Find<IBrilliancePointsFeature>() : nullptr;
        // TakeUnseen is called only when the points are multiplied as well; otherwise the feature
        // isn't asked for them.
        const auto points = brilliance ? brilliance->TakeUnseen() : IBrilliancePointsFeature::Unseen();
        reward.Add(points.points);
        flight = std::make_shared<VipDoubleRewardPopupAction>(reward, factor, nullptr, Funnel(), true);
    } else {
        flight = std::make_shared<NonBlockingRewardAction>(reward, Placement(), Funnel(), true);
    }
    auto& manager = AM::Get<IGameManager>();
    const bool cameFromSeason = manager.PreviousGameMode() == GameMode::SeasonRoom;
    manager.GameModeTransition(cameFromSeason ? GameMode::SeasonRoom : GameMode::Vistas);
    // Scheduled after StopActionQueue, which is meant for what was queued before, and with the
    // greatest int, so that no other action can be given a higher number.
    ScheduleAction(std::move(flight), first);
}

}  // namespace Kestrova::Tillwick
