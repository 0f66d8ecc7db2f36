/*
 * Moves Target between two anchors with separate tweens for x, y, rotation and scale, run by the
 * routine Animate(). It sets the first pose, waits for the delay, starts the tweens and returns
 * without waiting for them. The way there keeps its tweens in members, so that KillAndClear() can
 * stop them; those of the way back run on.
 */
#include "effects/move_by_curve_effect.h"

#include <utility>

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(MoveByCurveEffect) {
    FIELD(startAnchor);
    FIELD(endAnchor);
    FIELD(Target);
    OPTIONAL(StartEffect);
    OPTIONAL(EndEffect);
    FIELD(xEase);
    FIELD(yEase);
    FIELD(startScale);
    FIELD(endScale);
    FIELD(startEulerAngle);
    FIELD(endEulerAngle);
    FIELD(forwardBackDelay);
    FIELD(disableObjectOnEnd);
    FIELD(enabledByStart);
    OPERATION(ReversePlay);
    OPERATION(PlayForwardAndBack);
}

void MoveByCurveEffect::started() {
    BaseEffect::started();
    if (Target) Target->setActive(enabledByStart);
}

void MoveByCurveEffect::Play() {
    BaseEffect::Play();
    if (node().isActive()) _animateRoutine = startRoutine(Animate(false, false));
}

void MoveByCurveEffect::ReversePlay() {
    if (node().isActive()) startRoutine(Animate(true, false));
}

void MoveByCurveEffect::PlayForwardAndBack() {
    if (node().isActive()) _forwardAndReverseAnimateRoutine = startRoutine(ForwardAndReverseAnimate());
}

engine::Routine MoveByCurveEffect::ForwardAndReverseAnimate() {
    co_await Animate(false, false);
    // Animate() is over once its tweens have begun, so this wait overlaps the way there. With a
    // duration of 0.4 and a wait of 1, Target rests for 0.6 seconds.
    co_await engine::waitSeconds(forwardBackDelay);
    co_await Animate(true, disableObjectOnEnd);
}

engine::Routine MoveByCurveEffect::Animate(bool isBack, bool disableOnEnd) {
    Pose from{startAnchor, startEulerAngle, startScale}, to{endAnchor, endEulerAngle, endScale};
    if (isBack) std::swap(from, to);
    // A way there can do without an end anchor: Target is posed and shown, and Started is raised,
    // but nothing moves.
    if (!Target || !from.anchor || (isBack && !to.anchor)) co_return;
    Target->setPosition(from.anchor->position());
    Target->setRotation(engine::Quaternion::fromEuler(from.euler));
    Target->setLocalScale(from.scale);
    co_await engine::waitSeconds(delay);

    PlayIfSet(StartEffect);
    if (!Target) co_return;
    Target->setActive(true);
    if (to.anchor) {
        const engine::Vec3 end = to.anchor->position();
        // The eases change places on the way back to retrace the arc. By default, half the time
        // there gives x 75% and y 25%; after half the time back, x has returned 25% and y 75%,
        // which is the same point.
        engine::Tween x = glide::moveX(*Target, end.x, duration).ease(isBack ? yEase : xEase);
        engine::Tween y = glide::moveY(*Target, end.y, duration).ease(isBack ? xEase : yEase);
        engine::Tween turn = glide::rotate(*Target, to.euler, duration);
        engine::Tween size = glide::scale(*Target, to.scale, duration);
        // A way back reaches its end also without this component.
        y.onComplete([target = Target, effect = EndEffect, disableOnEnd] {
            PlayIfSet(effect);
            if (target) target->setActive(!disableOnEnd);
        });
        if (!isBack) {
            _tweenMoveX = x.boundTo(*this);
            _tweenMoveY = y.boundTo(*this);
            _tweenRotate = turn.boundTo(*this);
            _tweenScale = size.boundTo(*this);
        }
    }
    Started.raise();
}

void MoveByCurveEffect::KillAndClear() {
    for (engine::Tween* tween : {&_tweenMoveX, &_tweenMoveY, &_tweenRotate, &_tweenScale}) tween->kill();
    stopRoutine(_forwardAndReverseAnimateRoutine);
    stopRoutine(_animateRoutine);
}

void MoveByCurveEffect::Interrupting() {
    KillAndClear();
    // Brings Target's visibility back to enabledByStart.
    started();
}

}  // namespace Kestrova::Tillwick
