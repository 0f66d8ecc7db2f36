/*
 * Moves a progress bar of watched videos from the count the player last saw to the count reached
 * now, and hands out the reward once the goal is met. The controller works out both counts when
 * its state updates, sets the watch button and lets the view animate. The notification does the
 * same once as it opens, without the button, and then closes itself. The view claims nothing: it
 * reports the bar's arrival through a callback, and the claim is made there.
 */
#include "ads/screens/rv_progress.h"

#include <algorithm>
#include <cmath>

#include "ads/api/ads_feature.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RvProgressBarView) {
    FIELD(_reward);
    FIELD(_rvHeaderText);
    FIELD(_barText);
    FIELD(_barTextCompleted);
    FIELD(_watchButtonText);
    FIELD(_watchButtonTimerText);
    FIELD(_progress);
    FIELD(_watchButton);
}
ENGINE_DESCRIBE(RvProgressBarController) {
    FIELD(_view);
}
ENGINE_DESCRIBE(RvProgressNotificationView) {
    FIELD(_view);
}

namespace {

// Gives the day's reward when the bar is full.
void ClaimRvGoal(RvProgressBarFeature& feature, engine::Node& from) {
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "StartLevelPreGameBoostersPopup";
    funnel->Trigger = "rv_goal_complete";
    funnel->Type = feature.Tag();
    // The result may be empty, and then nothing flies. The controller relies on this, since a bar
    // that is already full gets here again on later state updates.
    if (const auto reward = feature.TryGetReward(funnel))
        FlyReward(*reward, {.From = &from, .Funnel = funnel});
}

}  // namespace

void RvProgressBarView::created() {
    // The press is passed on as the view's own event, so the owner of the view decides what it
    // does.
    _watchButton->onClick.subscribe(life(), [this] { WatchButtonPressed.raise(); });
}

