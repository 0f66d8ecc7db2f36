/*
 * Compares the text keys used by scene data, sources and story scripts with the tables of English,
 * German and Spanish. The fixture reads the three tables when it is built; the one test then walks
 * the content and source folders and hands what it finds to a check of its kind. Labels and code
 * end in one lookup by key, while stories are looked up by their English words. Gaps are
 * expectations, not assertions, so one run can list many of them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>
#include <map>
#include <set>

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

// Every text of the screens exists in each language of the game.

namespace {

using engine::Json;
using Texts = std::map<std::string, std::string>;

// The parser is given only the text, so the path is put in front of its message here; otherwise
// nobody could tell which file is broken.
Json Read(const std::filesystem::path& file) {
    try {
        return Json::parseWithComments(engine::files::readAll(file.string()));
    } catch (const engine::Error& error) {
        throw engine::Error(file.string() + ": " + error.message());
    }
}

Texts TableOf(const std::filesystem::path& file, const std::string& language) {
    const Json table = Read(file);
    EXPECT_EQ(table["l"].text(), language);
    // The list is flat: key, text, key, text. From ["a", "A", "b", "B"] come two entries; a key
    // that comes twice is reported and keeps its first text.
    const auto& texts = table["lt"].elements();
    Texts found;
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
        EXPECT_TRUE(found.emplace(texts[i].text(), texts[i + 1].text()).second)
            << texts[i].text() << " twice";
    }
    return found;
}

Texts TableOf(const std::string& language) {
    return TableOf(engine::inSource("content/resources/Localization/localization." + language + ".json"),
                   language);
}

// "{0} of {1}" -> {0}{1}
std::string HolesOf(const std::string& text) {
    // A set sorts the holes and drops repeats, so a translation may turn them round: "{1} von {0}"
    // gives "{0}{1}" like its English text.
    std::set<std::string> holes;
    for (std::size_t at = text.find('{'); at != std::string::npos; at = text.find('{', at + 1)) {
        holes.insert(text.substr(at, text.find('}', at) + 1 - at));
    }
    std::string all;
    for (const std::string& hole : holes) all += hole;
    return all;
}

// Words, apart from marks such as "<b>".
bool HasWords(const std::string& text) {
    // Two letters in a row make a word, and whatever isn't a letter starts the count again. "<b>5
    // x</b>" has none, since the b stands inside a mark and the x alone.
    int letters = 0;
    bool isMark = false;
    for (const char32_t character : engine::toCharacters(text)) {
        if (character == '<') isMark = true;
        letters = !isMark && engine::isLetter(character) ? letters + 1 : 0;
        if (character == '>') isMark = false;
        if (letters == 2) return true;
    }
    return false;
}

class Translations : public testing::Test {
protected:
    void Need(const std::string& key, const std::string& where) {
        for (const auto& [language, texts] : tables) {
            EXPECT_TRUE(texts.contains(key)) << language << " lacks \"" << key << "\" of " << where;
        }
    }
    // What scene data shows by itself; the texts of empty labels come from code.
    void CheckLabels(const Json& node, const std::string& where) {
        // Lists and objects go through the same two loops, down to the leaves. The lookups below
        // are made on nodes of either kind, so they rely on a missing member reading as empty.
        for (const Json& child : node.elements()) CheckLabels(child, where);
        for (const auto& [name, value] : node.members()) {
            // A "key" counts only with a "text" beside it; names such as "hintTitleKey" count by
            // their beginning and end.
            const bool isKey = name == "_textId" || name == "lh" || (name == "key" && node.has("text")) ||
                               (name.starts_with("hint") && name.ends_with("Key"));
            if (isKey && value.isText()) Need(value.text(), where);
            CheckLabels(value, where);
        }
        // A farm and a location.
        if (node.has("_farmStringType")) Need(node["_farmStringType"].text(), where);
        if (node.has("_locationId")) Need(node["_locationId"].text(), where);
        // A task, and the looks from which the player chooses.
        if (node.has("displayName")) {
            // Each look has a key made of the task and its state: "FixSign" with the StateId 2
            // needs "FixSign.2", and a look without a StateId needs "FixSign.0".
            const std::string task = node["ID"].text();
            Need(task, where);
            for (const Json& choice : node["choices"].elements()) {
                for (const Json& look : choice["assetOptions"].elements())
                    Need(task + "." + std::to_string(look["StateId"].integer(0)), where);
            }
        }
        const std::string shown = node["Text"]["text"].text() + node["PlainText"]["text"].text();
        if (HasWords(shown))
            EXPECT_TRUE(node.has("LocalizedText")) << where << " shows only English: " << shown;
    }
    // Localized("key", ...) and SetLocalizedTextId(label, "key", ...)
    void CheckCode(const std::string& code, const std::string& where) {
        for (std::size_t at = code.find("Localized"); at != std::string::npos;
             at = code.find("Localized", at + 1)) {
            // Whichever comes first decides: a quote begins the key, a semicolon ends the
            // statement before a literal was found. This also skips the label that
            // SetLocalizedTextId has in front.
            const std::size_t begin = code.find_first_of("\";", at);
            if (begin == std::string::npos || code[begin] == ';') continue;
            const std::size_t end = code.find('"', begin + 1), next = code.find_first_not_of(" \n", end + 1);
            const std::string key = code.substr(begin + 1, end - begin - 1);
            // A literal that ends with a dot is only the beginning of a composed key and can't be
            // looked up. The cast is needed because isalnum isn't defined for negative values,
            // which bytes beyond ASCII may give.
            const bool isKey = !key.ends_with('.') && std::ranges::all_of(key, [](char letter) {
                return std::isalnum(static_cast<unsigned char>(letter)) || letter == '.' || letter == '_';
            });
            if (isKey && code[next] == ',') Need(key, where);
        }
    }

    // What is said and asked in the scripts of a farm has its translation beside them, by its English words. Where there is no
    // farm, the tables of the screens have it.
    void CheckStories(const std::filesystem::path& scripts) {
        std::map<std::string, std::string> lines;  // and where each is said
        for (const auto& script : std::filesystem::directory_iterator(scripts)) {
            const std::string text = engine::files::readAll(script.path().string());
            for (const std::string_view line : engine::split(text, '\n')) {
                if (!IsSaid(line)) continue;
                const auto parts = engine::split(line, '"');
                // Split at the quotes, the odd parts are what stood between them: message "Hello"
                // "Ok" gives Hello at 1 and Ok at 3.
                for (std::size_t i = 1; i < parts.size(); i += 2)
                    lines.emplace(parts[i], script.path().string());
            }
        }
        for (const std::string language : {"de", "es"}) {
            Texts told;
            const auto texts = scripts.parent_path() / "texts";
            const bool isFarm = std::filesystem::exists(texts);
            for (const auto& file : std::filesystem::directory_iterator(isFarm ? texts : scripts)) {
                if (!file.path().string().ends_with("." + language + ".json")) continue;
                for (const auto& [line, translation] : TableOf(file.path(), language)) {
                    EXPECT_TRUE(lines.contains(line))
                        << file.path() << " has what nobody says any more: " << line;
                    // emplace returns the entry that is there already, so two files may repeat a
                    // line only with the same translation.
                    EXPECT_EQ(told.emplace(line, translation).first->second, translation) << file.path();
                }
            }
            if (!isFarm) told = tables[language];
            for (const auto& [line, where] : lines) {
                EXPECT_TRUE(told.contains(line)) << language << " lacks \"" << line << "\" of " << where;
                // Asking first matters, as told[line] would add an empty translation.
                if (told.contains(line)) EXPECT_EQ(HolesOf(told[line]), HolesOf(line));
            }
        }
    }
    static bool IsSaid(std::string_view line) {
        constexpr std::array statements{"uservar", "userselect", "message", "confirm", "@@fadetext"};
        return (line.starts_with('@') && line.find(" say ") != line.npos) ||
               std::ranges::any_of(statements, [&](const char* word) { return line.starts_with(word); });
    }

    std::map<std::string, Texts> tables{{"en", TableOf("en")}, {"de", TableOf("de")}, {"es", TableOf("es")}};
};

TEST_F(Translations, CoverAllThatIsShown) {
    namespace fs = std::filesystem;
    for (const auto& [key, text] : tables["en"]) {
        Need(key, "the English table");
        // Need has to come first: the brackets add an empty text for a lacking key, and after that
        // the key would count as present.
        for (const char* language : {"de", "es"})
            EXPECT_EQ(HolesOf(tables[language][key]), HolesOf(text)) << key;
    }
    // Controls hold samples; the logs, the console and the screen of servers are for testers.
    const std::set<std::string> unread{"ui", "logs", "debug", "web", "levels", "resources"};
    for (const auto& folder : fs::directory_iterator(engine::inSource("content"))) {
        if (!folder.is_directory() || unread.contains(folder.path().filename().string())) continue;
        for (const auto& file : fs::recursive_directory_iterator(folder)) {
            if (file.path().extension() == ".json" && file.path().stem() != "testers")
                CheckLabels(Read(file.path()), file.path().string());
            if (file.path().filename() == "scripts") CheckStories(file.path());
        }
    }
    for (const auto& file : fs::recursive_directory_iterator(engine::inSource("src"))) {
        if (file.path().extension() == ".cpp")
            CheckCode(engine::files::readAll(file.path().string()), file.path().string());
    }
}

}  // namespace
