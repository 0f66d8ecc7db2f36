/*
 * Expands recurring events in a configuration into dated ones. Recurring walks the JSON through
 * copied(), which hands each event found in a list to a replacement: without() drops it, dated()
 * puts its occurrences there. For these a Rule turns the moment into the number of a period and
 * numbers back into times, and Values fills the texts of one occurrence. The result is searched
 * once more for events nested in it. A faulty rule ends in an Error of the kind Format.
 */
#include "platform/world/recurring.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <utility>

#include "engine/base/error.h"
#include "engine/base/format.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::Error;
using engine::ErrorKind;
using engine::Json;
using engine::TimeSpan;

// Period 1 of every rule in weeks or days begins here. Moving it would renumber all occurrences
// and so change their ids and chosen values.
const DateTime firstMonday(2020, 1, 6);

[[noreturn]] void refuse(const std::string& problem, std::string_view text) {
    throw Error(ErrorKind::Format, problem, std::string(text));
}

std::int64_t numberIn(std::string_view text, std::string_view whole) {
    std::int64_t number = 0;
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The text must be used up to its end, so "12x" is refused, as are an empty text and a number
    // that doesn't fit. A leading minus is accepted, a plus isn't.
    if (problem != std::errc() || end != text.data() + text.size())
        refuse("This isn't a whole number.", whole);
    return number;
}

bool isEvent(const Json& value) {
    return value.isObject() && value.has("$every");
}

// One rule of recurrence: numbered periods, each with one occurrence.
class Rule {
public:
    // Sets either months_ or days_; the other one stays 0, and months_ decides how periods are
    // counted.
    explicit Rule(const Json& event) {
        const Json& every = event["$every"];
        const std::string period = every.text();
        if (period == "month" || period == "year") {
            months_ = period == "month" ? 1 : 12;
        } else {
            days_ = period == "week" ? 7 : period == "day" ? 1 : every.integer();
            // Also keeps numberAt() from dividing by zero.
            if (days_ < 1)
                refuse("An event recurs every \"year\", \"month\", \"week\", \"day\" or number of days.",
                       period);
        }
        if (const std::string* from = event["$from"].textIf()) from_ = Recurring::parseSpan(*from);
        if (const std::string* lasts = event["$lasts"].textIf()) lasts_ = Recurring::parseSpan(*lasts);
    }

    DateTime start(std::int64_t number) const { return period(number) + from_; }
    DateTime end(std::int64_t number) const {
        // A length of zero, the default, or less means no gap: the occurrence lasts until the next
        // one starts.
        return lasts_ > TimeSpan() ? start(number) + lasts_ : start(number + 1);
    }
    // The last one that has begun.
    std::int64_t numberAt(DateTime now) const {
        // Shifting by "$from" first lets plain periods be counted. With "1d 8h" a Tuesday at 7
        // o'clock still falls into the week before.
        const DateTime day = now - from_;
        if (months_ == 12) return day.year() - 2019;
        // March 2020 is number 3 and January 2021 number 13, the inverse of period().
        if (months_ == 1) return (day.year() - 2020) * 12 + day.month();
        // Before 2020 the numbers are negative and must still grow.
        const std::int64_t ticks = (day - firstMonday).ticks(), length = days_ * TimeSpan::ticksPerDay;
        // Division rounds towards zero, so a negative remainder takes one off. Three days before
        // the first Monday a weekly rule gets 0 - 1 + 1 = 0, the week from December 30, 2019.
        return ticks / length - (ticks % length < 0 ? 1 : 0) + 1;
    }

private:
    DateTime period(std::int64_t number) const {
        if (months_ > 0) return DateTime(2020, 1, 1).addMonths(static_cast<int>(number - 1) * months_);
        return firstMonday.addDays(static_cast<double>((number - 1) * days_));
    }

    int months_ = 0;
    std::int64_t days_ = 0;
    TimeSpan from_, lasts_;
};

