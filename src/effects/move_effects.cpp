/*
 * Moves nodes to places given by other nodes, or a rectangle to an anchored position. Play() lets
 * the delay pass in a tween before the movement starts. An interruption differs by class:
 * TransformMoveEffect jumps to its target, while TranslateCurved stops where it is.
 * RectTransitionMove adds a flag to the former, so that a second Play() on the way turns into that
 * jump.
 */
#include "effects/move_effects.h"

#include <algorithm>
#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TransformMoveEffect) {
    FIELD(MoveToRect);
    OPTIONAL(FromRect);
    FIELD(RectToMove);
    FIELD(WorldOrLockal);
}

engine::Vec3 TransformMoveEffect::PlaceOf(const engine::Node& node) const {
    return WorldOrLockal ? node.position() : node.localPosition();
}

void TransformMoveEffect::PutAt(const engine::Node* target) const {
    if (!target || !RectToMove) return;
    WorldOrLockal ? RectToMove->setPosition(target->position())
                  : RectToMove->setLocalPosition(target->localPosition());
}

void TransformMoveEffect::Play() {
    BaseEffect::Play();
    PutAt(FromRect.get());
    if (delay > 0) _tweenDelay.kill();
    After(Delay(), _tweenDelay, [this] { Move(); });
}

void TransformMoveEffect::Move() {
    _tweenMove.kill();
    if (!RectToMove || !MoveToRect) return;
    if (duration <= 0) return RectToMove->setPosition(MoveToRect->position());
    // Read once, so the tween doesn't follow a target that moves; Complete() reads the place anew
    // and puts the node there.
    const engine::Vec3 to = PlaceOf(*MoveToRect);
    _tweenMove = WorldOrLockal ? glide::move(*RectToMove, to, Duration())
                               : glide::moveLocal(*RectToMove, to, Duration());
    ApplyEase(_tweenMove, overshot);
    if (EaseOrCurve) _tweenMove.loops(GetLoops(), loopType);
    _tweenMove.unscaled(ignoreUpdate).boundTo(*this);
}

void TransformMoveEffect::Complete() {
    BaseEffect::Complete();
    PutAt(MoveToRect.get());
}

void TransformMoveEffect::Interrupting() {
    _tweenDelay.kill();
    _tweenMove.kill();
    PutAt(MoveToRect.get());
}

// Moves the target node itself, along with whatever hangs below it.
void TransformMoveEffect::SetMoveToPosition(engine::Vec3 position) {
    if (MoveToRect) MoveToRect->setPosition(position);
}

void TransformMoveEffect::SetMoveFromPosition(engine::Vec3 position) {
    if (FromRect) FromRect->setPosition(position);
}

ENGINE_DESCRIBE(RectTransitionMove) {}

void RectTransitionMove::Play() {
    // The flag holds from Play() to Complete() or Interrupting(), so calls in quick succession
    // alternate: the first moves, the second jumps to the end, the third moves again.
    if (_isMoved) return Interrupting();
    TransformMoveEffect::Play();
    _isMoved = true;
}

void RectTransitionMove::Complete() {
    _isMoved = false;
    TransformMoveEffect::Complete();
}

void RectTransitionMove::Interrupting() {
    _isMoved = false;
    TransformMoveEffect::Interrupting();
}

ENGINE_DESCRIBE(PunchRectTransitionMove) {
    FIELD(MoveToRect);
    FIELD(FromRect);
    FIELD(RectToMove);
    FIELD(WorldOrLockal);
}

void PunchRectTransitionMove::Play() {
    BaseEffect::Play();
    _tweenDelay = glide::call(*this, Delay(), [this] { Punch(); });
}

void PunchRectTransitionMove::Punch() {
    if (!RectToMove || !MoveToRect) return;
    // The place serves as the offset of the knock and isn't measured from RectToMove: a target at
    // (0, 20, 0) knocks by 20 along y.
    const engine::Vec3 by = WorldOrLockal ? MoveToRect->position() : MoveToRect->localPosition();
    _rectToMoveTween = glide::punchPosition(*RectToMove, by, Duration());
    ApplyEase(_rectToMoveTween, overshot);
    _rectToMoveTween.unscaled(ignoreUpdate).boundTo(*this);
}

void PunchRectTransitionMove::Complete() {
    BaseEffect::Complete();
    if (!RectToMove || !FromRect) return;
    // Brings the node to FromRect almost at once; without a FromRect it stays where the punch left
    // it.
    _rectToMoveTween = glide::move(*RectToMove, FromRect->position(), 0.01f).boundTo(*this);
}

ENGINE_DESCRIBE(TranslateCurved) {
    FIELD(ToMove);
    FIELD(GetTransform);
    OPTIONAL(onCompleteEffect);
    OPTIONAL(onStartEffect);
}

engine::RectTransform* TranslateCurved::Rect() const {
    return GetTransform ? GetTransform->rectangle() : nullptr;
}

// A forced call jumps there without tween, delay or effects.
void TranslateCurved::Play(engine::Vec3 value, bool forced) {
    if (value != engine::Vec3()) ToMove = value;
    if (!forced) return Play();
    if (engine::RectTransform* rect = Rect()) rect->setAnchoredPosition(ToMove.xy());
}

void TranslateCurved::Play() {
    // An earlier run would go on pulling at the rectangle too.
    Interrupting();
    _tweenDo = glide::value<float>(
        *this, [] { return 0.0f; }, [this](float progress) { Step(progress); }, 1, Duration());
    _tweenDo.delay(delay).onStart([this] { PlayIfSet(onStartEffect); }).onComplete([this] {
        PlayIfSet(onCompleteEffect);
    });
    // Last, so that the way's last step comes before the completion of the same moment, which stops it.
    BaseEffect::Play();
}

void TranslateCurved::Step(float progress) const {
    engine::RectTransform* rect = Rect();
    if (!rect) return;
    // A growing share of the way that is left.
    rect->setAnchoredPosition(
        engine::lerp(rect->anchoredPosition(), ToMove.xy(), std::clamp(progress, 0.0f, 1.0f)));
}

void TranslateCurved::Complete() {
    BaseEffect::Complete();
    Interrupting();
}

}  // namespace Kestrova::Tillwick
