/*
 * Keeps the list of task statuses for each farm and answers questions about it. Lookups start at
 * TasksOf, and the filtered lists are built from it by Those; FindTaskStatus is the one that adds
 * missing tasks, and the methods that open, finish or collect a task go through it. The lists hold
 * shared pointers, so a status handed out is the player's own and a change to it shows everywhere.
 * List order matters, since "last" here means last in the list.
 */
#include <algorithm>

#include "engine/base/log.h"
#include "player/api/player.h"
#include "player/api/player_world.h"

namespace Kestrova::Tillwick {
namespace {

// The batch of tasks that were marked without having been offered.
constexpr int NoBatch = -1;

bool IsOpen(const TaskStatusPtr& status) {
    return status->isAvailable && !status->isCompleted;
}

// A null list, which TasksOf gives for a farm without tasks, counts as empty.
template <class Test>
TaskStatusList Those(const TaskStatusList* statuses, Test test) {
    TaskStatusList found;
    if (statuses) std::ranges::copy_if(*statuses, std::back_inserter(found), test);
    return found;
}

}  // namespace

// An empty name means the current farm. The result points into _info, so it must not be kept over
// a call that replaces or removes the list.
const TaskStatusList* Player::TasksOf(std::string_view farm) const {
    return _info.taskStatusesByFarm.find(farm.empty() ? std::string_view(CurrentFarm()) : farm);
}

TaskStatusList Player::GetAllTaskStatuses(std::string_view farm) const {
    const TaskStatusList* tasks = TasksOf(farm);
    return tasks ? *tasks : TaskStatusList();
}

// Searches by group and name first, where an empty group fits any. With autoAdd it then tries the
// name alone and at last creates the status, so the result is not null but may carry another group
// than the one asked for. The batch is used only for a new status; a found one keeps its own.
TaskStatusPtr Player::FindTaskStatus(const std::string& group, const std::string& task, int batch,
                                     bool autoAdd, const std::string& farm) {
    const auto find = [&](auto test) {
        const TaskStatusList* tasks = TasksOf(farm);
        if (!tasks) return TaskStatusPtr();
        const auto found = std::ranges::find_if(*tasks, test);
        return found == tasks->end() ? TaskStatusPtr() : *found;
    };
    const auto hasName = [&](const TaskStatusPtr& status) { return status->task == task; };
    TaskStatusPtr status = find([&](const TaskStatusPtr& status) {
        return hasName(status) && (group.empty() || status->group == group);
    });
    if (status || !autoAdd) return status;
    // A farm has a task name only once.
    if ((status = find(hasName))) return status;
    const std::string owner = farm.empty() ? CurrentFarm() : farm;
    status = std::make_shared<TaskStatus>(group, task, batch, owner);
    status->isAvailable = true;
    _info.taskStatusesByFarm[owner].push_back(status);
    return status;
}

TaskStatusPtr Player::AddTaskStatus(const std::string& group, const std::string& task, int batch,
                                    const std::string& farm) {
    TaskStatusPtr status = FindTaskStatus(group, task, batch, true, farm);
    status->isAvailable = true;
    status->isCompleted = false;
    return status;
}

TaskStatusPtr Player::SetTaskDone(const std::string& group, const std::string& task,
                                  const std::string& farm) {
    TaskStatusPtr status = FindTaskStatus(group, task, NoBatch, true, farm);
    status->isAvailable = status->isCompleted = true;
    Vars().SetInt("tasks", CompletedTasks() + 1);
    _info.lastTask = task;
    SetChanged();
    return status;
}

// Passes no farm on, so it works on the current one. Collecting implies that the task was offered
// and done, hence all three flags.
TaskStatusPtr Player::SetTaskCollected(const std::string& group, const std::string& task) {
    TaskStatusPtr status = FindTaskStatus(group, task, NoBatch, true);
    status->isAvailable = status->isCompleted = status->isCollected = true;
    SetChanged();
    return status;
}

TaskStatusList Player::GetAvailableTaskStatuses(std::string_view farm, int max) const {
    TaskStatusList open = Those(TasksOf(farm), IsOpen);
    std::ranges::reverse(open);
    if (static_cast<int>(open.size()) < max) return open;
    open.resize(static_cast<std::size_t>(std::max(max, 0)));
    std::ranges::reverse(open);
    return open;
}

// The order of the arguments picks the overload. With max first, tasks keep their list order and
// the surplus is cut from the end.
TaskStatusList Player::GetAvailableTaskStatuses(int max, std::string_view farm) const {
    // Here an empty name gives nothing, whereas TasksOf would take the current farm.
    if (farm.empty()) return {};
    TaskStatusList open = Those(TasksOf(farm), IsOpen);
    if (static_cast<int>(open.size()) > max) open.resize(static_cast<std::size_t>(std::max(max, 1)));
    return open;
}

// Counts the cut list, so the result stops at max: five open tasks with a max of 3 give 3.
int Player::GetNumberOfAvailableTasks(std::string_view farm, int max) const {
    return static_cast<int>(GetAvailableTaskStatuses(max, farm).size());
}

TaskStatusList Player::GetCompletedTaskStatuses(std::string_view farm) const {
    return Those(TasksOf(farm), [](const TaskStatusPtr& status) { return status->isCompleted; });
}

TaskStatusList Player::GetNotCollectedTaskStatuses(std::string_view farm) const {
    return Those(TasksOf(farm),
                 [](const TaskStatusPtr& status) { return status->isCompleted && !status->isCollected; });
}

TaskStatusPtr Player::LastTaskStatusForFarm(std::string_view farm) const {
    const TaskStatusList* tasks = TasksOf(farm);
    return tasks && !tasks->empty() ? tasks->back() : nullptr;
}

// Takes the last completed entry in list order, which need not be the one finished most recently.
TaskStatusPtr Player::LastCompletedTaskStatus() const {
    const TaskStatusList completed = GetCompletedTaskStatuses();
    return completed.empty() ? nullptr : completed.back();
}

std::string Player::GetCurrentTaskCategoryForFarm(const std::string& farm) const {
    const std::vector<IPlayerWorld::Location> locations = _world.Locations(farm);
    // A completed farm without locations falls through to the tasks, as max_element would have
    // nothing to point at.
    if (DidFarmMarkedCompleted(farm) && !locations.empty()) {
        const auto last = std::ranges::max_element(locations, {}, &IPlayerWorld::Location::OrderNumber);
        engine::logInfo(farm + " is complete. Last current location is " + last->Id);
        return last->Id;
    }
    const TaskStatusList completed = GetCompletedTaskStatuses(farm);
    const auto latest =
        std::ranges::max_element(completed, {}, [](const TaskStatusPtr& status) { return status->batch; });
    // When several tasks share the highest batch, the first in the list decides. Batches 1, 3 and
    // 3 give the group of the second task.
    return latest == completed.end() ? "" : (*latest)->group;
}

void Player::SetLastCompletedBatchIndex(int index) {
    _info.lastCompletedBatchIndex = index;
    SetChanged();
}

std::set<int> Player::GetAllTaskBatches() const {
    std::set<int> batches;
    for (const TaskStatusPtr& status : GetAllTaskStatuses()) batches.insert(status->batch);
    return batches;
}

int Player::CalcMaxCompletedBatch(std::string_view farm) const {
    // Zero is both the start and a possible batch, so a result of 0 does not prove that a task was
    // completed.
    int highest = 0;
    for (const TaskStatusPtr& status : GetCompletedTaskStatuses(farm))
        highest = std::max(highest, status->batch);
    return highest;
}

void Player::AddVistasSafe(StateData state) {
    // Copied first, because the move below takes the state's own id away.
    const std::string id = state.objId;
    _info.vistas[id] = std::move(state);
    SetChanged();
}

// Replaces the current farm's whole list, so tasks that are not in statuses drop out. Known tasks
// keep their progress unless isCheat is set; unknown ones are entered as completed and collected.
void Player::CheatTasksChangeTo(const TaskStatusList& statuses, bool isCheat) {
    TaskStatusList changed;
    for (const TaskStatusPtr& given : statuses) {
        const auto isGiven = [&](const TaskStatusPtr& status) {
            return status->FullName() == given->FullName();
        };
        // Once for each task.
        if (std::ranges::any_of(changed, isGiven)) continue;
        const TaskStatusList own = GetAllTaskStatuses();
        const auto found = std::ranges::find_if(own, isGiven);
        // Works on a copy, so neither the given statuses nor the old ones change for others who
        // hold them.
        auto status = std::make_shared<TaskStatus>(found == own.end() ? *given : **found);
        status->isAvailable = true;
        if (isCheat || found == own.end()) status->isCompleted = status->isCollected = true;
        changed.push_back(std::move(status));
        if (!_info.vistas.contains(given->task))
            _info.vistas[given->task] = StateData(given->task, given->isCompleted);
    }
    _info.taskStatusesByFarm[CurrentFarm()] = std::move(changed);
    SetChanged();
}

#ifdef GAME_TEST_AIDS
void Player::TurnOffAllTasks() {
    for (const TaskStatusPtr& status : GetAllTaskStatuses()) {
        // The list is a copy but its pointers are not, so this changes the saved statuses.
        status->isAvailable = status->isCompleted = false;
        _player2.Tutorials().Clear();
    }
}
#endif

}  // namespace Kestrova::Tillwick
