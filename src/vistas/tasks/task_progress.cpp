/*
 * Measures how far the player has got in locations and farms by matching his task statuses against
 * the catalogue and the farm data. When a location is asked for by name, its count has two cases:
 * with parts, only the current part's tasks are counted, between the batches that EndsOfParts
 * finds; without parts, the whole location is. The later methods use the same statuses to decide
 * whether the player can go on, and MarkFarmAsCompleted closes a farm.
 */
#include <algorithm>

#include "engine/base/log.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::LocationData_SO;
using Tillwick::Player;
using Tillwick::TaskStatusList;

namespace {

int AsInt(auto number) {
    return static_cast<int>(number);
}

// Tasks are marked as collected only when the farm is loaded again.
TaskStatusList Completed() {
    TaskStatusList statuses = AM::Get<Player>().GetAllTaskStatuses();
    std::erase_if(statuses, [](const auto& status) { return !status->isCompleted; });
    return statuses;
}

bool IsTaskCompleted(const TaskStatusList& completed, const std::string& location, const TaskInfo& task) {
    return std::ranges::any_of(completed, [&](const auto& status) {
        return status->group == location && status->task == task.name;
    });
}

const TaskGroup* FindGroup(const std::string& location, const TasksInfoData& catalogue) {
    const auto found =
        std::ranges::find_if(catalogue.groups, [&](const auto& group) { return group->name == location; });
    // An empty name never finds a group, even if the catalogue has one without a name.
    return location.empty() || found == catalogue.groups.end() ? nullptr : found->get();
}

// The batches in which the location's parts end; none when it has no parts.
std::vector<int> EndsOfParts(const TaskGroup& group) {
    const auto* content = AM::Scene<ContentController>();
    const LocationData_SO* data = content ? content->GetLocationDataById(group.name) : nullptr;
    std::vector<int> ends;
    if (!data || !data->_isComplex) return ends;
    for (const std::string& id : data->_lastTasksIDsOfSubLocation) {
        const auto found =
            std::ranges::find_if(group.tasks, [&](const auto& task) { return task->name == id; });
        // An id that the group doesn't have adds no end, so there may be fewer ends than parts, or
        // none.
        if (found != group.tasks.end()) ends.push_back((*found)->batch);
    }
    return ends;
}

}  // namespace

int TasksUtility::GetTasksCountInLocation(const std::string& location, const TasksInfoData& catalogue,
                                          bool showNext) {
    const TaskGroup* group = FindGroup(location, catalogue);
    if (!group) return 0;
    const std::vector<int> ends = EndsOfParts(*group);
    if (ends.empty()) return AsInt(group->tasks.size());
    int last = 0;
    for (const auto& status : Completed()) {
        if (status->group == location) last = status->batch;
    }
    // Finds the part that the player is in. With ends {5, 9, 14} and last 5, showNext moves on to
    // part 1 (5 <= 5) and the tasks of batches 6 to 9 are counted; without it part stays 0 and the
    // batches up to 5 count. The last part is never passed, so ends[part] is valid.
    std::size_t part = 0;
    while (part + 1 < ends.size() && (showNext ? ends[part] <= last : ends[part] < last)) ++part;
    const int after = part == 0 ? 0 : ends[part - 1];
    return AsInt(std::ranges::count_if(
        group->tasks, [&](const auto& task) { return task->batch > after && task->batch <= ends[part]; }));
}

int TasksUtility::GetCompletedTasksCountInLocation(const TaskInfo* task) {
    if (!task || !task->taskGroup) return 0;
    const TaskStatusList completed = AM::Get<Player>().GetCompletedTaskStatuses(task->farm);
    // Statuses are counted here, not catalogue tasks, and parts play no role.
    return AsInt(std::ranges::count_if(
        completed, [&](const auto& status) { return status->group == task->taskGroup->name; }));
}

