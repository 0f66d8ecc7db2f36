/*
 * Starts the whole game in hard conditions and checks that the player gets to play, or is told why
 * he can't. A TemporaryFolder stands for his disk: a test may prepare it, then builds a
 * RunningGame on it and lets that run frame by frame until something shows. A second game on the
 * same folder finds what the first has kept, so the first has to be gone before the second is
 * built, which inner blocks and loop bodies see to.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "app/game_root.h"
#include "engine/draw/text.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "ui/api/loading_screen.h"

namespace {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::ILoadingScreen;

struct Obstacle {
    const char* name;
    std::vector<const char*> folders, files, full;  // in the place of files and folders, and on a full disk
};

class UnusableFiles : public testing::TestWithParam<Obstacle> {};

TEST_P(UnusableFiles, DontKeepThePlayerFromPlaying) {
    const TemporaryFolder folder;
    // Paths count from the game's data folder. The folders above are made first, so that an
    // obstacle such as Services/device-id can stand there before the game has ever run.
    const auto place = [&](const char* name) {
        const std::string path = folder / ("data/" + std::string(name));
        engine::files::makeFolder(engine::files::folderOf(path));
        return path;
    };
    for (const char* name : GetParam().folders) engine::files::makeFolder(place(name));
    for (const char* name : GetParam().files) engine::files::writeAll(place(name), "?");
    // On Linux /dev/full opens like a file, but each write to it fails for want of space, so
    // opening alone tells the game nothing.
    for (const char* name : GetParam().full) ASSERT_EQ(symlink("/dev/full", place(name).c_str()), 0);
    std::string userId;
    // The first start only notes the user id, and its comparison is true by itself. The second has
    // to come to the same id with the same obstacles in its way.
    for (int start = 0; start < 2; ++start) {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1)) << "start " << start;
        if (start == 0) userId = game.player().Core().UserId();
        EXPECT_EQ(game.player().Core().UserId(), userId);
        game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
        game.hand.wait(1);
        EXPECT_FALSE(game.level()->Game()->Words().GetRevealedWords().empty());
        engine::MainLoop::current().setFocused(false);
    }
}

// The name becomes part of the test's name, so it has to be unique and made of letters, digits and
// underscores only.
INSTANTIATE_TEST_SUITE_P(
    Start, UnusableFiles,
    testing::Values(Obstacle{"FullDisk", {}, {}, {"Services/crash.log"}},
                    Obstacle{"Folders", {"Services/crash.log", "Services/device-id", "prefs.bin"}, {}, {}},
                    Obstacle{"Files", {}, {"Services", "Logs", "Banks"}, {}}),
    [](const auto& info) { return info.param.name; });

// From the program's first picture on, until all of the farm stands.
TEST(GameStart, ShowsTheFarmsPictureUntilTheFarmStands) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        game.player().SetLastLevelWon(5);
        game.hand.wait(2);
    }
    RunningGame game(folder);
    game.session.step();
    const auto* cover = AM::Scene<ILoadingScreen>();
    ASSERT_TRUE(cover && cover->IsShown()) << "before anything of the game is loaded";
    EXPECT_FALSE(AM::Services());
    EXPECT_FALSE(Hand::find("LoadingScreen/Tip").get<engine::Text>()->text().empty());
    Hand::savePicture("start_1_cover");
    const auto alpha = [] { return Hand::find("LoadingScreen").get<engine::CanvasGroup>()->alpha(); };
    // Stops at the first frame in which the cover begins to fade. The farm has to be loaded by
    // then, as it shows through from here on.
    ASSERT_TRUE(game.session.runUntil([&] { return alpha() < 1; }));
    Hand::savePicture("start_2_farm_appears");
    const auto* farm = Kestrova::Vistas::VistasSwitchController::ActiveFarm();
    ASSERT_TRUE(farm && farm->LoadResult());
    EXPECT_FALSE(farm->LoadResult()->Locations().empty());
    ASSERT_TRUE(game.session.runUntil([&] { return !cover->IsShown(); }));
    Hand::savePicture("start_3_farm");

    // To a level and back, each behind a short fade.
    const auto goes = [&](const char* button) {
        const auto curtain = [] { return Hand::find("Game/Curtain").get<engine::CanvasGroup>()->alpha(); };
        bool wasClosed = false;
        game.hand.tap(button);
        EXPECT_TRUE(game.session.runUntil([&] {
            // The curtain is at 0 before the tap as well, so waiting for 0 alone would end at
            // once. It has to have been at 1 first: 0, 1, 0 is a full fade.
            wasClosed |= curtain() == 1;
            return wasClosed && curtain() == 0;
        })) << button;
    };
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    goes("FarmHud/Play");
    EXPECT_FALSE(game.isOnFarm());
    ASSERT_TRUE(game.waitForLevel(6));
    Hand::savePicture("start_4_level");
    goes("LevelView/TopPanel/Back");
    game.passDailyBonus();  // he was in the level before its turn came
    EXPECT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    Hand::savePicture("start_5_farm_again");
}

// Whoever closes the window during the start ends a game that is still being put together.
TEST(GameStart, CanBeBrokenOffAtAnyMoment) {
    for (const int frames : {5, 30, 60, 110}) {
        const TemporaryFolder folder;
        RunningGame game(folder);
        platform::Services::current().world.setFault(platform::WorldFault::Slow);
        // Nothing is expected after the steps: the test passes if the game can be taken apart
        // after that many frames.
        for (int frame = 0; frame < frames; ++frame) game.session.step();
    }
}

// What the last version has kept doesn't count any more, and what ships has no dates.
TEST(GameStart, HasItsEventsAlsoAfterAnUpdateWithASlowServer) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("seasonalQuests")));
    }
    std::string scene = engine::files::readAll(engine::inSource("content/scenes/start.json"));
    // Each search begins at the front again. That ends because the new text doesn't contain the
    // old one; both are 7 characters long with their quotes.
    for (std::size_t at; (at = scene.find("\"1.0.0\"")) != std::string::npos;)
        scene.replace(at, 7, "\"1.2.0\"");
    engine::files::makeFolder(folder / "shipped/scenes");
    engine::files::writeAll(folder / "shipped/scenes/start.json", scene);
    RunningGame game(folder);
    platform::Services::current().world.setFault(platform::WorldFault::Slow);
    game.arriveOnFarm();
    game.hand.wait(3);
    EXPECT_TRUE(Hand::sees(game.unfoldFeature("SeasonalQuest")));
}

TEST(GameStart, TellsThePlayerWhyItCannotStart) {
    const TemporaryFolder folder;
    engine::files::makeFolder(folder / "shipped");
    engine::files::writeAll(folder / "shipped/Configuration.zip", "no archive");
    RunningGame game(folder);
    std::string told;
    // Catches the message as text. It has to be in place before runUntil drives the start to its
    // failure.
    game.session.get<FailureMessage>().show = [&](const std::string& text) { told = text; };
    EXPECT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
    EXPECT_EQ(told, "The game can't start. The settings can't be read.");
}

}  // namespace
