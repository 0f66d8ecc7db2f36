/*
 * Reads the JSON files in content/config of the source tree, anew at each call, and draws from
 * them the levels and amounts that tests need. For a section it walks the whole tree and takes the
 * highest level that any condition asks for; segments lead on to segments.json.
 */
#include "support/settings.h"

#include <algorithm>
#include <string>

#include "engine/base/json.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace {

engine::Json shipped(std::string_view section) {
    const std::string path = engine::inSource("content/config/" + std::string(section) + ".json");
    return engine::Json::parseWithComments(engine::files::readAll(path));
}

// Of all that stands there: a campaign may begin later than its feature.
int latest(const engine::Json& value, std::string_view key = {}) {
    if (key == "minLevel") return static_cast<int>(value.integer());
    const bool isSegment = key == "s" || key == "segment" || key == "segments" || key == "Segments";
    if (isSegment && value.isNumber()) return levelsUntil(static_cast<int>(value.integer()));
    int levels = 0;
    // Elements inherit the key of their list, so "segments": [3, 5] gives the later of segments 3
    // and 5.
    for (const engine::Json& element : value.elements()) levels = std::max(levels, latest(element, key));
    for (const auto& [name, member] : value.members()) levels = std::max(levels, latest(member, name));
    return levels;
}

}  // namespace

int levelsUntil(int segment) {
    constexpr std::string_view range = "LevelRange:";
    for (const engine::Json& row : shipped("segments")["segments"].elements()) {
        if (row["id"].integer() != segment) continue;
        const std::string rule = row["e"].text();
        const std::size_t place = rule.find(range);
        // The number ends at the first other character: "LevelRange:20-40" gives 20. A segment
        // without such a rule counts as 0, like an unknown one.
        return place == rule.npos ? 0 : std::stoi(rule.substr(place + range.size()));
    }
    return 0;
}

int levelsUntil(std::string_view section) {
    return latest(shipped(section));
}

std::map<int, std::int64_t> soldFor(int offer) {
    std::map<int, std::int64_t> items;
    for (const engine::Json& page : shipped("pp")["pages"].elements()) {
        for (const engine::Json& option : page["ppo"].elements()) {
            if (option["id"].integer() != offer) continue;
            const engine::Json& list = option["b"]["skus"];
            // Numbers and amounts take turns: [1, 500, 7, 3] gives 500 of item 1 and 3 of item 7.
            for (std::size_t i = 0; i + 1 < list.size(); i += 2)
                items[static_cast<int>(list[i].integer())] = list[i + 1].integer();
        }
    }
    return items;
}
