/*
 * Effects that do one thing at the moment they are played: raise a bound event, update all
 * layouts, play another effect, or schedule a call on a popup. Each runs BaseEffect::Play() first
 * and then its own act.
 */
#include "effects/event_effects.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/ui/layout.h"
#include "host/api/am.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InvokeEventEffect) {
    FIELD(InvokedEvent);
}

void InvokeEventEffect::Play() {
    BaseEffect::Play();
    InvokedEvent.raise();
}

ENGINE_DESCRIBE(CanvasUpdateEffect) {}

void CanvasUpdateEffect::Play() {
    BaseEffect::Play();
    engine::layout::updateAll();
}

ENGINE_DESCRIBE(PlayOnEnableEffect) {
    FIELD(_effect);
    FIELD(_onDisable);
}

void PlayOnEnableEffect::Play() {
    BaseEffect::Play();
    PlayIfSet(_effect);
}

void PlayOnEnableEffect::enabled() {
    if (!_onDisable) Play();
}

void PlayOnEnableEffect::disabled() {
    if (_onDisable) Play();
}

ENGINE_DESCRIBE(PopupEffectPlayEffect) {
    FIELD(_popupID);
    FIELD(_popupMethodName);
}

void PopupEffectPlayEffect::Play() {
    BaseEffect::Play();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    Marrowtap::APopup* popup = popups ? popups->GetPopupByIdIfLoaded(_popupID) : nullptr;
    if (!popup || !popup->node().isActive()) return;
    // The delay is handed to the popup instead of being waited for here, so the checks above hold
    // for the moment of Play() only.
    engine::guarded("PopupEffectPlayEffect", [&] { popup->delayedCall(delay, _popupMethodName); });
}

}  // namespace Kestrova::Tillwick
