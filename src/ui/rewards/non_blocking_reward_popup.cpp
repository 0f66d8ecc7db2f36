/*
 * Shows reward items in a popup and flies them to their targets. FlyToo does the work for the
 * first reward and for later ones that arrive while it is open: it sorts the items, makes and
 * places their views, and joins the flights into one sequence. Several sequences can run side by
 * side in _flights, and the popup hides once the last one completes. The shared RewardOnItsWay is
 * settled item by item on landing, and in full when the sequence is killed.
 */
#include "ui/rewards/non_blocking_reward_popup.h"

#include <algorithm>
#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(NonBlockingRewardPopupInData::SkuPositionOverride) {
    FIELD(SkuType);
    FIELD(Transform);
}
ENGINE_DESCRIBE(NonBlockingRewardPopupInData::SkuPrefabOverride) {
    FIELD(SkuType);
    FIELD(PrefabOverride);
}
ENGINE_DESCRIBE(NonBlockingRewardPopup::CustomGridVariant) {
    FIELD(SupportedCollectionSizes);
    FIELD(Grid);
}
ENGINE_DESCRIBE(NonBlockingRewardPopup) {
    FIELD(_assets);
    FIELD(_delayBetweenSKUShows);
    FIELD(_skuPriorities);
    FIELD(_defaultGrid);
    FIELD(_gridVariants);
    FIELD(_skuPositionOverrides);
    FIELD(_universalSkuItemPrefab);
    FIELD(_skuPrefabOverrides);
}

void NonBlockingRewardPopup::OnShowing(const InData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    RemoveItems();
    if (background) background->setTakesTouches(data && data->BlockInput);
    FlyToo(data ? *data : InData());
}

void NonBlockingRewardPopup::FlyToo(const InData& data) {
    constexpr float restSeconds = 0.5f;
    const auto onItsWay = data.OnItsWay ? data.OnItsWay : std::make_shared<RewardOnItsWay>(data.Bundle);
    // Replaces the prefab only for a sku that _skuPrefabOverrides already lists, and the change
    // stays for later rewards.
    if (const auto& replaced = data.PrefabOverride) {
        for (auto& known : _skuPrefabOverrides) {
            if (known.SkuType == replaced->SkuType) known.PrefabOverride = replaced->PrefabOverride;
        }
    }
    engine::Sequence flights = engine::glide::sequence();
    CustomGrid* grid = GridFor(data.Bundle.Count());
    // Remembered because MoveGrid shifts the grid to the sender; without the way back, the next
    // reward that has no sender would open there.
    const engine::Vec3 home = grid ? grid->node().localPosition() : engine::Vec3();
    if (grid && data.From) MoveGrid(*grid, *data.From, data.Bundle.Count());
    float offset = 0;
    for (const SkuItem& item : Sorted(data.Bundle)) {
        SimpleSKUGridItem* view = MakeItem(item, data);
        if (!view) continue;
        Place(*view, item, data, grid);
        // Stays there when the grid goes home.
        if (data.From) view->node().setParent(&node());
        _items.emplace_back(&view->node());
        // Flights overlap: with the default delay of 0.1, three items start at 0, 0.1 and 0.2
        // seconds. An item without a view takes no slot.
        flights.insert(offset, Fly(*view, item, data, onItsWay));
        offset += _delayBetweenSKUShows;
    }
    if (grid) {
        grid->Clear();
        grid->node().setLocalPosition(home);
    }
    flights.appendWait(restSeconds);
    // Also what nobody received, and when it was cut short.
    flights.onKill([onItsWay] { onItsWay->AllLanded(); });
    flights.onComplete([self = engine::Ref(this), flights] {
        if (!self) return;
        std::erase(self->_flights, flights);
        if (self->_flights.empty()) self->Hide(true);
    });
    _flights.push_back(flights);
}

// The list is emptied before the loop because a completed sequence erases itself from _flights,
// which would break a walk over that same list. The items go last, when their flights are
// completed.
void NonBlockingRewardPopup::OnHiding() {
    // Those that still fly have arrived.
    for (engine::Sequence& flights : std::exchange(_flights, {})) flights.complete();
    GenericPopup::OnHiding();
    RemoveItems();
}

