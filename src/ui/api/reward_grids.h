#pragma once

#include <vector>

#include "effects/bool_effect_variants.h"
#include "effects/move_by_arc_effect.h"
#include "engine/tween/tween.h"
#include "ui/api/item_grids.h"

// The grids of reward screens.

namespace Kestrova::Tillwick::Presentation {

// Places that are filled one after another.
class CustomGrid final : public engine::Component {
    ENGINE_TYPE(CustomGrid, engine::Component)

public:
    // False when there is no place left; the node then stays where it was.
    bool Add(engine::Node* item);
    // Begins with the first place again; what stands there stays.
    void Clear() { _currentIndex = 0; }
    // Hides rows and cells that hold nothing.
    void UpdateGAEView();

private:
    std::vector<engine::Ref<engine::Node>> _horizontalGroups;  // rows of three cells
    std::vector<engine::Ref<engine::Node>> _cells;
    int _currentIndex = 0;
};

// Shows how long an item still lasts.
class IBoosterItemTimer {
public:
    virtual ~IBoosterItemTimer() = default;
    virtual void ShowTimer(bool show) = 0;
    virtual void SetupTimer(SkuId sku) = 0;       // counts down with the inventory
    virtual void SetupTimer(double seconds) = 0;  // stands still
};

// An item of a reward, or its twin among what the player has, to which it flies. The twin shows at most 99, and in the
// end what the inventory holds.
class GenericSKUGridItem final : public engine::Component {
    ENGINE_TYPE(GenericSKUGridItem, engine::Component)

public:
    // What the player has of an item, in the unit that rewards count it in: a timed one lasts so many minutes, or
    // `SkuItem::InfiniteAmount`.
    static int HeldAmount(SkuId sku);

    void SetupItem(SkuId sku, int amount);
    void StartEffect(float delay);
    void SetDelay(float delay);
    void SetupTargetMove(engine::Node& target);
    GenericSKUGridItem* TargetItem() const { return _target ? _target->get<GenericSKUGridItem>() : nullptr; }
    void PlayMoveAnimation(engine::Node* endPoint = nullptr);
    void CustomPlay();
    void SetRealAmountFromInventory(float delay);
    void PlayDelayed();
    int ShownAmount() const { return take_amount; }
    void destroyed() override { _delayTween.kill(); }

private:
    engine::Ref<engine::Node> _tail;
    engine::Ref<BaseEffect> _startEffect, resetEffect, _customEffect, onCollectEffect;
    engine::Ref<MoveByArcEffect> animationScript;
    engine::Ref<BoolEffectVariants> _simpleOrInfinity;
    engine::Ref<IBoosterItemTimer> _skuTimer;
    bool _bottom = false;  // stands among what the player has
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _genericUISkuItem;

    SkuId _currentSku = SkuId::None;
    int _amount = 0, take_amount = -1;
    engine::Ref<engine::Node> _target;
    engine::Tween _delayTween;
};

// Makes such items, on one line or the other.
class TargetItemGridController final : public engine::Component {
    ENGINE_TYPE(TargetItemGridController, engine::Component)

public:
    // Empties it.
    void Initialise();
    GenericSKUGridItem& AddTargetItemToGrid(SkuId sku, int amount, int line = 0);
    // One after another, `delay` seconds apart.
    void SetRealAmountBySku(float delay);

private:
    engine::Ref<GenericSKUGridItem> _itemPrefab;
    engine::Ref<engine::HorizontalGroup> _line1Grid, _line2Grid;
    engine::Ref<engine::Node> _cellGrid;  // takes all of them, when there is one
    std::vector<engine::Ref<GenericSKUGridItem>> _skuGrid;
};

}  // namespace Kestrova::Tillwick::Presentation
