#include "wordguess/screens/wordle_calendar_popup.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/player_deeds.h"
#include "wordguess/api/wordle_messages.h"
#include "wordguess/screens/wordle_calendar_popups.h"

namespace Kestrova::Tillwick {

using engine::DateTime;

ENGINE_DESCRIBE(WordleCalendarPopup) {
    FIELD(_View);
}

void WordleCalendarPopup::created() {
    GenericPopup::created();
    _calendarFeature = AM::Find<WordleCalendarFeature>();
    _View->NextPage.subscribe(life(), [this] { GoToMonth(1); });
    _View->PreviusPage.subscribe(life(), [this] { GoToMonth(-1); });
    _View->InfoClick.subscribe(life(), [this] {
        _calendarFeature->SendIconClicked(true);
        ShowInfo();
    });
    _View->DayClick.subscribe(
        life(), [this](WordleCalendarDayContainer& cell, int row, int day) { OnDayClick(cell, row, day); });
    _View->RowWinned.subscribe(life(), [this](int row) {
        Messaging::Messenger::Send(WordleWeeklyRowCompletedMessage(row, Funnel()));
        Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::WordGuessWeekCompleted, 1, Funnel()));
        ShowNextRewardPopup();
    });
}

template <class TInData>
void WordleCalendarPopup::ShowOver(Marrowtap::PopupID id, TInData data) {
    data.Funnel = Funnel();
    data.CalendarPopup = this;
    AM::Get<Marrowtap::IPopupManager>().Show(id, std::move(data),
                                             {std::string(engine::enumName(id)), false, "WordleCalendar"});
}

// Pages -------------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::OnShowing(const WordleCalendarPopupInData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _View->Reset();
    _pendingRewards.clear();
    if (_calendarFeature->LastOpenPageId() >= 1)
        _currentPage = _calendarFeature->GetMonthPage(_calendarFeature->LastOpenPageId());
    if (!_currentPage) _currentPage = _calendarFeature->GetMonthPage(engine::utcNow());
    if (!_currentPage) return;
    FindNeighbours();
    UpdateRowsData();
    if (!_calendarFeature->IsTutorialComplete()) ShowInfo();
}

void WordleCalendarPopup::FindNeighbours() {
    _havePreviosMonth = _calendarFeature->GetMonthPage(_currentPage->MonthDate.addMonths(-1)) != nullptr;
    _haveNextMonth = _calendarFeature->GetMonthPage(_currentPage->MonthDate.addMonths(1)) != nullptr;
}

void WordleCalendarPopup::GoToMonth(int months) {
    const WordleCalendarMonthPtr page =
        _calendarFeature->GetMonthPage(_currentPage->MonthDate.addMonths(months));
    if (!page) return;
    _currentPage = page;
    FindNeighbours();
    _View->AssignTutorialState(false, 0, 0);
    _View->ChangePage(months > 0, [this] { UpdateRowsData(); });
}

void WordleCalendarPopup::UpdateMonth() {
    const DateTime month = _currentPage->MonthDate;
    _View->UpdateMonthData({month.month(), DateTime::daysInMonth(month.year(), month.month()),
                            _currentPage->GetProgress(), month.year(), !_haveNextMonth, !_havePreviosMonth});
    _View->SetPrize(_currentPage->Reward.Filtered());
}

void WordleCalendarPopup::AddPendingReward(const std::shared_ptr<WordleCalendarRewardedPeriod>& period) {
    if (std::ranges::find(_pendingRewards, period) == _pendingRewards.end())
        _pendingRewards.push_back(period);
}

void WordleCalendarPopup::UpdateRowsData() {
    UpdateMonth();
    for (int row = 0; row < static_cast<int>(_View->WordleCalendarRows.size()); ++row) UpdateDaysData(row);
    // Rows come first; each waits until its gift has opened.
    const bool isFirst = _pendingRewards.empty();
    if (!_currentPage->RewardClaimed && _currentPage->RewardAchieved()) {
        AddPendingReward(_currentPage);
        if (isFirst) ShowNextRewardPopup();
    }
}

