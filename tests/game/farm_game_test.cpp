/*
 * Plays the farm's loop by taps and checks each link of it: levels pay shovels, shovels pay for
 * tasks, and finished tasks open the next location, farm or seasonal room. Later stages are
 * prepared in a first game that writes progress straight into the player and is then closed; a
 * second game on the same folder shows what a returning player meets. Newcomer carries out whole
 * tasks with their choices, lessons and stories. Conditions that take an unknown time are polled
 * with runUntil, fixed waits let windows and animations settle.
 */
#include <gtest/gtest.h>

#include <ranges>

#include "core/api/messenger.h"
#include "engine/draw/world_text.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/scene_data.h"
#include "game/running_game.h"
#include "host/api/messages.h"
#include "hud/api/messages.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "story/stage/novel_controller.h"
#include "ui/api/popup_id.h"
#include "vistas/api/farm_assets.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::GameMode;
using Kestrova::Tillwick::IGameManager;

namespace {

GameMode mode() {
    return AM::Get<IGameManager>().CurrentGameMode();
}

}  // namespace

TEST(FarmGame, WhatALevelPaysRestoresTheFarm) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1)) << "a new player is led there";
    // Counts the messages instead of noting just one, because a return announced twice would make
    // its listeners act twice.
    int returns = 0;
    const auto back =
        Kestrova::Messaging::Messenger::Default().Register<Kestrova::Tillwick::BackToLobbyMessage>(
            [&](const auto&) { ++returns; });
    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    Hand::savePicture("game_farm");
    EXPECT_EQ(returns, 1);
    EXPECT_EQ(game.level(), nullptr);
    EXPECT_TRUE(game.player().HasAvailableTasks({}));
    // The first press opens the question whether to leave, the second closes it again, hence true
    // and then false.
    for (const bool asks : {true, false}) {
        game.hand.pressBack();
        game.hand.wait(0.5);
        EXPECT_EQ(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::exit_game), asks);
    }

    ASSERT_TRUE(game.waitForLevel(2));
    EXPECT_EQ(mode(), GameMode::Word);
    EXPECT_EQ(AM::Get<IGameManager>().PreviousGameMode(), GameMode::Vistas);
    Hand::savePicture("game_level_2");
}

TEST(FarmGame, ATaskIsPaidRightAfterTheLevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(6));
    ASSERT_TRUE(game.waitForLevel(7));
    // Taken before the last word is found, so the level's own pay is part of the comparison below.
    const std::int64_t shovels = game.player().Shovels();
    game.findAllWords();
    game.hand.wait(4.5);
    Hand::savePicture("game_task_after_level");
    ASSERT_TRUE(Hand::sees("Tasks/Canvas/Window/Pages/Page1/Mover/Task/Pay"));
    game.hand.tap("Page1/Mover/Task/Pay");
    ASSERT_TRUE(game.session.runUntil([&] { return mode() == GameMode::Vistas && game.isStoryTold(); }));
    // With 5 shovels before, one earned and one spent leave 5, and a dearer task leaves fewer.
    // More than before would mean that the task wasn't paid.
    EXPECT_LE(game.player().Shovels(), shovels) << "the level's shovel went into the task";
}

namespace {

// Does what the farm asks for, tap by tap, and takes a picture of each step.
class Newcomer {
public:
    explicit Newcomer(RunningGame& running) : game(running) {}

