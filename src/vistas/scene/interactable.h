#pragma once

#include <vector>

#include "engine/base/enum.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"

// Interactables: small components that each switch one thing about an object of the farm by the number of its state,
// such as its colour or its place. Scene data says who calls them.

namespace Kestrova::Vistas {

ENGINE_ENUM(ChangeStateAnimationEnum, int, None, ScaleDownScaleUp, Tween, Curve, CrossFade)

class AInteractable : public engine::Component {
    ENGINE_TYPE(AInteractable, engine::Component)

public:
    // At once.
    virtual void SetState(int stateIndex) {}
    virtual void AnimateState(int stateIndex, float duration) {}
    // Chooses the state without showing it.
    virtual void SetStatePreview(int stateIndex) {}
    // Shrinks the object to nothing, switches it and lets it grow again.
    void ScaleDownUpAnim(int stateIndex, float duration);
    // Switches after half of the time.
    void DefaultAnimState(int stateIndex, float duration);
    void KillTweens() { _animTween.kill(); }

protected:
    void SetStateAfter(float seconds, int stateIndex);
    // With the ease of `Tween` or the drawn one of `Curve`.
    engine::Tween Eased(engine::Tween tween) const;
    bool IsTweened() const {
        return _changeStateAnimationType == ChangeStateAnimationEnum::Tween ||
               _changeStateAnimationType == ChangeStateAnimationEnum::Curve;
    }

    ChangeStateAnimationEnum _changeStateAnimationType = ChangeStateAnimationEnum::None;
    engine::Ease _easing = engine::Ease::Linear;
    engine::Curve _customCurve;
    engine::Tween _animTween;  // the one that was started last
};

// T is what a state selects. The value that was selected last stays, and is shown again for a state without one.
template <class T>
class AInteractableVistasObject : public AInteractable {
public:
    const T& CurrentVariant() const { return _currentVariant; }

protected:
    template <class Settings>
    void Select(const Settings& variants, int stateIndex) {
        if (Has(variants, stateIndex))
            _currentVariant = variants[static_cast<std::size_t>(stateIndex)].stateObject;
    }
    template <class Settings>
    static bool Has(const Settings& variants, int stateIndex) {
        return stateIndex >= 0 && stateIndex < static_cast<int>(variants.size());
    }

    T _currentVariant{};
};

}  // namespace Kestrova::Vistas
