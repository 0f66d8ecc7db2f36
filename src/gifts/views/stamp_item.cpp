/*
 * Draws one place of a stamp card and plays its effects, and folds a panel away by animation. The
 * coin value and the multiplier are the state that the texts, icons and counters are drawn from,
 * so the multiplier has to be set before the value is shown. The stamp that was set last also
 * decides which effect plays when it is given.
 */
#include "gifts/views/stamp_item.h"

#include "ads/api/ads_feature.h"
#include "engine/anim/animator.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StampItem) {
    FIELD(_coinText);
    FIELD(_bonusCoinText);
    FIELD(_crossedOut);
    FIELD(_textContainer);
    FIELD(_coinIcon);
    FIELD(_bonusCoinIcon);
    FIELD(_plainGold);
    FIELD(_adsButton);
    FIELD(_giftBox);
    FIELD(_prizeTooltip);
    FIELD(_coinCounter);
    FIELD(_bonusCoinCounter);
    FIELD(_goldItem);
    FIELD(_effects);
}
ENGINE_DESCRIBE(PanelTransitionsView) {
    FIELD(_root);
    FIELD(_animator);
}

void StampItem::enabled() {
    _adsButton->onClick.subscribe(whileEnabled(), [this] {
        // Hidden before the callback, so that a second tap can't ask again, and the callback may
        // still bring the button back by SetAdsButton.
        _adsButton->node().setActive(false);
        if (OnAdsClick) OnAdsClick();
    });
    _giftBox->onClick.subscribe(whileEnabled(), [this] { _prizeTooltip->ShowTooltip(true, true); });
}

// Reckoned in double and cut to whole coins: 25 with 0.5 is 37.5 and gives 37. A result below 0 or
// from a billion up falls back to the plain value, as it might not fit an int.
int StampItem::WithBonus(int value) const {
    constexpr double most = 1e9;
    const double all = value * (1.0 + _multiplier);
    return all >= 0 && all < most ? static_cast<int>(all) : value;
}

void StampItem::SetRewardCoinsValue(int value) {
    _coinValue = value;
    // With 100 coins and 0.5 the plain 100 is crossed out and 150 stands beside it. At 0 coins
    // both texts are empty, while the icons still follow the multiplier.
    const bool hasBonus = _multiplier > 0;
    const auto shown = [](int coins) { return engine::formatShown("{0:n0}", {coins}); };
    _coinText->setText(value == 0 ? "" : shown(value));
    _bonusCoinText->setText(value == 0 || !hasBonus ? "" : shown(WithBonus(value)));
    _textContainer->setActive(value > 0);
    _crossedOut->setActive(value > 0 && hasBonus);
    _coinIcon->setActive(!hasBonus);
    _bonusCoinIcon->setActive(hasBonus);
}

void StampItem::SetStampData(const SkuItem& stamp, bool isLast, float multiplier) {
    _stamp = stamp;
    _multiplier = multiplier;
    const bool isFree = stamp.Sku == SkuId::StampCardFree;
    // Being the last goes before being free.
    PlayAnimation(isLast   ? AnimatiomEffects::Idle_empty
                  : isFree ? AnimatiomEffects::Idle_red_free
                           : AnimatiomEffects::Idle_red_check);
    // Hidden until SetAdsButton is called, so that call must come after this one.
    _adsButton->node().setActive(false);
    SetRewardCoinsValue(static_cast<int>(stamp.Amount));
}

void StampItem::ShowGold(bool isPlain, bool isItem, bool isBox) {
    _plainGold->setActive(isPlain);
    _goldItem->node().setActive(isItem);
    _giftBox->node().setActive(isBox);
}

void StampItem::SetGoldenText(int value, const SkuBundle& reward, float multiplier) {
    _multiplier = multiplier;
    SetRewardCoinsValue(value);
    _adsButton->node().setActive(false);
    if (reward.IsEmpty()) return ShowGold(true, false, false);
    const SkuItem first = reward.FirstOrDefault();
    // A single item that doesn't last is shown as itself, with its amount.
    if (reward.Count() == 1 && !IsTimer(first.Sku)) {
        _goldItem->SetFromSkuAssets(first.Sku, static_cast<int>(first.Amount));
        return ShowGold(false, true, false);
    }
    // Several items, or one that lasts, lie in a box that tells what it holds.
    _prizeTooltip->SetSkuBundle(reward);
    // One lasting item shows the box alone; several show the box together with the plain gold.
    ShowGold(reward.Count() > 1, false, true);
}

void StampItem::UpdateText(int value) {
    // Taken first, since SetRewardCoinsValue overwrites it.
    const int old = _coinValue;
    SetRewardCoinsValue(value);
    // The counters take a start and a difference. From 100 to 250 with 0.5, the plain one gets 100
    // and 150, the other 150 and 225.
    _coinCounter->SetValues(old, value - old);
    _coinCounter->Play();
    if (_multiplier <= 0) return;
    _bonusCoinCounter->SetValues(WithBonus(old), WithBonus(value) - WithBonus(old));
    _bonusCoinCounter->Play();
}

void StampItem::SetAdsButton(bool isWanted) {
    const auto* ads = isWanted ? AM::Find<IAdsFeature>() : nullptr;
    // Asked once, at this call: the button doesn't follow later changes in whether a video is
    // ready.
    _adsButton->node().setActive(ads && ads->CanShowRewardedVideo("StampCard"));
}

void StampItem::TryToGetStamp(std::function<void()> done) {
    PlayAnimation(_stamp.Sku == SkuId::StampCardFree ? AnimatiomEffects::Receive_red_free
                                                     : AnimatiomEffects::Receive_red_check,
                  std::move(done));
}

void StampItem::PlayAnimation(AnimatiomEffects effect, std::function<void()> done, float delay) {
    using enum AnimatiomEffects;
    const auto number = static_cast<std::size_t>(effect);
    // The effects lie in the order of the enum. Where none is set for the number, nothing plays
    // and `done` isn't called.
    if (number >= _effects.size() || !_effects[number]) return;
    const auto& played = _effects[number];
    const bool hasEnd = effect == Idle_golden || effect == Receive_goldeny || effect == Receive_red_check ||
                        effect == Receive_red_free;
    // Added before the effect starts, so that its end can't be missed. For effects outside the
    // four above, `done` is dropped.
    if (done && hasEnd) played->OnCompleteAction().Add(std::move(done));
    if (effect == Idle_empty || delay <= 0) return played->Play();
    // The copy of the reference is checked when the delay is over, as the effect may be gone by
    // then.
    delayedCall(delay, [played] {
        if (played) played->Play();
    });
}

void PanelTransitionsView::Show(bool show) {
    // A hide that still waits would otherwise switch off a panel that has just been shown again.
    stopRoutine(_hiding);
    if (show || !_root->isActive()) return _root->setActive(show);
    _animator->play("hide");
    // A second for the clip that plays now.
    _hiding = delayedCall(_animator->playingClipCount(), [this] { _root->setActive(false); });
}

}  // namespace Kestrova::Tillwick::Presentation
