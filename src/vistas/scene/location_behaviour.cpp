/*
 * Applies state changes to the things of one location, fades its covers with the camera's zoom,
 * and stops its figures while none can be seen. A change enters through SetState, goes to the
 * containers with the matching id, real ones before fakes, and may be cut short by a tap. Zoom
 * events pass through OnCamStateChange to FadeVisual, but only after progress has set
 * _fadeEnabled. Figures report their visibility, and a shared counter decides when their meshes
 * may rest.
 */
#include "vistas/scene/location_behaviour.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/camera/pinch_zoom.h"
#include "vistas/farm/content_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;
using Tillwick::StateData;

// Lists the configured fields. The running state, such as _fadeEnabled, _isFaded and the counter
// of visible figures, isn't among them and starts from its defaults.
ENGINE_DESCRIBE(LocationBehaviour) {
    FIELD(_id);
    FIELD(_hasLevels);
    FIELD(_locationDependencies);
    FIELD(_fadeZoomLevelMin);
    FIELD(_fadeZoomLevelMax);
    FIELD(_fadables);
    FIELD(_taskContainers);
    FIELD(_fakeTasks);
    FIELD(_skeletonRenderers);
    FIELD(_taskToStartFade);
}

// False when there was none.
template <class Call>
bool LocationBehaviour::ForEachNamed(const Containers& containers, const std::string& id, Call call) const {
    bool hasAny = false;
    for (const auto& container : containers) {
        if (!container || container->ID() != id) continue;
        call(*container);
        hasAny = true;
    }
    return hasAny;
}

void LocationBehaviour::SetState(const StateData& state, bool animated, engine::Completion<> completed,
                                 float duration) {
    if (!animated) {
        ShowState(state);
        // SetStatePreviev passes no completion, so this relies on an empty one being callable.
        return completed();
    }
    bool isAwaited = ForEachNamed(_taskContainers, state.objId, [&](DefaultTaskContainer& container) {
        container.AnimateToState(state.stateId, completed, duration);
    });
    // If no real container took the completion, the first matching fake gets it and the rest get
    // an empty one. With two fakes and no real thing, `completed` goes to the first fake alone.
    ForEachNamed(_fakeTasks, state.objId, [&](DefaultTaskContainer& container) {
        container.AnimateToState(state.stateId, isAwaited ? engine::Completion<>() : completed, duration);
        isAwaited = true;
    });
    if (!isAwaited) return completed();
    // A new change takes over the tap, so the routine of the previous one must not go on watching
    // its old id.
    stopRoutine(_waitForTap);
    if (isActive()) _waitForTap = startRoutine(EndChangeByTap(state.objId));
}

// The id is a copy because the routine outlives the call that started it; a reference into the
// caller's state could dangle after the first wait.
engine::Routine LocationBehaviour::EndChangeByTap(std::string id) {
    // Before, the player hasn't seen what came of the work, and taps may still be meant for the story.
    constexpr double untilTapsCount = 2.5;
    co_await engine::waitRealSeconds(untilTapsCount);
    bool isChanging = true;
    const auto look = [&](DefaultTaskContainer& container) {
        if (!container.IsChanging()) return;
        isChanging = true;
        if (engine::Input::current().wasButtonPressed()) container.StopWaiting();
    };
    // `isChanging` starts true to get the first pass, then stays true only if `look` finds a
    // container still changing. A change that ended within the 2.5 seconds thus costs one pass and
    // one frame. After a tap the loop goes on until the containers report that they are done.
    while (isChanging) {
        isChanging = false;
        ForEachNamed(_taskContainers, id, look);
        ForEachNamed(_fakeTasks, id, look);
        co_await engine::waitFrame();
    }
}

void LocationBehaviour::ShowState(const StateData& state) {
    const auto show = [&](DefaultTaskContainer& container) {
        container.SetState(state.stateId);
        // Comes after SetState, so that dependent states are applied with the container already in
        // its new one.
        container.ApplyDependentTaskStates();
    };
    ForEachNamed(_taskContainers, state.objId, show);
    ForEachNamed(_fakeTasks, state.objId, show);
}

void LocationBehaviour::UpdateFakeTasksState() {
    const auto& states = AM::Get<Player>().VistasState();
    for (const auto& fake : _fakeTasks) {
        if (!fake) continue;
        // A fake whose id has no recorded state keeps its present look.
        if (const StateData* state = states.find(fake->ID())) fake->SetState(state->stateId);
    }
}

void LocationBehaviour::ResetAllStatesUnsafe() {
    engine::guarded("ResetAllStates", [&] {
        // Only real containers go back to state 0; fakes are left alone.
        for (const auto& container : _taskContainers) {
            if (container) container->SetState(0);
        }
    });
}

void LocationBehaviour::HighlightItem(const std::string& id, bool on) {
    if (auto* container = TryGetTask(id)) container->HighlightItem(on, _id);
}

DefaultTaskContainer* LocationBehaviour::TryGetTask(const std::string& id) const {
    // An empty id never matches, even if a container has none. Fakes aren't searched, so
    // ContainsItem is false for them.
    if (id.empty()) return nullptr;
    for (const auto& container : _taskContainers) {
        if (container && container->ID() == id) return container.get();
    }
    return nullptr;
}

// Covers

void LocationBehaviour::created() {
    for (const auto& fadable : _fadables) {
        // Only a warning: the loops that use the list skip empty entries.
        if (!fadable) engine::logWarning("[LOCATION SETUP] Location has empty fadables");
    }
}

void LocationBehaviour::enabled() {
    PinchZoom::All().OnCamZoomChange.subscribe(whileEnabled(),
                                               [this](float zoom) { OnCamStateChange(zoom, false); });
    for (const auto& figure : _skeletonRenderers) {
        if (!figure) continue;
        figure->visibilityChanged.subscribe(whileEnabled(),
                                            [this](bool isVisible) { OnFigureVisible(isVisible); });
    }
}

