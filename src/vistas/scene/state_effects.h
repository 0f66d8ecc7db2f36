#pragma once

#include <vector>

#include "effects/base_effect.h"

namespace Kestrova::Vistas {

class DefaultTaskContainer;

// One state of a thing that the player restores: what plays while the thing is in it, while it changes to it, and when
// it leaves it.
class TaskItemAnimBehaviour final : public Tillwick::BaseEffect {
    ENGINE_TYPE(TaskItemAnimBehaviour, Tillwick::BaseEffect)

public:
    using BaseEffect::Play;
    void Play(Tillwick::AnimAction action) override;
    float Scale() const { return _scale; }

private:
    engine::Ref<Tillwick::BaseEffect> _idleState, _transitionState, _deactivated;
    float _scale = 1;
};

// Things whose look depends on that of another one: they are shown anew whenever its state was set.
class RechoiceDependency final : public engine::Component {
    ENGINE_TYPE(RechoiceDependency, engine::Component)

public:
    void ApplyDependentTasks();

private:
    std::vector<engine::Ref<DefaultTaskContainer>> dependentTasks;
};

}  // namespace Kestrova::Vistas
