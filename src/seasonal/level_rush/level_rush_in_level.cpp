/*
 * Shows the countdown of a timed level in the level's dropdown and offers more time when it
 * reaches zero. The plugin of the running level holds the time and the outcome; the controller
 * looks it up afresh through RunningRush for each message, tick and popup answer, and keeps no
 * pointer to it in between. A level start sets up the icon, the update each second moves the clock
 * on through TickTime, and a result of zero opens the popup. The popup's answer comes back through
 * its Closed callback, which turns it into AddExtraTime or ResetProgress.
 */
#include "seasonal/level_rush/level_rush_in_level.h"

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

using engine::TimeSpan;

WordPuzzleLevelRushPlugin* RunningRush() {
    const auto* level = CurrentLevel();
    return level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleLevelRushPlugin>() : nullptr;
}

ENGINE_DESCRIBE(LevelRushDropdownIconController) {
    FIELD(_crownSprites);
}

void LevelRushDropdownIconController::created() {
    // TickTime takes off one whole second per call, whatever time has really passed, so any other
    // interval here would make the clock run too fast or too slow.
    SetUpdateInterval(1);
    FeatureController::created();
    if (!View()) return;
    View()->SetVisibleElement(false);
    View()->FeatureClick().subscribe(life(), [this] { OnClick(); });
    Messaging::Messenger::Default().Register<LevelStartedMessage>(*this);
    Messaging::Messenger::Default().Register<BoardCompletedMessage>(*this);
    Messaging::Messenger::Default().Register<Tournaments::TournamentProgressChangedMessage>(*this);
}

void LevelRushDropdownIconController::Receive(const BoardCompletedMessage&) {
    if (View()) View()->SetElementState(WordGameFeatureElement::ElementState::Default);
}

void LevelRushDropdownIconController::Receive(const Tournaments::TournamentProgressChangedMessage& message) {
    if (WordPuzzleLevelRushPlugin* plugin = Plugin()) plugin->AddTrophies(message.ScoreAdded);
}

WordPuzzleLevelRushPlugin* LevelRushDropdownIconController::Plugin() const {
    return RunningRush();
}

void LevelRushDropdownIconController::OnClick() {
    if (Feature() && Feature()->IsPaused())
        NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(
            Feature()->CreateFunnel("Level", "icon_clicked"));
}

void LevelRushDropdownIconController::Receive(const LevelStartedMessage&) {
    if (!View()) return;
    WordPuzzleLevelRushPlugin* plugin = Plugin();
    const auto state = plugin ? plugin->TryGetState() : std::nullopt;
    View()->SetVisibleElement(state.has_value());
    // There is no state without a level, after the rush is over, or once this level has failed.
    // The icon is hidden in each of these cases.
    if (!state) return;
    View()->UpdateIcon(CrownOf(_crownSprites, state->StageId));
    View()->SetFeatureOffline(state->IsPaused);
    // A paused rush shows its crown as offline and no time, and OnClick answers taps only in this
    // condition.
    if (state->IsPaused) return;
    View()->UpdateWordGameDropdownInstantly(AppTools::GetLocalizedTimerString(state->TimeLeft));
    View()->SetElementState(WordGameFeatureElement::ElementState::MainIcon);
    // The clock stands at its full time until the tutorial counts as watched. The callback looks
    // the plugin up again, because the level may have changed by the time it runs.
    if (!state->NeedsTutorial) return;
    View()->ShowElementTooltip(
        Localized("level_rush.tutorial", "The clock is running! Win in time for an extra reward."), [this] {
            if (WordPuzzleLevelRushPlugin* running = Plugin()) running->OnUserWatchedTutorial();
        });
}

void LevelRushDropdownIconController::UpdateState() {
    WordPuzzleLevelRushPlugin* plugin = Plugin();
    // Asked before the tick, so that a rush that ends in the middle of a level takes its icon away
    // even while the clock stands still.
    if (!plugin || !plugin->TryGetState()) return View()->SetVisibleElement(false);
    const auto left = plugin->TickTime();
    // None means that the clock stands still: the tutorial is pending, the rush is paused, or the
    // time has already run out. As zero is answered just once per run-out, the popup isn't opened
    // again each second while it waits for an answer.
    if (!left) return;
    View()->HideElementTooltip();
    constexpr double alertSeconds = 30;
    View()->UpdateWordGameDropdownInstantly(AppTools::GetLocalizedTimerString(*left));
    // With 31 seconds left nothing changes but the text, from 30 down to 1 the alert is on, and 0
    // opens the popup.
    if (*left <= TimeSpan::zero()) {
        ShowTimeIsUp(*plugin);
    } else if (left->totalSeconds() <= alertSeconds) {
        View()->SetElementState(WordGameFeatureElement::ElementState::Alert);
    }
}