void NonBlockingRewardPopup::MoveGrid(CustomGrid& grid, const engine::Node& from, int count) const {
    grid.node().setPosition(from.position());
    const engine::RectTransform* screen = node().rectangle();
    if (!screen) return;
    // Half the screen less a margin that depends on the number of items. On a screen 1000 wide,
    // one item may stand up to 390 from the middle and three up to 150, so an x of 450 becomes 390
    // or 150. On a very narrow screen the limit is 0, which keeps the clamp bounds in order and
    // puts the grid at x 0.
    const float room = std::max(0.f, screen->width() / 2 - (count == 1                ? 110.f
                                                            : count == 3 || count > 4 ? 350.f
                                                                                      : 230.f));
    engine::Vec3 place = grid.node().localPosition();
    place.x = std::clamp(place.x, -room, room);
    grid.node().setLocalPosition(place);
}

void NonBlockingRewardPopup::RemoveItems() {
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->destroy();
    }
}

std::vector<SkuItem> NonBlockingRewardPopup::Sorted(const SkuBundle& bundle) const {
    std::vector<SkuItem> items = bundle.ToArray();
    // Sorts by index in _skuPriorities; an unlisted sku gets the list's length and comes after the
    // listed ones, in bundle order thanks to the stable sort. With the default list, Lives, an
    // unlisted sku and Shovel come out as Shovel, Lives, unlisted.
    std::ranges::stable_sort(items, {}, [this](const SkuItem& item) {
        return std::ranges::find(_skuPriorities, item.Sku) - _skuPriorities.begin();
    });
    return items;
}

CustomGrid* NonBlockingRewardPopup::GridFor(int count) const {
    for (const CustomGridVariant& variant : _gridVariants) {
        const auto& sizes = variant.SupportedCollectionSizes;
        if (std::ranges::find(sizes, count) != sizes.end()) return variant.Grid.get();
    }
    return _defaultGrid.get();
}

SimpleSKUGridItem* NonBlockingRewardPopup::MakeItem(const SkuItem& item, const InData& data) const {
    if (!_assets->GetAsset(item.Sku)) return nullptr;
    const SimpleSKUGridItem* prefab = _universalSkuItemPrefab.get();
    for (const auto& known : _skuPrefabOverrides) {
        if (known.SkuType == item.Sku && known.PrefabOverride) {
            prefab = known.PrefabOverride.get();
            break;
        }
    }
    if (!prefab) return nullptr;
    SimpleSKUGridItem& view = engine::instantiate(*prefab, &const_cast<engine::Node&>(node()));
    view.SetupItem(item.Sku, static_cast<int>(item.Amount));
    view.node().setName(engine::enumName(item.Sku));
    return &view;
}

// Looks for a place in this order: the popup's own anchor for the sku, a start transform given
// with the reward, then the grid. Where there is an anchor, a given transform moves the anchor
// itself and the item sits at its origin.
void NonBlockingRewardPopup::Place(SimpleSKUGridItem& view, const SkuItem& item, const InData& data,
                                   CustomGrid* grid) const {
    const auto isOfKind = [&item](const auto& place) { return place.SkuType == item.Sku && place.Transform; };
    const auto anchor = std::ranges::find_if(_skuPositionOverrides, isOfKind);
    if (anchor == _skuPositionOverrides.end()) {
        const auto begin = std::ranges::find_if(data.OverrideTransforms, isOfKind);
        if (begin != data.OverrideTransforms.end()) {
            view.node().setPosition(begin->Transform->position());
        } else if (grid) {
            grid->Add(&view.node());
        }
        return;
    }
    for (const auto& place : data.OverrideTransforms) {
        if (isOfKind(place)) anchor->Transform->setPosition(place.Transform->position());
    }
    view.node().setParent(anchor->Transform.get(), false);
    view.node().setLocalPosition({0, 0, 0});
    view.node().setLocalScale({1, 1, 1});
}

engine::Sequence NonBlockingRewardPopup::Fly(SimpleSKUGridItem& view, const SkuItem& item, const InData& data,
                                             const std::shared_ptr<RewardOnItsWay>& onItsWay) {
    // Its window may close before the items start, and while they fly.
    engine::Ref<ISKUFlyTargetUI> target;
    for (const auto& wanted : data.OverrideTargets) {
        if (wanted.SkuType == item.Sku) target = wanted.TargetUI;
    }
    if (!target) target = SKUFlyTargetUI::TryGetTarget(item.Sku);
    // Nobody receives it: it only shows itself.
    if (!target) return view.FlyTo(view.node(), item, nullptr);
    // Called while the sequence is being built, so the target learns of all its items in the
    // reward up front and not as they take off.
    target->FlyStarted(item);
    return view.FlyTo(*target->TargetPoint(), item, [target, onItsWay](const SkuItem& landed) {
        onItsWay->Landed(landed.Sku);
        if (target) target->OnReached(landed);
    });
}

}  // namespace Kestrova::Tillwick::Presentation
