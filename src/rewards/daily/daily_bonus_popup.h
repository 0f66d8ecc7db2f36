#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/api/messenger.h"
#include "host/api/placement_collection.h"
#include "rewards/daily/daily_bonus_views.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/tooltips.h"

namespace Kestrova {
class Player2;
}

namespace Kestrova::Tillwick::Presentation {

struct DailyBonusPopupInData : PopupData {
    DailyBonusCampaign* Campaign = nullptr;
};

// The calendar of seven days and the month's chests. What is due is paid as soon as it opens, so that nothing can be lost;
// then the player sees his gift open, and takes it with a tap.
class DailyBonusPopup final : public Marrowtap::GenericPopup<DailyBonusPopupInData> {
    ENGINE_TYPE(DailyBonusPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const DailyBonusPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;
    void UpdateEverySecond() override;

private:
    // Who has missed the day before may be asked first.
    void BeginDay();
    // The missed day has ended the row of days.
    void StartAnew();
    void SetupItemsCollectReward();
    void SetupMainItems();
    void PlaceMarker(int day, bool isAnimated);
    // What was in the month's chests opens in the middle, and after it the gift of the day, which a video may double.
    void ShowReward();
    void ShowRewardItems();
    void OnCollectRewardClicked();
    // While somebody watches a video he may also lose his way back here.
    static engine::Task<void> WatchForMissedDay(engine::Ref<DailyBonusPopup> self);
    static engine::Task<void> WatchForDouble(engine::Ref<DailyBonusPopup> self);

    std::vector<engine::Ref<DailyRewardTabItemView>> _dayTabs;
    std::vector<engine::Ref<DailyRewardLampView>> _leftLamps, _rightLamps;
    engine::Ref<engine::Node> _currentDayIndicator;
    engine::Ref<MonthlyRewardsView> _monthlyView;
    engine::Ref<engine::Button> _rewardBackground;
    engine::Ref<engine::Node> _rewardGift, _tapToCollect;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _rewardItems;
    engine::Ref<DailyRewardOfferView> _missedDayOffer, _doubleOffer;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;

    DailyBonusCampaign* _campaign = nullptr;
    Tracking::FunnelPtr _funnel;
    SkuBundle _dailyReward, _monthlyReward;
    std::unique_ptr<RewardOnItsWay> _onItsWay, _secondOnItsWay;
    int _collectedDay = 0;
    engine::Ref<DailyRewardTabItemView> _runningTimer;
    engine::Subscription _ready;
};

class DailyBonusAction final : public Marrowtap::PopupAction {
public:
    DailyBonusAction(DailyBonusCampaign& campaign, const Tillwick::Placement* placement,
                     Tracking::FunnelPtr funnel);

    // The first time, the player is asked for notifications afterwards.
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

    // It opens by itself once after the start, and on the way home.
    static void RegisterPlacements(PlacementCollection& placements, DailyBonusFeature& feature,
                                   Player2& player);
    static void TryAutoCollectDailyReward(DailyBonusFeature& feature, Player2& player, IUiActionQueue& queue,
                                          PlacementArgs& args, bool isFromBackToLobby);
};

// The calendar on the farm: a badge when there is a gift, otherwise the time until the next one.
class DailyBonusButtonController final
    : public Features::FeatureButtonController<DailyBonusFeature, DailyBonusCampaign, FeatureButtonView> {
    ENGINE_TYPE(DailyBonusButtonController, engine::Component)

public:
    void created() override;

protected:
    void OnUpdateState(DailyBonusCampaign& campaign) override;
    void OnButtonPressed(DailyBonusCampaign& campaign) override;

private:
    const DailyBonusCampaign* _awaited = nullptr;  // the player has had its last gift, and sees it count down
};

}  // namespace Kestrova::Tillwick::Presentation
