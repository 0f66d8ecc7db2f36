#include "effects/animator_effects.h"

#include "engine/anim/animator.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ActivateAnimatorEffect) {
    FIELD(_transform);
    FIELD(_activate);
    FIELD(autoenable);
}

void ActivateAnimatorEffect::started() {
    if (!autoenable || !_transform) return;
    if (!_transform->get<engine::Animator>()) engine::logWarning("<color=red>ANIMATOR IS NULL!</color>");
    Activate();
}

void ActivateAnimatorEffect::Play() {
    BaseEffect::Play();
    if (Duration() > 0 || Delay() > 0) {
        _delaytween = Timer(Duration(), [this] { Activate(); }).delay(Delay());
    } else {
        Activate();
    }
}

void ActivateAnimatorEffect::Activate() const {
    engine::Animator* animator = _transform ? _transform->get<engine::Animator>() : nullptr;
    if (animator) animator->setEnabled(_activate);
}

ENGINE_DESCRIBE(AnimatorBoolEffect) {
    FIELD(_animator);
    FIELD(_paramName);
    FIELD(_state);
}

void AnimatorBoolEffect::Play() {
    BaseEffect::Play();
    if (_animator && _animator->isActive() && _animator->controller()) {
        _animator->setBool(_paramName, _state);
    } else {
        Reject(" has no running animator for " + _paramName);
    }
}

ENGINE_DESCRIBE(AnimatorSetStateEffect) {
    FIELD(_animator);
    FIELD(_statename);
    FIELD(_enableAnimator);
}

void AnimatorSetStateEffect::Play() {
    BaseEffect::Play();
    if (!_animator) return;
    if (delay == 0) {
        PlayInternal();
    } else if (node().isActive()) {
        _delayCoroutine = delayedCall(delay, [this] { PlayInternal(); });
    }
}

void AnimatorSetStateEffect::Play(float value) {
    BaseEffect::Play(value);
    if (_animator) _animator->setSpeed(value);
    Play();
}

void AnimatorSetStateEffect::PlayInternal() {
    if (!_animator) return;
    if (_enableAnimator) _animator->setEnabled(true);
    _animator->play(_statename);
}

void AnimatorSetStateEffect::Complete() {
    BaseEffect::Complete();
    if (_animator && _enableAnimator && duration != 0) _animator->setEnabled(false);
}

bool AnimatorSetStateEffect::IsValid(const std::string&) {
    const bool hasAnimator = _animator || Reject(" _animator is NULL");
    const bool hasState = !_statename.empty() || Reject(" cantains empty states");
    return hasAnimator && hasState;
}

}  // namespace Kestrova::Tillwick