void WordleCalendarPopup::UpdateDaysData(int row) {
    const auto index = static_cast<std::size_t>(row);
    WordleCalendarRowContainer& container = *_View->WordleCalendarRows[index];
    container.node().setActive(index < _currentPage->Weeks.size());
    if (index >= _currentPage->Weeks.size()) return;
    const WordleCalendarWeekPtr& week = _currentPage->Weeks[index];
    container.AssignRowFullness(week->RewardClaimed ? WordleCalendarRowContainer::Paid : week->GetProgress());
    if (!week->RewardClaimed && week->Id != 0 && week->RewardAchieved()) {
        AddPendingReward(week);
        _View->RequestUnpack(row);
    }
    const DateTime today = engine::utcNow().date();
    for (std::size_t i = 0; i < container.WordleCalendarDays.size(); ++i) {
        const WordleCalendarDay& day = week->Days[i];
        const auto available =
            static_cast<int>(std::ranges::count_if(day.Wordles(), [&](const WordleItemPtr& item) {
                return !item->IsGuessed() && _calendarFeature->IsPlayable(*item);
            }));
        WordleCalendarDayContainer::Look look;
        look.Date = day.DayDate;
        look.IsCurrentMonth = look.Date.month() == _currentPage->MonthDate.month() &&
                              look.Date.year() == _currentPage->MonthDate.year();
        look.IsSelectedDay = look.Date == today;
        look.LockedDay = look.Date > today;
        look.StarUpdate =
            look.Date == _calendarFeature->JustCompleteWordleDate() && _calendarFeature->IsTutorialComplete();
        look.StarCount = available + day.GetCompleteWordlesCount();
        look.IsGreenStarOne = available > 0;
        look.IsGreenStarTwo = available > 1;
        container.WordleCalendarDays[i]->DrawCalendarDay(look);
        if (look.StarUpdate) _calendarFeature->JustCompletedWordleAnimationShown();
    }
}

// Rewards -----------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::ShowNextRewardPopup() {
    if (_pendingRewards.empty() || !IsShowing()) return;
    WordleWhizPopupInData data;
    data.RewardData = _pendingRewards.front();
    _pendingRewards.pop_front();
    if (dynamic_cast<const WordleCalendarMonthPage*>(data.RewardData.get())) {
        Messaging::Messenger::Send(WordleMonthlyCompletedMessage(Funnel()));
        Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::WordGuessMonthCompleted, 1, Funnel()));
    }
    ShowOver(PopupID::wordle_whiz_popup, std::move(data));
}

// Days --------------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::OnDayClick(WordleCalendarDayContainer& cell, int row, int day) {
    const auto* wordles = _currentPage->GetWordlesByCalendarDate(cell.Date());
    if (cell.LockedState() || !wordles || wordles->empty()) {
        _View->ShowLocked(cell);
    } else {
        WordleCalendarTooltipPopupInData data;
        data.WordlesOfADay = *wordles;
        ShowOver(PopupID::wordle_calendar_tooltip, std::move(data));
        if (!_calendarFeature->IsTutorialComplete()) _View->AssignTutorialState(false, row, day);
    }
    _calendarFeature->SendDateClicked(cell.Date(), Funnel());
}

void WordleCalendarPopup::ShowInfo() {
    ShowOver(PopupID::wordle_calendar_info_pupup, WordleCalendarInfoPopupInData());
}

void WordleCalendarPopup::InfoPopupClosed() {
    if (_calendarFeature->IsTutorialComplete() || !IsShowing() || !_currentPage) return;
    // To the first day that has no golden star yet.
    const DateTime today = engine::utcNow().date();
    for (std::size_t row = 0; row < _currentPage->Weeks.size(); ++row) {
        const auto& days = _currentPage->Weeks[row]->Days;
        for (std::size_t day = 0; day < days.size() && days[day].DayDate <= today; ++day) {
            if (days[day].GetCompleteWordlesCount() == 0)
                return _View->AssignTutorialState(true, static_cast<int>(row), static_cast<int>(day));
        }
    }
    _calendarFeature->SetTutorialComplete();
}

void WordleCalendarPopup::PlaySelectedWordle(const WordleItemPtr& item) {
    if (!IsShowing()) return;
    if (item->IsLost()) {
        item->ClearState();
        AM::Get<WordleFeature>().SaveWordleItemChanges(*item);
    }
    _calendarFeature->SetLastOpenedPageId(_currentPage->Id);
    _calendarFeature->SetTutorialComplete();
    Hide(true, WordleCalendarPopupOutData{item});
}

void WordleCalendarPopup::OnHideButton() {
    GenericPopup::OnHideButton();
    _calendarFeature->SetLastOpenedPageId(0);
    _currentPage = nullptr;
}

}  // namespace Kestrova::Tillwick
