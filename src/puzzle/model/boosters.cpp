/*
 * Turns each booster into a list of cells and has the input controller open them. The play
 * functions share one path: Reveal checks the trigger and the active player, runs the booster's
 * own choice of cells and hands the outcome to `RevealCells`. Without an active player, or with no
 * cell to open, the answer is a result with a status and the controller isn't called. A missing
 * trigger that no default replaces is an exception instead.
 */
#include "puzzle/api/boosters.h"

#include <algorithm>

#include "engine/base/text.h"

namespace Kestrova::WordPuzzle {
namespace {

using Status = WordPuzzleMoveResultStatus;

// The answer when no cell is passed on for opening. It repeats the active player's present streak,
// or 0 when nobody is active.
WordPuzzleMoveResult Answer(const WordPuzzleGame& game, Status status) {
    WordPuzzleMoveResult result;
    result.Status = status;
    result.GameStatus = game.State();
    result.Streak = game.ActivePlayer() ? game.ActivePlayer()->Streak : 0;
    return result;
}

// What all boosters have in common around their choice of cells.
template <class Choose>
WordPuzzleMoveResult Reveal(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger,
                            Choose choose) {
    if (!trigger) throw engine::Error::argumentNull("trigger");
    WordPuzzleGame& game = controller.Game();
    // Comes before the choice, so `choose` runs only in a game with an active player.
    if (!game.ActivePlayer()) return Answer(game, Status::InvalidState);
    const WordPuzzleCells cells = choose(game);
    return cells.empty() ? Answer(game, Status::None) : controller.RevealCells(cells, std::move(trigger));
}

WordPuzzleCells ChooseWord(WordPuzzleGame& game) {
    // A word without a single open letter is preferred. When there is none, another unrevealed
    // word will do, and all its cells are passed on, even those that are open already.
    WordPuzzleWord* word = game.Words().TryGetRandomWord(ContainsOnlyUnrevealedCells);
    if (!word) word = game.Words().TryGetRandomUnrevealedWord();
    return word ? word->Cells() : WordPuzzleCells();
}

}  // namespace

bool ContainsOnlyUnrevealedCells(const WordPuzzleWord& word) {
    return !word.IsRevealed() &&
           std::ranges::all_of(word.Cells(), [](const WordPuzzleCell* cell) { return cell->IsUnrevealed(); });
}

WordPuzzleMoveResult PlayAnt(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger) {
    if (!trigger) trigger = std::make_shared<WordPuzzlePlayAntTrigger>();
    return Reveal(controller, std::move(trigger), ChooseWord);
}

WordPuzzleMoveResult PlayBomb(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger) {
    // The choice is the same as the ant's; only the default trigger differs.
    if (!trigger) trigger = std::make_shared<WordPuzzlePlayBombTrigger>();
    return Reveal(controller, std::move(trigger), ChooseWord);
}

// There is no default trigger here, so the caller has to pass one: null makes Reveal throw.
WordPuzzleMoveResult PlayFireworks(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger) {
    return Reveal(controller, std::move(trigger), [](WordPuzzleGame& game) {
        constexpr std::size_t mostCells = 4;
        WordPuzzleCells chosen;
        while (chosen.size() < mostCells) {
            // Chosen cells stay unrevealed until `RevealCells` runs, so without the search in
            // `chosen` one cell could be drawn twice. With 3 unrevealed cells left, the fourth
            // draw finds nothing and the loop ends with three.
            WordPuzzleCell* cell = game.Grid().TryGetRandomCell([&](const WordPuzzleCell& candidate) {
                return candidate.IsUnrevealed() && std::ranges::find(chosen, &candidate) == chosen.end();
            });
            if (!cell) break;
            chosen.push_back(cell);
        }
        return chosen;
    });
}

WordPuzzleMoveResult PlayHammer(IWordPuzzleInputController& controller, WordPuzzleCell& cell,
                                WordPuzzleTriggerPtr trigger) {
    if (!trigger) trigger = std::make_shared<WordPuzzlePlayHammerTrigger>();
    const WordPuzzleGame& game = controller.Game();
    // Without an active player this check is passed over, so that Reveal answers InvalidState and
    // not InvalidInput.
    if (game.ActivePlayer() && cell.IsRevealed()) return Answer(game, Status::InvalidInput);
    return Reveal(controller, std::move(trigger), [&](WordPuzzleGame&) { return WordPuzzleCells{&cell}; });
}

WordPuzzleMoveResult PlayWoodpecker(IWordPuzzleInputController& controller, WordPuzzleTriggerPtr trigger) {
    return Reveal(controller, std::move(trigger), [](WordPuzzleGame& game) {
        WordPuzzleCell* cell = game.Grid().TryGetRandomUnrevealedCell();
        return cell ? WordPuzzleCells{cell} : WordPuzzleCells();
    });
}

WordPuzzleCells GetUnrevealedCellsWithSubstring(IWordPuzzleInputController& controller,
                                                std::string_view substring) {
    if (substring.empty()) throw engine::Error::argument("substring");
    // Letter by letter, whatever their case.
    const std::vector<char32_t> part = WordUtility::GetLetters(engine::toLowerInvariant(substring));
    WordPuzzleCells cells;
    bool isFound = false;
    for (const auto& word : controller.Game().Words().All()) {
        const std::vector<char32_t> letters =
            WordUtility::GetLetters(engine::toLowerInvariant(word->WordStr()));
        // The sum keeps the unsigned sizes from wrapping below zero when the word is shorter than
        // the part.
        for (std::size_t start = 0; start + part.size() <= letters.size(); ++start) {
            if (!std::equal(part.begin(), part.end(), letters.begin() + static_cast<std::ptrdiff_t>(start)))
                continue;
            isFound = true;
            for (std::size_t i = start; i < start + part.size(); ++i) {
                WordPuzzleCell* cell = word->Cells()[i];
                // Matches may overlap and words may cross. "ana" is in "banana" at 1 and at 3, and
                // the cell at 3, which both share, is added once.
                if (cell->IsUnrevealed() && std::ranges::find(cells, cell) == cells.end())
                    cells.push_back(cell);
            }
        }
    }
    // A part that is found but wholly open gives an empty list, which Reveal answers with None.
    // Only a part that no word contains is an error.
    if (!isFound) throw engine::Error::argument("substring", "The passed substring is not exist in level.");
    return cells;
}

WordPuzzleMoveResult PlayMagicWand(IWordPuzzleInputController& controller, std::string_view substring,
                                   WordPuzzleTriggerPtr trigger) {
    try {
        return Reveal(controller, std::move(trigger), [&](WordPuzzleGame&) {
            return GetUnrevealedCellsWithSubstring(controller, substring);
        });
    } catch (const engine::Error& error) {
        // An empty or unknown substring is the player's wrong input and becomes a result. Other
        // errors, such as the one for a null trigger, go on to the caller.
        if (error.subject() != "substring") throw;
        return Answer(controller.Game(), Status::InvalidInput);
    }
}

}  // namespace Kestrova::WordPuzzle
