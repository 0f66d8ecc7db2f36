#pragma once

#include <vector>

#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "host/api/placement_collection.h"
#include "rewards/screens/reward_items_view.h"
#include "rewards/timed/dormant_calendar_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

// A day of the calendar with what it brings, and what became of it.
class DormantCalendarDayItemView final : public engine::Component {
    ENGINE_TYPE(DormantCalendarDayItemView, engine::Component)

public:
    int DayID = 0;            // from 1
    float ProgressValue = 0;  // of the slider that leads past the days

    const SkuBundle& DayBundle() const { return _bundle; }
    void SetReward(const SkuBundle& reward);
    void SetPassed(bool isPassed, bool isCollected, bool isAnimated = false);
    // On the next day.
    void ShowTimer(engine::TimeSpan left);
    void HideTimer();
    void created() override;

private:
    bool _isHeadItem = false;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
    engine::Ref<engine::Button> _chest;
    engine::Ref<GenericPrizeTooltip> _tooltip;
    engine::Ref<engine::CanvasGroup> _overlay;
    engine::Ref<engine::Text> _dayText, _timerText;
    engine::Ref<engine::Node> _collectedMark, _missedMark, _timer;
    SkuBundle _bundle;
};

// Five days of gifts for somebody who has come back. Opening it pays the day; then the player sees how far he is.
class DormantCalendarPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(DormantCalendarPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    DormantCalendarDayItemView* FindDay(int day) const;
    void ShowProgress(int day);
    void ShowReward();
    void TakeReward();

    engine::Ref<engine::Slider> _slider;
    std::vector<engine::Ref<DormantCalendarDayItemView>> _days;
    engine::Ref<engine::CanvasGroup> _rewardGroup;
    engine::Ref<engine::Button> _rewardBackground;
    engine::Ref<RewardItemsView> _rewards;

    SkuBundle _reward;
    Tracking::FunnelPtr _funnel;
    std::unique_ptr<RewardOnItsWay> _onItsWay;
    engine::Ref<DormantCalendarDayItemView> _nextDay;
    bool _isRewardShown = false;
};

class DormantCalendarAction final : public Marrowtap::PopupAction {
public:
    DormantCalendarAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::dormant_calendar, placement, std::move(funnel)) {}
    // It greets the player in his first level.
    static void RegisterPlacements(PlacementCollection& placements, DormantCalendarFeature& feature);
};

}  // namespace Kestrova::Tillwick::Presentation
