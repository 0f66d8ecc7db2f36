/*
 * Shows the player's late rewards one popup at a time. The action takes the first untold reward,
 * the popup has it forgotten as soon as it shows, and closing schedules a fresh action, until the
 * list is empty. Meanwhile a hold kept in the session covers all untold rewards, so that counters
 * don't run ahead; it is rebuilt when the list changes and when an action is made.
 */
#include "rewards/screens/auto_collect_popup.h"

#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "player/api/late_rewards.h"
#include "player/api/player_messages.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AutoCollectRewardPopup) {
    FIELD(_collectButton);
    FIELD(_titleTexts);
    FIELD(_rewards);
}

void AutoCollectRewardPopup::OnShowing(const AutoCollectRewardPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isCollected = false;
    if (!data) return;
    // Called on showing, not on collecting: a reward that has been on screen is off the list even
    // if the popup is never finished.
    if (data->Callback) data->Callback();
    for (const auto& title : _titleTexts) SetLocalizedTextId(title.get(), data->TitleKey, data->Title);
    // Show returns how long the items take to appear, and the button waits for that. With 1.5
    // seconds it grows from 1.5 to 1.83.
    const float seconds = _rewards->Show(data->Reward);
    engine::Node& button = _collectButton->node();
    button.setLocalScale({0, 0, 1});
    engine::glide::scale(button, 1, 0.33f).delay(seconds).ease(engine::Ease::OutBack);
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
}

void AutoCollectRewardPopup::Collect() {
    // The collect button and OnHideButton both end up here; only the first call in a showing lets
    // the items fly and raises RewardCollected.
    if (std::exchange(_isCollected, true)) return;
    _rewards->FlyAway(Data() ? Data()->Funnel : nullptr);
    Hide(true);
    RewardCollected.raise();
}

namespace {

// Counters wait for all that the player is still to be told of, from the moment when it is booked: otherwise they would
// have to fall before they tell him.
struct HeldBack {
    std::unique_ptr<RewardOnItsWay> Untold;
    engine::Subscription Changed;
};

void HoldBackUntold(IPlayer& player) {
    SkuBundle all;
    for (const LateReward& reward : UntoldRewards(player)) all.Add(reward.r);
    auto& untold = engine::Session::current().get<HeldBack>().Untold;
    // The old hold must go before the new one is made. Plain assignment would build the new one
    // first: with 100 coins held and 150 now untold, 250 would be held back for a moment.
    untold.reset();
    untold = std::make_unique<RewardOnItsWay>(all);
}

}  // namespace

AutoCollectRewardAction::AutoCollectRewardAction(IPlayer& player)
    : PopupAction(Marrowtap::PopupID::auto_collect_reward_popup, nullptr,
                  AppTools::CreateIconClicked("RewardAutoCollectPopup", "LateRewards")),
      _player(player) {
    // He may have earned them before this start.
    HoldBackUntold(player);
}

engine::Task<void> AutoCollectRewardAction::InvokeAsync(engine::CancelToken token) {
    const std::vector<LateReward> untold = UntoldRewards(_player);
    // In a level nothing is taken off the list, so the next AppLoaded or BackToLobby tries again.
    if (untold.empty() || IsInLevel()) return engine::doneTask();
    AutoCollectRewardPopupInData data;
    data.Title = untold.front().t;
    data.TitleKey = untold.front().k;
    data.Reward = untold.front().r;
    data.Callback = [this] { ForgetFirstUntoldReward(_player); };
    SetInData(std::move(data));
    return PopupAction::InvokeAsync(std::move(token));
}

void AutoCollectRewardAction::OnPopupClosed(bool, const std::any&) {
    // The chain ends by itself, as InvokeAsync does nothing once no reward is left.
    ScheduleNextAction(std::make_shared<AutoCollectRewardAction>(_player));
}

void AutoCollectRewardAction::RegisterPlacements(PlacementCollection& placements, IPlayer& player) {
    // Stored in the session's HeldBack, because this static function has no object that could keep
    // the subscription.
    engine::Session::current().get<HeldBack>().Changed =
        Messaging::Messenger::Default().Register<UntoldRewardsChangedMessage>(
            [&player](const UntoldRewardsChangedMessage&) { HoldBackUntold(player); });
    // Before nearly everything else that waits for the player on his farm.
    constexpr int priority = 2147483645;
    for (const char* id : {"AppLoaded", "BackToLobby"}) {
        placements[id].AddListener([&player](IUiActionQueue& queue, PlacementArgs&) {
            queue.Add(std::make_shared<AutoCollectRewardAction>(player), priority);
        });
    }
}

}  // namespace Kestrova::Tillwick::Presentation
