/*
 * Hides the feature's gift on a cell of a word puzzle, moves it about and reports its catch. The
 * state lives as components on the cells: OnGameCreated or OnGameStarted puts the bubble there,
 * and OnMove changes the model at once. Marker components hold back what the board has to show
 * until OnShuffleItems or OnCanCollect uses them up. So the feature knows of a catch from OnMove
 * on, before the bubble flies to the level button in OnCanCollect.
 */
#include "gifts/bubble/bubble_gift_plugin.h"

#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "features/api/current_level.h"
#include "gifts/bubble/bubble_gift_screens.h"
#include "host/api/event.h"
#include "level/cell_items.h"
#include "level/word_board.h"
#include "level/word_game.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

using Crossloom::WordBoardGrid;
using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGame;
using WordPuzzle::WordPuzzleMoveResultStatus;

ENGINE_DESCRIBE(WordPuzzleBubbleGiftPlugin::State) {
    FIELD(ip);
}

namespace {

// On the cell with the bubble, beside the mark that something lies there.
struct BubbleGiftComponent {
    // A copy, so the jump flag and the timer stay as they were when the bubble was placed.
    BubbleGiftItem Item;
};
// What the board has still to show.
struct BubbleGiftCanCollectComponent {};
struct BubbleGiftHideOnShuffleComponent {};
struct BubbleGiftShowOnShuffleComponent {};

template <class T>
void Mark(WordPuzzleCell& cell) {
    if (!cell.ContainsComponent<T>()) cell.AddComponent(std::make_shared<T>());
}

// HasItemComponent goes on with the bubble but comes off later, in OnShuffleItems or OnCanCollect,
// when the board takes the view away.
void PutBubble(WordPuzzleCell& cell, const BubbleGiftItem& gift) {
    Mark<HasItemComponent>(cell);
    cell.AddComponent(std::make_shared<BubbleGiftComponent>(BubbleGiftComponent{gift}));
}

WordPuzzleCell* BubbleCell(const WordPuzzleGame& game) {
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->ContainsComponent<BubbleGiftComponent>()) return cell.get();
    }
    return nullptr;
}

WordPuzzleCell* RoomForBubble(const WordPuzzleGame& game) {
    return game.Grid().TryGetRandomCell(IsFreeCell);
}

Presentation::BubbleGiftButtonController* LevelButton() {
    const auto* level = CurrentLevel();
    return level ? level->Find<Presentation::BubbleGiftButtonController>() : nullptr;
}

}  // namespace

std::optional<WordPuzzleBubbleGiftPlugin::State> WordPuzzleBubbleGiftPlugin::GetState(
    const WordPuzzleGame& game) const {
    const WordPuzzleCell* cell = BubbleCell(game);
    // Once caught, the bubble is off its cell and no place is saved here; the catch itself lives
    // in the feature's state.
    if (!cell) return std::nullopt;
    State state;
    state.ip.emplace().x = cell->X();
    state.ip->y = cell->Y();
    return state;
}

void WordPuzzleBubbleGiftPlugin::OnGameCreated(WordPuzzleGame& game) {
    if (!_restored || !_restored->ip) return;
    const BubbleGiftItem* gift = _feature.TryGetGiftForLevel();
    // The place is used again only if the feature still allows a gift and the letter is still
    // hidden. The gift isn't saved with it, so it is taken afresh from the feature.
    WordPuzzleCell* cell = gift ? game.Grid().GetCellAt(_restored->ip->x, _restored->ip->y) : nullptr;
    if (cell && cell->IsUnrevealed()) PutBubble(*cell, *gift);
}

void WordPuzzleBubbleGiftPlugin::OnGameStarted(WordPuzzleGame& game) {
    const BubbleGiftItem* gift = _feature.TryGetGiftForLevel();
    if (WordPuzzleCell* cell = gift ? RoomForBubble(game) : nullptr) PutBubble(*cell, *gift);
}

void WordPuzzleBubbleGiftPlugin::OnBoardSetup(WordPuzzleGame& game, WordBoardGrid& grid) {
    if (const WordPuzzleCell* cell = BubbleCell(game))
        grid.GetWordBoardCell(*cell).BubbleGiftItem().EnableView();
    if (auto* button = LevelButton()) button->ShowIfCaught();
}

