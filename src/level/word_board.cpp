/*
 * Builds the cells of a crossword from a word game and animates their changes of state. Initialize
 * makes two object pools, SetWordGame gives the game, and Setup then queues LayOut, which sizes
 * the grid, puts an empty placement at each square and a WordBoardCell on the squares that words
 * use. Changes of state go through SetWordBoardState, where the cell changes itself first and the
 * tweens follow. Cells report collectable items through OnCanCollect to the game's plug-ins.
 * Lookups by cell, and the word effects built on them, need a finished layout.
 */
#include "level/word_board.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/puzzle_queries.h"
#include "ui/popups/ui_animation.h"

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::ForEachTillwickPlugin;
using Kestrova::Tillwick::ITileFeature;
using Kestrova::Tillwick::KillAndClear;
using Kestrova::Tillwick::TillwickPuzzlePlugin;
namespace glide = engine::glide;

namespace {

void FadeIn(engine::Tintable& graphic, float delay, float duration) {
    graphic.setAlpha(0);
    glide::fade(graphic, 1, duration).delay(delay);
}

void FadeOut(engine::Tintable& graphic, float delay, float duration) {
    graphic.setAlpha(1);
    glide::fade(graphic, 0, duration).delay(delay);
}

}  // namespace

ENGINE_DESCRIBE(WordBoardGrid) {
    FIELD(animateInCells);
    FIELD(animationDuration);
    FIELD(animationCurve);
    FIELD(glowMat);
    FIELD(_fadeInLetterTextDelay);
    FIELD(_fadeInLetterBackground);
    FIELD(_scaleInLetterText);
    FIELD(maxCellSize);
    FIELD(wordBoardCellPrefab);
    FIELD(_grid);
    FIELD(_tileMaterial);
}

void WordBoardGrid::created() {
    // Cells get this copy, so whatever is set on it leaves the shared _tileMaterial asset as it
    // was. Without that asset they are handed null.
    if (_tileMaterial) _materialInstance = _tileMaterial->copy(" (INSTANCE)");
}

void WordBoardGrid::destroyed() {
    KillAndClear(_tweenDelay);
}

void WordBoardGrid::Initialize() {
    engine::Node& placement = engine::Node::create("cell_template", &node());
    placement.setActive(false);
    if (!placement.rectangle()) placement.add<engine::RectTransform>();
    engine::Node& container = ObjectPool::CreatePoolContainer(node());
    constexpr int madeInAdvance = 9;
    // LayOut takes objects from both pools without a check, so Initialize must have run before
    // Setup.
    cellPlacementPool = std::make_unique<ObjectPool>(placement, madeInAdvance, container);
    wordBoardCellPool = std::make_unique<ObjectPool>(*wordBoardCellPrefab, madeInAdvance, container);
}

void WordBoardGrid::Setup() {
    if (!_wordGame) return;
    // Drops the old board before the wait, so that TryGetCellAt finds nothing and IsReadyToUse is
    // false until LayOut has run.
    Clear();
    // An earlier level's layout that is still to come would build its cells into this one.
    KillAndClear(_tweenDelay);
    _tweenDelay = glide::call(0.5f, [self = engine::Ref(this)] {
        if (self) self->LayOut();
    });
    BoardSetupStarted.raise();
}

void WordBoardGrid::Clear() {
    const auto empty = [](const std::unique_ptr<ObjectPool>& pool, const char* name) {
        pool ? pool->ReturnAllObjectsToPool() : engine::logError(std::string(name) + " = null");
    };
    empty(cellPlacementPool, "cellPlacementPool");
    empty(wordBoardCellPool, "wordBoardCellPool");
    cellPlacements.clear();
    wordBoardCells.clear();
    _isReadyToUse = false;
}

void WordBoardGrid::LayOut() {
    // The layout is brought up to date between the steps because each builds on sizes from the one
    // before: SetGridGeometry reads the grid's area, and CreateCells hangs its cells in placements
    // that must have their size.
    engine::layout::updateAll();
    SetGridGeometry();
    engine::layout::updateAll();
    CreatePlacements();
    engine::layout::updateAll();
    CreateCells();
    engine::layout::updateAll();
    for (const Cell* cell : _wordGame->Grid().GetRevealedCells()) {
        SetWordBoardState(GetWordBoardCell(*cell), State::Found, false, 0);
    }
    engine::layout::updateAll();
    // Set before the event, so that listeners to BoardSetupFinished already find the board ready.
    _isReadyToUse = true;
    BoardSetupFinished.raise();
}

