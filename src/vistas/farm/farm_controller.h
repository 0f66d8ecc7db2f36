#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "core/api/primitives.h"
#include "engine/base/completion.h"
#include "engine/base/event.h"
#include "host/api/messages.h"
#include "host/api/placements.h"
#include "vistas/api/farm_loading.h"
#include "vistas/api/task_catalogue.h"
#include "vistas/camera/pinch_zoom.h"
#include "vistas/scene/location_components.h"
#include "vistas/tasks/tasks_utility.h"

namespace engine {
class WorldText;
}

namespace Kestrova::Vistas {

class LocationBehaviour;

// The root of a loaded farm, and what moves its renovation on. Others tell it what has happened, and it decides what comes
// next: the farm's start, the very first level, the next batch of tasks, or nothing as long as the player has tasks to
// choose from. A task that he has paid for runs as a story, which calls back to restore the thing; at its end come the
// placements on which others hang their rewards.
class FarmController final : public engine::Component {
    ENGINE_TYPE(FarmController, engine::Component)

public:
    // A task has ended, with all that followed from it.
    engine::Event<TaskInfo*> TaskCompletedEvent;
    engine::Event<> TaskSelectedEvent;
    // In seasonal rooms, in place of opening the tasks.
    engine::Event<const TasksUtility::NextTasks&> NewTaskFoundEvent;

    const std::string& FarmType() const { return farmType; }
    const Tillwick::FarmLoadResultPtr& LoadResult() const { return _loadResult; }
    TasksInfoData& TaskGroupsC() const { return *_catalogue; }
    // A task's story is told, and its thing restored.
    bool IsScriptRunning() const { return _turn == Turn::Repair; }
    // The game was closed over one, which goes on when everything else has greeted the player.
    bool IsRepairDue() const;
    // Of the task that he couldn't pay last, and what was missing.
    const TaskInfoPtr& UnpaidTask() const { return _unpaidTask; }
    std::int64_t ShovelsNeed() const { return _shovelsNeed; }
    std::string CurrentTaskGroupName() const;
    void started() override;
    void enabled() override;
    void destroyed() override;

    // What has happened: the farm is there, more of it is there, the player has come back to it, or somebody looks for
    // open tasks where there are none.
    void Initialize(Tillwick::FarmLoadResultPtr result, bool rollCamera);
    void UpdateFarmOnNewLocationInstantiated(Tillwick::FarmLoadResultPtr result);
    void ReturnToPlayVistas();
    void CheckForNextTasks() { ContinueVistas(); }

    // Tasks
    // False when he has too few shovels, or the task isn't open.
    bool UserSelectedCompleteTaskInExchangeForShovels(TaskInfo* task, const std::string& sender);
    bool UserSelectedCompleteTaskForWatchingVideo(TaskInfo* task, const std::string& sender);
    // False when the player has enough for it. Otherwise a window offers to earn them in the next level; who isn't on the
    // farm says how that begins.
    bool AskForMissingShovels(TaskInfo& task, std::function<void()> playNextLevel = {});
    bool AddTask(const std::string& location, const std::string& task, bool markChanged);
    void AddBatchTasks(bool onlyWhenNoneOpen);
    // In seasonal rooms, whose controller decides when: with the stories that come first, or without.
    void CheckTutorialAndAddTasksForSeasonalRoom(const TasksUtility::NextTasks& next) { OpenBatch(next); }
    void AddTaskInternalForSeasonalRoom(const std::vector<TaskInfo*>& tasks) { AddTasks(tasks); }
    std::vector<TaskInfo*> GetTaskInfos(const Tillwick::TaskStatusList& statuses);
    void CheatTaskChanged(int index);
    void CheatTaskBatchedChanged(int batch, bool isCheat);

    // Things and their looks
    // What the player chooses for, or has chosen for last: the window of looks says so when it opens.
    ChoiceSelectionMode CurrentChoiceSelectionMode = ChoiceSelectionMode::None;
    // Shows all things as they are saved.
    void LoadVistasState();
    // `completed` runs after the duration, in seconds.
    void ChangeObjectState(const std::string& objectId, int state, float duration,
                           engine::Completion<> completed, bool animated);
    // Restores a task's thing on behalf of its story; where there is a choice of looks, the player chooses first.
    void RunPreparedTask(const std::string& taskId, engine::Completion<> completed, bool waitForAnimation);
    // Where nobody tells stories: the camera looks on while the thing is restored.
    void RunTaskWithoutStory(TaskInfo& task, engine::Completion<> completed);
    // `hasNoTask`: the thing belongs to no task of the catalogue. `closed` runs when the player has chosen or cancelled.
    void ShowChoices(TaskInfoPtr task, ChoiceSelectionMode mode, bool hasNoTask = false,
                     std::function<void()> closed = {});
    void ShowChoicePreview(const ChoiceInfo& choice);
    void ShowChoicePreviewForLocation(const ChoiceInfo& choice, const std::string& location);
    int GetCoinCost(const ChoiceInfo& choice) const;
    bool IsEnoughCoinsForChoice(const ChoiceInfo& choice, bool isVideoMode) const;
    // Pays for the look and shows it. False when he has too few coins.
    bool CommitChoiceSelection(const ChoiceInfo& choice, const ChoiceInfo* previous, bool isVideoMode);
    void CancelChoiceSelection(const ChoiceInfo* choice);
    void PlaceObject(const std::string& tag, float x, float y, int order);

