/*
 * Leads a player from his farm into seasonal rooms and out again, and checks what he pays, what he
 * gets and where he ends up. The tests tap buttons by name and wait with a helper that asks a
 * condition again and again, as scenes, stories and scripts take their own time. Some put files of
 * their own into the temporary folder first, which must happen before the game starts on it.
 * Others close the game and start it again on the same folder, to see what the save has kept.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "game/seasonal/support.h"
#include "seasonal/rooms/season_room_controller.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::TimeSpan;

// Three things must hold together: the game is in room mode, the active farm is the one asked for,
// and its node is active. During a change of scene some may hold before others, and there may be
// no farm at all, hence the check before its type is read.
bool IsInRoom(RunningGame& game, const char* room = "FeastBarn") {
    const auto* manager = AM::Find<IGameManager>();
    const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    return manager->CurrentGameMode() == GameMode::SeasonRoom && farm && farm->FarmType() == room &&
           farm->node().isActive();
}

// For a while.
template <class Test>
bool Until(RunningGame& game, Test test) {
    // Up to 60 waits of 0.5 seconds make 30 seconds, and then the game's own wait has its turn.
    // The condition is asked many times, once more even after it has held, so one that taps or
    // closes windows must bear being called again.
    for (int i = 0; i < 60 && !test(); ++i) game.hand.wait(0.5);
    if (test() || game.session.runUntil(test)) return true;
    Hand::savePicture("room_stuck");
    return false;
}

// The picture of a restored location.
void CollectLocation(RunningGame& game) {
    const auto isRestored = [&] {
        // Who skips stories is asked whether he wants them at all.
        game.passMessage();
        return Hand::sees("LocationRestored/Collect");
    };
    // The end of the wait is no failure by itself here. A picture is left, and the caller's next
    // check reports what is missing.
    if (!Until(game, isRestored)) return;
    game.hand.wait(1);
    Hand::savePicture("room_location");
    game.hand.tap("LocationRestored/Collect");
    game.hand.wait(1);
}

// Gives the first playing source whose clip has "music" in its name, so sounds of other names are
// passed over. It is empty when no music plays.
std::string Music() {
    for (const auto* source : engine::Scene::current().findAll<engine::AudioSource>(true)) {
        if (source->isPlaying() && source->clip() &&
            source->clip()->name().find("music") != std::string::npos)
            return source->clip()->name();
    }
    return {};
}

// Two tasks for each location.
void ShipFewTasks(const TemporaryFolder& folder) {
    std::string tasks;
    int batch = 100;
    // The batches run from 100 to 103. Those below 102, the floor and the stove, belong to
    // FeastHall; the fire and the rockets belong to FeastYard. The tests rely on the hall being
    // done after two tasks.
    for (const char* task : {"FeastFloor", "FeastStove", "FeastFire", "FeastRockets"}) {
        tasks += engine::format(
            R"({{"ID": "{0}", "displayName": "{0}", "locationID": "{1}", "batchID": {2}, "price": 2, "icon": {{"atlasRef": "feast", "name": "fire_new"}}, "preScript": "seasonal/barn/scripts/{0}"}},)",
            {task, batch < 102 ? "FeastHall" : "FeastYard", batch});
        ++batch;
    }
    // Each task ends with a comma, and JSON allows none after the last element.
    tasks.pop_back();
    const std::string path = folder / "shipped/seasonal/barn/tasks.json";
    engine::files::makeFolder(engine::files::folderOf(path));
    engine::files::writeAll(path, R"({"type": "TaskCollection_SO", "_tasks": [)" + tasks + "]}");
}

// The lake as a farm of another name, whose boat is a carpet.
void ShipVenice(const TemporaryFolder& folder) {
    for (const char* file : {"lake.json", "scene.json", "shore.json", "shore_data.json", "tasks.json",
                             "tutorials.json", "scripts/LakeBoat.txt"}) {
        const std::string name = std::string("seasonal/lake/") + file;
        std::string text = engine::files::readAll(engine::inSource("content/" + name));
        // The boat is replaced only in quotes or after a space or a colon. A path such as
        // scripts/LakeBoat has a slash before the name and stays, which it must, because the
        // script is written under its old file name.
        for (const auto& [from, to] :
             {std::pair{"LakeCamp", "Venice"}, std::pair{"\"LakeBoat\"", "\"L1_GetCarpet\""},
              std::pair{" LakeBoat", " L1_GetCarpet"}, std::pair{":LakeBoat", ":L1_GetCarpet"}})
            text = engine::replaceAll(std::move(text), from, to);
        const std::string path = folder / ("shipped/" + name);
        engine::files::makeFolder(engine::files::folderOf(path));
        engine::files::writeAll(path, text);
    }
}

// From the farm into the room, through all its tasks, and back.
TEST(SeasonalRooms, ARoomIsEnteredRestoredAndPaid) {
    const TemporaryFolder folder;
    ShipFewTasks(folder);
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    CloseGreetings(game);
    // Four tasks at a price of 2 need 8 shovels, so the player can't run out on the way.
    game.player().UserInventory().Add({SkuId::Shovel, 40}, {"Test", "Test"});
    game.tapFeature("SeasonalRoom");
    ASSERT_TRUE(game.session.runUntil([&] { return IsInRoom(game); }));
    game.hand.wait(1);
    Hand::savePicture("room_story");
    game.passStory();
    game.hand.wait(2.5);
    Hand::savePicture("room_first");

    for (const std::string task : {"FeastFloor", "FeastStove", "FeastFire", "FeastRockets"}) {
        SCOPED_TRACE(task);
        // The third task is the first of the second location. Before it, the picture of the hall
        // is collected and the player agrees to go on.
        if (task == "FeastFire") {
            CollectLocation(game);
            ASSERT_TRUE(Until(game, [] { return Hand::sees("RoomButtons/GoOn"); }));
            Hand::savePicture("room_hall_done");
            game.hand.tap("RoomButtons/GoOn");
            game.hand.wait(0.5);
            game.passStory();
        }
        // The next task is offered either by the hint or by a question that is already open,
        // depending on how the last one ended. Both lead to the same task.
        ASSERT_TRUE(
            Until(game, [] { return Hand::sees("RoomButtons/Hint") || Hand::sees("RoomGoesOn/Task"); }));
        game.hand.wait(1);
        game.passMessage();
        game.hand.wait(1);
        Hand::savePicture("room_" + task);
        game.hand.tap(Hand::sees("RoomGoesOn/Task") ? "RoomGoesOn/Task" : "RoomButtons/Hint");
        game.hand.wait(0.5);
        game.passStory();
        // Done in the player's record isn't enough, as the script may still be running. The next
        // tap would then come too early.
        Until(game, [&] {
            return game.player().FindTaskStatus("", task, 0, false) &&
                   !Vistas::VistasSwitchController::ActiveFarm()->IsScriptRunning();
        });
    }
    // The second location ends like the first, and its picture has to go before the reward for the
    // whole room can be collected.
    CollectLocation(game);
    ASSERT_TRUE(Until(game, [] { return Hand::sees("Gift/Collect"); }));
    game.hand.wait(1.5);
    Hand::savePicture("room_reward");
    EXPECT_TRUE(game.player().DidFarmMarkedCompleted("FeastBarn"));
    // A lower bound, as the player had coins of his own before the reward.
    EXPECT_GE(game.player().Coins(), 200);
    game.hand.tap("Gift/Collect");
    game.hand.wait(3);
    Hand::savePicture("room_done");
    game.hand.tap("RoomButtons/LookBack");
    game.hand.wait(1);
    Hand::savePicture("room_look_back");

    game.hand.tap("RoomHud/Leave");
    ASSERT_TRUE(Until(game, [&] { return game.isOnFarm(); }));
    game.hand.wait(1);
    Hand::savePicture("room_left");
    EXPECT_EQ(game.player().CurrentFarm(), "TheFarm");
    EXPECT_TRUE(Hand::sees("FarmHud/FarmMap"));
}

// The room is still seen for a moment.
TEST(SeasonalRooms, WhoeverLeavesStartsNoTaskThere) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    CloseGreetings(game);
    game.player().UserInventory().Add({SkuId::Shovel, 5}, {"Test", "Test"});
    // Counted after the five were added, so that the check at the end sees nothing but what a task
    // would have taken.
    const std::int64_t shovels = game.player().Shovels();
    game.tapFeature("SeasonalRoom");
    ASSERT_TRUE(game.session.runUntil([&] { return IsInRoom(game); }));
    game.passStory();
    ASSERT_TRUE(Until(game, [] { return Hand::sees("RoomButtons/Hint"); }));
    game.hand.wait(1);
    // The place is noted while the button can still be found. The second tap then goes to that
    // spot at once after leaving, whatever is there by that time.
    const Hand::Place task = RunningGame::placeOf(Hand::find("RoomButtons/Hint"));
    game.hand.tap("RoomHud/Leave");
    game.hand.tap(task);
    ASSERT_TRUE(Until(game, [&] { return game.isOnFarm(); }));
    game.hand.wait(1);
    EXPECT_FALSE(game.isStoryTold());
    EXPECT_EQ(game.player().Shovels(), shovels);
}

// Who leaves without an answer isn't asked on his farm. Saves of earlier versions, where he could pay there, are mended.
TEST(SeasonalRooms, WhatTheyAskStaysThere) {
    // What differs between the two rooms: the button on the farm, the room with a location and a
    // task in it, the button that comes first, the question it leads to, and the day in December.
    struct Case {
        const char *feature, *room, *location, *task, *first, *question;
        int day;
    };
    for (const Case& each : {Case{"SeasonalRoom", "FeastBarn", "FeastHall", "FeastStove", "RoomButtons/Hint",
                                  "RoomGoesOn/Task", 9},
                             Case{"SecondSeasonalRoom", "LakeCamp", "LakeShore", "LakeBoat", "RoomTasks/Task",
                                  "RoomTasksOpen/LakeBoat", 12}}) {
        SCOPED_TRACE(each.room);
        const TemporaryFolder folder;
        {
            RunningGame game(folder);
            game.session.clock().setUtcNow(engine::DateTime(2026, 12, each.day, 8));
            ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
            CloseGreetings(game);
            game.player().UserInventory().Add({SkuId::Shovel, 20}, {"Test", "Test"});
            game.tapFeature(each.feature);
            ASSERT_TRUE(Until(game, [&] { return IsInRoom(game, each.room); }));
            game.passStory();
            ASSERT_TRUE(Until(game, [&] { return Hand::sees(each.first); }));
            game.hand.wait(1);
            game.hand.tap(each.first);
            game.hand.wait(0.5);
            game.passStory();
            ASSERT_TRUE(Until(game, [&] { return Hand::sees(each.question); }));
            game.hand.wait(1);
            // He leaves while the question is still open. That is the moment at which it could
            // follow him to the farm.
            game.hand.tap("RoomHud/Leave");
            ASSERT_TRUE(Until(
                game, [] { return Vistas::VistasSwitchController::ActiveFarm()->FarmType() == FirstFarm; }));
            game.hand.wait(1);
            EXPECT_FALSE(Hand::sees(each.question));
            // Makes a save like the earlier ones, with a task of the room marked as done on the
            // first farm. The next start must remove that entry.
            game.player().SetTaskDone(each.location, each.task, FirstFarm);
            AM::Get<Marrowtap::SaveManager>().SaveNow();
        }
        RunningGame game(folder);
        ASSERT_TRUE(Until(game, [] { return Vistas::VistasSwitchController::ActiveFarm(); }));
        EXPECT_FALSE(game.player().FindTaskStatus("", each.task, 0, false, FirstFarm));
    }
}

// A level played from the room leads back there, with the season's music; the farm is where it was, also after a restart.
TEST(SeasonalRooms, LevelsArePlayedFromARoomAndTheMapLeadsThere) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
        CloseGreetings(game);
        game.hand.tap("FarmHud/FarmMap");
        game.hand.wait(1);
        Hand::savePicture("room_map_farms");
        game.hand.tap("FarmMap/SeasonsTab");
        game.hand.wait(1);
        game.hand.tap("FeastBarn/Gift");
        game.hand.wait(0.7);
        Hand::savePicture("room_map");
        game.hand.tap({0, 700});
        game.hand.wait(0.5);
        game.hand.tap("FeastBarn/Enter");
        ASSERT_TRUE(Until(game, [&] { return IsInRoom(game); }));
        game.passStory();
        game.hand.wait(1);
        EXPECT_EQ(Music(), "seasonal_lobby_music");
        // The condition also acts: it clears away messages and the choice of boosters, and taps
        // play only in the room and with no window open. Each round does what the screen needs
        // just then, until a level is in progress.
        ASSERT_TRUE(Until(game, [&] {
            game.passMessage();
            game.passBoosterChoice();
            if (IsInRoom(game) && !AM::Get<Marrowtap::IPopupManager>().HasActivePopups())
                game.hand.tap("FarmHud/Play");
            return game.level() && game.level()->IsLevelInProgress();
        }));
        game.hand.wait(1);
        EXPECT_EQ(Music(), "seasonal_wordgame_music");
        game.passStory();
        game.passBoosterTutorial();
        game.findAllWords();
        ASSERT_TRUE(Until(game, [] { return Hand::sees("LevelComplete/Home"); }));
        game.hand.wait(4);
        game.hand.tap("LevelComplete/Home");
        ASSERT_TRUE(Until(game, [&] { return IsInRoom(game); }));
        game.hand.wait(2);
        Hand::savePicture("room_after_level");
        game.hand.tap("RoomHud/Leave");
        ASSERT_TRUE(Until(game, [] { return Hand::sees("FarmMap/FeastBarn"); })) << "he came from the map";
        game.hand.wait(1);
        Hand::savePicture("room_back_on_map");
    }
    RunningGame game(folder);
    ASSERT_TRUE(Until(game, [&] { return Vistas::VistasSwitchController::ActiveFarm(); }));
    // The room was only a visit, so the save must still name the farm he came from.
    EXPECT_EQ(game.player().CurrentFarm(), "TheFarm");
    CloseGreetings(game);
    // With every task marked as done, the map has to open at the seasons by itself. Nobody taps
    // their tab this time, as was needed above.
    for (const auto& task : game.player().GetAllTaskStatuses()) task->isCompleted = true;
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::farm_navigation);
    game.hand.wait(1);
    EXPECT_TRUE(Hand::sees("FarmMap/FeastBarn")) << "there is nothing left to do on his farm";
}

// The hammer offers the room that runs. A second one runs at the same time: its tasks have buttons where they are to be
// done. When it has ended, it can still be finished, for less.
TEST(SeasonalRooms, OneIsOfferedAndASecondOneChoosesItsTasks) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 12, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    CloseGreetings(game);
    game.hand.tap("FarmHud/Tasks");
    game.hand.wait(1);
    Hand::savePicture("room_options");
    ASSERT_TRUE(Hand::sees("SeasonalOptions/Room"));
    game.hand.tap("SeasonalOptions/Room");
    ASSERT_TRUE(Until(game, [&] { return IsInRoom(game); }));
    game.passStory();
    game.hand.wait(1);
    // On a busy machine its picture may take longer than the game waits for it: he asks again.
    ASSERT_TRUE(Until(game, [&] {
        if (AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) return true;
        game.hand.tap("RoomHud/About");
        return false;
    }));
    game.hand.wait(1);
    Hand::savePicture("room_info");
    game.hand.pressBack();
    game.hand.wait(1);
    game.hand.tap("RoomHud/TakePicture");
    ASSERT_TRUE(Until(game, [] { return Hand::sees("RoomPhoto/Send"); }));
    Hand::savePicture("room_photo");
    game.hand.tap("RoomPhoto/Send");
    // The file is awaited before the message, as it shows that a picture was really written.
    ASSERT_TRUE(game.session.runUntil([&] {
        return engine::files::exists(
            engine::files::join(engine::Paths::current().persistent, "Shared/Image.png"));
    }));
    ASSERT_TRUE(Until(game, [] { return Hand::sees("Message/Ok"); }));
    // Closes one window in each round until none is left, as the back key may uncover another one.
    ASSERT_TRUE(Until(game, [&] {
        if (!AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) return true;
        game.hand.wait(0.5);
        game.hand.pressBack();
        return false;
    }));
    game.hand.wait(1);
    game.hand.tap("RoomHud/Leave");
    // The mode is awaited here, because windows may still cover the farm. They are closed in the
    // next step.
    ASSERT_TRUE(Until(game, [&] { return AM::Get<IGameManager>().CurrentGameMode() == GameMode::Vistas; }));
    CloseGreetings(game);

    game.player().UserInventory().Add({SkuId::Shovel, 20}, {"Test", "Test"});
    game.tapFeature("SecondSeasonalRoom");
    ASSERT_TRUE(Until(game, [&] { return IsInRoom(game, "LakeCamp"); }));
    game.passStory();
    game.hand.wait(1);
    Hand::savePicture("lake_first");
    game.hand.tap("RoomTasks/Task");
    for (const char* task : {"LakePier", "LakeBoat", "LakeTent", "LakePicnic"}) {
        SCOPED_TRACE(task);
        // Each task has a button of its own. The order of this list is the player's choice, and
        // the loop waits until the button for the next one is seen.
        const std::string button = std::string("RoomTasksOpen/") + task;
        ASSERT_TRUE(Until(game, [&] { return Hand::sees(button); }));
        game.hand.wait(1);
        Hand::savePicture(std::string("lake_") + task);
        // Before the last task two weeks pass, from 12 to 26 December, and the room ends
        // meanwhile. Its button must still work.
        if (std::string_view(task) == "LakePicnic") game.pass(TimeSpan::fromDays(14));
        game.hand.tap(button.c_str());
        game.hand.wait(0.5);
        game.passStory();
        // Messages and stories may come while the script runs and would hold it up, so each round
        // passes them.
        ASSERT_TRUE(Until(game, [&] {
            game.passMessage();
            game.passStory();
            return !Vistas::VistasSwitchController::ActiveFarm()->IsScriptRunning();
        }));
    }
    // Other things have ended in these days, too.
    ASSERT_TRUE(Until(game, [&] {
        // The gift is looked for before anything is closed. With the order turned round, the back
        // key could close the very window that is awaited.
        if (Hand::sees("Gift/Collect")) return true;
        game.passStory();
        if (Hand::sees("LocationRestored/Collect")) {
            game.hand.tap("LocationRestored/Collect");
        } else if (AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) {
            game.hand.pressBack();
        }
        return false;
    }));
    game.hand.wait(1);
    Hand::savePicture("lake_reward");
    EXPECT_TRUE(game.player().DidFarmMarkedCompleted("LakeCamp"));
    // The amount is one of several texts below the item, so all of them are searched for exactly
    // "40".
    const auto texts = Hand::find("Gift/CoinsItem").getAllInChildren<engine::Text>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const auto* text) { return text->text() == "40"; }))
        << "the smaller reward";
}

TEST(SeasonalRooms, InVeniceThePlayerLearnsToChooseHisFirstTask) {
    const TemporaryFolder folder;
    ShipVenice(folder);
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    CloseGreetings(game);
    game.player().UserInventory().Add({SkuId::Shovel, 20}, {"Test", "Test"});
    // Nothing on the farm leads to this room here, so the controller is asked for it by name.
    Vistas::VistasSwitchController::GoToSeasonalRoom("Venice");
    ASSERT_TRUE(Until(game, [&] { return IsInRoom(game, "Venice"); }));
    game.passStory();
    game.hand.wait(1);
    game.passMessage();
    game.hand.tap("RoomTasks/Task");
    ASSERT_TRUE(Until(game, [] { return Hand::sees("L1_GetCarpet/Lesson"); }));
    game.hand.wait(1);
    Hand::savePicture("room_lesson");
    EXPECT_FALSE(Hand::sees("LakePier/Lesson"));
    // During the lesson only the carpet may be chosen. A tap on the pier must cost nothing, while
    // the one on the carpet must lower the number of shovels.
    const auto shovels = game.player().Shovels();
    game.hand.tap("RoomTasksOpen/LakePier");
    game.hand.wait(0.5);
    EXPECT_EQ(game.player().Shovels(), shovels) << "it lies in the dark";
    game.hand.tap("RoomTasksOpen/L1_GetCarpet");
    game.hand.wait(0.5);
    EXPECT_LT(game.player().Shovels(), shovels);
    game.passStory();
    // The pier's button comes back when the script and its stories are over, and the dark layer
    // must be gone by then.
    ASSERT_TRUE(Until(game, [&] {
        game.passMessage();
        game.passStory();
        return Hand::sees("RoomTasksOpen/LakePier");
    }));
    EXPECT_FALSE(Hand::sees("RoomTasksOpen/BlackOut"));
}

TEST(SeasonalRooms, OneThatCantBeHadLeavesThePlayerOnHisFarm) {
    const TemporaryFolder folder;
    // This file takes the place of the room's own scene and names one that doesn't exist, so the
    // room can't be loaded. It has to be there before the game starts.
    const std::string path = folder / "shipped/seasonal/barn/scene.json";
    engine::files::makeFolder(engine::files::folderOf(path));
    engine::files::writeAll(path, R"({"name": "NoRoom"})");
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    CloseGreetings(game);
    game.tapFeature("SeasonalRoom");
    ASSERT_TRUE(Until(game, [] { return Hand::sees("Message/Ok"); }));
    game.hand.wait(1);
    Hand::savePicture("room_missing");
    game.hand.tap("Message/Ok");
    // After the message the player must be on his farm with its buttons, and the save must not
    // name the room as his farm.
    ASSERT_TRUE(Until(game, [&] { return game.isOnFarm(); }));
    EXPECT_EQ(game.player().CurrentFarm(), "TheFarm");
    EXPECT_TRUE(Hand::sees("FarmHud/FarmMap"));
}

// Whoever plays over midnight doesn't lose the barn with the month.
TEST(SeasonalRooms, OpenAnewWithTheMonth) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2027, 1, 31, 23));
    ASSERT_TRUE(game.visitFarm(levelsUntil("seasonal_rooms")));
    const auto& rooms = AM::Get<ISeasonalRoomsFeature>();
    const auto* january = rooms.ActiveSeasonalRoom();
    ASSERT_TRUE(january && january->IsActive());
    const std::size_t shown = rooms.SeasonalRooms().size();
    // From 23:00 on 31 January two hours lead to 01:00 on 1 February, with the game running all
    // the time.
    game.pass(TimeSpan::fromHours(2));
    const auto* february = rooms.ActiveSeasonalRoom();
    // The room of February must be another object but lead to the same farm. The pointer from
    // January is still read here, so the feature has to keep that room after its month.
    EXPECT_TRUE(february != january && february->IsActive());
    EXPECT_EQ(february->FarmId, january->FarmId);
    EXPECT_EQ(rooms.SeasonalRooms().size(), shown) << "the map shows each farm once";
}

}  // namespace
}  // namespace Kestrova::Tillwick
