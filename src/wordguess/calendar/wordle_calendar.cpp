/*
 * Builds the calendar of months, week rows and days, and counts how much of it the player has
 * guessed. A month page lays out its rows from a Monday on, each row dates its seven days, and
 * SetWordles later gives the days their puzzles. Progress is counted afresh from those puzzles at
 * each call, so no counter has to be updated after a guess. A day without puzzles counts as
 * incomplete.
 */
#include "wordguess/calendar/wordle_calendar.h"

#include <algorithm>
#include <climits>
#include <numeric>

#include "core/api/utilities.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;

ENGINE_DESCRIBE(WordleCalendarWeekDto) {
    FIELD(id);
    FIELD(r);
}
ENGINE_DESCRIBE(WordleCalendarMonthDto) {
    FIELD(id);
    FIELD(r);
    FIELD(d);
    FIELD(w);
    FIELD(s);
}
ENGINE_DESCRIBE(WordleCalendarConfig) {
    FIELD(items);
    MARK("tag", "wordleCalendar");
}

int WordleCalendarDay::GetCompleteWordlesCount() const {
    return static_cast<int>(
        std::ranges::count_if(_wordles, [](const auto& item) { return item->IsGuessed(); }));
}

bool WordleCalendarDay::IsDayComplete() const {
    return !_wordles.empty() && GetCompleteWordlesCount() == static_cast<int>(_wordles.size());
}

void WordleCalendarDay::SetWordles(const std::vector<WordleItemPtr>& wordles,
                                   const Segments::ISegmentCollection* segments,
                                   const std::vector<int>& boughtWordles) {
    _wordles = wordles;
    if (wordles.size() <= _wordlesPerDay) return;
    // Guessed and bought puzzles get INT_MAX and come first; one without a known segment gets
    // INT_MIN and comes last. With priorities 5, INT_MAX and 9, the day keeps the INT_MAX one and
    // then the 9. The stable sort leaves equal ones in the order they came in.
    const auto priorityOf = [&](const WordleItemPtr& item) {
        if (item->IsGuessed() || std::ranges::find(boughtWordles, item->Id()) != boughtWordles.end())
            return INT_MAX;
        int highest = INT_MIN;
        for (const std::int32_t id : item->Segments()) {
            const auto segment = segments ? segments->TryGetValue(id) : nullptr;
            if (segment) highest = std::max(highest, segment->Priority());
        }
        return highest;
    };
    std::ranges::stable_sort(_wordles, std::greater(), priorityOf);
    _wordles.resize(_wordlesPerDay);
}

WordleCalendarWeekRow::WordleCalendarWeekRow(const WordleCalendarWeekDto& config, DateTime start)
    : WordleCalendarRewardedPeriod(config.id, config.r), WeekStart(start), WeekEnd(start.addDays(6)) {
    for (std::size_t i = 0; i < Days.size(); ++i) Days[i].DayDate = start.addDays(static_cast<double>(i));
}

int WordleCalendarWeekRow::GetProgress() const {
    return static_cast<int>(std::ranges::count_if(Days, &WordleCalendarDay::IsDayComplete));
}

int WordleCalendarWeekRow::GetProgressForMonth(DateTime month) const {
    return static_cast<int>(std::ranges::count_if(Days, [&](const WordleCalendarDay& day) {
        // A row touches two months at most, and they are neighbours, so the month number is enough
        // without the year.
        return day.DayDate.month() == month.month() && day.IsDayComplete();
    }));
}

DateTime WordleCalendarMonthPage::GetFirstMonday() const {
    // With Monday as 1, a month that begins on a Wednesday gives (8 - 3) % 7 = 5, so the 6th; one
    // that begins on a Monday gives 0.
    return MonthDate.addDays((8 - MonthDate.dayOfWeek()) % 7);
}

WordleCalendarMonthPage::WordleCalendarMonthPage(const WordleCalendarMonthDto& config)
    : WordleCalendarRewardedPeriod(config.id, config.r),
      MonthDate(DateTimeUtility::FromUnixTimestamp(config.d, DateTime::min())),
      Segment(config.s) {
    DateTime monday = GetFirstMonday();
    for (const WordleCalendarWeekDto& week : config.w) {
        Weeks.push_back(std::make_shared<WordleCalendarWeekRow>(week, monday));
        monday = monday.addDays(7);
    }
}

WordleCalendarMonthPage::WordleCalendarMonthPage(DateTime month)
    : WordleCalendarRewardedPeriod(0, {}), MonthDate(month) {
    const DateTime lastDay = DateTime(month.year(), month.month(), 1).addMonths(1).addDays(-1);
    DateTime monday = GetFirstMonday();
    // Goes back a week so that the row holding the 1st is there, too; config pages get that row
    // from the month before.
    if (monday.day() != 1) monday = monday.addDays(-7);
    do {
        Weeks.push_back(std::make_shared<WordleCalendarWeekRow>(monday));
        monday = monday.addDays(7);
    } while (monday <= lastDay);
}

int WordleCalendarMonthPage::GetProgress() const {
    return std::accumulate(Weeks.begin(), Weeks.end(), 0, [this](int sum, const WordleCalendarWeekPtr& week) {
        return sum + week->GetProgressForMonth(MonthDate);
    });
}

bool WordleCalendarMonthPage::RewardAchieved() const {
    // A page that lacks the row with its first days can't reach the full number.
    return GetProgress() == DateTime::daysInMonth(MonthDate.year(), MonthDate.month());
}

const std::vector<WordleItemPtr>* WordleCalendarMonthPage::GetWordlesByCalendarDate(DateTime date) const {
    for (const WordleCalendarWeekPtr& week : Weeks) {
        for (const WordleCalendarDay& day : week->Days) {
            if (day.DayDate == date.date()) return &day.Wordles();
        }
    }
    return nullptr;
}

}  // namespace Kestrova::Tillwick
