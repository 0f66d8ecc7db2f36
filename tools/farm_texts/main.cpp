// Packs what the stories of each farm say in other languages: pack_farm_texts <content> <folder>.
//
// The lines stand beside the scripts, in texts/<place>.<language>.json of the farm's folder, each behind the English one.
// An archive has one table for each language of the game, with the lines of all places of its farm.

#include <cstdio>
#include <map>

#include "engine/base/json.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"

namespace {

namespace files = engine::files;
using engine::Json;

Json Read(const std::string& file) {
    return Json::parseWithComments(files::readAll(file));
}

std::string PackFarm(const std::string& folder, const std::vector<std::string>& languages) {
    std::map<std::string, Json> tables;
    for (const std::string& language : languages) tables[language] = Json::array();
    const std::string texts = files::join(folder, "texts");
    if (files::folderExists(texts)) {
        for (const files::Entry& file : files::list(texts)) {
            const Json table = Read(file.path);
            const auto language = tables.find(table["l"].text());
            if (language == tables.end() || !file.name.ends_with("." + language->first + ".json"))
                throw engine::Error(file.path +
                                    " is named after another language, or one that the game has not.");
            for (const Json& text : table["lt"].elements()) language->second.add(text);
        }
    }
    // English is what the scripts are written in.
    tables["en"] = Json::array();
    engine::ZipWriter archive;
    for (const auto& [language, texts] : tables) {
        Json table = Json::object();
        table.set("l", language);
        table.set("lt", texts);
        archive.add("localization." + language + ".json", table.write());
    }
    return archive.pack();
}

void Pack(const std::string& content, const std::string& target) {
    std::vector<std::string> languages;
    for (const Json& language :
         Read(files::join(content, "config/localization.json"))["languages"].elements())
        languages.push_back(language.text());
    files::makeFolder(target);
    const Json farms = Read(files::join(content, "farm/farms.json"));
    for (const char* list : {"_farms", "_seasonals"}) {
        for (const Json& farm : farms[list].elements()) {
            const std::string file = files::join(content, farm.text() + ".json");
            const std::string name = "localization." + Read(file)["_farmStringType"].text() + ".bytes";
            files::replace(files::join(target, name), PackFarm(files::folderOf(file), languages));
        }
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Usage: %s <content> <folder>\n", arguments[0]);
        return 2;
    }
    try {
        Pack(arguments[1], arguments[2]);
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
