#pragma once

#include "effects/base_effect.h"
#include "engine/base/event.h"
#include "engine/scene/node.h"
#include "engine/scene/routine.h"

namespace Kestrova::Tillwick {

// Moves a node between two anchors with an ease for each axis, which bends the way into an arc, and turns and
// scales it. It can come back along the same arc.
class MoveByCurveEffect final : public BaseEffect {
    ENGINE_TYPE(MoveByCurveEffect, BaseEffect)

public:
    // Each time that a move begins, after its delay.
    engine::Event<> Started;

    void started() override;
    void disabled() override { KillAndClear(); }
    using BaseEffect::Play;
    void Play() override;
    // The ways back don't complete.
    void ReversePlay();
    void PlayForwardAndBack();
    void KillAndClear();
    using BaseEffect::Interrupting;
    void Interrupting() override;

    void SetStartAnchor(engine::Node* anchor) { startAnchor = anchor; }
    void SetEndAnchor(engine::Node* anchor) { endAnchor = anchor; }
    // From the beginning of the way there to that of the way back, which cuts a longer way short.
    float ForwardBackDelay() const { return forwardBackDelay; }

private:
    struct Pose {
        engine::Ref<engine::Node> anchor;
        engine::Vec3 euler, scale;
    };
    engine::Routine Animate(bool isBack, bool disableObjectOnEnd);
    engine::Routine ForwardAndReverseAnimate();

    engine::Ref<engine::Node> startAnchor, endAnchor, Target;
    engine::Ref<BaseEffect> StartEffect, EndEffect;
    engine::Ease xEase = engine::Ease::OutQuad, yEase = engine::Ease::InQuad;
    engine::Vec3 startScale, endScale, startEulerAngle, endEulerAngle;
    float forwardBackDelay = 0;
    bool disableObjectOnEnd = false;  // when it has come back
    bool enabledByStart = false;

    engine::Tween _tweenMoveX, _tweenMoveY, _tweenRotate, _tweenScale;  // of the way there
    engine::RoutineHandle _animateRoutine, _forwardAndReverseAnimateRoutine;
};

}  // namespace Kestrova::Tillwick
