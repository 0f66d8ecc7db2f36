/*
 * Plays two rewards that hang on the calendar, with the session clock set by hand: a row of timed
 * gifts that ripen while the game is open, and a greeting for a player who returns after two
 * weeks. Each test runs several games in one folder, and each game goes on with what the one
 * before has saved. The date is set right after a game is made, before its session runs.
 */
#include <gtest/gtest.h>

#include "ads/house/house_ads.h"
#include "game/rewards/support.h"
#include "player/api/save_manager.h"
#include "rewards/festival/playtime_festival_popup.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using PlaytimeFestival::PlaytimeFestivalCube;
using PlaytimeFestival::PlaytimeFestivalFeature;

// Null without a campaign and also when the campaign has no active gift, so the tests can wait for
// its start and confirm its end. It is looked up anew at each call because collecting moves on to
// the next gift.
PlaytimeFestivalCube* Gift() {
    auto* campaign = AM::Get<PlaytimeFestivalFeature>().TryGetCampaign();
    return campaign ? campaign->ActiveCube() : nullptr;
}

// Half a minute is added before the cast, which rounds to the nearest minute: 9.9 left gives 10,
// and 4.6 gives 5. So the seconds spent waiting don't disturb the checks. There must be a gift
// when this is called.
int MinutesLeft() {
    return static_cast<int>(Gift()->CountdownTimer().totalMinutes() + 0.5);
}

TEST(PlaytimeFestival, GiftsOpenWhileTheGameIsPlayed) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 15, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("playtime_festival")));
        ASSERT_TRUE(game.session.runUntil([] { return Gift() != nullptr; }));
        game.hand.wait(1);
        game.tapFeature("PlaytimeFestival");
        game.hand.wait(1);
        Hand::savePicture("festival_begins");
        game.hand.tap("Festival/Explain");
        game.hand.wait(0.3);
        Hand::savePicture("festival_info");
        game.hand.tap("Festival/Understood");
        // Moves the clock and touches the screen, so the five minutes count as played and the
        // first gift is ready.
        game.pass(TimeSpan::fromMinutes(5));
        Hand::savePicture("festival_ready");
        const std::int64_t coins = game.player().Coins();
        game.hand.tap("Festival/Collect");
        // The second tap comes at once and must pay nothing more: 15 coins, not 30.
        game.hand.tap("Festival/Collect");
        game.hand.wait(2.5);
        EXPECT_EQ(game.player().Coins(), coins + 15) << "once";
        EXPECT_EQ(Gift()->OrdinalId, 1);
        EXPECT_EQ(MinutesLeft(), 10);

        // A video makes the clock run faster; the gifts that follow ask for coins when no good video is there.
        Hand::savePicture("festival_second");
        game.hand.tap("Festival/CutByVideo");
        // One second longer than the reward needs, so the ad isn't closed too early.
        game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
        game.hand.tap("HouseAds/CloseAd");
        game.hand.wait(1);
        // The video took five of the ten minutes away.
        EXPECT_EQ(MinutesLeft(), 5);
        game.pass(TimeSpan::fromMinutes(5));
        game.hand.tap("Festival/Collect");
        game.hand.wait(2);
        const std::int64_t before = game.player().Coins();
        Hand::savePicture("festival_third");
        game.hand.tap("Festival/CutByCoins");
        // Again a double tap: only 10 coins may go, though the button was pressed twice.
        game.hand.tap("Festival/CutByCoins");
        game.hand.wait(0.5);
        EXPECT_EQ(game.player().Coins(), before - 10) << "it rests for a while";
        EXPECT_EQ(MinutesLeft(), 5);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    {
        // While the game is closed the clock stands still.
        RunningGame game(folder);
        // About 36 hours after the first game, yet the five minutes left there must still be left.
        game.session.clock().setUtcNow(DateTime(2026, 12, 16, 20));
        ASSERT_TRUE(game.visitFarm(levelsUntil("playtime_festival")));
        ASSERT_TRUE(game.session.runUntil([] { return Gift() != nullptr; }));
        EXPECT_EQ(Gift()->OrdinalId, 2);
        EXPECT_EQ(MinutesLeft(), 5);
        // Ripens the third gift, but leaves it uncollected in the save for the last game to hand
        // over.
        game.pass(TimeSpan::fromMinutes(5));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // A gift that was ready isn't lost with the festival.
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 27, 8));
    ASSERT_TRUE(WaitPastGreetings(game, "AutoCollect"));
    game.hand.wait(1.5);
    Hand::savePicture("festival_over");
    game.hand.tap("AutoCollect/Collect");
    game.hand.wait(2);
    EXPECT_FALSE(Hand::sees("AutoCollect/Collect"));
    EXPECT_EQ(Gift(), nullptr);
}

// Who was away for long finds a gift in his first level, and one on each of the next days.
TEST(DormantCalendar, GreetsInALevel) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        // The next visit is on 25 November, 16 days later.
        game.session.clock().setUtcNow(DateTime(2026, 11, 9, 8));
        ASSERT_TRUE(game.visitFarm(13));
        // It would wait for their lessons.
        for (const char* booster : {"Hammer", "Fireworks", "InGamePecker", "Bomb"})
            game.player().SetTutorialWatched(booster, true);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // Day 0 is 25 November and day 1 the 26th, each in a game of its own.
    for (const int day : {0, 1}) {
        SCOPED_TRACE(day);
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 11, 25 + day, 8));
        ASSERT_TRUE(game.visitFarm(13));
        ASSERT_TRUE(game.enterLevel(14));
        // Counted before the calendar appears, so that the differences below hold its gift alone:
        // 50 coins on the first day, two hammers on the second.
        const std::int64_t coins = game.player().Coins();
        const std::int64_t hammers = game.player().UserInventory().GetSkuAmount(SkuId::Hammer);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("DormantCalendar"); }));
        game.hand.wait(1.6);
        Hand::savePicture("dormant_" + std::to_string(day));
        game.hand.wait(2.5);
        Hand::savePicture("dormant_reward_" + std::to_string(day));
        game.hand.tap("DormantCalendar/Tap");
        game.hand.wait(2.5);
        EXPECT_EQ(game.player().Coins() - coins, day == 0 ? 50 : 0);
        EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer) - hammers, day == 0 ? 0 : 2);
        Hand::savePicture("dormant_after_" + std::to_string(day));
        game.hand.tap("DormantCalendar/CloseButton");
        game.hand.wait(0.6);
        EXPECT_FALSE(Hand::sees("DormantCalendar"));
        // Without this the second day might not know that the first gift is taken.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
