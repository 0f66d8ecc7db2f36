/*
 * Hides the running quest's required item in a cell of a word puzzle and follows it until it is
 * found or lost. The cells' components hold the state: the item waits as a collectable, a move
 * that reveals its cell turns it into a pending animation, and the board's collect step turns that
 * into _collectedId. The game comes first, since the board setup only draws what the cells already
 * hold. Shuffles move a waiting item to another cell or take it away, and GetState saves whichever
 * stage was reached.
 */
#include "seasonal/quest/seasonal_quest_plugin.h"

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "level/cell_items.h"
#include "level/plugins/save_plugin.h"
#include "level/word_board.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGame;

// Two forms are saved: a waiting item has ip and sc, a found one has ic and no position.
ENGINE_DESCRIBE(WordPuzzleSeasonalQuestPlugin::State) {
    FIELD(ip);
    FIELD(id);
    FIELD(ic);
    FIELD(sc);
}

namespace {

struct SeasonalQuestCollectableComponent {
    CollectableItem Item;
    int ShufflesCount = 0;
};
// The letter was found, and the board has still to show it.
struct SeasonalQuestRunAnimationComponent {
    int Id = 0;
};

// Both components mark an item's cell. HasItemComponent outlives the reveal and goes only when the
// item is collected or leaves the cell.
void PutQuestItem(WordPuzzleCell& cell, const CollectableItem& item, int shuffles) {
    cell.AddComponent(std::make_shared<SeasonalQuestCollectableComponent>(item, shuffles));
    cell.AddComponent(std::make_shared<HasItemComponent>());
}

template <class Mark>
WordPuzzleCell* CellWith(const WordPuzzleGame& game) {
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<Mark>()) return cell.get();
    }
    return nullptr;
}

WordPuzzleCell* QuestCell(const WordPuzzleGame& game) {
    return CellWith<SeasonalQuestCollectableComponent>(game);
}

WordPuzzleCell* FreeCell(WordPuzzleGame& game) {
    return game.Grid().TryGetRandomCell(IsFreeCell);
}

}  // namespace

// Gives nothing when the level holds no item, waiting or found.
std::optional<WordPuzzleSeasonalQuestPlugin::State> WordPuzzleSeasonalQuestPlugin::GetState(
    const WordPuzzleGame& game) const {
    State state;
    // Between the reveal and the collect step the cell has no collectable component any more, so a
    // save made then must look for the animation mark or the find would be lost.
    const WordPuzzleCell* found = CellWith<SeasonalQuestRunAnimationComponent>(game);
    if (_collectedId || found) {
        state.id =
            _collectedId ? *_collectedId : found->GetComponent<SeasonalQuestRunAnimationComponent>()->Id;
        state.ic = true;
        return state;
    }
    const WordPuzzleCell* cell = QuestCell(game);
    if (!cell) return std::nullopt;
    const auto& item = *cell->GetComponent<SeasonalQuestCollectableComponent>();
    state.ip.emplace().x = cell->X();
    state.ip->y = cell->Y();
    state.id = item.Item.id;
    state.sc = item.ShufflesCount;
    return state;
}

