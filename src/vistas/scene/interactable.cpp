/*
 * Supplies the timed ways of changing state that the interactables share. Each ends in the virtual
 * SetState() of the subclass and leaves its tween in _animTween, where KillTweens() finds it.
 */
#include "vistas/scene/interactable.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(AInteractable) {
    FIELD(_changeStateAnimationType);
    FIELD(_easing);
    FIELD(_customCurve);
    OPERATION(SetState);
    OPERATION(SetStatePreview);
}

void AInteractable::SetStateAfter(float seconds, int stateIndex) {
    _animTween = engine::glide::call(*this, seconds, [this, stateIndex] { SetState(stateIndex); });
}

// Only Curve uses the drawn curve; every other type gets _easing.
engine::Tween AInteractable::Eased(engine::Tween tween) const {
    if (_changeStateAnimationType == ChangeStateAnimationEnum::Curve) return tween.ease(_customCurve);
    return tween.ease(_easing);
}

// With a duration of 1 the object is gone at 0.5, where SetState() switches it unseen, and is back
// at full size at 1.
void AInteractable::ScaleDownUpAnim(int stateIndex, float duration) {
    KillTweens();
    const float half = duration / 2;
    _animTween =
        engine::glide::scale(node(), 0, half).onComplete([self = engine::Ref(this), stateIndex, half] {
            if (!self) return;
            self->_animTween = engine::glide::scale(self->node(), 1, half);
            self->SetState(stateIndex);
        });
}

void AInteractable::DefaultAnimState(int stateIndex, float duration) {
    KillTweens();
    SetStateAfter(duration / 2, stateIndex);
}

}  // namespace Kestrova::Vistas
