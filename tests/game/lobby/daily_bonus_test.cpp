/*
 * Follows the daily bonus over several days in the running game: opening it, doubling a gift for a
 * video, missing days and reaching a chest. Days pass by moving the session's clock, and the gifts
 * are checked by the player's coins and hammers. The steps of a test build on each other, as each
 * day's gift depends on those taken or missed before it.
 */
#include <gtest/gtest.h>

#include "ads/house/house_ads.h"
#include "game/running_game.h"
#include "platform/notifications.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

TEST(DailyBonus, OpensByItselfOnceADayAndPaysOnce) {
    const TemporaryFolder folder;
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        EXPECT_TRUE(Hand::sees("DailyBonusButton"));
        coins = game.player().Coins();
        game.hand.tap("FeatureButtons/DailyBonusButton/Button");
        game.hand.wait(0.5);
        Hand::savePicture("daily_bonus");
        game.hand.wait(2);
        Hand::savePicture("daily_bonus_gift");
        // Checked before the tap on Reward: the 20 coins are already in the purse, and the tap
        // just shows them being collected.
        EXPECT_EQ(game.player().Coins(), coins + 20) << "booked when it opened";
        game.hand.tap("Reward");
        game.hand.wait(1.2);
        Hand::savePicture("daily_bonus_taken");
        game.hand.wait(3);
        EXPECT_TRUE(game.isOnFarm());
        Hand::savePicture("daily_bonus_farm");
        coins = game.player().Coins();
        // The clock is moved on before the first run ends, so that the restarted game finds itself
        // on the next day.
        game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromDays(1));
    }
    // The next day it greets the player, and a restart doesn't pay again.
    RunningGame game(folder);
    // Find may still give null right after the start, so the manager is tested before it is asked.
    ASSERT_TRUE(game.session.runUntil([] {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return popups && popups->HasActivePopup(Marrowtap::PopupID::daily_bonus);
    }));
    game.hand.wait(3);
    Hand::savePicture("daily_bonus_second_day");
    // The second day's gift is a hammer, so coins that had changed would mean that the first day
    // was paid again.
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), 1);
    EXPECT_EQ(game.player().Coins(), coins);
}

// For a video the day's gift counts twice, and a missed day is forgiven. Those who watch none lose nothing.
TEST(DailyBonus, AVideoDoublesTheGiftAndForgivesAMissedDay) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(12));
    // Waits two seconds longer than the video needs to earn its reward, then closes it and gives
    // the game time to go on.
    const auto watch = [&game](const char* button) {
        game.hand.tap(button);
        game.hand.wait(Presentation::HouseAds::RewardSeconds + 2);
        game.hand.tap("HouseAds/CloseAd");
        game.hand.wait(2);
    };
    // Taps the button just when the panel isn't there, since on a new day it may have opened by
    // itself.
    const auto open = [&game] {
        if (!Hand::sees("DailyBonus/Panel")) game.tapFeature("DailyBonusButton");
        game.hand.wait(3);
    };
    const auto amount = [&game](SkuId sku) { return game.player().UserInventory().GetSkuAmount(sku); };
    auto& feature = AM::Get<DailyBonusFeature>();
    feature.StartNewCampaign();
    platform::DesktopNotifications::current()->setAllowed(false);

    std::int64_t coins = game.player().Coins();
    open();
    Hand::savePicture("daily_bonus_double");
    watch("Double/Watch");
    // Twice the 20 coins of the first day.
    EXPECT_EQ(game.player().Coins(), coins + 40);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("InAppMessage/CloseButton"); }));
    game.hand.wait(1);
    Hand::savePicture("daily_bonus_reminder");
    game.hand.tap("InAppMessage/CloseButton");
    game.hand.wait(1);

    // At midnight the next gift comes by itself, and waits for his answer.
    const std::int64_t hammers = amount(SkuId::Hammer);
    game.pass(engine::TimeSpan::fromDays(1));
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("DailyBonus/Panel"); }));
    // A whole minute without a touch: the panel must still be there for the tap on Decline, which
    // gives the single hammer.
    game.hand.wait(60);
    game.hand.tap("Double/Decline");
    game.hand.wait(3);
    EXPECT_EQ(amount(SkuId::Hammer), hammers + 1);
    EXPECT_FALSE(Hand::sees("DailyBonus/Panel"));

    // What the next days bring can be seen.
    open();
    game.hand.tap("Day6/Gift");
    game.hand.wait(0.5);
    Hand::savePicture("daily_bonus_day_tooltip");
    game.hand.wait(2);
    game.hand.tap("Chests/MonthChest");
    game.hand.wait(0.5);
    Hand::savePicture("daily_bonus_month_tooltip");
    game.hand.wait(2);
    game.hand.tap("DailyBonus/CloseButton");
    game.hand.wait(1);

    // Two days on, so one day in between was left out. The video makes up for it.
    game.pass(engine::TimeSpan::fromDays(2));
    open();
    Hand::savePicture("daily_bonus_missed");
    watch("MissedDay/Watch");
    game.hand.wait(2);
    Hand::savePicture("daily_bonus_forgiven");
    game.hand.tap("Double/Decline");
    game.hand.wait(4);
    // Two gifts taken, the forgiven day and today's gift make 4.
    EXPECT_EQ(feature.TryGetCampaign()->DayIndex(), 4);

    game.pass(engine::TimeSpan::fromDays(2));
    coins = game.player().Coins();
    open();
    game.hand.tap("MissedDay/Decline");
    game.hand.wait(3);
    game.hand.tap("Double/Decline");
    game.hand.wait(4);
    // This time the missed day isn't forgiven, so today's gift is the first of a new run: the
    // index is 1 and the 20 coins of the first day come again.
    EXPECT_EQ(feature.TryGetCampaign()->DayIndex(), 1) << "begun anew";
    EXPECT_EQ(game.player().Coins(), coins + 20);

    // The fifth day opens a chest of the month. It comes first, for a video doubles the day's gift only.
    game.pass(engine::TimeSpan::fromDays(1));
    open();
    Hand::savePicture("daily_bonus_chest");
    // The fifth gift taken in this test: two before the first gap, one after it, one after the new
    // beginning, and today's. Beginning anew hasn't set back the way to the chest. The offer to
    // double must stay hidden until the chest's reward has been tapped.
    EXPECT_FALSE(Hand::sees("Double/Watch"));
    game.hand.tap("DailyBonus/Reward");
    game.hand.wait(1);
    Hand::savePicture("daily_bonus_after_chest");
    EXPECT_TRUE(Hand::sees("Double/Watch"));
}

}  // namespace
}  // namespace Kestrova::Tillwick
