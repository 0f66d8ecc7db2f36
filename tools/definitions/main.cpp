// Looks up what the words of a list of levels mean:
// make_definitions <WordNet's folder> <chosen meanings> <list of levels> <target>.
//
// A chosen meaning goes first. Of several meanings in WordNet the one that is used most counts; those that insult
// somebody and those of names don't. A word in another form gets the meaning of its base, with the base in front: "tied"
// is "tie: fasten with a rope". Without WordNet there are only the chosen meanings.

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
    // The licence, which goes wherever the definitions go.
    const std::string& notice() const { return notice_; }

    WordNet(const std::string& folder, const std::string& chosenMeanings) {
        const std::string chosen = engine::files::readAll(chosenMeanings);
        for (const std::string_view line : engine::split(chosen, '\n')) {
            const std::size_t colon = line.find(": ");
            if (!line.starts_with('#') && colon != std::string_view::npos)
                chosen_.emplace(line.substr(0, colon), line.substr(colon + 2));
        }
        readUses(folder + "/cntlist.rev");
        for (const char* part : {"noun", "verb", "adj", "adv"}) {
            Part& read = parts_.emplace_back();
            if (!engine::files::exists(folder + "/data." + part)) continue;
            read.data = engine::files::readAll(folder + "/data." + part);
            const std::string index = engine::files::readAll(folder + "/index." + part);
            for (const std::string_view line : engine::split(index, '\n')) {
                if (line.starts_with(' ')) {
                    if (&read == &parts_.front()) addNotice(line);
                    continue;
                }
                if (line.empty()) continue;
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
    // Numbered lines stand at the head of each file; an empty one ends a paragraph.
    void addNotice(std::string_view line) {
        line.remove_prefix(std::min(line.find_first_not_of(" 0123456789"), line.size()));
        while (line.ends_with(' ')) line.remove_suffix(1);
        if (line.empty()) {
            notice_ += "\n\n";
        } else {
            if (!notice_.empty() && !notice_.ends_with('\n')) notice_ += ' ';
            notice_ += line;
        }
    }

    struct Part {
        std::string data;
        std::map<std::string, std::string, std::less<>> index, forms;
    };

    // How often each meaning was met in texts: lines as "farm%1:06:00:: 1 46", where the 1 behind the sign stands for
    // nouns, and the next one for a noun's first meaning.
    void readUses(const std::string& file) {
        if (!engine::files::exists(file)) return;
        const std::string text = engine::files::readAll(file);
        for (const std::string_view line : engine::split(text, '\n')) {
            const auto fields = engine::split(line, ' ');
            const std::size_t sign = fields[0].find('%');
            if (fields.size() != 3 || sign + 1 >= fields[0].size()) continue;
            constexpr std::string_view kinds = "12345";  // as the parts; the fifth are adjectives, too
            const std::size_t kind = kinds.find(fields[0][sign + 1]);
            const std::string name = std::string(fields[0].substr(0, sign)) + " " +
                                     std::to_string(kind == 4 ? 2 : kind) + " " + std::string(fields[1]);
            uses_.emplace(name, std::atoi(std::string(fields[2]).c_str()));
        }
    }

    std::string find(const std::string& word) const {
        if (const auto chosen = chosen_.find(word); chosen != chosen_.end()) return chosen->second;
        std::string best;
        // Those that were never met come in their order: the first meaning of each part, then the second.
        std::pair<int, int> bestRank{-1, 0};
        for (std::size_t kind = 0; kind < parts_.size(); ++kind) {
            const Part& part = parts_[kind];
            const auto entry = part.index.find(word);
            if (entry == part.index.end()) continue;
            // ... <number of pointer kinds> <these> <meanings> <those seen in texts> <places in the data>
            const auto fields = engine::split(engine::trim(entry->second), ' ');
            const std::size_t places = std::strtoul(std::string(fields[3]).c_str(), nullptr, 10) + 6;
            for (std::size_t i = places; i < fields.size(); ++i) {
                const int number = static_cast<int>(i - places) + 1;
                const auto met = uses_.find(word + " " + std::to_string(kind) + " " + std::to_string(number));
                const std::pair<int, int> rank{met == uses_.end() ? 0 : met->second, -number};
                if (rank <= bestRank) continue;
                std::string meaning =
                    meaningAt(part, std::strtoul(std::string(fields[i]).c_str(), nullptr, 10), word);
                if (meaning.empty()) continue;
                bestRank = rank;
                best = std::move(meaning);
            }
        }
        return best;
    }

    // Nothing for a meaning that isn't for everybody, or that belongs to a name.
    static std::string meaningAt(const Part& part, std::size_t place, const std::string& word) {
        if (place >= part.data.size()) return {};
        const std::string_view line =
            std::string_view(part.data).substr(place, part.data.find('\n', place) - place);
        const std::size_t start = line.find("| ");
        if (start == std::string_view::npos) return {};
        // <place> <file> <kind> <number of words> <word> <number> <word> <number> ...
        for (const std::string_view name : engine::split(line.substr(0, start), ' ')) {
            const std::string_view plain = name.substr(0, name.find('('));
            if (engine::equalsIgnoreCase(plain, word) && plain != word) return {};
        }
        std::string_view gloss = line.substr(start + 2);
        for (const char* sign : {"slur", "offensive", "obscen", "vulgar", "derogat", "disparag", "taboo"}) {
            if (gloss.find(sign) != std::string_view::npos) return {};
        }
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

    std::string notice_;
    std::vector<Part> parts_;
    std::map<std::string, std::string, std::less<>> chosen_;
    std::map<std::string, int> uses_;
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
    if (count != 5) {
        std::fprintf(stderr,
                     "make_definitions <WordNet's folder> <chosen meanings> <list of levels> <target>\n");
        return 2;
    }
    try {
        std::set<std::string> words;
        for (const auto& level : Kestrova::Levels::ReadLevelList(engine::files::readAll(arguments[3]))) {
            collectWords(level.board, words);
            collectWords(turned(level.board), words);
        }
        const WordNet dictionary(arguments[1], arguments[2]);
        Json definitions = Json::object();
        for (const std::string& word : words) {
            if (std::string meaning = dictionary.define(word); !meaning.empty())
                definitions.set(word, std::move(meaning));
        }
        engine::files::makeFolder(engine::files::folderOf(arguments[4]));
        engine::files::writeAll(arguments[4], definitions.write());
        engine::files::writeAll(engine::files::folderOf(arguments[4]) + "/notice.txt", dictionary.notice());
        std::printf("%zu of %zu words are explained.\n", definitions.size(), words.size());
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.message().c_str());
        return 1;
    }
}
