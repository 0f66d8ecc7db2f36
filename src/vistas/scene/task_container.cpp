/*
 * Moves a restorable thing between its states, either at once or with a timed transition and a
 * repair animation over it. Both ways first disable the states and then share one step that plays
 * the chosen state, remembers it and adjusts choice handlers, switchers and scales. The timed way
 * also starts a completion tween, through which the waiting caller hears of the end and the repair
 * is stopped. The repair animation has to be loaded, so it may begin later than the transition.
 */
#include "vistas/scene/task_container.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "vistas/scene/location_components.h"

namespace Kestrova::Vistas {

using Tillwick::AnimAction;

ENGINE_DESCRIBE(DefaultTaskContainer) {
    FIELD(_id);
    FIELD(_states);
    FIELD(_interactables);
    FIELD(_highlightables);
    FIELD(_choiceHandlersList);
    OPTIONAL(_rechoiceDependency);
    FIELD(_ignoreFade);
    OPTIONAL(_cameraLocation);
    FIELD(_rechoiceSwitchersList);
    FIELD(_rechoiceStatesList);
    FIELD(_scaleContainersList);
    FIELD(_scaleValues);
    OPTIONAL(_scaleContainer);
    FIELD(animType);
    FIELD(_animationDuration);
    FIELD(_globalAnimationDuration);
    FIELD(_animationScale);
    FIELD(_isFlipped);
    OPTIONAL(_genericAnimationAnchor);
    OPTIONAL(startTransform);
    OPTIONAL(endTransform);
    FIELD(start);
    FIELD(end);
}

// Gives 0 as well when no state was shown yet or the current one is no longer in the list.
int DefaultTaskContainer::CurStateIndex() const {
    const auto found = std::ranges::find(_states, _currentState);
    return !_currentState || found == _states.end() ? 0 : static_cast<int>(found - _states.begin());
}

void DefaultTaskContainer::DisableAllStates() {
    for (const auto& state : _states) {
        if (state) state->Play(AnimAction::Disabled);
    }
}

void DefaultTaskContainer::SetState(int index) {
    SetStateNoEvent(index);
    All().SetState.raise();
}

void DefaultTaskContainer::SetStateNoEvent(int index) {
    DisableAllStates();
    // With no states the upper bound below would be -1, which std::clamp doesn't allow. With three
    // states, 5 becomes 2 and -1 becomes 0.
    if (_states.empty()) return;
    index = std::clamp(index, 0, GetStatesCount() - 1);
    if (const auto state = _states[static_cast<std::size_t>(index)]) Show(index, *state, AnimAction::Idle);
    for (const auto& one : _interactables) {
        if (one) one->SetState(index);
    }
}

void DefaultTaskContainer::Show(int index, TaskItemAnimBehaviour& state, AnimAction action) {
    if (_scaleContainer) _scaleContainer->setLocalScale({state.Scale(), state.Scale(), 0});
    state.Play(action);
    _currentState = &state;
    for (const auto& handler : _choiceHandlersList) {
        if (handler) handler->SetIsEnabled(index > 0);
    }
    SwitchRechoices(index);
    ScaleChoices(index);
}

void DefaultTaskContainer::AnimateToState(int index, engine::Completion<> completed, float duration) {
    const float seconds = duration >= 0 ? duration : _globalAnimationDuration;
    DisableAllStates();
    PlayGenericAnimation();
    // An index out of range shows no state, yet the repair animation, if one is set, and the
    // completion tween still run.
    if (index >= 0 && index < GetStatesCount()) {
        if (const auto state = _states[static_cast<std::size_t>(index)]) {
            Show(index, *state, AnimAction::Transition);
        }
        for (const auto& one : _interactables) {
            if (!one) continue;
            one->SetStatePreview(index);
            one->AnimateState(index, seconds);
        }
    }
    // Whoever waits for the change before this one hears of its end now.
    _completionTween.kill();
    // The callback may destroy the container, so self is looked at only after it has run.
    _completionTween = engine::glide::call(seconds, [self = engine::Ref(this), completed] {
        if (completed) completed();
        if (self) self->StopRepair();
    });
    if (!completed) return;
    // The hook takes a copy of the name and not this, because destroyed() kills the tween too.
    // Without a waiting caller it isn't set, and TaskCompleted isn't raised.
    _completionTween.onKill([name = node().name(), completed] {
        completed();
        engine::logInfo(name + " change state complete");
        All().TaskCompleted.raise();
    });
}

void DefaultTaskContainer::StopWaiting() {
    StopRepair();
    // The kill runs the hook from AnimateToState, and that is how the waiting caller gets its
    // completion.
    _completionTween.kill();
}

void DefaultTaskContainer::StopRepair() {
    // Emptied before Stop, so a further call does nothing until Begin sets a new animation.
    if (const auto animation = std::exchange(_curFixAnim, nullptr)) animation->Stop();
}

void DefaultTaskContainer::ApplyDependentTaskStates() {
    if (_rechoiceDependency) _rechoiceDependency->ApplyDependentTasks();
}

void DefaultTaskContainer::SwitchRechoices(int index) {
    for (const auto& switcher : _rechoiceSwitchersList) {
        if (!switcher) continue;
        const std::string name = engine::toLowerInvariant(switcher->name());
        // A name with both words counts as "before"; one with neither is left as it is.
        if (name.find("before") != name.npos) {
            switcher->setActive(index == 0);
        } else if (name.find("after") != name.npos) {
            switcher->setActive(index != 0);
        }
    }
    if (_rechoiceStatesList.empty()) return;
    for (const auto& state : _rechoiceStatesList) {
        if (state) state->setActive(false);
    }
    // State 0 has no entry, so the list is shifted by one: state 3 shows entry 2. A state beyond
    // the list leaves the entries hidden.
    if (index < 1) return;
    if (index > static_cast<int>(_rechoiceStatesList.size())) {
        engine::logError(
            "You have less rechoices to switch than states in the task. Create and fill as many as the "
            "states "
            "number. Check task: " +
            _id);
        return;
    }
    if (const auto& shown = _rechoiceStatesList[static_cast<std::size_t>(index - 1)]) shown->setActive(true);
}

void DefaultTaskContainer::ScaleChoices(int index) {
    if (_scaleValues.empty()) return;
    // With the four default values state 1 gives 0.8, and state 5 is cut to entry 3, which gives
    // 1.2.
    const float scale = _scaleValues[std::min(static_cast<std::size_t>(index), _scaleValues.size() - 1)];
    for (const auto& container : _scaleContainersList) {
        if (container) container->setLocalScale({scale, scale, scale});
    }
}

void DefaultTaskContainer::PlayGenericAnimation() {
    auto* animations = Tillwick::AM::Scene<VistasAnimationsListHolder>();
    if (!animations || animType == VistasAnimation::None || animType == VistasAnimation::Custom) return;
    animations->LoadAndPlayAnimation(animType, [self = engine::Ref(this)](BaseAnimation* animation) {
        // The load may outlast the container, which then has nothing to begin.
        if (self) self->Begin(animation);
    });
}

void DefaultTaskContainer::Begin(BaseAnimation* animation) {
    _curFixAnim = animation;
    if (!animation) return;
    animation->node().setActive(true);
    const engine::Node& anchor = _genericAnimationAnchor ? *_genericAnimationAnchor : node();
    animation->node().setPosition({anchor.position().x, anchor.position().y, 0});
    animation->node().setLocalScale({_animationScale, _animationScale, _animationScale});
    // The repair is timed by _animationDuration and not by the duration given to AnimateToState,
    // whose tween can still stop it earlier.
    animation->SetDuration(_animationDuration);
    // Both nodes are needed; with one alone the stored start and end are used.
    if (startTransform && endTransform) {
        start = startTransform->position();
        end = endTransform->position();
    }
    animation->SetPoints(start, end);
    animation->Play(_isFlipped);
}

void DefaultTaskContainer::HighlightItem(bool on, const std::string& sender) {
    for (const auto& item : _highlightables) {
        if (!item) {
            engine::logWarning(
                "[LOCATION SETUP] Element higlightable was removed or not set up in Location " + sender +
                ", Task: " + _id);
        } else if (on) {
            item->OnHighlight();
        } else if (item->isActive()) {
            // Captures a copy of the reference, because the item may be gone when the delay is
            // over.
            item->delayedCall(1, [item] {
                if (item) item->OffHighlight();
            });
        } else {
            item->OffHighlight();
        }
    }
}

// With _ignoreFade set, the handlers are told false even when faded is true.
void DefaultTaskContainer::FadeRechoices(bool faded) {
    for (const auto& handler : _choiceHandlersList) {
        if (handler) handler->SetIsFaded(faded && !_ignoreFade);
    }
}

bool DefaultTaskContainer::TryGetCameraLocation(CameraLocationObjectSettings& settings) const {
    // Written in either case: without a camera location the caller's old settings are replaced by
    // defaults.
    settings = _cameraLocation ? _cameraLocation->ToSettings() : CameraLocationObjectSettings();
    return static_cast<bool>(_cameraLocation);
}

}  // namespace Kestrova::Vistas
