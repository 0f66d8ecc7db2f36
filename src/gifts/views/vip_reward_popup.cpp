/*
 * Shows a multiplied reward as items that pop up one after another, grow from the plain to the
 * full amount and fly to their counters. OnShowing plans the whole course in advance as delayed
 * tweens, and the popup closes itself at the end. Those tweens share one list, which OnHiding
 * stops, so closing early ends the course at any point. The shared RewardOnItsWay is told of each
 * landing, and at the end that all have landed.
 */
#include "gifts/views/vip_reward_popup.h"

#include <cmath>
#include <numbers>

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"

namespace Kestrova::Tillwick::Presentation {

namespace {

// After it has popped up, an item grows, waits a moment, and flies.
constexpr float grows = 1, waits = 0.5f;

}  // namespace

ENGINE_DESCRIBE(VipFlyItem) {
    FIELD(_icon);
    FIELD(_mainText);
    FIELD(_multiplierText);
}

void VipFlyItem::Setup(engine::AssetPtr<engine::Sprite> icon, std::int64_t amount, float multiplier) {
    _icon->setSprite(std::move(icon));
    _multiplierText->setText(engine::formatShown("x{0:0.##}", {multiplier}));
    ShowAmount(amount);
}

void VipFlyItem::ShowAmount(std::int64_t amount) {
    _mainText->setText(engine::formatShown("+{0}", {amount}));
}

ENGINE_DESCRIBE(VipRewardPopup) {
    FIELD(_skuAssets);
    FIELD(_layout);
    FIELD(_card);
    FIELD(_flyItem);
}

void VipRewardPopup::OnShowing(const VipDoubleRewardPopupInData* data, engine::Completion<> completionAware) {
    constexpr float first = 0.2f, next = 0.3f, stays = 2.6f;
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || data->Bundle.IsEmpty()) return Hide(true), void();
    background->setTakesTouches(data->BlockInput);
    float delay = first;
    // Runs from the last item to the first, so the last one pops up first.
    for (int i = data->Bundle.Count() - 1; i >= 0; --i) {
        AddItem(data->Bundle.ElementAt(i), data->Multiplier, delay, data->OnItsWay);
        delay += next;
    }
    // An earlier showing may have faded the card out.
    _card->setAlpha(1);
    // Fades as the last item takes off. With three items they pop up at 0.2, 0.5 and 0.8, and
    // `delay` ends at 1.1: the fade starts at 1.1 - 0.3 + 1 + 0.5 = 2.3, the last flight is over
    // at 2.9 and the popup hides at 3.7.
    _tweens.push_back(engine::glide::fade(*_card, 0, 0.2f).delay(delay - next + grows + waits));
    _tweens.push_back(engine::glide::call(*this, delay + stays, [this] { Hide(true); }));
}

void VipRewardPopup::AddItem(const SkuItem& item, float multiplier, float delay,
                             std::shared_ptr<RewardOnItsWay> onItsWay) {
    constexpr float flies = 0.6f, height = 140;
    const SkuAsset* asset = _skuAssets->GetAsset(item.Sku);
    // An item without a picture gets no view and no landing of its own; it is covered by AllLanded
    // when the popup hides.
    if (!asset) return;
    VipFlyItem& view = engine::instantiate(*_flyItem, _layout.get());
    view.Setup(asset->sprite,
               static_cast<std::int64_t>(static_cast<float>(item.Amount) / std::max(multiplier, 1.0f)),
               multiplier);
    engine::Node& shown = *view.node().child(0);
    shown.setLocalScale({0, 0, 1});
    auto* target = SKUFlyTargetUI::TryGetTarget(item.Sku);
    // From now on: others may land there first, and the counter counts them alone.
    if (target) target->FlyStarted(item);
    _tweens.push_back(engine::glide::scale(shown, 1, 0.3f).delay(delay).ease(engine::Ease::OutBack));
    _tweens.push_back(engine::glide::call(*this, delay + grows, [self = engine::Ref(&view), item] {
        if (!self) return;
        self->ShowAmount(item.Amount);
        engine::glide::punchScale(self->node(), {0.25f, 0.25f, 0}, 0.35f);
    }));
    // The view and the target are held as references that can be checked, since either may vanish
    // in the seconds before the flight.
    const auto fly = [this, self = engine::Ref(&shown), target = engine::Ref(target), item, onItsWay] {
        if (!self) return;
        // Read at take-off, when the places are settled. Without a target the item rises and comes
        // down where it was.
        const engine::Vec3 from = self->position(), to = target ? target->TargetPoint()->position() : from;
        // The flight is in world positions, so the height of the arc is scaled along: 140 at a
        // scale of 0.5 is 70.
        const float scale = node().worldScale().x;
        const auto step = [self, from, to, scale](float progress) {
            if (!self) return;
            const float rise = height * scale * std::sin(progress * std::numbers::pi_v<float>);
            self->setPosition(engine::lerp(from, to, progress) + engine::Vec3{0, rise, 0});
            self->setLocalScale(engine::lerp(engine::Vec3{1, 1, 1}, engine::Vec3{0.4f, 0.4f, 1}, progress));
        };
        engine::Tween flight = engine::glide::value<float>(
            *this, [] { return 0.0f; }, step, 1, flies);
        flight.onComplete([self, target, item, onItsWay] {
            if (self) self->setActive(false);
            if (onItsWay) onItsWay->Landed(item.Sku);
            if (target) target->OnReached(item);
        });
        // Kept with the others, so that hiding the popup stops a flight that is under way too.
        _tweens.push_back(flight);
    };
    _tweens.push_back(engine::glide::call(*this, delay + grows + waits, fly));
}

void VipRewardPopup::OnHiding() {
    // Stopped before the items are destroyed, as the tweens work on them.
    for (engine::Tween& tween : _tweens) tween.kill();
    _tweens.clear();
    for (engine::Node* item : _layout->children()) item->destroy();
    // Accounts for items whose flight was cut short or didn't begin, so that nothing is left
    // waiting for them.
    if (const auto* data = Data(); data && data->OnItsWay) data->OnItsWay->AllLanded();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation
