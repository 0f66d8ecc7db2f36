/*
 * Plays the farm from outside: taps, drags and waiting time go in, and saved states, shown states,
 * shovels, coins and popups are read back. enter sets the player up and opens the farm; then
 * payForNextTask, choose and finishTask carry one task through, and playUpTo repeats them until a
 * given task is next. Saved and shown state are kept apart, since a look can be shown before it is
 * paid for. Some tests save, drop the world and build it again on the same folder, as if the
 * program had been restarted. Pictures are only saved, not compared.
 */
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "engine/draw/screen.h"
#include "engine/ui/slider.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_id.h"
#include "vistas/farm_world.h"
#include "vistas/restored_farm.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/vistas_hud.h"

// The farm as the player sees it: a finger on its screen, and what he has afterwards.

namespace Kestrova::Vistas {
namespace {

using Marrowtap::IPopupManager;
using Tillwick::AM;

// The world is optional so that a test can drop it and start another on the same folder. The
// constructor doesn't open it, as many tests must first fill in the player's progress, on which
// the farm that opens depends.
class FarmTest : public testing::Test {
protected:
    FarmTest() { world.emplace(folder); }

    void enter(int shovels, int coins = 0) {
        world->game.player.SetLastLevelWon(3);
        if (shovels) world->give(SkuId::Shovel, shovels);
        if (coins) world->give(SkuId::Coins, coins);
        // A failed assertion ends only this helper, not the test that called it.
        ASSERT_TRUE(world->open());
    }
    bool isOpen(PopupID id) { return AM::Find<IPopupManager>()->HasActivePopup(id); }
    // Pays for the first task of the list, and waits until the thing is restored or its look can be chosen.
    void payForNextTask() {
        // The open list has its "Pay"; while it is closed, a tap on "Tasks" starts the first task
        // at once, as ATaskIsPaidForAndItsThingRestored shows.
        world->hand.tap(isOpen(PopupID::choose_tasks_popup) ? "Pay" : "Tasks");
        // A task with looks stops in the middle of its script until one is chosen, so waiting for
        // the end of the script alone would be in vain.
        world->session.runUntil([&] { return isOpen(PopupID::choices) || !world->farm().IsScriptRunning(); });
        world->hand.wait(0.8);
    }
    // Up to the list of what comes next.
    void finishTask() {
        // Only for tasks whose look has been chosen, since the script doesn't end before. The 2.5
        // seconds leave time for the list to open.
        world->session.runUntil([&] { return !world->farm().IsScriptRunning(); });
        world->hand.wait(2.5);
    }
    // Does tasks until this one is the next.
    void playUpTo(const std::string& task) {
        // Each round carries out the first open task. It ends when that is the one asked for or
        // when none is left.
        for (std::string before;;) {
            const auto open =
                world->game.player.GetAvailableTaskStatuses(1, world->game.player.CurrentFarm());
            if (open.empty() || open.front()->task == task) return;
            // The first open task is kept for the next round and compared with that of the last.
            // If both are the same, the payment had no effect, for instance for want of shovels,
            // and the loop would never end.
            ASSERT_NE(std::exchange(before, open.front()->task), open.front()->task) << "can't be paid";
            payForNextTask();
            if (isOpen(PopupID::choices)) choose("Choice");
            finishTask();
        }
    }
    void look(const char* location, const char* place, float zoom) {
        // Popups would lie over the picture, so they go first. With its two waits this takes 1.4
        // seconds, on which the tests of moving things rely.
        AM::Find<IPopupManager>()->ForceCloseAllPopups();
        world->hand.wait(0.6);
        AM::Scene<PinchZoom>()->SetCameraLocation(
            {"", nullptr, zoom, zoom, Hand::find(place).position().xy()});
        world->hand.wait(0.8);
        Hand::savePicture(std::string("farm_") + location);
    }
    void choose(const char* card) {
        world->hand.tap(card);
        world->hand.wait(0.2);
        world->hand.tap("Ok");
    }
    // Where a finger finds it.
    engine::Vec2 onFarm(const char* thing, engine::Vec3 place = {}) {
        // The point is given in the thing's own space. The finger counts from the middle of the
        // screen, so half its size is taken off: on a screen 1000 wide, x 700 becomes 200.
        const engine::Vec3 there = Hand::find(thing).localToWorld(place);
        return AM::Scene<PinchZoom>()->node().get<engine::Camera>()->worldToScreen(there).xy() -
               engine::Screen::current().size() * 0.5f;
    }
    // What stands on the farm now, which may be a mere preview, in contrast to the saved state of
    // stateOf. It is -1 while no loaded location holds the thing.
    int shown(const std::string& thing) {
        for (const auto* location : world->farm().LoadResult()->Locations()) {
            if (location->ContainsItem(thing)) return location->TryGetTask(thing)->CurStateIndex();
        }
        return -1;
    }

    TemporaryFolder folder;
    std::optional<FarmWorld> world;
};

TEST_F(FarmTest, ATaskIsPaidForAndItsThingRestored) {
    enter(3);
    Hand::savePicture("farm_before");
    world->hand.tap("Tasks");
    world->hand.wait(1.7);
    EXPECT_EQ(world->game.player.Shovels(), 2);
    EXPECT_TRUE(Hand::find("FixEngine/Mended/Before/Truck").isActive()) << "the work takes its time";
    Hand::savePicture("farm_repair");
    finishTask();
    EXPECT_EQ(world->stateOf("FixEngine"), 1);
    EXPECT_EQ(shown("FixEngine"), 1);
    EXPECT_TRUE(isOpen(PopupID::choose_tasks_popup)) << "the next tasks are offered";
    Hand::savePicture("farm_next_tasks");
}

TEST_F(FarmTest, TheWholeEntranceIsRestored) {
    enter(14);
    const auto isOvergrown = [&](const char* grove) { return world->farm().node().find(grove)->isActive(); };
    EXPECT_TRUE(isOvergrown("PondGrove"));
    std::vector<std::string> done;
    // Both listeners write into one list, so it also tells the order: the location FarmEntrance is
    // reported after its last task, entrance_decor, and before what follows it.
    const auto task = Messaging::Messenger::Default().Register<Tillwick::VistasTaskCompletedMessage>(
        [&](const auto& message) { done.push_back(message.Task); });
    const auto location = Messaging::Messenger::Default().Register<Tillwick::VistasLocationCompletedMessage>(
        [&](const auto& message) { done.push_back(message.Location); });
    // FixWalls is only reached, not done, so the 14 shovels are used up by what comes before it.
    playUpTo("FixWalls");
    EXPECT_EQ(done,
              (std::vector<std::string>{"FixEngine", "ClearRoad", "FixEntrance", "FixSign", "ReplaceMailbox",
                                        "entrance_decor", "FarmEntrance", "PushCarIntoFarm"}));
    EXPECT_EQ(world->game.player.Shovels(), 0) << "it costs 14 in all";
    EXPECT_FALSE(world->game.player.DidFarmMarkedCompleted("TheFarm")) << "the stables come next";
    EXPECT_FALSE(isOvergrown("PondGrove")) << "the pond has been loaded meanwhile";
    EXPECT_TRUE(isOvergrown("GardenGrove"));
    world->hand.wait(1);
    AM::Scene<PinchZoom>()->SetCameraLocation({"", nullptr, 3.1f, 3.1f, {0, 0.2f}});
    world->hand.wait(0.1);
    Hand::savePicture("farm_restored");
}

// All locations, from the truck to the carousel horse.
TEST_F(FarmTest, TheWholeFarmIsRestored) {
    enter(200);
    playUpTo("ClearPond");
    look("stables", "FixWalls", 2);
    playUpTo("OldWell");
    look("pond", "ClearPond", 2);
    playUpTo("OpenSecretDoor");
    look("garden", "Scarecrow", 2);
    playUpTo("");
    look("inside", "Room", 1.3f);
    look("whole", "FixEntrance", 3.1f);
    EXPECT_TRUE(world->game.player.DidFarmMarkedCompleted("TheFarm"));
    EXPECT_EQ(world->game.player.GetCompletedTaskStatuses("TheFarm").size(), 35u);

    // The map leads on to the amusement park.
    AM::Find<IPopupManager>()->ForceCloseAllPopups();
    world->hand.wait(0.6);
    AM::Find<IPopupManager>()->Show(PopupID::farm_navigation);
    world->hand.wait(1);
    Hand::savePicture("farm_map_two");
    world->hand.tap("AmusementPark/Enter");
    // Between two farms there may be no active one, hence the check for null.
    world->session.runUntil([] {
        const auto* farm = VistasSwitchController::ActiveFarm();
        return farm && farm->FarmType() == "AmusementPark";
    });
    finishTask();
    playUpTo("Carousel");
    look("park", "Carousel", 2.9f);
}

TEST_F(FarmTest, ThePlacesOfTheParkAreRestored) {
    // Progress is written before enter, because opening decides by it which farm is shown: with
    // the first one completed and both visited, the park.
    auto& player = world->game.player;
    restoreTheFarm(player);
    player.SetFarmCompleted("TheFarm");
    for (const char* farm : {"TheFarm", "AmusementPark"}) player.MarkFarmVisited(farm);
    enter(200);
    playUpTo("WheelSteps");
    look("park_done", "Carousel", 2.6f);
    look("park_gate", "ParkGate", 2.2f);
    look("park_wheel_old", "Hooks", 3);

    // The node is held from before the wheel runs, and its height is noted once the engine is
    // next; afterwards it must hang lower.
    const engine::Node& cabin = Hand::find("Hook0/Cabin");
    playUpTo("WheelEngine");
    const engine::Vec3 top = cabin.position();
    playUpTo("LakeWater");
    look("park_wheel", "Hooks", 3);
    EXPECT_LT(cabin.position().y, top.y) << "the wheel turns";
    EXPECT_NEAR(cabin.rotation().toEuler().z, 0, 0.1) << "its cabins hang upright";

    look("park_lake_old", "Island", 2.6f);
    playUpTo("WaterOrgan");
    const engine::Node& boat = Hand::find("Fleet/Boat1");
    // look takes 1.4 seconds, time enough for a boat to move. While WaterOrgan is still to be
    // done, it must stay exactly where it was.
    const float place = boat.position().x;
    look("park_lake_still", "Island", 2.6f);
    EXPECT_EQ(boat.position().x, place);
    playUpTo("RailTrack");
    look("park_lake", "Island", 2.6f);
    EXPECT_NE(boat.position().x, place) << "the boats go round the island";

    look("park_railway_old", "RailStation", 2.9f);
    playUpTo("TheatreBenches");
    look("park_railway", "RailStation", 2.9f);

    look("park_theatre_old", "StageView", 2.9f);
    playUpTo("Puppets");
    EXPECT_FALSE(Hand::sees("PuppetShow/Uncle"));
    playUpTo("");
    int state = 0;
    for (const char* stage : {"Cherry", "Night", "Meadow"}) {
        // The stage is set directly, without a task or payment: states 1, 2 and 3 are Cherry,
        // Night and Meadow. A curtain narrower than 0.2 counts as drawn aside.
        world->farm().ChangeObjectState("PuppetStage", ++state, 0, {}, false);
        const engine::Node& curtain = Hand::find(std::string("PuppetStage/") + stage + "/Look/Left");
        EXPECT_TRUE(world->session.runUntil([&] { return curtain.localScale().x < 0.2f; })) << stage;
    }
    look("park_theatre", "StageView", 2.9f);
    EXPECT_TRUE(Hand::sees("PuppetShow/Uncle")) << "the puppets play";
}

TEST_F(FarmTest, ThePlacesOfTheVillaAreRestored) {
    auto& player = world->game.player;
    for (const char* farm : {"TheFarm", "AmusementPark"}) player.SetFarmCompleted(farm);
    for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) player.MarkFarmVisited(farm);
    enter(270);
    look("villa_drive_old", "DriveClock", 2.9f);
    playUpTo("RoundDrive");
    EXPECT_FALSE(Hand::sees("Rowan/Coming"));
    // Paid for singly and not through playUpTo, because Rowan must be caught coming and then
    // passing, which waiting for the end of the task could miss.
    payForNextTask();
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Rowan/Coming"); }));
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Rowan/Passing"); })) << "he goes round";
    finishTask();
    look("villa_drive", "DriveClock", 2.9f);