// A phone was turned, or a window resized.
void WordBoardGrid::rectangleChanged() {
    if (!_isReadyToUse) return;
    SetGridGeometry();
    // The squares have their new size when this frame is laid out.
    glide::call(*this, 0, [this] {
        // Clear may have run since this call was queued, and GetWordBoardCells would then throw
        // for the missing views.
        if (!_isReadyToUse) return;
        for (WordBoardCell* cell : GetWordBoardCells()) cell->ScaleAnimations(maxCellSize);
    });
}

void WordBoardGrid::SetGridGeometry() {
    const int columns = _wordGame->Grid().Cx(), rows = _wordGame->Grid().Cy();
    const engine::Vec2 area = _grid->node().rectangle()->rect().size();
    const auto* tiles = AM::Find<ITileFeature>();
    const float spacing = tiles ? tiles->SelectedTile().GridSpacing() : 0;
    // A square takes the smallest of three limits. An area of 900 by 1000 with 5 columns, 4 rows
    // and maxCellSize 200 gives min(200, 250, 180) = 180. The left inset is then (900 - 900) / 2 =
    // 0 and the top one (1000 - 720) / 2 = 140.
    const float side = std::max(0.0f, std::min({maxCellSize, area.y / static_cast<float>(rows),
                                                area.x / static_cast<float>(columns)}));
    const auto inset = [side](float length, int count) {
        return std::max(0,
                        (static_cast<int>(length) - static_cast<int>(side * static_cast<float>(count))) / 2);
    };
    _grid->setSpacing({spacing, spacing});
    _grid->setCellSize({side, side});
    _grid->setColumns(columns);
    engine::Padding padding = _grid->padding();
    padding.left = inset(area.x, columns);
    padding.top = inset(area.y, rows);
    _grid->setPadding(padding);
}

void WordBoardGrid::CreatePlacements() {
    for (int y = 0; y < _wordGame->Grid().Cy(); ++y) {
        auto& row = cellPlacements.emplace_back();
        for (int x = 0; x < _wordGame->Grid().Cx(); ++x) {
            engine::Node& placement = cellPlacementPool->GetObject(&_grid->node());
            // Sibling order has to follow this loop, and a node from the pool may carry an old
            // place. With 5 columns, cell_2_3 is number 2 * 5 + 3 = 13, counted from 0.
            placement.setAsLastSibling();
            placement.setName("cell_" + std::to_string(y) + "_" + std::to_string(x));
            row.emplace_back(&placement);
        }
    }
}

void WordBoardGrid::CreateCells() {
    wordBoardCells.assign(cellPlacements.size(), {});
    for (auto& row : wordBoardCells) row.resize(static_cast<std::size_t>(_wordGame->Grid().Cx()));
    for (const auto& word : _wordGame->Words().All()) {
        for (const Cell* cell : word->Cells()) {
            auto& place =
                wordBoardCells[static_cast<std::size_t>(cell->Y())][static_cast<std::size_t>(cell->X())];
            // The letter where two words cross is among the cells of both, but gets a single view.
            if (place) continue;
            place = &CreateCell(*cell);
            place->SetText(cell->LetterStr());
            place->ScaleAnimations(maxCellSize);
        }
    }
}

WordBoardCell& WordBoardGrid::CreateCell(const Cell& cell) {
    const auto row = static_cast<std::size_t>(cell.Y()), column = static_cast<std::size_t>(cell.X());
    auto& view = wordBoardCellPool->GetObject<WordBoardCell>(cellPlacements[row][column].get());
    // Clears the click handler and disables the item views of an earlier use, so it must come
    // before the handlers below are set.
    view.OnGotFromPull();
    view.HasCoin = view.HasShovel = false;
    view.Row = cell.Y();
    view.Col = cell.X();
    view.OnGridCellClicked = OnWordBoardCellClicked;
    view.OnCanCollectItemEvent = [this](WordBoardCell& shown) { OnCanCollect(shown); };
    view.SetTile(Kestrova::Tillwick::Presentation::TileImageController::SelectedStyle, _materialInstance);
    // A view that was used before may have been left in any state.
    view.SetState(State::Blank, true, 0);
    view.HighlightCell(false, false, 0);
    // Tweens from the view's earlier use could go on changing these two parts after the reset, so
    // they are removed.
    for (engine::Component* part : {static_cast<engine::Component*>(view.LetterText()),
                                    static_cast<engine::Component*>(view.LetterBackground())}) {
        if (part) UIAnimation::DestroyAllAnimations(part->node());
    }
    return view;
}

