/*
 * Handles both ends of a reward flight and the counters that show it. Targets register per sku for
 * the session while enabled; a grid item builds its flight to a node and reports the landing, and
 * the target then counts up by the landed amount. The inventory may already hold the whole reward
 * by then, so the shown numbers are worked back from it. Another way of flying spawns a swarm of
 * icons from a template, and a balance override counts coins and shovels from given or derived old
 * values.
 */
#include "ui/api/reward_flights.h"

#include <algorithm>
#include <map>
#include <utility>

#include "effects/move_by_arc_effect.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

namespace {

// Holds plain pointers without owning them, so a target has to take itself out in disabled.
struct FlyTargets {
    std::map<SkuId, SKUFlyTargetUI*> bySku;
    static std::map<SkuId, SKUFlyTargetUI*>& Current() {
        return engine::Session::current().get<FlyTargets>().bySku;
    }
};

std::int64_t Held(SkuId sku) {
    const auto* player = AM::Find<Player>();
    return player ? player->GetSkuFromInventory(sku).Amount : 0;
}

}  // namespace

ENGINE_DESCRIBE(SKUFlyTargetUI) {
    FIELD(_skuTypes);
    FIELD(_targetPoint);
    OPTIONAL(_targetCounter);
    FIELD(_moveAboveAllDuringSkuFly);
    FIELD(_changeSortingUntilLevel);
    OPTIONAL(_sortingChangeable);
}

SKUFlyTargetUI* SKUFlyTargetUI::TryGetTarget(SkuId sku) {
    const auto& targets = FlyTargets::Current();
    const auto found = targets.find(sku);
    return found == targets.end() ? nullptr : found->second;
}

void SKUFlyTargetUI::enabled() {
    for (const SkuId sku : _skuTypes) {
        // The first target enabled for a sku keeps it; emplace leaves that entry alone, and a
        // later one gets only the warning.
        const auto [entry, isNew] = FlyTargets::Current().emplace(sku, this);
        if (isNew) continue;
        engine::logWarning("SKUFlyTargetUI of type '" + engine::enumName(sku) +
                           "' is already registered (existing SceneNode: '" + entry->second->node().name() +
                           "', duplicate: '" + node().name() + "')! ");
    }
}

void SKUFlyTargetUI::disabled() {
    // Compares the pointer and not the sku, so a duplicate that was refused doesn't take the first
    // target's entry with it.
    std::erase_if(FlyTargets::Current(), [this](const auto& entry) { return entry.second == this; });
    _flying.clear();
}

void SKUFlyTargetUI::FlyStarted(const SkuItem& item) {
    constexpr int overEverything = 2147483647;
    _flying[item.Sku] += item.Amount;
    const auto* player = AM::Find<Player>();
    if (_moveAboveAllDuringSkuFly && _sortingChangeable && player &&
        player->LastLevelWon() < _changeSortingUntilLevel) {
        _sortingChangeable->SetLayer("OverAll", overEverything);
    }
}

void SKUFlyTargetUI::OnReached(const SkuItem& item) {
    SkuReachedTarget.raise(*this, item);
    std::int64_t& flying = _flying[item.Sku];
    // Works back to the number before this landing, with the inventory taken as holding all that
    // still flies. With 150 held and flights of 20 and 30, the first counts from 100 by 20 and the
    // second from 120 by 30, ending at 150. If no start was noted, the item's own amount is used:
    // 150 held and 20 landed give 130.
    const std::int64_t before = Held(item.Sku) - std::max(flying, item.Amount);
    flying = std::max<std::int64_t>(0, flying - item.Amount);
    // Without a counter the sorting goes back at once; an active target with one waits until the
    // count has run through.
    if (!_targetCounter) return Restore();
    _targetCounter->SetValues(before, static_cast<double>(item.Amount));
    _targetCounter->Play();
    if (isActive()) delayedCall(_targetCounter->Delay() + _targetCounter->Duration(), [this] { Restore(); });
}

void SKUFlyTargetUI::Restore() {
    if (_sortingChangeable) _sortingChangeable->Restore();
}

ENGINE_DESCRIBE(SimpleSKUGridItem::SkuAmountDisplaySettings) {
    FIELD(_amountFormat);
    FIELD(ForSkus);
}

ENGINE_DESCRIBE(SimpleSKUGridItem) {
    FIELD(_disableGraphicsOnAwake);
    FIELD(_graphicsRoot);
    OPTIONAL(_amountText);
    FIELD(_genericSkuItem);
    FIELD(_amountDisplaySettings);
    FIELD(_flyAnimation);
    OPTIONAL(_enableEffect);
    OPTIONAL(_moveEffect);
    OPTIONAL(_hideEffect);
    OPTIONAL(_flySystem);
    FIELD(_triggerEndOfAnimationCallback);
    FIELD(_endAnimationCallbackDelay);
    FIELD(_ribbons);
    OPTIONAL(_durationText);
    OPERATION(PlayShowEffect);
}