void LevelRushDropdownIconController::ShowTimeIsUp(WordPuzzleLevelRushPlugin& plugin) {
    LevelRushPopupInData data;
    // Campaign() throws when there is none; UpdateState gets here only after TryGetState has found
    // one.
    data.Campaign = &plugin.Campaign();
    data.Funnel = Feature()->CreateFunnel("Level", "time_is_up");
    Marrowtap::PopupCallbacks callbacks;
    // The answer can come after the controller or the level is gone, so the reference is tested
    // and the plugin is looked up anew. Without either, the answer is dropped.
    callbacks.Closed = [self = engine::Ref(this)](bool, const std::any& outData) {
        WordPuzzleLevelRushPlugin* running = self ? self->Plugin() : nullptr;
        if (!running) return;
        // The cast gives null when the popup was closed with other data or none. That counts as a
        // refusal and ends the streak.
        const auto* answer = std::any_cast<LevelRushBuyTimeClosePopupData>(&outData);
        if (answer && answer->IsTimeBought) {
            running->AddExtraTime();
            self->View()->SetElementState(WordGameFeatureElement::ElementState::MainIcon);
        } else {
            running->ResetProgress();
            self->View()->SetVisibleElement(false);
        }
    };
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::level_rush_time_is_up_popup, data,
        Marrowtap::PopupEventData{"level_rush_time_is_up_popup", false, "WordGame"}, std::move(callbacks));
}

namespace {
constexpr const char* VideoPlacement = "StampCard";
}

ENGINE_DESCRIBE(LevelRushBuyTimePopup) {
    FIELD(_reward);
    FIELD(_saveBonusPrice);
    FIELD(_text);
    FIELD(_saveBonusButton);
    FIELD(_watchButton);
    FIELD(_loseBonusButton);
}

void LevelRushBuyTimePopup::UpdateEverySecond() {
    // The rush itself may be over now.
    const auto* rush = RunningRush();
    // The refusal costs nothing when the rush is over, since ResetProgress returns early then.
    if (!rush || !rush->TryGetState()) Hide(false, LevelRushBuyTimeClosePopupData{false});
}

void LevelRushBuyTimePopup::OnShowing(const LevelRushPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const LevelRushStage* stage = data && data->Campaign ? data->Campaign->CurrentStage() : nullptr;
    if (!stage) return;
    _reward->Show(data->Campaign->Type(), stage->Reward);
    _saveBonusPrice->setText(std::to_string(stage->ExtraTimeCost));
    _text->setText(engine::formatShown(Localized("level_rush.times.get_seconds", "Get {0}s MORE!"),
                                       {static_cast<int>(stage->ExtraTime.totalSeconds())}));
    // The popup stays open when the purchase fails, so the player can still choose another way.
    // The subscription ends with this showing; otherwise a popup shown twice would buy twice on
    // one tap.
    _saveBonusButton->onClick.subscribe(whileShowing(), [this, funnel = data->Funnel] {
        if (AM::Get<LevelRushFeature>().TryBuyExtraTime(funnel))
            Hide(false, LevelRushBuyTimeClosePopupData{true});
    });
    _loseBonusButton->onClick.subscribe(whileShowing(),
                                        [this] { Hide(false, LevelRushBuyTimeClosePopupData{false}); });
    const auto* ads = AM::Find<IAdsFeature>();
    // The button is there only when the ads feature exists and has a video ready, which is why
    // WatchVideo can use Get instead of Find.
    _watchButton->node().setActive(ads && ads->CanShowRewardedVideo(VideoPlacement));
    _watchButton->onClick.subscribe(whileShowing(), [this] { WatchVideo(this).forget(); });
}

engine::Task<void> LevelRushBuyTimePopup::WatchVideo(engine::Ref<LevelRushBuyTimePopup> self) {
    // Taken before the wait, so it belongs to the showing in which the video was started. If the
    // popup closes and opens again meanwhile, the old token is cancelled and the video doesn't
    // close the new showing. The reference covers the case that the popup itself is gone.
    const engine::CancelToken showing = self->whileShowing().token();
    const bool isWatched =
        co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(VideoPlacement, "ads_levelRush_time");
    if (isWatched && self && !showing.isCancelled()) self->Hide(false, LevelRushBuyTimeClosePopupData{true});
}

}  // namespace Kestrova::Tillwick::Presentation
