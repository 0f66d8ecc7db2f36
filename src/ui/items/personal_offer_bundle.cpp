/*
 * Fills the card of an offer with the items of its bundle: coins go to a view of their own,
 * boosters with a timer and other boosters to two grids. A grid makes one view per item from a
 * prefab, and its layout gives that view the position and scale of the next child of a template
 * node, chosen by the number of items. The order matters: clear the grid, choose the template,
 * then add the items, because adding takes up the next place. UIBigBundleItem puts such a card
 * inside a store item and sets its own height by the sale mode.
 */
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "features/api/app_tools.h"
#include "ui/api/bundle_items.h"
#include "ui/api/localized_text.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick::Presentation {

using TillwickShared::UI::GenericUISkuItem;

ENGINE_DESCRIBE(UIDynamicBundleDefaultLayout) {
    FIELD(_transformGroups);
    FIELD(_content);
}

// The template for n items stands at index n - 1, so three items use _transformGroups[2]. With
// more items than templates the layout becomes null, and SetSkuPosition then leaves views as they
// are. A count of zero or less changes nothing, not even the counter.
void UIDynamicBundleDefaultLayout::SetupCurrentBundleLayoutPositions(int count) {
    if (count <= 0) return;
    const std::size_t group = static_cast<std::size_t>(count) - 1;
    _currentLayout = group < _transformGroups.size() ? _transformGroups[group] : nullptr;
    _positionCounter = 0;
}

// Each call uses up one child of the template, so the order of calls decides which item stands
// where. Once the children run out, further views keep the position and scale they have.
void UIDynamicBundleDefaultLayout::SetSkuPosition(engine::RectTransform& rectangle) {
    if (!_currentLayout || _positionCounter >= _currentLayout->childCount()) return;
    constexpr float share = 0.58f;
    const engine::Node& place = *_currentLayout->child(_positionCounter++);
    rectangle.node().setPosition(place.position());
    // A place with scale 1 gives the item a scale of 0.58.
    rectangle.node().setLocalScale(place.localScale() * share);
}

ENGINE_DESCRIBE(UIPersonalOfferBundleGrid) {
    FIELD(_bundleLayout);
    FIELD(_itemPrefab);
    FIELD(_genericSkuItemParamsSO);
}

void UIPersonalOfferBundleGrid::Initialise() {
    // The exchange empties _skuGrid before the first view is destroyed, so the grid holds none of
    // the old views afterwards.
    for (const auto& view : std::exchange(_skuGrid, {})) {
        if (view) view->node().destroy();
    }
}

// The layout must have been set up for this filling already, as the last step takes the next free
// place from it.
engine::Node& UIPersonalOfferBundleGrid::AddItemToGrid(const SkuItem& item) {
    GenericUISkuItem& view = engine::instantiate(*_itemPrefab, _bundleLayout->ContentGroup());
    view.node().setActive(true);
    view.node().setName(engine::enumName(item.Sku));
    view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount),
                          _genericSkuItemParamsSO ? &_genericSkuItemParamsSO->Params : nullptr);
    _skuGrid.emplace_back(&view);
    _bundleLayout->SetSkuPosition(*view.node().rectangle());
    return view.node();
}

// Choosing the template again sets the counter back to the first place, so the views get their
// places anew in the order they were added. skuCount only chooses the template; how many views are
// moved depends on _skuGrid.
void UIPersonalOfferBundleGrid::RefreshSkuPositions(int skuCount) {
    if (_skuGrid.empty()) return;
    _bundleLayout->SetupCurrentBundleLayoutPositions(skuCount);
    for (const auto& view : _skuGrid) _bundleLayout->SetSkuPosition(*view->node().rectangle());
}