    // Two digits keep the pictures in the order they were taken: the eighth is way_07 and the
    // thirteenth way_12. The count belongs to the Newcomer, so a new one starts at 00 again.
    void look(const std::string& what) {
        Hand::savePicture("way_" + std::to_string(_pictures / 10) + std::to_string(_pictures % 10) + "_" +
                          what);
        ++_pictures;
    }
    // Finding a node that doesn't exist throws. Here that simply means not seen, so the method can
    // be polled before a window has been built.
    static bool isSeen(std::string_view node) {
        try {
            return Hand::find(node).isActive();
        } catch (const engine::Error&) {
            return false;
        }
    }
    static bool isOpen(Marrowtap::PopupID popup) {
        return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(popup);
    }
    // A task without an entry in the player's state counts as not done, just like one whose state
    // is still 0.
    bool isDone(const std::string& task) {
        const auto* state = game.player().VistasState().find(task);
        return state && state->stateId > 0;
    }
    // Pays for the next task, and does whatever it leads to.
    void restore(const std::string& task) {
        // The popup may still be open from the task before, and then the pay button is there
        // already; otherwise the way leads through the button on the farm. The task's name isn't
        // used for choosing it.
        game.hand.tap(isOpen(Marrowtap::PopupID::choose_tasks_popup) ? "Pay" : "NextTask/Tasks");
        bool isSeenAtWork = false;
        // At half a second or more a step this gives up after 45 seconds at the earliest. A stuck
        // task therefore ends the loop without an error, and the caller has to check the result.
        for (int step = 0; step < 90; ++step) {
            game.hand.wait(0.5);
            // The order of the cases matters. Choices and lessons can appear while a story is
            // told, so they come first. Being done comes last, since a task is already marked done
            // while its story still runs.
            if (isOpen(Marrowtap::PopupID::choices)) {
                game.hand.wait(1);
                // Takes the second card, so that the choice differs from the first one; with fewer
                // than two cards nothing is pressed.
                if (const auto cards = Hand::find("Cards").getAllInChildren<engine::Button>();
                    cards.size() > 1)
                    cards[1]->press();
                game.hand.wait(0.4);
                look(task + "_looks");
                game.hand.tap("Ok");
            } else if (isSeen("GameTutorial/Tap")) {
                look(task + "_lesson");
                game.hand.tap({0, 300});
            } else if (isSeen("GameTutorial/Arrow")) {
                look(task + "_lesson");
                // This lesson wants a held finger, not a tap: press a little above the mailbox's
                // origin, hold for 1.4 seconds, release.
                game.hand.press(
                    game.placeInWorld(Hand::find("ReplaceMailbox").localToWorld({0.1f, 0.6f, 0})));
                game.hand.wait(1.4);
                game.hand.release();
            } else if (game.isStoryTold()) {
                // The truck's whole way.
                const bool isMoving = task == "PushCarIntoFarm";
                // One picture at work is enough for an ordinary task: exchange returns false the
                // first time and true from then on. The truck gets one at each step. Until the
                // task is done, the flag isn't touched.
                if (isDone(task) && (!std::exchange(isSeenAtWork, true) || isMoving)) look(task + "_work");
                if (isOpen(Marrowtap::PopupID::choose_name)) {
                    game.hand.wait(0.5);
                    // The sign asks for the farm's name, any other such window for the player's.
                    // The small k is deliberate, as the test expects "Kim".
                    game.hand.type(task == "FixSign" ? "Muddy Boots" : "kim");
                    look(task + "_name");
                }
                // If the story has no question to answer, a tap moves it on.
                if (!game.answerStory()) game.hand.tap({0, 300});
            } else if (isDone(task)) {
                break;
            }
        }
        game.hand.wait(2.5);
        look(task);
    }

    RunningGame& game;

private:
    int _pictures = 0;
};

}  // namespace

TEST(FarmGame, WhoPlaysOnAtOnceIsLedToTheHammerLater) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    // Short enough that the arrow isn't there yet; the assertion makes sure that he really leaves
    // before the lesson begins.
    game.hand.wait(0.5);
    ASSERT_FALSE(Newcomer::isSeen("GameTutorial/Arrow"));
    game.hand.tap("FarmHud/Play");
    // Having a level isn't enough: it must be in progress before it can be finished.
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    game.hand.wait(2);
    game.finishLevel();
    EXPECT_TRUE(game.session.runUntil([] { return Newcomer::isSeen("GameTutorial/Arrow"); }));
}

