/*
 * Links the player's statuses with the catalogue and the loaded scene, finds which tasks open
 * next, and runs a task. Opening goes from AddBatchTasks through GetTaskInfo and GetNextTasks to
 * the caller's add callback. RunTask reports the start, marks the task as done, reports changes of
 * batch and location, and hands over to TellStory. FarmTasks, kept for the session, holds the map
 * from task to location and whether the integrity check has run, so some answers depend on which
 * farm was asked for before.
 */
#include "vistas/tasks/tasks_utility.h"

#include <algorithm>
#include <unordered_map>

#include "core/api/analytics_event.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "story/api/tutorials.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::Player;
using Tillwick::TaskStatusList;
using Tillwick::TaskStatusPtr;

namespace {

// Which task belongs to which location, for the farm that was asked for last.
struct FarmTasks {
    std::string farm;
    std::size_t locationCount = 0;
    std::unordered_map<std::string, std::string> locations;
    bool isIntegrityChecked = false;

    static FarmTasks& Current() { return engine::Session::current().get<FarmTasks>(); }

    void Follow(const std::string& newFarm, const TasksInfoData& catalogue) {
        // The map is built again only for another farm or when the number of groups differs; an
        // empty farm name leaves it as it is.
        if (newFarm.empty() || (farm == newFarm && locationCount == catalogue.groups.size())) return;
        farm = newFarm;
        locationCount = catalogue.groups.size();
        locations.clear();
        for (const auto& group : catalogue.groups) {
            // A task name that comes in two locations belongs to the first.
            for (const auto& task : group->tasks) locations.try_emplace(task->name, group->name);
        }
    }
};

// These tasks restore things that stand in another location than their own.
bool IsThingElsewhere(const std::string& farm, const std::string& task) {
    static constexpr std::string_view first[] = {"ToxicTruck", "FixEngine", "PushCarIntoFarm", "Helicopter"};
    static constexpr std::string_view villa[] = {"F3L14_ActivateLocation", "F3L15_ActivateLocation",
                                                 "F3L16_ActivateLocation", "F3L17_ActivateLocation"};
    if (farm == Tillwick::FirstFarm) return std::ranges::find(first, task) != std::end(first);
    return farm == "Villa" && std::ranges::find(villa, task) != std::end(villa);
}

std::string StoryOf(const TaskInfo& task) {
    // TellStory starts a story under this name and IsStoryUnfinished compares with it, so both
    // must build it in the same way.
    return task.taskGroup ? task.taskGroup->name + "." + task.name : task.name;
}

}  // namespace

// The catalogue and the scene

void TasksUtility::ForgetIntegrityCheck() {
    // Lets GetTaskInfos start one more integrity check at the next unknown task.
    FarmTasks::Current().isIntegrityChecked = false;
}

std::vector<TaskInfo*> TasksUtility::GetTaskInfos(TaskStatusList statuses, TasksInfoData& catalogue,
                                                  const std::string& farm) {
    const auto& player = AM::Get<Player>();
    std::vector<TaskInfo*> tasks;
    // Only the current farm's tasks can be asked for; another farm gives an empty list.
    if (farm != player.CurrentFarm()) return tasks;
    if (statuses.empty()) {
        // The farm looks for next tasks before the available statuses are read, so that newly
        // opened ones are among them.
        if (auto* active = VistasSwitchController::ActiveFarm()) active->CheckForNextTasks();
        constexpr int shown = 4;
        statuses = player.GetAvailableTaskStatuses(farm, shown);
    }
    for (const TaskStatusPtr& status : statuses) {
        if (status->farm != farm) continue;
        if (TaskInfo* task = catalogue.GetTask(status->group, status->task)) {
            tasks.push_back(task);
        } else if (!std::exchange(FarmTasks::Current().isIntegrityChecked, true)) {
            // The flag is set before this call, so the check, which can open tasks through the
            // farm and might lead back here, runs once until ForgetIntegrityCheck.
            engine::logWarning("Handling tasks integrity");
            CheckForTasksIntegrity(catalogue, farm);
        }
    }
    return tasks;
}

TaskInfo* TasksUtility::GetTaskInfo(const TaskStatusPtr& status, TasksInfoData& catalogue,
                                    const std::string& farm) {
    // A null status has to stop here, as GetTaskInfos reads the farm of those it is given.
    if (!status) return nullptr;
    const std::vector<TaskInfo*> found = GetTaskInfos({status}, catalogue, farm);
    return found.empty() ? nullptr : found.front();
}