WordBoardCell* WordBoardGrid::TryGetCellAt(int x, int y) const {
    // The arguments are column, then row, while the storage is row, then column. Coordinates
    // outside the board give null, as does any call between Clear and CreateCells.
    if (y < 0 || y >= static_cast<int>(wordBoardCells.size())) return nullptr;
    const auto& row = wordBoardCells[static_cast<std::size_t>(y)];
    return x < 0 || x >= static_cast<int>(row.size()) ? nullptr : row[static_cast<std::size_t>(x)].get();
}

WordBoardCell& WordBoardGrid::GetWordBoardCell(const Cell& cell) const {
    if (WordBoardCell* view = TryGetCellAt(cell.X(), cell.Y())) return *view;
    throw engine::Error::invalidOperation("Unable to get board cell at " + std::to_string(cell.X()) + " " +
                                          std::to_string(cell.Y()));
}

std::vector<WordBoardCell*> WordBoardGrid::GetWordBoardCells() const {
    std::vector<WordBoardCell*> views;
    // Goes by the game's grid, not by the views, so an occupied cell that has no view makes
    // GetWordBoardCell throw. Call it on a built board only.
    for (const auto& cell : _wordGame->Grid().Cells()) {
        if (!cell->IsEmpty()) views.push_back(&GetWordBoardCell(*cell));
    }
    return views;
}

void WordBoardGrid::OnCanCollect(WordBoardCell& cell) {
    if (!_wordGame) return;
    ForEachTillwickPlugin(
        *_wordGame, [&](TillwickPuzzlePlugin& plugin) { plugin.OnCanCollect(*_wordGame, cell, *this); });
}

void WordBoardGrid::ShuffleCollectableItems() {
    const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>();
    // A running daily chase keeps the items where they are, and a board without items has nothing
    // to move. A missing manager counts as no chase.
    if ((manager && manager->IsDailyChaseActive()) || !Kestrova::Tillwick::HasAnyCellWithItem(*_wordGame))
        return;
    ForEachTillwickPlugin(*_wordGame,
                          [&](TillwickPuzzlePlugin& plugin) { plugin.OnShuffleItems(*_wordGame, *this); });
}

void WordBoardGrid::ShowLetterForHint(const Cell& cell, float delay, ShowOptions options) {
    WordBoardCell& view = GetWordBoardCell(cell);
    // Raised even for a cell that is already Found, where SetWordBoardState does nothing. For
    // other cells SetState raises it again, so OnCanCollect can run twice for a single hint.
    view.RaiseCanCollectItemEvent();
    State state = State::Hint;
    // When several flags are set the first match wins: isWord, then isTargetLetter, then found.
    // With none of them the cell becomes a Hint.
    if (options.isWord) {
        state = State::HintWordTarget;
    } else if (options.isTargetLetter) {
        state = State::HintLetterTarget;
    } else if (options.found) {
        state = State::Found;
    }
    SetWordBoardState(view, state, options.isAnimated, delay);
}

void WordBoardGrid::SetWordBoardState(WordBoardCell& cell, State state, bool animate, float delay) {
    // Read before SetState overwrites it, as AnimateChange picks its tweens by the old and the new
    // state. The tweens start last because they replace colours that SetState has just set.
    const State before = cell.CurrentState();
    if (before == State::Found) return;
    cell.SetState(state, animate, delay);
    if (animateInCells && animate && cell.LetterText() && cell.LetterBackground()) {
        AnimateChange(cell, before, state, delay);
    }
}