TEST(FarmGame, ANewPlayerIsLedToTheHammerAndRestoresTheEntrance) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    Newcomer player(game);
    ASSERT_TRUE(game.waitForLevel(1));
    game.finishLevel();
    // Here he waits for the arrow, unlike the player who goes on at once.
    ASSERT_TRUE(game.session.runUntil([&] { return player.isSeen("GameTutorial/Arrow"); }));
    game.hand.wait(0.5);
    player.look("first_shovel");
    game.hand.tap("FarmHud/Play");
    game.hand.wait(0.5);
    EXPECT_EQ(mode(), GameMode::Vistas) << "only the hammer can be tapped";

    player.restore("FixEngine");
    // What the first level pays is just the price of this repair, so nothing is left.
    EXPECT_EQ(game.player().Shovels(), 0);
    EXPECT_FALSE(player.isSeen("ChooseTasks/Completed")) << "one repair completes no location";
    // The six tasks below cost 13 shovels together, as the balance of 0 after them shows. If a
    // price changes, this number has to change with it.
    game.player().UserInventory().Add({Kestrova::SkuId::Shovel, 13}, {"test", "test"});
    // The list must follow the order in which the game offers the tasks: restore pays for whatever
    // comes next and uses the name just to recognise it.
    for (const char* task :
         {"ClearRoad", "FixEntrance", "FixSign", "ReplaceMailbox", "entrance_decor", "PushCarIntoFarm"}) {
        player.restore(task);
        EXPECT_TRUE(player.isDone(task)) << task;
    }
    EXPECT_EQ(game.player().Shovels(), 0);
    EXPECT_EQ(game.player().UserName(), "Kim");
    EXPECT_EQ(Hand::find("FixSign").getAllInChildren<engine::WorldText>().front()->text(), "Muddy Boots");
    EXPECT_TRUE(game.player().DidUserWatchTutorial("Rechoices"));
    ASSERT_TRUE(game.session.runUntil([&] { return player.isSeen("LocationRestored/Collect"); }));
    game.hand.wait(1);
    player.look("restored");
    game.hand.tap("LocationRestored/Collect");
    game.hand.wait(12);
    player.look("stables");
    game.passStory();
    // After the entrance is celebrated the next location has to be open, with its first task on
    // offer.
    ASSERT_TRUE(game.player().HasAvailableTasks("TheFarm"));
    EXPECT_EQ(game.player().GetAvailableTaskStatuses(1, "TheFarm").front()->task, "FixWalls");
}

TEST(FarmGame, WhoHesitatesSeesWhereToTap) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(4));
    // The same wait is tried twice: without shovels the hint points to playing, with ten of them
    // to the hammer.
    for (const bool canRepair : {false, true}) {
        if (canRepair) game.player().UserInventory().Add({Kestrova::SkuId::Shovel, 10}, {"test", "test"});
        // The tap starts the idle time anew, also for the second round. No hint may show after 11
        // seconds, and one must after 13.
        game.hand.tap({0, 300});
        game.hand.wait(11);
        EXPECT_FALSE(Hand::sees("FarmHud/PlayHint") || Hand::sees("FarmHud/HammerHint"))
            << "a moment to think";
        game.hand.wait(2);
        EXPECT_EQ(Hand::sees("FarmHud/HammerHint"), canRepair);
        EXPECT_EQ(Hand::sees("FarmHud/PlayHint"), !canRepair);
        Hand::savePicture(canRepair ? "game_hint_hammer" : "game_hint_play");
    }
}

// His camera stands at once where he has worked last; on a small device it never shows the whole farm.
TEST(FarmGame, IsFirstSeenWhereThePlayerWorks) {
    const TemporaryFolder folder;
    for (const bool isSmall : {false, true}) {
        {
            RunningGame game(folder);
            ASSERT_TRUE(game.visitFarm(8));
            // Makes the entrance the place of his last work, which the camera of the next start
            // has to find.
            game.player().SetTaskDone("FarmEntrance", "FixSign", "TheFarm");
            // Written in both rounds, as 0 and then 1, and before the game ends, so that the next
            // start already runs in the right mode.
            engine::Preferences::current().setInt("degraded_mode", isSmall);
        }
        RunningGame game(folder);
        const auto* scene = &engine::Scene::current();
        // Stops at the first moment when a farm and a camera exist, so that any later movement of
        // the camera would show.
        ASSERT_TRUE(game.session.runUntil([&] {
            const auto* farms = scene->find("Vistas/Farms");
            return farms && farms->childCount() > 0 && engine::Camera::main();
        }));
        const auto& camera = *engine::Camera::main();
        const engine::Vec3 place = camera.node().position();
        const float zoom = camera.halfHeight();
        game.hand.wait(2);
        Hand::savePicture(isSmall ? "farm_small_device" : "farm_again");
        EXPECT_EQ(camera.node().position(), place);
        EXPECT_EQ(camera.halfHeight(), zoom);
        // A camera that was never placed would also stand still, so the origin is ruled out.
        EXPECT_NE(place, engine::Vec3());
        // Half the height of the view: the small device sees 1.8 instead of 2.65 units, and thus
        // less of the farm.
        EXPECT_NEAR(zoom, isSmall ? 1.8 : 2.65, 0.1);
    }
}

