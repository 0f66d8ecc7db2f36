/*
 * Answers questions about a game by reading its grid, words and history, without changing them.
 * Checks on single cells are combined into filters for whole words and for cells, and PlayBeetle
 * builds on one of these. The cells and words in the results are plain pointers into the game, so
 * they must not be used after it is gone.
 */
#include "puzzle/api/puzzle_queries.h"

#include <algorithm>
#include <set>

namespace Kestrova::Tillwick {

using namespace WordPuzzle;

// True when no cell is shared: in each cell both directions are either null or this very word. One
// crossing is enough to make it false.
bool IsIsland(const WordPuzzleWord& word) {
    return std::ranges::all_of(word.Cells(), [&](const WordPuzzleCell* cell) {
        const auto isOwn = [&](const WordPuzzleWord* other) { return !other || other == &word; };
        return isOwn(cell->HorizontalWord()) && isOwn(cell->VerticalWord());
    });
}

bool ContainsOnlyUnrevealedCellsWithoutItems(const WordPuzzleWord& word) {
    return !word.IsRevealed() &&
           std::ranges::all_of(word.Cells(), [](const WordPuzzleCell* cell) { return IsFreeCell(*cell); });
}

WordPuzzleCells GetCellsWithItems(const WordPuzzleGame& game) {
    WordPuzzleCells cells;
    for (const auto& cell : game.Grid().Cells()) {
        if (HasItem(*cell)) cells.push_back(cell.get());
    }
    return cells;
}

bool HasAnyCellWithItem(const WordPuzzleGame& game) {
    return std::ranges::any_of(game.Grid().Cells(), [](const auto& cell) { return HasItem(*cell); });
}

WordPuzzleWords GetUnrevealedWordsWithoutItems(const WordPuzzleGame& game) {
    WordPuzzleWords words = game.Words().GetUnrevealedWords();
    // The remaining words keep their order, so a caller that wants chance must shuffle them, as
    // PlayBeetle does.
    std::erase_if(words,
                  [](const WordPuzzleWord* word) { return !ContainsOnlyUnrevealedCellsWithoutItems(*word); });
    return words;
}

WordPuzzleCells GetEmptyWordCellsInDifferentWords(const WordPuzzleGame& game, int count) {
    WordPuzzleCells chosen;
    std::set<const WordPuzzleWord*> used;
    // Each pass takes one cell and bars its word. The loop ends at count or when no cell fits, so
    // the result may be shorter than asked; a count of 0 or less gives none.
    while (static_cast<int>(chosen.size()) < count) {
        WordPuzzleCell* cell = game.Grid().TryGetRandomCell([&](const WordPuzzleCell& candidate) {
            // Crossings are left out, so that one cell stands for one word.
            return IsFreeCell(candidate) && !IsCross(candidate) &&
                   !used.contains(candidate.HorizontalWord()) && !used.contains(candidate.VerticalWord());
        });
        if (!cell) break;
        chosen.push_back(cell);
        // The word that exists is stored, not the null of the other direction, which would bar
        // cells of other words too.
        used.insert(cell->HorizontalWord() ? cell->HorizontalWord() : cell->VerticalWord());
    }
    return chosen;
}

std::string GetRemainingWordsAsString(const WordPuzzleGame& game) {
    std::string text;
    for (const WordPuzzleWord* word : game.Words().GetUnrevealedWords()) {
        text += (text.empty() ? "" : ", ") + word->WordStr();
    }
    return text;
}

const WordPuzzleWord* TryGetLastPlayedWord(const WordPuzzleGame& game) {
    // Goes from the newest move back. A move that neither names nor reveals a word is passed over,
    // and null means that no move did.
    for (auto move = game.History().rbegin(); move != game.History().rend(); ++move) {
        const WordPuzzleMoveResult& result = (*move)->Result();
        if (result.Word) return result.Word;
        if (!result.WordsRevealed.empty()) return result.WordsRevealed.back();
    }
    return nullptr;
}

int GetCountOfWrongWords(const WordPuzzleGame& game) {
    return static_cast<int>(std::ranges::count_if(game.History(), [](const auto& move) {
        return move->Result().Status == WordPuzzleMoveResultStatus::WrongWord;
    }));
}

int GetCountOfExtraWords(const WordPuzzleGame& game) {
    return game.ActivePlayer() ? static_cast<int>(game.ActivePlayer()->ExtraWords().Count()) : 0;
}

}  // namespace Kestrova::Tillwick
