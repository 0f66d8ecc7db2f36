/*
 * Keeps the configured prices for the session and works out what a task and its looks cost.
 * InitTaskCostsData fills the table by farm, location and task; ShovelCost and TakeChoiceCosts
 * then read it with the player's group. Where nothing is configured, both work from the task's own
 * values.
 */
#include <cmath>
#include <unordered_map>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "features/api/game_manager.h"
#include "features/api/product_records.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "vistas/tasks/task_costs.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;
using Tillwick::TasksCostOverrideData;

namespace {

// The prices that the configuration gives, by farm, location and task.
struct TaskCosts {
    using Tasks = std::unordered_map<std::string, TasksCostOverrideData>;
    std::unordered_map<std::string, std::unordered_map<std::string, Tasks>> farms;
    bool isKnown = false;

    static TaskCosts& Current() { return engine::Session::current().get<TaskCosts>(); }

    const Tasks* FindLocation(const TaskInfo& task) const {
        const auto farm = farms.find(task.farm);
        if (farm == farms.end()) return nullptr;
        const auto location = farm->second.find(task.groupName);
        return location == farm->second.end() ? nullptr : &location->second;
    }
    const TasksCostOverrideData* Find(const TaskInfo& task) const {
        const Tasks* tasks = FindLocation(task);
        if (!tasks) return nullptr;
        const auto found = tasks->find(task.name);
        return found == tasks->end() ? nullptr : &found->second;
    }
};

bool IsSeasonal() {
    const auto* game = AM::Find<Tillwick::IGameManager>();
    return game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom;
}

}  // namespace

void TasksUtility::InitTaskCostsData(const Tillwick::TasksCostConfig* config) {
    if (!config) return;
    TaskCosts& costs = TaskCosts::Current();
    costs.farms.clear();
    costs.isKnown = true;
    for (const TasksCostOverrideData& record : config->costs) {
        // try_emplace keeps the first record of a task; a later one with the same three keys is
        // only logged.
        if (costs.farms[record.f][record.l].try_emplace(record.t, record).second) continue;
        engine::logError("[VISTAS MASTER CONFIG ERROR] There is a duplicated TaskCostsTaskData " + record.f +
                         "." + record.l + "." + record.t);
    }
}

bool TasksUtility::HasTaskCostsData() {
    return TaskCosts::Current().isKnown;
}

int TasksUtility::ShovelCost(const TaskInfo* task) {
    int cost = task ? task->shovels : 0;
    // Rounds up, so 5 becomes 3. A configured price found below replaces this result and isn't
    // halved.
    if (IsNeedToRecalculateChoiceCost()) cost = (cost + 1) / 2;
    const auto* player = AM::Find<Player>();
    const TaskCosts& costs = TaskCosts::Current();
    // With no prices for the whole location the task's own cost is returned as it is, even 0,
    // except in a season room, where it must pass the minimum of 1 below.
    if (!task || !player || !costs.FindLocation(*task)) {
        if (!IsSeasonal()) return cost;
    } else if (const TasksCostOverrideData* record = costs.Find(*task)) {
        const std::string& group = player->Core().DiffGroup();
        // Group "B" gives place 1. A name that isn't one character long gives the size of the
        // list, which the next check turns away; so does a character before 'A', whose negative
        // difference wraps to a huge number.
        const std::size_t place =
            group.size() == 1 ? static_cast<std::size_t>(group[0] - 'A') : record->p.size();
        if (place < record->p.size()) cost = record->p[place];
    }
    if (cost >= 1) return cost;
    engine::logError("ShovelCost : cost is 0");
    return 1;
}

void TasksUtility::TakeChoiceCosts(TaskInfo& task) {
    const auto* player = AM::Find<Player>();
    const TasksCostOverrideData* record = player ? TaskCosts::Current().Find(task) : nullptr;
    for (auto& choices : task.choicesList) {
        int place = 0;
        for (ChoiceInfo& choice : choices) {
            ++place;
            if (!record) {
                choice.ordinal = place;
                continue;
            }
            // Starts from the look's own values, since OverridePrices leaves alone what the record
            // doesn't give.
            ChoicePrices prices{choice.initialCoinCost, choice.changeCoinCost, choice.ordinal,
                                choice.isAdsRewarded, choice.isOnlyRv};
            OverridePrices(*record, player->Core().DiffGroup(), choice.choiceID, prices);
            choice.initialCoinCost = prices.choice;
            choice.changeCoinCost = choice.changeCoinCostFromConfig = prices.reChoice;
            choice.ordinal = prices.ordinal;
            choice.isAdsRewarded = prices.isRewarded;
            choice.isOnlyRv = prices.isRvOnly;
        }
    }
}

bool TasksUtility::IsNeedToRecalculateChoiceCost() {
    auto* segments = AM::Find<Segments::ISegmentQueryable>();
    if (!segments || !IsSeasonal()) return false;
    constexpr int half = 71, full = 72, alsoFull = 73;
    const auto query = segments->Query();
    // Segments 72 and 73 cancel the halving that 71 gives.
    return query->Contains(half) && !query->Contains(full) && !query->Contains(alsoFull);
}

int TasksUtility::GetRecalculatedCost(int cost) {
    // Half the cost, rounded up to a full ten: 50 gives 2.5, then 3, so 30.
    return static_cast<int>(std::ceil(static_cast<float>(cost) / 2 / 10)) * 10;
}

}  // namespace Kestrova::Vistas
