/*
 * Turns location and task records into one catalogue of groups, tasks and choices. Each location
 * becomes a group, takes the tasks that name it and has them sorted by batch; at the end the
 * groups are sorted by ordinal and the batch scripts are added. Problems in the data are logged,
 * and those that go through Report are also sent as an event, but they don't stop the conversion.
 * The indexes of the catalogue are not built here, so its lookups that use them depend on Init.
 */
#include "vistas/tasks/task_conversion.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::LocationData_SO;
using Tillwick::TaskData_SO;

namespace {

void Report(const std::string& message) {
    auto event = Event("tasks_error");
    event.AddParameter("tasks_error_msg", message);
    // The farm type is added only in a season room with a switch controller in the scene;
    // otherwise the event goes out without it.
    const auto* game = AM::Find<Tillwick::IGameManager>();
    if (game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom) {
        if (const auto* farms = AM::Scene<Tillwick::IVistasSwitchController>()) {
            event.AddParameter("seasonal_name", farms->SeasonalRoomFarmType());
        }
    }
    event.Send();
    engine::logError(message);
}

void CheckLocation(const LocationData_SO& data) {
    const std::string& id = data._locationId;
    if (id.empty()) Report("[LOCATION_SO ERROR] Location name not defined in " + id);
    // Locations with this order number may do without scripts, so the checks below are left out
    // for them.
    if (data._locationOrderNumber == LocationData_SO::OrderWithoutScripts) return;
    if (!data._locationPreScript) Report("[LOCATION_SO ERROR] Location pre script not defined in " + id);
    if (!data._locationTasksPreScript)
        Report("[LOCATION_SO ERROR] Location tasks pre script not defined in " + id);
    if (!data._locationPostScript) Report("[LOCATION_SO ERROR] Location post script not defined in " + id);
    if (!data._locationTasksPostScript)
        Report("[LOCATION_SO ERROR]  Location tasks post script not defined in " + id);
}

// The checks only report, each for itself: a task with a price of 0 and no icon gives two reports
// and still stays in the catalogue.
void CheckTask(const TaskData_SO& data) {
    if (!data.preScript) Report("[TASK_SO ERROR] Task pre script not defined in " + data.ID);
    if (data.displayName.empty()) {
        Report("[TASK_SO ERROR] Task name not defined in " + data.ID + " in group " + data.locationID);
    }
    if (data.ID.empty()) Report("[TASK_SO ERROR] Task name not defined in " + data.ID);
    if (data.price == 0) Report("[TASK_SO ERROR] Task price is zero in " + data.ID);
    if (data.icon.name.empty()) Report("[TASK_SO ERROR] Task icon not defined in " + data.ID);
}

std::unique_ptr<TaskGroup> MakeGroup(const LocationData_SO& data) {
    auto group = std::make_unique<TaskGroup>();
    group->name = data._locationId;
    group->displayName = data._displayName;
    group->ordinal = data._locationOrderNumber;
    group->farm = data._farmType;
    group->preScript = data._locationPreScript;
    group->postScript = data._locationPostScript;
    group->taskPreScript = data._locationTasksPreScript;
    group->taskPostScript = data._locationTasksPostScript;
    // Both images or neither: with only one valid key the group is given none.
    if (data._backgroundImage.isKeyValid() && data._wheelImage.isKeyValid()) {
        group->gameBGImage = engine::AssetReference(data._backgroundImage.key());
        group->gameWheelBGImage = engine::AssetReference(data._wheelImage.key());
    }
    return group;
}

// The task must already have its name and group, as the choice copies both names. The two change
// costs start out equal, both from RechoicePrice.
ChoiceInfo MakeChoice(const Tillwick::TaskChoiceAssetVariant& data, const TaskInfo& task) {
    ChoiceInfo choice;
    choice.name = data.StateName;
    choice.groupName = task.taskGroup->name;
    choice.taskName = task.name;
    choice.icon = data.icon;
    choice.imageColor = data.choiceTintColor;
    choice.initialCoinCost = data.ChoicePrice;
    choice.changeCoinCost = choice.changeCoinCostFromConfig = data.RechoicePrice;
    choice.isAdsRewarded = data.isAdsRewarded;
    choice.isOnlyRv = data.isOnlyRv;
    choice.choiceID = data.StateId;
    return choice;
}

void AddChoices(const TaskData_SO& data, TaskInfo& task) {
    for (std::size_t i = 0; i < data.choices.size(); ++i) {
        const auto& options = data.choices[i].assetOptions;
        if (options.empty()) {
            engine::logError("[TASK_SO ERROR] Choice " + std::to_string(i) + " have no options  in " +
                             data.ID + " !!!");
            // A skipped choice leaves no gap: if choice 1 of three has no options, choice 2
            // becomes entry 1 of choicesList.
            continue;
        }
        auto& choices = task.choicesList.emplace_back();
        for (const auto& option : options) choices.push_back(MakeChoice(option, task));
        // Only a full match is reported: ids 4, 4, 4 are, ids 4, 4, 5 are not.
        const bool areSame = std::ranges::all_of(
            options, [&](const auto& option) { return option.StateId == options.front().StateId; });
        if (areSame) Report("[TASK_SO ERROR] All choices have same id's in " + data.ID);
    }
}

std::unique_ptr<TaskInfo> MakeTask(const TaskData_SO& data, TaskGroup& group) {
    auto task = std::make_unique<TaskInfo>();
    task->name = task->tagName = data.ID;
    task->farm = group.farm;
    // Keeps the task record's own spelling, which can differ in case from group.name, since
    // locations are matched without regard to case.
    task->groupName = data.locationID;
    // This plain pointer stays good when the groups are sorted later, because the sort moves the
    // owning pointers and not the groups themselves.
    task->taskGroup = &group;
    task->batch = data.batchID;
    task->description = data.displayName;
    task->orderNumber = data.orderNumber;
    task->shovels = data.price;
    task->coins = data.coinsPrice;
    task->coinsReward = data.reward;
    task->animation = data.vistasAnimation;
    task->icon = data.icon;
    task->preScript = data.preScript;
    task->postScript = data.postScript;
    task->isCollectible = data.isCollectible;
    task->isStoryTask = data.isStoryTask;
    task->relatedTask = data.relatedChoicesTaskName;
    return task;
}

void ReportSameOrdinals(const std::vector<LocationData_SO*>& locations) {
    for (const auto* a : locations) {
        // Goes over the pairs in both orders, so two locations with one ordinal give two reports.
        // A record isn't compared with itself.
        for (const auto* b : locations) {
            if (a == b || a->_locationOrderNumber != b->_locationOrderNumber) continue;
            Report("Location ordinal duplicated in " + a->_locationId + " and " + b->_locationId);
        }
    }
}

}  // namespace