// The values that one occurrence puts into its texts.
class Values {
public:
    Values(const Json& event, const Rule& rule, std::int64_t number)
        : number_(number), start_(rule.start(number)), end_(rule.end(number)) {
        for (const auto& [name, choices] : event["$with"].members()) {
            if (choices.size() == 0) refuse("There is nothing to choose from.", name);
            const auto count = static_cast<std::int64_t>(choices.size());
            // The remainder is made positive for numbers below zero: -1 with three choices gives
            // (-1 + 3) % 3 = 2. Number 1 takes the second choice, and the first comes at multiples
            // of the count.
            chosen_[name] = choices[static_cast<std::size_t>((number % count + count) % count)];
        }
    }

    // Fills a value at any depth. Only lists can take in the occurrences of an inner event, since
    // these may be many or none. Numbers and flags pass unchanged.
    Json fill(const Json& value) const {
        if (value.isArray()) {
            Json filled = Json::array();
            for (const Json& element : value.elements()) {
                if (isEvent(element) && element["$inside"].flag()) {
                    addInside(filled, element);
                } else {
                    filled.add(fill(element));
                }
            }
            return filled;
        }
        // It is left whole here, and addOccurrences() dates it afterwards around the day.
        if (isEvent(value)) return value;  // with dates and values of its own
        if (value.isObject()) {
            Json filled = Json::object();
            for (const auto& [name, member] : value.members()) filled.append(name, fill(member));
            return filled;
        }
        const std::string* text = value.textIf();
        if (!text) return value;
        return text->starts_with('$') ? named(*text) : Json(inside(*text));
    }

    // The event's own members, filled.
    Json occurrence(const Json& event) const {
        Json filled = Json::object();
        for (const auto& [name, member] : event.members()) {
            if (!name.starts_with('$')) filled.append(name, fill(member));
        }
        return filled;
    }

private:
    // Takes the inner occurrences that start from the outer start up to, without, its end. For May
    // 2024, which begins on a Wednesday, a weekly rule finds the week of April 29, skips it and
    // adds those of May 6, 13, 20 and 27. The inner event sees its own number and choices, not the
    // outer ones.
    void addInside(Json& list, const Json& event) const {
        const Rule rule(event);
        std::int64_t number = rule.numberAt(start_);
        if (rule.start(number) < start_) ++number;
        for (; rule.start(number) < end_; ++number) list.add(Values(event, rule, number).occurrence(event));
    }

    // Splits a text into a name and what moves it. For number 5, "$number*2+1" has the factor 2
    // and the rest "+1", which makes 11. Names from "$with" that contain one of the signs searched
    // for can't be reached this way.
    Json named(const std::string& text) const {
        const std::size_t nameEnd = std::min(text.find_first_of("*+-:"), text.size());
        const std::string name = text.substr(1, nameEnd - 1);
        std::string_view rest = std::string_view(text).substr(nameEnd);
        if (name == "number") {
            std::int64_t factor = 1;
            if (rest.starts_with('*')) {
                const std::size_t factorEnd = std::min(rest.find_first_of("+-"), rest.size());
                factor = numberIn(rest.substr(1, factorEnd - 1), text);
                rest.remove_prefix(factorEnd);
            }
            return number_ * factor + (rest.empty() ? 0 : moved(rest, text));
        }
        if (name == "start" || name == "end") {
            DateTime time = name == "start" ? start_ : end_;
            if (rest.starts_with('+') || rest.starts_with('-')) {
                // The span ends at the colon, if there is one: "$start-2d 12h:ticks" goes back 60
                // hours and leaves ":ticks" as the form.
                const std::size_t spanEnd = std::min(rest.find(':'), rest.size());
                const TimeSpan span = Recurring::parseSpan(rest.substr(1, spanEnd - 1));
                time = rest.front() == '+' ? time + span : time - span;
                rest.remove_prefix(spanEnd);
            }
            if (rest == ":ticks") return time.ticks();
            if (rest == ":date") return engine::toText(time, "yyyy-MM-dd");
            if (!rest.empty())
                refuse("A time is written as \"ticks\", as \"date\" or, without a word, in seconds.", text);
            return time.toUnixSeconds();
        }
        const auto found = chosen_.find(name);
        if (found == chosen_.end() || !rest.empty()) refuse("Nothing has this name.", text);
        // The value keeps its type, so a chosen number stays a number. Within a longer text
        // inside() writes it out instead.
        return found->second;
    }

