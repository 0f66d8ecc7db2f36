/*
 * Flies a node between two places along a curve, and plays volleys of such flights. Play() puts
 * the node at its start and waits for the delay, Fly() sets the first pose and picks the middle
 * point, Step() places, scales and turns the node as the progress runs from 0 to 1, and Arrive()
 * and Finish() end the flight. With both anchors set, the ends are read from them in each step;
 * otherwise both come from the places stored in _initPos and _endPos.
 */
#include "effects/move_by_arc_effect.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {
namespace {

using engine::Vec3;

// Quadratic Bézier curve: it starts at `from`, ends at `to` and is drawn towards `middle` without
// generally passing through it. With 0, 10 and 0 at t = 0.5, the inner values are 5 and 5, so the
// curve peaks at 5, half the height of the middle.
Vec3 Bend(Vec3 from, Vec3 middle, Vec3 to, float t) {
    return engine::lerp(engine::lerp(from, middle, t), engine::lerp(middle, to, t), t);
}

}  // namespace

ENGINE_DESCRIBE(MoveByArcEffect) {
    FIELD(delayDissable);
    FIELD(disableOnComplete);
    FIELD(disableOnStart);
    FIELD(_transform);
    OPTIONAL(_target);
    OPTIONAL(_origin);
    FIELD(_useMiddle);
    FIELD(_isMiddleScale);
    FIELD(_middle);
    FIELD(_middleRandom);
    FIELD(isScaled);
    FIELD(_startScale);
    FIELD(_middleScale);
    FIELD(_endScale);
    FIELD(_startEulerAngle);
    FIELD(_endEulerAngle);
    OPTIONAL(_onStartEffect);
    OPTIONAL(_onCompleteEffect);
}

void MoveByArcEffect::started() {
    if (disableOnStart && _transform) _transform->setActive(false);
    if (_target) _endPos = _target->position();
    if (_origin) _initPos = _origin->position();
}

void MoveByArcEffect::SetStartAnchor(engine::Node* anchor) {
    _origin = anchor;
    if (anchor) _initPos = anchor->position();
}

void MoveByArcEffect::SetEndAnchor(engine::Node* anchor) {
    _target = anchor;
    if (anchor) _endPos = anchor->position();
}

void MoveByArcEffect::SetScale(Vec3 startScale, Vec3 middleScale, Vec3 endScale, bool isscaled,
                               bool isMiddleScale) {
    _startScale = startScale;
    _middleScale = middleScale;
    _endScale = endScale;
    isScaled = isscaled;
    _isMiddleScale = isMiddleScale;
}

// The random part is drawn here and not in Play(), so repeated flights start at the same angle. A
// start of 10 with a spread of 5 gives something from 5 to 15.
void MoveByArcEffect::SetRotationAngles(Vec3 startAngle, Vec3 endAngle, Vec3 randomStartEulerAngle) {
    engine::Random& random = engine::Random::common();
    _startEulerAngle.x = startAngle.x + random.range(-randomStartEulerAngle.x, randomStartEulerAngle.x);
    _startEulerAngle.y = startAngle.y + random.range(-randomStartEulerAngle.y, randomStartEulerAngle.y);
    _startEulerAngle.z = startAngle.z + random.range(-randomStartEulerAngle.z, randomStartEulerAngle.z);
    _endEulerAngle = endAngle;
}

void MoveByArcEffect::SetStartState() {
    if (!_transform) return;
    _transform->setLocalPosition({});
    _transform->setActive(true);
}

// Doesn't call BaseEffect::Play(); Finish() invokes the completion action once the flight and the
// wait after it are over.
void MoveByArcEffect::Play() {
    if (hasEnded()) return;
    if (!_transform) _transform = &node();
    // Without a start anchor the flight begins where the object is.
    _transform->setPosition(_origin ? _origin->position() : _transform->position());
    if (!_origin) _initPos = _transform->position();
    After(Delay(), _tweenDelay, [this] { Fly(); });
}

void MoveByArcEffect::Play(float newDelay, float newDuration) {
    delay = newDelay;
    duration = newDuration;
    Play();
}

void MoveByArcEffect::Play(Vec3, bool) {
    if (hasEnded()) return;
    if (!_transform) _transform = &node();
    _transform->setPosition(_initPos);
    After(Delay(), _tweenDelay, [this] { Fly(); });
}

