/*
 * Writes a time span as its one or two largest units, with plain unit letters or with localized
 * ones; both ways share PartsOf, and the longest possible span gives "NA".
 */
#include "ui/api/timer_texts.h"
#include "ui/api/localization.h"

namespace Kestrova::AppTools {
namespace {

using engine::TimeSpan;

constexpr int DaysOfAYear = 365;

// The two largest units of a span. A single one has no second.
struct TimerParts {
    int first = 0;
    char firstUnit = 'm';
    int second = 0;
    char secondUnit = 0;
};

TimerParts PartsOf(TimeSpan span) {
    // A span that has run out shows as zero, not as a negative number.
    if (span <= TimeSpan::zero()) return {0, 'm', 0, 's'};
    // 365 days are still "365d 0h"; 366 to 729 days give "1y", with the remaining days dropped.
    if (span.days() > DaysOfAYear) return {span.days() / DaysOfAYear, 'y'};
    if (span.days() > 0) return {span.days(), 'd', span.hours(), 'h'};
    if (span.hours() > 0) return {span.hours(), 'h', span.minutes(), 'm'};
    return {span.minutes(), 'm', span.seconds(), 's'};
}

std::string LocalizedUnit(char unit) {
    return Localized(std::string("TimeAbbreviation_") + unit, std::string(1, unit));
}

}  // namespace

std::string GetTimerString(TimeSpan span) {
    if (span == TimeSpan::max()) return "NA";
    const TimerParts parts = PartsOf(span);
    std::string text = std::to_string(parts.first) + parts.firstUnit;
    if (parts.secondUnit) text += " " + std::to_string(parts.second) + parts.secondUnit;
    return text;
}

std::string GetLocalizedTimerString(TimeSpan span) {
    if (span == TimeSpan::max()) return "NA";
    const TimerParts parts = PartsOf(span);
    const auto part = [](int value, char unit) { return std::to_string(value) + LocalizedUnit(unit); };
    const std::string second = parts.secondUnit ? part(parts.second, parts.secondUnit) : "";
    // Tested before the zero check below, which would cut "0m 0s" down to "0s".
    if (span <= TimeSpan::zero()) return part(parts.first, parts.firstUnit) + " " + second;
    // Under a minute the seconds stand alone, as in "45s"; a zero second part is dropped, so two
    // full hours are "2h".
    if (parts.first == 0) return second;
    return part(parts.first, parts.firstUnit) + (parts.second > 0 ? " " + second : "");
}

}  // namespace Kestrova::AppTools
