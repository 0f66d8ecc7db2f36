/*
 * Passes a state's idle, transition or disabled action on to the effect set for it, and shows
 * tasks anew that depend on another one.
 */
#include "vistas/scene/state_effects.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "vistas/scene/task_container.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(TaskItemAnimBehaviour) {
    OPTIONAL(_idleState);
    OPTIONAL(_transitionState);
    OPTIONAL(_deactivated);
    FIELD(_scale);
}

void TaskItemAnimBehaviour::Play(Tillwick::AnimAction action) {
    BaseEffect::Play(action);
    switch (action) {
        case Tillwick::AnimAction::Idle:
            return PlayIfSet(_idleState);
        case Tillwick::AnimAction::Transition:
            return PlayIfSet(_transitionState);
        case Tillwick::AnimAction::Disabled:
            return PlayIfSet(_deactivated);
    }
}

ENGINE_DESCRIBE(RechoiceDependency) {
    FIELD(dependentTasks);
}

void RechoiceDependency::ApplyDependentTasks() {
    for (const auto& task : dependentTasks) {
        // Setting a task to the state it already has runs its set-up again, with scales and
        // rechoices, and raises the SetState event once per task.
        if (task) task->SetState(task->CurStateIndex());
    }
}

}  // namespace Kestrova::Vistas