int TasksUtility::GetCompletedTasksCountInLocation(const std::string& location,
                                                   const TasksInfoData& catalogue, bool clearWhenDone) {
    const TaskGroup* group = FindGroup(location, catalogue);
    if (!group) return 0;
    const TaskStatusList completed = Completed();
    const std::vector<int> ends = EndsOfParts(*group);
    if (ends.empty()) {
        return AsInt(std::ranges::count_if(
            group->tasks, [&](const auto& task) { return IsTaskCompleted(completed, location, *task); }));
    }
    int count = 0;
    std::size_t part = 0;
    for (const auto& task : group->tasks) {
        // Tasks are taken in catalogue order, and the first one not done stops the count. With
        // ends {2, 4} and one task in each batch from 1 to 4, the first two done give 2, or 0 with
        // clearWhenDone, as the third lies beyond the finished part. Once the third is done too,
        // the count starts again at 1 for the second part.
        const bool isBeyond = task->batch > ends[part];
        if (!IsTaskCompleted(completed, location, *task)) return clearWhenDone && isBeyond ? 0 : count;
        if (!isBeyond) {
            ++count;
            continue;
        }
        count = 1;
        // Leaving here keeps ends[part] in range: a completed task beyond the last end has no part
        // to be counted in.
        if (++part == ends.size()) {
            engine::logWarning("[SUBLOCATION COUNT MISMATCH] in location " + location +
                               " and Vistas_Content_Availability");
            return count;
        }
    }
    return count;
}

bool TasksUtility::IsLastLocationTask(const TaskInfo* task) {
    // Asks whether as many tasks are completed as the location has; which task was passed doesn't
    // matter beyond its farm and location.
    return task && task->taskGroup &&
           GetCompletedTasksCountInLocation(task) == AsInt(task->taskGroup->tasks.size());
}

int TasksUtility::GetTasksCountForFarm(const TasksInfoData& catalogue) {
    int count = 0;
    for (const auto& group : catalogue.groups) {
        count +=
            AsInt(std::ranges::count_if(group->tasks, [](const auto& task) { return task->isStoryTask; }));
    }
    return count;
}

bool TasksUtility::VerifyTaskStatus(TasksInfoData& catalogue, const Tillwick::TaskStatus& status) {
    // A status whose task the catalogue doesn't know isn't a story task, and so isn't counted.
    const TaskInfo* task = catalogue.GetTask(status.group, status.task);
    return task && task->isStoryTask;
}

int TasksUtility::GetCompletedTasksCountForFarm(const std::string& farm, TasksInfoData* catalogue) {
    const TaskStatusList completed = AM::Get<Player>().GetCompletedTaskStatuses(farm);
    return AsInt(std::ranges::count_if(
        completed, [&](const auto& status) { return !catalogue || VerifyTaskStatus(*catalogue, *status); }));
}

bool TasksUtility::IsLocationLastInFarm(std::string_view location, const Tillwick::IFarmDataSet& farms) {
    return location == "InsideTheBarn" || std::ranges::any_of(farms.CombinedData(), [&](const auto* farm) {
               const auto& locations = farm->_locationsDataList;
               return !locations.empty() && locations.back() && locations.back()->_locationId == location;
           });
}

bool TasksUtility::IsUserCanContinueVistas(const VistasContentAvailabilityInfo& open,
                                           const Tillwick::IFarmDataSet& farms, const std::string& farm,
                                           const std::string& location, bool considerComplex) {
    const auto indexOf = [&](const std::string& id) {
        const auto all = farms.CombinedData();
        const auto found = std::ranges::find(all, id, &Tillwick::FarmData_SO::_farmStringType);
        // An unknown farm gets 0, the same index as the first one.
        return found == all.end() ? 0 : found - all.begin();
    };
    const auto* data = farms.Find(farm);
    const LocationData_SO* asked = data ? data->FindLocation(location) : nullptr;
    const auto own = asked ? indexOf(farm) : 0, last = indexOf(open.FarmId);
    // Farms are compared first, then locations, then parts. With the open content ending at farm
    // 2, a location in farm 1 can go on and one in farm 3 can't; only within the same farm does
    // the location's number decide.
    if (own != last) return own < last;
    if (!asked) return false;
    if (asked->_locationOrderNumber != open.LocationIndex)
        return asked->_locationOrderNumber < open.LocationIndex;
    // In the very location where the open content ends, one with parts goes on until the last task
    // of its last open part is done.
    return !asked->_isComplex || !considerComplex || !IsLastSubLocationComplete(*asked, open);
}

