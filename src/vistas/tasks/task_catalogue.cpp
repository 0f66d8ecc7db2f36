/*
 * Looks up task groups, tasks and batches. Init builds one index by group and task name and
 * another by batch number, both pointing into the groups that the catalogue holds, so it has to
 * run again after a change to these. GetTask runs it when needed; GetTaskGroup, GetBatch and
 * GetNextBatch don't, and find nothing before it. FindTask goes through the groups themselves and
 * needs no index.
 */
#include "vistas/api/task_catalogue.h"

#include <algorithm>

#include "engine/base/error.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

void TasksInfoData::Init() {
    _wasInitialized = true;
    _groupsByName.clear();
    _batches.clear();
    for (const auto& group : groups) {
        const auto [entry, isNew] = _groupsByName.try_emplace(group->name);
        if (!isNew) throw engine::Error::invalidOperation("There are two locations " + group->name + ".");
        entry->second.group = group.get();
        for (const auto& task : group->tasks) {
            // Task names must be unique within a group, but two groups may use the same one.
            if (!entry->second.tasks.try_emplace(task->name, task.get()).second) {
                throw engine::Error::invalidOperation("There are two tasks " + task->FullName() + ".");
            }
            _batches[task->batch].push_back(task.get());
            if (TasksUtility::HasTaskCostsData()) TasksUtility::TakeChoiceCosts(*task);
        }
    }
}

const TasksInfoData::GroupEntry* TasksInfoData::FindGroup(std::string_view name) const {
    const auto found = _groupsByName.find(std::string(name));
    return found == _groupsByName.end() ? nullptr : &found->second;
}

TaskGroup* TasksInfoData::GetTaskGroup(std::string_view groupName) const {
    const GroupEntry* entry = FindGroup(groupName);
    return entry ? entry->group : nullptr;
}

TaskInfo* TasksInfoData::GetTask(std::string_view groupName, std::string_view taskName) {
    if (!_wasInitialized) Init();
    const GroupEntry* entry = FindGroup(groupName);
    if (!entry) return nullptr;
    const auto found = entry->tasks.find(std::string(taskName));
    return found == entry->tasks.end() ? nullptr : found->second;
}

// If several groups use the name, the first in group order wins.
TaskInfo* TasksInfoData::FindTask(std::string_view taskName) const {
    for (const auto& group : groups) {
        for (const auto& task : group->tasks) {
            if (task->name == taskName) return task.get();
        }
    }
    return nullptr;
}

TaskInfoPtr TasksInfoData::Share(TaskInfo* task) {
    // The result shares ownership of the whole catalogue, so a task in use keeps it alive. The
    // catalogue itself must be held by a shared_ptr for this.
    return task ? TaskInfoPtr(shared_from_this(), task) : nullptr;
}

engine::AssetPtr<engine::TextAsset> TasksInfoData::TryGetBatchScript(int batch) const {
    const auto found = batchScripts.find(batch);
    return found == batchScripts.end() ? nullptr : found->second;
}

std::vector<TaskInfo*> TasksInfoData::GetBatch(int batch) const {
    const auto found = _batches.find(batch);
    return found == _batches.end() ? std::vector<TaskInfo*>() : found->second;
}

int TasksInfoData::GetNextBatch(int afterThisOne) const {
    // With batches 1, 2 and 5, both 2 and 3 lead to 5, and 5 leads to 0, which means none.
    const auto next = _batches.upper_bound(afterThisOne);
    return next == _batches.end() ? 0 : next->first;
}

}  // namespace Kestrova::Vistas
