#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "seasonal/api/seasonal_rooms.h"
#include "ui/api/give_reward.h"
#include "vistas/api/vistas_switch_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

// Leads through the tasks of a seasonal room, beside the farm controller on its root. There is always one task to do: a
// hint with its price hangs where it is, and the buttons over the room know it, too. When the last one is done, the
// player gets the room's reward. The later locations of a room are entered by a button; from there he can look back.
class SeasonRoomController final : public engine::Component, public Tillwick::ISeasonRoomController {
    ENGINE_TYPE(SeasonRoomController, engine::Component)

public:
    void ActivateSeasonalUI(bool isShown) override { _isUiShown = isShown; }
    // The room stands for itself, and isn't part of a location of the player's farm.
    bool IsSeasonalView() const;
    // A room without them offers several tasks at once, by buttons of their own.
    bool HasHints() const { return static_cast<bool>(_hintTaskButtonGO); }

    void created() override;
    void enabled() override;
    void update() override;
    void disabled() override;

private:
    void InitSeasonRoomTasks();
    void SetupNextTask(bool isInitial);
    void CompleteRoomIfDone();
    void TryShowReward();
    void MoveBackToFarm();
    void RunNextTask();
    void OnNewTaskFound(const TasksUtility::NextTasks& next);
    void OnTaskCompleted();
    void GoToNextLocation();
    void LookAtLocation(std::size_t index);

    bool IsBusy() const;
    std::size_t CurrentLocation() const;
    Primitives::IntProgress Progress() const;
    const Tillwick::SeasonalRoom* Record() const;
    void FillHint();
    void PlaceHint();
    void ShowButtons();
    void ShowPlayButton(bool isShown) const;

    engine::Ref<engine::Node> _hintTaskButtonGO;
    engine::Ref<engine::Button> _hintTaskButton, _nextLocationButton;
    engine::Ref<engine::Button> _switchToPreviousLocationButton, _switchToNextLocationButton;
    engine::Ref<VistasTaskOrChoiceIconView> _hintTaskIconView;
    std::vector<engine::Ref<engine::Node>> _shovels;  // as many are shown as the task costs
    engine::Ref<HintTaskLocationsHolder> _hintTaskLocationsHolder;
    std::vector<engine::Ref<FarmCameraSettings>> _locationsCameraSettings;

    FarmController* _farm = nullptr;
    TaskInfoPtr _nextTaskToProceed;
    std::optional<TasksUtility::NextTasks> _tasksElsewhere;  // those of the next location
    std::string _groupName;                                  // the location in which he works
    std::size_t _shownLocation = 0;
    int _localCompletedTasksCounter = 0;  // since he came
    bool _isSetUp = false, _isUiShown = true, _roomJustGotCompleted = false;
    SkuBundle _reward;  // what it has brought
    std::unique_ptr<Tillwick::RewardOnItsWay> _rewardOnItsWay;
    double _busyUntil = 0, _nextLook = 0;
};

}  // namespace Kestrova::Vistas
