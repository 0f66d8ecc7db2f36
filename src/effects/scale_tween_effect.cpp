/*
 * Scales a node from FromScale to ToScale after a delay and plays linked effects at the start, the
 * updates and the end. Play ends what an earlier call left and starts the delay, whose callback
 * runs Scale to build the tween. Both handles are kept in members, so that a later Play and
 * destroyed can end them, while disabled pauses only the scaling itself.
 */
#include "effects/scale_tween_effect.h"

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ScaleTweenEffect) {
    FIELD(_useOvershot);
    FIELD(_transform);
    FIELD(onStart);
    FIELD(onComplete);
    FIELD(onUpdate);
    FIELD(FromScale);
    FIELD(ToScale);
}

void ScaleTweenEffect::Play() {
    BaseEffect::Play();
    // In this order a Scale that runs while the delay is being ended has its new tween ended by
    // the next line.
    KillAndClear(_tweenDelay, true);
    KillAndClear(_tween, true);
    // The callback keeps a Ref and tests it when the delay is over, and calls Scale only if it is
    // still set.
    _tweenDelay = engine::glide::call(Delay(), [self = engine::Ref(this)] {
        if (self) self->Scale();
    });
}

void ScaleTweenEffect::Scale() {
    if (!_transform) return;
    _transform->setLocalScale(FromScale);
    const auto play = [](const engine::Ref<BaseEffect>& effect) {
        if (effect) effect->Play();
    };
    // A duration of 0 or less gives the final size and onComplete in this very call, without
    // onStart or onUpdate.
    if (Duration() <= 0) {
        _transform->setLocalScale(ToScale);
        return play(onComplete);
    }
    _tween = engine::glide::scale(*_transform, ToScale, Duration());
    _tween.loops(GetLoops(), LoopType()).unscaled(ignoreUpdate);
    if (_useOvershot) {
        _tween.ease(EaseType, overshot);
    } else {
        _tween.ease(EaseType);
    }
    _tween.onStart([this, play] { play(onStart); });
    if (onUpdate) _tween.onUpdate([this, play] { play(onUpdate); });
    _tween.onComplete([this, play] { play(onComplete); });
}

void ScaleTweenEffect::disabled() {
    _tween.pause();
}

void ScaleTweenEffect::destroyed() {
    KillAndClear(_tweenDelay);
    KillAndClear(_tween);
}

void ScaleTweenEffect::Setup(engine::Node* transform, engine::Vec3 fromScale, engine::Vec3 toScale,
                             float seconds) {
    _transform = transform;
    FromScale = fromScale;
    ToScale = toScale;
    SetDuration(seconds);
    EaseType = engine::Ease::OutQuart;
}

}  // namespace Kestrova::Tillwick
