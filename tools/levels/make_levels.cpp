// Makes a list of levels from words: make_levels <common words> <known words> <plan> <list>.
//
// Boards are made of common words. Whatever else the wheel can form and is known counts as an extra word. The plan is
// JSON: the language, and for each stretch of levels how many letters and words they have. The same words and plan give
// the same list.
//
// A list that exists goes on: its levels stay, for players know them, and only their extra words follow the known ones.
// Those that are missing in it are made anew.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <optional>
#include <set>

#include "engine/base/culture.h"
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "tools/levels/level_list.h"

namespace {

using engine::Json;
using engine::Random;
using Kestrova::Levels::ListedLevel;

using Word = std::u32string;

constexpr int ShortestWord = 3;
constexpr char32_t Free = U'.';

Word toLetters(std::string_view text) {
    Word letters;
    for (std::size_t i = 0; i < text.size();) letters += engine::nextCharacter(text, i);
    return letters;
}

std::vector<Word> readWords(const char* path) {
    std::set<Word> words;
    const std::string text = engine::files::readAll(path);
    for (const std::string_view line : engine::split(text, '\n')) {
        if (line.starts_with('#')) continue;
        for (const std::string_view part : engine::split(line, ' ')) {
            Word word = toLetters(part);
            if (static_cast<int>(word.size()) >= ShortestWord) words.insert(std::move(word));
        }
    }
    return {words.begin(), words.end()};
}

std::string toText(const Word& word) {
    std::string text;
    for (const char32_t letter : word) engine::appendCharacter(text, letter);
    return text;
}

Word sorted(Word word) {
    std::ranges::sort(word);
    return word;
}

// Both are sorted.
bool canForm(const Word& wheel, const Word& word) {
    return std::ranges::includes(wheel, word);
}

int differentLetters(const Word& a, const Word& b) {
    Word difference;
    std::ranges::set_symmetric_difference(a, b, std::back_inserter(difference));
    return static_cast<int>(difference.size());
}

template <class T>
void shuffle(T& items, Random& random) {
    for (int i = static_cast<int>(items.size()) - 1; i > 0; --i)
        std::swap(items[i], items[random.range(0, i + 1)]);
}

// A crossword that grows word by word on a large sheet.
class Sheet {
public:
    struct Place {
        int row, col;
        bool isVertical;
    };

    Sheet() : cells_(Size * Size, Free) {}

    // The number of words that the word would cross there; none where it can't stand.
    std::optional<int> crossings(const Word& word, Place place) const {
        const int length = static_cast<int>(word.size());
        const int down = place.isVertical ? 1 : 0, right = 1 - down;
        if (at(place.row - down, place.col - right) != Free) return std::nullopt;
        if (at(place.row + down * length, place.col + right * length) != Free) return std::nullopt;
        int count = 0;
        bool wasCrossing = false;
        for (int i = 0; i < length; ++i) {
            const int row = place.row + down * i, col = place.col + right * i;
            const bool isCrossing = at(row, col) == word[i];
            // Two in a row belong to a word of the same direction, which this one would swallow.
            if (isCrossing && wasCrossing) return std::nullopt;
            if (!isCrossing && (at(row, col) != Free || at(row - right, col - down) != Free ||
                                at(row + right, col + down) != Free)) {
                return std::nullopt;
            }
            count += isCrossing;
            wasCrossing = isCrossing;
        }
        return count;
    }

    void put(const Word& word, Place place) {
        for (const char32_t letter : word) {
            char32_t& cell = cells_[place.row * Size + place.col];
            letters_ += cell == Free;
            cell = letter;
            top_ = std::min(top_, place.row), bottom_ = std::max(bottom_, place.row);
            left_ = std::min(left_, place.col), right_ = std::max(right_, place.col);
            ++(place.isVertical ? place.row : place.col);
        }
    }

    // Where the word can be added so that it crosses another one.
    std::vector<Place> places(const Word& word) const {
        std::vector<Place> result;
        for (int row = top_; row <= bottom_; ++row) {
            for (int col = left_; col <= right_; ++col) {
                for (int i = 0; i < static_cast<int>(word.size()); ++i) {
                    if (at(row, col) != word[i]) continue;
                    for (const Place place : {Place{row, col - i, false}, Place{row - i, col, true}}) {
                        if (place.row >= 1 && place.col >= 1 && crossings(word, place).value_or(0) > 0) {
                            result.push_back(place);
                        }
                    }
                }
            }
        }
        return result;
    }

    int rows() const { return bottom_ - top_ + 1; }
    int cols() const { return right_ - left_ + 1; }
    double density() const { return static_cast<double>(letters_) / (rows() * cols()); }
    std::vector<std::u32string> board() const {
        std::vector<std::u32string> result;
        for (int row = top_; row <= bottom_; ++row) {
            result.emplace_back(cells_.begin() + row * Size + left_,
                                cells_.begin() + row * Size + right_ + 1);
        }
        return result;
    }

