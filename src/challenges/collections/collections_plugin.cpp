#include "challenges/collections/collections_plugin.h"

#include "app/api/am.h"
#include "engine/base/type_builder.h"
#include "level/cell_items.h"
#include "level/word_board.h"
#include "player/api/player_interfaces.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

using Crossloom::WordBoardGrid;
using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGame;

ENGINE_DESCRIBE(WordPuzzleCollectionsPlugin::State) {
    FIELD(cells);
    FIELD(found);
}

namespace {

// On a cell: an item lies there, or it has been found and the board is still to show it.
struct CollectionItemComponent {};
struct CollectionItemFoundComponent {};

void PutCollectionItem(WordPuzzleCell& cell) {
    cell.AddComponent(std::make_shared<CollectionItemComponent>());
    if (!HasItem(cell)) cell.AddComponent(std::make_shared<HasItemComponent>());
}

}  // namespace

WordPuzzleCollectionsPlugin::State WordPuzzleCollectionsPlugin::GetState(const WordPuzzleGame& game) const {
    State state;
    state.found = _found;
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<CollectionItemComponent>()) state.cells.push_back({cell->X(), cell->Y()});
    }
    return state;
}

void WordPuzzleCollectionsPlugin::OnGameCreated(WordPuzzleGame& game) {
    if (!_restored) return;
    _found = _restored->found;
    for (const auto& place : _restored->cells) {
        if (WordPuzzleCell* cell = game.Grid().GetCellAt(place.x, place.y)) PutCollectionItem(*cell);
    }
}

void WordPuzzleCollectionsPlugin::OnBoardSetup(WordPuzzleGame& game, WordBoardGrid& grid) {
    auto* campaign = _restored ? nullptr : _feature.TryGetActiveCampaign();
    const int items = campaign ? campaign->ItemsInLevel(GetConfigId(game)) : 0;
    if (items > 0) {
        for (WordPuzzleCell* cell : GetEmptyWordCellsInDifferentWords(game, items)) {
            PutCollectionItem(*cell);
        }
    }
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<CollectionItemComponent>())
            grid.GetWordBoardCell(*cell).RewardItem().SetCollectableSkuItem({SkuId::CollectionMilestoneItem, 1});
    }
}

void WordPuzzleCollectionsPlugin::OnMove(WordPuzzleGame&, const WordPuzzle::WordPuzzleMove& move,
                                         WordPuzzle::WordPuzzlePlayer&) {
    for (WordPuzzleCell* cell : move.Result().CellsRevealed) {
        if (!cell->ContainsComponent<CollectionItemComponent>()) continue;
        cell->RemoveComponent<CollectionItemComponent>();
        cell->AddComponent(std::make_shared<CollectionItemFoundComponent>());
        ++_found;
    }
}

void WordPuzzleCollectionsPlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell, WordBoardGrid&) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    if (!place || !place->ContainsComponent<CollectionItemFoundComponent>()) return;
    cell.RewardItem().CollectSkuItemWithSavedReward();
    place->RemoveComponent<CollectionItemFoundComponent>();
    place->RemoveComponent<HasItemComponent>();
}

void WordPuzzleCollectionsPlugin::OnLevelComplete(WordPuzzleGame&, WordBoardGrid&, const Tracking::FunnelPtr& funnel) {
    if (auto* campaign = _feature.TryGetActiveCampaign()) campaign->AddItems(std::exchange(_found, 0), funnel);
}

}  // namespace Kestrova::Tillwick
