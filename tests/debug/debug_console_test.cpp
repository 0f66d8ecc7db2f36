/*
 * Plays the whole game through its screen and operates the debug console as a tester would, by
 * tapping named nodes. TestedGame adds the console to a RunningGame; open and close lead to its
 * pages, and the effects are read from the game's services, its texts or the picture. Where
 * something must outlast a restart, two games run one after the other on the same temporary
 * folder. The waits let animations and windows settle before the next tap. The last test looks
 * into the built program instead and checks that the console isn't in it.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "ads/framework/ad_composition_root.h"
#include "debug/debug_console.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/text_input.h"
#include "features/api/app_info.h"
#include "game/running_game.h"
#include "host/api/app_config.h"
#include "player/api/player2.h"
#include "teams/chat/chat_main_view.h"
#include "ui/api/popup_id.h"
#include "vistas/api/content_availability.h"

using namespace Kestrova::Tillwick;
using Presentation::DebugConsole::AddDebugConsole;

namespace {

// The console is added once the RunningGame part is complete and before the test takes its first
// step.
struct TestedGame : RunningGame {
    explicit TestedGame(const TemporaryFolder& folder) : RunningGame(folder) { AddDebugConsole(); }
    void open(const char* page) {
        // The same button may also close the console, so it is tapped just when the tabs aren't
        // visible. That lets a test go from page to page without closing.
        if (!Hand::sees("Console/Tabs")) hand.tap("ConsoleToggle");
        hand.wait(0.2);
        hand.tap((std::string(page) + "Tab").c_str());
        hand.wait(0.4);
        Hand::savePicture(std::string("console_") + page);
    }
    void close() {
        hand.tap("CloseConsole");
        hand.wait(0.3);
    }
};

// Loads the testers' scene by hand, chooses "Weak" and plays from there; the services then have to
// show degraded mode and the "Release" configuration.
TEST(DebugConsole, BeginsWithTheChoiceOfServers) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    engine::Scene::current().load("testers");
    game.hand.wait(0.5);
    Hand::savePicture("testers");
    game.hand.tap("Weak");
    game.hand.tap("Play");
    ASSERT_TRUE(game.waitForLevel(1));
    EXPECT_TRUE(AM::Get<IAppInfo>().IsDegradedMode());
    EXPECT_EQ(AM::Get<Kestrova::App::SerializableAppConfig>().ConfigName(), "Release");
}

TEST(DebugConsole, MovesThroughTheLevels) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // Waits until the level is in progress as well as having the expected number, since the number
    // alone could be right before it can be played. The console is closed first to leave the game
    // visible.
    const auto next = [&](const char* button, int level) {
        game.open("Level");
        game.hand.tap(button);
        game.close();
        return game.session.runUntil(
            [&] { return game.level()->IsLevelInProgress() && GetConfigId(*game.level()->Game()) == level; });
    };
    EXPECT_TRUE(next("NextLevel", 2));
    EXPECT_TRUE(next("NextLevel", 3));
    EXPECT_TRUE(next("PrevLevel", 2));
    game.hand.wait(2);
    game.open("Wheel");
    game.hand.tap("WheelLetters/Add");
    game.hand.wait(0.5);
    game.open("Level");
    game.hand.tap("WinLevel");
    game.close();
    game.hand.wait(5);
    EXPECT_EQ(game.player().LastLevelWon(), 2);
    // Also one that was lost.
    ASSERT_TRUE(game.enterLevel(3));
    game.open("Level");
    // Lost and won with the console still open, so the win has to take hold on a level that has
    // already ended.
    game.hand.tap("LoseLevel");
    game.hand.tap("WinLevel");
    game.close();
    game.hand.wait(5);
    EXPECT_EQ(game.player().LastLevelWon(), 3);
}

TEST(DebugConsole, CountsTheLettersOfTheWeek) {
    const TemporaryFolder folder;
    {
        // Played without the console, in a block of its own, so that this game has ended before
        // the next one opens the same folder.
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
    }
    TestedGame game(folder);  // a new week begins with the game
    ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
    game.open("Items");
    const auto counter = [] {
        return Hand::find("WeeklyLetters/Switcher/Counter").get<engine::Text>()->text();
    };
    const std::string none = counter();
    EXPECT_TRUE(none.starts_with("0/")) << none;
    game.hand.tap("WeeklyBonusLetter/Add");
    game.hand.wait(1.5);
    Hand::savePicture("console_letters");
    // Just the first digit may change: "0/5" would have to become "1/5".
    EXPECT_EQ(counter(), "1" + none.substr(1));
}

TEST(DebugConsole, GivesItemsAndOpensWindowsOnTheFarm) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    ASSERT_TRUE(game.visitFarm(12));
    game.open("Game");
    game.open("Items");
    // The later sums build on this value: 1000 for the tap on Add, then 20 more, the amount that
    // Stamp1 shows.
    const auto coins = game.player().Coins();
    game.hand.tap("Items/Coins/Add");
    game.hand.wait(0.3);
    EXPECT_EQ(game.player().Coins(), coins + 1000);
    // These pages are merely opened; open saves a picture of each.
    game.open("Actions");
    game.open("Teams");
    game.open("Ads");
    game.open("Farm");
    game.open("Stamps");
    for (int stamps = 0; stamps < 3; ++stamps) game.hand.tap("NextStamp");
    game.hand.wait(1);
    Hand::savePicture("console_stamps_given");
    game.hand.tap("Stamp1/Video");
    game.hand.wait(1);
    EXPECT_EQ(Hand::find("Stamp1/Coins").get<engine::Text>()->text(), "20");
    game.hand.tap("Bonus");
    game.hand.wait(0.4);
    Hand::savePicture("console_stamps_bonus");
    game.hand.tap("FoldCard");
    game.hand.wait(1.2);
    EXPECT_FALSE(Hand::sees("CardPanel/Card"));
    game.open("Popups");
    game.hand.tap("Popups/Rewards/WelcomeBack");
    game.close();
    game.hand.wait(1);
    Hand::savePicture("console_welcome_back");
    EXPECT_EQ(game.player().Coins(), coins + 1020);
    game.closeWindows();
    game.open("Popups");
    game.hand.tap("Rewards/MoveItem");
    game.hand.tap("Rewards/BurstItem");
    // The moment matters: after 1.45 seconds the items are still on their way, and after 1.5 more
    // they have to be gone. Other durations of the animation need other waits here.
    game.hand.wait(1.45);
    Hand::savePicture("console_moving_items");
    EXPECT_TRUE(Hand::sees("Popups/ItemToMove_0"));
    game.hand.wait(1.5);
    EXPECT_FALSE(Hand::sees("Popups/MovingItem"));
    game.hand.tap("Popups/Rewards/Offer4");
    game.close();
    game.hand.wait(1);
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    EXPECT_TRUE(popups.HasActivePopup(Marrowtap::PopupID::welcome_back_gift));
}

// Each has a picture that it moves, tints or hides.
TEST(DebugConsole, PlaysTheEffectsThatScreensAreMadeOf) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    ASSERT_TRUE(game.visitFarm(3));
    game.open("Effects");
    const auto before = engine::Screen::current().picture().pixels;
    // Taps every child of the page, so an effect added there is played without a change to this
    // test.
    for (engine::Node* effect : Hand::find("Pages/Effects").children())
        game.hand.tap(RunningGame::placeOf(*effect));
    Hand::savePicture("console_effects_played");
    // Compared inside EXPECT_FALSE, so a failure doesn't print the pixels of both pictures.
    EXPECT_FALSE(engine::Screen::current().picture().pixels == before);
    for (const char* gone : {"DestroyEffect/Star", "DeactivateEffect/Star", "InvokeEventEffect/Star"})
        EXPECT_FALSE(Hand::sees(gone)) << gone;
    // "ffect" finds the word with a large and with a small first letter.
    for (const std::string& warning : GameLog(folder.path()).warnings())
        EXPECT_EQ(warning.find("ffect"), std::string::npos) << warning;
}

TEST(DebugConsole, OpensTheLanguagesWithTheirSignIn) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    game.open("Actions");
    game.hand.tap("ServicesTab");
    game.hand.wait(0.3);
    Hand::savePicture("console_services");
    // Tapped by its place on the screen, so a new order or layout of the list breaks this step.
    game.hand.tap({-250, 320});  // the third one
    game.close();
    game.hand.wait(0.7);
    Hand::savePicture("language_with_sign_in");
    ASSERT_TRUE(Hand::sees("LanguageSelection/Connect/SignIn"));
    game.hand.tap("LanguageSelection/Connect/SignIn");
    EXPECT_TRUE(game.session.runUntil([] { return !Hand::sees("LanguageSelection/Connect/SignIn"); }))
        << "he is signed in";
}

TEST(DebugConsole, SwitchesAdsOffAndJumpsThroughTheChat) {
    const TemporaryFolder folder;
    TestedGame game(folder);
    // A fixed moment before the farm is visited. The jumps below add 20 times 3 hours, which leads
    // 60 hours on, to the evening of 18 December.
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 16, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.open("Ads");
    // The switch is found by its label's text, so a changed wording would leave it untapped and
    // make the expectation on CanPresent fail.
    for (auto* label : Hand::find("Console").getAllInChildren<engine::TextGraphic>()) {
        if (label->text() == "Interstitial may be shown") game.hand.tap(RunningGame::placeOf(label->node()));
    }
    game.close();
    std::string reason;
    const auto* interstitials = AM::Get<Kestrova::Ads::AdCompositionRoot>().Switches().Find("Interstitial");
    ASSERT_TRUE(interstitials);
    EXPECT_FALSE(interstitials->CanPresent("Level", {}, reason));

    AM::Get<Kestrova::Player2>().Vars().SetValue("tournaments_avatar_selection_shown", "1");
    game.tapFeature("Teams");
    for (const char* button : {"JoinPage/TeamRow/Join", "TeamInfo/Join"}) {
        game.hand.wait(2);
        game.hand.tap(button);
    }
    game.hand.wait(2);
    // Enough for several screens.
    for (int hour = 0; hour < 20; ++hour) {
        // The time jumps, then nine seconds run normally, so the game can deal with what came due.
        game.pass(engine::TimeSpan::fromHours(3));
        game.hand.wait(9);
    }
    const auto* chat = engine::Scene::current().find<Presentation::TeamsChatScrollView>();
    ASSERT_TRUE(chat);
    // The button is on the console's Teams page, so that page must be open before the call, and it
    // is opened again at the end for the next one. In between the console is closed to let the
    // chat move and to get it into the picture.
    const auto topAfter = [&](const char* button) {
        game.hand.tap(button);
        game.close();
        game.hand.wait(1.2);
        Hand::savePicture(std::string("console_chat_") + button);
        game.open("Teams");
        return chat->TopRow().messageId;
    };
    game.open("Teams");
    EXPECT_EQ(topAfter("ChatTop"), 0);
    game.hand.tap("Team/MessagePlace");
    game.hand.type("9");
    // Message 9 is to be shown with others above it, so the top row must hold an earlier one, from
    // 1 to 8. This and the two checks below need a chat that is longer than the screen.
    const int aboveIt = topAfter("ShowMessage");
    EXPECT_GT(aboveIt, 0);
    EXPECT_LT(aboveIt, 9);
    EXPECT_GT(topAfter("LastMessage"), 9);
    EXPECT_GT(topAfter("RemoveMessage"), 9);
}

// From a task of the second location on, after a restart.
TEST(DebugConsole, BeginsAtAnyTask) {
    const TemporaryFolder folder;
    {
        TestedGame game(folder);
        ASSERT_TRUE(game.visitFarm(3));
        game.open("Farm");
        game.hand.tap("GoToTask/Locations");
        game.hand.wait(0.4);
        Hand::savePicture("console_goto");
        game.hand.tap({250, 442});  // the second one of its list
        game.hand.wait(0.4);
        game.hand.tap("GoToTask/Go");
        game.hand.wait(0.2);
        // The choice ends the running game; its result is seen by the next one, which starts on
        // the same folder.
        EXPECT_TRUE(engine::MainLoop::current().isQuitting());
    }
    RunningGame game(folder);
    // The chosen task may begin with a story instead of the farm, so either counts as having
    // arrived.
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() || game.isStoryTold(); }));
    // The first game was taken to the farm with visitFarm(3), so a number above 10 shows that the
    // levels before the task were counted as won.
    EXPECT_GT(game.player().LastLevelWon(), 10);
}

TEST(DebugConsole, RunsWordsThatOnlyTestersKnow) {
    const TemporaryFolder folder;
    const auto run = [](TestedGame& game, const char* line) {
        game.open("Game");
        // The line is put into the field directly instead of being typed; it takes effect with the
        // tap on Run.
        Hand::find("Command").get<engine::TextInput>()->setSilently(line);
        game.hand.tap("Run");
        game.hand.wait(0.3);
    };
    {
        TestedGame game(folder);
        ASSERT_TRUE(game.visitFarm(3));
        const auto& open = AM::Get<Kestrova::Vistas::IVistasContentAvailability>();
        ASSERT_FALSE(open.IsOutOfContent());
        run(game, "@@setvistas f:0");
        EXPECT_EQ(open.ContentState().FarmId, "TheFarm");
        // This word ends the game, and the next start has to lead to the farm without the first
        // level being played.
        run(game, "@@st");
        EXPECT_TRUE(engine::MainLoop::current().isQuitting());
    }
    TestedGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); })) << "past the first level";
    // Asked for anew, because the service used above belonged to the game that has ended.
    EXPECT_EQ(AM::Get<Kestrova::Vistas::IVistasContentAvailability>().ContentState().FarmId, "TheFarm");
}

// Players get none of this.
TEST(DebugConsole, IsNotInTheOrdinaryGame) {
#ifndef GAME_TEST_AIDS
    // Looked at only in builds without GAME_TEST_AIDS; with it the test is empty and passes.
    std::ifstream file(engine::inBuild("src/main/tillwick"), std::ios::binary);
    const std::string program(std::istreambuf_iterator<char>(file), {});
    // A word that must be there comes first. If the program couldn't be read, the text would be
    // empty and the searches below would succeed without proving anything.
    ASSERT_NE(program.find("WordGame"), std::string::npos);
    for (const char* word : {"DebugConsole", "WinGameCheat", "GoToTaskCheat"})
        EXPECT_EQ(program.find(word), std::string::npos) << word;
#endif
}

}  // namespace
