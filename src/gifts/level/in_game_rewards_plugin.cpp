/*
 * Lays reward items on the letters of a word board, moves them about, collects them and pays for
 * them when the level is won. Cells carry the state as components: a move changes at once which
 * cell holds which item, and leaves markers from which OnCanCollect and OnShuffleItems later bring
 * the pictures up to date. A saved level comes back through OnGameCreated and then OnBoardSetup,
 * while a new one is filled by SetupInGameRewards. What is collected gathers in _cachedRewards,
 * which is saved with the level and handed over only in OnLevelComplete.
 */
#include "gifts/level/in_game_rewards_plugin.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/api/replayed_level.h"
#include "level/cell_items.h"
#include "level/word_board.h"
#include "level/word_game.h"
#include "player/api/player_interfaces.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"
#include "rewards/api/level_features.h"

namespace Kestrova::Tillwick {

using Crossloom::WordBoardGrid;
using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleCells;
using WordPuzzle::WordPuzzleGame;
using WordPuzzle::WordPuzzleMoveResultStatus;
using WordPuzzle::WordPuzzleWord;

ENGINE_DESCRIBE(WordPuzzleInGameRewardsPlugin::RewardItemDto) {
    FIELD(item);
    FIELD(campaignId);
    FIELD(cells);
}
ENGINE_DESCRIBE(WordPuzzleInGameRewardsPlugin::StateDto) {
    FIELD(items);
    FIELD(rewards);
}

namespace {

// On a cell: the item that lies there, beside the mark that something does. The mark stays until the board has taken the
// item's picture away.
struct InGameRewardComponent {
    InGameRewardItemPtr Item;
};
// What the board has still to show. On a letter whose item was collected:
struct InGameRewardCanCollectComponent {
    // Both stay empty when the item isn't laid out again. The pointers refer to cells that the
    // grid owns.
    WordPuzzleCells CellsToHide, CellsToShow;
};
// At the next shuffle of the items:
struct InGameRewardHideOnShuffleComponent {};
struct InGameRewardLoseItemOnShuffleComponent {};
struct InGameRewardShowOnShuffleComponent {};
struct InGameRewardUpdateJumpsOnShuffleComponent {
    int JumpsLeft;
};

template <class T, class... Values>
void Put(WordPuzzleCell& cell, Values&&... values) {
    cell.AddComponent(std::make_shared<T>(T{std::forward<Values>(values)...}));
}

void PutItem(WordPuzzleCell& cell, const InGameRewardItemPtr& item) {
    Put<InGameRewardComponent>(cell, item);
    // Every cell that gets an item here has the mark as well, and only once.
    if (!HasItem(cell)) Put<HasItemComponent>(cell);
}

// Gives a reference into the component, valid only while that stays on the cell. Take a copy
// before removing it.
const InGameRewardItemPtr& ItemOn(const WordPuzzleCell& cell) {
    static const InGameRewardItemPtr none;
    const auto* component = cell.GetComponent<InGameRewardComponent>();
    return component ? component->Item : none;
}

WordPuzzleCells GetCellsWithItem(const WordPuzzleGame& game, const InGameRewardItemPtr& item) {
    WordPuzzleCells cells;
    for (const auto& cell : game.Grid().Cells()) {
        // Compares pointers, so two items with equal settings stay apart. A null item would match
        // all cells without one.
        if (ItemOn(*cell) == item) cells.push_back(cell.get());
    }
    return cells;
}

// In the order of their first cells.
std::vector<InGameRewardItemPtr> GetInGameRewardItems(const WordPuzzleGame& game) {
    std::vector<InGameRewardItemPtr> items;
    for (const auto& cell : game.Grid().Cells()) {
        const InGameRewardItemPtr& item = ItemOn(*cell);
        if (item && std::ranges::find(items, item) == items.end()) items.push_back(item);
    }
    return items;
}

bool IsLevelContainsIslandWords(const WordPuzzleGame& game) {
    return std::ranges::any_of(game.Words().All(), [](const auto& word) { return IsIsland(*word); });
}

// Where the item goes next; empty when there is no room.
WordPuzzleCells GetTargetCellsForItem(const WordPuzzleGame& game, const InGameRewardItem& item) {
    if (item.IsMultiple()) {
        if (item.IslandImpression() || item.PushToIslandWord()) {
            const WordPuzzleWord* island = game.Words().TryGetRandomWord([](const WordPuzzleWord& word) {
                return IsIsland(word) && ContainsOnlyUnrevealedCellsWithoutItems(word);
            });
            if (island) return island->Cells();
            // An item with ii gives up when no island word is free; one with ptiw alone goes on to
            // an ordinary word.
            if (item.IslandImpression()) return {};
        }
        // The length limits hold for this search only, not for island words. With wlmax left at 0
        // no word is short enough.
        const WordPuzzleWord* word = game.Words().TryGetRandomWord([&](const WordPuzzleWord& candidate) {
            return ContainsOnlyUnrevealedCellsWithoutItems(candidate) &&
                   candidate.Length() >= item.MinRewardCount() && candidate.Length() <= item.MaxRewardCount();
        });
        return word ? word->Cells() : WordPuzzleCells();
    }
    if (item.ItemsCount > 1) return GetEmptyWordCellsInDifferentWords(game, item.ItemsCount);
    WordPuzzleCell* cell = game.Grid().TryGetRandomCell(IsFreeCell);
    return cell ? WordPuzzleCells{cell} : WordPuzzleCells();
}

Presentation::InGameRewardItemController& ViewOf(WordBoardGrid& grid, const WordPuzzleCell& cell) {
    return grid.GetWordBoardCell(cell).RewardItem();
}

void ShowItem(WordBoardGrid& grid, const WordPuzzleCell& cell) {
    // Cells without an item are passed over, so callers may go through the whole grid. Only the
    // first entry of the reward is drawn.
    const InGameRewardItemPtr& item = ItemOn(cell);
    if (item) ViewOf(grid, cell).SetCollectableSkuItem(item->Reward().FirstOrDefault(), item->IconUrl);
}

void HideItem(WordBoardGrid& grid, WordPuzzleCell& cell) {
    ViewOf(grid, cell).HideCollectableSku();
    // The mark goes together with the picture. InGameRewardComponent isn't touched here; after a
    // move it is already gone from the cell.
    cell.RemoveComponent<HasItemComponent>();
}

void RemoveAllItems(WordPuzzleGame& game, WordBoardGrid& grid) {
    for (const auto& cell : game.Grid().Cells()) {
        if (!ItemOn(*cell)) continue;
        HideItem(grid, *cell);
        cell->RemoveComponent<InGameRewardComponent>();
    }
}

}  // namespace

// Saved levels ------------------------------------------------------------------------------------------------------

WordPuzzleInGameRewardsPlugin::StateDto WordPuzzleInGameRewardsPlugin::GetState(
    const WordPuzzleGame& game) const {
    StateDto state;
    for (const InGameRewardItemPtr& item : GetInGameRewardItems(game)) {
        RewardItemDto& saved = state.items.emplace_back();
        // This is the item's working copy, in which c and sc are already lowered, so a loaded
        // level goes on with what was left.
        saved.item = item->GetSerializedState();
        saved.campaignId = item->CampaignId;
        for (const WordPuzzleCell* cell : GetCellsWithItem(game, item))
            saved.cells.push_back({cell->X(), cell->Y()});
    }
    state.rewards = _cachedRewards;
    return state;
}

void WordPuzzleInGameRewardsPlugin::OnGameCreated(WordPuzzleGame& game) {
    if (!_restoredState) return;
    for (const RewardItemDto& saved : _restoredState->items) {
        // Made once per entry and then shared by its cells. With a separate item on each cell,
        // Collect couldn't find the rest by pointer.
        const auto item = std::make_shared<InGameRewardItem>(saved.item, saved.campaignId);
        for (const auto& place : saved.cells) {
            // Places that have no cell in the grid are left out. The pictures follow in
            // OnBoardSetup, which is given the board.
            if (WordPuzzleCell* cell = game.Grid().GetCellAt(place.x, place.y)) PutItem(*cell, item);
        }
    }
    _cachedRewards = _restoredState->rewards;
}

// A new level -------------------------------------------------------------------------------------------------------

namespace {

void AddWeeklyLetters(InGameRewardsFeature& feature) {
    constexpr int campaignId = 1'000'000, rules = 2;
    const auto* weekly = AM::Find<IWeeklyBonusFeature>();
    const auto plan = weekly ? weekly->TryGetLetterPlan() : std::nullopt;
    if (!plan) return;
    // uj stays false and sc stays 0, so Collect doesn't lay the letter out a second time: at most
    // one comes per level.
    InGameRewardItemDto letter;
    letter.jgrid = rules;
    letter.c = plan->Capacity;
    letter.imp = plan->Spacing;
    letter.rw.Add(SkuId::WeeklyBonusLetter, SkuItem::UndefinedAmount);
    feature.CreateCustomCampaign(campaignId, letter);
}

}  // namespace

namespace {

// In a level that is taken up again.
void ShowFoundLetters(const SkuBundle& found) {
    int letters = 0;
    // Counts entries, not amounts; AddWeeklyLetters gives the letter an undefined amount.
    for (const SkuItem item : found) letters += item.Sku == SkuId::WeeklyBonusLetter;
    const auto* level = CurrentLevel();
    if (auto* counter = level ? level->Find<Presentation::IWeeklyBonusCounter>() : nullptr)
        counter->SetFound(letters);
}

}  // namespace

void WordPuzzleInGameRewardsPlugin::OnBoardSetup(WordPuzzleGame& game, WordBoardGrid& grid) {
    _isReplayed = IsReplayed(game);
    if (_isReplayed) {
        // Tested first, so that a replayed level shows no items even when a state was restored.
        RemoveAllItems(game, grid);
    } else if (_restoredState) {
        for (const auto& cell : game.Grid().Cells()) ShowItem(grid, *cell);
        ShowFoundLetters(_cachedRewards);
    } else if (_feature.IsInitializedAndEnabled()) {
        SetupInGameRewards(game, grid);
    }
}

void WordPuzzleInGameRewardsPlugin::SetupInGameRewards(WordPuzzleGame& game, WordBoardGrid& grid) {
    RemoveAllItems(game, grid);
    // Has to come before the items are asked for, or a letter campaign created just now would miss
    // this level.
    AddWeeklyLetters(_feature);
    const auto items = _feature.GetInGameRewardsCampaignsItems(IsLevelContainsIslandWords(game));
    if (items.empty()) return;
    _cachedRewards.Clear();
    for (const InGameRewardItemPtr& item : items) {
        if (item->UseJump()) {
            const auto words = static_cast<int>(game.Words().All().size());
            // Jump takes the item away when a word finds the counter at 0. With a rule of 3 the
            // counter starts at 4, so four words may move the item and the fifth removes it.
            // Without a rule it starts at 1.
            item->SetJumpsLeft(_feature.GetMaxMoves(item->JumpsRulesGroupId(), words) + 1);
        } else {
            // The campaign's item outlives the level, and Collect may have lowered this count in
            // an earlier one.
            item->ResetStickyCap();
        }
        // Being chosen for a level uses up capacity, whether the item is collected or not. The
        // save below is made before any cell is chosen.
        item->DecreaseCapacity();
        const SkuItem first = item->Reward().FirstOrDefault();
        Logging::Info(_feature.Logger(), std::string("Spawned ") + (item->UseJump() ? "jumping" : "sticky") +
                                             " item on grid [" + std::to_string(static_cast<int>(first.Sku)) +
                                             "-" + std::to_string(first.Amount) + "].");
    }
    _feature.UpdateSaveState();
    for (const InGameRewardItemPtr& item : items) {
        for (WordPuzzleCell* cell : GetTargetCellsForItem(game, *item)) {
            PutItem(*cell, item);
            ShowItem(grid, *cell);
        }
    }
}

// Moves -------------------------------------------------------------------------------------------------------------

void WordPuzzleInGameRewardsPlugin::OnMove(WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                                           WordPuzzle::WordPuzzlePlayer&) {
    for (WordPuzzleCell* cell : move.Result().CellsRevealed) {
        // Looked up anew for each cell: Collect needs an item, and an earlier Collect may have
        // taken it away from this one.
        if (ItemOn(*cell)) Collect(game, *cell);
    }
    const WordPuzzleMoveResultStatus status = move.Result().Status;
    // An extra or a wrong word makes items jump as a right one does; any other result leaves them
    // where they are.
    const bool isNewWord = status == WordPuzzleMoveResultStatus::CellsRevealed ||
                           status == WordPuzzleMoveResultStatus::ExtraWordFound ||
                           status == WordPuzzleMoveResultStatus::WrongWord;
    // Letters revealed without a word still collect, above, but make nothing jump.
    if (move.Input().InputType != WordPuzzle::WordPuzzleInputType::Word || !isNewWord) return;
    // The loop has a list of its own, since Jump changes the cells.
    for (const InGameRewardItemPtr& item : GetInGameRewardItems(game)) {
        if (item->UseJump()) Jump(game, item);
    }
}

void WordPuzzleInGameRewardsPlugin::Collect(WordPuzzleGame& game, WordPuzzleCell& cell) {
    // A copy, as the reference would end with the component removed below.
    const InGameRewardItemPtr item = ItemOn(cell);
    // Added once for each cell: with CacheRewards, a filled word of four cells pays the reward
    // four times.
    if (item->CacheRewards) _cachedRewards.Add(item->Reward());
    cell.RemoveComponent<InGameRewardComponent>();

    InGameRewardCanCollectComponent change;
    const WordPuzzleCells rest = GetCellsWithItem(game, item);
    // One that fills a word moves when all of it was collected.
    if (!item->UseJump() && (!item->IsMultiple() || rest.empty())) {
        // With sc 2 the first collection leaves 1 and lays the item out again; the second leaves 0
        // and ends that.
        item->DecreaseStickyCapacity();
        if (item->StickyCap() > 0) {
            // The old cells keep their mark until OnCanCollect, as their pictures are still there.
            for (WordPuzzleCell* left : rest) left->RemoveComponent<InGameRewardComponent>();
            change.CellsToHide = rest;
            change.CellsToShow = GetTargetCellsForItem(game, *item);
            for (WordPuzzleCell* target : change.CellsToShow) PutItem(*target, item);
        }
    }
    // Added even when both lists are empty, because OnCanCollect needs it to play the collection
    // and drop the mark.
    cell.AddComponent(std::make_shared<InGameRewardCanCollectComponent>(std::move(change)));
}

void WordPuzzleInGameRewardsPlugin::Jump(WordPuzzleGame& game, const InGameRewardItemPtr& item) {
    const WordPuzzleCells cells = GetCellsWithItem(game, item);
    if (item->JumpsLeft() < 1) {
        for (WordPuzzleCell* cell : cells) {
            cell->RemoveComponent<InGameRewardComponent>();
            Put<InGameRewardLoseItemOnShuffleComponent>(*cell);
        }
        return;
    }
    // Counts down even when there is no room to go to; the item then stays and only its number
    // changes.
    item->DecreaseJumps();
    const WordPuzzleCells targets = GetTargetCellsForItem(game, *item);
    for (WordPuzzleCell* cell : cells) {
        if (targets.empty()) {
            Put<InGameRewardUpdateJumpsOnShuffleComponent>(*cell, item->JumpsLeft());
        } else {
            cell->RemoveComponent<InGameRewardComponent>();
            Put<InGameRewardHideOnShuffleComponent>(*cell);
        }
    }
    for (WordPuzzleCell* cell : targets) {
        PutItem(*cell, item);
        Put<InGameRewardShowOnShuffleComponent>(*cell);
    }
}

// The board ---------------------------------------------------------------------------------------------------------

void WordPuzzleInGameRewardsPlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                                                 WordBoardGrid& grid) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    const auto* found = place ? place->GetComponent<InGameRewardCanCollectComponent>() : nullptr;
    if (!found) return;
    // A copy, because the component goes before its lists are used.
    const InGameRewardCanCollectComponent change = *found;
    cell.RewardItem().CollectSkuItemWithSavedReward();
    place->RemoveComponent<InGameRewardCanCollectComponent>();
    place->RemoveComponent<HasItemComponent>();
    for (WordPuzzleCell* hidden : change.CellsToHide) HideItem(grid, *hidden);
    for (const WordPuzzleCell* shown : change.CellsToShow) ShowItem(grid, *shown);
}

