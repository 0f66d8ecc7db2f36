#include <gtest/gtest.h>

#include "engine/draw/text.h"
#include "game/running_game.h"

using namespace Kestrova::Tillwick;
using engine::TimeSpan;

// What every feature does: its button waits with the player, and pays by a touch.
TEST(FeatureButtons, TheHourlyBonusIsTakenOnTheFarm) {
    const TemporaryFolder folder;
    {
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
    EXPECT_EQ(game.player().Coins(), before + 10) << "once";
    game.hand.wait(0.5);
    Hand::savePicture("hourly_bonus_flies");
    EXPECT_EQ(shown(), shownBefore) << "the counter waits for the coins";
    game.hand.wait(2.5);
    EXPECT_EQ(shown(), std::to_string(before + 10));
    EXPECT_FALSE(Hand::sees("HourlyBonus/Collect"));
}