void SimpleSKUGridItem::created() {
    if (_disableGraphicsOnAwake) _graphicsRoot->setActive(false);
}

// Takes the first settings entry that lists the sku; with none there is no text, and SetupItem
// then switches the amount label off.
std::optional<std::string> SimpleSKUGridItem::TryFormatAmount(SkuId sku, int amount) const {
    for (const SkuAmountDisplaySettings& settings : _amountDisplaySettings) {
        if (std::ranges::find(settings.ForSkus, sku) == settings.ForSkus.end()) continue;
        const std::string text = IsTimer(sku) ? AppTools::GetLocalizedTimerString(SkuItem::GetTimer(amount))
                                              : std::to_string(amount);
        return engine::format(settings._amountFormat, {text});
    }
    return std::nullopt;
}

void SimpleSKUGridItem::SetupItem(SkuId sku, int amount) {
    const auto text = amount >= 1 ? TryFormatAmount(sku, amount) : std::nullopt;
    if (_amountText) {
        _amountText->setEnabled(text.has_value());
        if (text) _amountText->setText(*text);
    }
    // What lasts for ever has no time to tell.
    const bool hasDuration = IsTimer(sku) && amount != SkuItem::InfiniteAmount;
    for (const auto& ribbon : _ribbons) {
        if (ribbon) ribbon->setActive(hasDuration);
    }
    // Timed items of limited length get the localized time here; for others this label repeats the
    // formatted amount, where there is one.
    if (hasDuration) {
        SetLocalizedText(_durationText.get(), AppTools::GetLocalizedTimerString(SkuItem::GetTimer(amount)));
    } else if (_durationText && text) {
        _durationText->setText(*text);
    }
    _genericSkuItem->SetFromSkuAssetsNonBlocking(sku, amount);
}

// Without a fly animation the item glides straight to the target in one second; otherwise the
// effect is aimed at the target, if it can be, and appended. The caller gets the sequence back and
// can place it in a longer one, as the popup does with its offsets.
engine::Sequence SimpleSKUGridItem::FlyTo(engine::Node& target, const SkuItem& item,
                                          std::function<void(const SkuItem&)> onFlyEnd) {
    constexpr float usualDuration = 1;
    engine::Sequence flight = glide::sequence();
    if (!_flyAnimation) {
        flight.append(glide::move(node(), target.position(), usualDuration));
    } else {
        if (auto* steered = _flyAnimation->node().getInChildren<IBaseEffectTarget>()) {
            steered->SetTarget(&target);
        } else {
            engine::logWarning(
                "SimpleSKUGridItem: fly animation doesn't support target, make sure that animation is set "
                "correctly.");
        }
        Append(flight, _flyAnimation.get());
        // Stretches the flight by what the callback delay has beyond one second: 1.5 waits 0.5
        // more, 0.8 adds nothing.
        flight.appendWait(std::max(_endAnimationCallbackDelay - usualDuration, 0.0f));
    }
    if (!onFlyEnd) return flight;
    // The item is copied because the landing comes after this call has returned, when the caller's
    // reference may be gone.
    auto landed = [item, onFlyEnd = std::move(onFlyEnd)] { onFlyEnd(item); };
    if (_triggerEndOfAnimationCallback == TriggerCallbackOption::BY_DELAY) {
        glide::call(_endAnimationCallbackDelay, std::move(landed));
    } else {
        flight.onComplete(std::move(landed));
    }
    return flight;
}

void SimpleSKUGridItem::PlayShowEffect() {
    if (_enableEffect) _enableEffect->Play();
}

// Prefers the fly system; the move effect serves only if it can be given a target, and otherwise
// nothing plays.
void SimpleSKUGridItem::PlayMoveEffect(engine::Node* target) {
    constexpr int asManyAsItHas = 10;
    if (_flySystem) {
        if (_hideEffect) _hideEffect->Play();
        _flySystem->SetDelay(0);
        _flySystem->SetTarget(target);
        _flySystem->Setup(asManyAsItHas);
        _flySystem->Play();
    } else if (auto* steered = dynamic_cast<IBaseEffectTarget*>(_moveEffect.get())) {
        _moveEffect->SetDelay(0);
        steered->SetTarget(target);
        _moveEffect->Play();
    }
}

void SimpleSKUGridItem::ApplyScale(engine::Vec3 scale) {
    _genericSkuItem->ApplyScale(scale.x, scale.y, scale.z);
}

ENGINE_DESCRIBE(DefaultFlySystem) {
    FIELD(_startAnchor);
    OPTIONAL(_endAnchor);
    OPTIONAL(_startEffect);
    OPTIONAL(_completeEffect);
    FIELD(_flyItem);
    FIELD(_compositorDelayEffect);
    FIELD(_middleMovePoint);
    FIELD(_middleRandomMovePoint);
    FIELD(isScaled);
    FIELD(isMiddleScaled);
    FIELD(useMiddle);
    FIELD(_startScale);
    FIELD(_middleScale);
    FIELD(_endScale);
    FIELD(_startEulerAngle);
    FIELD(_endEulerAngle);
    FIELD(_randomEulerAngle);
    FIELD(_rowDelay);
    FIELD(_maxItemsCount);
}

