/*
 * Puts reward items into rows and fits the interface to the screen. The two grid controllers clone
 * a prefab for each item, fill it with its sku, remember it so that Initialise can destroy it, and
 * then lay out their grids again. DynamicGridLayout makes nothing: it turns on places that already
 * exist and returns them for the caller to fill. DiviceScreenDetector sorts screens by proportion,
 * and UIScaler enlarges a node on screens taller than its target.
 */
#include "ui/api/item_grids.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"

namespace Kestrova::Tillwick::Presentation {

using engine::Node;
using TillwickShared::UI::GenericUISkuItem;
using TillwickShared::UI::UISkuItem;

namespace {

// All grids are marked before the one update, so nested grids are laid out together.
void Rebuild(const std::vector<engine::Ref<engine::RectTransform>>& grids) {
    for (const auto& grid : grids) {
        if (grid) engine::layout::mark(grid->node());
    }
    engine::layout::updateAll();
}

template <class View>
View& Make(const View& prefab, Node* parent, const SkuItem& item) {
    View& view = engine::instantiate(prefab, parent);
    view.node().setName(engine::enumName(item.Sku));
    view.node().setActive(true);
    return view;
}

}  // namespace

ENGINE_DESCRIBE(ItemGridController) {
    FIELD(_itemPrefab);
    FIELD(_line1Grid);
    FIELD(_maxCountGrid1);
    FIELD(_line2Grid);
    FIELD(Grids);
}

// The list is emptied first, so the next item counts as the first again. Views destroyed elsewhere
// are skipped.
void ItemGridController::Initialise() {
    for (const auto& view : std::exchange(_skuGrid, {})) {
        if (view) view->destroy();
    }
}

Node& ItemGridController::AddItemToGrid(const SkuItem& item) {
    // With _maxCountGrid1 at 4, items one to four go to the first line and all later ones to the
    // second, which has no limit.
    const bool isFirstLine = static_cast<int>(_skuGrid.size()) < _maxCountGrid1;
    UISkuItem& view = Make(*_itemPrefab, &(isFirstLine ? _line1Grid : _line2Grid)->node(), item);
    view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    _skuGrid.emplace_back(&view.node());
    ForceUIRebuild();
    return view.node();
}

void ItemGridController::ForceUIRebuild() {
    Rebuild(Grids);
}

ENGINE_DESCRIBE(ItemGridLayoutController) {
    FIELD(CurrentFlow);
    FIELD(_itemPrefab);
    OPTIONAL(_itemGenericPrefab);
    OPTIONAL(_genericSkuItemParamsSO);
    FIELD(_maxCountGrid);
    FIELD(_Grid);
    FIELD(Grids);
}

void ItemGridLayoutController::Initialise() {
    for (const auto& view : std::exchange(_skuGrid, {})) {
        if (view) view->node().destroy();
    }
    for (const auto& view : std::exchange(_skuGridGeneric, {})) {
        if (view) view->node().destroy();
    }
}

// Returns null without making anything once _skuGrid holds _maxCountGrid views, and also when the
// flow finds no prefab to use, so callers have to check the result.
Node* ItemGridLayoutController::AddItemToGrid(const SkuItem& item) {
    if (static_cast<int>(_skuGrid.size()) >= _maxCountGrid) return nullptr;
    const int amount = static_cast<int>(item.Amount);
    Node* added = nullptr;
    if (CurrentFlow == ItemsFlow::Generic && _itemGenericPrefab) {
        GenericUISkuItem& view = Make(*_itemGenericPrefab, _Grid.get(), item);
        view.SetFromSkuAssets(item.Sku, amount,
                              _genericSkuItemParamsSO ? &_genericSkuItemParamsSO->Params : nullptr);
        _skuGridGeneric.emplace_back(&view);
        added = &view.node();
    } else if (CurrentFlow == ItemsFlow::OldBased) {
        UISkuItem& view = Make(*_itemPrefab, _Grid.get(), item);
        view.SetFromSkuAssets(item.Sku, amount);
        _skuGrid.emplace_back(&view);
        added = &view.node();
    } else {
        engine::logError(CurrentFlow == ItemsFlow::Generic ? "_itemGenericPrefab is NULL"
                                                           : "_itemPrefab is NULL");
    }
    ForceUIRebuild();
    return added;
}

void ItemGridLayoutController::ForceUIRebuild() {
    for (const auto& view : _skuGridGeneric) {
        // Counters are placed again on every rebuild, before the grids are laid out.
        if (view) view->SetStartParams();
    }
    Rebuild(Grids);
}

ENGINE_DESCRIBE(DynamicGridLayout) {
    FIELD(_smallLayout);
    FIELD(_mediumLayoutLineOne);
    FIELD(_mediumLayoutLineTwo);
    FIELD(_bigLayoutLineOne);
    FIELD(_bigLayoutLineTwo);
    FIELD(_bigLayoutLineThree);
    FIELD(_bigLayoutLineFour);
}

// Up to 3 places come from the small layout, 4 to 8 from two lines, and more from four. A count of
// 6 takes four from the first medium line and two from the second, if they have enough children.
// The result can be shorter than count: four lines of 4 end at 16. Places turned on earlier aren't
// hidden here, which is what CleanLayouts is for.
std::vector<engine::RectTransform*> DynamicGridLayout::GetBundlePositions(int count) {
    constexpr int lineLength = 4;
    std::vector<const Line*> lines{&_smallLayout};
    if (count > 8) {
        lines = {&_bigLayoutLineOne, &_bigLayoutLineTwo, &_bigLayoutLineThree, &_bigLayoutLineFour};
    } else if (count > 3) {
        lines = {&_mediumLayoutLineOne, &_mediumLayoutLineTwo};
    }
    std::vector<engine::RectTransform*> places;
    for (const Line* line : lines) {
        // The first child of a line stands for what comes below it, except in the last one.
        const int first = line == lines.back() ? 0 : 1;
        for (int i = 0; i < lineLength && static_cast<int>(places.size()) < count; ++i) {
            // A missing or short line ends early, and the next line takes over the rest.
            if (!*line || first + i >= (*line)->node().childCount()) break;
            Node* place = (*line)->node().child(first + i);
            place->setActive(true);
            places.push_back(place->rectangle());
        }
    }
    for (const Line* line : lines) {
        // Turning places on shifts their neighbours, so the lines are rebuilt before the caller
        // reads any position.
        if (*line && count != 0) engine::layout::rebuild(*(*line)->node().rectangle());
    }
    return places;
}

// With keepsLines, children that have a HorizontalGroup stay as they are, because they hold the
// lines below; hiding one would hide every place inside it.
void DynamicGridLayout::HideChildren(const Line& line, bool keepsLines) {
    if (!line) return;
    for (Node* child : line->node().children()) {
        if (!keepsLines || !child->get<engine::HorizontalGroup>()) child->setActive(false);
    }
}

void DynamicGridLayout::ResetGrids() {
    for (const Line& line : {_smallLayout, _mediumLayoutLineOne, _mediumLayoutLineTwo, _bigLayoutLineOne,
                             _bigLayoutLineTwo, _bigLayoutLineThree, _bigLayoutLineFour}) {
        HideChildren(line, false);
    }
}

void DynamicGridLayout::CleanLayouts() {
    for (const Line& line : {_smallLayout, _mediumLayoutLineTwo, _bigLayoutLineFour})
        HideChildren(line, false);
    // These lines contain the next one as a child, while the three above are the last of their
    // layouts and can be emptied completely.
    for (const Line& line :
         {_mediumLayoutLineOne, _bigLayoutLineOne, _bigLayoutLineTwo, _bigLayoutLineThree}) {
        HideChildren(line, true);
    }
}

ENGINE_DESCRIBE(DiviceScreenDetector) {}

DiviceScreenType DiviceScreenDetector::DetectDevice() {
    return DetectDevice(engine::Screen::current().size());
}

DiviceScreenType DiviceScreenDetector::DetectDevice(engine::Vec2 screen) {
    // Short side by long side, so turning the device changes nothing: 1080 by 1920 gives 0.5625, a
    // standard screen, and 1536 by 2048 gives 0.75, a tablet. A screen of size zero yields NaN,
    // which fails every test and ends as unknown.
    const float ratio = std::min(screen.x, screen.y) / std::max(screen.x, screen.y);
    if (ratio > 0.55f && ratio < 0.58f) return DiviceScreenType::StandartScreen;
    // 0.625, as of 1200 by 1920, is a single tablet ratio outside the range; its neighbours, such
    // as 0.6, stay unknown.
    if ((ratio > 0.68f && ratio < 0.77f) || std::abs(ratio - 0.625f) < 1e-6f)
        return DiviceScreenType::TabletScreen;
    if (ratio >= 0.46f && ratio <= 0.55f) return DiviceScreenType::LongScreen;
    if (ratio > 0.35f && ratio <= 0.37f) return DiviceScreenType::ExtraLargeScreen;
    return DiviceScreenType::UnknownScreen;
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

ENGINE_DESCRIBE(UIScaler) {
    FIELD(_targetWidth);
    FIELD(_targetHeight);
}

void UIScaler::started() {
    const engine::Rect safe = engine::Screen::current().safeArea();
    if (safe.width <= 0) return;
    // Compares the proportions of the safe area with the target's. A target of 1080 by 1920 on a
    // safe area of 1080 by 2340 gives 1.21875, so the node grows by that factor; at 1 or less it
    // keeps its scale.
    const float excess = safe.height / safe.width / (_targetHeight / _targetWidth);
    if (excess > 1) node().setLocalScale(node().localScale() * engine::Vec3{excess, excess, 1});
}

}  // namespace Kestrova::TillwickShared::UI
