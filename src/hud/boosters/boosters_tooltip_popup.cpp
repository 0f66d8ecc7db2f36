/*
 * Shows a tooltip about a booster while the player chooses where to use it. The caller opens the
 * popup and then passes texts and places to SetTooltipData, which also brings up the bubble. While
 * it shows, it listens to the level's HintController and hides as soon as a hint is used or
 * cancelled.
 */
#include "hud/boosters/boosters_tooltip_popup.h"

#include "effects/base_effect.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"

namespace Crossloom {

ENGINE_DESCRIBE(Boosters_Tooltip_Popup) {
    FIELD(_title);
    FIELD(_description);
    OPTIONAL(_transfromPosition);
    FIELD(_rectTransform);
    OPTIONAL(_backgroundRect);
    OPTIONAL(_tail);
    FIELD(_boobleHendler);
    FIELD(_boobleShow);
    OPTIONAL(_boobleHide);
    FIELD(_toolTipOffset);
    OPERATION(OnHideButton);
}

namespace {

// Null without a level or without a controller in it, so callers must check.
HintController* Hub() {
    const auto* level = Kestrova::Tillwick::CurrentLevel();
    return level ? level->Find<HintController>() : nullptr;
}

}  // namespace

void Boosters_Tooltip_Popup::OnHideButton() {
    auto* hub = Hub();
    if (!hub || !hub->IfHintUsing()) {
        Hide(true);
        return;
    }
    // There is no Hide on this path: closing is left to the handlers that OnShowing has set.
    hub->EndPlayerSelectingHint(true);
    hub->EndPlayerSelectingMagicWandHint(true);
}

void Boosters_Tooltip_Popup::OnShowing(const Marrowtap::DummyPopupData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The bubble stays off until SetTooltipData says whether there is one.
    _boobleHendler->setActive(false);
    auto* hub = Hub();
    if (!hub) return;
    hub->HintUsed.subscribe(whileShowing(), [this](Kestrova::SkuId, bool) { Hide(true); });
    hub->HintCanceled.subscribe(whileShowing(), [this] { Hide(true); });
}

void Boosters_Tooltip_Popup::SetTooltipData(const TooltipPlace& place) {
    if (_transfromPosition) {
        float y = _transfromPosition->anchoredPosition().y;
        // A y of -1 keeps the present height. Otherwise, a local y of 200, a height of 100 and an
        // offset of 10 give 260.
        if (place.y != -1) {
            const engine::Vec2 local = engine::Canvas::fromScreen(_rectTransform->node(), {0, place.y});
            y = local.y + _rectTransform->height() / 2 + _toolTipOffset;
        }
        _transfromPosition->setAnchoredPosition({place.x, y});
    }
    if (_backgroundRect) _backgroundRect->node().setLocalScale({place.isLeftDirection ? 1.0f : -1.0f, 1, 1});
    if (_tail) _tail->setAnchoredPosition({place.tailX, _tail->anchoredPosition().y});
    _title->setText(place.title);
    _description->setText(place.description);
    _boobleHendler->setActive(place.hasBubble);
    SetBoobleActivate(place.hasBubble);
}

void Boosters_Tooltip_Popup::SetBoobleActivate(bool active) {
    // _boobleHide is optional, and without it nothing is played.
    if (const auto& effect = active ? _boobleShow : _boobleHide) effect->Play();
}

}  // namespace Crossloom
