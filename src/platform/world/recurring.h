#pragma once

#include <string>

#include "engine/base/datetime.h"
#include "engine/base/json.h"

namespace platform {

// Live events have no fixed dates: a section of the configuration says how they recur, and the world writes the dates
// of the day on which it is asked. An object in a list with the member "$every" stands for its occurrences:
//
//     {"$every": "week", "$from": "1d 8h", "$lasts": "3d", "$with": {"prize": [100, 200]},
//      "id": "$number+5000", "n": "{prize} coins in week {number}", "st": "$start", "et": "$end", "amount": "$prize"}
//
// "$every" is "year", "month", "week" (from Monday), "day" or a number of days. An occurrence begins "$from" after the
// start of its period (default: with it) and "$lasts" until the next one begins, unless it says otherwise. "$past" and "$ahead"
// are how many ended and coming ones stand in the list beside the one that runs (1 and 1). "$with" gives each occurrence
// one of several values, in turn: a list, or the words of a text file, as in {"$words": "wordguess/words.en.txt", "$from": 0,
// "$step": 2}, which takes every second one from the first on.
//
// Within an event may stand others. With `"$inside": true` such a one stands for all that begin while the outer one
// runs, like the weeks of a month; otherwise for those around the day, as everywhere.
//
// A text of the form "$name" becomes that value: "$number" (which grows by one with each occurrence and never
// changes), "$start" and "$end" in Unix seconds, or a name of "$with". It may be moved: "$number+5000", "$number*2+1", "$start-2d 12h".
// "$start:ticks" gives ticks, "$start:date" a text such as "2026-12-23". Within other texts stands "{name}".
class Recurring {
public:
    static bool isIn(const engine::Json& section);
    // What is left without them: this ships, and is in force while nobody can be asked for dates.
    static engine::Json without(const engine::Json& section);
    // With the occurrences around `now`. An error of the kind Format names what is wrong with a rule.
    static engine::Json dated(const engine::Json& section, engine::DateTime now);
    // "3d 12h 30m 10s", in any selection.
    static engine::TimeSpan parseSpan(std::string_view text);
};

}  // namespace platform