    static constexpr int Size = 40, Middle = 18;

private:
    char32_t at(int row, int col) const { return cells_[row * Size + col]; }

    std::u32string cells_;
    int top_ = Size, bottom_ = -1, left_ = Size, right_ = -1, letters_ = 0;
};

// How the levels of one stretch are.
struct Shape {
    int letters, minWords, maxWords, maxRows, maxCols, difficulty;
};

class Generator {
public:
    Generator(std::vector<Word> common, std::vector<Word> known)
        : common_(withLetters(common)), known_(withLetters(known)) {
        for (const auto& [word, letters] : common_) wheels_[static_cast<int>(word.size())].insert(letters);
    }

    // Takes a level that exists.
    void keep(ListedLevel& level) {
        std::vector<Word> words;
        const auto record = Kestrova::Levels::ToRecord(level);
        for (const auto& entry : *record.ws) words.push_back(toLetters(*entry.w));
        const Word wheel = sorted(toLetters(level.letters));
        use(level.number, wheel, words);
        level.extraWords = extraWords(wheel, words);
    }

    ListedLevel make(int number, const Shape& shape) {
        number_ = number;
        std::optional<Draft> best;
        std::vector<Word> wheels(wheels_[shape.letters].begin(), wheels_[shape.letters].end());
        shuffle(wheels, random_);
        int tried = 0;
        for (const Word& wheel : wheels) {
            if (tried >= WheelsPerLevel) break;
            if (isNearRepeat(wheel)) continue;
            const std::vector<Word> words = boardWords(wheel, shape);
            if (words.empty()) continue;
            ++tried;
            for (int i = 0; i < LayoutsPerWheel; ++i) {
                if (auto draft = layOut(wheel, words, shape);
                    draft && (!best || draft->score > best->score)) {
                    best = std::move(draft);
                }
            }
        }
        if (!best) throw engine::Error("No level fits any more; take fewer levels or smaller boards.");
        return take(*best, shape.difficulty);
    }

private:
    using Letters = std::vector<std::pair<Word, Word>>;  // words with their sorted letters
    struct Draft {
        Word wheel;
        std::vector<Word> words;
        std::vector<std::u32string> board;
        double score;
    };
    static constexpr int WheelsPerLevel = 16, LayoutsPerWheel = 300;
    // So many levels must lie between two uses of a word, if it can be helped, and between two wheels that are alike.
    static constexpr int WordDistance = 12, WheelDistance = 25;

    static Letters withLetters(const std::vector<Word>& words) {
        Letters result;
        for (const Word& word : words) result.emplace_back(word, sorted(word));
        return result;
    }

    bool isNearRepeat(const Word& wheel) const {
        return std::any_of(taken_.lower_bound(number_ - WheelDistance),
                           taken_.upper_bound(number_ + WheelDistance),
                           [&](const auto& other) { return differentLetters(wheel, other.second) <= 2; });
    }

    bool isUsedNearby(const Word& word) const {
        const auto found = uses_.find(word);
        return found != uses_.end() && std::ranges::any_of(found->second, [&](int number) {
                   return std::abs(number - number_) <= WordDistance;
               });
    }

    int countUses(const Word& word) const {
        const auto found = uses_.find(word);
        return found == uses_.end() ? 0 : static_cast<int>(found->second.size());
    }

    // Those that the board may have, the ones that weren't seen for the longest time first; a word of all letters leads.
    std::vector<Word> boardWords(const Word& wheel, const Shape& shape) {
        std::vector<Word> words;
        for (const auto& [word, letters] : common_) {
            if (canForm(wheel, letters) && !isUsedNearby(word)) words.push_back(word);
        }
        shuffle(words, random_);
        std::ranges::sort(words, {}, [&](const Word& word) {
            const bool isWhole = word.size() == wheel.size();
            return isWhole ? -1000 : countUses(word) * 3 - static_cast<int>(word.size());
        });
        const bool isEnough =
            static_cast<int>(words.size()) >= shape.minWords && words.front().size() == wheel.size();
        return isEnough ? words : std::vector<Word>();
    }

