#include "effects/event_effects.h"

#include "engine/base/type_builder.h"
#include "engine/ui/layout.h"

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

}  // namespace Kestrova::Tillwick