void MoveByArcEffect::Fly() {
    if (!_transform) return;
    _transform->setActive(true);
    if (isScaled) _transform->setLocalScale(_startScale);
    _transform->setRotation(engine::Quaternion::fromEuler(_startEulerAngle));
    engine::Random& random = engine::Random::common();
    const float x = random.range(-_middleRandom.x, _middleRandom.x);
    const float y = random.range(-_middleRandom.y, _middleRandom.y);
    const Vec3 from = _target && _origin ? _origin->position() : _initPos;
    const Vec3 to = _target && _origin ? _target->position() : _endPos;
    // What has no middle of its own takes the way's. Who is there already stays.
    const Vec3 middle = _middle == Vec3() ? engine::lerp(from, to, 0.5f) : _middle;
    // Drawn once for a flight, so the curve doesn't jitter while Step() reads the ends anew. From
    // (0, 0) to (10, 4) with no _middle, the point is (5, 2) plus the random offset.
    _middleRand = from == to ? to : Vec3{middle.x + x, middle.y + y, 0};

    // The getter below reads this, and an earlier flight may have left it at 1.
    _progress = 0;
    _tweenMove = engine::glide::value(
        *this, [this] { return _progress; }, [this](float progress) { Step(_progress = progress); }, 1.0f,
        duration);
    ApplyEase(_tweenMove);
    _tweenMove.onStart([this] { PlayIfSet(_onStartEffect); });
    _tweenMove.onComplete([this] { Arrive(); });
}

void MoveByArcEffect::Step(float progress) {
    if (!_transform) return;
    // An ease may give values beyond 0 and 1; held at the ends, the object doesn't fly past its
    // target.
    const float t = std::clamp(progress, 0.0f, 1.0f);
    const bool hasAnchors = _target && _origin;
    const Vec3 from = hasAnchors ? _origin->position() : _initPos;
    const Vec3 to = hasAnchors ? _target->position() : _endPos;
    _transform->setPosition(_useMiddle ? Bend(from, _middleRand, to, t) : engine::lerp(from, to, t));
    if (isScaled) {
        _transform->setLocalScale(_isMiddleScale ? Bend(_startScale, _middleScale, _endScale, t)
                                                 : engine::lerp(_startScale, _endScale, t));
    }
    _transform->setRotation(engine::Quaternion::fromEuler(engine::lerp(_startEulerAngle, _endEulerAngle, t)));
}

// The completion effect plays on arrival, while hiding the object and the completion action wait
// for delayDissable more.
void MoveByArcEffect::Arrive() {
    PlayIfSet(_onCompleteEffect);
    After(delayDissable, _tweenDelayDissable, [this] { Finish(); });
}

void MoveByArcEffect::Finish() {
    if (disableOnComplete && _transform) _transform->setActive(false);
    OnCompleteAction().Invoke();
}

// Stops the flight, or either wait, without the completion action. The object stays where it is,
// but is hidden if it would have been at the end.
void MoveByArcEffect::Interrupting() {
    for (engine::Tween* tween : {&_tweenMove, &_tweenDelay, &_tweenDelayDissable}) tween->kill();
    if (disableOnComplete && _transform) _transform->setActive(false);
    if (_onCompleteEffect) _onCompleteEffect->Interrupting();
}

ENGINE_DESCRIBE(MoveByArcSetupListEffect) {
    FIELD(moveByArcEffects);
    FIELD(_delayRow);
    FIELD(_durationRow);
    FIELD(_setOnlyEnabled);
}

void MoveByArcSetupListEffect::Play() {
    BaseEffect::Play();
    // A missing entry keeps its turn: at a row delay of 0.1, the third arc starts after 0.2
    // seconds whether or not the second exists. The arcs also store the delay and duration they
    // get here.
    for (std::size_t i = 0; i < moveByArcEffects.size(); ++i) {
        if (moveByArcEffects[i]) moveByArcEffects[i]->Play(_delayRow * static_cast<float>(i), _durationRow);
    }
}

void MoveByArcSetupListEffect::SetupRowDelays() {
    for (std::size_t i = 0; i < moveByArcEffects.size(); ++i) {
        const auto& arc = moveByArcEffects[i];
        if (!arc || (_setOnlyEnabled && !arc->node().isSelfActive())) continue;
        arc->SetDelay(_delayRow * static_cast<float>(i));
        arc->SetDuration(_durationRow);
    }
}

void MoveByArcSetupListEffect::SetStartAnchor(engine::Node* anchor) {
    for (const auto& arc : moveByArcEffects) {
        if (arc) arc->SetStartAnchor(anchor);
    }
}

void MoveByArcSetupListEffect::SetEndAnchor(engine::Node* anchor) {
    for (const auto& arc : moveByArcEffects) {
        if (arc) arc->SetEndAnchor(anchor);
    }
}

}  // namespace Kestrova::Tillwick
