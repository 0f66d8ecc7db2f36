/*
 * Runs the saga's button in the lobby: its look, its tap and the lesson that presents it when the
 * saga opens. Placements queue a SagaUnlockAction, which asks the button for the lesson and waits
 * on the task it returns. If the farm is busy the button remembers the lesson as due, and
 * OnUpdateState invokes it again later. However the lesson ends, by a tap, another window,
 * cancelling or the button being disabled, LeaveLesson restores camera and view and completes the
 * task.
 */
#include "seasonal/saga/saga_lobby.h"

#include <limits>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/button.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "seasonal/saga/saga_lock_screen.h"
#include "seasonal/saga/saga_map.h"
#include "story/api/tutorials.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"
#include "ui/lobby/feature_button_column.h"
#include "vistas/camera/pinch_zoom.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

namespace {

// Nothing lies over it, and nobody tells a story.
bool IsFarmFree() {
    // Without a popup manager the farm counts as not free.
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    return IsOnFarm() && popups && !popups->HasActivePopups() && !IsStoryTold();
}

// The map, or the screen that tells when it opens.
ActionPtr MapAction(bool isOpen, const Tracking::FunnelPtr& funnel) {
    if (isOpen) return std::make_shared<SagaMainPopupAction>(funnel);
    return std::make_shared<SagaLockScreenAction>(funnel);
}

}  // namespace

ENGINE_DESCRIBE(SagaLessonNight) {}

// A tap on the dark layer closes it, and the lobby button, which listens to Closed, then finishes
// the lesson.
void SagaLessonNight::created() {
    AM::Register<IFarmWindow>(*this);
    node().get<engine::Button>()->onClick.subscribe(life(), [this] { Close(); });
}

ENGINE_DESCRIBE(SagaLobbyButtonController) {
    // There are two kinds of this button, and the swap segment decides in OnUpdateState which of
    // them a player sees.
    FIELD(_isOriginalButton);
    FIELD(_blackBG);
}

// No time is left for a fade, so the dark layer is destroyed at once. The lesson isn't marked as
// watched and can come again.
void SagaLobbyButtonController::disabled() {
    if (!std::exchange(_isLesson, false)) return;
    if (_night) _night->node().destroy();
    LeaveLesson();
}

// Returns a finished task whenever no lesson starts, which is how SagaUnlockAction knows that
// nothing was opened.
engine::Task<void> SagaLobbyButtonController::ShowUnlockAnimation(engine::CancelToken token) {
    const SagaCampaign* campaign = TryGetCampaign();
    if (!campaign || !campaign->IsSagaLevelsAccessible() || !View() || _isLesson) return engine::doneTask();
    // It follows when nothing is open any more.
    _isLessonDue = !IsFarmFree();
    if (_isLessonDue) return engine::doneTask();
    View()->SetTooltipText(Localized("saga.tuts.lobby", "You've unlocked VIP puzzles! Give them a try!"));
    auto* column = node().getInParents<FeatureButtonColumn>();
    // Who has seen the lesson gets only a short reminder: the column shows itself for three
    // seconds and the button jumps, slightly later so that it is in view by then.
    if (AM::Get<Player>().DidUserWatchTutorial(SagaUnlockAction::Lesson)) {
        constexpr float seconds = 3, untilItIsThere = 0.2f;
        if (column) column->Glimpse(seconds);
        delayedCall(untilItIsThere, [this] { Jump(); });
        return engine::doneTask();
    }

    _isLesson = true;
    // A fresh completion, because the one from an earlier lesson is already done.
    _lesson = {};
    View()->SetTutorialView();
    View()->SetText("");
    // Looks locked at first, so that the player can watch it being unlocked 0.8 seconds later.
    View()->SetLocked(true);
    if (column) column->Open();
    // LeaveLesson turns pinching on again.
    if (auto* camera = AM::Scene<Vistas::PinchZoom>()) camera->SetIsPinchOn(false);
    // The buttons leave with the camera, but this one is needed.
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->ShowHUD();
    _night = &engine::instantiate(*_blackBG, node().find("View"));
    _night->node().get<SagaLessonNight>()->Closed.subscribe(life(), [this] { FinishLesson(); });
    glide::fade(*_night, 0.75f, 0.4f);
    constexpr double untilOpen = 0.8, interval = 0.25;
    // The first run, after 0.8 seconds, unlocks the button and makes it jump. Those after it,
    // every 0.25 seconds, just show the tooltip again in case it has gone. isOpen lives in the
    // lambda and tells the first run from the rest.
    _telling = repeatedCall(untilOpen, interval, [this, token, isOpen = false]() mutable {
        // A window that opens now comes first, and the lesson after it.
        if (token.isCancelled() || !IsFarmFree()) {
            // If a window came between, OnUpdateState will bring the lesson back; if it was
            // cancelled, it won't.
            _isLessonDue = !token.isCancelled();
            return EndLesson();
        }
        if (std::exchange(isOpen, true)) return ShowTooltip();
        View()->SetLocked(false);
        Jump();
    });
    // Stays unfinished until LeaveLesson sets its result.
    return _lesson.task();
}