void WordBoardGrid::AnimateChange(WordBoardCell& cell, State from, State to, float delay) {
    engine::Text& text = *cell.LetterText();
    engine::Image& background = *cell.LetterBackground();
    // Grows the letter from a share of the tile's own text scale to the whole: a TextScale of 1.2
    // and a share of 0.85 start it at 1.02. Until the tile feature is ready the scale is 1.
    const auto scaleIn = [&](float after, float from = 0) {
        const auto* tiles = AM::Find<ITileFeature>();
        const float scale = tiles && tiles->IsReady() ? tiles->SelectedTile().TextScale() : 1;
        text.node().setLocalScale(engine::Vec3{1, 1, 1} * (scale * from));
        glide::scale(text.node(), scale, animationDuration).delay(after).ease(engine::Ease::OutBack);
    };
    const auto changeColor = [&] {
        text.setColor(cell.NormalTextColor());
        glide::tint(text, cell.FoundTextColor(), animationDuration).delay(delay);
    };
    // Pairs not listed below, such as Hint to a target state, get no tween and keep the look that
    // SetState gave them.
    if (to == State::Blank) {
        background.node().setActive(true);
        FadeOut(text, delay, animationDuration);
        FadeOut(background, delay, animationDuration);
    } else if (from == State::Blank && to == State::Hint) {
        background.setMaterial(glowMat);
        FadeIn(text, delay, animationDuration);
        FadeIn(background, delay, animationDuration);
        scaleIn(delay);
    } else if (from == State::Blank && to == State::Found) {
        // Takes the place of the letter that flies here, in the moment in which that one is gone.
        constexpr float asItArrives = 0.85f;
        // This branch ignores delay and takes its waits from the three fields. The text's fade
        // lasts 0 seconds, so the letter appears at one stroke when its wait is over.
        FadeIn(text, _fadeInLetterTextDelay, 0);
        FadeIn(background, _fadeInLetterBackground, animationDuration);
        scaleIn(_scaleInLetterText, asItArrives);
    } else if (from == State::Hint && to == State::Found) {
        FadeIn(background, delay, animationDuration);
        changeColor();
    } else if (from == State::Blank && (to == State::HintWordTarget || to == State::HintLetterTarget)) {
        text.node().setActive(true);
        background.node().setActive(true);
        if (to == State::HintWordTarget) scaleIn(delay);
        FadeIn(background, delay, animationDuration);
        changeColor();
    }
}

void WordBoardGrid::ShakeWord(const Word& word) {
    std::vector<engine::Ref<engine::Node>> cells;
    for (const Cell* cell : word.Cells()) cells.emplace_back(&GetWordBoardCell(*cell).node());
    startRoutine(Shake(std::move(cells), word.IsVertical()));
}

engine::Routine WordBoardGrid::Shake(std::vector<engine::Ref<engine::Node>> cells, bool isVertical) {
    constexpr int shakes = 5;
    constexpr float time = 0.05f, distance = 10;
    // A vertical word shakes sideways and a horizontal one up and down, so the cells move across
    // the word.
    const auto axis = isVertical ? UIAnimation::Type::PositionX : UIAnimation::Type::PositionY;
    float direction = 1;
    for (int shake = 0; shake < shakes; ++shake) {
        for (std::size_t i = 0; i < cells.size(); ++i) {
            // Even cells go to 10, -10, 10, -10 and odd ones to the reverse, 0.05 seconds a step;
            // the fifth step brings both to 0.
            const float side = shake == shakes - 1 ? 0.0f : i % 2 == 0 ? direction : -direction;
            if (cells[i]) UIAnimation::To(*cells[i], axis, distance * side, time).Play();
        }
        direction = -direction;
        co_await engine::waitSeconds(time);
    }
}

void WordBoardGrid::HighlightWord(const Word& word) {
    const bool isIsland = Kestrova::Tillwick::IsIsland(word);
    float delay = 0;
    for (const Cell* cell : word.Cells()) {
        // The wait grows by 0.1, so the cells of a four-letter word start to swell at 0, 0.1, 0.2
        // and 0.3 seconds and a wave runs along the word.
        GetWordBoardCell(*cell).HighlightCell(true, isIsland, delay);
        delay += 0.1f;
    }
}

void WordBoardGrid::HighlightAnyNotFoundWord(const Word& word) {
    int index = 0;
    for (const Cell* cell : word.Cells()) GetWordBoardCell(*cell).HighlightAnimatedText(index++);
}

engine::Vec3 WordBoardGrid::GetWordCenter(const Word& word) const {
    if (word.Cells().empty()) return {};
    // The middle between the first and the last cell, so a word with an even number of letters
    // gives a point between two cells.
    return engine::lerp(GetWordBoardCell(*word.Cells().front()).node().position(),
                        GetWordBoardCell(*word.Cells().back()).node().position(), 0.5f);
}

void WordBoardGrid::BoardLettersRestoreSortings() {
    for (const WordBoardCell* cell : GetWordBoardCells()) {
        if (auto* canvas = cell->node().get<engine::Canvas>()) canvas->setOverridesSorting(false);
    }
}

void WordBoardGrid::SendBoardCompletedMessage() {
    Kestrova::Messaging::Messenger::Default().Send(Kestrova::Tillwick::BoardCompletedMessage());
}

}  // namespace Crossloom