bool TasksUtility::IsLastSubLocationComplete(const LocationData_SO& location,
                                             const VistasContentAvailabilityInfo& open) {
    const auto& lastTasks = location._lastTasksIDsOfSubLocation;
    // An empty list must leave before the clamp below, whose upper bound would be 0 and lie under
    // its lower bound 1.
    if (lastTasks.empty()) {
        engine::logError("[LOCATION SETUB ERROR] Sublocations task cannot be empty");
        return false;
    }
    // Parts are counted from 1.
    const int part = std::clamp(open.SubLocationOrdinal, 1, AsInt(lastTasks.size())) - 1;
    // With three parts, an ordinal of 0 or 1 gives index 0 and one of 7 gives index 2.
    const std::string& last = lastTasks[static_cast<std::size_t>(part)];
    const TaskStatusList completed = AM::Get<Player>().GetCompletedTaskStatuses(location._farmType);
    return std::ranges::any_of(completed, [&](const auto& status) { return status->task == last; });
}

bool TasksUtility::IsAbleToShowTasksInLevelCompletePopup() {
    constexpr int firstLevel = 5;
    const auto* game = AM::Find<Tillwick::IGameManager>();
    const auto& player = AM::Get<Player>();
    // The last comparison first holds when the last level won is 5, as 5 + 1 > 5.
    return VistasSwitchController::ActiveFarm() && player.HasAvailableTasks(player.CurrentFarm()) &&
           !(game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom) &&
           player.LastLevelWon() + 1 > firstLevel;
}

std::string TasksUtility::GetUserFarmName(std::string_view farm) {
    const auto& player = AM::Get<Player>();
    return farm == "Mall" ? player.MallName() : player.FarmName();
}

int TasksUtility::GetRelatedChoiceId(const std::string& relatedTask, const std::string& location,
                                     TasksInfoData& catalogue) {
    if (relatedTask.empty()) return 0;
    const auto* saved = AM::Get<Player>().VistasState().find(relatedTask);
    const int state = saved ? saved->stateId : 0;
    const TaskInfo* related = catalogue.GetTask(location, relatedTask);
    if (!related || related->choicesList.empty()) return state;
    int lowest = INT32_MAX, highest = INT32_MIN;
    for (const auto& choices : related->choicesList) {
        for (const ChoiceInfo& choice : choices) {
            lowest = std::min(lowest, choice.choiceID);
            highest = std::max(highest, choice.choiceID);
        }
    }
    // Turns the saved look into its offset from the lowest id. With ids 11 to 13, state 12 gives
    // 1, and state 0, for nothing saved, gives -11, which is raised to 0.
    return std::clamp(state - lowest, 0, highest - lowest);
}

bool TasksUtility::MarkFarmAsCompleted(const std::string& farm) {
    auto& player = AM::Get<Player>();
    // A farm that is already marked leaves here, so the event isn't raised for it again.
    if (player.DidFarmMarkedCompleted(farm)) return false;
    player.SetFarmCompleted(farm);
    if (auto* farms = AM::Scene<VistasSwitchController>()) farms->NewFarmOpenedEvent.raise(farm);
    const TaskStatusList waiting = player.GetNotCollectedTaskStatuses();
    if (!waiting.empty()) player.SetTaskCollected(waiting.front()->group, waiting.front()->task);
    return true;
}

}  // namespace Kestrova::Vistas
