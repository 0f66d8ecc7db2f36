/*
 * Writes spans and moments by a form made of letters, and reads moments from one fixed layout.
 * spanText and momentText settle the named forms first and pass the rest to fill, which walks the
 * form and calls their lambda for each run of a letter. What the lambda refuses is copied as it
 * stands. parseDateTime works without forms: it eats the text from the front and gives nothing at
 * the first part that doesn't fit.
 */
#include "engine/base/date_text.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/format.h"
#include "engine/base/text.h"

namespace engine {
namespace {

// Pads but doesn't cut: 7 with two digits gives "07", 123 with two digits gives "123".
void appendNumber(std::string& text, std::uint64_t number, std::size_t leastDigits) {
    const std::string digits = std::to_string(number);
    if (digits.size() < leastDigits) text.append(leastDigits - digits.size(), '0');
    text += digits;
}

// Tenths of microseconds, cut to the digits; the last zeros are left out when they are optional.
void appendFraction(std::string& text, std::uint64_t ticks, std::size_t digits, bool optional) {
    // The part below one second, padded to seven digits so that its leading zeros count. 500'000
    // ticks give "0500000", cut to three digits "050", and "05" when the last zeros are optional.
    std::string fraction;
    appendNumber(fraction, ticks % TimeSpan::ticksPerSecond, 7);
    // More than seven digits would make resize add zero bytes to the text, hence the minimum.
    fraction.resize(std::min<std::size_t>(digits, 7));
    while (optional && fraction.ends_with('0')) fraction.pop_back();
    // When nothing is left of the fraction, the point already written goes too: "ss.FFF" gives
    // "12" on a whole second, not "12.".
    if (fraction.empty() && text.ends_with('.')) text.pop_back();
    text += fraction;
}

// Walks a form: `write` gets each letter with how often it stands, and answers false for one that means nothing. What is
// quoted or behind "\" is text.
template <class Write>
std::string fill(std::string_view form, Write write) {
    std::string text;
    // "%" lets a single letter reach this function: "d" alone would be taken as a named form by
    // momentText, while "%d" has two characters and passes.
    if (form.size() == 2 && form[0] == '%') form.remove_prefix(1);
    for (std::size_t i = 0; i < form.size();) {
        const char c = form[i];
        // A backslash at the very end and a quote without a partner match neither of the first two
        // branches. They go to the last one and end up as text.
        if (c == '\\' && i + 1 < form.size()) {
            text += form[i + 1];
            i += 2;
        } else if ((c == '\'' || c == '"') && form.find(c, i + 1) != form.npos) {
            const std::size_t end = form.find(c, i + 1);
            text += form.substr(i + 1, end - i - 1);
            i = end + 1;
        } else {
            // Takes the whole run of one letter, so "yyyy" is a single call with 4. At the end of
            // the form the search gives npos, which the minimum turns into the form's size.
            const std::size_t end = std::min(form.find_first_not_of(c, i), form.size());
            if (!write(text, c, end - i)) text += form.substr(i, end - i);
            i = end;
        }
    }
    return text;
}

// "+02:00": local time is only known by its clock, so moments are written as UTC.
constexpr std::string_view utcOffset = "+00:00";

}  // namespace

std::optional<std::string> spanText(TimeSpan span, std::string_view form) {
    // Negated as an unsigned number, because the smallest span has no positive counterpart in 64
    // signed bits.
    const std::uint64_t ticks = span.ticks() < 0 ? 0 - static_cast<std::uint64_t>(span.ticks())
                                                 : static_cast<std::uint64_t>(span.ticks());
    const std::uint64_t seconds = ticks / TimeSpan::ticksPerSecond, days = seconds / 86400;
    // A span of 1 day, 2 hours, 3 minutes and 4.5 seconds gives "1.02:03:04.5000000" here, and
    // "1:2:03:04.5" with "g".
    if (form.empty() || form == "c" || form == "g") {
        const bool isShort = form == "g";
        std::string text = span.ticks() < 0 ? "-" : "";
        if (days > 0) text += std::to_string(days) + (isShort ? ":" : ".");
        appendNumber(text, seconds / 3600 % 24, isShort ? 1 : 2);
        text += ':';
        appendNumber(text, seconds / 60 % 60, 2);
        text += ':';
        appendNumber(text, seconds % 60, 2);
        if (ticks % TimeSpan::ticksPerSecond != 0) {
            text += '.';
            appendFraction(text, ticks, 7, isShort);
        }
        return text;
    }
    // A single letter that stands for a part is a form of its own here, unlike in momentText.
    // Forms of letters write the magnitude, without a minus.
    if (form.size() == 1 && std::string_view("dhmsfF").find(form[0]) == std::string_view::npos) return {};
    return fill(form, [&](std::string& text, char letter, std::size_t count) {
        switch (letter) {
            case 'd':
                appendNumber(text, days, count);
                return true;
            case 'h':
                appendNumber(text, seconds / 3600 % 24, count);
                return true;
            case 'm':
                appendNumber(text, seconds / 60 % 60, count);
                return true;
            case 's':
                appendNumber(text, seconds % 60, count);
                return true;
            case 'f':
            case 'F':
                appendFraction(text, ticks, count, letter == 'F');
                return true;
            default:
                return false;
        }
    });
}

std::optional<std::string> momentText(DateTime moment, std::string_view form, const Culture& culture) {
    // Each named form calls this method again with a longer one, so it goes one level deep. The
    // "T" has no case below and is copied: "s" gives "2024-03-05T14:07:09".
    if (form.size() == 1) {
        if (form == "o" || form == "O")
            return momentText(moment, "yyyy-MM-ddTHH':'mm':'ss.fffffffK", Culture::invariant());
        if (form == "s") return momentText(moment, "yyyy-MM-ddTHH':'mm':'ss", Culture::invariant());
        if (form == "u") return momentText(moment, "yyyy-MM-dd HH':'mm':'ss'Z'", Culture::invariant());
        return {};
    }
    if (form.empty()) form = "MM/dd/yyyy HH:mm:ss";
    const DateNames& names = culture.dateNames();
    // Settled before the walk, since the month may stand before the day. Polish, for one, has
    // "marzec" alone but "marca" beside a day.
    const bool hasDay = form.find('d') != form.npos;
    return fill(form, [&](std::string& text, char letter, std::size_t count) {
        const auto name = [&](const auto& list, int index) { text += list[static_cast<std::size_t>(index)]; };
        // Caps the padding at two digits, so "HHH" writes the same as "HH". Only the year passes a
        // higher cap.
        const auto number = [&](int value, std::size_t most = 2) {
            appendNumber(text, static_cast<std::uint64_t>(value), std::min(count, most));
        };
        switch (letter) {
            case 'd':
                if (count > 2) {
                    name(count == 3 ? names.shortDays : names.days, moment.dayOfWeek());
                } else {
                    number(moment.day());
                }
                return true;
            case 'M':
                if (count > 2) {
                    name(count == 3 ? names.shortMonths
                         : hasDay   ? names.monthsWithDay
                                    : names.months,
                         moment.month() - 1);
                } else {
                    number(moment.month());
                }
                return true;
            case 'y':
                // "yyyy" writes the year 33 as "0033"; "yy" writes 2024 as "24" and "y" writes
                // 2005 as "5".
                number(count > 2 ? moment.year() : moment.year() % 100, count);
                return true;
            case 'H':
                number(moment.hour());
                return true;
            case 'h':
                // Turns 0 to 23 into 12, 1 to 11, and again: 0 gives 12, 12 stays 12, and 13 gives
                // 1.
                number((moment.hour() + 11) % 12 + 1);
                return true;
            case 'm':
                number(moment.minute());
                return true;
            case 's':
                number(moment.second());
                return true;
            case 'f':
            case 'F':
                appendFraction(text, static_cast<std::uint64_t>(moment.ticks()), count, letter == 'F');
                return true;
            case 't':
                text += moment.hour() < 12 ? names.am : names.pm;
                return true;
            case 'K':
                text += 'Z';
                return true;
            case 'z':
                // "z" and "zz" write "+00", longer runs "+00:00".
                text += utcOffset.substr(0, count > 2 ? 6 : 3);
                return true;
            // A slash in a form stands for the culture's separator. A slash that must stay one has
            // to be quoted.
            case '/':
                for (std::size_t i = 0; i < count; ++i) text += names.separator;
                return true;
            default:
                return false;
        }
    });
}

// Takes a date, then optionally a time after "T" or a space, with optional seconds, fraction and
// offset. The result is in UTC.
std::optional<DateTime> parseDateTime(std::string_view text) {
    text = trim(text);
    // Removes `before` and exactly that many digits from the front of `text`, or leaves `text`
    // untouched and gives nothing.
    const auto take = [&text](std::size_t digits, std::string_view before) -> std::optional<int> {
        if (text.size() < before.size() + digits || !text.starts_with(before)) return {};
        const std::string_view number = text.substr(before.size(), digits);
        if (number.find_first_not_of("0123456789") != number.npos) return {};
        text.remove_prefix(before.size() + digits);
        return parseInt(number);
    };
    // The declarators run from left to right, and each call relies on what the one before it has
    // removed.
    const std::optional<int> year = take(4, ""), month = take(2, "-"), day = take(2, "-");
    // Checked ahead of the constructor, which throws for a date that doesn't exist: "2023-02-29"
    // gives nothing instead. The month is tested before daysInMonth needs it.
    if (!year || !month || !day || *year < 1 || *month < 1 || *month > 12 || *day < 1 ||
        *day > DateTime::daysInMonth(*year, *month)) {
        return {};
    }
    DateTime moment(*year, *month, *day);
    if (text.empty()) return moment;

    const std::optional<int> hour = take(2, text[0] == 'T' ? "T" : " "), minute = take(2, ":");
    if (!hour || !minute || *hour > 23 || *minute > 59) return {};
    // Without a colon the seconds are 0; with one, two digits must follow.
    const std::optional<int> second = text.starts_with(':') ? take(2, ":") : 0;
    if (!second || *second > 59) return {};
    std::int64_t ticks =
        (*hour * 60 + *minute) * TimeSpan::ticksPerMinute + *second * TimeSpan::ticksPerSecond;
    if (text.starts_with('.')) {
        text.remove_prefix(1);
        std::int64_t unit = TimeSpan::ticksPerSecond;
        if (text.empty() || text[0] < '0' || text[0] > '9') return {};
        for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1)) {
            // Each digit is worth a tenth of the one before: ".25" adds 2'000'000 and 500'000
            // ticks. After seven digits the unit is 0, so further digits are read but add nothing.
            ticks += (unit /= 10) * (text[0] - '0');
        }
    }
    moment += TimeSpan(ticks);
    // A time without an offset is taken as UTC, just like one with "Z".
    if (text.empty() || text == "Z" || text == "z") return moment;

    const bool isAhead = text[0] == '+';
    // Both "+02:00" and "+0200" fit. Hours alone don't, because the minutes then find no digits.
    const std::optional<int> hours = take(2, isAhead ? "+" : "-"),
                             minutes = take(2, text.starts_with(':') ? ":" : "");
    if (!hours || !minutes || !text.empty()) return {};
    const TimeSpan offset((*hours * 60 + *minutes) * TimeSpan::ticksPerMinute);
    // A clock that is ahead shows a later time than UTC, so 12:00+02:00 becomes 10:00.
    return isAhead ? moment - offset : moment + offset;
}

}  // namespace engine
