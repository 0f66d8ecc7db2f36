#pragma once

#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/random.h"
#include "puzzle/api/word_puzzle_level.h"
#include "puzzle/api/word_puzzle_moves.h"
#include "puzzle/api/word_puzzle_plugin.h"

// The state of one crossword while it is played. The game owns all its cells, words, players and moves; they link to each
// other by plain pointers. Who keeps a part of it beyond the game's own use keeps the game.

namespace Kestrova::WordPuzzle {

class WordPuzzleGameBuilder;

// Carries what features attach to a cell or a word: one component of each type.
class WordPuzzleObject {
public:
    WordPuzzleObject() = default;
    WordPuzzleObject(const WordPuzzleObject&) = delete;

    // A missing component is ignored; a second one of a type is an error.
    template <class T>
    void AddComponent(std::shared_ptr<T> component) {
        if (!component) return;
        if (!_components.emplace(typeid(T), std::move(component)).second) {
            throw engine::Error(engine::ErrorKind::DuplicateKey);
        }
    }
    template <class T>
    bool RemoveComponent() {
        return _components.erase(typeid(T)) > 0;
    }
    template <class T>
    bool ContainsComponent() const {
        return _components.contains(typeid(T));
    }
    template <class T>
    T* GetComponent() const {
        const auto found = _components.find(typeid(T));
        return found == _components.end() ? nullptr : static_cast<T*>(found->second.get());
    }

private:
    std::unordered_map<std::type_index, std::shared_ptr<void>> _components;
};

// A square of the board. One that no word passes through is empty.
class WordPuzzleCell final : public WordPuzzleObject {
public:
    WordPuzzleCell(int x, int y) : _x(x), _y(y) {}

    int X() const { return _x; }
    int Y() const { return _y; }
    IntVector2 Position() const { return {_x, _y}; }
    char32_t Letter() const { return _letter; }
    const std::string& LetterStr() const { return _letterStr; }
    bool IsEmpty() const { return _letter == 0; }
    bool IsRevealed() const { return _revealed; }
    bool IsUnrevealed() const { return !IsEmpty() && !_revealed; }
    // None for a letter that was shown from the start.
    WordPuzzlePlayer* Owner() const { return _owner; }
    WordPuzzleWord* HorizontalWord() const { return _hWord; }
    WordPuzzleWord* VerticalWord() const { return _vWord; }
    std::string ToString() const { return IsEmpty() ? "-" : _letterStr; }

    void SetWord(WordPuzzleWord& word, int letterIndex);
    // False when it was revealed already.
    bool TryReveal(WordPuzzlePlayer* player = nullptr);

private:
    int _x, _y;
    char32_t _letter = 0;
    std::string _letterStr;
    bool _revealed = false;
    WordPuzzlePlayer* _owner = nullptr;
    WordPuzzleWord *_hWord = nullptr, *_vWord = nullptr;
};
using WordPuzzleCells = std::vector<WordPuzzleCell*>;
using WordPuzzleCellTest = std::function<bool(const WordPuzzleCell&)>;

// The board, row by row from the upper left.
class WordPuzzleGrid {
public:
    WordPuzzleGrid(int cx, int cy, engine::Random& random);

    int Cx() const { return _cx; }
    int Cy() const { return _cy; }
    std::size_t Count() const { return _cells.size(); }
    const std::vector<std::unique_ptr<WordPuzzleCell>>& Cells() const { return _cells; }
    // None outside the board.
    WordPuzzleCell* GetCellAt(int x, int y) const;
    bool IsRevealed() const { return UnrevealedCellCount() == 0; }
    int UnrevealedCellCount() const { return static_cast<int>(GetUnrevealedCells().size()); }
    WordPuzzleCells GetUnrevealedCells() const;
    WordPuzzleCells GetRevealedCells() const;
    // None when no cell passes the test.
    WordPuzzleCell* TryGetRandomCell(const WordPuzzleCellTest& test) const;
    WordPuzzleCell* TryGetRandomUnrevealedCell() const;
    std::string ToString() const;

private:
    engine::Random& _random;
    std::vector<std::unique_ptr<WordPuzzleCell>> _cells;
    int _cx, _cy;
};

// A word of the board. It is revealed when a player has found it, which isn't the same as all its cells being shown.
class WordPuzzleWord final : public WordPuzzleObject {
public:
    WordPuzzleWord(const WordPuzzleLevel::Word& word, WordPuzzleCells cells)
        : _template(word), _cells(std::move(cells)) {}

