#include <gtest/gtest.h>

#include <algorithm>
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

Json Read(const std::filesystem::path& file) {
    return Json::parseWithComments(engine::files::readAll(file.string()));
}

Texts TableOf(const std::string& language) {
    const Json table =
        Read(engine::inSource("content/resources/Localization/localization." + language + ".json"));
    EXPECT_EQ(table["l"].text(), language);
    const auto& texts = table["lt"].elements();
    Texts found;
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
        EXPECT_TRUE(found.emplace(texts[i].text(), texts[i + 1].text()).second)
            << texts[i].text() << " twice";
    }
    return found;
}

// "{0} of {1}" -> {0}{1}
std::string HolesOf(const std::string& text) {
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
        for (const Json& child : node.elements()) CheckLabels(child, where);
        for (const auto& [name, value] : node.members()) {
            const bool isKey = name == "_textId" || (name == "key" && node.has("text")) ||
                               (name.starts_with("hint") && name.ends_with("Key"));
            if (isKey && value.isText()) Need(value.text(), where);
            CheckLabels(value, where);
        }
        const std::string shown = node["Text"]["text"].text() + node["PlainText"]["text"].text();
        if (HasWords(shown))
            EXPECT_TRUE(node.has("LocalizedText")) << where << " shows only English: " << shown;
    }
    // Localized("key", ...) and SetLocalizedTextId(label, "key", ...)
    void CheckCode(const std::string& code, const std::string& where) {
        for (std::size_t at = code.find("Localized"); at != std::string::npos;
             at = code.find("Localized", at + 1)) {
            const std::size_t begin = code.find_first_of("\";", at);
            if (begin == std::string::npos || code[begin] == ';') continue;
            const std::size_t end = code.find('"', begin + 1), next = code.find_first_not_of(" \n", end + 1);
            const std::string key = code.substr(begin + 1, end - begin - 1);
            const bool isKey = !key.ends_with('.') && std::ranges::all_of(key, [](char letter) {
                return std::isalnum(static_cast<unsigned char>(letter)) || letter == '.' || letter == '_';
            });
            if (isKey && code[next] == ',') Need(key, where);
        }
    }

    // What stories ask and hand out, also of players who don't hear them: its English words are the key.
    void CheckStory(const std::string& script, const std::string& where) {
        for (const std::string_view line : engine::split(script, '\n')) {
            if (!line.starts_with("uservar") && !line.starts_with("userselect") &&
                !line.starts_with("message"))
                continue;
            const auto parts = engine::split(line, '"');
            for (std::size_t i = 1; i < parts.size(); i += 2) {
                const std::string text(parts[i]);
                for (const char* language : {"de", "es"}) {
                    EXPECT_TRUE(tables[language].contains(text))
                        << language << " lacks \"" << text << "\" of " << where;
                    EXPECT_EQ(HolesOf(tables[language][text]), HolesOf(text));
                }
            }
        }
    }

    std::map<std::string, Texts> tables{{"en", TableOf("en")}, {"de", TableOf("de")}, {"es", TableOf("es")}};
};

TEST_F(Translations, CoverAllThatIsShown) {
    namespace fs = std::filesystem;
    for (const auto& [key, text] : tables["en"]) {
        Need(key, "the English table");
        for (const char* language : {"de", "es"})
            EXPECT_EQ(HolesOf(tables[language][key]), HolesOf(text)) << key;
    }
    // Controls hold samples, and the logs and the console are for testers.
    const std::set<std::string> unread{"ui", "logs", "debug", "config", "web", "levels", "resources"};
    for (const auto& folder : fs::directory_iterator(engine::inSource("content"))) {
        if (!folder.is_directory() || unread.contains(folder.path().filename().string())) continue;
        for (const auto& file : fs::recursive_directory_iterator(folder)) {
            if (file.path().extension() == ".json") CheckLabels(Read(file.path()), file.path().string());
            if (file.path().parent_path().filename() == "scripts")
                CheckStory(engine::files::readAll(file.path().string()), file.path().string());
        }
    }
    for (const auto& file : fs::recursive_directory_iterator(engine::inSource("src"))) {
        if (file.path().extension() == ".cpp")
            CheckCode(engine::files::readAll(file.path().string()), file.path().string());
    }
}

}  // namespace