void WordPuzzleBubbleGiftPlugin::OnMove(WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                                        WordPuzzle::WordPuzzlePlayer&) {
    const WordPuzzle::WordPuzzleMoveResult& result = move.Result();
    for (WordPuzzleCell* cell : result.CellsRevealed) {
        const auto* bubble = cell->GetComponent<BubbleGiftComponent>();
        if (!bubble) continue;
        // Copied first, because the pointer leads into the component that the next line removes.
        const BubbleGiftItem gift = bubble->Item;
        cell->RemoveComponent<BubbleGiftComponent>();
        Mark<BubbleGiftCanCollectComponent>(*cell);
        _feature.SetButterflyCollected();
        SendCollectEvent(move, gift);
    }
    // Words that reveal cells, count as extra or are wrong all scare the bubble off; other results
    // and other kinds of input don't. A move that has just caught it finds no bubble left to move.
    const bool isWord = move.Input().InputType == WordPuzzle::WordPuzzleInputType::Word &&
                        (result.Status == WordPuzzleMoveResultStatus::CellsRevealed ||
                         result.Status == WordPuzzleMoveResultStatus::ExtraWordFound ||
                         result.Status == WordPuzzleMoveResultStatus::WrongWord);
    WordPuzzleCell* from = isWord ? BubbleCell(game) : nullptr;
    if (!from || !from->GetComponent<BubbleGiftComponent>()->Item.UseJump) return;
    WordPuzzleCell* to = RoomForBubble(game);
    // With no free cell the bubble stays where it is, and the next word tries again.
    if (!to) return;
    PutBubble(*to, from->GetComponent<BubbleGiftComponent>()->Item);
    from->RemoveComponent<BubbleGiftComponent>();
    // One that runs on before the board has shown it was never seen here.
    from->RemoveComponent<BubbleGiftShowOnShuffleComponent>();
    // Two words before a shuffle, from A to B to C: A and B are marked to hide, and only C to
    // show.
    Mark<BubbleGiftHideOnShuffleComponent>(*from);
    Mark<BubbleGiftShowOnShuffleComponent>(*to);
}

void WordPuzzleBubbleGiftPlugin::SendCollectEvent(const WordPuzzle::WordPuzzleMove& move,
                                                  const BubbleGiftItem& gift) const {
    const bool isBooster =
        dynamic_cast<const WordPuzzle::WordPuzzleBoosterTrigger*>(move.Input().Trigger.get()) != nullptr;
    Event("bubble_gift_started")
        .AddParameter("timer", gift.GiftDuration)
        .AddParameter("did_use_booster", isBooster)
        .Send();
}

void WordPuzzleBubbleGiftPlugin::OnShuffleItems(WordPuzzleGame& game, WordBoardGrid& grid) {
    for (const auto& cell : game.Grid().Cells()) {
        if (cell->RemoveComponent<BubbleGiftHideOnShuffleComponent>()) {
            cell->RemoveComponent<HasItemComponent>();
            grid.GetWordBoardCell(*cell).BubbleGiftItem().DisableView();
        }
        if (cell->RemoveComponent<BubbleGiftShowOnShuffleComponent>())
            grid.GetWordBoardCell(*cell).BubbleGiftItem().EnableView();
    }
}

void WordPuzzleBubbleGiftPlugin::OnCanCollect(WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                                              WordBoardGrid&) {
    WordPuzzleCell* place = game.Grid().GetCellAt(cell.Col, cell.Row);
    // Removing the mark also answers whether there was one, so a repeated call does nothing.
    if (!place || !place->RemoveComponent<BubbleGiftCanCollectComponent>()) return;
    place->RemoveComponent<HasItemComponent>();
    engine::Node* bubble = cell.BubbleGiftItem().TransformView();
    // The flight starts from the bubble's position, so the view is disabled only afterwards. There
    // is no lesson when the game is already completed.
    if (auto* button = LevelButton(); button && bubble) button->Catch(*bubble, !game.IsCompleted());
    cell.BubbleGiftItem().DisableView();
}

}  // namespace Kestrova::Tillwick