    look("villa_garden_old", "Garden/RoseArch", 3);
    playUpTo("OldRose");
    EXPECT_FALSE(Hand::sees("Fern/Figure"));
    payForNextTask();
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Fern/Figure"); }))
        << "the rose has called her";
    finishTask();
    look("villa_garden", "Garden/RoseArch", 3);

    look("villa_tower_old", "TowerStairs", 3);
    playUpTo("PlanetMachine");
    EXPECT_FALSE(Hand::sees("StarryEvening/Night"));
    payForNextTask();
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Hill/Heather"); }))
        << "she has seen the stars";
    finishTask();
    look("villa_tower", "TowerStairs", 3);
    EXPECT_TRUE(Hand::sees("StarryEvening/Night"));

    look("villa_cove_old", "TheCove/Bay", 3);
    playUpTo("SignalMast");
    EXPECT_FALSE(Hand::sees("Boat/Quince"));
    payForNextTask();
    const float farOut = Hand::find("Boat/Quince").position().y;
    finishTask();
    look("villa_cove", "TheCove/Bay", 3);
    EXPECT_LT(Hand::find("Boat/Quince").position().y, farOut - 0.3f) << "he has seen his flags";
    // The farm is switched off and on, as when the player goes to a level and returns. What has
    // changed must outlast it.
    for (const bool isOnFarm : {false, true}) {
        world->farm().node().setActive(isOnFarm);
        world->hand.wait(0.5);
    }
    EXPECT_TRUE(Hand::sees("Boat/Quince")) << "he waits while the player is in a level";

    look("villa_house_old", "HouseDoor", 3.05f);
    playUpTo("LongTable");
    // The nodes are kept now, since Hand::find throws for people who have gone, as
    // WhoeverHasComeHomeStaysAtTheTable expects.
    std::vector<const engine::Node*> atHome;
    for (const char* who : {"VillaDrive/Rowan", "Garden/Fern/Figure", "Hill/Heather", "Boat/Quince"}) {
        atHome.push_back(&Hand::find(who));
        EXPECT_TRUE(atHome.back()->isActive()) << who;
    }
    payForNextTask();
    finishTask();
    for (const bool isOnFarm : {false, true}) {
        world->farm().node().setActive(isOnFarm);
        world->hand.wait(0.5);
    }
    for (const auto* who : atHome) EXPECT_FALSE(who->isActive()) << who->path() << " sits at the table";
    look("villa_house", "HouseDoor", 3.05f);
    EXPECT_TRUE(Hand::sees("Feast/Fern"));
    world->farm().ChangeObjectState("LongEvening", 1, 0, {}, true);
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Walk/LarkComes"); }))
        << "she finds her way in the dark";
    look("villa_house_evening", "HouseDoor", 3.05f);

