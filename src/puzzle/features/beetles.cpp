/*
 * Opens the first cells of randomly chosen words as one move, and later tells which word such a
 * cell stands for and how many cells were opened this way. PlayBeetle tags its move with
 * WordPuzzleGameBeetleTrigger, and GetBeetlesUsedCount finds those moves again in the game's
 * history by that trigger, so no separate counter is kept.
 */
#include "puzzle/api/beetles.h"

#include <algorithm>

#include "engine/base/random.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleWord;

WordPuzzle::WordPuzzleMoveResult PlayBeetle(WordPuzzle::IWordPuzzleInputController& controller,
                                            int maxWordCount) {
    if (maxWordCount <= 0) throw engine::Error::outOfRange("maxWordCount");
    WordPuzzle::WordPuzzleWords words = GetUnrevealedWordsWithoutItems(controller.Game());
    // A Fisher-Yates shuffle from the back, so that the limit below cuts off a random part of the
    // words.
    for (std::size_t n = words.size(); n > 1; --n) {
        std::swap(words[n - 1], words[engine::strongRandom(static_cast<std::uint32_t>(n))]);
    }
    WordPuzzle::WordPuzzleCells cells;
    for (const auto* word : words) {
        // The limit counts cells, not words. With a limit of 2 and two words beginning in the same
        // cell, the loop goes on to a third word.
        if (static_cast<int>(cells.size()) == maxWordCount) break;
        WordPuzzleCell* first = word->Cells().front();
        // Two words may begin there.
        if (std::ranges::find(cells, first) == cells.end()) cells.push_back(first);
    }
    return controller.RevealCells(cells, std::make_shared<WordPuzzleGameBeetleTrigger>());
}

WordPuzzleWord& GetBeetleWord(const WordPuzzleCell& cell) {
    WordPuzzleWord *horizontal = cell.HorizontalWord(), *vertical = cell.VerticalWord();
    if (!horizontal && !vertical)
        throw engine::Error::invalidOperation("Invalid model. The cell doesn't have a word");
    if (!horizontal || !vertical) return horizontal ? *horizontal : *vertical;
    const bool beginsHorizontal = horizontal->Cells().front() == &cell;
    const bool beginsVertical = vertical->Cells().front() == &cell;
    // At a crossing, the word that begins here wins.
    if (beginsHorizontal != beginsVertical) return beginsHorizontal ? *horizontal : *vertical;
    // When both words or neither begin here, the horizontal one is taken unless one of its cells
    // holds an item.
    const bool isTaken =
        std::ranges::any_of(horizontal->Cells(), [](const WordPuzzleCell* other) { return HasItem(*other); });
    return isTaken ? *vertical : *horizontal;
}

int GetBeetlesUsedCount(const WordPuzzle::WordPuzzleGame& game) {
    std::size_t count = 0;
    for (const auto& move : game.History()) {
        // A single move that opened three cells counts as three.
        if (dynamic_cast<const WordPuzzleGameBeetleTrigger*>(move->Input().Trigger.get()))
            count += move->Result().CellsRevealed.size();
    }
    return static_cast<int>(count);
}

}  // namespace Kestrova::Tillwick
