#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/api/primitives.h"
#include "engine/base/culture.h"
#include "engine/base/enum.h"

namespace Kestrova::WordPuzzle {

using Primitives::IntVector2;

ENGINE_ENUM(WordPuzzleAxis, int, Horizontal = 1, Vertical = 2)

// How texts are told apart: as readers of the level's language do, or exactly.
class WordComparer {
public:
    explicit WordComparer(const engine::Culture* culture = nullptr) : _culture(culture) {}
    std::string Key(std::string_view text) const {
        return _culture ? _culture->sortKey(text) : std::string(text);
    }

private:
    const engine::Culture* _culture;
};

// Words by their text, in the order of their addition.
template <class TWord>
class WordMap {
public:
    explicit WordMap(WordComparer comparer = WordComparer()) : _comparer(comparer) {}

    // None when the text is unknown or empty.
    TWord* Find(std::string_view text) const {
        if (text.empty()) return nullptr;
        const auto found = _places.find(_comparer.Key(text));
        return found == _places.end() ? nullptr : _words[found->second].get();
    }
    // False when there is a word of this text already.
    bool TryAdd(std::shared_ptr<TWord> word) {
        if (!_places.emplace(_comparer.Key(word->WordStr()), _words.size()).second) return false;
        _words.push_back(std::move(word));
        return true;
    }
    const std::vector<std::shared_ptr<TWord>>& All() const { return _words; }
    std::size_t Count() const { return _words.size(); }
    // The texts, joined with ", ".
    std::string ToString() const {
        std::string text;
        for (const auto& word : _words) text += (text.empty() ? "" : ", ") + word->WordStr();
        return text;
    }

private:
    WordComparer _comparer;
    std::vector<std::shared_ptr<TWord>> _words;
    std::unordered_map<std::string, std::size_t> _places;
};

class WordUtility {
public:
    // The characters of the text, each a letter of the puzzle.
    static std::vector<char32_t> GetLetters(std::string_view text);
    // Letters only; in Arabic also blanks.
    static bool Validate(std::string_view text, const engine::Culture& culture);
};

// A word of a level, before anybody plays it.
class WordTemplate {
public:
    WordTemplate(const engine::Culture& culture, std::string word, std::string definition,
                 std::vector<char32_t> letters, int score);

    const engine::Culture& Culture() const { return *_culture; }
    const std::string& WordStr() const { return _word; }
    const std::string& WordDefinition() const { return _wordDefinition; }
    const std::vector<char32_t>& Letters() const { return _letters; }
    const std::vector<std::string>& LettersStr() const { return _lettersStr; }
    int Length() const { return static_cast<int>(_letters.size()); }
    int Score() const { return _score; }
    bool Equals(std::string_view text) const { return _culture->equalsIgnoreCase(_word, text); }

private:
    const engine::Culture* _culture;
    std::string _word, _wordDefinition;
    std::vector<char32_t> _letters;
    std::vector<std::string> _lettersStr;
    int _score;
};

// A crossword as it is made: the board's words with their places, and the extra words that count beside them. It never
// changes; WordPuzzleLevelBuilder makes it.
class WordPuzzleLevel {
public:
    class Word final : public WordTemplate {
    public:
        Word(const engine::Culture& culture, std::string word, std::string alt, std::string definition,
             std::vector<char32_t> letters, std::vector<IntVector2> cells, WordPuzzleAxis axis, int score,
             std::vector<int> revealedLetters);

        // Another way to write it, for display only.
        const std::string& WordAlt() const { return _wordAlt; }
        const std::vector<IntVector2>& Cells() const { return _cells; }
        const std::vector<int>& RevealedLetters() const { return _revealedLetters; }
        WordPuzzleAxis Axis() const { return _axis; }
        bool IsHorizontal() const { return _axis == WordPuzzleAxis::Horizontal; }
        bool IsVertical() const { return _axis == WordPuzzleAxis::Vertical; }

    private:
        std::string _wordAlt;
        std::vector<IntVector2> _cells;
        WordPuzzleAxis _axis;
        std::vector<int> _revealedLetters;
    };
    class ExtraWord final : public WordTemplate {
    public:
        using WordTemplate::WordTemplate;
    };

    const std::string& LevelId() const { return _levelId; }
    const engine::Culture& Culture() const { return *_culture; }
    int GridCx() const { return _gridCx; }
    int GridCy() const { return _gridCy; }
    const WordMap<Word>& Words() const { return _words; }
    const WordMap<ExtraWord>& ExtraWords() const { return _extraWords; }
    int MovesLimit() const { return _movesLimit; }
    // Every letter that a word of the level uses, once.
    const std::string& LettersStr() const { return _lettersStr; }
    std::string ToString() const;

private:
    friend class WordPuzzleLevelBuilder;
    WordPuzzleLevel(std::string levelId, const engine::Culture& culture, int cx, int cy, int moves);

    std::string _levelId;
    const engine::Culture* _culture;
    int _gridCx, _gridCy, _movesLimit;
    WordMap<Word> _words;
    WordMap<ExtraWord> _extraWords;
    std::string _lettersStr;
};
using WordPuzzleLevelPtr = std::shared_ptr<const WordPuzzleLevel>;

// What a board word may have beside its text and place.
struct WordOptions {
    std::string alt, definition;
    std::vector<int> revealedLetters;
    int score = 0;
};

// Puts a level together and refuses words that break its rules, with a reason and without a change.
class WordPuzzleLevelBuilder {
public:
    ENGINE_MEMBER_ENUM(WordValidationResult, int, Ok, Invalid, InvalidAxis, InvalidScore, InvalidPosition,
                       TooShort, TooLong, Word, ExtraWord, Conflict, InvalidRevealedLetters)

    WordPuzzleLevelBuilder(std::string levelId, int cx, int cy, int moves, const engine::Culture& culture);

    const engine::Culture& Culture() const { return *_level->_culture; }
    // (x, y) is the first letter's cell. In languages that are written from right to left, a horizontal word goes left
    // from there.
    WordValidationResult AddWord(const std::string& text, int x, int y, WordPuzzleAxis axis,
                                 WordOptions options = {});
    // The same for records, which give every horizontal word as it stands on the board, from its leftmost cell.
    WordValidationResult AddWordFromOldLevelFormat(const std::string& text, int x, int y, WordPuzzleAxis axis,
                                                   WordOptions options = {});
    WordValidationResult AddExtraWord(const std::string& text, std::string definition = {}, int score = 0);
    // The builder can't be used any more.
    WordPuzzleLevelPtr Build();

private:
    void ThrowIfReadOnly() const;
    void AddLetters(const std::vector<char32_t>& letters);

    std::shared_ptr<WordPuzzleLevel> _level;
    std::vector<char32_t> _cells;  // 0: no letter yet
    std::vector<char32_t> _letters;
    bool _readOnly = false;
};

// Its characters in reverse order.
std::string ReverseWord(std::string_view text);

}  // namespace Kestrova::WordPuzzle