    std::optional<Draft> layOut(const Word& wheel, std::vector<Word> words, const Shape& shape) {
        const int count =
            std::min(random_.range(shape.minWords, shape.maxWords + 1), static_cast<int>(words.size()));
        // Some of the words that weren't seen for long, in any order, but long ones first: they give the board its form.
        const int pool = std::min(static_cast<int>(words.size()), count + 3);
        std::vector<Word> rest(words.begin() + 1, words.begin() + pool);
        shuffle(rest, random_);
        std::ranges::sort(rest, std::greater(), [](const Word& word) { return word.size() / 2; });

        Sheet sheet;
        Draft draft{wheel, {words.front()}, {}, 0};
        sheet.put(words.front(), {Sheet::Middle, Sheet::Middle, random_.range(0, 3) == 0});
        int crossings = 0;
        for (const Word& word : rest) {
            if (static_cast<int>(draft.words.size()) == count) break;
            std::optional<Sheet> next;
            double bestScore = -1000;
            int nextCrossings = 0;
            for (const Sheet::Place place : sheet.places(word)) {
                Sheet candidate = sheet;
                candidate.put(word, place);
                if (candidate.rows() > shape.maxRows || candidate.cols() > shape.maxCols) continue;
                const int crossed = *sheet.crossings(word, place);
                const double score = candidate.density() + 0.25 * crossed + random_.range(0.0f, 0.25f);
                if (score <= bestScore) continue;
                bestScore = score;
                nextCrossings = crossed;
                next = std::move(candidate);
            }
            if (!next) continue;
            sheet = std::move(*next);
            crossings += nextCrossings;
            draft.words.push_back(word);
        }
        const int found = static_cast<int>(draft.words.size());
        if (found < shape.minWords) return std::nullopt;
        // Dense boards with many crossings that are about as wide as high.
        draft.score = sheet.density() + 0.8 * crossings / found -
                      0.06 * std::abs(sheet.cols() - sheet.rows()) + 0.03 * found;
        for (const Word& word : draft.words) draft.score -= 0.02 * countUses(word);
        draft.board = sheet.board();
        return draft;
    }

    ListedLevel take(const Draft& draft, int difficulty) {
        use(number_, draft.wheel, draft.words);
        ListedLevel level;
        level.number = number_;
        level.difficulty = difficulty;
        level.board = draft.board;
        Word letters = draft.wheel;
        // The wheel mustn't spell a word by itself.
        do {
            shuffle(letters, random_);
        } while (spells(letters));
        level.letters = toText(letters);
        level.extraWords = extraWords(draft.wheel, draft.words);
        return level;
    }

    void use(int number, const Word& wheel, const std::vector<Word>& words) {
        for (const Word& word : words) uses_[word].push_back(number);
        taken_[number] = wheel;
        wheels_[static_cast<int>(wheel.size())].erase(wheel);
    }

    std::vector<std::string> extraWords(const Word& wheel, const std::vector<Word>& boardWords) const {
        std::vector<std::string> words;
        for (const auto& [word, letters] : known_) {
            if (canForm(wheel, letters) && std::ranges::find(boardWords, word) == boardWords.end())
                words.push_back(toText(word));
        }
        return words;
    }

    bool spells(const Word& letters) const {
        if (letters.size() <= ShortestWord) return false;
        return std::ranges::any_of(known_, [&](const auto& known) { return known.first == letters; });
    }

    Letters common_, known_;
    std::map<int, std::set<Word>> wheels_;
    int number_ = 0;                         // of the level that is being made
    std::map<int, Word> taken_;              // the wheels of all levels
    std::map<Word, std::vector<int>> uses_;  // the levels that have a word on their board
    Random random_{20260501};
};

void make(char** arguments) {
    Generator generator(readWords(arguments[1]), readWords(arguments[2]));
    const Json plan = Json::parseWithComments(engine::files::readAll(arguments[3]));
    // Whoever reads from right to left sees the mirrored board.
    const bool isMirrored = engine::Culture::get(plan["language"].text("en")).isRightToLeft();
    const auto mirror = [isMirrored](ListedLevel& level) {
        if (!isMirrored) return;
        for (std::u32string& row : level.board) std::ranges::reverse(row);
    };
    std::vector<ListedLevel> levels;
    if (engine::files::exists(arguments[4]))
        levels = Kestrova::Levels::ReadLevelList(engine::files::readAll(arguments[4]),
                                                 Kestrova::Levels::Gaps::Allowed);
    for (ListedLevel& level : levels) {
        mirror(level);
        generator.keep(level);
        mirror(level);
    }
    std::size_t place = 0;
    for (const Json& stretch : plan["stretches"].elements()) {
        const Json& shapes = stretch["shapes"];
        for (int i = 0; i < stretch["levels"].integer(); ++i, ++place) {
            const int number = static_cast<int>(place) + 1;
            if (place < levels.size() && levels[place].number == number) continue;
            const Json& shape = shapes[static_cast<std::size_t>(i) % shapes.size()];
            const auto part = [&](int place) { return static_cast<int>(shape[place].integer()); };
            ListedLevel level =
                generator.make(number, {part(0), part(1), part(2), part(3), part(4), part(5)});
            mirror(level);
            levels.insert(levels.begin() + static_cast<std::ptrdiff_t>(place), std::move(level));
        }
    }
    engine::files::replace(arguments[4],
                           "# Made by make_levels.\n" + Kestrova::Levels::WriteLevelList(levels));
    std::printf("%zu levels\n", levels.size());
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fprintf(stderr, "Usage: %s <common words> <known words> <plan> <list>\n", arguments[0]);
        return 2;
    }
    try {
        make(arguments);
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