TEST(FarmGame, SignpostsLeadFromFarmToFarm) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) {
            game.player().MarkFarmVisited(farm);
            game.player().SetFarmCompleted(farm);
        }
        // The island is visited but not completed, unlike the three farms before it.
        game.player().MarkFarmVisited("LostIsland");
        game.player().SetShouldSkipStory(true);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    // The order is a route. Each sign stands on the farm to which the one before has led: back to
    // Villa, AmusementPark and TheFarm, then out again as far as LostIsland.
    for (const auto& [sign, farm] :
         {std::pair("WayBackToVilla/Post", "Villa"), std::pair("WayBack/Post", "AmusementPark"),
          std::pair("WayHome/Post", "TheFarm"), std::pair("WayToFair/Post", "AmusementPark"),
          std::pair("WayToVilla/Post", "Villa"), std::pair("WayToIsland/Post", "LostIsland")}) {
        game.closeWindows();
        const engine::Vec3 post = Hand::find(sign).localToWorld({0, 0.5f, 0});
        // Brings the sign into view first. The tap's place is worked out after the wait, because
        // it depends on where the camera stands by then.
        AM::Scene<Kestrova::Vistas::PinchZoom>()->SetCameraLocation({"", nullptr, 2.2f, 2.2f, post.xy()});
        game.hand.wait(0.5);
        Hand::savePicture(std::string("game_sign_to_") + farm);
        game.hand.tap(game.placeInWorld(post));
        // Both conditions are needed: the old farm also counts as being on a farm until the change
        // is made.
        EXPECT_TRUE(game.session.runUntil([&] {
            return game.player().CurrentFarm() == farm && game.isOnFarm();
        })) << farm;
        game.hand.wait(3);
        game.passStory();
    }
    Hand::savePicture("game_signs_end");
}

// His save is older than the next farm: everything was done, and the feast came next.
TEST(FarmGame, WhoeverHasFinishedAFarmFindsTheNextOneOpen) {
    struct Case {
        // One row for each step: the farm he has finished, the asset with its tasks, the sign that
        // must appear and the farm it leads to.
        const char *done, *tasks, *sign, *next;
    };
    for (const Case& c : {Case{"AmusementPark", "park/tasks", "WayToVilla/Post", "Villa"},
                          Case{"Villa", "villa/tasks", "WayToIsland/Post", "LostIsland"}}) {
        const std::string next = c.next;
        const TemporaryFolder folder;
        {
            RunningGame game(folder);
            ASSERT_TRUE(game.visitFarm(8));
            // Nothing else greets him.
            AM::Get<Kestrova::Tillwick::DailyBonusFeature>().TryGetCampaign()->TryCollectReward({});
            auto& player = game.player();
            // Stops after the finished farm is marked visited but before it is marked completed.
            // For Villa that makes TheFarm and AmusementPark completed, while Villa has all its
            // tasks done without the mark, as in the old save.
            for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) {
                player.MarkFarmVisited(farm);
                // Compared as text, since two char pointers would compare their addresses.
                if (std::string_view(farm) == c.done) break;
                player.SetFarmCompleted(farm);
            }
            // A task's being done and the state of its object on the farm are set separately, so
            // both are written for each task.
            for (const auto& task :
                 engine::findDataAsset<Kestrova::Tillwick::TaskCollection_SO>(c.tasks)->_tasks) {
                player.SetTaskDone(task.locationID, task.ID, c.done);
                player.AddVistasSafe({task.ID, 1});
            }
            player.Core().SetActiveSeasonalInVistas("FeastBarn");
            AM::Get<Marrowtap::SaveManager>().SaveNow();
        }
        RunningGame game(folder);
        // Nothing is tapped before this: the invitation has to begin by itself at the start.
        ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); })) << "he is invited to " << next;
        game.hand.wait(4);
        Hand::savePicture("game_invited_to_" + next);
        ASSERT_TRUE(game.visitFarm(8));
        game.passStory();
        game.hand.wait(2);
        EXPECT_TRUE(Hand::sees(c.sign)) << next;
        Hand::savePicture("game_done_before_" + next);
        game.closeWindows();
        game.hand.tap("FarmHud/FarmMap");
        game.hand.wait(1);
        Hand::savePicture("game_map_" + next);
        game.hand.tap(next + "/Enter");
        ASSERT_TRUE(
            game.session.runUntil([&] { return game.player().CurrentFarm() == next && game.isOnFarm(); }));
        game.passStory();
        game.hand.wait(3);
        Hand::savePicture("game_new_" + next);
        // Entering the new farm clears the active seasonal place that the save had set, so its
        // tasks come before the feast.
        EXPECT_EQ(game.player().Core().ActiveSeasonalInVistasId(), "") << "the feast waits";
        EXPECT_TRUE(game.player().HasAvailableTasks(next));
    }
}

