#pragma once

#include "effects/base_effect.h"
#include "engine/scene/node.h"

namespace engine {
class RectTransform;
}

namespace Kestrova::Tillwick {

// Moves a node to the place of another one.
class TransformMoveEffect : public TweenBaseEffect {
    ENGINE_TYPE(TransformMoveEffect, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    void Complete() override;
    using TweenBaseEffect::Interrupting;
    // Jumps to the end.
    void Interrupting() override;

    void SetMoveToPosition(engine::Vec3 position);
    void SetMoveFromPosition(engine::Vec3 position);
    void SetMoveToRect(engine::Node* target) { MoveToRect = target; }
    void SetMoveFromRect(engine::Node* origin) { FromRect = origin; }

private:
    // In the world, or in its parent.
    engine::Vec3 PlaceOf(const engine::Node& node) const;
    void PutAt(const engine::Node* target) const;
    void Move();

    engine::Ref<engine::Node> MoveToRect, FromRect, RectToMove;
    bool WorldOrLockal = true;
    engine::Tween _tweenDelay, _tweenMove;
};

// The same, but playing it once more on the way jumps to the end.
class RectTransitionMove final : public TransformMoveEffect {
    ENGINE_TYPE(RectTransitionMove, TransformMoveEffect)

public:
    using TransformMoveEffect::Play;
    void Play() override;
    void Complete() override;
    using TransformMoveEffect::Interrupting;
    void Interrupting() override;

private:
    bool _isMoved = false;
};

// Knocks a node towards the place of another one.
class PunchRectTransitionMove final : public TweenBaseEffect {
    ENGINE_TYPE(PunchRectTransitionMove, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    void Complete() override;

private:
    void Punch();

    engine::Ref<engine::Node> MoveToRect, FromRect, RectToMove;
    bool WorldOrLockal = true;
    engine::Tween _tweenDelay, _rectToMoveTween;
};

// Moves a rectangle to a place counted from its anchors, fast at first, and from wherever it is: something
// else may move it meanwhile.
class TranslateCurved final : public TweenBaseEffect {
    ENGINE_TYPE(TranslateCurved, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;
    // To another place, which it keeps; at zero it stays with the present one.
    void Play(engine::Vec3 value, bool forced) override;
    void Complete() override;
    using TweenBaseEffect::Interrupting;
    void Interrupting() override { _tweenDo.kill(); }

private:
    engine::RectTransform* Rect() const;
    void Step(float progress) const;

    engine::Vec3 ToMove;
    engine::Ref<engine::Node> GetTransform;
    engine::Ref<BaseEffect> onCompleteEffect, onStartEffect;
    engine::Tween _tweenDo;
};

}  // namespace Kestrova::Tillwick
