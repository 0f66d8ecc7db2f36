/*
 * Lets beetles reveal letters at the start of a new level and leaves rewards on the hidden cells
 * of the words they land in. OnBoardSetup plays them through PlayBeetles and Fly, or shows the
 * rewards again in a restored game. The rewards live as components on the game's cells: GetState
 * collects them for the save, OnGameCreated puts them back, and OnCanCollect moves them into the
 * player's inventory. Whenever cells and inventory change together, the game is saved afterwards.
 */
#include "level/plugins/beetle_plugin.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/api/level_screen.h"
#include "level/plugins/save_plugin.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGame;
using WordPuzzle::WordPuzzleGameStatus;
using WordPuzzle::WordPuzzleMoveResult;
using WordPuzzle::WordPuzzleMoveResultStatus;

ENGINE_DESCRIBE(WordPuzzleGameBeetlePlugin::State) {
    FIELD(bu);
    FIELD(cc);
    FIELD(r);
}

namespace {

// Null when either the booster controller or its beetle part is absent.
IBeetleHint* Beetles() {
    const auto* boosters = AM::Find<Presentation::IPreGameBoosterController>();
    return boosters ? boosters->Beetle() : nullptr;
}

// The two components belong together: one holds the reward, the other marks the cell as occupied.
// OnCanCollect removes both.
void PutReward(WordPuzzleCell& cell, const SkuBundle& reward) {
    cell.AddComponent(std::make_shared<BeetleRewardComponent>(reward));
    cell.AddComponent(std::make_shared<HasItemComponent>());
}

// What is on the cells belongs to the saved game, like the player's items to his save.
void SaveGame(const WordPuzzleGame& game) {
    // Without a save plugin in this game nothing is written.
    if (auto* save = game.Plugins().Find<WordPuzzleGameSavePlugin>()) save->Save(game);
}

std::string PlaceOf(const WordPuzzleCell& cell) {
    return "The cell (x = " + std::to_string(cell.X()) + ", y = " + std::to_string(cell.Y()) + ")";
}

}  // namespace

std::optional<WordPuzzleGameBeetlePlugin::State> WordPuzzleGameBeetlePlugin::GetState(
    const WordPuzzleGame& game) const {
    State state;
    state.bu = GetBeetlesUsedCount(game);
    // Without a used beetle there is no state to keep. With one, the state is kept even when all
    // rewards are collected, so that the count survives.
    if (state.bu < 1) return std::nullopt;
    for (const auto& cell : game.Grid().Cells()) {
        const auto* item = cell->GetComponent<BeetleRewardComponent>();
        if (!item) continue;
        // One reward stands for all cells, because Fly puts the same bundle on each of them.
        if (state.cc.empty()) state.r = item->Reward;
        state.cc.push_back({cell->X(), cell->Y()});
    }
    return state;
}

void WordPuzzleGameBeetlePlugin::OnGameCreated(WordPuzzleGame& game) {
    for (const auto& place : _state.cc) {
        WordPuzzleCell* cell = game.Grid().GetCellAt(place.x, place.y);
        // A place that is no longer on the grid is passed over, and so are all places if no reward
        // was stored.
        if (cell && _state.r) PutReward(*cell, *_state.r);
    }
}

