#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/completion.h"
#include "player/api/player.h"
#include "vistas/api/content_availability.h"
#include "vistas/api/farm_assets.h"
#include "vistas/api/task_catalogue.h"

namespace Kestrova::Tillwick {
struct TasksCostConfig;
}

namespace Kestrova::Vistas {

// The rules that join a farm's tasks with the player's progress: which tasks open next, what they cost, how they run,
// how much is done, and how saved progress is put right when the content has changed since.
//
// Tasks come in batches, from 100 on. A status of the player is open while it is available and not completed.
class TasksUtility {
public:
    static constexpr int FirstBatch = 100;
    using AddTasks = std::function<void(const std::vector<TaskInfo*>&)>;

    // The catalogue and the scene

    // The player's open tasks where the statuses are empty. Statuses without a task are left out; the first one makes the
    // progress be repaired, once for each start of a farm.
    static std::vector<TaskInfo*> GetTaskInfos(Tillwick::TaskStatusList statuses, TasksInfoData& catalogue,
                                               const std::string& farm);
    static TaskInfo* GetTaskInfo(const Tillwick::TaskStatusPtr& status, TasksInfoData& catalogue,
                                 const std::string& farm);
    static void ForgetIntegrityCheck();
    static bool TryGetLocationNameForTask(const std::string& farm, const TasksInfoData& catalogue,
                                          const std::string& task, std::string& location);
    static bool IsTaskNameContainedInALocation(const std::string& task, const std::string& location);
    // Whether the task's thing stands in this farm, and in which of the loaded locations; -1 while that isn't loaded.
    static bool IsVistasStateForCurrentFarm(const std::string& farm, const std::string& task,
                                            int& locationIndex, const TasksInfoData& catalogue);
    static bool FindLocationGroupIndexIfTasksExists(const std::string& objectId, int& locationIndex);
    static int GetMaxBatchIndex(const TasksInfoData& catalogue);

    // Opening and running tasks

    struct NextTasks {
        std::vector<TaskInfo*> tasks;
        bool isNewBatch = false;
        int batch = -1;
        std::string location;
    };
    static NextTasks GetNextTasks(const TasksInfoData& catalogue, const TaskInfo* last);
    static void AddBatchTasks(bool onlyWhenNoneOpen, TasksInfoData& catalogue, const AddTasks& add,
                              const std::string& farm);
    // Opens it and makes its location the current one. None when there is no such task.
    static TaskInfo* AddTask(const std::string& location, const std::string& task, TasksInfoData& catalogue);
    // Tells its story, in which the thing is restored. It counts as done from the story's start on.
    static bool RunTask(TaskInfo* task, engine::Completion<> completed, const std::string& sender);
    // The same without a word to analytics, and only the rest when the game was closed over it.
    static void TellStory(TaskInfo& task, engine::Completion<> completed);
    static bool IsStoryUnfinished(const TaskInfo& task);

    // Prices

    // Replaces all; without a record, those of before stay.
    static void InitTaskCostsData(const Tillwick::TasksCostConfig* config);
    static bool HasTaskCostsData();
    static int ShovelCost(const TaskInfo* task);
    // Puts the prices for the player's group into the task's looks.
    static void TakeChoiceCosts(TaskInfo& task);
    // In seasonal rooms some players pay half, also for tasks.
    static bool IsNeedToRecalculateChoiceCost();
    static int GetRecalculatedCost(int cost);

    // Progress

    // Of a location in parts, only the part that the player is in: with `showNext` the next one as soon as one is done.
    static int GetTasksCountInLocation(const std::string& location, const TasksInfoData& catalogue,
                                       bool showNext);
    static int GetCompletedTasksCountInLocation(const TaskInfo* task);
    static int GetCompletedTasksCountInLocation(const std::string& location, const TasksInfoData& catalogue,
                                                bool clearWhenDone);
    static bool IsLastLocationTask(const TaskInfo* task);
    static int GetTasksCountForFarm(const TasksInfoData& catalogue);
    // Those of the story; without a catalogue all.
    static int GetCompletedTasksCountForFarm(const std::string& farm, TasksInfoData* catalogue);
    static bool IsLocationLastInFarm(std::string_view location, const Tillwick::IFarmDataSet& farms);
    static bool IsUserCanContinueVistas(const VistasContentAvailabilityInfo& open,
                                        const Tillwick::IFarmDataSet& farms, const std::string& farm,
                                        const std::string& location, bool considerComplex);
    static bool IsAbleToShowTasksInLevelCompletePopup();
    static std::string GetUserFarmName(std::string_view farm);
    // Which look of its row the related thing has, from 0.
    static int GetRelatedChoiceId(const std::string& relatedTask, const std::string& location,
                                  TasksInfoData& catalogue);
    // False when it was marked before.
    static bool MarkFarmAsCompleted(const std::string& farm);

    // Saved progress, when a farm starts

    static void InitTaskInfoData(TasksInfoData& catalogue, const std::string& farm);
    // Finds the location to go on with.
    static bool InitialTasksCheck(TaskGroup*& current, TasksInfoData& catalogue);
    // Paid for, but its story wasn't told to the end, or the player hasn't chosen yet how it shall look. None when there is
    // no such task.
    static TaskInfo* FindTaskToFinish(TasksInfoData& catalogue, const std::string& farm);
    static void ManualHandleTaskAsComplete(const TaskInfo& task, const std::string& conditionTask,
                                           const std::string& objectId);
    static void HandleHelicopter(const std::string& objectId);
    // Goes back or on to a task or a batch: everything before it counts as done.
    static void CheatTaskChanged(int index, TasksInfoData& catalogue, const AddTasks& add,
                                 const std::function<void()>& reload);
    static void CheatTaskBatchedChanged(int batch, TasksInfoData& catalogue, const AddTasks& add,
                                        const std::function<void()>& reload, bool isCheat);

private:
    static std::vector<TaskInfo*> GetTaskBatchesUnsafe(const std::set<int>& batches,
                                                       const TasksInfoData& catalogue);
    static bool VerifyTaskStatus(TasksInfoData& catalogue, const Tillwick::TaskStatus& status);
    static bool IsLastSubLocationComplete(const Tillwick::LocationData_SO& location,
                                          const VistasContentAvailabilityInfo& open);
    static void FixVistasTaskStatusBatches(const TasksInfoData& catalogue);
    static bool SetAsCompletedUpToBatch(const TasksInfoData& catalogue, const std::string& farm, int batch);
    static void CheckLastTaskItem(TasksInfoData& catalogue);
    static void CheckForTasksIntegrity(TasksInfoData& catalogue, const std::string& farm);
};

}  // namespace Kestrova::Vistas
