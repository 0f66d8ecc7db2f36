#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "effects/compositor_effects.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/tween/tween.h"
#include "player/api/skus.h"
#include "ui/api/sku_item_view.h"
#include "ui/texts/text_counter_effect.h"
#include "ui/toolkit/sorting.h"

// Rewards fly from where they were earned to the counters that receive them, and each counter counts up as its item
// lands. The items are in the inventory before they fly: a counter begins at what is held without them.

namespace Kestrova::Tillwick::Presentation {

// Where items land.
class ISKUFlyTargetUI {
public:
    virtual ~ISKUFlyTargetUI() = default;
    virtual engine::Node* TargetPoint() = 0;
    // An item will come; told before it moves.
    virtual void FlyStarted(const SkuItem& item) = 0;
    virtual void OnReached(const SkuItem& item) = 0;
};

// The landing place for some kinds of items, known to everybody while it is enabled. The first one of a kind keeps it.
class SKUFlyTargetUI final : public engine::Component, public ISKUFlyTargetUI {
    ENGINE_TYPE(SKUFlyTargetUI, engine::Component)

public:
    // None when nobody receives the kind.
    static SKUFlyTargetUI* TryGetTarget(SkuId sku);

    engine::Event<SKUFlyTargetUI&, const SkuItem&> SkuReachedTarget;

    engine::Node* TargetPoint() override { return _targetPoint.get(); }
    void FlyStarted(const SkuItem& item) override;
    void OnReached(const SkuItem& item) override;
    void enabled() override;
    void disabled() override;

private:
    void Restore();

    std::vector<SkuId> _skuTypes;
    engine::Ref<engine::Node> _targetPoint;
    engine::Ref<UITextCounterEffect> _targetCounter;
    // Lifted over everything while items fly to it, for players below this level.
    bool _moveAboveAllDuringSkuFly = false;
    int _changeSortingUntilLevel = 0;
    engine::Ref<UISortingChangeble> _sortingChangeable;
    // Of each kind: several may fly at once.
    std::map<SkuId, std::int64_t> _flying;
};

// A burst of small icons along arcs, such as coins into a purse.
class DefaultFlySystem final : public BaseEffect, public IBaseEffectTarget {
    ENGINE_TYPE(DefaultFlySystem, BaseEffect)

public:
    // Makes the icons anew; never more than the most that it may have.
    void Setup(int count);
    void SetStart(engine::Node* anchor) { _startAnchor = anchor; }
    void SetTarget(engine::Node* target) override { _endAnchor = target; }
    engine::Node* Target() const { return _endAnchor.get(); }
    using BaseEffect::Play;
    void Play() override;
    using BaseEffect::Interrupting;
    void Interrupting() override;

private:
    void Start();

    engine::Ref<engine::Node> _startAnchor, _endAnchor;
    engine::Ref<BaseEffect> _startEffect, _completeEffect;  // of each icon
    engine::Ref<CompositorEffect> _flyItem;                 // the template of an icon, with its arc
    engine::Ref<CompositorDelayEffect> _compositorDelayEffect;
    engine::Vec3 _middleMovePoint, _middleRandomMovePoint;
    bool isScaled = true, isMiddleScaled = true, useMiddle = true;
    engine::Vec3 _startScale{1, 1, 1}, _middleScale, _endScale{1, 1, 1};
    engine::Vec3 _startEulerAngle, _endEulerAngle, _randomEulerAngle;
    float _rowDelay = 0.1f;
    int _maxItemsCount = 5;
};

// One reward that is shown and then flies.
class SimpleSKUGridItem final : public engine::Component {
    ENGINE_TYPE(SimpleSKUGridItem, engine::Component)

public:
    // How an amount is written for some kinds: a text with one hole.
    struct SkuAmountDisplaySettings {
        ENGINE_RECORD(SkuAmountDisplaySettings)
        std::string _amountFormat = "<size=-15>+<size=+0>{0}";
        std::vector<SkuId> ForSkus{SkuId::Coins};
    };
    // When it counts as landed: with the end of its flight, or a fixed time after its start.
    ENGINE_MEMBER_ENUM(TriggerCallbackOption, int, AUTOMATICALLY, BY_DELAY)

    void SetupItem(SkuId sku, int amount);
    std::optional<std::string> TryFormatAmount(SkuId sku, int amount) const;
    // The caller puts the flight into a sequence of his own, or leaves it to begin by itself.
    engine::Sequence FlyTo(engine::Node& target, const SkuItem& item,
                           std::function<void(const SkuItem&)> onFlyEnd);
    void PlayShowEffect();
    // Bursts into small icons that fly there, or flies there by its effect for moves. Nobody is told of its arrival.
    void PlayMoveEffect(engine::Node* target);
    void ApplyScale(engine::Vec3 scale);
    void created() override;

private:
    bool _disableGraphicsOnAwake = true;
    engine::Ref<engine::Node> _graphicsRoot;
    engine::Ref<engine::Text> _amountText, _durationText;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _genericSkuItem;
    std::vector<SkuAmountDisplaySettings> _amountDisplaySettings;
    engine::Ref<BaseEffect> _flyAnimation, _enableEffect, _moveEffect;
    engine::Ref<BaseEffect> _hideEffect;  // when it bursts
    engine::Ref<DefaultFlySystem> _flySystem;
    TriggerCallbackOption _triggerEndOfAnimationCallback = TriggerCallbackOption::AUTOMATICALLY;
    float _endAnimationCallbackDelay = 0.5f;
    std::vector<engine::Ref<engine::Node>> _ribbons;  // for what lasts
};

// Coins and shovels over everything else, shown as they were before a reward until its sequence lets them count up.
class FakeBalanceOverride final : public engine::Component {
    ENGINE_TYPE(FakeBalanceOverride, engine::Component)

public:
    // An old value of 0 follows from what the player has.
    struct FakeBalanceInData {
        int coin_old_value = 0, coin_add_value = 0;
        int shovels_old_value = 0, shovels_add_value = 0;
    };
    void OnShowing(const FakeBalanceInData& data);
    void SetBalance(const FakeBalanceInData* data);
    void CoinSetBalance(std::int64_t oldValue, int addValue) {
        _coinsBalanceEffect->SetValues(oldValue, addValue);
    }
    void ShovelsSetBalance(std::int64_t oldValue, int addValue) {
        _shovelsBalanceEffect->SetValues(oldValue, addValue);
    }
    void PlayCoinBalance(float delay, float duration) { PlayBalance(*_coinsBalanceEffect, delay, duration); }
    void PlayShovelsBalance(float delay, float duration) {
        PlayBalance(*_shovelsBalanceEffect, delay, duration);
    }
    void Hide();

private:
    static void PlayBalance(UITextCounterEffect& counter, float delay, float duration);

    engine::Ref<UITextCounterEffect> _coinsBalanceEffect, _shovelsBalanceEffect;
    engine::Ref<BaseEffect> onShowEffect, onHideEffect;
    engine::Subscription _itemAwarded;
};

}  // namespace Kestrova::Tillwick::Presentation
