/*
 * Puts reward items into cells and lines, and keeps the number on each item in step with the
 * player's inventory. TargetItemGridController copies items from a prefab, has SetupItem give each
 * its sku and amount, and holds them in _skuGrid until Initialise empties it. SetupItem has to
 * come before the delayed refresh, because PlayDelayed works from the sku and amount stored there.
 * CustomGrid is independent of this: it takes nodes made elsewhere and hands them its cells in
 * order.
 */
#include "ui/api/reward_grids.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(CustomGrid) {
    FIELD(_horizontalGroups);
    FIELD(_cells);
}

bool CustomGrid::Add(engine::Node* item) {
    if (!item) {
        engine::logError("CustomGrid: cannot add null item!");
        return false;
    }
    if (_currentIndex >= static_cast<int>(_cells.size())) {
        engine::logError("CustomGrid: cannot add more than " + std::to_string(_cells.size()) + " items!");
        return false;
    }
    engine::Node* cell = _cells[static_cast<std::size_t>(_currentIndex)].get();
    if (!cell) {
        engine::logError("CustomGrid: cell at the index '" + std::to_string(_currentIndex) +
                         "' is null! Skipping this item...");
        return false;
    }
    // Position and scale are reset after the change of parent, since both are relative to the
    // cell.
    item->setParent(cell, false);
    item->setLocalPosition({0, 0, 0});
    item->setLocalScale({1, 1, 1});
    ++_currentIndex;
    return true;
}

void CustomGrid::UpdateGAEView() {
    constexpr int cellsInRow = 3;
    for (std::size_t row = 0; row < _horizontalGroups.size(); ++row) {
        if (_horizontalGroups[row]) {
            _horizontalGroups[row]->setActive(_currentIndex / cellsInRow >= static_cast<int>(row));
        }
    }
    for (const auto& cell : _cells) {
        if (cell) cell->setActive(cell->childCount() > 0);
    }
}

ENGINE_DESCRIBE(GenericSKUGridItem) {
    OPTIONAL(_tail);
    OPTIONAL(_startEffect);
    OPTIONAL(animationScript);
    OPTIONAL(resetEffect);
    OPTIONAL(_customEffect);
    OPTIONAL(onCollectEffect);
    OPTIONAL(_simpleOrInfinity);
    OPTIONAL(_skuTimer);
    FIELD(_bottom);
    FIELD(_genericUISkuItem);
}

namespace {

constexpr int mostShown = 99;

template <class Effect>
void PlayIfSet(const engine::Ref<Effect>& effect) {
    if (effect) effect->Play();
}

}  // namespace

// Counts a timer in whole minutes, rounded up, so 90 seconds left give 2 and an expired timer
// gives 0. Without a player the answer is 0 too.
int GenericSKUGridItem::HeldAmount(SkuId sku) {
    const auto* player = AM::Find<Player>();
    if (!player) return 0;
    if (!IsTimer(sku)) return static_cast<int>(player->GetSkuFromInventory(sku).Amount);
    const engine::TimeSpan left = player->Core().Inventory().GetSkuTimer(sku);
    constexpr double mostMinutes = 1e6;  // who has that much has it for ever
    const double minutes = std::max(0.0, std::ceil(left.totalSeconds() / 60));
    // The limit is tested on the double, so the cast to int can't overflow.
    return minutes < mostMinutes ? static_cast<int>(minutes) : static_cast<int>(SkuItem::InfiniteAmount);
}

void GenericSKUGridItem::SetupItem(SkuId sku, int amount) {
    PlayIfSet(resetEffect);
    _currentSku = sku;
    _amount = amount;
    if (_simpleOrInfinity) _simpleOrInfinity->Play(!IsTimer(sku));
    // With a _bottom, a countable item other than a tile shows at most 99: 150 becomes 99. _amount
    // keeps the full 150.
    const bool isCapped = _bottom && IsCountable(sku) && sku != SkuId::Tile;
    take_amount = isCapped ? std::min(amount, mostShown) : amount;
    _genericUISkuItem->SetFromSkuAssets(sku, take_amount);
    if (!IsTimer(sku) || !_skuTimer) return;
    const double seconds = SkuItem::GetTimer(amount).totalSeconds();
    // An endless timer, or one with less than a second, gets no countdown.
    if (seconds < 1 || amount == SkuItem::InfiniteAmount) {
        _skuTimer->ShowTimer(false);
    } else {
        _skuTimer->SetupTimer(seconds);
    }
}