bool TasksUtility::TryGetLocationNameForTask(const std::string& farm, const TasksInfoData& catalogue,
                                             const std::string& task, std::string& location) {
    FarmTasks& tasks = FarmTasks::Current();
    tasks.Follow(farm, catalogue);
    const auto found = tasks.locations.find(task);
    // An unknown task empties location, so that no name from before is left in it.
    location = found == tasks.locations.end() ? std::string() : found->second;
    return found != tasks.locations.end();
}

bool TasksUtility::IsTaskNameContainedInALocation(const std::string& task, const std::string& location) {
    // Reads the map of the farm followed last and doesn't follow one itself, so
    // TryGetLocationNameForTask has to come first.
    const auto& locations = FarmTasks::Current().locations;
    const auto found = locations.find(task);
    return found != locations.end() && found->second == location;
}

bool TasksUtility::IsVistasStateForCurrentFarm(const std::string& farm, const std::string& task,
                                               int& locationIndex, const TasksInfoData& catalogue) {
    locationIndex = 0;
    const std::string& asked = farm.empty() ? Tillwick::FirstFarm : farm;
    std::string location;
    const bool isKnown = TryGetLocationNameForTask(asked, catalogue, task, location);
    // Unknown tasks, and the first farm's things that stand elsewhere, are looked for as items in
    // the loaded locations, but only if they are on the asked farm's own list. "Helicopter" takes
    // this way at the first farm even if the catalogue has it; asked for at "Villa", it gives
    // false.
    if (!isKnown || IsThingElsewhere(Tillwick::FirstFarm, task)) {
        return IsThingElsewhere(asked, task) && FindLocationGroupIndexIfTasksExists(task, locationIndex);
    }
    // -1 with a true result means that the task is of this farm but its location wasn't found
    // among the loaded ones.
    locationIndex = -1;
    const auto* content = AM::Scene<ContentController>();
    if (!content) return true;
    const auto& loaded = content->LocationsBehavioursList();
    const auto found =
        std::ranges::find_if(loaded, [&](const auto& one) { return one && one->Id() == location; });
    if (found != loaded.end()) locationIndex = static_cast<int>(found - loaded.begin());
    return true;
}

bool TasksUtility::FindLocationGroupIndexIfTasksExists(const std::string& objectId, int& locationIndex) {
    locationIndex = -1;
    const auto* content = AM::Scene<ContentController>();
    if (!content) return false;
    const auto& loaded = content->LocationsBehavioursList();
    const auto found =
        std::ranges::find_if(loaded, [&](const auto& one) { return one && one->ContainsItem(objectId); });
    if (found == loaded.end()) return false;
    locationIndex = static_cast<int>(found - loaded.begin());
    return true;
}

int TasksUtility::GetMaxBatchIndex(const TasksInfoData& catalogue) {
    int highest = 0;
    for (const auto& group : catalogue.groups) {
        // Takes the last task's batch as the group's highest, so the tasks of a group must be in
        // order of batch.
        if (!group->tasks.empty()) highest = std::max(highest, group->tasks.back()->batch);
    }
    return highest;
}

// Opening and running tasks

TasksUtility::NextTasks TasksUtility::GetNextTasks(const TasksInfoData& catalogue, const TaskInfo* last) {
    NextTasks next;
    std::set<int> batches = AM::Get<Player>().GetAllTaskBatches();
    // A player without batches starts with FirstBatch. The insert also keeps the set filled, which
    // GetTaskBatchesUnsafe needs to read its last element.
    if (batches.empty()) {
        batches.insert(FirstBatch);
        next.isNewBatch = true;
    }
    if (last) batches.insert(last->batch);
    next.tasks = GetTaskBatchesUnsafe(batches, catalogue);
    // The highest batch comes first, as long as it has tasks that the player never had. With
    // batches 1 and 2 and nothing left in 2, the catalogue is asked for the batch after 2, and
    // isNewBatch is true if that one has tasks for him.
    if (next.tasks.empty()) {
        next.tasks =
            GetTaskBatchesUnsafe({catalogue.GetNextBatch(std::max(1, *batches.rbegin()))}, catalogue);
        next.isNewBatch = !next.tasks.empty();
    }
    if (!next.tasks.empty()) {
        next.batch = next.tasks.front()->batch;
        next.location = next.tasks.front()->groupName;
    }
    return next;
}

// Those of the highest batch that the player has never had.
std::vector<TaskInfo*> TasksUtility::GetTaskBatchesUnsafe(const std::set<int>& batches,
                                                          const TasksInfoData& catalogue) {
    auto& player = AM::Get<Player>();
    // The set is sorted, so rbegin is its highest number; it must not be empty. A number below 1
    // is raised to 1.
    std::vector<TaskInfo*> tasks = catalogue.GetBatch(std::max(1, *batches.rbegin()));
    std::erase_if(tasks, [&](const TaskInfo* task) {
        return player.FindTaskStatus(task->taskGroup->name, task->name, 0, false) != nullptr;
    });
    return tasks;
}