// The last thing of the last location that is open leads on to the feast in the barn.
TEST(FarmGame, ARestoredLocationIsCelebratedBeforeTheSeasonalRoomOpens) {
    const TemporaryFolder folder;
    // A copy outside the block, because the second game needs the name after the first one has
    // ended.
    std::string last;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        auto& player = game.player();
        for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) player.SetFarmCompleted(farm);
        for (const char* farm : {"TheFarm", "AmusementPark", "Villa", "LostIsland"})
            player.MarkFarmVisited(farm);
        const auto& tasks =
            engine::findDataAsset<Kestrova::Tillwick::TaskCollection_SO>("island/tasks")->_tasks;
        last = tasks.back().ID;
        // Leaves out just the final task, so that the last repair happens in the second game.
        // Taking the last one's ID requires that the collection isn't empty.
        for (const auto& task : tasks | std::views::take(std::ssize(tasks) - 1)) {
            player.SetTaskDone(task.locationID, task.ID, "LostIsland");
            player.AddVistasSafe({task.ID, 1});
        }
        player.UserInventory().Add({Kestrova::SkuId::Shovel, 10}, {"test", "test"});
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    ASSERT_EQ(game.player().CurrentFarm(), "LostIsland");
    Newcomer player(game);
    player.restore(last);
    ASSERT_TRUE(game.session.runUntil([&] { return player.isSeen("LocationRestored/Collect"); }));
    // The feast must not begin before the reward is collected, so the mode is still that of the
    // farm.
    EXPECT_EQ(mode(), GameMode::Vistas);
    game.hand.wait(1);
    Hand::savePicture("game_island_restored");
    game.hand.tap("LocationRestored/Collect");
    game.hand.wait(12);
    // Collecting is what leads on: now the mode changes and the room's story starts.
    EXPECT_TRUE(game.session.runUntil([&] { return mode() == GameMode::SeasonRoom && game.isStoryTold(); }));
    game.hand.wait(1);
    Hand::savePicture("game_feast_begins");
}

