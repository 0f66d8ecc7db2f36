#pragma once

#include <vector>

#include "effects/base_effect.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// Flies an object from one anchor to another on a curve through a middle point, and scales and turns it on
// the way. It follows anchors that move. The flight of letters and rewards.
class MoveByArcEffect : public TweenBaseEffect, public IBaseEffectTarget {
    ENGINE_TYPE(MoveByArcEffect, TweenBaseEffect)

public:
    MoveByArcEffect() = default;

    void started() override;
    using TweenBaseEffect::Play;
    void Play() override;
    void Play(float delay, float duration) override;
    // From the stored start place.
    void Play(engine::Vec3 vector3, bool forced) override;
    using TweenBaseEffect::Interrupting;
    void Interrupting() override;

    engine::Node* StartAnchor() const { return _origin.get(); }
    void SetStartAnchor(engine::Node* anchor);
    void SetEndAnchor(engine::Node* anchor);
    engine::Node* Target() const { return _target.get(); }
    // The stored end place stays as it was.
    void SetTarget(engine::Node* target) override { _target = target; }
    engine::Node* AnimatedTransform() const { return _transform.get(); }
    void SetAnimatedTransform(engine::Node* node) { _transform = node; }
    engine::Vec3 Middle() const { return _middle; }
    void SetMiddle(engine::Vec3 middle) { _middle = middle; }
    void SetMiddleRandom(engine::Vec3 atMost) { _middleRandom = atMost; }
    bool UseMiddle() const { return _useMiddle; }
    void SetUseMiddle(bool use) { _useMiddle = use; }
    void SetOnStartEffect(BaseEffect* effect) { _onStartEffect = effect; }
    void SetOnCompleteEffect(BaseEffect* effect) { _onCompleteEffect = effect; }
    void SetScale(engine::Vec3 startScale, engine::Vec3 middleScale, engine::Vec3 endScale, bool isscaled,
                  bool isMiddleScale);
    void SetRotationAngles(engine::Vec3 startAngle, engine::Vec3 endAngle,
                           engine::Vec3 randomStartEulerAngle);
    void SetStartState();

private:
    void Fly();
    void Step(float progress);
    void Arrive();
    void Finish();

    float delayDissable = 0;
    bool disableOnComplete = false;
    bool disableOnStart = true;
    engine::Ref<engine::Node> _transform, _target, _origin;
    bool _useMiddle = true;
    bool _isMiddleScale = false;
    engine::Vec3 _middle, _middleRandom;
    bool isScaled = true;
    engine::Vec3 _startScale{1, 1, 1}, _middleScale{1, 1, 1}, _endScale{1, 1, 1};
    engine::Vec3 _startEulerAngle, _endEulerAngle;
    engine::Ref<BaseEffect> _onStartEffect, _onCompleteEffect;

    engine::Tween _tweenMove, _tweenDelay, _tweenDelayDissable;
    engine::Vec3 _middleRand, _endPos, _initPos;
    float _progress = 0;
};

// Plays a list of arc moves as a volley, each a little after the one before.
class MoveByArcSetupListEffect final : public BaseEffect {
    ENGINE_TYPE(MoveByArcSetupListEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void SetupRowDelays();
    void SetStartAnchor(engine::Node* anchor);
    void SetEndAnchor(engine::Node* anchor);

private:
    std::vector<engine::Ref<MoveByArcEffect>> moveByArcEffects;
    float _delayRow = 0.1f;
    float _durationRow = 0.4f;
    bool _setOnlyEnabled = false;
};

}  // namespace Kestrova::Tillwick
