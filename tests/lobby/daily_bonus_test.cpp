/*
 * Plays the daily bonus through the running game on two days. The second game starts from the same
 * folder, so it finds what the first one stored, including the coins.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"

namespace Kestrova::Tillwick {
namespace {

TEST(DailyBonus, OpensByItselfOnceADayAndPaysOnce) {
    const TemporaryFolder folder;
    std::int64_t coins = 0;
    {
        // Lives in its own block, so that this game is gone before another one opens the same
        // folder.
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        EXPECT_TRUE(Hand::sees("DailyBonusButton"));
        coins = game.player().Coins();
        game.hand.tap("FeatureButtons/DailyBonusButton/Button");
        game.hand.wait(0.5);
        Hand::savePicture("daily_bonus");
        game.hand.wait(2);
        Hand::savePicture("daily_bonus_gift");
        // The coins are there before the reward is tapped, so closing the game in between wouldn't
        // lose them.
        EXPECT_EQ(game.player().Coins(), coins + 20) << "booked when it opened";
        game.hand.tap("Reward");
        game.hand.wait(1.2);
        Hand::savePicture("daily_bonus_taken");
        game.hand.wait(3);
        EXPECT_TRUE(game.isOnFarm());
        Hand::savePicture("daily_bonus_farm");
        // Read again after the payout, as the amount that the restarted game must still have.
        coins = game.player().Coins();
        game.pass(engine::TimeSpan::fromDays(1));
    }
    // The next day it greets the player, and a restart doesn't pay again.
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([] {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return popups && popups->HasActivePopup(Marrowtap::PopupID::daily_bonus);
    }));
    game.hand.wait(3);
    Hand::savePicture("daily_bonus_second_day");
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), 1);
    EXPECT_EQ(game.player().Coins(), coins);
}

}  // namespace
}  // namespace Kestrova::Tillwick
