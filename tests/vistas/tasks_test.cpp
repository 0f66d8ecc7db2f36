/*
 * Checks how tasks are priced, released in batches, converted from content data and loaded with
 * their farm. The tests before the last build small records in memory, put statuses into the
 * player's record where they need them, and compare what the utilities make of both. The last test
 * loads farms and changes shared content data on the way, so its stages depend on their order.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "features/api/product_records.h"
#include "vistas/farm_world.h"
#include "vistas/tasks/task_conversion.h"
#include "vistas/tasks/task_costs.h"

namespace Kestrova::Vistas {
namespace {

using Tillwick::LocationData_SO;
using Tillwick::TaskData_SO;

TEST(TaskCosts, EachGroupHasItsPrices) {
    Tillwick::TasksCostOverrideData record;
    record.a = record.c = {1, 10, 5, 0};
    // Read by fours: choice, price, price of a re-choice, and a number that sets the two flags (0
    // neither, 1 rewarded, 2 both). The set at the end has only two numbers.
    record.b = {7, 300, 150, 0, 8, 500, 250, 1, 9, 0, 0, 2, 8, 400};
    struct Case {
        const char* group;
        int choice;
        ChoicePrices expected;
    };
    const ChoicePrices own{1, 2, 3, true, false};
    const auto asTuple = [](const ChoicePrices& p) {
        return std::make_tuple(p.choice, p.reChoice, p.ordinal, p.isRewarded, p.isRvOnly);
    };
    // Choice 8 occurs twice. The later, short entry turns the price from 500 to 400 and the
    // ordinal from 2 to 4, while 250 and the rewarded flag remain from the earlier one. Choice 10
    // isn't listed and a small b is no group, so both leave the prices as they came in.
    for (const Case& c : {Case{"B", 7, {300, 150, 1, false, false}}, Case{"B", 8, {400, 250, 4, true, false}},
                          Case{"B", 9, {0, 0, 3, true, true}}, Case{"B", 10, own}, Case{"b", 7, own}}) {
        ChoicePrices prices = own;
        OverridePrices(record, c.group, c.choice, prices);
        EXPECT_EQ(asTuple(prices), asTuple(c.expected)) << c.group << c.choice;
    }
    record.c.clear();
    ChoicePrices prices = own;
    OverridePrices(record, "B", 7, prices);
    EXPECT_EQ(asTuple(prices), asTuple(own)) << "a record that leaves a group out counts for nobody";
}

TEST(TaskCosts, HalfAPriceIsRaisedToTens) {
    // 150 halves to 75 and goes up to 80; 100 gives exactly 50 and stays; 15 gives 7.5 and becomes
    // 10.
    for (const auto& [cost, half] : {std::pair{150, 80}, {100, 50}, {15, 10}, {0, 0}}) {
        EXPECT_EQ(TasksUtility::GetRecalculatedCost(cost), half) << cost;
    }
}

class TasksTest : public testing::Test {
protected:
    // Tasks as "name batch".
    std::shared_ptr<TasksInfoData> catalogue(std::initializer_list<std::pair<const char*, int>> tasks) {
        std::vector<TaskData_SO> data;
        for (const auto& [name, batch] : tasks) {
            TaskData_SO& task = data.emplace_back();
            task.ID = name;
            // Written unlike the yard's own id `Yard`: tasks find their location regardless of
            // case.
            task.locationID = "YARD";
            task.batchID = batch;
            task.price = 3;
        }
        yard._locationId = "Yard";
        yard._farmType = "TheFarm";
        yard._locationOrderNumber = LocationData_SO::OrderWithoutScripts;
        const Tillwick::TutorialDataHolder tutorials;
        auto made = ConvertToTaskGroupCollection(&tutorials, {&yard}, data);
        made->Init();
        return made;
    }
    static std::string names(const std::vector<TaskInfo*>& tasks) {
        std::string text;
        for (const TaskInfo* task : tasks) text += task->name + " ";
        return text;
    }
    Tillwick::Player& player() { return world.game.player; }

    TemporaryFolder folder;
    // Made but not opened: a test that needs the loader has to put the farm/vistas template into
    // the scene itself.
    FarmWorld world{folder};
    LocationData_SO yard;
};

TEST_F(TasksTest, BatchesOpenOneAfterAnother) {
    // The batch number decides, not the place in the list: Well is written first but waits for
    // batch 100. Gaps are allowed, so 105 follows 101.
    const auto tasks = catalogue({{"Well", 101}, {"Gate", 100}, {"Path", 100}, {"Barn", 105}});
    auto next = TasksUtility::GetNextTasks(*tasks, nullptr);
    EXPECT_EQ(names(next.tasks), "Gate Path ");
    EXPECT_TRUE(next.isNewBatch);
    // Having a status is enough to take a task off the list; none here is marked done.
    player().AddTaskStatus("Yard", "Gate", 100, "TheFarm");
    next = TasksUtility::GetNextTasks(*tasks, tasks->FindTask("Gate"));
    EXPECT_EQ(names(next.tasks), "Path ") << "the rest of the same batch";
    EXPECT_FALSE(next.isNewBatch);
    player().AddTaskStatus("Yard", "Path", 100, "TheFarm");
    player().AddTaskStatus("Yard", "Well", 101, "TheFarm");
    next = TasksUtility::GetNextTasks(*tasks, tasks->FindTask("Well"));
    EXPECT_EQ(names(next.tasks), "Barn ");
    EXPECT_EQ(next.batch, 105);
    player().AddTaskStatus("Yard", "Barn", 105, "TheFarm");
    next = TasksUtility::GetNextTasks(*tasks, tasks->FindTask("Barn"));
    EXPECT_TRUE(next.tasks.empty() && !next.isNewBatch && next.batch == -1);
    // 0 stands for both ends here: before the first batch when passed in, none left when returned.
    // GetNextTasks says -1 for none.
    EXPECT_EQ(tasks->GetNextBatch(0), 100);
    EXPECT_EQ(tasks->GetNextBatch(105), 0);
}

TEST_F(TasksTest, ThePriceFollowsThePlayersGroup) {
    const auto tasks = catalogue({{"Gate", 100}, {"Path", 100}});
    EXPECT_EQ(TasksUtility::ShovelCost(tasks->FindTask("Gate")), 3);
    Tillwick::TasksCostConfig config;
    auto& record = config.costs.emplace_back();
    record.f = "TheFarm", record.l = "YARD", record.t = "Gate", record.p = {5, 6, 0};
    TasksUtility::InitTaskCostsData(&config);
    // The three prices belong to groups A, B and C in turn. C's 0 neither makes the task free nor
    // falls back to the 3 of the task's data: it costs 1. A change of group counts from the next
    // call on.
    for (const auto& [group, cost] : {std::pair{"A", 5}, {"B", 6}, {"C", 1}}) {
        player().SetDiffGroup(group);
        EXPECT_EQ(TasksUtility::ShovelCost(tasks->FindTask("Gate")), cost) << group;
    }
    EXPECT_EQ(TasksUtility::ShovelCost(tasks->FindTask("Path")), 3);
}

TEST_F(TasksTest, TasksThatAnUpdateBringsTooLateCountAsDone) {
    player().AddTaskStatus("Yard", "Well", 102, "TheFarm");
    player().SetTaskDone("Yard", "Well", "TheFarm");
    // Well was done in batch 102 and now sits in 103. New comes before it and is counted as done;
    // Barn comes after it and gets no status yet.
    const auto tasks = catalogue({{"New", 100}, {"Well", 103}, {"Barn", 104}});
    TasksUtility::InitTaskInfoData(*tasks, "TheFarm");
    const auto status = [&](const char* task) { return player().FindTaskStatus("", task, 0, false); };
    EXPECT_EQ(status("Well")->batch, 103) << "the content has moved it";
    ASSERT_TRUE(status("New"));
    EXPECT_TRUE(status("New")->isCompleted);
    EXPECT_FALSE(status("Barn"));
}

TEST_F(TasksTest, MistakesInTheDataAreReportedAndStopNothing) {
    Tillwick::LogLines log;
    std::vector<TaskData_SO> data(2);
    data[0].ID = "Gate", data[0].locationID = "Yard";
    // Both choices share the default id, and only the second has an option, so it is the one that
    // survives. The task Lost names a location that isn't there and ends up in no group.
    data[0].choices.resize(2);
    data[0].choices[1].assetOptions.resize(1);
    data[1].ID = "Lost", data[1].locationID = "Nowhere";
    LocationData_SO other;
    other._locationId = "Yard";
    const auto tasks = ConvertToTaskGroupCollection(nullptr, {&other}, data);
    for (const char* line :
         {"Location pre script not defined in Yard", "Task price is zero in Gate", "Choice 0 have no options",
          "All choices have same id's in Gate", "tutorials holder is null"}) {
        EXPECT_TRUE(log.Has(line)) << line;
    }
    ASSERT_EQ(tasks->groups.size(), 1u);
    ASSERT_EQ(tasks->groups[0]->tasks.size(), 1u);
    EXPECT_EQ(tasks->groups[0]->tasks[0]->choicesList.size(), 1u);
}

TEST_F(TasksTest, AFarmThatCantBeLoadedSaysSo) {
    player().SetLastLevelWon(3);
    engine::instantiate(*engine::findTemplate("farm/vistas"));
    auto& loader = *Tillwick::AM::Scene<Tillwick::IFarmLoader>();
    // An unknown farm throws at the call itself; failures while loading arrive through the
    // returned operation instead.
    EXPECT_THROW(loader.LoadAndInstantiateFarmAsync("Atlantis", {}, {}), engine::Error);

    std::vector<float> progress;
    const auto content =
        loader.LoadContentAsync("TheFarm", [&](float share) { progress.push_back(share); }, {});
    world.session.runUntil([&] { return content.isDone(); });
    EXPECT_TRUE(content.isOk() && !loader.IsBusy() && progress.back() == 1);
    progress.clear();
    const auto first =
        loader.LoadAndInstantiateFarmAsync("TheFarm", [&](float share) { progress.push_back(share); }, {});
    // The loader refuses a second load while one runs; it doesn't queue them.
    const auto second = loader.LoadAndInstantiateFarmAsync("TheFarm", {}, {});
    EXPECT_TRUE(loader.IsBusy());
    world.session.runUntil([&] { return first.isDone() && second.isDone(); });
    EXPECT_TRUE(first.isOk());
    EXPECT_FALSE(second.isOk()) << "one at a time";
    EXPECT_FALSE(loader.IsBusy());
    EXPECT_TRUE(std::ranges::is_sorted(progress) && progress.front() == 0 && progress.back() == 1);

    // A location that can't be had leaves the farm usable.
    auto& entrance = *engine::findDataAsset<LocationData_SO>("farm/entrance_data");
    // This changes the shared asset in memory, so the later load meets it too. The entrance is
    // left out, the farm counts as incomplete, and only the other of its two first locations
    // stands there.
    entrance._locationAsset = engine::AssetReference("farm/no_such_scene");
    const auto third = loader.LoadAndInstantiateFarmAsync("TheFarm", {}, {});
    world.session.runUntil([&] { return third.isDone(); });
    ASSERT_TRUE(third.isOk());
    EXPECT_TRUE(third.result()->IsIncomplete());
    EXPECT_EQ(third.result()->Locations().size(), 1u) << "the next one";

    // The farm's own scene is essential: without it the load fails as a whole.
    engine::findDataAsset<Tillwick::FarmData_SO>("farm/the_farm")->_farmAsset =
        engine::AssetReference("farm/nothing");
    const auto fourth = loader.LoadAndInstantiateFarmAsync("TheFarm", {}, {});
    world.session.runUntil([&] { return fourth.isDone(); });
    ASSERT_FALSE(fourth.isOk());
    EXPECT_EQ(fourth.error().typeName(), "LoadFarmException");
}

}  // namespace
}  // namespace Kestrova::Vistas
