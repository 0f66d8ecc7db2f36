/*
 * Carries the items of a collection event through one level. Cells are marked when a fresh level
 * starts, or from the save when it is resumed, and the board draws an item on each marked cell. A
 * move that reveals such a cell counts the item at once and swaps its mark; the board later
 * collects the picture and drops the second mark. The count goes to the campaign when the level is
 * complete, so until then it lives here and in the saved state.
 */
#include "challenges/collections/collections_plugin.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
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
    FIELD(cc);
    FIELD(cs);
    FIELD(iu);
}

namespace {

// On a cell: an item lies there, or it has been found and the board is still to show it.
struct CollectionItemComponent {};
// Replaces the first mark rather than joining it, so an item is either in the count or lying on a
// cell, and is never counted as both.
struct CollectionItemFoundComponent {};

void PutCollectionItem(WordPuzzleCell& cell) {
    cell.AddComponent(std::make_shared<CollectionItemComponent>());
    // HasItemComponent may already be on the cell, and a second one is not added.
    if (!HasItem(cell)) cell.AddComponent(std::make_shared<HasItemComponent>());
}

}  // namespace

// The total stays the same while the player finds items: with three laid and one found it is 1 + 2
// = 3.
int WordPuzzleCollectionsPlugin::ItemsOf(const WordPuzzleGame& game) const {
    return _found + static_cast<int>(std::ranges::count_if(game.Grid().Cells(), [](const auto& cell) {
               return cell->template ContainsComponent<CollectionItemComponent>();
           }));
}

std::optional<WordPuzzleCollectionsPlugin::State> WordPuzzleCollectionsPlugin::GetState(
    const WordPuzzleGame& game) const {
    State state;
    state.cc = _found;
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<CollectionItemComponent>()) state.cs.push_back({cell->X(), cell->Y()});
    }
    // No state is written for a level without items, so such a level restores as if the plugin had
    // never taken part.
    if (state.cc == 0 && state.cs.empty()) return std::nullopt;
    if (const auto* campaign = _feature.ActiveCampaign()) state.iu = campaign->IconUrl();
    return state;
}

void WordPuzzleCollectionsPlugin::OnGameCreated(WordPuzzleGame& game) {
    if (!_restored) return;
    const auto* campaign = _feature.TryGetActiveCampaign();
    if (!campaign) {
        if (_restored->cc > 0)
            Logging::Warning(_feature.Logger(), "The collections save is lost as campaign is not active.");
        return;
    }
    if (_restored->iu != campaign->IconUrl())
        Logging::Info(_feature.Logger(), "The collection is different. Migrate the current one.");
    _found = _restored->cc;
    for (const auto& place : _restored->cs) {
        // A saved place that the grid no longer has is skipped, and its item is gone.
        if (WordPuzzleCell* cell = game.Grid().GetCellAt(place.x, place.y)) PutCollectionItem(*cell);
    }
}

void WordPuzzleCollectionsPlugin::OnGameStarted(WordPuzzleGame& game) {
    auto* campaign = _feature.TryGetActiveCampaign();
    const int items = campaign ? campaign->ItemsInLevel(GetConfigId(game)) : 0;
    if (items < 1) return;
    // The loop runs over the cells it is given, so if fewer than asked for come back, fewer items
    // are laid.
    for (WordPuzzleCell* cell : GetEmptyWordCellsInDifferentWords(game, items)) PutCollectionItem(*cell);
}

void WordPuzzleCollectionsPlugin::OnBoardSetup(WordPuzzleGame& game, WordBoardGrid& grid) {
    const auto* campaign = _feature.ActiveCampaign();
    const std::string icon = campaign ? campaign->IconUrl() : "";
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<CollectionItemComponent>())
            grid.GetWordBoardCell(*cell).RewardItem().SetCollectableSkuItem(
                {SkuId::CollectionMilestoneItem, 1}, icon);
    }
}

void WordPuzzleCollectionsPlugin::OnMove(WordPuzzleGame&, const WordPuzzle::WordPuzzleMove& move,
                                         WordPuzzle::WordPuzzlePlayer&) {
    for (WordPuzzleCell* cell : move.Result().CellsRevealed) {
        if (!cell->ContainsComponent<CollectionItemComponent>()) continue;
        cell->RemoveComponent<CollectionItemComponent>();
        cell->AddComponent(std::make_shared<CollectionItemFoundComponent>());
        // Counted on the move and not when the picture flies, so a save made in between already
        // holds the item.
        ++_found;
    }
}

void WordPuzzleCollectionsPlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                                               WordBoardGrid&) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    // The second mark goes below, so another call for the same cell ends here and sends no second
    // message.
    if (!place || !place->ContainsComponent<CollectionItemFoundComponent>()) return;
    cell.RewardItem().CollectSkuItemWithSavedReward();
    Messaging::Messenger::Send(CollectionItemFoundMessage());
    place->RemoveComponent<CollectionItemFoundComponent>();
    place->RemoveComponent<HasItemComponent>();
}

void WordPuzzleCollectionsPlugin::OnLevelComplete(WordPuzzleGame&, WordBoardGrid&,
                                                  const Tracking::FunnelPtr&) {
    // They also count when the event has ended meanwhile, or the connection is gone.
    if (auto* campaign = _feature.ActiveCampaign())
        campaign->AddItems(std::exchange(_found, 0), _feature.CreateFunnel("WordPuzzleCollectionsPlugin",
                                                                           "ingame_reward_item_collected"));
}

}  // namespace Kestrova::Tillwick