void WordPuzzleGameBeetlePlugin::OnBoardSetup(WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {
    // Beetles fly only in a new game. A restored one that never used any does not get them later;
    // it goes on to the loop below.
    if (_state.bu == 0 && !IsGameRestored(game)) return PlayBeetles(game, grid);
    for (const auto& cell : game.Grid().Cells()) {
        if (const auto* item = cell->GetComponent<BeetleRewardComponent>())
            grid.GetWordBoardCell(*cell).RewardItem().SetCollectableSkuItem(item->Reward.FirstOrDefault());
    }
}

void WordPuzzleGameBeetlePlugin::PlayBeetles(WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {
    auto* level = CurrentLevel();
    if (!Beetles() || !level) {
        engine::logWarning("OnGameStarted. No beetle UI. Exiting.");
        if (auto* session = AM::Find<IGameSession>()) session->LogErrorEvent(21, "Beetle UI is null");
        return;
    }
    const auto* feature = AM::Find<IWordGameFeature>();
    const auto campaign = feature ? feature->TryGetBeetleBoosterCampaign() : std::nullopt;
    const auto balance = static_cast<int>(AM::Get<Player>().UserInventory().GetSkuAmount(SkuId::Beetle));
    if (!campaign) return engine::logInfo("OnGameStarted. No campaign. Exiting.");
    // With three beetles in the campaign and two in the inventory, two are played.
    const int count = std::min(campaign->BeetlesInLevelCount, balance);
    if (count < 1) {
        return engine::logInfo("OnGameStarted. No beetles on balance (" + std::to_string(balance) +
                               ") or no beetles in campaign (" +
                               std::to_string(campaign->BeetlesInLevelCount) + "). Exiting");
    }
    const WordPuzzleMoveResult result =
        level->PlayMove([&] { return PlayBeetle(*game.ActivePlayer(), count); });
    // Only revealed cells lead to a charge and to rewards; the other results leave the inventory
    // as it was.
    if (result.Status == WordPuzzleMoveResultStatus::CellsRevealed) {
        Fly(game, grid, result, campaign->Reward, balance);
        // Saved after Fly, when the beetles have been charged and the rewards are on their cells.
        SaveGame(game);
    } else if (result.Status == WordPuzzleMoveResultStatus::None ||
               result.Status == WordPuzzleMoveResultStatus::InvalidInput) {
        engine::logInfo("OnGameStarted. There is no room for beetles. Exiting.");
    } else {
        engine::logWarning("OnGameStarted. Result (" + engine::enumName(result.Status) +
                           ") is not revealed cells. Exiting.");
    }
}

void WordPuzzleGameBeetlePlugin::Fly(WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                                     const WordPuzzleMoveResult& result, const SkuBundle& reward,
                                     int balance) {
    std::vector<BeetleTargetWordData> targets;
    for (const WordPuzzleCell* landing : result.CellsRevealed) {
        // Charged per revealed cell, not per beetle asked for: if three were played and two cells
        // came up, two are paid. The balance handed to the animation is still the one from before
        // the charge.
        CurrentLevel()->ChargePlayerUnsafe(SkuId::Beetle);
        // The beetle shows the letter when it lands.
        grid.GetWordBoardCell(*landing).MarkState(Crossloom::WordBoardCell::State::HintLetterTarget);
        BeetleTargetWordData& target = targets.emplace_back();
        for (WordPuzzleCell* cell : GetBeetleWord(*landing).Cells()) {
            // An occupied cell is left out of the animation's targets as well, and its item is not
            // overwritten. This also covers a second beetle in the same word, which meets the
            // rewards of the first.
            if (HasItem(*cell)) {
                engine::logWarning(PlaceOf(*cell) + " contains an item. Skipping.");
                continue;
            }
            Crossloom::WordBoardCell& view = grid.GetWordBoardCell(*cell);
            target.Cells.push_back(&view);
            // Letters already revealed are targets but get no reward. In a word of five with two
            // revealed and no items, all five are targets and three get one.
            if (cell->IsRevealed()) continue;
            PutReward(*cell, reward);
            view.RewardItem().SetCollectableSkuItem(reward.FirstOrDefault());
            // The item is set but stays hidden for now; in a restored game OnBoardSetup sets it
            // without hiding it.
            view.RewardItem().HideRewardItem();
        }
    }
    // Copied into a plain bool because the callback may run after the move result is gone.
    const bool isCompleted = result.GameStatus == WordPuzzleGameStatus::Completed;
    Beetles()->PlayBeetleAnimation(std::move(targets), balance, [isCompleted, played = &game] {
        auto* level = CurrentLevel();
        // The level is looked up again, since another game may have begun by the time the
        // animation ends. The old game's pointer is only compared, never followed.
        if (!isCompleted || !level || level->Game().get() != played) return;
        constexpr float untilTheEnd = 3;
        engine::glide::call(*level, untilTheEnd, [level, played] {
            // Checked once more, because the game can also change during the three seconds of
            // waiting.
            if (level->Game().get() == played) level->CompleteLevel();
        });
    });
}

void WordPuzzleGameBeetlePlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                                              Crossloom::WordBoardGrid&) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    const auto* item = place ? place->GetComponent<BeetleRewardComponent>() : nullptr;
    // Cells without a beetle reward, or already collected, end here, so a reward is paid only
    // once.
    if (!item) return;
    // Copied, because removing the component takes the original away from the cell.
    const SkuBundle reward = item->Reward;
    place->RemoveComponent<HasItemComponent>();
    place->RemoveComponent<BeetleRewardComponent>();
    auto* feature = AM::Find<IWordGameFeature>();
    AM::Get<Player>().UserInventory().Add(
        reward, {"InGameReward", "Beetle", feature ? feature->CreateLevelFunnel() : nullptr});
    // Must follow both the removal and the payment. A game saved with the reward still on its cell
    // would offer it again after a restore.
    SaveGame(game);
    cell.RewardItem().CollectSkuItem({}, false);
}

}  // namespace Kestrova::Tillwick
