#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/scene/routine.h"

namespace engine {
class Animator;
}

namespace Kestrova::Tillwick {

// Switches the animator of a node on or off.
class ActivateAnimatorEffect final : public BaseEffect {
    ENGINE_TYPE(ActivateAnimatorEffect, BaseEffect)

public:
    void started() override;
    using BaseEffect::Play;
    void Play() override;

private:
    void Activate() const;

    engine::Ref<engine::Node> _transform;
    bool _activate = false;
    bool autoenable = false;  // also when the component starts
    engine::Tween _delaytween;
};

// Sets a flag of an animator.
class AnimatorBoolEffect final : public BaseEffect {
    ENGINE_TYPE(AnimatorBoolEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;

private:
    engine::Ref<engine::Animator> _animator;
    std::string _paramName;
    bool _state = false;
};

// Plays a state of an animator from its start.
class AnimatorSetStateEffect final : public BaseEffect {
    ENGINE_TYPE(AnimatorSetStateEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    // At a multiple of its speed.
    void Play(float value) override;
    void Complete() override;
    using BaseEffect::Interrupting;
    void Interrupting() override { stopRoutine(_delayCoroutine); }
    bool IsValid(const std::string& sender) override;

private:
    void PlayInternal();

    engine::Ref<engine::Animator> _animator;
    std::string _statename;
    bool _enableAnimator = false;  // on for the time of the effect
    engine::RoutineHandle _delayCoroutine;
};

}  // namespace Kestrova::Tillwick