    look("villa_hill_old", "WindyHill/Windswept", 3.05f);
    playUpTo("MillSails");
    // Exact equality holds only if nothing turns at all; after the task the same reading must
    // differ.
    const auto turned = [] { return Hand::find("Whirligigs/Mended/Look/Red").localRotation().z; };
    const float calm = turned();
    world->hand.wait(1);
    EXPECT_EQ(turned(), calm) << "there is no wind";
    payForNextTask();
    finishTask();
    EXPECT_TRUE(world->session.runUntil([] { return Hand::sees("Windswept/Hat"); })) << "the wind brings it";
    EXPECT_NE(turned(), calm);
    look("villa_hill", "WindyHill/Windswept", 3.05f);

    look("villa_party_old", "BirthdayMeadow/Party", 3.05f);
    playUpTo("BirthdayCake");
    payForNextTask();
    finishTask();
    // A flame burns when its scale is above 0.9, so one that is only growing or going out doesn't
    // count.
    const auto burns = [](const char* flame) { return Hand::find(flame).localScale().x > 0.9f; };
    EXPECT_TRUE(world->session.runUntil([&] { return burns("Look/FlameRed") && burns("Look/FlameBlue"); }));
    world->farm().ChangeObjectState("BirthdayWish", 1, 0, {}, true);
    EXPECT_TRUE(world->session.runUntil([&] { return !burns("Look/FlameRed") && !burns("Look/FlameBlue"); }));
    EXPECT_TRUE(burns("Look/FlameHat")) << "one of them stays";
    look("villa_party", "BirthdayMeadow/Party", 3.05f);

    world->hand.tap(onFarm("LooksAfter/BirthdayOven"));
    EXPECT_TRUE(world->session.runUntil([&] { return isOpen(PopupID::choices); }))
        << "the brush lies over the thing itself";
}

TEST_F(FarmTest, ThePlacesOfTheIslandAreRestored) {
    auto& player = world->game.player;
    for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) player.SetFarmCompleted(farm);
    for (const char* farm : {"TheFarm", "AmusementPark", "Villa", "LostIsland"}) player.MarkFarmVisited(farm);
    enter(400);
    // Its last task sets something in motion for good.
    struct Place {
        const char *middle, *lastTask, *moves;
    };
    for (const Place& place : {Place{"LostHarbor/Bay", "FlotsamCrane", "Hoist/Hook"},
                               Place{"SockGrove/Grove", "CountingSheep", "Flock/Sheep1"},
                               Place{"BalloonCliff/Windward", "KiteLoom", "Windborne/Kite/Boat"},
                               Place{"ToyStation/Station", "ToyTrain", "Ride/Engine"},
                               Place{"NightLightRock/Night", "NightLight", "Lights/Ferry"},
                               Place{"SoupHill/Summit", "FerryBell", "Guests/Rowan"},
                               Place{"HomewardBay/Post", "BalloonParcels", "Flight/Red"}}) {
        SCOPED_TRACE(place.middle);
        const std::string picture = std::string("island_") + place.lastTask;
        look((picture + "_old").c_str(), place.middle, 3.05f);
        playUpTo(place.lastTask);
        EXPECT_FALSE(Hand::sees(place.moves));
        payForNextTask();
        finishTask();
        look(picture.c_str(), place.middle, 3.05f);
        // The position is read before waiting and then compared with a fresh one, until the node
        // has moved by more than 0.02.
        const engine::Vec3 before = Hand::find(place.moves).position();
        EXPECT_TRUE(world->session.runUntil(
            [&] { return (Hand::find(place.moves).position() - before).length() > 0.02f; }));
    }
}

