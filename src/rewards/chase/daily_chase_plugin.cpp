/*
 * Keeps bees on free cells of a word puzzle and seats a new one when one is collected. A bee is a
 * pair of components on a cell, and a word that has had one carries a mark, so the game model
 * itself holds the chase and GetState reads it back for a save. OnGameCreated has to run before
 * OnBoardSetup: the first puts saved bees and marks into the model, the second shows them or,
 * without a save, begins a new chase. The collected count lives in the campaign.
 */
#include "rewards/chase/daily_chase_plugin.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "level/word_board.h"
#include "puzzle/api/product_triggers.h"
#include "puzzle/api/puzzle_queries.h"
#include "rewards/chase/daily_chase_level_views.h"

namespace Kestrova::Tillwick {

using Crossloom::WordBoardCell;
using Crossloom::WordBoardGrid;
using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleCells;
using WordPuzzle::WordPuzzleGame;
using WordPuzzle::WordPuzzleWord;

ENGINE_DESCRIBE(WordPuzzleGameDailyChasePlugin::State) {
    FIELD(ip);
    FIELD(fip);
    FIELD(ic);
    FIELD(uw);
    FIELD(fn);
}

namespace {

// On a cell: a bee, beside the mark that something sits there.
struct DailyChaseItemComponent {
    bool IsFree = false;
};
// On a word: the bee has been here.
struct UsedByDailyChaseWordComponent {};

// Both components go on together, and OnCanCollect takes both off together. One left alone would
// mark a cell as taken with no bee on it, or the reverse.
void PutBee(WordPuzzleCell& cell, bool isFree) {
    cell.AddComponent(std::make_shared<DailyChaseItemComponent>(isFree));
    cell.AddComponent(std::make_shared<HasItemComponent>());
}

bool IsUsed(const WordPuzzleWord* word) {
    return word && word->ContainsComponent<UsedByDailyChaseWordComponent>();
}

bool CanUseWord(const WordPuzzleWord* word) {
    return word && !IsUsed(word);
}

void MarkUsed(WordPuzzleWord& word) {
    if (!IsUsed(&word)) word.AddComponent(std::make_shared<UsedByDailyChaseWordComponent>());
}

WordPuzzleCells CellsWithBees(const WordPuzzleGame& game, bool isFree) {
    WordPuzzleCells cells;
    for (const auto& cell : game.Grid().Cells()) {
        const auto* bee = cell->GetComponent<DailyChaseItemComponent>();
        if (bee && bee->IsFree == isFree) cells.push_back(cell.get());
    }
    return cells;
}

// The first letter will be revealed and the second gets the bee, so both cells must be free. With
// at least three letters, a word of 3 still has its last one left to find.
WordPuzzleWord* TryGetDailyChaseFirstWord(const WordPuzzleGame& game) {
    return game.Words().TryGetRandomWord([](const WordPuzzleWord& word) {
        return !word.IsRevealed() && word.Length() >= 3 && IsFreeCell(*word.Cells()[0]) &&
               IsFreeCell(*word.Cells()[1]);
    });
}

// One unused word through the cell is enough, even if the crossing word has had the bee.
// OnCanCollect relies on this when it picks the word to mark.
WordPuzzleCell* TryGetNextDailyChaseCell(const WordPuzzleGame& game) {
    return game.Grid().TryGetRandomCell([](const WordPuzzleCell& cell) {
        return IsFreeCell(cell) && (CanUseWord(cell.VerticalWord()) || CanUseWord(cell.HorizontalWord()));
    });
}

}  // namespace

Presentation::DailyChaseController* WordPuzzleGameDailyChasePlugin::View() {
    return AM::Scene<Presentation::DailyChaseController>();
}

// Reads the components as they are now, not the state that was restored. There is at most one bee
// that isn't free, since it is replaced one for one, so the first found is enough for ip.
WordPuzzleGameDailyChasePlugin::State WordPuzzleGameDailyChasePlugin::GetState(
    const WordPuzzleGame& game) const {
    const auto placeOf = [](const WordPuzzleCell* cell) {
        WordPuzzle::WordPuzzleCellPositionDto place;
        place.x = cell->X();
        place.y = cell->Y();
        return place;
    };
    State state;
    if (const WordPuzzleCells bees = CellsWithBees(game, false); !bees.empty())
        state.ip = placeOf(bees.front());
    for (const WordPuzzleCell* cell : CellsWithBees(game, true)) state.fip.push_back(placeOf(cell));
    for (const auto& word : game.Words().All()) {
        if (IsUsed(word.get())) state.uw.push_back(word->WordStr());
    }
    state.ic = _campaign.CollectedItemsCount();
    state.fn = _campaign.LevelFileName();
    return state;
}

void WordPuzzleGameDailyChasePlugin::OnGameCreated(WordPuzzleGame& game) {
    const int words = static_cast<int>(game.Words().Count());
    // Runs for new games as well, so that their count begins at 0 and not at what an earlier game
    // left.
    _campaign.ResetCollectedItems(_restored ? _restored->ic : 0, words);
    if (!_restored) return;
    const auto restoreBee = [&game](const WordPuzzle::WordPuzzleCellPositionDto& place, bool isFree) {
        WordPuzzleCell* cell = game.Grid().GetCellAt(place.x, place.y);
        // A saved place outside the grid or already taken is skipped. As ip is restored first, it
        // wins over a free bee saved at the same place.
        if (cell && !HasItem(*cell)) PutBee(*cell, isFree);
    };
    if (_restored->ip) restoreBee(*_restored->ip, false);
    for (const auto& place : _restored->fip) restoreBee(place, true);
    for (const std::string& text : _restored->uw) {
        if (WordPuzzleWord* word = game.Words().Find(text)) MarkUsed(*word);
    }
}

void WordPuzzleGameDailyChasePlugin::OnBoardSetup(WordPuzzleGame& game, WordBoardGrid& grid) {
    _restored ? GoOn(game, grid) : BeginChase(game, grid);
    if (auto* view = View(); view && CollectedItemsCount() > 0)
        view->ResetProgress(CollectedItemsCount(), _campaign.MaxItemsToCollect());
}

void WordPuzzleGameDailyChasePlugin::BeginChase(WordPuzzleGame& game, WordBoardGrid& grid) {
    WordPuzzleWord* word = TryGetDailyChaseFirstWord(game);
    // Without a first bee there is none to collect, so OnCanCollect never seats another of this
    // kind; only free bees can still come.
    if (!word) return Logging::Warning(_logger, "Unable to find word for a daily chase item.");
    if (auto* view = View()) view->SetTutorialWord(word->WordStr());
    MarkUsed(*word);
    WordPuzzleCell& place = *word->Cells()[1];
    PutBee(place, false);
    if (auto* view = View()) view->ShowCurrentItem(grid.GetWordBoardCell(place));

    // The letter before it shows where to begin.
    static const auto trigger = std::make_shared<WordPuzzleGameDailyChaseTrigger>();
    // RevealCells changes the model; the board is told separately, for just those cells that were
    // reported as revealed.
    for (const WordPuzzleCell* shown : game.RevealCells({word->Cells()[0]}, trigger).CellsRevealed)
        grid.ShowLetterForHint(*shown, 0, {.found = true, .isAnimated = false});
}

void WordPuzzleGameDailyChasePlugin::GoOn(WordPuzzleGame& game, WordBoardGrid& grid) {
    auto* view = View();
    if (!view) return;
    if (const WordPuzzleCells bees = CellsWithBees(game, false); !bees.empty()) {
        const WordPuzzleCell& cell = *bees.front();
        view->ShowCurrentItem(grid.GetWordBoardCell(cell));
        // Of two used words the vertical one is taken, in the same order in which OnCanCollect
        // marks them.
        const WordPuzzleWord* word = IsUsed(cell.VerticalWord())     ? cell.VerticalWord()
                                     : IsUsed(cell.HorizontalWord()) ? cell.HorizontalWord()
                                                                     : nullptr;
        if (word) view->SetTutorialWord(word->WordStr());
    }
    // The bees are already in the model; only the view has to catch up. Free bees on the board
    // serve as the sign that the video was watched, so the button goes and the extra coins are
    // unlocked again.
    const WordPuzzleCells freeBees = CellsWithBees(game, true);
    view->SetButtonViewActive(freeBees.empty());
    if (freeBees.empty()) return;
    UnlockMilestones();
    view->UnlockAdditionalReward();
    for (const WordPuzzleCell* cell : freeBees) view->ShowCurrentItem(grid.GetWordBoardCell(*cell));
}

void WordPuzzleGameDailyChasePlugin::OnCanCollect(WordPuzzleGame& game, WordBoardCell& cell,
                                                  WordBoardGrid& grid) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    const auto* bee = place ? place->GetComponent<DailyChaseItemComponent>() : nullptr;
    if (!bee) return;
    // Copied now, because bee points into the component that is removed below.
    const bool isFree = bee->IsFree;
    const int before = _campaign.CollectedItemsCount();
    _campaign.CollectItem();
    place->RemoveComponent<DailyChaseItemComponent>();
    place->RemoveComponent<HasItemComponent>();
    auto* view = View();
    if (view) view->CollectItem(cell, _campaign.MaxItemsToCollect(), before, _campaign.CollectedItemsCount());

