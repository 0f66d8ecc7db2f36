/*
 * Brings the player's tasks and the saved looks of the farm back in line with the catalogue, and
 * holds the cheats that move him to a given task. InitTaskInfoData corrects batches, then fills in
 * what lies behind the player; InitialTasksCheck leads to CheckLastTaskItem, which sees to the
 * saved states of completed tasks. CheckForTasksIntegrity works through the active farm instead.
 * The repairs write to the shared Player, so where saved states or the list of tasks change, the
 * active farm has to load its states again.
 */
#include <algorithm>
#include <climits>
#include <map>
#include <unordered_map>

#include "engine/base/log.h"
#include "host/api/am.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;
using Tillwick::StateData;
using Tillwick::TaskStatus;
using Tillwick::TaskStatusList;

namespace {

void ReloadStates() {
    if (auto* farm = VistasSwitchController::ActiveFarm()) farm->LoadVistasState();
}

void Save() {
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveLocal();
}

std::shared_ptr<TaskStatus> MakeStatus(const TaskInfo& task, const std::string& farm, bool isDone) {
    auto status = std::make_shared<TaskStatus>(task.groupName, task.name, task.batch, farm);
    status->isAvailable = true;
    status->isCompleted = status->isCollected = isDone;
    return status;
}

}  // namespace

void TasksUtility::InitTaskInfoData(TasksInfoData& catalogue, const std::string& farm) {
    catalogue.Init();
    // Batches are corrected first, because SetAsCompletedUpToBatch compares those in the statuses
    // with the batch that the player has reached.
    FixVistasTaskStatusBatches(catalogue);
    auto& player = AM::Get<Player>();
    // For a completed farm INT_MAX puts the whole catalogue behind the player, so missing tasks
    // are added as done.
    const int batch = player.DidFarmMarkedCompleted(farm) ? INT_MAX : player.CalcMaxCompletedBatch(farm);
    if (batch >= 1) SetAsCompletedUpToBatch(catalogue, farm, batch);
}

// The content may have moved a task to another batch.
void TasksUtility::FixVistasTaskStatusBatches(const TasksInfoData& catalogue) {
    bool hasChanged = false;
    for (const auto& status : AM::Get<Player>().GetAllTaskStatuses()) {
        const TaskGroup* group = catalogue.GetTaskGroup(status->group);
        if (!group) continue;
        const auto task =
            std::ranges::find_if(group->tasks, [&](const auto& one) { return one->name == status->task; });
        if (task == group->tasks.end() || (*task)->batch == status->batch) continue;
        status->batch = (*task)->batch;
        hasChanged = true;
    }
    if (!hasChanged) return;
    engine::logWarning("Batches mismatch fixed.");
    Save();
}

// Tasks that the content got since, in batches that the player has behind him, count as done.
bool TasksUtility::SetAsCompletedUpToBatch(const TasksInfoData& catalogue, const std::string& farm,
                                           int batch) {
    auto& player = AM::Get<Player>();
    TaskStatusList list = player.GetAllTaskStatuses();
    std::unordered_map<std::string, std::shared_ptr<TaskStatus>> known;
    int top = 0;
    for (const auto& status : list) {
        if (known.try_emplace(status->FullName(), status).second) top = std::max(top, status->batch);
    }
    bool hasChanged = false;
    const auto add = [&](const TaskInfo& task, bool isDone) {
        list.push_back(MakeStatus(task, farm, isDone));
        known.emplace(task.FullName(), list.back());
        hasChanged = true;
    };
    // Say batch is 5 and top 8. An open status of this farm in batch 3 becomes done, and an
    // unknown task of batch 4 is added as done. An unknown one of batch 6 is added as not done,
    // top drops to 6, and statuses above it go, so the list ends with that batch. An unknown task
    // of batch 5 itself isn't added.
    for (const auto& group : catalogue.groups) {
        for (const auto& task : group->tasks) {
            if (const auto found = known.find(task->FullName()); found != known.end()) {
                TaskStatus& status = *found->second;
                if (status.isCompleted || status.farm != farm || status.batch >= batch) continue;
                status.isAvailable = status.isCompleted = status.isCollected = true;
                hasChanged = true;
            } else if (task->batch < batch) {
                add(*task, true);
            } else if (task->batch > batch && task->batch < top) {
                add(*task, false);
                top = task->batch;
                // top has to be lowered first: the new status lies in that very batch and stays.
                // known still has the erased ones, so this pass doesn't add them again.
                std::erase_if(list, [&](const auto& status) { return status->batch > top; });
            }
        }
    }
    if (!hasChanged) return false;
    player.CheatTasksChangeTo(list, false);
    ReloadStates();
    Save();
    return true;
}

