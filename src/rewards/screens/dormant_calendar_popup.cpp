/*
 * Pays the day's gift of the dormant calendar and then plays it out. OnShowing collects the reward
 * first, so it is booked before anything moves; ShowProgress slides the bar to today, marks the
 * day and finally opens the reward, and TakeReward lets it fly off. The state between these steps
 * lies in _reward and _isRewardShown: a filled _reward is still to be taken, an empty one lets the
 * popup close.
 */
#include "rewards/screens/dormant_calendar_popup.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(DormantCalendarDayItemView) {
    FIELD(DayID);
    FIELD(ProgressValue);
    FIELD(_isHeadItem);
    FIELD(_items);
    FIELD(_chest);
    OPTIONAL(_tooltip);
    FIELD(_overlay);
    FIELD(_dayText);
    FIELD(_timerText);
    FIELD(_collectedMark);
    FIELD(_missedMark);
    FIELD(_timer);
}

void DormantCalendarDayItemView::created() {
    for (const auto& item : _items) item->node().setActive(false);
    _chest->node().setActive(false);
    _collectedMark->setActive(false);
    _missedMark->setActive(false);
    _chest->onClick.subscribe(life(), [this] {
        if (!_tooltip) return;
        _tooltip->node().setPosition(_chest->node().position());
        _tooltip->UpdateView(_bundle);
        _tooltip->ShowTooltip(true);
    });
}