    // A free bee may go to any free cell, whatever its words, so it returns while there is room.
    // The other needs a word that hasn't had it and so runs out of places sooner.
    WordPuzzleCell* next = isFree ? game.Grid().TryGetRandomCell(IsFreeCell) : TryGetNextDailyChaseCell(game);
    if (!next) return;
    // Only one word is marked. If both are unused, the vertical one is, and the horizontal one
    // stays open for a later bee; if the vertical one is used or absent, the search has made sure
    // that the horizontal one can be taken.
    if (!isFree) MarkUsed(CanUseWord(next->VerticalWord()) ? *next->VerticalWord() : *next->HorizontalWord());
    PutBee(*next, isFree);
    if (view) view->ShowNextItem(grid.GetWordBoardCell(*next));
}

void WordPuzzleGameDailyChasePlugin::UnlockAdditionalBees(WordPuzzleGame& game, WordBoardGrid& grid) {
    UnlockMilestones();
    std::vector<WordBoardCell*> cells;
    for (int i = 0; i < _campaign.FreeBeesAmount(); ++i) {
        WordPuzzleCell* cell = game.Grid().TryGetRandomCell(IsFreeCell);
        // If five bees are due and the fourth draw finds no cell, three are placed and shown.
        if (!cell) break;
        PutBee(*cell, true);
        cells.push_back(&grid.GetWordBoardCell(*cell));
    }
    if (auto* view = View()) {
        view->ShowAdditionalItems(cells);
        view->UnlockAdditionalReward();
    }
}

void WordPuzzleGameDailyChasePlugin::UnlockMilestones() {
    for (const auto& milestone : _campaign.Milestones()) milestone->SetAdditionalCoinsUnlock(true);
}

}  // namespace Kestrova::Tillwick