    const WordPuzzleLevel::Word& Template() const { return _template; }
    const std::string& WordStr() const { return _template.WordStr(); }
    const std::string& WordAlt() const { return _template.WordAlt(); }
    const engine::Culture& Culture() const { return _template.Culture(); }
    int Length() const { return _template.Length(); }
    int Score() const { return _template.Score(); }
    bool IsHorizontal() const { return _template.IsHorizontal(); }
    bool IsVertical() const { return _template.IsVertical(); }
    const WordPuzzleCells& Cells() const { return _cells; }
    WordPuzzleCells GetUnrevealedCells() const;
    WordPuzzlePlayer* Owner() const { return _owner; }
    bool IsRevealed() const { return _owner != nullptr; }

    // False when it has an owner already.
    bool TryReveal(WordPuzzlePlayer& player, bool revealCells);
    // Whether all cells are shown and this is one of them.
    bool RevealedWithCell(const WordPuzzleCell& cell) const;

private:
    const WordPuzzleLevel::Word& _template;
    WordPuzzleCells _cells;
    WordPuzzlePlayer* _owner = nullptr;
};

class WordPuzzleExtraWord final : public WordPuzzleObject {
public:
    explicit WordPuzzleExtraWord(const WordPuzzleLevel::ExtraWord& word) : _template(word) {}
    const std::string& WordStr() const { return _template.WordStr(); }
    int Length() const { return _template.Length(); }
    int Score() const { return _template.Score(); }

private:
    const WordPuzzleLevel::ExtraWord& _template;
};

using WordPuzzleWords = std::vector<WordPuzzleWord*>;

// The words of a game's board, with the picks that boosters make.
class WordPuzzleWordCollection {
public:
    WordPuzzleWordCollection(WordComparer comparer, engine::Random& random)
        : _words(comparer), _random(random) {}

    const WordMap<WordPuzzleWord>& Map() const { return _words; }
    const std::vector<std::shared_ptr<WordPuzzleWord>>& All() const { return _words.All(); }
    WordPuzzleWord* Find(std::string_view text) const { return _words.Find(text); }
    std::size_t Count() const { return _words.Count(); }
    int UnrevealedCount() const { return static_cast<int>(GetUnrevealedWords().size()); }
    WordPuzzleWords GetRevealedWords() const;
    WordPuzzleWords GetUnrevealedWords() const;
    WordPuzzleWord* TryGetRandomWord(const std::function<bool(const WordPuzzleWord&)>& test) const;
    WordPuzzleWord* TryGetRandomUnrevealedWord() const;
    WordPuzzleWord* TryGetRandomRevealedWord() const;

private:
    friend class WordPuzzleGame;
    WordMap<WordPuzzleWord> _words;
    engine::Random& _random;
};

// Asks for cells to be revealed: the game, for its active player, or a player for himself.
class IWordPuzzleInputController {
public:
    virtual ~IWordPuzzleInputController() = default;
    virtual WordPuzzleGame& Game() = 0;
    virtual WordPuzzleMoveResult RevealCells(const WordPuzzleCells& cells, WordPuzzleTriggerPtr trigger) = 0;
};

class WordPuzzlePlayer final : public IWordPuzzleInputController {
public:
    WordPuzzlePlayer(WordPuzzleGame& game, int index, WordComparer comparer)
        : _game(game), _index(index), _words(comparer), _extraWords(comparer) {}

    int Index() const { return _index; }
    const WordMap<WordPuzzleWord>& Words() const { return _words; }
    const WordMap<WordPuzzleExtraWord>& ExtraWords() const { return _extraWords; }
    std::string ToString() const;

    WordPuzzleGame& Game() override { return _game; }
    WordPuzzleMoveResult RevealCells(const WordPuzzleCells& cells, WordPuzzleTriggerPtr trigger) override;

    // Streak and score grow when the word is new.
    bool TryRevealWord(WordPuzzleWord& word, bool revealCells);
    bool TryRevealExtraWord(WordPuzzleExtraWord& word);

    // Testers and bought moves.
    void Lose();
    void IncreaseMaxTurns(int count);
    void DecreaseMaxTurns(int count);

    std::string Uid, Name;
    int Score = 0;
    int Streak = 0;  // words found since the last wrong one

private:
    WordPuzzleGame& _game;
    int _index;
    WordMap<WordPuzzleWord> _words;
    WordMap<WordPuzzleExtraWord> _extraWords;
};

class WordPuzzleGame final : public IWordPuzzleInputController {
public:
    // A new game of a level, with the letters shown that the level shows from the start. A new id when none is given.
    static std::shared_ptr<WordPuzzleGame> Create(WordPuzzleLevelPtr level,
                                                  std::vector<WordPuzzlePluginPtr> plugins = {},
                                                  std::string id = {});