void RvProgressBarView::Show(const RvProgressBarCampaign& campaign, int from, int to,
                             std::function<void()> ended) {
    constexpr float seconds = 1, delay = 0.2f;
    const int goal = campaign.RvWatchGoal();
    const std::string shownGoal = "<color=#D9534F>" + std::to_string(goal) + "</color>";
    SetLocalizedText(_rvHeaderText.get(),
                     engine::formatShown(Localized("rv_progress_bar.left_rv_header",
                                                   "Watch {0} rewarded videos to claim no ads!"),
                                         {shownGoal}));
    const SkuBundle reward = campaign.Reward().Filtered();
    // An empty reward leaves the picture as it was. Of a larger bundle just the first item is
    // shown.
    if (!reward.IsEmpty()) {
        const SkuItem item = reward.ElementAtOrDefault(0);
        _reward->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    // The old run must end before the value is set, or it would go on moving the bar toward its
    // former target.
    _run.kill();
    SetValue(static_cast<float>(from), goal);
    const bool isDone = to >= goal;
    // With a goal of 3, going from 3 to 3 shows the completed label at once, while going from 1 to
    // 3 keeps the numbers until the bar arrives.
    SetComplete(isDone && from == to);
    // With nothing to animate, the callback runs before Show returns, so callers must be ready for
    // that.
    if (from == to) return ended();
    _run = engine::glide::value<float>(
               *this, [this] { return _progress->value(); },
               [this, goal](float value) { SetValue(value, goal); }, static_cast<float>(to), seconds)
               .delay(delay)
               .onComplete([this, isDone, ended = std::move(ended)] {
                   // Short of the goal, arrival is the end. At the goal the callback also waits
                   // for the label to grow, so it comes about 1.6 seconds after the start: 0.2 of
                   // delay, 1 of running and 0.4 of growth.
                   if (!isDone) return ended();
                   SetComplete(true);
                   _run = engine::glide::scale(*_barTextCompleted, 1, 0.4f)
                              .ease(engine::Ease::OutBack)
                              .onComplete(ended);
               });
}

void RvProgressBarView::SetComplete(bool isComplete) {
    _barText->node().setActive(!isComplete);
    _barTextCompleted->setActive(isComplete);
    _barTextCompleted->setLocalScale(isComplete && _run.isActive() ? engine::Vec3{0.4f, 0.4f, 1}
                                                                   : engine::Vec3{1, 1, 1});
}

void RvProgressBarView::SetValue(float value, int goal) {
    _progress->setRange(0, static_cast<float>(goal));
    _progress->setValue(value);
    // The value is fractional during a run and is rounded for the text: 1.4 of 3 reads "1/3", 1.6
    // reads "2/3".
    _barText->setText(std::to_string(std::lround(value)) + "/" + std::to_string(goal));
}

void RvProgressBarView::SetWatchButton(std::optional<engine::TimeSpan> waitsFor) {
    _watchButton->node().setActive(waitsFor.has_value());
    // A wait of zero or less counts as ready, so callers may pass a cooldown that has already run
    // out.
    const bool isWaiting = waitsFor && *waitsFor > engine::TimeSpan::zero();
    _watchButton->setInteractable(!isWaiting);
    // The caption is there just during a wait. Once the button is ready, the timer text alone
    // carries the word for watching.
    _watchButtonText->setActive(isWaiting);
    // The time stands on the button.
    SetLocalizedText(
        _watchButtonText->get<engine::Text>(),
        engine::formatShown(Localized("rv_progress_bar.watch_left", "Next video in: {0}"), {std::string()}));
    _watchButtonTimerText->setText(isWaiting ? AppTools::GetLocalizedTimerString(*waitsFor)
                                             : Localized("rv_progress_bar.watch", "Watch"));
}

// Before a level ----------------------------------------------------------------------------------------------------

void RvProgressBarController::created() {
    // The countdown on the button is computed from the clock in UpdateState, so it moves only as
    // often as that runs.
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->WatchButtonPressed.subscribe(life(), [this] { Watch(); });
}

void RvProgressBarController::UpdateState() {
    RvProgressBarFeature* feature = Feature();
    const auto* ads = AM::Find<IAdsFeature>();
    const RvProgressBarCampaign* campaign = feature ? feature->TryGetActiveCampaign() : nullptr;
    // Once a video has been watched today, the bar stays visible even when no further one can be
    // shown.
    View()->SetVisible(campaign && ads &&
                       (ads->CanShowRewardedVideo("RvProgressBar") || feature->RvWatchedToday() > 0));
    if (!campaign) return;
    // A full bar still pays what it has promised.
    if (!View()->IsRunning()) feature->BeginDay();
    const int goal = campaign->RvWatchGoal(), now = std::min(feature->RvWatchedToday(), goal);
    // After the claim there is nothing left to animate, so the bar stands at the current count.
    // Otherwise the smaller count is taken, so that an old one above today's cannot make the bar
    // run backwards.
    const int shown = feature->RewardClaimedToday() ? now : std::min(feature->RvLastShownCount(), now);
    std::optional<engine::TimeSpan> waits;
    // With the goal reached or the button switched off by the campaign, the wait stays empty and
    // the button is hidden.
    if (now < goal && campaign->WatchButtonEnabled()) {
        waits = engine::TimeSpan::zero();
        // The minimum date means no earlier video to wait for. With a cooldown of 60 seconds and a
        // video 45 seconds ago, 15 remain.
        if (feature->LastRvWatchTime() != engine::DateTime::min())
            waits = campaign->RvCooldown() - (engine::utcNow() - feature->LastRvWatchTime());
    }
    // Set before the check for a running bar, so the countdown goes on while the bar moves.
    View()->SetWatchButton(waits);
    // What has come meanwhile follows when the bar has arrived.
    if (View()->IsRunning()) return;
    // The callback may come after a delay, so it holds a reference and tests it before use. The
    // count and goal are those of the start of this run.
    View()->Show(*campaign, shown, now, [self = engine::Ref(this), now, goal] {
        if (self && now >= goal) ClaimRvGoal(*self->Feature(), self->node());
    });
    if (shown != now) feature->CurrentProgressShown();
}

void RvProgressBarController::Watch() {
    auto* ads = AM::Find<IAdsFeature>();
    // Asked again at the press, because the answer may have changed since the button was last
    // refreshed.
    if (ads && ads->CanShowRewardedVideo("RvProgressBar")) {
        // It counts by itself when it has been seen.
        ads->ShowRewardedVideoAsync("RvProgressBar", Feature()->Tag()).forget();
    } else if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->ShowAdsNotReadyPopup();
    }
}

// After a video -----------------------------------------------------------------------------------------------------

void RvProgressNotificationView::OnShowing(const Presentation::PopupData* data,
                                           engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* feature = AM::Find<RvProgressBarFeature>();
    const RvProgressBarCampaign* campaign = feature ? feature->TryGetActiveCampaign() : nullptr;
    if (!campaign) {
        Hide(true);
        return;
    }
    const int goal = campaign->RvWatchGoal(), now = std::min(feature->RvWatchedToday(), goal);
    // An empty wait hides the button.
    _view->SetWatchButton({});
    _view->Show(*campaign, std::min(feature->RvLastShownCount(), now), now, [this, feature, now, goal] {
        constexpr float seconds = 0.5f, withReward = 1.5f;
        if (now >= goal) ClaimRvGoal(*feature, node());
        // The popup stays longer when a reward is flying: 1.5 seconds instead of 0.5, counted from
        // the bar's arrival.
        _close = engine::glide::call(*this, now >= goal ? withReward : seconds, [this] { Hide(true); });
    });
    // Must follow the reading of the last shown count above, which is where the run starts.
    feature->CurrentProgressShown();
}

}  // namespace Kestrova::Tillwick
