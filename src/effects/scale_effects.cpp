/*
 * Scales a node from one size to another after a delay, either with a named ease or along a curve,
 * and plays linked effects on the way. Both effects take the same path: Play puts Scale on a
 * timer, and Scale sets the first size and starts the tween to the second. Setup and InvertScales
 * only change stored values, so a Scale that is still waiting uses the new sizes.
 */
#include "effects/scale_effects.h"

#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(ScaleTweenEffect) {
    FIELD(_useOvershot);
    FIELD(_transform);
    OPTIONAL(onStart);
    OPTIONAL(onComplete);
    OPTIONAL(onUpdate);
    FIELD(FromScale);
    FIELD(ToScale);
}

void ScaleTweenEffect::Play() {
    BaseEffect::Play();
    // The delay goes before the tween: if ending it runs Scale, that creates a new _tween, which
    // the next line then ends too.
    KillAndClear(_tweenDelay, true);
    KillAndClear(_tween, true);
    _tweenDelay = glide::call(*this, Delay(), [this] { Scale(); });
}

void ScaleTweenEffect::Scale() {
    if (!_transform) return;
    _transform->setLocalScale(FromScale);
    // Without a duration there is no tween: the node jumps to ToScale and onComplete follows at
    // once, while onStart and onUpdate are left out.
    if (Duration() <= 0) {
        _transform->setLocalScale(ToScale);
        return PlayIfSet(onComplete);
    }
    _tween = glide::scale(*_transform, ToScale, Duration()).loops(GetLoops(), loopType).boundTo(*this);
    _tween.ease(EaseType, _useOvershot ? overshot : engine::defaultOvershoot);
    _tween.onStart([this] { PlayIfSet(onStart); });
    if (onUpdate) _tween.onUpdate([this] { PlayIfSet(onUpdate); });
    _tween.onComplete([this] { PlayIfSet(onComplete); });
}

void ScaleTweenEffect::Setup(engine::Node* transform, engine::Vec3 fromScale, engine::Vec3 toScale,
                             float seconds) {
    _transform = transform;
    FromScale = fromScale;
    ToScale = toScale;
    SetDuration(seconds);
    EaseType = engine::Ease::OutQuart;
}

ENGINE_DESCRIBE(ScaleCurveEffect) {
    FIELD(_transform);
    OPTIONAL(onComplete);
    FIELD(FromScale);
    FIELD(ToScale);
    OPERATION(InvertScales);
}

void ScaleCurveEffect::Play() {
    BaseEffect::Play();
    _tweenDelay = glide::call(*this, Delay(), [this] { Scale(); });
}

void ScaleCurveEffect::Scale() {
    if (!_transform) return engine::logWarning("GetTransform is Empty");
    _transform->setLocalScale(FromScale);
    if (Duration() <= 0) {
        _transform->setLocalScale(ToScale);
        return PlayIfSet(onComplete);
    }
    _tween = glide::scale(*_transform, ToScale, Duration()).loops(GetLoops()).boundTo(*this);
    // An empty curve isn't passed on; the tween then keeps the ease it was created with.
    if (!curve.isEmpty()) _tween.ease(curve);
    _tween.onComplete([this] { PlayIfSet(onComplete); });
}

// With scales 0 and 1, the next play after one call runs from 1 to 0, and a second call restores
// the first direction.
void ScaleCurveEffect::InvertScales() {
    std::swap(FromScale, ToScale);
}

}  // namespace Kestrova::Tillwick