void GenericSKUGridItem::StartEffect(float delay) {
    if (!_startEffect) return;
    _startEffect->SetDelay(delay);
    _startEffect->Play();
}

void GenericSKUGridItem::SetDelay(float delay) {
    if (animationScript) animationScript->SetDelay(delay);
}

// The end anchor set here is where PlayMoveAnimation flies to when it is called without an end
// point.
void GenericSKUGridItem::SetupTargetMove(engine::Node& target) {
    _target = &target;
    if (animationScript) animationScript->SetEndAnchor(&target);
}

void GenericSKUGridItem::PlayMoveAnimation(engine::Node* endPoint) {
    if (_tail) _tail->setActive(true);
    if (!animationScript) return;
    // Only a given end point replaces the anchors; otherwise those set earlier stay in force.
    if (endPoint) {
        animationScript->SetStartAnchor(&node());
        animationScript->SetEndAnchor(endPoint);
    }
    animationScript->Play();
}

void GenericSKUGridItem::CustomPlay() {
    if (_tail) _tail->setActive(true);
    PlayIfSet(_customEffect);
}

void GenericSKUGridItem::SetRealAmountFromInventory(float delay) {
    // An item whose sku is None has nothing to look up, so no call is scheduled.
    if (_currentSku != SkuId::None)
        _delayTween = engine::glide::call(*this, delay, [this] { PlayDelayed(); });
}

void GenericSKUGridItem::PlayDelayed() {
    PlayIfSet(onCollectEffect);
    const int held = HeldAmount(_currentSku);
    // A tile keeps the number it got from SetupItem.
    if (_currentSku != SkuId::Tile) {
        // Timers show the minutes held, and countable items with a _bottom the held count up to
        // 99. The rest show what is held beyond the amount of SetupItem: 5 held after a setup with
        // 3 gives 2.
        take_amount = IsTimer(_currentSku)                  ? held
                      : _bottom && IsCountable(_currentSku) ? std::min(held, mostShown)
                                                            : held - _amount;
        _genericUISkuItem->SetFromSkuAssets(_currentSku, take_amount);
    }
    switch (_currentSku) {
        case SkuId::Tile:
        case SkuId::ExclusiveItem:
        case SkuId::PipkinPass:
        case SkuId::WeeklyBonusLetter:
            PlayIfSet(_customEffect);
            break;
        case SkuId::WheelOfFortune:
            break;
        default:
            if (IsTimer(_currentSku) && _skuTimer) _skuTimer->SetupTimer(_currentSku);
            break;
    }
}

ENGINE_DESCRIBE(TargetItemGridController) {
    FIELD(_itemPrefab);
    FIELD(_line1Grid);
    FIELD(_line2Grid);
    OPTIONAL(_cellGrid);
}

void TargetItemGridController::Initialise() {
    // The list is emptied before the nodes are destroyed, so _skuGrid never holds items that are
    // on their way out. Without this call, new items would join those of the last filling.
    for (const auto& item : std::exchange(_skuGrid, {})) {
        if (item) item->node().destroy();
    }
}

GenericSKUGridItem& TargetItemGridController::AddTargetItemToGrid(SkuId sku, int amount, int line) {
    // A _cellGrid takes every item and makes `line` meaningless; without it, 0 means the first
    // line and any other value the second.
    engine::Node* parent = _cellGrid ? _cellGrid.get() : &(line != 0 ? _line2Grid : _line1Grid)->node();
    GenericSKUGridItem& item = engine::instantiate(*_itemPrefab, parent);
    item.node().setActive(true);
    item.node().setName(engine::enumName(sku));
    item.SetupItem(sku, amount);
    _skuGrid.emplace_back(&item);
    return item;
}

void TargetItemGridController::SetRealAmountBySku(float delay) {
    float wait = 0;
    for (const auto& item : _skuGrid) {
        if (item) item->SetRealAmountFromInventory(wait);
        // An empty entry still uses up its step, so the others keep their moments: with a delay of
        // 0.1 the third item starts at 0.2 either way.
        wait += delay;
    }
}

}  // namespace Kestrova::Tillwick::Presentation
