#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "support/temporary_folder.h"

// What the back end has heard under this name from the game that runs in the folder.
inline std::vector<engine::Json> Told(const TemporaryFolder& folder, std::string_view name) {
    std::vector<engine::Json> events;
    const std::string lines =
        engine::files::tryReadAll(folder / "data/Services/analytics.jsonl").value_or("");
    for (const std::string_view line : engine::split(lines, '\n')) {
        if (line.empty()) continue;
        const engine::Json event = engine::Json::parse(line);
        if (event.find("e")->text() == name) events.push_back(event);
    }
    return events;
}
