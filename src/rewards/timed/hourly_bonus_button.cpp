/*
 * Shows the hourly bonus as one of three windows, a timer, a collect button or a short thanks, and
 * pays the bonus when the button is pressed. UpdateState reads the campaign and asks the view for
 * a window; the view fades to it only if it isn't the current one. A press runs Collect, which
 * takes the reward, lets it fly from the button and invokes a placement, whose callback starts the
 * thanks. While the thanks are shown, _isCollecting holds back the other two windows.
 */
#include "rewards/timed/hourly_bonus_button.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_info.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick {

using engine::TimeSpan;

ENGINE_DESCRIBE(HourlyBonusButtonView::WindowState) {
    FIELD(_durationTransition);
    FIELD(_canvasGroup);
    FIELD(_windowObject);
}
ENGINE_DESCRIBE(HourlyBonusButtonView) {
    FIELD(collectButton);
    FIELD(doubledBonus);
    FIELD(counter);
    FIELD(timerState);
    FIELD(collectState);
    FIELD(collectedState);
    FIELD(_durationCollected);
}
ENGINE_DESCRIBE(HourlyBonusButtonController) {}

void HourlyBonusButtonView::WindowState::Switch(bool isOn) {
    _fadeTween.kill();
    if (!_canvasGroup || !_windowObject) return;
    // The alpha is set only when the node has to change between hidden and shown. A node that is
    // still fading out is active, so showing it again goes on from its present alpha without a
    // jump.
    if (isOn != _windowObject->isSelfActive()) _canvasGroup->setAlpha(isOn ? 0 : 1);
    if (isOn) _windowObject->setActive(true);
    _fadeTween = engine::glide::fade(*_canvasGroup, isOn ? 1 : 0, _durationTransition);
    // The node stays active until the fade has ended, or it would vanish at once. The callback
    // holds its own reference to the node and doesn't need this state.
    if (!isOn) _fadeTween.onComplete([window = _windowObject] { window->setActive(false); });
}

void HourlyBonusButtonView::WindowState::SwitchOffAtOnce() {
    _fadeTween.kill();
    if (_windowObject) _windowObject->setActive(false);
}

void HourlyBonusButtonView::Enter(WindowState& state) {
    for (WindowState* other : {&timerState, &collectState, &collectedState}) {
        // A window that is already hidden is passed over, as Switch would start a needless fade on
        // it.
        if (other != &state && other->_windowObject && other->_windowObject->isSelfActive())
            other->Switch(false);
    }
    state.Switch(true);
    _currentState = &state;
    collectButton->setInteractable(&state == &collectState);
    SetNotificationBadgeActive(&state == &collectState);
}

void HourlyBonusButtonView::ShowTimer() {
    if (!_isCollecting && _currentState != &timerState) Enter(timerState);
}

void HourlyBonusButtonView::ShowCollectButton() {
    if (!_isCollecting && _currentState != &collectState) Enter(collectState);
}

// The progress grows from 0 to 1 as the time runs out: with 900 of 3600 seconds left it is 0.75.
// Without a positive period it stays as it was, which avoids a division by zero.
void HourlyBonusButtonView::SetTimeLeft(TimeSpan left, TimeSpan period) {
    SetTimer(left);
    if (period > TimeSpan::zero())
        SetProgress(static_cast<float>(1 - left.totalSeconds() / period.totalSeconds()));
}

void HourlyBonusButtonView::SetDoubleBonus(int count) {
    // The counter starts at -1, so even a first count of 0 gets through and hides the node.
    if (count == _doubleBonusCounter) return;
    _doubleBonusCounter = count;
    Presentation::UISafeTool::SetSceneNodeActive(doubledBonus, count > 0);
    counter->setText(std::to_string(count));
}

void HourlyBonusButtonView::SetDisabled() {
    SetEnabled(false);
    for (WindowState* state : {&timerState, &collectState, &collectedState}) state->SwitchOffAtOnce();
    // Forgets the window, so that the next ShowTimer or ShowCollectButton enters it again even if
    // it was the last one seen.
    _currentState = nullptr;
}

void HourlyBonusButtonView::PlayCollectAnimation() {
    Enter(collectedState);
    _isCollecting = true;
    _delayTween.kill();
    _delayTween = engine::glide::call(*this, _durationCollected, [this] {
        // Must be cleared first, since ShowTimer does nothing while it is set.
        _isCollecting = false;
        ShowTimer();
    });
}

void HourlyBonusButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Collect(); });
}

void HourlyBonusButtonController::UpdateState() {
    const HourlyBonusCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    // Without a campaign, or away from the farm, the button is switched off before anything of the
    // campaign is read.
    if (!campaign || !IsOnFarm()) return View()->SetDisabled();
    View()->SetEnabled(true);
    if (campaign->CanCollectReward()) {
        View()->ShowCollectButton();
    } else {
        View()->ShowTimer();
        View()->SetTimeLeft(campaign->CountdownTimer(), campaign->Period());
    }
    View()->SetDoubleBonus(
        static_cast<int>(AM::Get<Player>().UserInventory().GetSkuAmount(SkuId::DoubleHourlyBonus)));
}

void HourlyBonusButtonController::Collect() {
    // Looked up anew, because the feature or its campaign may have gone since the last update.
    HourlyBonusCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    if (!campaign) return;
    const auto* app = AM::Find<IAppInfo>();
    const auto funnel = Feature()->CreateFunnel(app ? app->GameModeId() : "", "icon_clicked");
    // The click is reported before the attempt, so it counts even when no reward is paid. The same
    // funnel then goes through the payment, the flight and the placement.
    if (Feature()->AnalyticsAdapter) Feature()->AnalyticsAdapter->SendIconClicked(*campaign, funnel);
    const auto reward = campaign->TryCollectReward(funnel);
    if (!reward) return;
    FlyReward(*reward, {.From = &node(), .Funnel = funnel});
    auto* placements = AM::Find<PlacementCollection>();
    // The placement may answer after the button has gone, so the reference is tested first. Its
    // result is ignored: the thanks are played either way.
    const auto thank = [self = engine::Ref(this)](bool) {
        if (self) self->View()->PlayCollectAnimation();
    };
    if (placements) placements->Invoke("HourlyBonus", PlacementArgs(funnel), thank);
}

}  // namespace Kestrova::Tillwick