    // The scene
    FarmCameraSettings* CameraSettings() const { return _farmCameraSettings.get(); }
    engine::Node* LocationsParent() const { return _locationsParent.get(); }
    // Shows the locations that are open, and says goodbye to what stood in for them.
    void InitializeFakeLocations(const std::vector<LocationBehaviour*>& locations);
    void UpdateFake(const std::string& location);
    // Only the testers' console has these.
    void DebugOnlySetFakeLocation(bool isFake, const std::string& location);
    void DebugOnlyOpenContent();
    bool IsUserCanContinueVistas(const std::string& location, bool considerSubLocations) const;
    void EnableLocationFade(const std::string& location, bool faded, bool autoFade);
    void EnableLocationAutofade(const std::string& location, bool autoFade);
    void UpdateLocationsAutoFade();
    bool TryGetCameraObject(const std::string& id, CameraLocationObjectSettings& settings) const;
    void RollCameraToLastLocation();
    // False, without a call, when there is no such place.
    bool RollCameraToTarget(const std::string& id, std::function<void()> completed);
    void SetFarmTextProp(engine::WorldText* text);
    void UpdateFarmNameText(bool animate);
    Primitives::IntProgress GetLocationProgress(const std::string& location, bool clearWhenDone,
                                                bool showNext);
    // From 0 to 1; marks the farm completed when it is.
    float TrackProgress(bool& startTutorial);
    void TutorialCheckRun();
    bool RunInGameTutorial(const std::string& name, engine::Completion<> completed);

private:
    // Whose turn it is. Only on the player's is something new begun.
    enum class Turn {
        Player,        // he chooses a task, or earns shovels for it
        Introduction,  // a story that leads to tasks: they open at its end
        Repair,        // the story of a task that he has paid for
        Celebration,   // what follows from it
    };

    Tillwick::FarmData_SO* FarmData() const;
    // Not in a level or on another farm, nor on his way there.
    bool IsPlayerHere() const;
    void ContinueVistas();
    // The player may have chosen his next task meanwhile.
    void EndTurn(Turn turn);
    bool IsFarmStarted() const;
    void StartFarm();
    void StartFirstLevel();
    void OpenNextTasks();
    void OpenBatch(const TasksUtility::NextTasks& next);
    // Runs the tutorials one after another, then opens the tasks.
    void RunBatchTutorials(std::vector<Tillwick::TutorialInfo> tutorials);
    void AddTasks(const std::vector<TaskInfo*>& tasks);
    bool ContinueAfterGreetings();
    void ContinueAfterCelebration(float seconds);
    void ContinueAfterPlacements();
    bool UserSelectedTask(TaskInfo* task, bool isPaidByVideo, const std::string& sender);
    // Goes on with the repair that the game was closed over.
    void FinishTask(TaskInfo& task);
    void SetCompleted();
    void CompleteTask(TaskInfoPtr task, Tracking::FunnelPtr funnel);
    void CompleteLocation(TaskInfoPtr task, Tracking::FunnelPtr funnel);
    void EndTask(TaskInfo* task);
    void SendTaskEnded(const TaskInfo& task) const;
    bool CompletesSubLocation(const TaskInfo& task) const;
    void OweLocationReward(const TaskInfo& task) const;
    void SetFirstLocationCompleted();

    // The loaded location that holds the thing; none when there is no such.
    LocationBehaviour* LocationOf(const std::string& objectId) const;
    void RunPreparedTask(TaskInfo& task, engine::Completion<> completed, int state, bool waitForAnimation);
    void ShowSavedStatesOf(const std::string& location, LocationBehaviour& behaviour) const;
    Tillwick::VistasChoice MessageOf(const ChoiceInfo& choice, int price, int previousPrice,
                                     bool isReChoice) const;

    std::string farmType, defaultFarmName;
    bool farmNameCapitalOnly = false, isSeasonal = false;
    engine::Ref<FarmCameraSettings> _farmCameraSettings;
    engine::Ref<CamLocationHolder> _cameraObjectHolder;
    engine::Ref<engine::Node> _locationsParent;
    std::vector<engine::Ref<LocationFakeComponent>> fakeLocationsList;
    engine::Ref<engine::WorldText> farmText;

    Tillwick::FarmLoadResultPtr _loadResult;
    std::shared_ptr<TasksInfoData> _catalogue = std::make_shared<TasksInfoData>();
    TaskGroup* _currentTaskGroup = nullptr;
    TaskInfoPtr _runningTask, _unpaidTask;
    Turn _turn = Turn::Player;
    bool _didWatchRVForLastTask = false;
    std::int64_t _shovelsNeed = 0;
    bool _waitForAnimComplete = true;
    engine::Completion<> _afterChoice;  // of the story that waits for the first choice
};

}  // namespace Kestrova::Vistas
