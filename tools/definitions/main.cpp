// Looks up what the words of a list of levels mean: make_definitions <WordNet's folder> <list> <target>.
//
// Of several meanings the most common one counts. A word in another form gets the meaning of its base, with the base in
// front: "tied" is "tie: fasten with a rope". Without WordNet there are no definitions.

#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "tools/levels/level_list.h"

namespace {

using engine::Json;

class WordNet {
public:
    explicit WordNet(const std::string& folder) {
        for (const char* part : {"noun", "verb", "adj", "adv"}) {
            Part& read = parts_.emplace_back();
            if (!engine::files::exists(folder + "/data." + part)) continue;
            read.data = engine::files::readAll(folder + "/data." + part);
            const std::string index = engine::files::readAll(folder + "/index." + part);
            for (const std::string_view line : engine::split(index, '\n')) {
                // Lines that begin with a blank are the licence.
                if (line.empty() || line.front() == ' ') continue;
                read.index.emplace(line.substr(0, line.find(' ')), line);
            }
            const std::string forms = engine::files::readAll(folder + "/" + part + ".exc");
            for (const std::string_view line : engine::split(forms, '\n')) {
                const auto words = engine::split(line, ' ');
                if (words.size() > 1) read.forms.emplace(words[0], words[1]);
            }
        }
    }

    std::string define(const std::string& word) const {
        if (std::string meaning = find(word); !meaning.empty()) return meaning;
        for (const std::string& base : basesOf(word)) {
            if (const std::string meaning = find(base); !meaning.empty()) return base + ": " + meaning;
        }
        return {};
    }

private:
    struct Part {
        std::string data;
        std::map<std::string, std::string, std::less<>> index, forms;
    };

    std::string find(const std::string& word) const {
        std::string best;
        int mostUsed = -1;
        for (const Part& part : parts_) {
            const auto entry = part.index.find(word);
            if (entry == part.index.end()) continue;
            // ... <number of pointer kinds> <these> <meanings> <those seen in texts> <places in the data>
            const auto fields = engine::split(entry->second, ' ');
            const std::size_t kinds = std::strtoul(std::string(fields[3]).c_str(), nullptr, 10);
            if (fields.size() < kinds + 7) continue;
            const int used = std::atoi(std::string(fields[kinds + 5]).c_str());
            if (used <= mostUsed) continue;
            mostUsed = used;
            best = glossAt(part, std::strtoul(std::string(fields[kinds + 6]).c_str(), nullptr, 10));
        }
        return best;
    }

    static std::string glossAt(const Part& part, std::size_t place) {
        if (place >= part.data.size()) return {};
        const std::string_view line =
            std::string_view(part.data).substr(place, part.data.find('\n', place) - place);
        const std::size_t start = line.find("| ");
        if (start == std::string_view::npos) return {};
        std::string_view gloss = line.substr(start + 2);
        // Examples follow.
        gloss = gloss.substr(0, gloss.find("; \""));
        return std::string(engine::trim(gloss));
    }

    std::vector<std::string> basesOf(const std::string& word) const {
        std::vector<std::string> bases;
        for (const Part& part : parts_) {
            if (const auto form = part.forms.find(word); form != part.forms.end())
                bases.push_back(form->second);
        }
        constexpr std::pair<const char*, const char*> endings[] = {
            {"ies", "y"}, {"es", ""},   {"es", "e"}, {"s", ""},   {"ied", "y"}, {"ed", ""},  {"ed", "e"},
            {"ing", ""},  {"ing", "e"}, {"er", ""},  {"er", "e"}, {"est", ""},  {"est", "e"}};
        for (const auto& [ending, replacement] : endings) {
            if (!word.ends_with(ending)) continue;
            std::string base = word.substr(0, word.size() - std::string_view(ending).size());
            bases.push_back(base + replacement);
            // "planned" comes from "plan".
            const std::size_t size = base.size();
            if (size > 2 && base[size - 1] == base[size - 2]) bases.push_back(base.substr(0, size - 1));
        }
        return bases;
    }

    std::vector<Part> parts_;
};

void collectWords(const std::vector<std::u32string>& lines, std::set<std::string>& words) {
    for (const std::u32string& line : lines) {
        std::string word;
        for (const char32_t letter : line + U'.') {
            if (letter != U'.') {
                engine::appendCharacter(word, letter);
                continue;
            }
            if (word.size() > 1) words.insert(word);
            word.clear();
        }
    }
}

std::vector<std::u32string> turned(const std::vector<std::u32string>& rows) {
    std::vector<std::u32string> columns(rows.empty() ? 0 : rows.front().size());
    for (const std::u32string& row : rows) {
        for (std::size_t x = 0; x < columns.size(); ++x) columns[x] += row[x];
    }
    return columns;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "make_definitions <WordNet's folder> <list of levels> <target>\n");
        return 2;
    }
    try {
        std::set<std::string> words;
        for (const auto& level : Kestrova::Levels::ReadLevelList(engine::files::readAll(arguments[2]))) {
            collectWords(level.board, words);
            collectWords(turned(level.board), words);
        }
        const WordNet dictionary(arguments[1]);
        Json definitions = Json::object();
        for (const std::string& word : words) {
            if (std::string meaning = dictionary.define(word); !meaning.empty())
                definitions.set(word, std::move(meaning));
        }
        engine::files::makeFolder(engine::files::folderOf(arguments[3]));
        engine::files::writeAll(arguments[3], definitions.write());
        std::printf("%zu of %zu words are explained.\n", definitions.size(), words.size());
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.message().c_str());
        return 1;
    }
}
