#pragma once

#include <string>
#include <vector>

#include "puzzle/api/word_puzzle_game.h"

// Questions about a running game that the level, its board and the features keep asking.

namespace Kestrova::Tillwick {

// Marks a cell on which some feature has put an item: at most one item stands on a cell.
struct HasItemComponent {};

inline bool HasItem(const WordPuzzle::WordPuzzleCell& cell) {
    return cell.ContainsComponent<HasItemComponent>();
}
// Still hidden, and nothing lies on it.
inline bool IsFreeCell(const WordPuzzle::WordPuzzleCell& cell) {
    return cell.IsUnrevealed() && !HasItem(cell);
}
// Two words go through it.
inline bool IsCross(const WordPuzzle::WordPuzzleCell& cell) {
    return cell.HorizontalWord() && cell.VerticalWord();
}
// No other word touches it.
bool IsIsland(const WordPuzzle::WordPuzzleWord& word);
bool ContainsOnlyUnrevealedCellsWithoutItems(const WordPuzzle::WordPuzzleWord& word);

bool HasAnyCellWithItem(const WordPuzzle::WordPuzzleGame& game);
WordPuzzle::WordPuzzleCells GetCellsWithItems(const WordPuzzle::WordPuzzleGame& game);
WordPuzzle::WordPuzzleWords GetUnrevealedWordsWithoutItems(const WordPuzzle::WordPuzzleGame& game);
// Up to `count` free cells, no two of them in one word and none where words cross.
WordPuzzle::WordPuzzleCells GetEmptyWordCellsInDifferentWords(const WordPuzzle::WordPuzzleGame& game,
                                                              int count);

std::string GetRemainingWordsAsString(const WordPuzzle::WordPuzzleGame& game);
// None when no word was found yet.
const WordPuzzle::WordPuzzleWord* TryGetLastPlayedWord(const WordPuzzle::WordPuzzleGame& game);
int GetCountOfWrongWords(const WordPuzzle::WordPuzzleGame& game);
int GetCountOfExtraWords(const WordPuzzle::WordPuzzleGame& game);
// Moves with a trigger of the type or of a type derived from it.
template <class TTrigger>
int GetCountOfMovesWith(const WordPuzzle::WordPuzzleGame& game) {
    int count = 0;
    for (const auto& move : game.History())
        count += dynamic_cast<const TTrigger*>(move->Input().Trigger.get()) ? 1 : 0;
    return count;
}

}  // namespace Kestrova::Tillwick
