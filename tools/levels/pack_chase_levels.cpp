// Puts the levels of the daily chase where the content server would have them: pack_chase_levels <folder> <server folder>
// <salt> <language>... The first level of a list explains the chase and is called "0", the next one "1". A language
// without a list of its own gets the English levels, as it does elsewhere.

#include <cstdio>
#include <string>

#include "engine/base/digest.h"
#include "engine/base/error.h"
#include "engine/base/record.h"
#include "engine/files/files.h"
#include "tools/levels/packing.h"

namespace files = engine::files;

int main(int count, char** arguments) {
    if (count < 5) {
        std::fprintf(stderr, "Usage: %s <folder> <server folder> <salt> <language>...\n", arguments[0]);
        return 2;
    }
    const std::string lists = arguments[1], server = arguments[2], salt = arguments[3];
    try {
        for (int i = 4; i < count; ++i) {
            const std::string language = arguments[i], own = files::join(lists, language + ".txt");
            const bool isOwn = files::exists(own);
            const auto levels =
                Kestrova::Levels::ReadLevelList(files::readAll(isOwn ? own : files::join(lists, "en.txt")));
            const std::string folder = files::join(server, language);
            files::makeFolder(folder);
            for (const auto& level : levels) {
                const std::string name = std::to_string(level.number - 1) + "_" + salt;
                files::replace(
                    files::join(folder, engine::md5Hex(name, engine::DigestText::Ascii) + ".json"),
                    engine::toJson(Kestrova::Levels::ToCheckedRecord(level, isOwn ? language : "en")));
            }
        }
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