std::shared_ptr<TasksInfoData> ConvertToTaskGroupCollection(const Tillwick::TutorialDataHolder* tutorials,
                                                            const std::vector<LocationData_SO*>& locations,
                                                            const std::vector<TaskData_SO>& tasks) {
    auto catalogue = std::make_shared<TasksInfoData>();
    for (const LocationData_SO* location : locations) {
        auto& group = *catalogue->groups.emplace_back(MakeGroup(*location));
        CheckLocation(*location);
        for (const TaskData_SO& data : tasks) {
            // A task whose location isn't in the list ends up in no group, and its checks don't
            // run.
            if (!engine::equalsIgnoreCase(data.locationID, group.name)) continue;
            auto& task = *group.tasks.emplace_back(MakeTask(data, group));
            CheckTask(data);
            AddChoices(data, task);
        }
        // The sort is stable, so tasks of one batch keep the order of the input: batches 2, 1, 2
        // become 1, 2, 2, with the two of batch 2 in their old order. The task's orderNumber plays
        // no part.
        std::ranges::stable_sort(group.tasks, {}, [](const auto& task) { return task->batch; });
    }
    std::ranges::stable_sort(catalogue->groups, {}, [](const auto& group) { return group->ordinal; });
    ReportSameOrdinals(locations);
    if (tutorials) {
        catalogue->batchScripts = tutorials->BatchesDictionary;
    } else {
        // The catalogue is still returned, only without batch scripts, so TryGetBatchScript gives
        // null.
        Report("Task convertation module error: tutorials holder is null!");
    }
    return catalogue;
}

}  // namespace Kestrova::Vistas