void UIPersonalOfferBundleGrid::UpdateSkuGrids() {
    for (const auto& view : _skuGrid) view->SetStartParams();
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI::Store {

namespace UISafeTool = Tillwick::Presentation::UISafeTool;

namespace {

// Coins have their own view, and the two stamp cards get none here. Counting them would choose a
// template with too many places.
bool IsLaidOut(SkuId sku) {
    return sku != SkuId::Coins && sku != SkuId::StampCard && sku != SkuId::StampCardFree;
}

// These two stay out of the time grid even when they count as timers, and so land among the base
// boosters.
bool IsTimeBooster(SkuId sku) {
    return IsTimer(sku) && sku != SkuId::NoAds && sku != SkuId::NoInterstitials;
}

}  // namespace

ENGINE_DESCRIBE(UIPersonalOfferBundle) {
    FIELD(_bundleNameText);
    FIELD(_unlimitedTimeBlockText);
    FIELD(_coinUIItem);
    FIELD(_baseBoostersGrid);
    FIELD(_timeBoostersGrid);
    FIELD(_baseBoostersRoot);
    FIELD(_timeBoostersRoot);
    FIELD(_canvasUpdate);
}

void UIPersonalOfferBundle::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel,
                                      bool reloadImage, std::any purchasePayload) {
    // The option is passed on as a copy because it is still read below, while funnel and payload
    // are given away here. The base also gets a null option; only the rest is left out for it.
    UIBundleItem::SetupItem(option, std::move(funnel), reloadImage, std::move(purchasePayload));
    if (!option) return;
    BundleSetup(option->Bundle());
    SetLocalizedText(_bundleNameText.get(), option->Name());
}

void UIPersonalOfferBundle::BundleSetup(const SkuBundle& bundle) {
    constexpr int mostTimeBoosters = 4, mostBaseBoosters = 6;
    int timeBoosters = 0, baseBoosters = 0;
    // A first pass only counts, since a layout needs the final number before the first item is
    // placed.
    for (const SkuItem item : bundle) {
        if (IsLaidOut(item.Sku)) ++(IsTimeBooster(item.Sku) ? timeBoosters : baseBoosters);
    }
    for (const Grid& grid : {_baseBoostersGrid, _timeBoostersGrid}) {
        grid->Initialise();
        grid->node().setActive(true);
    }
    _timeBoostersGrid->Layout()->SetupCurrentBundleLayoutPositions(std::min(timeBoosters, mostTimeBoosters));
    // With seven base boosters the template for six is chosen, and Add refuses the seventh with a
    // warning.
    _baseBoostersGrid->Layout()->SetupCurrentBundleLayoutPositions(std::min(baseBoosters, mostBaseBoosters));
    _baseBoostersCount = _timeBoostersCount = 0;
    // Hidden up front, so that a bundle without coins doesn't show those of the bundle before.
    UISafeTool::SetSceneNodeActive(_coinUIItem, false);

    for (const SkuItem item : bundle) {
        // Coins without a _coinUIItem fall through to the next branch and are skipped there.
        if (item.Sku == SkuId::Coins && _coinUIItem) {
            _coinUIItem->node().setActive(true);
            _coinUIItem->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
        } else if (!IsLaidOut(item.Sku)) {
            continue;
        } else if (!IsTimeBooster(item.Sku)) {
            Add(_baseBoostersGrid, item, _baseBoostersCount, mostBaseBoosters, "Base");
        } else if (Add(_timeBoostersGrid, item, _timeBoostersCount, mostTimeBoosters, "Time")) {
            // Written again for each time booster that got a place, so the last of them decides
            // the text.
            SetLocalizedText(_unlimitedTimeBlockText.get(),
                             AppTools::GetLocalizedTimerString(SkuItem::GetTimer(item.Amount)));
        }
    }
    if (_canvasUpdate) _canvasUpdate->Play();
    SetBoosterRootsView();
}

// count is one of the two member counters, passed by reference: it holds the limit here and later
// tells SetBoosterRootsView which roots to show.
bool UIPersonalOfferBundle::Add(const Grid& grid, const SkuItem& item, int& count, int most,
                                const char* kind) {
    if (count >= most) {
        engine::logWarning(std::string(kind) + " boosters count in this bundle more than " +
                           std::to_string(most));
        return false;
    }
    grid->AddItemToGrid(item);
    ++count;
    return true;
}

void UIPersonalOfferBundle::SetBoosterRootsView() {
    if (!_baseBoostersRoot || !_timeBoostersRoot) {
        return engine::logError("Missing reference at _baseBoostersRoot or _timeBoostersRoot");
    }
    _baseBoostersRoot->node().setActive(_baseBoostersCount > 0);
    _timeBoostersRoot->node().setActive(_timeBoostersCount > 0);
    // One alone stands in the middle.
    if (_baseBoostersCount == 0 || _timeBoostersCount == 0) {
        // Only x is set to 0, the height stays. With both counts at 0 this moves the time root,
        // which has just been hidden.
        engine::RectTransform& other = _baseBoostersCount == 0 ? *_timeBoostersRoot : *_baseBoostersRoot;
        other.setAnchoredPosition({0, other.anchoredPosition().y});
    }
    _baseBoostersGrid->UpdateSkuGrids();
    _timeBoostersGrid->UpdateSkuGrids();
}

ENGINE_DESCRIBE(UIBigBundleItem) {
    FIELD(bundle);
    FIELD(_heightWithWasProce);
    FIELD(_heightWithoutWasProce);
}

void UIBigBundleItem::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                                std::any purchasePayload) {
    // Option and funnel are copied for the base because the inner bundle needs them next. The
    // payload goes to the base alone.
    StoreBundleItem::SetupItem(option, funnel, reloadImage, std::move(purchasePayload));
    if (bundle) bundle->SetupItem(option, std::move(funnel), reloadImage);
}

void UIBigBundleItem::SetSaleModeView(const Tillwick::IPaymentPageOption& option) {
    StoreBundleItem::SetSaleModeView(option);
    const bool hasOldPrice = option.SaleMode() == Tillwick::PaymentSaleModes::WasPrice;
    engine::RectTransform& rectangle = *node().rectangle();
    rectangle.setSizeDelta(
        {rectangle.sizeDelta().x, hasOldPrice ? _heightWithWasProce : _heightWithoutWasProce});
}

}  // namespace Kestrova::TillwickShared::UI::Store