void LocationBehaviour::started() {
    UpdateLocationFadeDueToProgression();
    startRoutine(StopLocationIfInvisible());
}

void LocationBehaviour::OnCamStateChange(float zoom, bool forced) {
    if (!_hasLevels || !_fadeEnabled) return;
    // Both bounds belong to the unfaded range. With 2.2 for each, a zoom of 2.2 gives false, while
    // 2.1 and 2.3 give true.
    const bool faded = zoom < _fadeZoomLevelMin || zoom > _fadeZoomLevelMax;
    if (forced || faded != _isFaded) FadeVisual(faded, true);
}

// Dependent locations get the opposite value at once, and pass it on in turn: if A names B and B
// names C, fading A unfades B and fades C. Their own _hasLevels and _fadeEnabled aren't asked. A
// circle would recurse without end.
void LocationBehaviour::FadeVisual(bool fade, bool animated) {
    _isFaded = fade;
    for (const auto& container : _taskContainers) {
        if (container) container->FadeRechoices(fade);
    }
    for (const auto& fadable : _fadables) {
        if (fadable) fadable->Fade(fade, animated, engine::Ease::InSine);
    }
    const auto* content = AM::Scene<ContentController>();
    if (!content) return;
    for (const std::string& id : _locationDependencies) {
        if (auto* location = content->TryGetLocation(id)) location->FadeVisual(!fade, false);
    }
}

// An explicit request, so _fadeEnabled isn't consulted. Figures are set moving first, so that they
// don't stand still during the fade.
void LocationBehaviour::Fade(bool faded) {
    if (!_hasLevels) return;
    SetFiguresMove(true);
    FadeVisual(faded, true);
}

void LocationBehaviour::SetAutoFadeEnabled(bool on) {
    if (_hasLevels) _fadeEnabled = on;
}

void LocationBehaviour::UpdateLocationFadeDueToProgression() {
    auto* player = AM::Find<Player>();
    const auto* content = AM::Scene<ContentController>();
    if (!_hasLevels || !player || !content) return;
    const auto* own = LocationData ? LocationData.get() : content->GetLocationDataById(_id);
    if (!own) return;

    std::string currentId;
    // The player's current location is that of the first open task. With no open task, it is that
    // of the task with the highest batch: of batches 3, 7 and 5, the one with 7.
    if (const auto open = player->GetAvailableTaskStatuses(own->_farmType, 1); !open.empty()) {
        currentId = open.front()->group;
    } else if (const auto all = player->GetAllTaskStatuses(); !all.empty()) {
        currentId =
            (*std::ranges::max_element(all, {}, [](const auto& status) { return status->batch; }))->group;
    }
    const auto* location = content->TryGetLocation(currentId);
    if (!location) return;
    const auto* current =
        location->LocationData ? location->LocationData.get() : content->GetLocationDataById(currentId);
    if (!current || current->_locationId != currentId) return;
    _fadeEnabled = IsFadeDue(*own, *current);
    // Applies the present look again without animation, which also brings the dependent locations
    // in line. The camera is asked afterwards, since OnCamStateChange ignores any zoom while
    // _fadeEnabled is false.
    FadeVisual(_isFaded, false);
    if (auto* camera = AM::Scene<PinchZoom>()) camera->ForceCallUpdateCamEvent();
}

// A named task replaces the comparison of order numbers altogether. Without one, a lower bound of
// 0 lets the fade begin in the location itself, any other bound only in a later one: with own and
// current order both 3, the result is true for 0 and false for 2.2.
bool LocationBehaviour::IsFadeDue(const Tillwick::LocationData_SO& own,
                                  const Tillwick::LocationData_SO& current) const {
    if (_taskToStartFade.empty()) {
        return _fadeZoomLevelMin != 0 ? current._locationOrderNumber > own._locationOrderNumber
                                      : current._locationOrderNumber >= own._locationOrderNumber;
    }
    const auto completed = AM::Get<Player>().GetCompletedTaskStatuses(own._farmType);
    return std::ranges::any_of(completed,
                               [&](const auto& status) { return status->task == _taskToStartFade; });
}

// Figures cost time in each frame only while somebody can see them.

void LocationBehaviour::SetFiguresMove(bool move) {
    constexpr int never = 5000;
    for (const auto& figure : _skeletonRenderers) {
        if (!figure) continue;
        // Built once more before the pause, as the next regular rebuild is a whole long interval
        // away.
        if (!move) figure->rebuildMesh();
        figure->meshInterval = move ? 0 : never;
    }
}

void LocationBehaviour::OnFigureVisible(bool isVisible) {
    // Counts visible figures. Two appear: 1, then 2; one leaves: 1, and all keep moving; the other
    // leaves: 0, and all stop. This needs each hide to follow a show. The zoom is applied by
    // force, even if the faded state stays the same.
    if (isVisible) {
        ++_visibleSkeletonRenderersCounter;
        SetFiguresMove(true);
        if (const auto* camera = AM::Scene<PinchZoom>()) OnCamStateChange(camera->CurrentZoom(), true);
    } else if (--_visibleSkeletonRenderersCounter == 0) {
        SetFiguresMove(false);
    }
}

// Covers figures that were never seen and so never brought the counter back to 0. Any visible
// renderer below the node, not just a figure, keeps the location moving.
engine::Routine LocationBehaviour::StopLocationIfInvisible() {
    co_await engine::waitFrames(4);
    for (const auto* renderer : node().getAllInChildren<engine::Renderer>()) {
        if (renderer->isVisible()) co_return;
    }
    SetFiguresMove(false);
}

}  // namespace Kestrova::Vistas
