/*
 * Builds levels from words placed on a grid, checking each word before it is stored.
 * WordPuzzleLevelBuilder makes the level at once and fills it through AddWord and AddExtraWord,
 * which answer a bad word with a result code and leave the level unchanged; Build hands the level
 * out and closes the builder. _cells holds the letter on each square, 0 for a free one, and serves
 * to check crossings. Neither list takes a word the other has, so board words should go in first.
 */
#include "puzzle/api/word_puzzle_level.h"

#include <algorithm>

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace Kestrova::WordPuzzle {

std::vector<char32_t> WordUtility::GetLetters(std::string_view text) {
    std::vector<char32_t> letters;
    // The loop has no step of its own: nextCharacter moves position past the character it reads.
    for (std::size_t position = 0; position < text.size();) {
        letters.push_back(engine::nextCharacter(text, position));
    }
    return letters;
}

// Accepts letters only, plus blanks in Arabic, and refuses empty text. Letters above 0xFFFF are
// refused, so each letter of a valid word is one UTF-16 unit and lengths counted either way agree.
bool WordUtility::Validate(std::string_view text, const engine::Culture& culture) {
    const bool allowsBlanks = culture.twoLetterCode() == "ar";
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = engine::nextCharacter(text, position);
        const bool isPlainLetter = character <= 0xFFFF && engine::isLetter(character);
        if (!isPlainLetter && !(allowsBlanks && character == ' ')) return false;
    }
    return !text.empty();
}

WordTemplate::WordTemplate(const engine::Culture& culture, std::string word, std::string definition,
                           std::vector<char32_t> letters, int score)
    : _culture(&culture),
      _word(std::move(word)),
      _wordDefinition(std::move(definition)),
      _letters(std::move(letters)),
      _score(score) {
    // Keeps each letter as its own UTF-8 string too, at the same index as in _letters.
    for (const char32_t letter : _letters) engine::appendCharacter(_lettersStr.emplace_back(), letter);
}

WordPuzzleLevel::Word::Word(const engine::Culture& culture, std::string word, std::string alt,
                            std::string definition, std::vector<char32_t> letters,
                            std::vector<IntVector2> cells, WordPuzzleAxis axis, int score,
                            std::vector<int> revealedLetters)
    : WordTemplate(culture, std::move(word), std::move(definition), std::move(letters), score),
      _wordAlt(std::move(alt)),
      _cells(std::move(cells)),
      _axis(axis),
      _revealedLetters(std::move(revealedLetters)) {
    // Without a separate alternative text the word stands for itself.
    if (_wordAlt.empty()) _wordAlt = WordStr();
}

WordPuzzleLevel::WordPuzzleLevel(std::string levelId, const engine::Culture& culture, int cx, int cy,
                                 int moves)
    : _levelId(std::move(levelId)),
      _culture(&culture),
      _gridCx(cx),
      _gridCy(cy),
      _movesLimit(moves),
      _words(WordComparer(&culture)),
      _extraWords(WordComparer(&culture)) {}

std::string WordPuzzleLevel::ToString() const {
    std::string extraWords;
    for (const auto& word : _extraWords.All()) {
        extraWords += (extraWords.empty() ? "[" : ", [") + word->WordStr() + ", " + word->WordStr() + "]";
    }
    return "{LevelId=" + _levelId + ", Size=" + std::to_string(_gridCx) + "x" + std::to_string(_gridCy) +
           ", Letters=" + _lettersStr + ", Moves=" + std::to_string(_movesLimit) + ", Words=[" +
           _words.ToString() + "], ExtraWords=[" + extraWords + "]}";
}

WordPuzzleLevelBuilder::WordPuzzleLevelBuilder(std::string levelId, int cx, int cy, int moves,
                                               const engine::Culture& culture) {
    // Wrong basic values throw, unlike wrong words, because there is no level to go on with.
    if (engine::trim(levelId).empty()) throw engine::Error::argument("levelId");
    // No screen can show a larger board, and a wrong number mustn't take all memory.
    constexpr int largestSide = 50;
    if (cx < 1 || cx > largestSide) throw engine::Error::argument("cx");
    if (cy < 1 || cy > largestSide) throw engine::Error::argument("cy");
    if (moves < 1) throw engine::Error::argument("moves");
    _level.reset(new WordPuzzleLevel(std::move(levelId), culture, cx, cy, moves));
    _cells.resize(static_cast<std::size_t>(cx) * static_cast<std::size_t>(cy));
}

void WordPuzzleLevelBuilder::ThrowIfReadOnly() const {
    if (_readOnly) throw engine::Error::invalidOperation("The instance is read-only.");
}

// Collects each distinct letter once, in order of first use: "level" adds l, e and v. The search
// is linear, which is enough for an alphabet.
void WordPuzzleLevelBuilder::AddLetters(const std::vector<char32_t>& letters) {
    for (const char32_t letter : letters) {
        if (std::ranges::find(_letters, letter) == _letters.end()) _letters.push_back(letter);
    }
}