void TasksUtility::AddBatchTasks(bool onlyWhenNoneOpen, TasksInfoData& catalogue, const AddTasks& add,
                                 const std::string& farm) {
    const auto& player = AM::Get<Player>();
    if (onlyWhenNoneOpen && player.HasAvailableTasks(player.CurrentFarm())) return;
    const TaskInfo* last = GetTaskInfo(player.LastTaskStatusForFarm(), catalogue, farm);
    if (add) add(GetNextTasks(catalogue, last).tasks);
}

TaskInfo* TasksUtility::AddTask(const std::string& location, const std::string& task,
                                TasksInfoData& catalogue) {
    TaskInfo* found = catalogue.GetTask(location, task);
    if (!found) return nullptr;
    auto& player = AM::Get<Player>();
    // Location and farm are taken from the found task's group, which has to be set.
    player.AddTaskStatus(found->taskGroup->name, found->name, found->batch, found->farm);
    player.SetCurrentTaskCategory(found->taskGroup->name);
    player.SetCurrentFarm(found->taskGroup->farm);
    player.SetChanged();
    return found;
}

bool TasksUtility::RunTask(TaskInfo* task, engine::Completion<> completed, const std::string& sender) {
    // completed isn't called on this way out or the next; false tells the caller that nothing was
    // run.
    if (!task) {
        engine::logError("Empty task info was sent!");
        return false;
    }
    auto* player = AM::Find<Player>();
    if (!player) return false;
    const auto* game = AM::Find<Tillwick::IGameManager>();
    const bool isSeasonal = game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom;
    auto started = Event("task_started");
    started.AddParameter("task_info", task->name)
        .AddParameter("task_ordinal", task->orderNumber)
        .AddParameter("location", task->taskGroup ? task->taskGroup->name : "")
        .AddParameter("shovels_cost", ShovelCost(task))
        .AddParameter("sender", sender);
    if (isSeasonal) {
        if (const auto* farms = AM::Scene<VistasSwitchController>()) {
            started.AddParameter("seasonal_name", farms->SeasonalRoomFarmType());
        }
    }
    started.Send();
    player->SetChanged();

    const TaskStatusPtr last = player->LastTaskStatusForFarm();
    if (task->taskGroup && last) {
        const std::string& location = task->taskGroup->name;
        // Copied before SetTaskDone, which could change the status behind last; the comparison
        // below needs the batch and location from before this task.
        const int lastBatch = last->batch;
        const std::string lastLocation = last->group;
        player->SetTaskDone(location, task->name, "");
        if (lastBatch != task->batch) {
            Event("batch_started")
                .AddParameter("batch_id", task->batch)
                .AddParameter("location", task->groupName)
                .Send();
            Event("batch_ended")
                .AddParameter("batch_id", lastBatch)
                .AddParameter("location", lastLocation)
                .Send();
        }
        if (!isSeasonal) {
            // Counted after SetTaskDone, so that the task being run is included: the location's
            // first one is meant to give 1.
            const int done = GetCompletedTasksCountInLocation(task);
            if (done == 1) {
                Event("location_started").AddParameter("location", location).Send();
            } else if (done == static_cast<int>(task->taskGroup->tasks.size())) {
                Event("location_ended").AddParameter("location", task->groupName).Send();
            }
        }
    }

    TellStory(*task, std::move(completed));
    return true;
}

void TasksUtility::TellStory(TaskInfo& task, engine::Completion<> completed) {
    if (auto* story = AM::Find<Tillwick::INovelController>()) {
        // The location's opening script comes first and its closing one last, with the task's two
        // between them. Empty ones are taken out, so the list may end up with none.
        std::vector<engine::AssetPtr<engine::TextAsset>> scripts;
        if (task.taskGroup) scripts.push_back(task.taskGroup->taskPreScript);
        scripts.push_back(task.preScript);
        scripts.push_back(task.postScript);
        if (task.taskGroup) scripts.push_back(task.taskGroup->taskPostScript);
        std::erase_if(scripts, [](const auto& script) { return !script; });
        story->RunScripts(StoryOf(task), std::move(scripts), [completed] { completed(); });
    } else if (auto* farm = VistasSwitchController::ActiveFarm()) {
        // Without a novel controller the active farm takes over, and completed is handed to it
        // instead.
        farm->RunTaskWithoutStory(task, std::move(completed));
    }
}

bool TasksUtility::IsStoryUnfinished(const TaskInfo& task) {
    const auto* story = AM::Find<Tillwick::INovelController>();
    // With no novel controller, no story counts as unfinished.
    return story && story->UnfinishedStory() == StoryOf(task);
}

}  // namespace Kestrova::Vistas