TEST_F(FarmTest, TheTrainDrivesRoundAndWaitsAtTheStationForAnotherLook) {
    auto& player = world->game.player;
    player.SetFarmCompleted("TheFarm");
    for (const char* farm : {"TheFarm", "AmusementPark"}) player.MarkFarmVisited(farm);
    // SetTaskDone records the task as done; the state in which its thing is shown is saved
    // separately by AddVistasSafe, here 1.
    for (const auto& task : engine::findDataAsset<Tillwick::TaskCollection_SO>("park/tasks")->_tasks) {
        player.SetTaskDone(task.locationID, task.ID, "AmusementPark");
        player.AddVistasSafe({task.ID, 1});
    }
    enter(0, 400);
    // Not every location is there when the farm opens, so the wagons are waited for.
    world->session.runUntil([&] { return shown("RailWagons") > 0; });
    const auto isAtStation = [] {
        return (Hand::find("OnRails").position() - Hand::find("RailEngine").position()).xy().length() < 0.5f;
    };
    AM::Scene<PinchZoom>()->SetCameraLocation(
        {"", nullptr, 2.6f, 2.6f, Hand::find("RailEngine").position().xy()});
    EXPECT_TRUE(isAtStation());
    world->hand.wait(10);
    Hand::savePicture("farm_train_far");
    EXPECT_FALSE(isAtStation());

    // The train is far away at this moment. Once a look is being chosen it must be back, or the
    // player would choose without seeing it.
    world->hand.tap(onFarm("LooksAfter/RailEngine"));
    world->hand.wait(2);
    ASSERT_TRUE(isOpen(PopupID::choices));
    Hand::find("Cards").getAllInChildren<engine::Button>()[1]->press();
    world->hand.wait(0.5);
    EXPECT_TRUE(isAtStation()) << "he sees what he chooses";
    Hand::savePicture("farm_train_look");
    world->hand.tap("Ok");
    world->hand.wait(12);
    EXPECT_EQ(shown("RailEngine"), 2);
    EXPECT_FALSE(isAtStation()) << "it goes on";
}

TEST_F(FarmTest, ALocationThatArrivesLateShowsWhatIsRestored) {
    auto& player = world->game.player;
    for (const char* farm : {"TheFarm", "AmusementPark"}) player.MarkFarmVisited(farm);
    player.SetFarmCompleted("TheFarm");
    player.SetTaskDone("TheOldGate", "ParkGate", "AmusementPark");
    player.SetTaskDone("SwanLake", "LakeWater", "AmusementPark");
    player.AddVistasSafe({"LakeWater", 1});
    enter(0);
    // -1 means its location isn't loaded yet. Once it arrives it must show the saved state 1 and
    // not begin at 0.
    EXPECT_EQ(shown("LakeWater"), -1) << "it isn't among the first";
    world->session.runUntil([&] { return shown("LakeWater") >= 0; });
    EXPECT_EQ(shown("LakeWater"), 1);
}

// Where they once waited they are seen no more, also in places that are loaded later than others.
TEST_F(FarmTest, WhoeverHasComeHomeStaysAtTheTable) {
    auto& player = world->game.player;
    for (const char* farm : {"TheFarm", "AmusementPark"}) player.SetFarmCompleted(farm);
    for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) player.MarkFarmVisited(farm);
    for (const auto& task : engine::findDataAsset<Tillwick::TaskCollection_SO>("villa/tasks")->_tasks) {
        player.SetTaskDone(task.locationID, task.ID, "Villa");
        player.AddVistasSafe({task.ID, 1});
    }
    player.AddVistasSafe({"FerryBell", 1});  // the uncle wears his hat again
    enter(0);
    // The two things may arrive at different times, and who is still to be seen can be judged only
    // when both are there.
    ASSERT_TRUE(
        world->session.runUntil([&] { return shown("BirthdayCake") > 0 && shown("RoundDrive") > 0; }));
    world->hand.wait(1);
    EXPECT_TRUE(Hand::find("Windswept/Hat").isActive());
    for (const char* who :
         {"VillaDrive/Rowan", "Garden/Fern/Figure", "Hill/Heather", "Boat/Quince", "Windswept/Sunday"})
        EXPECT_ANY_THROW(Hand::find(who)) << who;
}

// New places may have come since his last visit.
TEST_F(FarmTest, TheFeastWaitsForTheLastTaskUnlessItHasBegun) {
    restoreTheFarm(world->game.player);
    world->game.player.SetFarmCompleted("TheFarm");
    for (const char* farm : {"TheFarm", "AmusementPark"}) world->game.player.MarkFarmVisited(farm);
    // The player is asked for through world each time, because a new world takes the place of the
    // old one at the end of each round; a reference would be left dangling.
    for (const bool hasBegun : {false, true}) {
        world->game.player.Core().SetActiveSeasonalInVistas("FeastBarn");
        // One finished task is enough to count as begun; without it the active feast is dropped
        // when the farm opens.
        if (hasBegun) world->game.player.SetTaskDone("FeastHall", "FeastFloor", "FeastBarn");
        enter(0);
        EXPECT_EQ(world->game.player.Core().ActiveSeasonalInVistasId(), hasBegun ? "FeastBarn" : "");
        world->game.saves.SaveNow();
        world.reset();
        world.emplace(folder);
    }
}