void WordPuzzleSeasonalQuestPlugin::OnGameCreated(WordPuzzleGame& game) {
    _feature.SetLevelItems({});
    const CollectableItem* item = _feature.TryGetRequiredItem();
    if (_restored) {
        if (!item) {
            Logging::Warning(_feature.Logger(), "Player lost their progress.");
            return;
        }
        // A mismatch only gets logged: the item required now takes the saved one's place, with its
        // cell and shuffle count or its collected mark.
        if (_restored->id != item->id) {
            Logging::Warning(_feature.Logger(), "Saved item id " + std::to_string(_restored->id) + " != " +
                                                    std::to_string(item->id) + ". Replacing with a new one.");
        }
        if (_restored->ic) {
            _collectedId = item->id;
            _feature.SetLevelItems({item->id});
        } else if (_restored->ip) {
            if (WordPuzzleCell* cell = game.Grid().GetCellAt(_restored->ip->x, _restored->ip->y))
                PutQuestItem(*cell, *item, _restored->sc);
        }
        return;
    }
    // A level that is taken up again keeps what it had.
    if (IsGameRestored(game)) return;
    // The item is tested first, so Quest() is read only when one is required. With a weight of 30
    // a draw of 30 still places the item, and 31 leaves the level without.
    if (!item ||
        _feature.Quest()->RequiredItem.weight < static_cast<float>(engine::Random::common().range(0, 101)))
        return;
    if (WordPuzzleCell* cell = FreeCell(game)) {
        PutQuestItem(*cell, *item, 0);
    } else {
        Logging::Warning(_feature.Logger(), "No room for a seasonal quest collectable.");
    }
}

void WordPuzzleSeasonalQuestPlugin::OnBoardSetup(WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {
    if (const WordPuzzleCell* cell = QuestCell(game)) {
        const auto& item = *cell->GetComponent<SeasonalQuestCollectableComponent>();
        grid.GetWordBoardCell(*cell).SetCollectableItem(&item.Item, false);
    }
}

void WordPuzzleSeasonalQuestPlugin::OnMove(WordPuzzleGame&, const WordPuzzle::WordPuzzleMove& move,
                                           WordPuzzle::WordPuzzlePlayer&) {
    if (move.Result().Status != WordPuzzle::WordPuzzleMoveResultStatus::CellsRevealed) return;
    for (WordPuzzleCell* cell : move.Result().CellsRevealed) {
        const auto* item = cell->GetComponent<SeasonalQuestCollectableComponent>();
        if (!item) continue;
        // The id is copied before the removal because item points into the component that goes.
        // From here on a shuffle no longer finds the cell.
        cell->AddComponent(std::make_shared<SeasonalQuestRunAnimationComponent>(item->Item.id));
        cell->RemoveComponent<SeasonalQuestCollectableComponent>();
    }
}

void WordPuzzleSeasonalQuestPlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                                                 Crossloom::WordBoardGrid&) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    const auto* found = place ? place->GetComponent<SeasonalQuestRunAnimationComponent>() : nullptr;
    if (!found) return;
    _collectedId = found->Id;
    place->RemoveComponent<SeasonalQuestRunAnimationComponent>();
    place->RemoveComponent<HasItemComponent>();
    cell.CollectItem();
}

void WordPuzzleSeasonalQuestPlugin::OnShuffleItems(WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {
    WordPuzzleCell* cell = QuestCell(game);
    if (!cell || !_feature.TryGetRequiredItem()) return;
    // A copy, since leave() removes the component and the item is needed afterwards.
    const auto item = *cell->GetComponent<SeasonalQuestCollectableComponent>();
    const int words = static_cast<int>(game.Words().All().size());
    const auto leave = [&] {
        cell->RemoveComponent<SeasonalQuestCollectableComponent>();
        cell->RemoveComponent<HasItemComponent>();
    };
    // With a limit of 2, counts 0 and 1 let the item move and the third shuffle removes it.
    // Without a limit value the first shuffle does.
    if (item.ShufflesCount >= _feature.Items().GetMaxJumps(0, words).value_or(0)) {
        // It is gone for good: nothing may count it as found later.
        leave();
        grid.GetWordBoardCell(*cell).SetCollectableItem(nullptr, true);
        return;
    }
    // The target is sought before the old cell is cleared, so on a full board the item stays and
    // its count doesn't grow.
    WordPuzzleCell* target = FreeCell(game);
    if (!target) return;
    leave();
    grid.GetWordBoardCell(*cell).SetCollectableItem(nullptr, false);
    PutQuestItem(*target, item.Item, item.ShufflesCount + 1);
    grid.GetWordBoardCell(*target).SetCollectableItem(&item.Item, false);
}

}  // namespace Kestrova::Tillwick