    const std::string& Id() const { return _id; }
    const WordPuzzleLevel& Level() const { return *_level; }
    const engine::Culture& Culture() const { return _level->Culture(); }
    const WordPuzzleGrid& Grid() const { return _grid; }
    const WordPuzzleWordCollection& Words() const { return _words; }
    const WordMap<WordPuzzleExtraWord>& ExtraWords() const { return _extraWords; }
    const std::vector<std::unique_ptr<WordPuzzlePlayer>>& Players() const { return _players; }
    WordPuzzlePlayer& Master() const { return *_players.front(); }
    WordPuzzlePlayer* ActivePlayer() const { return _activePlayer; }
    WordPuzzlePlayer* Winner() const { return _winner; }
    const std::vector<std::unique_ptr<const WordPuzzleMove>>& History() const { return _history; }
    const WordPuzzleGamePluginsCollection& Plugins() const { return _plugins; }
    engine::Random& Random() { return _random; }

    WordPuzzleGameStatus State() const { return _status; }
    bool IsCompleted() const { return _status > WordPuzzleGameStatus::Started; }
    // Turns that have ended. Found words and wrong ones end a turn, nothing else does.
    int TurnId() const { return _turnCounter; }
    int MaxTurns() const { return _maxTurns; }  // 0: no limit
    // More turns than before open a lost game again.
    void SetMaxTurns(int count);
    // Below 0 when the limit was lowered too far; the largest number without a limit.
    int TurnsLeft() const;
    engine::DateTime CreateTime() const { return _createTime; }
    engine::DateTime StartTime() const { return _startTime; }
    engine::DateTime EndTime() const { return _endTime; }
    engine::DateTime ExpireTime() const { return _expireTime; }
    std::string ToString() const;

    void Start(int playerIndex);
    // The text is taken as it is. What a plug-in's error interrupts has happened all the same.
    WordPuzzleMoveResult PlayWord(const std::string& word);

    WordPuzzleGame& Game() override { return *this; }
    WordPuzzleMoveResult RevealCells(const WordPuzzleCells& cells, WordPuzzleTriggerPtr trigger) override;

private:
    friend class WordPuzzleGameBuilder;
    friend class WordPuzzlePlayer;

    // What a move is about while it is being made.
    struct Move {
        WordPuzzleInput input;
        WordPuzzleMoveResultStatus status = WordPuzzleMoveResultStatus::None;
        WordPuzzleWord* word = nullptr;
        WordPuzzleExtraWord* extraWord = nullptr;
        bool endTurn = false;
    };

    WordPuzzleGame(std::string id, WordPuzzleLevelPtr level, std::vector<WordPuzzlePluginPtr> plugins,
                   int playerCount, WordComparer comparer);
    void RevealLevelLetters();

    WordPuzzleMoveResult Refuse(WordPuzzleMoveResultStatus status, const WordPuzzlePlayer* player) const;
    bool CanMove(const WordPuzzlePlayer& player) const;
    WordPuzzleMoveResult PlayWord(const std::string& text, WordPuzzlePlayer& player);
    WordPuzzleMoveResult RevealCells(const WordPuzzleCells& cells, WordPuzzlePlayer& player,
                                     WordPuzzleTriggerPtr trigger);
    WordPuzzleMoveResult Lose(WordPuzzlePlayer& player, WordPuzzleTriggerPtr trigger);
    WordPuzzleMoveResult RevealCellsOfMove(Move move, const WordPuzzleCells& cells, WordPuzzlePlayer& player);
    WordPuzzleMoveResult Finish(Move move, WordPuzzlePlayer& player, WordPuzzleCells cells = {},
                                WordPuzzleWords words = {});
    void EndTurn();
    void CheckCompletion();

    std::string _id;
    engine::Random _random;
    WordPuzzleLevelPtr _level;
    WordPuzzleGrid _grid;
    WordPuzzleWordCollection _words;
    WordMap<WordPuzzleExtraWord> _extraWords;
    std::vector<std::unique_ptr<WordPuzzlePlayer>> _players;
    std::vector<std::unique_ptr<const WordPuzzleMove>> _history;
    WordPuzzleGamePluginsCollection _plugins;
    WordPuzzleGameStatus _status = WordPuzzleGameStatus::Created;
    engine::DateTime _createTime, _startTime, _endTime, _expireTime;
    WordPuzzlePlayer *_winner = nullptr, *_activePlayer = nullptr;
    int _moveId = 0, _turnCounter = 0, _maxTurns = 0;
};
using WordPuzzleGamePtr = std::shared_ptr<WordPuzzleGame>;

}  // namespace Kestrova::WordPuzzle
