#pragma once

#include <string>
#include <vector>

#include "engine/base/completion.h"
#include "player/api/task_status.h"
#include "vistas/api/farm_assets.h"
#include "vistas/scene/fadable.h"
#include "vistas/scene/task_container.h"

namespace Kestrova::Vistas {

// The root of one location of a farm: whatever changes the look of its things goes through it.
//
// Things in `_fakeTasks` look like those of another location and follow their states. Once a change
// can be seen, a tap ends the wait for its end. What covers the location from afar
// fades with the camera's zoom, once the player has come that far.
class LocationBehaviour final : public engine::Component {
    ENGINE_TYPE(LocationBehaviour, engine::Component)

public:
    using Containers = std::vector<engine::Ref<DefaultTaskContainer>>;

    const std::string& Id() const { return _id; }
    const Containers& TaskContainers() const { return _taskContainers; }
    engine::Ref<Tillwick::LocationData_SO> LocationData;

    // `completed` runs at the change's end, at once when the location has no such thing. A negative duration means the
    // thing's own.
    void SetState(const Tillwick::StateData& state, bool animated, engine::Completion<> completed = {},
                  float duration = -1);
    void SetStatePreviev(const Tillwick::StateData& state) { SetState(state, false); }
    void UpdateFakeTasksState();
    void ResetAllStatesUnsafe();
    void HighlightItem(const std::string& id, bool on);

    DefaultTaskContainer* TryGetTask(const std::string& id) const;
    bool ContainsItem(const std::string& id) const { return TryGetTask(id) != nullptr; }

    void Fade(bool faded);
    void SetAutoFadeEnabled(bool on);
    void UpdateLocationFadeDueToProgression();

    void created() override;
    void enabled() override;
    void started() override;

private:
    template <class Call>
    bool ForEachNamed(const Containers& containers, const std::string& id, Call call) const;
    void ShowState(const Tillwick::StateData& state);
    engine::Routine EndChangeByTap(std::string id);
    void OnCamStateChange(float zoom, bool forced);
    void FadeVisual(bool fade, bool animated);
    bool IsFadeDue(const Tillwick::LocationData_SO& own, const Tillwick::LocationData_SO& current) const;
    void OnFigureVisible(bool isVisible);
    void SetFiguresMove(bool move);
    engine::Routine StopLocationIfInvisible();

    std::string _id;
    bool _hasLevels = false;                         // it can be covered
    std::vector<std::string> _locationDependencies;  // these fade the opposite way; never in a circle
    float _fadeZoomLevelMin = 2.2f, _fadeZoomLevelMax = 2.2f;  // uncovered from here to there
    std::vector<engine::Ref<Fadable>> _fadables;
    Containers _taskContainers, _fakeTasks;
    std::vector<engine::Ref<engine::OssaRenderer>> _skeletonRenderers;
    std::string _taskToStartFade;

    bool _fadeEnabled = false, _isFaded = false;
    int _visibleSkeletonRenderersCounter = 0;
    engine::RoutineHandle _waitForTap;
};

}  // namespace Kestrova::Vistas
