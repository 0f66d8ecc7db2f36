/*
 * Plays the farm screen with a simulated hand and checks when its buttons pay and which window a
 * hasty tap opens. The first test saves a game at level 8, starts again from the same folder, and
 * follows one bonus from not yet due, through payment, to the moment the counter catches up. The
 * second runs a table of quick taps against a placement that has just been invoked, and compares
 * the window on top with the expected one. Its cases share one running game, so each case that
 * opens a window closes it again before the next begins.
 */
#include <gtest/gtest.h>

#include "engine/base/type_name.h"
#include "engine/draw/text.h"
#include "game/come_home.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

using namespace Kestrova::Tillwick;
using engine::TimeSpan;
using Marrowtap::PopupID;

// What every feature does: its button waits with the player, and pays by a touch.
TEST(FeatureButtons, TheHourlyBonusIsTakenOnTheFarm) {
    const TemporaryFolder folder;
    {
        // This run only writes the save. Its scope ends before the second game opens the same
        // folder, so the level set here reaches that game through the saved files.
        RunningGame first(folder);
        ASSERT_TRUE(first.waitForLevel(1));
        first.player().SetLastLevelWon(8);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    game.hand.wait(2);
    ASSERT_TRUE(Hand::sees("HourlyBonus/Button"));
    const std::int64_t before = game.player().Coins();
    game.hand.tap("HourlyBonus/Button");
    EXPECT_EQ(game.player().Coins(), before) << "it isn't due yet";
    Hand::savePicture("hourly_bonus_waits");

    game.pass(TimeSpan::fromMinutes(61));
    Hand::savePicture("hourly_bonus_ready");
    ASSERT_TRUE(Hand::sees("HourlyBonus/Collect"));
    const auto shown = [] { return Hand::find("FarmHud/Coins/Amount").get<engine::Text>()->text(); };
    const std::string shownBefore = shown();
    game.hand.tap("HourlyBonus/Button");
    game.hand.tap("HourlyBonus/Button");
    // Both taps fall on a bonus that is due, but only one may pay: with 200 coins before, 210 is
    // right and 220 would fail.
    EXPECT_EQ(game.player().Coins(), before + 10) << "once";
    game.hand.wait(0.5);
    Hand::savePicture("hourly_bonus_flies");
    // The player's coins have already grown here while the text still shows the old sum. The text
    // is read anew at each call and has to catch up during the next 2.5 seconds.
    EXPECT_EQ(shown(), shownBefore) << "the counter waits for the coins";
    game.hand.wait(2.5);
    EXPECT_EQ(shown(), std::to_string(before + 10));
    EXPECT_FALSE(Hand::sees("HourlyBonus/Collect"));
}

TEST(FeatureButtons, ATapThatComesTooEarlyOpensItsWindowAsSoonAsItCan) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("user_profile")));
    game.closeWindows();
    auto& placements = AM::Get<PlacementCollection>();
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    const auto news = std::make_shared<Marrowtap::PopupAction>(PopupID::rate_us, nullptr, nullptr);
    const auto invitation = std::make_shared<Marrowtap::PopupAction>(PopupID::invite_friends,
                                                                     &placements["BackToLobby"], nullptr);
    const struct {
        std::vector<const char*> taps;
        ActionPtr meanwhile;
        PopupID opens;
    } cases[] = {
        {{"FarmHud/Settings"}, nullptr, PopupID::settings},
        {{"FarmHud/Settings", "FarmHud/Settings"}, nullptr, PopupID::settings},
        {{"FarmHud/Settings", "ProfileButton/Button"}, nullptr, PopupID::user_profile_popup},
        {{"ProfileButton/Button", "ProfileButton/Button"}, nullptr, PopupID::user_profile_popup},
        {{"FarmHud/Settings"}, news, PopupID::rate_us},
        {{"FarmHud/Settings"}, invitation, PopupID::settings},
        {{"FarmHud/Settings", "FarmHud/Play"}, nullptr, PopupID::none},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.taps.back()) + ", " + engine::enumName(each.opens));
        // Invoked before the taps, so that they come while its work may still be going on. A null
        // action stands for no news.
        placements.Invoke(std::make_shared<LookingForNews>(each.meanwhile));
        for (const char* button : each.taps) {
            game.hand.tap(button);
            game.hand.wait(0.1);
        }
        game.hand.wait(2);
        EXPECT_EQ(RunningGame::windowOnTop(), each.opens);
        // No window means nothing to close, so the remaining checks are skipped. This case stands
        // last, and no other depends on where the tap on Play has led.
        if (each.opens == PopupID::none) continue;
        EXPECT_EQ(popups.ActivePopupsCount(), 1);
        game.closeWindow();
        game.hand.wait(2);
        EXPECT_TRUE(game.isOnFarm()) << "it opens once";
    }
}