void SagaLobbyButtonController::Jump() {
    if (engine::Node* view = node().find("View")) glide::punchScale(*view, {0.35f, 0.35f, 0}, 0.9f, 5);
    ShowTooltip();
}

// Beside the chase's button there may be no room for it.
void SagaLobbyButtonController::ShowTooltip() {
    // Hidden only for players who are in both segments; being in just one of them still shows it.
    View()->SetTooltipActive(!IsPlayerIn(GetVipDailyChaseSwapSegments) ||
                             !IsPlayerIn(GetVipSwapModeTooltipDisableSegments));
}

// The ending for a player who tapped: the lesson counts as watched, which EndLesson alone doesn't
// record.
void SagaLobbyButtonController::FinishLesson() {
    if (!_isLesson) return;
    AM::Get<Player>().SetUserWatchedTutorial(SagaUnlockAction::Lesson);
    EndLesson();
}

void SagaLobbyButtonController::EndLesson() {
    // Clearing the flag first makes a second ending do nothing, for example when a tap and a new
    // window fall together.
    if (!std::exchange(_isLesson, false)) return;
    View()->SetLocked(false);
    View()->HideTooltip();
    if (auto* column = node().getInParents<FeatureButtonColumn>()) column->Fold();
    // Touches pass through during the fade, so the player needn't wait for it.
    _night->setBlocksTouches(false);
    // The layer is captured by value, as _night may already belong to another lesson when the fade
    // ends.
    glide::fade(*_night, 0, 0.3f).onComplete([night = _night] {
        if (night) night->node().destroy();
    });
    LeaveLesson();
}

// The part of the ending that disabled() shares. The view may be missing there, hence the test.
void SagaLobbyButtonController::LeaveLesson() {
    stopRoutine(_telling);
    if (View()) View()->SetNormalView();
    if (auto* camera = AM::Scene<Vistas::PinchZoom>()) camera->SetIsPinchOn(true);
    _lesson.trySetResult();
}

engine::Task<void> SagaUnlockAction::InvokeAsync(engine::CancelToken token) {
    auto* button = AM::Scene<SagaLobbyButtonController>();
    engine::Task<void> told =
        button && button->isActive() ? button->ShowUnlockAnimation(std::move(token)) : engine::doneTask();
    // A task that is done already means that no lesson began; the short reminder counts as not
    // opened too.
    _hasOpened = !told.isDone();
    return told;
}

// Who has subscribed gets all levels at once.
SagaCampaign* SagaLobbyButtonController::TryGetCampaign() {
    SagaCampaign* campaign = Feature() ? Feature()->TryUpdateCampaign() : nullptr;
    // With a maximum of 50, a player who has won level 50 gets no campaign here any more.
    return campaign && Feature()->Level() < campaign->MaxLevel() ? campaign : nullptr;
}