void DormantCalendarDayItemView::SetReward(const SkuBundle& reward) {
    SetLocalizedText(_dayText.get(),
                     engine::formatShown("{0} {1}", {Localized("dormand_calendar.day", "Day"), DayID}));
    // An empty reward changes the day's caption only; icons, chest and bundle stay as they were.
    if (reward.IsEmpty()) return;
    _bundle = reward;
    constexpr int tooMany = 4;
    // Four or more items go into a chest, whose tooltip lists them, unless this is the head item.
    // Three items fill three icons, and icons left over are hidden because ElementAtOrDefault
    // yields no sku.
    const bool isChest = !_isHeadItem && reward.Count() >= tooMany;
    _chest->node().setActive(isChest);
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const SkuItem item = isChest ? SkuItem() : reward.ElementAtOrDefault(static_cast<int>(i));
        _items[i]->node().setActive(item.Sku != SkuId::None);
        if (item.Sku != SkuId::None) _items[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

void DormantCalendarDayItemView::SetPassed(bool isPassed, bool isCollected, bool isAnimated) {
    _overlay->setAlpha(isPassed ? 0.45f : 1);
    engine::Node& mark = isCollected ? *_collectedMark : *_missedMark;
    _collectedMark->setActive(isPassed && isCollected);
    _missedMark->setActive(isPassed && !isCollected);
    // Past days get their mark at once; only today's pops up from nothing.
    if (!isPassed || !isAnimated) return;
    mark.setLocalScale({0, 0, 1});
    glide::scale(mark, 1, 0.4f).ease(engine::Ease::OutBack);
}

void DormantCalendarDayItemView::ShowTimer(engine::TimeSpan left) {
    _timer->setActive(true);
    SetLocalizedText(_timerText.get(), AppTools::GetLocalizedTimerString(left));
}

void DormantCalendarDayItemView::HideTimer() {
    _timer->setActive(false);
}

ENGINE_DESCRIBE(DormantCalendarPopup) {
    FIELD(_slider);
    FIELD(_days);
    FIELD(_rewardGroup);
    FIELD(_rewardBackground);
    FIELD(_rewards);
}

void DormantCalendarPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                     engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _rewardGroup->node().setActive(false);
    _isRewardShown = false;
    _nextDay = nullptr;
    _reward.Clear();
    auto* feature = AM::Find<DormantCalendarFeature>();
    DormantCalendarCampaign* campaign = feature ? feature->TryGetCampaign() : nullptr;
    // With nothing to show or to pay, the popup closes itself. _reward has been cleared above, so
    // none is left over from an earlier showing.
    if (_days.empty() || !campaign) return Hide(true), void();
    _funnel = std::make_shared<Tracking::Funnel>();
    const auto reward = campaign->TryCollectReward(_funnel);
    if (!reward) return Hide(true), void();
    _reward = *reward;
    // Holds the counters back until ShowReward hands this over to the rewards view.
    _onItsWay = std::make_unique<RewardOnItsWay>(_reward);
    for (const auto& day : _days) {
        // Day views count from 1, the campaign from 0.
        day->SetReward(campaign->GetReward(day->DayID - 1));
        day->HideTimer();
    }
    // The last reward begins the calendar anew: then today is its last day.
    const int next = campaign->DayIndex();
    // Read after collecting, so the index already points to the following day, which counted from
    // 0 equals today's number counted from 1. With five days, 3 means that day 3 was just paid,
    // and 0 means day 5.
    ShowProgress(next > 0 ? next : static_cast<int>(_days.size()));
    _rewardBackground->onClick.subscribe(whileShowing(), [this] { TakeReward(); });
}

DormantCalendarDayItemView* DormantCalendarPopup::FindDay(int day) const {
    const auto found = std::ranges::find_if(_days, [day](const auto& view) { return view->DayID == day; });
    if (found != _days.end()) return found->get();
    engine::logInfo("No exist ID");
    return nullptr;
}

void DormantCalendarPopup::ShowProgress(int today) {
    const DormantCalendarCampaign* campaign = AM::Get<DormantCalendarFeature>().TryGetCampaign();
    for (const auto& day : _days)
        day->SetPassed(day->DayID < today, campaign && campaign->CompletedDays().contains(day->DayID));
    const DormantCalendarDayItemView* yesterday = today > 1 ? FindDay(today - 1) : nullptr;
    _slider->setValue(yesterday ? yesterday->ProgressValue : 0);
    DormantCalendarDayItemView* view = FindDay(today);
    // Without a view for today nothing is scheduled; the reward then comes up through
    // OnHideButton.
    if (!view) return;
    constexpr float begins = 0.5f, moves = 0.4f, isSeen = 1;
    glide::value<float>(
        *this, [this] { return _slider->value(); }, [this](float value) { _slider->setValue(value); },
        view->ProgressValue, moves)
        .delay(begins);
    glide::call(*this, begins + moves, [view = engine::Ref(view)] { view->SetPassed(true, true, true); });
    glide::call(*this, begins + moves + isSeen, [this, today] {
        // The player can click through the reward and close the popup before this moment.
        if (!IsShowing()) return;
        // The last day has no successor, so no countdown is shown.
        if (today < static_cast<int>(_days.size())) _nextDay = FindDay(today + 1);
        // Called by hand so that the countdown is there at once and not with the next tick.
        UpdateEverySecond();
        ShowReward();
    });
}

void DormantCalendarPopup::ShowReward() {
    // Both the timeline and an impatient player lead here. Whoever is first shows the reward, and
    // one already taken doesn't come back.
    if (_isRewardShown || _reward.IsEmpty()) return;
    _isRewardShown = true;
    _rewardGroup->node().setActive(true);
    _rewardGroup->setAlpha(0);
    glide::fade(*_rewardGroup, 1, 0.44f);
    _rewards->Show(_reward);
    _onItsWay.reset();  // the view waits with it from here on
}

void DormantCalendarPopup::TakeReward() {
    if (!_isRewardShown || _reward.IsEmpty()) return;
    // Cleared before the flight, so a second tap does nothing and the next OnHideButton closes the
    // popup. The calendar itself stays open.
    _reward.Clear();
    _rewards->FlyAway(_funnel);
    glide::fade(*_rewardGroup, 0, 0.44f).onComplete([this] { _rewardGroup->node().setActive(false); });
}

void DormantCalendarPopup::UpdateEverySecond() {
    const auto* feature = AM::Find<DormantCalendarFeature>();
    const DormantCalendarCampaign* campaign = feature ? feature->ActiveCampaign() : nullptr;
    if (_nextDay && campaign) _nextDay->ShowTimer(campaign->CountdownTimer());
}

void DormantCalendarPopup::OnHideButton() {
    // Nobody leaves his gift behind.
    if (!_reward.IsEmpty()) return _isRewardShown ? TakeReward() : ShowReward();
    Hide(true);
}

void DormantCalendarAction::RegisterPlacements(PlacementCollection& placements,
                                               DormantCalendarFeature& feature) {
    placements["LevelStarted"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        constexpr int firstOfAll = 2147483646;
        const DormantCalendarCampaign* campaign = feature.TryGetCampaign();
        // Asked here so that no popup is queued in vain; OnShowing checks again, as the state may
        // change while the action waits.
        if (campaign && campaign->CanCollectReward())
            queue.Add(std::make_shared<DormantCalendarAction>(args.Placement(), args.Funnel()), firstOfAll);
    });
}

}  // namespace Kestrova::Tillwick::Presentation