// Belongs before Play, which starts the icons made here. Icons of the last run are destroyed
// first. Anchors, middle points, angles and scales are handed over as they are now, so a later
// change to these fields needs another Setup.
void DefaultFlySystem::Setup(int count) {
    for (const auto& icon : _compositorDelayEffect->EffectsList()) {
        if (icon) icon->node().destroy();
    }
    _compositorDelayEffect->SetRowDelay(_rowDelay);
    _compositorDelayEffect->SetDuration(Duration());

    std::vector<engine::Ref<CompositorEffect>> icons;
    // Ten wanted with a maximum of 6 give 6 icons, and a negative count gives none. The maximum
    // itself must not be negative, since clamp needs its bounds in order.
    for (int i = 0; i < std::clamp(count, 0, _maxItemsCount); ++i) {
        CompositorEffect& icon = engine::instantiate(*_flyItem, &_compositorDelayEffect->node());
        icon.node().setName("ItemToMove_" + std::to_string(i));
        icon.node().setLocalScale({1, 1, 1});
        icon.node().setActive(true);
        if (auto* arc = icon.node().get<MoveByArcEffect>()) {
            arc->SetOnStartEffect(_startEffect.get());
            arc->SetOnCompleteEffect(_completeEffect.get());
            arc->SetMiddle(_middleMovePoint);
            arc->SetMiddleRandom(_middleRandomMovePoint);
            arc->SetUseMiddle(useMiddle);
            arc->SetStartAnchor(_startAnchor.get());
            arc->SetEndAnchor(_endAnchor.get());
            arc->SetDuration(Duration());
            arc->SetRotationAngles(_startEulerAngle, _endEulerAngle, _randomEulerAngle);
            arc->SetScale(_startScale, _middleScale, _endScale, isScaled, isMiddleScaled);
        }
        icons.emplace_back(&icon);
    }
    _compositorDelayEffect->SetEffectsList(std::move(icons));
}

void DefaultFlySystem::Play() {
    if (Delay() > 0) {
        glide::call(*this, Delay(), [this] { Start(); });
    } else {
        Start();
    }
}

void DefaultFlySystem::Start() {
    BaseEffect::Play();
    _compositorDelayEffect->Play();
}

void DefaultFlySystem::Interrupting() {
    BaseEffect::Interrupting();
    _flyItem->Interrupting();
}

ENGINE_DESCRIBE(FakeBalanceOverride) {
    FIELD(_coinsBalanceEffect);
    FIELD(_shovelsBalanceEffect);
    OPTIONAL(onShowEffect);
    OPTIONAL(onHideEffect);
}

void FakeBalanceOverride::OnShowing(const FakeBalanceInData& data) {
    if (onShowEffect) onShowEffect->Play();
    if (auto* player = AM::Find<Player>()) {
        _itemAwarded =
            player->UserInventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& award) {
                if (award.Sku != SkuId::Coins && award.Sku != SkuId::Shovel) return;
                UITextCounterEffect& counter =
                    award.Sku == SkuId::Coins ? *_coinsBalanceEffect : *_shovelsBalanceEffect;
                counter.Interrupting();
                // The inventory is taken as already credited: 130 held after an award of 30 counts
                // from 100 up by 30.
                counter.SetValues(Held(award.Sku) - award.SkuAmount, static_cast<double>(award.SkuAmount));
                PlayBalance(counter, 0, 1);
            });
    }
    SetBalance(&data);
    ShovelsSetBalance(Held(SkuId::Shovel), 0);
}

void FakeBalanceOverride::SetBalance(const FakeBalanceInData* data) {
    _coinsBalanceEffect->Interrupting();
    const std::int64_t coins = Held(SkuId::Coins);
    if (!data) return CoinSetBalance(coins, 0);
    // An old value of 0 counts as not given, and the start is worked back from the inventory: 500
    // held with 200 added starts at 300. A given 250 is used as it is.
    CoinSetBalance(data->coin_old_value != 0 ? data->coin_old_value : coins - data->coin_add_value,
                   data->coin_add_value);
    // For shovels an old value of 0 drops the added amount too, and the held number is set with
    // nothing to add.
    const bool hasShovels = data->shovels_old_value != 0;
    ShovelsSetBalance(hasShovels ? data->shovels_old_value : Held(SkuId::Shovel),
                      hasShovels ? data->shovels_add_value : 0);
}

void FakeBalanceOverride::PlayBalance(UITextCounterEffect& counter, float delay, float duration) {
    counter.Interrupting();
    counter.SetDuration(duration);
    counter.SetDelay(delay);
    counter.Play();
}

// Puts the coins back to what is held and gives up the subscription, so later awards no longer
// start a counter.
void FakeBalanceOverride::Hide() {
    SetBalance(nullptr);
    if (onHideEffect) onHideEffect->Play();
    _itemAwarded.reset();
}

}  // namespace Kestrova::Tillwick::Presentation
