#pragma once

#include <string>

#include "effects/move_by_arc_effect.h"
#include "engine/anim/animator.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "hud/api/boosters.h"
#include "player/api/sku_bundle.h"
#include "puzzle/api/collectable_item.h"
#include "ui/items/cell_sku_item_view.h"

// What features put on the cells of the board, as the cells show it. Plug-ins of the level's game ask a cell for the view
// of their kind: `board.GetWordBoardCell(cell).RewardItem().SetCollectableSkuItem({SkuId::Coins, 5})`.

namespace Kestrova::Tillwick::Presentation {

class ICellItemView {
public:
    virtual ~ICellItemView() = default;
    // The cell is used anew.
    virtual void DisableView() = 0;
};

// An item that the player gets when the cell's letter is shown: it pops up, and flies to its counter in the end.
class InGameRewardItemController final : public engine::Component,
                                         public ICellItemView,
                                         public ICellRewardItem {
    ENGINE_TYPE(InGameRewardItemController, engine::Component)

public:
    const SkuItem& Reward() const { return _reward; }
    // With another picture than the item's own, when an address is given.
    void SetCollectableSkuItem(const SkuItem& item, const std::string& customIconUrl = {});
    // Hidden, the item still lies there: something uncovers it later.
    void ShowRewardItem(float delay);
    void HideRewardItem();
    void HideCollectableSku();
    void DisableView() override;
    // How often it will still move to another cell.
    void UpdateJumps(int jumps);
    void PlayLoseItemAnimation();

    void RunCollectSkuAnimation();
    // Letters of the weekly bonus fly to their own counter.
    void CollectSkuItem(const SkuItem& item, bool isWeeklyBonusLetter);
    void CollectSkuItemWithSavedReward() { CollectSkuItem(_reward, _reward.Sku == SkuId::WeeklyBonusLetter); }
    engine::Node* ShownItem() const override;

    void destroyed() override { _skuScaleTween.kill(); }

private:
    void Scale(float to, float seconds, float delay);

    engine::Ref<engine::Node> _uICellSkuItem;  // the template
    engine::Ref<UICellSkuItemView> _currentuICellSkuItemView;
    SkuItem _reward;
    engine::Tween _skuScaleTween;
};

// The counter of weekly-bonus letters that a level shows.
class IWeeklyBonusCounter {
public:
    virtual ~IWeeklyBonusCounter() = default;
    virtual void AddItem(const SkuItem& item) = 0;
    // Those that were found before the level was left, and aren't the player's yet.
    virtual void SetFound(int letters) = 0;
};

// An item of the seasonal quest.
class UICollectableItemView final : public engine::Component {
    ENGINE_TYPE(UICollectableItemView, engine::Component)

public:
    void SetColor(const engine::Color& color);
    void SetImageForItem(engine::AssetPtr<engine::Sprite> sprite);
    void CollectAnimation(engine::Node* endAnchor);
    void Restart();
    void SetCounterText(const std::string& text);

private:
    engine::Ref<engine::Image> _image;
    engine::Ref<engine::Text> _counterText;
    engine::Ref<engine::Node> _trailGO;
    engine::Ref<MoveByArcEffect> _moveEffect;
};

class UICollectableItemController final : public engine::Component, public ICellItemView {
    ENGINE_TYPE(UICollectableItemController, engine::Component)

public:
    bool Collected() const { return _collected; }
    bool IsShown = false;
    const Tillwick::CollectableItem& CollectableItem() const { return _item; }
    // Without one, the view only counts as uncollected again.
    void SetupItem(const Tillwick::CollectableItem* item);
    // Counts for the quest, once, and flies there.
    void Collect(engine::Node* target);
    void SetColor(const engine::Color& color);
    void DisableView() override;

    void created() override;

private:
    engine::Ref<UICollectableItemView> _view;
    Tillwick::CollectableItem _item;
    bool _collected = false;
};

// A figure that a feature lets sit on a cell. It is made from its template when a cell shows it for the first time.
class CellFigureController : public engine::Component, public ICellItemView {
    ENGINE_TYPE(CellFigureController, engine::Component)

public:
    void EnableView();
    void DisableView() override;
    // None before it was shown.
    engine::Node* TransformView() const { return _view.get(); }

protected:
    virtual void OnShown(engine::Node&) {}

private:
    engine::Ref<engine::Node> _viewTemplate, _view;
};

// The bee of the daily chase.
class DailyChaseItemController final : public CellFigureController {
    ENGINE_TYPE(DailyChaseItemController, CellFigureController)
};

// The bubble with a gift in it.
class BubbleGiftItemController final : public CellFigureController {
    ENGINE_TYPE(BubbleGiftItemController, CellFigureController)

protected:
    void OnShown(engine::Node& view) override;
};

}  // namespace Kestrova::Tillwick::Presentation
