/*
 * Carries one move through a game as data: the input says what is asked and by which trigger, the
 * result holds the answer, and the history entry joins both with its ids and time. Triggers form a
 * small class tree, so a cause can be told by its id or by its class. An entry owns its input and
 * result, but the words and cells in the result are plain pointers, valid only while the game's
 * objects live.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/api/primitives.h"
#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/error.h"
#include "engine/base/random.h"

namespace Kestrova::WordPuzzle {

using Primitives::IntVector2;
class WordPuzzleCell;
class WordPuzzleExtraWord;
class WordPuzzleWord;

ENGINE_ENUM(WordPuzzleGameStatus, int, None, Created, Started, Completed, Cancelled, Expired)
ENGINE_ENUM(WordPuzzleInputType, int, None, Word, Reveal, Win, Lose)
ENGINE_ENUM(WordPuzzleMoveResultStatus, int, None, InvalidState, InvalidInput, CellsRevealed,
            WordAlreadyFound, ExtraWordFound, ExtraWordAlreadyFound, WrongWord)

// What a move was caused by. Features count moves by the trigger's class.
class WordPuzzleInputTrigger {
public:
    // The check reads the member, because the parameter has already been moved from. An empty id
    // throws, so no trigger without an id can exist.
    explicit WordPuzzleInputTrigger(std::string id) : _id(std::move(id)) {
        if (_id.empty()) throw engine::Error::argument("id");
    }
    // Being virtual, it also makes the class polymorphic, which a dynamic_cast to a trigger's
    // class needs.
    virtual ~WordPuzzleInputTrigger() = default;
    const std::string& Id() const { return _id; }

private:
    std::string _id;
};
using WordPuzzleTriggerPtr = std::shared_ptr<const WordPuzzleInputTrigger>;

struct WordPuzzlePlayWordTrigger final : WordPuzzleInputTrigger {
    WordPuzzlePlayWordTrigger() : WordPuzzleInputTrigger("Word") {}
};
struct WordPuzzleCheatTrigger final : WordPuzzleInputTrigger {
    WordPuzzleCheatTrigger() : WordPuzzleInputTrigger("Cheats") {}
};
// Takes over the base constructor, so a booster brings its own id. A cast to this type matches the
// boosters, but not a played word or a cheat.
struct WordPuzzleBoosterTrigger : WordPuzzleInputTrigger {
    using WordPuzzleInputTrigger::WordPuzzleInputTrigger;
};
struct WordPuzzlePlayAntTrigger final : WordPuzzleBoosterTrigger {
    WordPuzzlePlayAntTrigger() : WordPuzzleBoosterTrigger("Ant") {}
};
struct WordPuzzlePlayBombTrigger final : WordPuzzleBoosterTrigger {
    WordPuzzlePlayBombTrigger() : WordPuzzleBoosterTrigger("Bomb") {}
};
// Open to derivation, unlike Ant, Bomb and Hammer. The constructor takes no id, so a derived
// trigger keeps the id "Fireworks" and differs by class alone.
struct WordPuzzlePlayFireworksTrigger : WordPuzzleBoosterTrigger {
    WordPuzzlePlayFireworksTrigger() : WordPuzzleBoosterTrigger("Fireworks") {}
};
struct WordPuzzlePlayHammerTrigger final : WordPuzzleBoosterTrigger {
    WordPuzzlePlayHammerTrigger() : WordPuzzleBoosterTrigger("Hammer") {}
};
struct WordPuzzlePlayMagicWandTrigger : WordPuzzleBoosterTrigger {
    WordPuzzlePlayMagicWandTrigger() : WordPuzzleBoosterTrigger("MagicWand") {}
};
struct WordPuzzlePlayWoodpeckerTrigger : WordPuzzleBoosterTrigger {
    WordPuzzlePlayWoodpeckerTrigger() : WordPuzzleBoosterTrigger("Woodpecker") {}
};

// What a player asked for.
struct WordPuzzleInput {
    WordPuzzleInputType InputType = WordPuzzleInputType::None;
    std::string PlayerId;
    std::string Word;
    std::vector<IntVector2> Cells;
    // Copies of an input share one unchangeable trigger. It is null until somebody sets it.
    WordPuzzleTriggerPtr Trigger;

    std::string ToString() const;
};

// The answer to a move. The words and cells belong to the game.
struct WordPuzzleMoveResult {
    WordPuzzleMoveResultStatus Status = WordPuzzleMoveResultStatus::None;
    WordPuzzleGameStatus GameStatus = WordPuzzleGameStatus::None;
    int Streak = 0;
    int Score = 0;
    WordPuzzleWord* Word = nullptr;  // that the move was about
    WordPuzzleExtraWord* ExtraWord = nullptr;
    std::vector<WordPuzzleCell*> CellsRevealed;
    std::vector<WordPuzzleWord*> WordsRevealed;  // whose last hidden cell this move has revealed

    // Looks at revealed cells alone, so a result with just a word or a score set counts as no
    // change.
    bool IsGridChanged() const { return !CellsRevealed.empty(); }
    std::string ToString() const;
};

// One entry of a game's history.
class WordPuzzleMove {
public:
    WordPuzzleMove(std::string gameId, int id, int turnId, engine::DateTime timestamp, WordPuzzleInput input,
                   WordPuzzleMoveResult result, std::string funnelId = {})
        : _gameId(std::move(gameId)),
          _id(id),
          _turnId(turnId),
          _timestamp(timestamp),
          _input(std::move(input)),
          _result(std::move(result)),
          _funnelId(std::move(funnelId)) {}

    const std::string& GameId() const { return _gameId; }
    int Id() const { return _id; }
    int TurnId() const { return _turnId; }
    engine::DateTime Timestamp() const { return _timestamp; }
    const std::string& PlayerId() const { return _input.PlayerId; }
    const WordPuzzleInput& Input() const { return _input; }
    const WordPuzzleMoveResult& Result() const { return _result; }
    // Made when it is first asked for.
    const std::string& FunnelId() const {
        // Writes inside a const method, so first calls from several threads need a lock outside. A
        // copy of the move taken before the first call makes an id of its own.
        if (_funnelId.empty()) _funnelId = engine::newId32();
        return _funnelId;
    }
    std::string ToString() const;

private:
    std::string _gameId;
    int _id, _turnId;
    engine::DateTime _timestamp;
    WordPuzzleInput _input;
    WordPuzzleMoveResult _result;
    mutable std::string _funnelId;
};

}  // namespace Kestrova::WordPuzzle
