#pragma once

#include <string>
#include <vector>

#include "engine/base/completion.h"
#include "engine/base/event.h"
#include "vistas/camera/camera_locations.h"
#include "vistas/scene/interactable.h"
#include "vistas/scene/repair_animations.h"
#include "vistas/scene/state_effects.h"

namespace Kestrova::Vistas {

class Highlightable;

// Lets the player tap a restored thing to choose another look.
class IChangeChoiceHandler {
public:
    virtual ~IChangeChoiceHandler() = default;
    virtual void SetIsEnabled(bool isEnabled) = 0;
    virtual void SetIsFaded(bool isFaded) = 0;
};

// A thing of the farm that the player restores. It has a list of states: 0 is how it was found, the others are the looks
// that it can have afterwards. Its id is also the name of the task that restores it, and the key of its saved state.
class DefaultTaskContainer final : public engine::Component {
    ENGINE_TYPE(DefaultTaskContainer, engine::Component)

public:
    // Any container was set to a state, and any one has ended a change that somebody waited for.
    struct Events {
        engine::Event<> SetState, TaskCompleted;
    };
    static Events& All() { return engine::Session::current().get<Events>(); }

    const std::string& ID() const { return _id; }
    float AnimDuration() const { return _animationDuration; }
    int CurStateIndex() const;
    int GetStatesCount() const { return static_cast<int>(_states.size()); }

    // At once. A number beyond the states means the nearest one.
    void SetState(int index);
    void SetStateNoEvent(int index);
    // Shows the change, with the repair over it. `completed` runs at its end, or when it is cut short; a negative duration
    // means its own. A number beyond the states shows none.
    void AnimateToState(int index, engine::Completion<> completed, float duration);
    void ApplyDependentTaskStates();
    bool IsChanging() const { return _completionTween.isActive(); }
    // Whoever waits for the change goes on; what still moves comes to rest by itself.
    void StopWaiting();

    void HighlightItem(bool on, const std::string& sender);
    void FadeRechoices(bool faded);
    bool TryGetCameraLocation(CameraLocationObjectSettings& settings) const;

    void destroyed() override { _completionTween.kill(); }

private:
    void DisableAllStates();
    void Show(int index, TaskItemAnimBehaviour& state, Tillwick::AnimAction action);
    void SwitchRechoices(int index);
    void ScaleChoices(int index);
    void StopRepair();
    void PlayGenericAnimation();
    void Begin(BaseAnimation* animation);

    std::string _id;
    std::vector<engine::Ref<TaskItemAnimBehaviour>> _states;
    std::vector<engine::Ref<AInteractable>> _interactables;  // further things that follow its state
    std::vector<engine::Ref<Highlightable>> _highlightables;
    std::vector<engine::Ref<IChangeChoiceHandler>> _choiceHandlersList;
    engine::Ref<RechoiceDependency> _rechoiceDependency;
    bool _ignoreFade = false;
    engine::Ref<CameraLocationWithBounds> _cameraLocation;

    // Shown or hidden by "before" or "after" in their names, and one for each state from 1 on.
    std::vector<engine::Ref<engine::Node>> _rechoiceSwitchersList, _rechoiceStatesList;
    std::vector<engine::Ref<engine::Node>> _scaleContainersList;
    std::vector<float> _scaleValues{1.0f, 0.8f, 1.0f, 1.2f};  // by state; the last one for all further ones
    engine::Ref<engine::Node> _scaleContainer;                // takes the scale that the state has itself

    VistasAnimation animType = VistasAnimation::None;
    float _animationDuration = 2;  // of the repair
    float _globalAnimationDuration = 2;
    float _animationScale = 1;
    bool _isFlipped = false;
    engine::Ref<engine::Node> _genericAnimationAnchor, startTransform, endTransform;
    engine::Vec3 start, end{1, 1, 1};

    engine::Ref<TaskItemAnimBehaviour> _currentState;
    engine::Tween _completionTween;
    engine::Ref<BaseAnimation> _curFixAnim;
};

}  // namespace Kestrova::Vistas
