/*
 * Shows the puzzles of a month by weeks and days and opens the prizes for finished weeks and
 * months. Showing the popup or turning a page picks _currentPage, looks for its neighbours, fills
 * the rows and on the way collects unclaimed prizes in _pendingRewards. These open one at a time,
 * with _openGift marking the one in progress, and a change of page clears both. A chosen puzzle
 * leaves as the popup's result, with which WordleCalendarAction opens the board.
 */
#include "wordguess/screens/wordle_calendar_popup.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/player_deeds.h"
#include "player/api/player.h"
#include "ui/api/popup_id.h"
#include "wordguess/api/wordle_messages.h"
#include "wordguess/screens/wordle_calendar_popups.h"

namespace Kestrova::Tillwick {

using engine::DateTime;

namespace {

// The month on show, for the next time in this session.
struct LastMonth {
    DateTime Date;
    // Kept in the session, so it ends with it. GoToMonth is what writes the date; until then it is
    // a default one.
    static LastMonth& Current() { return engine::Session::current().get<LastMonth>(); }
};

}  // namespace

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
}

// Opens a popup on top of the calendar. Any TInData used here needs the members Funnel and
// CalendarPopup, which are filled in for the caller.
template <class TInData>
void WordleCalendarPopup::ShowOver(Marrowtap::PopupID id, TInData data, Marrowtap::PopupCallbacks callbacks) {
    data.Funnel = Funnel();
    data.CalendarPopup = this;
    AM::Get<Marrowtap::IPopupManager>().Show(id, std::move(data),
                                             {std::string(engine::enumName(id)), false, "WordleCalendar"},
                                             std::move(callbacks));
}

// Pages -------------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::OnShowing(const WordleCalendarPopupInData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _View->Reset();
    ForgetRewards();
    // The page left in order to play comes first, as PlaySelectedWordle stores its id. After
    // OnHideButton the id is 0, so the month last turned to in this session is tried instead.
    _currentPage = _calendarFeature->LastOpenPageId() >= 1
                       ? _calendarFeature->GetMonthPage(_calendarFeature->LastOpenPageId())
                       : _calendarFeature->GetMonthPage(LastMonth::Current().Date);
    // Catches both an id and a date that have no page. If the present month has none either, the
    // popup stays as Reset left it.
    if (!_currentPage) _currentPage = _calendarFeature->GetMonthPage(engine::utcNow());
    if (!_currentPage) return;
    // Has to come before the rows, because UpdateMonth passes on the two flags set here.
    FindNeighbours();
    UpdateRowsData();
    if (_calendarFeature->IsTutorialComplete()) return;
    const bool knowsRules = AM::Get<Player>().DidUserWatchTutorial(WordleFeature::RulesLesson);
    // Someone who knows the rules from the board skips the info and is led straight to a day.
    knowsRules ? InfoPopupClosed() : ShowInfo();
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
    LastMonth::Current().Date = page->MonthDate;
    // Also stops a gift that is still shaking on the old page: its callback finds another
    // _openGift and gives up.
    ForgetRewards();
    FindNeighbours();
    _View->AssignTutorialState(false, 0, 0);
    // The rows are filled from ChangePage's callback, not here, while _currentPage has already
    // changed.
    _View->ChangePage(months > 0, [this] { UpdateRowsData(); });
}

void WordleCalendarPopup::UpdateMonth() {
    const DateTime month = _currentPage->MonthDate;
    // The last two values say that there is no next and no previous month, hence the negations.
    _View->UpdateMonthData({month.month(), DateTime::daysInMonth(month.year(), month.month()),
                            _currentPage->GetProgress(), month.year(), !_haveNextMonth, !_havePreviosMonth});
    _View->SetPrize(_currentPage->Reward.Filtered());
}

void WordleCalendarPopup::UpdateRowsData() {
    UpdateMonth();
    // Runs over the rows of the view, not the weeks of the month. With 6 rows and 5 weeks, the row
    // with index 5 is hidden.
    for (int row = 0; row < static_cast<int>(_View->WordleCalendarRows.size()); ++row) UpdateDaysData(row);
    // After those of the weeks.
    if (!_currentPage->RewardClaimed && _currentPage->RewardAchieved())
        _pendingRewards.push_back(_currentPage);
    ShowNextRewardPopup();
}

void WordleCalendarPopup::UpdateDaysData(int row) {
    const auto index = static_cast<std::size_t>(row);
    WordleCalendarRowContainer& container = *_View->WordleCalendarRows[index];
    container.node().setActive(index < _currentPage->Weeks.size());
    if (index >= _currentPage->Weeks.size()) return;
    const WordleCalendarWeekPtr& week = _currentPage->Weeks[index];
    container.AssignRowFullness(week->RewardClaimed ? WordleCalendarRowContainer::Paid : week->GetProgress());
    // Only adds to the queue, so OnShowing and GoToMonth empty it beforehand; otherwise a prize
    // could be queued twice. A week with Id 0 never gets in.
    if (!week->RewardClaimed && week->Id != 0 && week->RewardAchieved()) _pendingRewards.push_back(week);
    const DateTime today = engine::utcNow().date();
    for (std::size_t i = 0; i < container.WordleCalendarDays.size(); ++i) {
        // The week must have at least as many days as the row has cells.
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
        // During the tutorial the star is neither animated nor reported as shown, so it isn't used
        // up.
        look.StarUpdate =
            look.Date == _calendarFeature->JustCompleteWordleDate() && _calendarFeature->IsTutorialComplete();
        // Green stars are puzzles still to be played, the rest are completed ones. A day with one
        // completed and one playable puzzle has available = 1, which gives two stars, the first of
        // them green.
        look.StarCount = available + day.GetCompleteWordlesCount();
        look.IsGreenStarOne = available > 0;
        look.IsGreenStarTwo = available > 1;
        container.WordleCalendarDays[i]->DrawCalendarDay(look);
        // Reported after the drawing, as the look depends on the date the feature still holds.
        if (look.StarUpdate) _calendarFeature->JustCompletedWordleAnimationShown();
    }
}

