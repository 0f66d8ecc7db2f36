#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/draw/renderer.h"
#include "engine/ui/button.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/toggle.h"
#include "player/api/player_info.h"
#include "vistas/api/farm_assets.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// Rewrites the progress so that the next start begins at any task of any farm: what comes before counts as done, with two
// levels won for each task. It saves, and ends the game.
class GoToTaskCheat final : public engine::Component {
    ENGINE_TYPE(GoToTaskCheat, engine::Component)

public:
    void created() override;
    void enabled() override;

private:
    using Tasks = std::vector<const TaskData_SO*>;

    void LoadFarmTasks();
    void UpdateFarmOptions();
    void UpdateLocationOptions();
    void UpdateTaskOptions();
    void UpdateGoButton();
    void OnGoClick();
    static int UpdateDropdown(engine::DropDown& list, const std::vector<std::string>& texts, int selected);

    const TaskCollection_SO* TasksOf(const FarmData_SO& farm) const;
    // By their batches; of the whole farm without a location.
    Tasks LoadLocationTasks(const std::string& farm, const std::string& location) const;
    Tasks LoadTasksWithTheSameBatch(int batch, const std::string& farm) const;
    std::set<std::string> CompletedTutorials(const std::string& farm, const std::string& location) const;
    int GetCompletedLevelsCount() const;
    TaskStatusList LoadPreviousTaskStatus(const std::string& farm, const std::string& location,
                                          const TaskData_SO& task) const;
    engine::OrderedMap<StateData> LoadPreviousVistas(int batch, const std::string& farm) const;

    engine::Ref<engine::DropDown> _farmsDropdown, _locationsDropdown, _tasksDropdown;
    engine::Ref<engine::Button> _button;
    std::vector<std::string> _farmOptions, _locationOptions, _taskOptions;
    int _selectedFarm = -1, _selectedLocation = -1, _selectedTask = -1;
    std::map<std::string, TaskCollection_SO*> _farmTasks;
};

class CompleteFarmCheat final : public engine::Component {
    ENGINE_TYPE(CompleteFarmCheat, engine::Component)

public:
    void CompleteFarm();
    void started() override;

private:
    engine::Ref<engine::Button> button;
};

// Shows locations as they look from afar, before they are loaded, or as they are.
class FakesQaToolDebug final : public engine::Component {
    ENGINE_TYPE(FakesQaToolDebug, engine::Component)

public:
    void created() override;
    void enabled() override { InitDropdownOptionsList(); }

private:
    void InitDropdownOptionsList();
    void SetFake(bool isFake);
    void SetAllFake(bool isFake);

    engine::Ref<engine::Button> _fakeButton, _realButton, _allFakeButton, _allRealButton;
    engine::Ref<engine::DropDown> _dropdown;
    std::string _curLocSelection;
};

// Draws the outline of the collider on its node with its name, and takes them away again with itself.
class Collider2DVisualizer final : public engine::Component {
    ENGINE_TYPE(Collider2DVisualizer, engine::Component)

public:
    static constexpr const char* SORTING_LAYER = "OverAll";
    static constexpr float LINE_WIDTH = 0.02f;

    void created() override;
    void destroyed() override;

private:
    engine::Ref<engine::Node> _lineRendererObject;
};

// Outlines all places where a finger can choose another look.
class VistasCollidersToggle final : public engine::Component {
    ENGINE_TYPE(VistasCollidersToggle, engine::Component)

public:
    void OnToggleChanged(bool on);
    void enabled() override;

private:
    engine::Ref<engine::Toggle> _toggle;
};

// Leads on when the farm is completed.
class DebugSwitchToNextFarmHelper final : public engine::Component {
    ENGINE_TYPE(DebugSwitchToNextFarmHelper, engine::Component)

public:
    void started() override;
    void enabled() override;

private:
    void UpdateView();
    void EnterFarmButtonClickHandler();

    engine::Ref<engine::Button> _nextFarm;
};

class DebugOpenSeasonalViewButton final : public engine::Component {
    ENGINE_TYPE(DebugOpenSeasonalViewButton, engine::Component)

public:
    void enabled() override;

private:
    static void OpenSeasonalView();

    engine::Ref<engine::Button> _openSeasonalViewButton;
};

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
