/*
 * Turns nodes in three ways: a punch that swings and settles, a turn shaped by a curve, and a
 * plain tween to a rotation that can loop. Each `Play` builds one tween and keeps its handle. The
 * curved turn depends on `started`, which stores the rotation that its later turns are measured
 * from.
 */
#include "effects/rotate_effects.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(PunchTweenRotate) {
    FIELD(ToRotate);
    FIELD(GetTransform);
    FIELD(vibrato);
    FIELD(elasticity);
}

void PunchTweenRotate::Play() {
    BaseEffect::Play();
    if (!GetTransform) return;
    _punchtween = glide::punchRotation(*GetTransform, ToRotate, Duration(), vibrato, elasticity)
                      .ease(EaseType)
                      .delay(delay)
                      .boundTo(*this);
}

// The node is brought to zero rotation, not to the one it had before the punch.
void PunchTweenRotate::Complete() {
    BaseEffect::Complete();
    if (GetTransform) glide::rotate(*GetTransform, {}, 0.05f);
}

ENGINE_DESCRIBE(RotateCurved) {
    FIELD(ToRotate);
    FIELD(GetTransform);
    OPTIONAL(_completeEffect);
}

void RotateCurved::started() {
    BaseEffect::started();
    // Taken once and not in each `Play`, so repeated turns begin from the same rotation and don't
    // add up.
    if (GetTransform) _startRotation = GetTransform->localEuler();
}

void RotateCurved::Play() {
    BaseEffect::Play();
    _tweenDo.kill();
    // The tween only counts from 0 to 1; `Turn` makes the angle from it. The earlier one is killed
    // first, so two don't write to the same node.
    _tweenDo = glide::value<float>(
        *this, [] { return 0.0f; }, [this](float progress) { Turn(progress); }, 1, Duration());
    _tweenDo.loops(GetLoops(), loopType).delay(Delay()).onComplete([this] {
        // With a next effect the node stays where the curve has left it. Without one it goes back
        // to its first rotation in 0.05 seconds.
        if (_completeEffect) {
            _completeEffect->Play();
        } else if (GetTransform) {
            glide::rotate(*GetTransform, _startRotation, 0.05f);
        }
    });
}

// If `ToRotate` is 90 on one axis and the curve gives 0.5, the node stands 45 degrees past its
// first rotation. A curve that ends at 0 brings it back by itself.
void RotateCurved::Turn(float progress) const {
    if (!GetTransform) return;
    GetTransform->setRotation(engine::Quaternion::fromEuler(_startRotation + ToRotate * curve.at(progress)));
}

ENGINE_DESCRIBE(RotateEffect) {
    FIELD(RotationTransform);
    FIELD(ToRotateVector);
    FIELD(isLockal);
    FIELD(_restarted);
}

void RotateEffect::Play() {
    BaseEffect::Play();
    if (isDebug) engine::logError("ColockRotate");
    if (!RotationTransform) return engine::logInfo("RotationTransform is empty");
    // The old tween has to go before the reset, or it could overwrite the zero rotation.
    if (_restarted) {
        _tween.kill();
        RotationTransform->setRotation({});
    }
    // The loop type alone decides this mode, for local and world rotation alike.
    const glide::Turn turn =
        loopType == engine::LoopType::Incremental ? glide::Turn::ByLocal : glide::Turn::Full;
    _tween = isLockal ? glide::rotateLocal(*RotationTransform, ToRotateVector, Duration(), turn)
                      : glide::rotate(*RotationTransform, ToRotateVector, Duration(), turn);
    _tween.loops(GetLoops(), loopType).ease(EaseType).boundTo(*this);
}

}  // namespace Kestrova::Tillwick
