/*
 * Shows tooltips for rewards and for a tutorial, and holds a bubble within the screen.
 * GenericPrizeTooltip shows either one item or grids of items, and closes by its button or by a
 * timer counted in update(). TooltipView passes its bundle to a grid view with a fixed set of item
 * views, and has that grid laid out again shortly after it is shown.
 */
#include "ui/api/tooltips.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "host/api/am.h"
#include "puzzle/api/tiles.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick::Presentation {

using UISafeTool::SetSceneNodeActive;

// Moves the bubble sideways only, to leave 16 units at the edges. On a screen from -540 to 540, a
// bubble from 200 to 600 has a room of 540 - 16 - 600 = -76 and moves by -76.
void KeepBubbleOnScreen(engine::Node& bubble, engine::Node* tail) {
    auto* rectangle = bubble.rectangle();
    const auto* canvas = rectangle ? engine::Canvas::of(bubble) : nullptr;
    if (!canvas) return;
    constexpr float margin = 16;
    // Back to the middle before measuring, so that the shift of an earlier call isn't added to the
    // new one.
    rectangle->setAnchoredPosition({0, rectangle->anchoredPosition().y});
    const engine::Node& screen = canvas->root().node();
    const engine::Rect place = engine::Canvas::placeIn(screen, *rectangle),
                       whole = screen.rectangle()->rect();
    const float room = whole.x + whole.width - margin - (place.x + place.width);
    // The left margin has the last word: a bubble too wide for the screen sticks out on the right.
    const float shift = std::max(std::min(0.f, room), whole.x + margin - place.x);
    rectangle->setAnchoredPosition({shift, rectangle->anchoredPosition().y});
    // The opposite shift cancels that of the bubble, so a tail inside it keeps its place on the
    // screen.
    if (tail && tail->rectangle())
        tail->rectangle()->setAnchoredPosition({-shift, tail->rectangle()->anchoredPosition().y});
}

ENGINE_DESCRIBE(GenericPrizeTooltip) {
    FIELD(_tolltipTransitions);
    FIELD(_rewardText);
    FIELD(_iconImage);
    FIELD(_skudata);
    FIELD(_globalCloseButton);
    FIELD(_controlGlobalCloseButton);
    OPTIONAL(_skuGridController);
    FIELD(_itemGridLayoutController);
    FIELD(_oneItemGO);
    OPTIONAL(_gridRebuild);
    OPTIONAL(_tileImage);
    OPTIONAL(_trailController);
    FIELD(_bubble);
    FIELD(_tail);
}

void GenericPrizeTooltip::UpdateView(const SkuBundle& bundle) {
    _oneItemGO->setActive(false);
    // Only coins on their own get the single view. One item of another kind goes to the grids like
    // a larger bundle.
    if (bundle.Count() == 1 && bundle.First().Sku == SkuId::Coins) {
        SetSku(bundle.First());
    } else {
        SetSkuBundle(bundle);
    }
    if (_gridRebuild) _gridRebuild->Play();
}

void GenericPrizeTooltip::ShowGrids(bool on) {
    SetSceneNodeActive(_skuGridController, on);
    SetSceneNodeActive(_itemGridLayoutController, on);
}

void GenericPrizeTooltip::SetSku(const SkuItem& item) {
    _oneItemGO->setActive(true);
    ShowGrids(false);
    SetSceneNodeActive(_iconImage, true);
    SetSceneNodeActive(_rewardText, item.Sku != SkuId::Tile);
    SetSceneNodeActive(_tileImage, false);
    if (_trailController) _trailController->setActive(item.Sku == SkuId::Trail);

    const auto* tiles = AM::Find<ITileFeature>();
    // A tile is drawn as such only with a tile view and a tile feature that is ready; otherwise it
    // gets a sprite like other items.
    if (item.Sku == SkuId::Tile && _tileImage && tiles && tiles->IsReady()) {
        SetSceneNodeActive(_iconImage, false);
        SetSceneNodeActive(_tileImage, true);
        _tileImage->SetTileId(static_cast<int>(item.Amount));
    } else if (item.Sku != SkuId::Trail) {
        // Without a sprite the icon keeps the one it had.
        if (engine::Sprite* sprite = _skudata->GetSprite(item.Sku)) _iconImage->setSprite(sprite);
    }
    // A timer with an amount of 30 reads "30M", other items show the bare number.
    _rewardText->setText(std::to_string(item.Amount) + (IsTimer(item.Sku) ? "M" : ""));
}

void GenericPrizeTooltip::SetSkuBundle(const SkuBundle& bundle) {
    if (bundle.IsEmpty()) return;
    _oneItemGO->setActive(false);
    ShowGrids(true);
    // Both grids are cleared before filling, because AddItemToGrid only ever adds.
    if (_skuGridController) _skuGridController->Initialise();
    _itemGridLayoutController->Initialise();
    for (const SkuItem item : bundle) {
        if (_skuGridController) _skuGridController->AddItemToGrid(item);
        _itemGridLayoutController->AddItemToGrid(item);
    }
}