// The month's feast is over for him, but the lake camp has just opened.
TEST(FarmGame, WhoHasRestoredEverythingIsLedToTheSeasonsRoom) {
    const TemporaryFolder folder;
    // Asked for rather than written down, so the test follows a change of the level at which the
    // feature opens.
    const int level = levelsUntil("seasonal_rooms");
    {
        RunningGame game(folder);
        // What is open depends on the date, so the clock is set before the farm is visited.
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 12, 8));
        ASSERT_TRUE(game.visitFarm(level));
        auto& player = game.player();
        // FeastBarn is completed as well, so it can't be the room he is led to.
        for (const char* farm : {"TheFarm", "AmusementPark", "Villa", "LostIsland", "FeastBarn"}) {
            player.SetFarmCompleted(farm);
            player.MarkFarmVisited(farm);
        }
        for (const auto& task :
             engine::findDataAsset<Kestrova::Tillwick::TaskCollection_SO>("island/tasks")->_tasks) {
            player.SetTaskDone(task.locationID, task.ID, "LostIsland");
            player.AddVistasSafe({task.ID, 1});
        }
        // The loop visited FeastBarn last, so the island is named explicitly as the place where he
        // returns.
        player.SetCurrentFarm("LostIsland");
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(level));
    ASSERT_EQ(game.player().CurrentFarm(), "LostIsland");
    game.closeWindows();
    game.hand.wait(2);
    Hand::savePicture("game_all_is_restored");
    // With no repair left on the farms, the button that otherwise offers tasks must take him to
    // the room.
    game.hand.tap("NextTask/Tasks");
    EXPECT_TRUE(game.session.runUntil([&] { return mode() == GameMode::SeasonRoom; }));
    game.hand.wait(3);
    Hand::savePicture("game_all_is_restored_but_the_camp");
}

TEST(FarmGame, StoriesCanBeSkippedWhereverTheyAskNothing) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    // Looks the button up at each call, as it is asked about at several stages of the story.
    const auto skip = [] { return Hand::find("Story/Skip").get<engine::Button>(); };
    const auto choose = [&](const std::string& picture) {
        ASSERT_TRUE(
            game.session.runUntil([] { return RunningGame::windowOnTop() == Marrowtap::PopupID::choices; }));
        game.hand.wait(1);
        Hand::savePicture(picture);
        // A choice needs an answer, so skipping is blocked for as long as the cards are open.
        EXPECT_FALSE(skip()->isInteractable());
        Hand::find("Cards").getAllInChildren<engine::Button>().front()->press();
        game.hand.wait(0.5);
        game.hand.tap("Ok");
    };
    // Two spoken lines, each followed by a task that asks for a choice, and a long wait at the
    // end. So there is something to skip before, between and after the choices.
    Kestrova::Novel::NovelController::Current()->RunScript(
        std::string(
            "showl @Tansy smile 0.4\n@Tansy say \"Which one?\"\n@@removeall\n@@runtask ReplaceMailbox\n"
            "showl @Tansy smile 0.4\n@Tansy say \"And here?\"\n@@removeall\n@@runtask entrance_decor\n"
            "@@wait 9\n"),
        "test", true, {});
    game.hand.wait(2);
    Hand::savePicture("skip_before_choice");
    EXPECT_TRUE(skip()->isInteractable());
    // These taps carry the story past its first line to the first choice.
    game.hand.tap({0, 0});
    game.hand.tap({0, 0});
    choose("skip_while_choosing");
    game.hand.wait(4);
    Hand::savePicture("skip_after_choice");
    EXPECT_TRUE(skip()->isInteractable());
    // Skipping goes no further than the next choice: the cards still appear, and the story ends
    // after they are answered.
    game.hand.tap("Story/Skip");
    choose("skip_while_choosing_again");
    EXPECT_TRUE(game.session.runUntil([&] { return !game.isStoryTold(); }));
}