bool TasksUtility::InitialTasksCheck(TaskGroup*& current, TasksInfoData& catalogue) {
    const auto& player = AM::Get<Player>();
    auto last = player.LastTaskStatusForFarm();
    // A status without a group names no location, so the last completed one takes its place.
    if (last && last->group.empty()) last = player.LastCompletedTaskStatus();
    if (!last) return false;
    // current is written even when the group isn't found, and is then null.
    current = catalogue.GetTaskGroup(last->group);
    if (!current) return false;
    CheckLastTaskItem(catalogue);
    return true;
}

// What was restored must look so.
void TasksUtility::CheckLastTaskItem(TasksInfoData& catalogue) {
    auto& player = AM::Get<Player>();
    if (catalogue.groups.empty()) return;
    bool hasChanged = false;
    for (const auto& status : player.GetCompletedTaskStatuses()) {
        int location = 0;
        // The farm is read from the first group, which is why an empty catalogue had to leave
        // above.
        if (!IsVistasStateForCurrentFarm(catalogue.groups.front()->farm, status->task, location, catalogue))
            continue;
        const TaskInfo* task = catalogue.GetTask(status->group, status->task);
        if (!task) continue;
        const StateData* saved = player.VistasState().find(status->task);
        if (saved) {
            // A task without looks fits with a state above 0, one with looks only with one of its
            // ids. With ids 11 and 12, a saved 12 fits and a saved 3 doesn't.
            const bool isFitting = task->choicesList.empty()
                                       ? saved->stateId > 0
                                       : std::ranges::any_of(task->choicesList, [&](const auto& choices) {
                                             return std::ranges::find(choices, saved->stateId,
                                                                      &ChoiceInfo::choiceID) != choices.end();
                                         });
            if (isFitting) continue;
        } else if (IsStoryUnfinished(*task) || (!task->choicesList.empty() && !status->isCollected)) {
            continue;  // it is restored before the player's eyes
        } else {
            // A completed task without a saved state, but with nothing left to tell or choose, is
            // marked as collected before it gets its state below.
            player.SetTaskCollected(status->group, status->task);
        }
        player.AddVistasSafe({status->task, 1});
        hasChanged = true;
    }
    if (hasChanged) ReloadStates();
    player.SetChanged();
}

TaskInfo* TasksUtility::FindTaskToFinish(TasksInfoData& catalogue, const std::string& farm) {
    const auto& player = AM::Get<Player>();
    TaskInfo* withoutLook = nullptr;
    for (const auto& status : player.GetCompletedTaskStatuses(farm)) {
        TaskInfo* task = catalogue.GetTask(status->group, status->task);
        if (task && IsStoryUnfinished(*task)) return task;
        // The first task still waiting for its look is kept, but the search goes on, since an
        // unfinished story further down has precedence.
        if (withoutLook || status->isCollected || player.VistasState().contains(status->task)) continue;
        if (task && !task->choicesList.empty()) withoutLook = task;
    }
    return withoutLook;
}

// The player has tasks that the catalogue doesn't know: he goes on where he can.
void TasksUtility::CheckForTasksIntegrity(TasksInfoData& catalogue, const std::string& farm) {
    auto* active = VistasSwitchController::ActiveFarm();
    if (!active) return;
    const TaskStatusList completed = AM::Get<Player>().GetCompletedTaskStatuses();
    if (completed.empty()) {
        // With nothing completed, the player begins again at the first task of the location with
        // ordinal 0.
        const auto first =
            std::ranges::find_if(catalogue.groups, [](const auto& group) { return group->ordinal == 0; });
        active->CheatTaskChanged(0);
        if (first != catalogue.groups.end() && !(*first)->tasks.empty()) {
            active->AddTask((*first)->name, (*first)->tasks.front()->name, true);
        }
        return;
    }
    int highest = 0;
    for (const auto& status : completed) {
        if (const TaskInfo* task = catalogue.GetTask(status->group, status->task)) {
            // Only tasks that the catalogue knows raise this. With completed batches 3 and 7, the
            // latter unknown, the player goes on from 3.
            highest = std::max(highest, task->batch);
        }
    }
    if (highest >= GetMaxBatchIndex(catalogue)) return;
    active->CheatTaskBatchedChanged(highest, true);
}