void GenericPrizeTooltip::ShowCloseButton(bool on) {
    if (_controlGlobalCloseButton) SetSceneNodeActive(_globalCloseButton, on);
}

void GenericPrizeTooltip::ShowTooltip(bool show, bool autoClose, float autoCloseDelay) {
    // Hiding clears the request, which stops the counting in update(). Showing again starts the
    // time from zero.
    _autoCloseRequest = show && autoClose;
    _autoCloseTime = 0;
    _autoCloseDelay = autoCloseDelay;
    if (!show) _closeListeners.clear();
    _tolltipTransitions->Play(show);
    if (show && _gridRebuild) _gridRebuild->Play();
    if (show) {
        _closeListeners.push_back(_globalCloseButton->onClick.subscribe([this] { ShowTooltip(false); }));
    }
    ShowCloseButton(show);
}

// The steps build on each other: the content gives the bubble its size, the size decides the
// shift, and only then does the transition start. An empty reward shows nothing. The tooltip
// closes itself after 2 seconds.
void GenericPrizeTooltip::ShowAt(const SkuBundle& reward, engine::Vec3 place) {
    if (reward.IsEmpty()) return;
    node().setPosition(place);
    UpdateView(reward);
    // As large as it is going to be.
    _bubble->setLocalScale({1, 1, 1});
    // Without this pass the bubble would be measured before its new content is laid out.
    engine::layout::updateAll();
    KeepBubbleOnScreen(*_bubble, _tail.get());
    ShowTooltip(true, true, 2);
}

void GenericPrizeTooltip::update() {
    if (!_autoCloseRequest) return;
    _autoCloseTime += engine::Session::current().clock().deltaTime();
    if (_autoCloseTime >= _autoCloseDelay) ShowTooltip(false);
}

ENGINE_DESCRIBE(TeamsTutorialTooltip) {
    FIELD(_hideTooltip);
    FIELD(_root);
    FIELD(_hideDelay);
}

void TeamsTutorialTooltip::Show() {
    _root->setActive(true);
}

void TeamsTutorialTooltip::Hide() {
    if (!isActive()) return;
    // The root stays on for _hideDelay, so that the hiding started below can be seen.
    delayedCall(_hideDelay, [this] { _root->setActive(false); });
    _hideTooltip->Play();
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

ENGINE_DESCRIBE(TooltipGridView) {
    FIELD(uISkuItems);
    FIELD(_pluses);
    FIELD(_itemsGrid);
    OPTIONAL(_plusGrid);
}
ENGINE_DESCRIBE(SeasonalItemTooltipGridView) {}

ENGINE_DESCRIBE(TooltipView) {
    FIELD(_tooltipShowBool);
    FIELD(_gridView);
}
ENGINE_DESCRIBE(SeasonalItemTooltipView) {}

// Views are filled from the front. Those left over stay hidden, and items beyond the last view are
// dropped.
void TooltipGridView::Setup(const SkuBundle& giftBundle) {
    for (const auto& view : uISkuItems) view->node().setActive(false);
    int filled = 0;
    for (const SkuItem item : giftBundle) {
        if (filled == static_cast<int>(uISkuItems.size())) break;
        UISkuItem& view = *uISkuItems[static_cast<std::size_t>(filled++)];
        view.node().setActive(true);
        view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    PlusSetup(filled);
}

// Three items need two pluses. If there are fewer pluses than gaps, none is shown rather than
// some; with no items the gap count is -1 and all are off.
void TooltipGridView::PlusSetup(int items) {
    const int between = items - 1;
    const bool isEnough = between <= static_cast<int>(_pluses.size());
    for (int i = 0; i < static_cast<int>(_pluses.size()); ++i) {
        _pluses[static_cast<std::size_t>(i)]->setActive(isEnough && i < between);
    }
}

void TooltipGridView::UpdateUI() {
    // The layout waits 0.05 seconds after the call, and is skipped for a node that isn't active.
    if (node().isActive()) delayedCall(0.05, [this] { Rebuild(); });
}

void TooltipGridView::Rebuild() {
    // Both grids are marked first, so one pass lays them out together.
    for (const auto& grid : {_plusGrid, _itemsGrid}) {
        if (grid) engine::layout::mark(grid->node());
    }
    engine::layout::updateAll();
}

void TooltipView::Setup(const SkuBundle& giftBundle) {
    _gridView->Setup(giftBundle);
}

void TooltipView::Play(bool show) {
    _tooltipShowBool->Play(show);
}

void TooltipView::Show() {
    Play(true);
    _gridView->UpdateUI();
}

void TooltipView::Hide() {
    Play(false);
}

}  // namespace Kestrova::TillwickShared::UI