// Runs all checks before it writes anything, so a refused word leaves no letters behind and the
// caller may try another. Text and start cell are tested first, then duplicates, length and the
// path over the grid.
WordPuzzleLevelBuilder::WordValidationResult WordPuzzleLevelBuilder::AddWord(const std::string& text, int x,
                                                                             int y, WordPuzzleAxis axis,
                                                                             WordOptions options) {
    using Result = WordValidationResult;
    ThrowIfReadOnly();
    const engine::Culture& culture = Culture();
    const int cx = _level->_gridCx, cy = _level->_gridCy;
    const auto isInside = [&](IntVector2 cell) {
        return cell.X >= 0 && cell.X < cx && cell.Y >= 0 && cell.Y < cy;
    };

    if (!WordUtility::Validate(text, culture)) return Result::Invalid;
    if (!isInside({x, y})) return Result::InvalidPosition;
    if (options.score < 0) return Result::InvalidScore;
    if (_level->_words.Find(text)) return Result::Word;
    if (_level->_extraWords.Find(text)) return Result::ExtraWord;
    std::vector<char32_t> letters = WordUtility::GetLetters(text);
    const int length = static_cast<int>(letters.size());
    if (length < 3) return Result::TooShort;
    if (!engine::isMember(axis)) return Result::InvalidAxis;
    const bool isVertical = axis == WordPuzzleAxis::Vertical;
    if (length > (isVertical ? cy : cx)) return Result::TooLong;

    // In right-to-left cultures a horizontal word runs towards smaller x, so x and y name the cell
    // of its first letter, on the right.
    const IntVector2 step = isVertical ? IntVector2{0, 1} : IntVector2{culture.isRightToLeft() ? -1 : 1, 0};
    std::vector<IntVector2> cells;
    std::vector<std::size_t> places;
    IntVector2 cell{x, y};
    for (const char32_t letter : letters) {
        if (!isInside(cell)) return Result::InvalidPosition;
        const std::size_t place = static_cast<std::size_t>(cell.X + cx * cell.Y);
        // Words may cross where their letters agree; a different letter on a taken square is a
        // conflict.
        if (_cells[place] != 0 && _cells[place] != letter) return Result::Conflict;
        cells.push_back(cell);
        places.push_back(place);
        cell = cell + step;
    }
    for (const int index : options.revealedLetters) {
        if (index < 0 || index >= length) return Result::InvalidRevealedLetters;
    }

    for (std::size_t i = 0; i < places.size(); ++i) _cells[places[i]] = letters[i];
    AddLetters(letters);
    _level->_words.TryAdd(std::make_shared<WordPuzzleLevel::Word>(
        culture, text, std::move(options.alt), std::move(options.definition), std::move(letters),
        std::move(cells), axis, options.score, std::move(options.revealedLetters)));
    return Result::Ok;
}

// The old format gives a horizontal right-to-left word mirrored, with its leftmost column. This
// turns it into reading order and starts at the right end: 4 letters at x = 2 start at 5 and fill
// columns 5, 4, 3 and 2. Other words pass unchanged.
WordPuzzleLevelBuilder::WordValidationResult WordPuzzleLevelBuilder::AddWordFromOldLevelFormat(
    const std::string& text, int x, int y, WordPuzzleAxis axis, WordOptions options) {
    if (!Culture().isRightToLeft() || axis != WordPuzzleAxis::Horizontal) {
        return AddWord(text, x, y, axis, std::move(options));
    }
    const int length = static_cast<int>(engine::toUtf16(text).size());
    return AddWord(ReverseWord(text), x + length - 1, y, axis, std::move(options));
}

WordPuzzleLevelBuilder::WordValidationResult WordPuzzleLevelBuilder::AddExtraWord(const std::string& text,
                                                                                  std::string definition,
                                                                                  int score) {
    using Result = WordValidationResult;
    ThrowIfReadOnly();
    if (!WordUtility::Validate(text, Culture())) return Result::Invalid;
    if (_level->_words.Find(text)) return Result::Word;
    if (_level->_extraWords.Find(text)) return Result::ExtraWord;
    std::vector<char32_t> letters = WordUtility::GetLetters(text);
    const int length = static_cast<int>(letters.size());
    if (length < 3) return Result::TooShort;
    // It is enough to fit in one direction: on a 7 by 5 grid, 6 letters pass and 8 don't.
    if (length > _level->_gridCx && length > _level->_gridCy) return Result::TooLong;
    AddLetters(letters);
    _level->_extraWords.TryAdd(std::make_shared<WordPuzzleLevel::ExtraWord>(
        Culture(), text, std::move(definition), std::move(letters), score));
    return Result::Ok;
}

// Can be called once. The returned level is the same object the builder has been filling, so
// closing the builder keeps it from changing afterwards.
WordPuzzleLevelPtr WordPuzzleLevelBuilder::Build() {
    ThrowIfReadOnly();
    for (const char32_t letter : _letters) engine::appendCharacter(_level->_lettersStr, letter);
    _readOnly = true;
    return _level;
}

// Reverses whole characters rather than bytes, which would break letters that take several bytes
// in UTF-8.
std::string ReverseWord(std::string_view text) {
    std::string reversed;
    const std::vector<char32_t> letters = WordUtility::GetLetters(text);
    for (auto letter = letters.rbegin(); letter != letters.rend(); ++letter)
        engine::appendCharacter(reversed, *letter);
    return reversed;
}

}  // namespace Kestrova::WordPuzzle
