#pragma once

#include "effects/base_effect.h"

namespace Kestrova::Tillwick {

// Grows or shrinks a node from one scale to another. Playing it again brings the earlier play to its end
// first.
class ScaleTweenEffect final : public TweenBaseEffect {
    ENGINE_TYPE(ScaleTweenEffect, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    void disabled() override { _tween.pause(); }
    void Setup(engine::Node* transform, engine::Vec3 fromScale, engine::Vec3 toScale, float seconds);

private:
    void Scale();

    bool _useOvershot = false;
    engine::Ref<engine::Node> _transform;
    engine::Ref<BaseEffect> onStart, onComplete, onUpdate;
    engine::Vec3 FromScale, ToScale;
    engine::Tween _tween, _tweenDelay;
};

// The same along a drawn curve.
class ScaleCurveEffect final : public TweenBaseEffect {
    ENGINE_TYPE(ScaleCurveEffect, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    void disabled() override { _tween.pause(); }
    // So that one effect opens and closes something.
    void InvertScales();

private:
    void Scale();

    engine::Ref<engine::Node> _transform;
    engine::Ref<BaseEffect> onComplete;
    engine::Vec3 FromScale, ToScale;
    engine::Tween _tween, _tweenDelay;
};

}  // namespace Kestrova::Tillwick