TEST_F(FarmTest, ALookIsTriedOutPaidForAndKept) {
    enter(20, 60);
    playUpTo("ReplaceMailbox");
    payForNextTask();
    ASSERT_TRUE(isOpen(PopupID::choices));
    const auto cards = Hand::find("Cards").getAllInChildren<engine::Button>();
    ASSERT_EQ(cards.size(), 3u);
    // The third card is state 3, for 0 is the thing unrestored. It costs 50 of the 60 coins, but
    // only on "Ok".
    cards[2]->press();
    world->hand.wait(0.3);
    EXPECT_EQ(shown("ReplaceMailbox"), 3);
    EXPECT_EQ(world->stateOf("ReplaceMailbox"), 0) << "only a preview";
    Hand::savePicture("farm_looks");
    world->hand.tap("Ok");
    world->hand.wait(0.1);
    EXPECT_EQ(world->game.player.Coins(), 10);
    finishTask();
    EXPECT_EQ(world->stateOf("ReplaceMailbox"), 3);

    // Held for a while, it offers its looks again. That can be cancelled.
    AM::Find<IPopupManager>()->ForceCloseAllPopups();
    world->hand.wait(0.5);
    // Pressed at a point within the mailbox and held for 0.7 and 0.5 seconds, with a picture in
    // between.
    world->hand.press(onFarm("ReplaceMailbox", {0.1f, 0.7f, 0}));
    world->hand.wait(0.7);
    Hand::savePicture("farm_hold");
    world->hand.wait(0.5);
    world->hand.release();
    world->hand.wait(2);
    ASSERT_TRUE(isOpen(PopupID::choices));
    Hand::savePicture("farm_other_look");
    Hand::find("Cards").getAllInChildren<engine::Button>()[0]->press();
    world->hand.wait(0.2);
    EXPECT_EQ(shown("ReplaceMailbox"), 1);
    // Cancelling must bring back the look that was paid for, 3, and neither the unrestored thing
    // nor the preview 1.
    world->hand.tap("Cancel");
    world->hand.wait(0.5);
    EXPECT_EQ(shown("ReplaceMailbox"), 3);
    EXPECT_EQ(world->game.player.Coins(), 10);
    // The sign on it needs no patience.
    world->hand.wait(1);
    Hand::savePicture("farm_looks_sign");
    world->hand.tap(onFarm("LooksAfter/ReplaceMailbox"));
    world->hand.wait(2);
    ASSERT_TRUE(isOpen(PopupID::choices));
    world->hand.tap("Cancel");
    world->hand.wait(0.5);

    // Saved by hand before the world is dropped, so that the next one finds on disk what has just
    // been done. The looks must come from the folder alone.
    world->game.saves.SaveNow();
    world.reset();
    world.emplace(folder);
    ASSERT_TRUE(world->open());
    EXPECT_EQ(shown("ReplaceMailbox"), 3) << "after the program was closed";
    EXPECT_EQ(shown("FixSign"), 1);
    EXPECT_EQ(shown("entrance_decor"), 0);
}

TEST_F(FarmTest, NoTaskBeginsWhileALookIsChanged) {
    enter(20, 60);
    playUpTo("entrance_decor");
    ASSERT_TRUE(isOpen(PopupID::choose_tasks_popup));
    const auto shovels = world->game.player.Shovels();
    // Made once, while the list with its button is still open, and used again for taps after the
    // list may have gone.
    const Hand::Place pay = "Pay";
    world->hand.tap(onFarm("LooksAfter/ReplaceMailbox"));
    for (int i = 0; i < 4; ++i) {
        world->hand.tap(pay);
        world->hand.wait(0.1);
    }
    world->hand.wait(2);
    EXPECT_EQ(world->game.player.Shovels(), shovels);
    EXPECT_FALSE(isOpen(PopupID::choose_tasks_popup));
    ASSERT_TRUE(isOpen(PopupID::choices));
    Hand::find("Cards").getAllInChildren<engine::Button>()[1]->press();
    world->hand.wait(0.3);
    world->hand.tap("Ok");
    world->hand.wait(1);
    EXPECT_EQ(world->stateOf("ReplaceMailbox"), 2);
    EXPECT_FALSE(isOpen(PopupID::choices));
}

TEST_F(FarmTest, AThingWithoutATaskHasLooksToo) {
    enter(0, 120);
    // Hides the fixture's choose. For a tree without a task, state 0 is itself a look, so the card
    // and the state have the same number, unlike with the mailbox.
    const auto choose = [&](std::size_t look, const char* button) {
        AM::Scene<PinchZoom>()->SetCameraLocation(
            {"", nullptr, 2, 2, Hand::find("GateTree").position().xy()});
        world->hand.wait(0.5);
        world->hand.tap(onFarm("TreeLooks"));
        world->hand.wait(2);
        ASSERT_TRUE(isOpen(PopupID::choices));
        Hand::find("Cards").getAllInChildren<engine::Button>()[look]->press();
        world->hand.wait(0.3);
        EXPECT_EQ(shown("GateTree"), static_cast<int>(look));
        Hand::savePicture("farm_tree_" + std::to_string(look));
        world->hand.tap(button);
        world->hand.wait(1);
    };
    choose(1, "Cancel");
    EXPECT_EQ(shown("GateTree"), 0);
    // 120 coins become 20, so this look costs 100. Chosen again it costs nothing.
    choose(2, "Ok");
    EXPECT_EQ(world->game.player.Coins(), 20);
    choose(2, "Ok");
    EXPECT_EQ(world->game.player.Coins(), 20) << "it has this look already";

    world->game.saves.SaveNow();
    world.reset();
    world.emplace(folder);
    ASSERT_TRUE(world->open());
    EXPECT_EQ(shown("GateTree"), 2);
}

