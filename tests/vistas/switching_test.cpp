/*
 * Drives the switch between farms on a whole game: a FarmWorld over a temporary folder, into which
 * a second farm is written as JSON before the world opens. The tests ask the
 * VistasSwitchController for a farm or tap through the popups, let the session run, and look at
 * which farm stands there and what the player's record holds. Those that need a restart save, drop
 * the world and build it again over the same folder; pointers into the old scene, `farms` among
 * them, end with it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "features/support.h"
#include "hud/level/run_word_game_action.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm_world.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {
namespace {

using Tillwick::AM;

// Beside the first farm there is a second one with four locations of one task each.
class SwitchingTest : public testing::Test {
protected:
    // Content comes first, then the world, then what the player has, and only then open(), which
    // builds the scene in which the controller is found.
    SwitchingTest() {
        ship("farm/farms", R"({"type": "FarmDataCollection_SO", "_farms": ["farm/the_farm", "mall/mall"]})");
        ship("mall/mall", R"({
            "type": "FarmData_SO", "_farmStringType": "Mall", "_farmName": "Old Mall", "_openStringCondition": "TheFarm", "_farmAsset": "mall/scene", "_tasksCount": 4,
            "_locationsDataList": ["mall/data0", "mall/data1", "mall/data2", "mall/data3"], "_tasksAsset": "mall/tasks"})");
        ship("mall/scene", R"({
            "name": "Mall", "children": [{"name": "Locations"}],
            "FarmController": {"farmType": "Mall", "_farmCameraSettings": "farm/camera", "_locationsParent": "Locations"}})");
        std::string tasks;
        // Each # becomes the number: 2 gives Task2 in Yard2 with order number 2 and batch 202. A
        // batch per task makes the tasks come up one at a time.
        for (const char* number : {"0", "1", "2", "3"}) {
            const auto numbered = [&](std::string text) { return engine::replaceAll(text, "#", number); };
            tasks += numbered(R"({"ID": "Task#", "locationID": "Yard#", "batchID": 20#, "price": 1},)");
            ship(numbered("mall/data#"), numbered(R"({
                "type": "LocationData_SO", "_farmType": "Mall", "_locationId": "Yard#", "_locationOrderNumber": #,
                "_locationAsset": "mall/yard#", "_requiresFake": false,
                "_locationPreScript": "farm/scripts/entrance_begin", "_locationPostScript": "farm/scripts/entrance_end",
                "_locationTasksPreScript": "farm/scripts/task_begin",
                "_locationTasksPostScript": "farm/scripts/task_end"})"));
            ship(numbered("mall/yard#"), numbered(R"({
                "name": "Yard#", "LocationBehaviour": {"_id": "Yard#", "_taskContainers": ["Task"]},
                "children": [{
                    "name": "Task", "DefaultTaskContainer": {"_id": "Task#", "_states": ["Old", "New"]},
                    "children": [{"from": "farm/state", "name": "Old"}, {"from": "farm/state", "name": "New"}]}]})"));
        }
        // Every entry ends in a comma, and JSON allows none after the last.
        tasks.pop_back();
        ship("mall/tasks", R"({"type": "TaskCollection_SO", "_tasks": [)" + tasks + "]}");
        world.emplace(folder);
        world->game.player.SetLastLevelWon(3);
        world->give(SkuId::Shovel, 20);
        world->open();
        farms = AM::Scene<VistasSwitchController>();
    }
    // A file here takes precedence over the content's own of the same name, and removing it brings
    // that one back; a name without such a twin is then missing altogether.
    void ship(const std::string& name, const std::string& json) {
        const std::string path = folder / ("shipped/" + name + ".json");
        engine::files::makeFolder(engine::files::folderOf(path));
        engine::files::writeAll(path, json);
    }
    // A failed ASSERT leaves only this helper, so the test that called it runs on.
    void goTo(const char* farm) {
        const auto switching = farms->SwitchFarmsAsync(farm);
        world->session.runUntil([&] { return switching.isDone(); });
        ASSERT_TRUE(switching.isOk());
    }
    static std::size_t loadedFarms() { return engine::Scene::current().findAll<FarmController>(true).size(); }
    std::vector<std::string> locations() {
        std::vector<std::string> ids;
        for (const auto& location : AM::Scene<ContentController>()->LocationsBehavioursList())
            ids.push_back(location->Id());
        return ids;
    }

    // Members go in reverse order, so the world is gone before the folder that it was made on. The
    // world is optional to let a test drop it and build another.
    TemporaryFolder folder;
    std::optional<FarmWorld> world;
    VistasSwitchController* farms = nullptr;
};

// With nothing done, two of the four locations stand there; with two tasks done, all four do.
TEST_F(SwitchingTest, LocationsArriveAsThePlayerGoesOn) {
    goTo("Mall");
    EXPECT_EQ(world->game.player.CurrentFarm(), "Mall");
    EXPECT_EQ(locations(), (std::vector<std::string>{"Yard0", "Yard1"}));
    for (const char* task : {"Task0", "Task1"}) {
        FarmController& farm = world->farm();
        EXPECT_TRUE(
            farm.UserSelectedCompleteTaskInExchangeForShovels(farm.TaskGroupsC().FindTask(task), "test"))
            << task;
        world->session.runUntil([&] { return !farm.IsScriptRunning(); });
        world->hand.wait(2);
    }
    EXPECT_EQ(locations(), (std::vector<std::string>{"Yard0", "Yard1", "Yard2", "Yard3"}));
    goTo("TheFarm");
    EXPECT_EQ(locations(), (std::vector<std::string>{"FarmEntrance", "TheStables"}));
    // Progress is kept per farm: the player stands on TheFarm, yet Task0 and Task1 still count as
    // done in the Mall, which leaves Task2 in front.
    EXPECT_EQ(world->game.player.GetAvailableTaskStatuses(1, "Mall").front()->task, "Task2");
}

TEST_F(SwitchingTest, OneFarmStandsThereHoweverOftenItIsAskedFor) {
    // Three requests go out before the session takes a step. Waiting for the last is enough,
    // because the two before it have to be finished by then, and the last decides which farm
    // stays.
    const auto first = farms->SwitchFarmsAsync("Mall"), again = farms->SwitchFarmsAsync("Mall"),
               back = farms->SwitchFarmsAsync("TheFarm");
    world->session.runUntil([&] { return back.isDone(); });
    EXPECT_TRUE(first.isOk() && again.isOk() && back.isOk());
    EXPECT_EQ(loadedFarms(), 1u);
    EXPECT_EQ(world->farm().FarmType(), "TheFarm");
}

TEST_F(SwitchingTest, AFarmThatCantBeHadCanBeTriedAgain) {
    const std::string scene = engine::files::readAll(folder / "shipped/mall/scene.json");
    engine::files::remove(folder / "shipped/mall/scene.json");
    int loads = 0;
    // Counts attempts: the event comes when a load begins, so those that fail are in it as well.
    const auto count =
        AM::Scene<Tillwick::IFarmLoader>()->LoadFarmInitiated.subscribe([&](const auto&) { ++loads; });
    const auto switching = farms->SwitchFarmsAsync("Mall");
    world->session.runUntil([&] { return switching.isDone(); });
    EXPECT_FALSE(switching.isOk());
    world->hand.wait(0.5);
    Hand::savePicture("farm_missing");
    EXPECT_EQ(loads, 1);
    // Ok on the message is the retry. The scene is still missing, so this makes a second attempt
    // and brings the message back for the next tap.
    world->hand.tap("Message/Ok");
    world->hand.wait(1);
    EXPECT_EQ(loads, 2);
    ship("mall/scene", scene);
    world->hand.tap("Message/Ok");
    world->hand.wait(1);
    EXPECT_EQ(world->farm().FarmType(), "Mall") << "it has come meanwhile";
}

TEST_F(SwitchingTest, NoOtherTakesThePlaceOfAFarmThatCantBeRead) {
    world->game.saves.SaveNow();
    world.reset();
    // A lone brace is no valid JSON, so the first farm can't be read while the Mall still can. The
    // player must not be moved there, nor the Mall be noted as visited.
    ship("farm/the_farm", "{");
    world.emplace(folder);
    EXPECT_THROW(world->open(), engine::Error);
    world->hand.wait(0.5);
    EXPECT_TRUE(Hand::sees("Message/Ok"));
    EXPECT_EQ(world->game.player.Info().visitedFarms, std::vector<std::string>{"TheFarm"});
    engine::files::remove(folder / "shipped/farm/the_farm.json");  // below it lies the sound one
    world->hand.tap("Message/Ok");
    world->hand.wait(1);
    EXPECT_EQ(world->farm().FarmType(), "TheFarm") << "it can be tried again";
}

TEST_F(SwitchingTest, WhoSkipsTheFirstLocationBeginsWithALevel) {
    world.reset();
    // A fresh folder means a player without the won levels and shovels of the fixture, and a game
    // without its Mall.
    const TemporaryFolder other;
    world.emplace(other);
    auto& player = world->game.player;
    player.SetDidUserSkipFirstLocation(true);
    world->open();
    EXPECT_EQ(world->manager.mode, Tillwick::GameMode::Word);
    world->farm().CheckForNextTasks();
    EXPECT_FALSE(player.HasAvailableTasks("TheFarm")) << "the stables wait";
}

TEST_F(SwitchingTest, TheNextFarmOpensOnceThisOneIsComplete) {
    EXPECT_EQ(farms->GetNextFarmName(), "Mall");
    // The question is about the farm to be left: it turns true with TheFarm's own completion. The
    // Mall at the end is neither complete nor followed by another in the list.
    EXPECT_FALSE(farms->CheckFarmReady("TheFarm"));
    world->game.player.SetFarmCompleted("TheFarm");
    EXPECT_TRUE(farms->CheckFarmReady("TheFarm"));
    goTo("Mall");
    EXPECT_EQ(farms->GetNextFarmName(), std::nullopt);
    EXPECT_FALSE(farms->CheckFarmReady("Mall"));
}

TEST_F(SwitchingTest, TheMapLeadsToFarmsThatAreOpen) {
    // Looked up anew each time, since the map is closed and opened again between the two uses.
    const auto enterButton = [] { return Hand::find("Mall/Enter").get<engine::Button>(); };
    world->hand.tap("FarmMap");
    world->hand.wait(1);
    Hand::savePicture("farm_map");
    EXPECT_FALSE(enterButton()->isInteractable());
    world->hand.tap("CloseButton");
    world->hand.wait(0.5);

    world->game.player.SetFarmCompleted("TheFarm");
    world->hand.tap("FarmMap");
    world->hand.wait(1);
    Hand::savePicture("farm_map_next");
    ASSERT_TRUE(enterButton()->isInteractable());
    world->hand.tap("Mall/Enter");
    world->hand.wait(1);
    EXPECT_EQ(world->farm().FarmType(), "Mall");
    EXPECT_FALSE(AM::Find<Marrowtap::IPopupManager>()->HasActivePopups());
}

TEST_F(SwitchingTest, AFarmThatStandsReadyOpensAtOnce) {
    farms->PreInstantiateFarm("Mall");
    world->hand.wait(0.5);
    EXPECT_EQ(loadedFarms(), 1u) << "the next one isn't for this player";

    Testing::TestValues configuration;
    // The setting names segment 5 and the player's collection holds segment 5; this match is what
    // lets the farm be made ahead.
    configuration.SetValue("switch_next_farm_without_loading_segments", "5");
    Segments::Collections::AsyncSegmentCollection segments;
    segments.Set(Segments::Segment::FromValue(5, true));
    world->offer<IConfiguration>(configuration);
    world->offer<Segments::ISegmentQueryable>(segments);
    farms->PreInstantiateFarm("Mall");
    world->hand.wait(0.5);
    EXPECT_EQ(loadedFarms(), 2u);
    EXPECT_EQ(world->farm().FarmType(), "TheFarm");
    const auto switching = farms->SwitchFarmsAsync("Mall");
    world->hand.wait(0.6);
    EXPECT_FALSE(switching.isDone()) << "first, clouds hide it";
    Hand::savePicture("farm_change");
    world->session.runUntil([&] { return switching.isDone(); });
    EXPECT_EQ(world->farm().FarmType(), "Mall");
    EXPECT_TRUE(world->farm().node().isActive());
    EXPECT_EQ(loadedFarms(), 1u) << "the old one is gone";
}

TEST_F(SwitchingTest, SomeStartInTheirNextLevelOnceADay) {
    Testing::TestValues configuration;
    configuration.SetValue("ftue_start_from_level_segments", "5");
    Segments::Collections::AsyncSegmentCollection segments;
    segments.Set(Segments::Segment::FromValue(5, true));
    world->offer<IConfiguration>(configuration);
    world->offer<Segments::ISegmentQueryable>(segments);
    Tillwick::RunWordGameState state;
    world->offer<Tillwick::RunWordGameState>(state);
    world->game.player.SetLastLevelWon(3);
    auto& clock = world->session.clock();
    // The first time is 22:13:20 UTC, so an hour later it is still the same day, and 24 hours
    // later a new one by any count.
    for (const auto& [hoursLater, startsInLevel] : {std::pair(0, true), {1, false}, {24, true}}) {
        clock.setUtcNow(engine::DateTime::fromUnixSeconds(1'700'000'000 + hoursLater * 3600));
        // The round before may have left the game in Word mode, which would make the next check
        // come out true by itself.
        world->manager.mode = Tillwick::GameMode::Vistas;
        Tillwick::RunWordGameAction(nullptr, nullptr).InvokeAsync({});
        EXPECT_EQ(world->manager.mode == Tillwick::GameMode::Word, startsInLevel) << hoursLater;
        EXPECT_EQ(state.TakeStartedWithSession(), startsInLevel) << hoursLater;
    }
}

TEST_F(SwitchingTest, TheGameBeginsOnThePlayersNewestFarm) {
    const auto beginAnew = [&] {
        world->game.saves.SaveNow();
        world.reset();
        world.emplace(folder);
        return world->open()->FarmType();
    };
    EXPECT_EQ(beginAnew(), "TheFarm");
    // The restart destroyed the controller that `farms` pointed to, so it is looked up in the new
    // scene before goTo uses it.
    farms = AM::Scene<VistasSwitchController>();
    goTo("Mall");
    farms = AM::Scene<VistasSwitchController>();
    goTo("TheFarm");
    EXPECT_EQ(beginAnew(), "Mall") << "he only looked back";
    world->game.player.Info().visitedFarms.clear();
    // With no visited farms to go by and a current one that the list of farms lacks, the start
    // falls back to TheFarm.
    world->game.player.SetCurrentFarm("Villa");
    EXPECT_EQ(beginAnew(), "TheFarm") << "the one that he stood on isn't in the game any more";
}

}  // namespace
}  // namespace Kestrova::Vistas