// The question's button would lie where he collects.
TEST(FarmGame, WhoSkipsStoriesIsAskedAboutThemWhenHisPlaceHasBeenCelebrated) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        // Five of the seven tasks at the entrance are done, which leaves entrance_decor and
        // PushCarIntoFarm.
        for (const char* task : {"FixEngine", "ClearRoad", "FixEntrance", "FixSign", "ReplaceMailbox"}) {
            game.player().SetTaskDone("FarmEntrance", task, "TheFarm");
            game.player().AddVistasSafe({task, 1});
        }
        game.player().UserInventory().Add({Kestrova::SkuId::Shovel, 20}, {"test", "test"});
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    // Two things are left there: the last one's story is the fifth that he skips.
    for (int skipped = 0; skipped < 3; ++skipped) {
        // Three stories are skipped here; with those of the two remaining tasks that makes five.
        // The wait in the script keeps the story running long enough for the tap.
        Kestrova::Novel::NovelController::Current()->RunScript(std::string("@@wait 9\n"), "test", true, {});
        game.hand.wait(0.6);
        game.hand.tap("Story/Skip");
        game.hand.wait(1);
    }
    Newcomer player(game);
    const auto isTopmost = [](Marrowtap::PopupID popup) { return RunningGame::windowOnTop() == popup; };
    // Acts on whatever is on top, at most 200 times. Choices come before stories because they open
    // within them; a story is answered if it asks something and skipped otherwise.
    for (int steps = 0; steps < 200 && !player.isSeen("LocationRestored/Collect"); ++steps) {
        game.hand.wait(0.5);
        if (isTopmost(Marrowtap::PopupID::choices)) {
            Hand::find("Cards").getAllInChildren<engine::Button>().front()->press();
            game.hand.wait(0.5);
            game.hand.tap("Ok");
        } else if (game.isStoryTold()) {
            if (!game.answerStory() && Hand::sees("Story/Skip")) game.hand.tap("Story/Skip");
        } else if (player.isOpen(Marrowtap::PopupID::choose_tasks_popup)) {
            game.hand.tap("Pay");
        } else if (game.isOnFarm()) {
            game.hand.tap("NextTask/Tasks");
        }
    }
    game.hand.wait(3);
    // By now the fifth story has been skipped, and still the celebration is on top, not the
    // question. That one follows once he has collected.
    EXPECT_TRUE(isTopmost(Marrowtap::PopupID::location_restored_popup));
    game.hand.tap("LocationRestored/Collect");
    EXPECT_TRUE(game.session.runUntil([&] { return isTopmost(Marrowtap::PopupID::inappMessage); }));
    // Being asked changes nothing yet: stories are skipped by themselves only if he agrees.
    EXPECT_FALSE(game.player().ShouldSkipStory());
}

// All of the villa was restored when an update brought its last place.
TEST(FarmGame, WhoHadRestoredTheWholeVillaGoesOnInItsNewPlace) {
    const TemporaryFolder folder;
    const std::string place = "BirthdayMeadow";
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        // Nothing else greets him.
        AM::Get<Kestrova::Tillwick::DailyBonusFeature>().TryGetCampaign()->TryCollectReward({});
        auto& player = game.player();
        for (const char* farm : {"TheFarm", "AmusementPark", "Villa"}) {
            player.SetFarmCompleted(farm);
            player.MarkFarmVisited(farm);
        }
        for (const auto& task :
             engine::findDataAsset<Kestrova::Tillwick::TaskCollection_SO>("villa/tasks")->_tasks) {
            // Leaving out the new place gives the save of a player from before the update: the
            // villa is marked completed, yet these tasks are open.
            if (task.locationID == place) continue;
            player.SetTaskDone(task.locationID, task.ID, "Villa");
            player.AddVistasSafe({task.ID, 1});
        }
        player.UserInventory().Add({Kestrova::SkuId::Shovel, 50}, {"test", "test"});
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); })) << "he is led there";
    game.hand.wait(1);
    game.hand.tap("Story/Skip");
    auto& placements = AM::Get<Kestrova::Tillwick::PlacementCollection>();
    // The invocation below does nothing while a placement is busy, so being back on the farm isn't
    // enough.
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() && !placements.IsBusy(); }));
    // As at the end of each story that leads to tasks.
    placements.InvokeIfNotBusy("SetCompletedEnd", Kestrova::Tillwick::PlacementArgs(true));
    game.hand.wait(1);
    ASSERT_TRUE(Newcomer::isOpen(Marrowtap::PopupID::choose_tasks_popup));
    game.hand.wait(0.8);
    Hand::savePicture("game_villa_has_grown");
    // The villa was completed in the save, but its new place isn't, so no completion may be shown.
    EXPECT_FALSE(Newcomer::isSeen("ChooseTasks/Completed")) << "he has just come";
    const auto open = game.player().GetAvailableTaskStatuses(1, "Villa");
    // Asserted because front() needs an entry. The one open task has to belong to the new place.
    ASSERT_EQ(open.size(), 1u);
    EXPECT_EQ(open.front()->group, place);
}