TEST_F(FarmTest, WhatWasPaidForIsThereWhenTheProgramWasClosedMeanwhile) {
    // After this, world holds another object, so references into the old one must not be kept
    // across a call.
    const auto closeAndStartAgain = [&] {
        world->game.saves.SaveNow();
        world.reset();
        world.emplace(folder);
        ASSERT_TRUE(world->open());
    };
    enter(14);
    world->hand.tap("Tasks");
    // No time passes between the tap and the restart, so the work was paid for but not finished.
    // The new start must show it done, with one shovel of 14 gone.
    closeAndStartAgain();
    EXPECT_EQ(shown("FixEngine"), 1);
    EXPECT_EQ(world->game.player.Shovels(), 13);

    playUpTo("ReplaceMailbox");
    payForNextTask();
    ASSERT_TRUE(isOpen(PopupID::choices));
    closeAndStartAgain();
    // The choice was open when the program ended, and it must open again by itself, with the thing
    // still unrestored.
    world->session.runUntil([&] { return isOpen(PopupID::choices); });
    world->hand.wait(1);
    Hand::savePicture("farm_choice_goes_on");
    EXPECT_EQ(shown("ReplaceMailbox"), 0);
    Hand::find("Cards").getAllInChildren<engine::Button>()[1]->press();
    world->hand.wait(0.2);
    world->hand.tap("Ok");
    finishTask();
    EXPECT_EQ(shown("ReplaceMailbox"), 2) << "he chooses now what he couldn't choose then";
    EXPECT_EQ(world->game.player.GetAvailableTaskStatuses(1, "TheFarm").front()->task, "entrance_decor");
}

// Has the thing restored, as the scripts say.
struct Storyteller final : engine::Object, Tillwick::INovelController {
    // Notes what it is told to run and then has the farm do the task. The name is location and
    // task, so "FarmEntrance.FixEngine" gives FixEngine; without a dot find returns npos, and npos
    // + 1 is 0, which leaves the whole name.
    void RunScripts(const std::string& name, std::vector<engine::AssetPtr<engine::TextAsset>> scripts,
                    std::function<void()> completed) override {
        told = name;
        for (const auto& script : scripts) told += " " + script->name();
        const std::string task = name.substr(name.find('.') + 1);
        // completed is copied into the callback, because the work may end after this call has
        // returned. finishTask relies on it being called, as the farm waits for the story's end.
        VistasSwitchController::ActiveFarm()->RunPreparedTask(
            task, [completed] { completed(); }, true);
    }
    std::string UnfinishedStory() const override { return {}; }
    bool IsNovelEnabled() const override { return false; }
    void Exit(bool) override {}
    std::string told;
};

TEST_F(FarmTest, ATasksStoryIsTold) {
    Storyteller story;
    world->offer<Tillwick::INovelController>(story);
    enter(3);
    payForNextTask();
    finishTask();
    EXPECT_EQ(story.told,
              "FarmEntrance.FixEngine farm/scripts/task_begin farm/scripts/FixEngine farm/scripts/task_end");
    EXPECT_EQ(world->stateOf("FixEngine"), 1);
    EXPECT_TRUE(isOpen(PopupID::choose_tasks_popup));
}

TEST_F(FarmTest, ACurtainHidesTheFarmFromEyeAndFinger) {
    enter(3);
    auto& curtain = *AM::Scene<VistasUIController>();
    curtain.SetFadeText("The next morning");
    curtain.FadeOut(0.3f);
    world->hand.wait(0.4);
    Hand::savePicture("farm_curtain");
    // The fade of 0.3 seconds is over, and the button beneath the curtain must not be reached.
    world->hand.tap("Tasks");
    world->hand.wait(0.5);
    EXPECT_EQ(world->game.player.Shovels(), 3);
    bool isOver = false;
    curtain.FadeIn(0.3f, [&] { isOver = true; });
    world->hand.wait(0.2);
    EXPECT_FALSE(isOver);
    world->hand.wait(0.2);
    EXPECT_TRUE(isOver);
    world->hand.tap("Tasks");
    world->hand.wait(0.5);
    EXPECT_EQ(world->game.player.Shovels(), 2);
}