// Rewards -----------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::ShowNextRewardPopup() {
    // A gift blocks the queue only while it is unclaimed. One that has been claimed may stay in
    // _openGift without holding up the next.
    const bool isBusy = _openGift && !_openGift->RewardClaimed;
    if (isBusy || _pendingRewards.empty() || !IsShowing()) return;
    const Gift gift = _openGift = _pendingRewards.front();
    _pendingRewards.pop_front();
    // A gift that is no week of this page is the month's own prize. It has no row to shake, so its
    // popup opens at once.
    const int row = RowOf(gift);
    if (row < 0) {
        Messaging::Messenger::Send(WordleMonthlyCompletedMessage(Funnel()));
        Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::WordGuessMonthCompleted, Funnel()));
        return OpenRewardPopup(gift);
    }
    const engine::Ref week = _View->WordleCalendarRows[static_cast<std::size_t>(row)];
    // The messages wait for the end of the shake. If the page is turned before that they aren't
    // sent, and the week, still unclaimed, is collected again when its month is next filled in.
    week->ShakeGift([self = engine::Ref(this), week, row, gift] {
        // The player may have turned the page.
        if (!self || !self->IsShowing() || self->_openGift != gift) return;
        week->OpenGift();
        Messaging::Messenger::Send(WordleWeeklyRowCompletedMessage(row, self->Funnel()));
        Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::WordGuessWeekCompleted, self->Funnel()));
        self->OpenRewardPopup(gift);
    });
}

void WordleCalendarPopup::OpenRewardPopup(const Gift& gift) {
    WordleWhizPopupInData data;
    data.RewardData = gift;
    ShowOver(PopupID::wordle_whiz_popup, std::move(data),
             {.Closed = [self = engine::Ref(this), gift](bool, const std::any&) {
                 if (self) self->OnRewardPopupClosed(gift);
             }});
}

void WordleCalendarPopup::OnRewardPopupClosed(const Gift& gift) {
    // The month's prize, or a week of a page since left, gives -1 and no row is redrawn.
    const int row = IsShowing() && _currentPage ? RowOf(gift) : -1;
    if (row >= 0) {
        _View->WordleCalendarRows[static_cast<std::size_t>(row)]->AssignRowFullness(
            gift->RewardClaimed ? WordleCalendarRowContainer::Paid : gift->GetProgress());
    }
    // One that was paid calls for the next when it has flown; one that wasn't comes back another time.
    if (_openGift != gift || gift->RewardClaimed) return;
    // Without this the unpaid gift would count as busy and block those behind it. It has left the
    // queue already, so it doesn't reopen right away.
    _openGift = nullptr;
    ShowNextRewardPopup();
}

// No prize is lost by this: whatever is still unclaimed is found again by UpdateRowsData.
void WordleCalendarPopup::ForgetRewards() {
    _pendingRewards.clear();
    _openGift = nullptr;
}

// Compares the pointers, not the contents, and needs a _currentPage. The result is -1 if the gift
// isn't among its weeks.
int WordleCalendarPopup::RowOf(const Gift& gift) const {
    const auto& weeks = _currentPage->Weeks;
    const auto found = std::ranges::find_if(weeks, [&](const auto& week) { return week == gift; });
    return found == weeks.end() ? -1 : static_cast<int>(found - weeks.begin());
}

// Days --------------------------------------------------------------------------------------------------------------

void WordleCalendarPopup::OnDayClick(WordleCalendarDayContainer& cell, int row, int day) {
    const auto* wordles = _currentPage->GetWordlesByCalendarDate(cell.Date());
    // A day without puzzles is answered like a locked one. The click is reported below in either
    // case.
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
        // Stops at the first day after today. If today is the 10th and the 8th and 9th each have a
        // completed puzzle, the 10th is pointed out.
        for (std::size_t day = 0; day < days.size() && days[day].DayDate <= today; ++day) {
            if (days[day].GetCompleteWordlesCount() == 0)
                return _View->AssignTutorialState(true, static_cast<int>(row), static_cast<int>(day));
        }
    }
    // No day up to today is left to point at, so the tutorial ends without a click.
    _calendarFeature->SetTutorialComplete();
}

void WordleCalendarPopup::PlaySelectedWordle(const WordleItemPtr& item) {
    if (!IsShowing()) return;
    // A lost puzzle is wiped and saved before the popup hides, so that the board opens it afresh.
    if (item->IsLost()) {
        item->ClearState();
        AM::Get<WordleFeature>().SaveWordleItemChanges(*item);
    }
    // Lets the next OnShowing return to this month once the board has been played.
    _calendarFeature->SetLastOpenedPageId(_currentPage->Id);
    _calendarFeature->SetTutorialComplete();
    Hide(true, WordleCalendarPopupOutData{item});
}

void WordleCalendarPopup::OnHideButton() {
    GenericPopup::OnHideButton();
    // Leaving by the button drops the stored page, since OnShowing accepts only ids from 1 up.
    _calendarFeature->SetLastOpenedPageId(0);
}

}  // namespace Kestrova::Tillwick