void WordPuzzleInGameRewardsPlugin::OnShuffleItems(WordPuzzleGame& game, WordBoardGrid& grid) {
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<InGameRewardLoseItemOnShuffleComponent>()) {
            cell->RemoveComponent<InGameRewardLoseItemOnShuffleComponent>();
            cell->RemoveComponent<HasItemComponent>();
            ViewOf(grid, *cell).PlayLoseItemAnimation();
        }
        if (cell->ContainsComponent<InGameRewardHideOnShuffleComponent>()) {
            cell->RemoveComponent<InGameRewardHideOnShuffleComponent>();
            HideItem(grid, *cell);
        }
        if (cell->ContainsComponent<InGameRewardShowOnShuffleComponent>()) {
            cell->RemoveComponent<InGameRewardShowOnShuffleComponent>();
            const InGameRewardItemPtr& item = ItemOn(*cell);
            // A shuffle has to come between two jumps of an item. Otherwise the cell that it
            // leaves again still has the show marker but no item, and this throws.
            if (!item) {
                throw engine::Error::invalidOperation(
                    "InGameRewardShowOnShuffleComponent should be within InGameRewardComponent");
            }
            ShowItem(grid, *cell);
            ViewOf(grid, *cell).UpdateJumps(item->JumpsLeft());
        }
        if (const auto* jumps = cell->GetComponent<InGameRewardUpdateJumpsOnShuffleComponent>()) {
            // Read before the component is removed, since jumps points into it.
            ViewOf(grid, *cell).UpdateJumps(jumps->JumpsLeft);
            cell->RemoveComponent<InGameRewardUpdateJumpsOnShuffleComponent>();
        }
    }
}

void WordPuzzleInGameRewardsPlugin::OnLevelComplete(WordPuzzleGame& game, WordBoardGrid& grid,
                                                    const Tracking::FunnelPtr&) {
    const int level = GetConfigId(game);
    // Outside the saga a level counts only if its id equals the player's level.
    const bool isCurrent = GetLevelType(game) == LevelType::Saga || AM::Get<IPlayer>().Level() == level;
    // A level that is played once more pays nothing.
    if (!isCurrent || _isReplayed) return RemoveAllItems(game, grid);
    _feature.Award(level, _cachedRewards, _feature.CreateFunnel("WordGame", "level_completed"));
    // Emptied so that a later call doesn't pay the same rewards again.
    _cachedRewards.Clear();
}

}  // namespace Kestrova::Tillwick