TEST_F(FarmTest, NothingIsTakenForWhatCantBeHad) {
    enter(0, 20);
    FarmController& farm = world->farm();
    // The variable has the name of the namespace engine, but before :: only namespaces, types and
    // templates are looked up, so engine::Text below still works.
    TaskInfo& engine = *farm.TaskGroupsC().FindTask("FixEngine");
    EXPECT_FALSE(farm.UserSelectedCompleteTaskInExchangeForShovels(&engine, "test"));
    world->hand.wait(0.6);
    EXPECT_TRUE(isOpen(PopupID::out_of_shovels));
    EXPECT_EQ(farm.ShovelsNeed(), 1);
    EXPECT_EQ(Hand::find("OutOfShovels/Task").get<engine::Text>()->text(), "Repair the truck");
    Hand::savePicture("farm_out_of_shovels");
    EXPECT_EQ(world->stateOf("FixEngine"), 0);

    world->give(SkuId::Shovel, 5);
    EXPECT_TRUE(farm.UserSelectedCompleteTaskInExchangeForShovels(&engine, "test"));
    // The second call comes while the first is at work, the third when it is done; both must be
    // refused, so 4 of 5 shovels remain.
    EXPECT_FALSE(farm.UserSelectedCompleteTaskInExchangeForShovels(&engine, "test")) << "a second tap";
    finishTask();
    EXPECT_FALSE(farm.UserSelectedCompleteTaskInExchangeForShovels(&engine, "test")) << "it is done";
    EXPECT_EQ(world->game.player.Shovels(), 4);

    // Set by hand, as no task has opened a choice here. The third look then costs more than the 20
    // coins there are, so neither coins nor state may change.
    farm.CurrentChoiceSelectionMode = ChoiceSelectionMode::Initial;
    ChoiceInfo& cow = farm.TaskGroupsC().FindTask("ReplaceMailbox")->choicesList[0][2];
    EXPECT_FALSE(farm.CommitChoiceSelection(cow, nullptr, false)) << "it costs 50 coins";
    EXPECT_EQ(world->game.player.Coins(), 20);
    EXPECT_EQ(world->stateOf("ReplaceMailbox"), 0);
}

TEST_F(FarmTest, WhoeverWaitsForAMissingPlaceIsTold) {
    // This file stands in for the farm's own entrance data and leads to a location that doesn't
    // exist. It must be written before the farm opens and asks for it.
    const std::string path = folder / "shipped/farm/entrance_data.json";
    engine::files::makeFolder(engine::files::folderOf(path));
    engine::files::writeAll(
        path, R"({"type": "LocationData_SO", "_locationId": "FarmEntrance", "_farmType": "TheFarm",
        "_locationAsset": "farm/lost", "_locationPreScript": "farm/scripts/entrance_begin", "_locationPostScript": "farm/scripts/entrance_end",
        "_locationTasksPreScript": "farm/scripts/task_begin", "_locationTasksPostScript": "farm/scripts/task_end"})");
    enter(3);
    // On the way to the farm, and when he asks for its tasks.
    for (const auto popup : {PopupID::download_content_popup, PopupID::missing_content_download_popup}) {
        // The first popup comes with entering, the second from the tap on "Tasks" at the end of
        // the first round.
        Hand::savePicture("farm_" + engine::enumName(popup));
        EXPECT_TRUE(isOpen(popup));
        if (popup == PopupID::download_content_popup) {
            EXPECT_EQ(Hand::find("FarmDownload/Title").get<engine::Text>()->text(), "Your farm is ready");
            world->hand.tap("FarmDownload/SetUp");
            EXPECT_EQ(Hand::find("FarmDownload/Title").get<engine::Text>()->text(), "You're almost there!");
            Hand::savePicture("farm_set_up");
        }
        if (popup == PopupID::missing_content_download_popup) {
            Hand::find("Download/Progress").get<engine::Slider>()->setValue(0.5f);
            EXPECT_EQ(Hand::find("Flower2").get<engine::Image>()->color().a, 1);
            EXPECT_EQ(Hand::find("Flower3").get<engine::Image>()->color().a, 0);
            Hand::savePicture("farm_download_half");
        }
        world->hand.wait(2);
        Hand::savePicture("farm_download_failed");
        EXPECT_FALSE(isOpen(popup));
        EXPECT_TRUE(isOpen(PopupID::message));
        world->hand.tap("Message/Ok");
        world->hand.wait(0.5);
        world->hand.tap("Tasks");
        world->hand.wait(0.5);
    }
    EXPECT_EQ(world->game.player.Shovels(), 3);
}

TEST_F(FarmTest, ThePlayerLooksAroundAndGoesToTheNextLevel) {
    enter(0);
    const engine::Node& camera = Hand::find("FarmCamera");
    const float before = camera.position().x;
    world->hand.drag({200, 200}, {-200, 200}, 0.3);
    // The finger goes to the left by 400, so the camera must go to the right.
    EXPECT_GT(camera.position().x, before + 0.3f) << "the ground stays under the finger";
    for (int i = 0; i < 6; ++i) world->hand.drag({400, 200}, {-400, 200}, 0.1);
    world->hand.wait(2);
    // The six drags push the view on towards the border at 3. After 2 seconds it must lie within
    // it, with 0.001 to spare for rounding.
    EXPECT_LE(AM::Scene<PinchZoom>()->node().get<engine::Camera>()->view().max().x, 3.001f)
        << "the farm's border";
    world->hand.tap("Play");
    EXPECT_EQ(world->manager.mode, Tillwick::GameMode::Word);
}

}  // namespace
}  // namespace Kestrova::Vistas
