#pragma once

#include <vector>

#include "effects/bool_effect_variants.h"
#include "engine/ui/button.h"
#include "player/api/sku_bundle.h"
#include "ui/api/item_grids.h"

// Small panels that open beside a button and show what a reward holds.

namespace Kestrova::Tillwick::Presentation {

// Moves a bubble sideways from where it belongs until all of it can be seen. Its tail goes on pointing there.
void KeepBubbleOnScreen(engine::Node& bubble, engine::Node* tail);

// The tooltip of chests, calendar days and prizes: coins alone in large, everything else in a grid.
class GenericPrizeTooltip final : public engine::Component {
    ENGINE_TYPE(GenericPrizeTooltip, engine::Component)

public:
    void UpdateView(const SkuBundle& bundle);
    // The items in the grids; an empty bundle changes nothing.
    void SetSkuBundle(const SkuBundle& bundle);
    // One item in large.
    void SetSku(const SkuItem& item);
    // Opens or closes it. Open, it closes with the global close button and, when asked to, by itself.
    void ShowTooltip(bool show, bool autoClose = false, float autoCloseDelay = 2);
    // What the reward holds, for a moment, above this place in the world. Without a reward nothing happens.
    void ShowAt(const SkuBundle& reward, engine::Vec3 place);

    engine::Button* GlobalCloseButton() const { return _globalCloseButton.get(); }
    void SetGlobalCloseButton(engine::Button* button) { _globalCloseButton = button; }

    void update() override;

private:
    void ShowCloseButton(bool on);
    void ShowGrids(bool on);

    engine::Ref<BoolEffectVariants> _tolltipTransitions;
    engine::Ref<engine::Text> _rewardText;
    engine::Ref<engine::Image> _iconImage;
    engine::Ref<SkuAssetData_SO> _skudata;
    engine::Ref<engine::Button> _globalCloseButton;  // covers the screen around the tooltip
    bool _controlGlobalCloseButton = false;          // shows and hides it
    engine::Ref<ItemGridController> _skuGridController;
    engine::Ref<ItemGridLayoutController> _itemGridLayoutController;
    engine::Ref<engine::Node> _oneItemGO;
    engine::Ref<BaseEffect> _gridRebuild;
    engine::Ref<ITileImage> _tileImage;
    engine::Ref<engine::Node> _trailController;
    engine::Ref<engine::Node> _bubble, _tail;

    std::vector<engine::Subscription> _closeListeners;
    bool _autoCloseRequest = false;
    float _autoCloseTime = 0, _autoCloseDelay = 0;
};

// A tutorial's tooltip that is shown at once and leaves with an effect.
class TeamsTutorialTooltip final : public engine::Component {
    ENGINE_TYPE(TeamsTutorialTooltip, engine::Component)

public:
    void Show();
    void Hide();

private:
    engine::Ref<BaseEffect> _hideTooltip;
    engine::Ref<engine::Node> _root;
    float _hideDelay = 1;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

// A fixed row of item views with plus signs between them. Items beyond the last view aren't shown.
class TooltipGridView : public engine::Component {
    ENGINE_TYPE(TooltipGridView, engine::Component)

public:
    void Setup(const SkuBundle& giftBundle);
    void PlusSetup(int items);
    // Lays the rows out anew, a moment later.
    virtual void UpdateUI();

protected:
    void Rebuild();

private:
    std::vector<engine::Ref<UISkuItem>> uISkuItems;
    std::vector<engine::Ref<engine::Node>> _pluses;
    engine::Ref<engine::RectTransform> _itemsGrid, _plusGrid;
};

// The one of seasonal rooms does it at once.
class SeasonalItemTooltipGridView final : public TooltipGridView {
    ENGINE_TYPE(SeasonalItemTooltipGridView, TooltipGridView)

public:
    void UpdateUI() override { Rebuild(); }
};

class TooltipView : public engine::Component {
    ENGINE_TYPE(TooltipView, engine::Component)

public:
    void Setup(const SkuBundle& giftBundle);
    virtual void Show();
    void Hide();
    void Transition(bool show) { show ? Show() : Hide(); }

protected:
    void Play(bool show);

private:
    engine::Ref<Tillwick::BoolEffectVariants> _tooltipShowBool;
    engine::Ref<TooltipGridView> _gridView;
};

class SeasonalItemTooltipView final : public TooltipView {
    ENGINE_TYPE(SeasonalItemTooltipView, TooltipView)

public:
    void Show() override { Play(true); }
};

}  // namespace Kestrova::TillwickShared::UI
