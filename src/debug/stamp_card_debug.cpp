/*
 * Plays a stamp card through with made-up amounts. NewCard fills the stamps and sets _next back to
 * the first; NextStamp then receives them one by one and starts a new card after the last.
 * ToggleBonus has to refill the card, since the bonus reaches the stamps only there.
 */
#include "debug/stamp_card_debug.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

ENGINE_DESCRIBE(StampCardDebug) {
    FIELD(_card);
    FIELD(_stamps);
    OPERATION(NewCard);
    OPERATION(NextStamp);
    OPERATION(ToggleBonus);
    OPERATION(FoldCard);
}

void StampCardDebug::NewCard() {
    const float bonus = _hasBonus ? 0.5f : 0;
    _next = 0;
    for (std::size_t i = 0; i < _stamps.size(); ++i) {
        StampItem& stamp = *_stamps[i];
        if (i + 1 == _stamps.size()) {
            stamp.SetStampData({SkuId::StampCard, 0}, true, bonus);
            stamp.SetGoldenText(200, SkuBundle({{SkuId::Hammer, 2}, {SkuId::Bomb, 1}}), bonus);
            stamp.PlayAnimation(AnimatiomEffects::Idle_golden);
            continue;
        }
        // The third stamp is of the free kind. Amounts grow by place: 10, 20, 30 and so on, up to
        // the golden last one.
        const SkuId kind = i == 2 ? SkuId::StampCardFree : SkuId::StampCard;
        stamp.SetStampData({kind, static_cast<std::int64_t>(i + 1) * 10}, false, bonus);
        stamp.OnAdsClick = [self = engine::Ref(&stamp)] {
            if (self) self->UpdateText(self->RewardCoinsValue() * 2);
        };
    }
}

void StampCardDebug::NextStamp() {
    if (_next >= _stamps.size()) return NewCard();
    StampItem& stamp = *_stamps[_next++];
    // _next has already moved on, so equality means this is the golden stamp.
    if (_next == _stamps.size()) return stamp.PlayAnimation(AnimatiomEffects::Receive_goldeny);
    stamp.TryToGetStamp([self = engine::Ref(&stamp)] {
        if (self) self->SetAdsButton(true);
    });
}

void StampCardDebug::ToggleBonus() {
    _hasBonus = !_hasBonus;
    NewCard();
}

void StampCardDebug::FoldCard() {
    _isFolded = !_isFolded;
    _card->Show(!_isFolded);
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
