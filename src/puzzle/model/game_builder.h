/*
 * Holds the parts of a saved game as plain values until they are made into a live one. The caller
 * gives the level, fills in the public fields and calls `Build`, which reads them all at once.
 */
#pragma once

#include <string>
#include <vector>

#include "puzzle/api/word_puzzle_game.h"

namespace Kestrova::WordPuzzle {

// Brings a game back from its parts. `Build` checks that they fit together.
class WordPuzzleGameBuilder {
public:
    // `Cells` are those this player has opened, by position. Words are given as text and must be
    // in the level.
    struct Player {
        std::string Uid, Name;
        int Score = 0, Streak = 0;
        std::vector<IntVector2> Cells;
        std::vector<std::string> Words, ExtraWords;
    };
    // `Word` and `ExtraWord` are empty when the move found none.
    struct Move {
        int TurnId = 0;
        engine::DateTime Timestamp;
        WordPuzzleInput Input;
        WordPuzzleMoveResultStatus Status = WordPuzzleMoveResultStatus::None;
        WordPuzzleGameStatus GameStatus = WordPuzzleGameStatus::None;
        std::vector<IntVector2> CellsRevealed;
        std::vector<std::string> WordsRevealed;
        std::string Word, ExtraWord;
        int Streak = 0, Score = 0;
        std::string FunnelId;
    };

    explicit WordPuzzleGameBuilder(WordPuzzleLevelPtr level);

    // `Id`, `Status` and `CreateTime` have to be set: `Build` refuses their defaults.
    std::string Id;
    WordPuzzleGameStatus Status = WordPuzzleGameStatus::None;
    int TurnId = 0, MaxTurns = 0;
    engine::DateTime CreateTime, StartTime, EndTime, ExpireTime;
    std::vector<Player> Players;  // none: one player without anything
    // Places in `Players`; -1 is nobody.
    int ActivePlayerIndex = -1, WinnerIndex = -1;
    std::vector<WordPuzzlePluginPtr> Plugins;
    std::vector<Move> History;

    WordPuzzleGamePtr Build();

private:
    void Check() const;
    void RestorePlayers(WordPuzzleGame& game) const;
    void RestoreHistory(WordPuzzleGame& game) const;

    WordPuzzleLevelPtr _level;
};

}  // namespace Kestrova::WordPuzzle
