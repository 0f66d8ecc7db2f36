// Packs the sections of the configuration into the archive that the game reads: pack_configuration <folder>
// <archive>.
//
// Each section is a JSON file that is named after its tag. It is checked against the record that the game
// reads it into: what doesn't fit is listed with its file and field, and nothing is packed then. In "gc", the
// list of settings, `values` is written as an object of names and values.

#include <cstdio>

#include "challenges/api/challenges.h"
#include "data/api/record_catalog.h"
#include "engine/base/json.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"
#include "features/api/product_records.h"
#include "puzzle/api/puzzle_records.h"
#include "rewards/api/reward_records.h"
#include "store/api/store.h"

namespace {

using engine::Json;

// From {"name": 5} to ["name", "5"], as the game reads it.
void flattenSettings(Json& section) {
    const Json settings = section["values"];
    if (!settings.isObject()) return;
    Json list = Json::array();
    for (const auto& [name, value] : settings.members()) {
        list.add(name);
        list.add(value.isText() ? value.text() : value.write());
    }
    section.set("values", std::move(list));
}

int pack(const std::string& folder, const std::string& target) {
    Kestrova::Data::RecordCatalog catalog;
    Kestrova::Data::AddConfigurationRecords(catalog);
    Kestrova::Tillwick::AddFeatureRecords(catalog);
    Kestrova::Tillwick::AddPuzzleRecords(catalog);
    Kestrova::Tillwick::AddRewardRecords(catalog);
    Kestrova::Tillwick::AddChallengeRecords(catalog);
    Kestrova::Tillwick::AddStoreRecords(catalog);

    engine::ZipWriter archive;
    int problems = 0;
    for (const engine::files::Entry& file : engine::files::list(folder)) {
        const auto report = [&](const std::string& problem) {
            std::fprintf(stderr, "%s: %s\n", file.path.c_str(), problem.c_str());
            ++problems;
        };
        if (file.isFolder || !file.name.ends_with(".json")) {
            report("not a section: their names end with .json");
            continue;
        }
        const std::string tag = file.name.substr(0, file.name.size() - 5);
        try {
            Json section = Json::parseWithComments(engine::files::readAll(file.path));
            if (tag == "gc") flattenSettings(section);
            std::string text = section.write();
            for (const std::string& problem : catalog.Check(tag, text)) report(problem);
            archive.add(file.name, std::move(text));
        } catch (const engine::Error& error) {
            report(error.message());
        }
    }
    if (problems > 0) return 1;
    engine::files::makeFolder(engine::files::folderOf(target));
    engine::files::replace(target, archive.pack());
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Usage: %s <folder of sections> <archive>\n", arguments[0]);
        return 2;
    }
    try {
        return pack(arguments[1], arguments[2]);
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
