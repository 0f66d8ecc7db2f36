/*
 * Shows, hides, flips or destroys scene nodes as effects. Playing a SwitchEffect waits for Delay()
 * and then calls Apply(), where the work of the derived type is done. Its waits are kept in
 * _tweenDelay and _tweenDo, so that StopWaiting() can end them.
 */
#include "effects/activation_effects.h"

#include <utility>

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SwitchEffect) {
    OPTIONAL(_transform);
}

void SwitchEffect::Play() {
    BaseEffect::Play();
    After(Delay(), _tweenDelay, [this] { Apply(); });
}

bool SwitchEffect::IsValid(const std::string&) {
    return _transform || Reject(" GetTransform is NULL");
}

void SwitchEffect::Switch(bool on) const {
    if (_transform) _transform->setActive(on);
}

void SwitchEffect::ShowForDuration() {
    Switch(true);
    // With a duration of 0 no timer is set and the node stays on.
    if (Duration() > 0) _tweenDo = Timer(Duration(), [this] { Switch(false); });
}

void SwitchEffect::AfterDuration(std::function<void()> work) {
    const float seconds = Duration();
    if (seconds > 0) {
        _tweenDo = Timer(seconds, std::move(work));
    } else {
        work();
    }
}

void SwitchEffect::StopWaiting() {
    _tweenDo.kill();
    _tweenDelay.kill();
}

ENGINE_DESCRIBE(ActivateEffect) {}
ENGINE_DESCRIBE(ActivateEffectLocation) {}

void ActivateEffect::Interrupting() {
    StopWaiting();
    Switch(false);
}

ENGINE_DESCRIBE(ActivateDeactivateEffectLocation) {
    FIELD(_deactivateDelay);
}

void ActivateDeactivateEffectLocation::Apply() {
    Switch(true);
    if (Duration() <= 0) return;
    _tweenDo = Timer(Duration(), [this] {
        // The second wait takes the place of the first in _tweenDo, so StopWaiting() reaches it
        // too. With a duration of 2 and a delay of 1, the node goes off 3 seconds after Apply().
        _tweenDo = engine::glide::call(*this, _deactivateDelay, [this] { Switch(false); });
    });
}

ENGINE_DESCRIBE(DeactivateEffect) {}
ENGINE_DESCRIBE(DeactivateEffectLocation) {}

void DeactivateEffect::Apply() {
    AfterDuration([this] { Switch(false); });
}

// An interruption still ends with the node off, without the rest of the wait.
void DeactivateEffect::Interrupting() {
    StopWaiting();
    Switch(false);
}

ENGINE_DESCRIBE(RandomActivateEffect) {
    FIELD(_lowDelay);
    FIELD(_highDelay);
}

// Draws a new number at each call and overwrites delay with it, so two calls may give different
// waits.
float RandomActivateEffect::Delay() {
    return delay = engine::Random::common().range(_lowDelay, _highDelay);
}

void RandomActivateEffect::Play() {
    BaseEffect::Play();
    After(delay > 0 ? Delay() : 0, _tweenDelay, [this] { Apply(); });
}

ENGINE_DESCRIBE(DestroyEffect) {
    FIELD(_rootGo);
}

void DestroyEffect::Play() {
    BaseEffect::Play();
    // Captures the node and not this, so the call does not need the effect to live until then. The
    // node itself is checked when the time comes.
    const auto destroy = [root = _rootGo] {
        if (root) root->destroy();
    };
    engine::glide::call(Duration(), destroy).unscaled(false);
}

bool DestroyEffect::IsValid(const std::string&) {
    return _rootGo || Reject(" Root_SceneNode is NULL");
}

ENGINE_DESCRIBE(FlippEffect) {
    FIELD(_transfrom);
    FIELD(_flipp);
    OPERATION(Flipp);
}

void FlippEffect::Play() {
    BaseEffect::Play();
    Play(_flipp);
}

void FlippEffect::Play(bool forward) {
    BaseEffect::Play(forward);
    // Sets the whole scale, not just its sign: x becomes -1 or 1, and y and z become 1.
    if (_transfrom) _transfrom->setLocalScale({forward ? -1.0f : 1.0f, 1, 1});
}

bool FlippEffect::IsValid(const std::string&) {
    return _transfrom || Reject(" _transfrom is NULL");
}

}  // namespace Kestrova::Tillwick