    static std::int64_t moved(std::string_view by, std::string_view whole) {
        const std::int64_t number = numberIn(by.substr(1), whole);
        return by.front() == '-' ? -number : number;
    }

    // What isn't the name of a value stays: formats of shown texts have such holes, too.
    std::string inside(std::string_view text) const {
        std::string filled;
        while (!text.empty()) {
            const std::size_t open = std::min(text.find('{'), text.size());
            const std::size_t close = text.find('}', open);
            if (close == std::string_view::npos) break;
            filled += text.substr(0, open);
            const std::string name(text.substr(open + 1, close - open - 1));
            const auto found = chosen_.find(name);
            if (name == "number") {
                filled += std::to_string(number_);
            } else if (found != chosen_.end()) {
                filled += found->second.isText() ? found->second.text() : found->second.write();
            } else {
                filled += text.substr(open, close + 1 - open);
            }
            text.remove_prefix(close + 1);
        }
        return filled.append(text);
    }

    std::int64_t number_;
    DateTime start_, end_;
    std::map<std::string, Json> chosen_;
};

void addOccurrences(Json& list, const Json& event, DateTime now) {
    const Rule rule(event);
    const std::int64_t current = rule.numberAt(now);
    // By default three stand in the list: the one before, the current one and the next.
    for (std::int64_t number = current - event["$past"].integer(1);
         number <= current + event["$ahead"].integer(1); ++number) {
        // The second pass over the filled occurrence resolves events nested in it that weren't
        // marked as inside.
        list.add(Recurring::dated(Values(event, rule, number).occurrence(event), now));
    }
}

// A copy in which `replace(list, event)` has put something in the place of each recurring event.
template <class Replace>
Json copied(const Json& value, const Replace& replace) {
    // An event is replaced only as an element of a list, where `replace` may add none, one or
    // several. As the member of an object it is copied like any other value.
    if (value.isArray()) {
        Json list = Json::array();
        for (const Json& element : value.elements()) {
            if (isEvent(element)) {
                replace(list, element);
            } else {
                list.add(copied(element, replace));
            }
        }
        return list;
    }
    if (!value.isObject()) return value;
    Json object = Json::object();
    for (const auto& [name, member] : value.members()) object.append(name, copied(member, replace));
    return object;
}

}  // namespace

// Searches at any depth below the section; the section itself isn't tested.
bool Recurring::isIn(const Json& section) {
    const auto any = [](const Json& value) { return isEvent(value) || isIn(value); };
    return std::ranges::any_of(section.elements(), any) ||
           std::ranges::any_of(section.members(),
                               [&](const Json::Member& member) { return any(member.second); });
}

Json Recurring::without(const Json& section) {
    return copied(section, [](Json&, const Json&) {});
}

Json Recurring::dated(const Json& section, DateTime now) {
    return copied(section, [now](Json& list, const Json& event) { addOccurrences(list, event, now); });
}

// Adds up parts of a number and a unit, divided by one space: "1d 8h" gives 32 hours. An empty
// text gives zero, and a second space in a row makes an empty part, which is refused.
TimeSpan Recurring::parseSpan(std::string_view text) {
    TimeSpan sum;
    std::string_view rest = text;
    while (!rest.empty()) {
        const std::string_view part = rest.substr(0, rest.find(' '));
        // Takes the space along, if one follows; the last part has none.
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        if (part.size() < 2) refuse("A length of time is written like \"3d 12h 30m 10s\".", text);
        const auto count = static_cast<double>(numberIn(part.substr(0, part.size() - 1), text));
        switch (part.back()) {
            case 'd':
                sum += TimeSpan::fromDays(count);
                break;
            case 'h':
                sum += TimeSpan::fromHours(count);
                break;
            case 'm':
                sum += TimeSpan::fromMinutes(count);
                break;
            case 's':
                sum += TimeSpan::fromSeconds(count);
                break;
            default:
                refuse("A length of time is written like \"3d 12h 30m 10s\".", text);
        }
    }
    return sum;
}

}  // namespace platform
