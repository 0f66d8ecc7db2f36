#pragma once

#include <string_view>

#include "puzzle/api/word_puzzle_game.h"

// The boosters of a level, as the puzzle sees them: each chooses cells by its own rule and reveals them with its trigger.
// With nothing to reveal the answer is `None`, and nothing is recorded.

namespace Kestrova::WordPuzzle {

// A whole word, if possible one of which nothing is shown yet.
WordPuzzleMoveResult PlayAnt(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger = {});
WordPuzzleMoveResult PlayBomb(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger = {});
// Up to four cells.
WordPuzzleMoveResult PlayFireworks(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger);
// The given cell; `InvalidInput` when it is shown already.
WordPuzzleMoveResult PlayHammer(IWordPuzzleInputController& controller, WordPuzzleCell& cell,
                                WordPuzzleTriggerPtr trigger = {});
// Every cell where the text stands in a word; `InvalidInput` when it stands nowhere.
WordPuzzleMoveResult PlayMagicWand(IWordPuzzleInputController& controller, std::string_view substring,
                                   WordPuzzleTriggerPtr trigger);
// One cell.
WordPuzzleMoveResult PlayWoodpecker(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger);

// What the magic wand would reveal. An error of the kind Argument when no word has the text.
WordPuzzleCells GetUnrevealedCellsWithSubstring(IWordPuzzleInputController& controller,
                                                std::string_view substring);
bool ContainsOnlyUnrevealedCells(const WordPuzzleWord& word);

}  // namespace Kestrova::WordPuzzle
