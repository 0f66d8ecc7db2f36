#pragma once

#include "effects/base_effect.h"

namespace Kestrova::Tillwick {

// Shakes a node about its present turn. Then it stands upright.
class PunchTweenRotate final : public TweenBaseEffect {
    ENGINE_TYPE(PunchTweenRotate, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    void Complete() override;
    // For the completion, which comes after twice the duration.
    float Delay() override { return duration; }

private:
    engine::Vec3 ToRotate;
    engine::Ref<engine::Node> GetTransform;
    int vibrato = 10;
    float elasticity = 1;
    engine::Tween _punchtween;
};

// Turns a node along a drawn curve, beginning when its duration has passed once, and then plays another
// effect or turns it back.
class RotateCurved final : public TweenBaseEffect {
    ENGINE_TYPE(RotateCurved, TweenBaseEffect)

public:
    void started() override;
    using TweenBaseEffect::Play;
    void Play() override;
    float Delay() override { return duration; }

private:
    void Turn(float progress) const;

    engine::Vec3 ToRotate;  // where the curve is 1
    engine::Ref<engine::Node> GetTransform;
    engine::Ref<BaseEffect> _completeEffect;
    engine::Vec3 _startRotation;
    engine::Tween _tweenDo;
};

// Turns a node to some angles, or by them if it is incremental.
class RotateEffect final : public TweenBaseEffect {
    ENGINE_TYPE(RotateEffect, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;

private:
    engine::Ref<engine::Node> RotationTransform;
    engine::Vec3 ToRotateVector{1, 1, 1};
    bool isLockal = false, _restarted = false;  // from upright each time
    engine::Tween _tween;
};

}  // namespace Kestrova::Tillwick