void SagaLobbyButtonController::OnUpdateState(SagaCampaign& campaign) {
    // The original button is for players outside the segment, the other for those in it. The one
    // that doesn't fit hides itself and goes no further.
    if (IsPlayerIn(GetVipDailyChaseSwapSegments) == _isOriginalButton) return View()->SetEnabled(false);
    // The visible button registers itself, so that SagaUnlockAction and the placements find this
    // one and not its twin.
    if (AM::Scene<SagaLobbyButtonController>() != this) AM::Register<SagaLobbyButtonController>(*this);
    // The lesson sets lock, text and tooltip itself, and an update would overwrite them.
    if (_isLesson) return;
    FeatureButtonController::OnUpdateState(campaign);
    auto* placements = AM::Find<PlacementCollection>();
    if (_isLessonDue && placements && !placements->IsBusy() && IsFarmFree()) {
        // Cleared before the call, since ShowUnlockAnimation sets it again if the farm turns out
        // to be busy after all.
        _isLessonDue = false;
        placements->Invoke(std::make_shared<SagaUnlockAction>(nullptr, std::make_shared<Tracking::Funnel>()));
        if (_isLesson) return;
    }
    // Three looks are possible. With an unlock level of 30 and a player at 12 it shows the lock
    // and "Level 30"; open with 7 saga levels won it shows "Level 8"; otherwise the time until the
    // next trial. Open and locked can't both hold, as an open trial implies that the unlock level
    // was reached.
    const bool isOpen = campaign.IsSagaLevelsAccessible();
    const bool isLocked = campaign.IsTrial() && Feature()->PlayerLevel() < campaign.UnlockLevel();
    // Locked it can be tapped too, and tells more.
    View()->SetSprite(
        engine::Assets::current().find<engine::Sprite>(isLocked ? "icons/lock" : "seasonal/saga"));
    View()->SetNewBadgeActive(isOpen && !Feature()->PlaySagaLevelTutorialCompleted());
    if (isOpen || isLocked) {
        const int level = isLocked ? campaign.UnlockLevel() : Feature()->Level() + 1;
        View()->SetText(Localized("saga.lobby_button_level", "Level") + " " + std::to_string(level));
    } else {
        View()->SetTimer(campaign.TimeUntilTrialUnlock());
    }
}

void SagaLobbyButtonController::OnButtonPressed(SagaCampaign& campaign) {
    auto* placements = AM::Find<PlacementCollection>();
    // During the lesson the tap is what was asked for, so it is never held to be too early.
    // Otherwise the lambda can raise the press again later.
    if (!placements || (!_isLesson && IsTapEarly(*this, [this] { View()->Pressed().raise(); }))) return;
    // Completes the lesson's task before the map is invoked, so the action waiting on it can end.
    FinishLesson();
    const auto funnel = Feature()->CreateFunnel("SagaLobbyButtonController", "button_clicked");
    Feature()->SendIconClicked(funnel);
    // Before whatever else waits.
    placements->Invoke(MapAction(campaign.IsSagaLevelsAccessible(), funnel), std::numeric_limits<int>::max());
}

// The listeners keep a reference to the feature, which must therefore outlive the placements.
void AddSagaPlacements(PlacementCollection& placements, SagaFeature& feature) {
    // Three answers: open, closed, or none when the feature is off or has no campaign.
    const auto isOpen = [&feature] {
        const SagaCampaign* campaign =
            feature.IsInitializedAndEnabled() ? feature.TryUpdateCampaign() : nullptr;
        return campaign ? std::optional(campaign->IsSagaLevelsAccessible()) : std::nullopt;
    };
    placements["Saga"].AddListener([isOpen](IUiActionQueue& queue, PlacementArgs& args) {
        if (const auto open = isOpen()) queue.Add(MapAction(*open, args.Funnel()));
    });
    placements["VipSubscribed"].AddListener([isOpen, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        // Who plays a level isn't taken away from it.
        if (!IsOnFarm() || !isOpen().value_or(false)) return;
        // Who has already played a saga level goes straight to the map; others are first shown
        // where the button is.
        if (feature.PlaySagaLevelTutorialCompleted()) {
            queue.Add(std::make_shared<SagaMainPopupAction>(args.Funnel()));
        } else {
            queue.Add(std::make_shared<SagaUnlockAction>(args.Placement(), args.Funnel()));
        }
    });
    // Offers the lesson on the way back from a level, if neither it nor the first saga level is
    // behind the player and more than one level of the game is won.
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* button = AM::Scene<SagaLobbyButtonController>();
        const SagaCampaign* campaign = feature.IsInitializedAndEnabled() ? feature.TryGetCampaign() : nullptr;
        auto& player = AM::Get<Player>();
        if (!button || !button->isActive() || !campaign || !campaign->IsSagaLevelsAccessible() ||
            feature.PlaySagaLevelTutorialCompleted() ||
            player.DidUserWatchTutorial(SagaUnlockAction::Lesson) || player.LastLevelWon() <= 1)
            return;
        // The lowest priority puts it behind whatever else the return to the lobby brings.
        queue.Add(std::make_shared<SagaUnlockAction>(args.Placement(), args.Funnel()),
                  std::numeric_limits<int>::min());
    });
}

}  // namespace Kestrova::Tillwick::Presentation