void TasksUtility::ManualHandleTaskAsComplete(const TaskInfo& task, const std::string& conditionTask,
                                              const std::string& objectId) {
    auto& player = AM::Get<Player>();
    const TaskStatusList completed = player.GetCompletedTaskStatuses();
    const auto isDone = [&](const std::string& name) {
        return std::ranges::any_of(completed, [&](const auto& status) { return status->task == name; });
    };
    if (!isDone(conditionTask) || isDone(task.name)) return;
    // The status is added in either case; it is set to done and collected only if the object
    // already has a state other than 0.
    player.AddTaskStatus(task.groupName, task.name, task.batch, task.farm);
    const StateData* state = player.VistasState().find(objectId);
    if (!state || state->stateId == 0) return;
    player.SetTaskDone(task.groupName, task.name, "");
    player.SetTaskCollected(task.groupName, task.name);
}

void TasksUtility::HandleHelicopter(const std::string& objectId) {
    auto& player = AM::Get<Player>();
    const StateData* state = player.VistasState().find(objectId);
    if (!state || state->stateId != 1) return;
    player.AddVistasSafe({objectId, 2});
    ReloadStates();
}

void TasksUtility::CheatTaskChanged(int index, TasksInfoData& catalogue, const AddTasks& add,
                                    const std::function<void()>& reload) {
    std::vector<TaskInfo*> all;
    for (const auto& group : catalogue.groups) {
        for (const auto& task : group->tasks) all.push_back(task.get());
    }
    // The index counts through the groups one after another: with groups of 3 and 4 tasks, index 5
    // is the third task of the second.
    if (index < 0 || index >= static_cast<int>(all.size())) {
        engine::logWarning("Task does not exists: " + std::to_string(index));
        return;
    }
    TaskInfo* task = all[static_cast<std::size_t>(index)];
    TaskStatusList before;
    for (const TaskInfo* other : all) {
        // Done are the tasks of locations with a lower ordinal, as long as their batch isn't above
        // the chosen one's. Tasks need their taskGroup set here.
        if (other->taskGroup->ordinal < task->taskGroup->ordinal && other->batch <= task->batch) {
            before.push_back(MakeStatus(*other, other->farm, true));
        }
    }
    AM::Get<Player>().CheatTasksChangeTo(before, true);
    add({task});
    reload();
}

void TasksUtility::CheatTaskBatchedChanged(int batch, TasksInfoData& catalogue, const AddTasks& add,
                                           const std::function<void()>& reload, bool isCheat) {
    auto& player = AM::Get<Player>();
    TaskStatusList statuses = player.GetAllTaskStatuses();
    TaskInfo* next = nullptr;
    for (const auto& group : catalogue.groups) {
        for (const auto& task : group->tasks) {
            // Leaves only the inner loop, but next stays, so the following groups stop at their
            // first task. next thus ends as the first task in catalogue order beyond batch, or as
            // the last one of all.
            if (next && next->batch > batch) break;
            next = task.get();
            const bool isKnown =
                std::ranges::any_of(statuses, [&](const auto& status) { return status->task == task->name; });
            if (!isKnown) statuses.push_back(MakeStatus(*task, task->farm, true));
        }
    }
    if (!next) return;
    // With batch 2, one group with tasks in batches 1 to 4 and only the first known, those of 2
    // and 3 are pushed as done and next is the third. Taking the last status off again leaves that
    // one to be opened by add.
    statuses.pop_back();
    player.CheatTasksChangeTo(statuses, isCheat);
    add({next});
    reload();
}

}  // namespace Kestrova::Vistas
