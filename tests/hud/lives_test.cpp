/*
 * Checks how LivesManagerLogic derives the number of lives from stored preferences and the
 * session's clock, and how it follows the player's inventory. The clock is set to a known moment,
 * and store() must run before the logic object is built for the stored values to count from the
 * start.
 */
#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "hud/lives/lives_manager_logic.h"
#include "player/api/player2.h"
#include "support/temporary_folder.h"

using Assets::Hearthold::Scripts::LivesManagerLogic;
using engine::Preferences;
using Kestrova::SkuId;

namespace {

struct Lives : testing::Test {
    Lives() {
        folder.useForSession();
        session.clock().setUtcNow(engine::DateTime(2026, 5, 10, 12));
        player.Initialize(nullptr);
    }
    double now() { return static_cast<double>(session.clock().utcNow().toUnixSeconds()); }
    void store(int lives, double nextLifeAt) {
        Preferences::current().setInt("lm_first_time", 1);
        Preferences::current().setInt("lm_current_lives", lives);
        Preferences::current().setText("lm_reset_timestamp", std::to_string(nextLifeAt));
    }

    TemporaryFolder folder;
    engine::Session session;
    Kestrova::Player2 player{"device-1", "2.0"};
};

}  // namespace

TEST_F(Lives, AreFullAtTheBeginningAndNeverCutBelowWhatIsStored) {
    const LivesManagerLogic lives(player.Inventory());
    EXPECT_EQ(lives.CurrentLives(), 3);
    EXPECT_TRUE(lives.canPlay());
    Preferences::current().setInt("lm_current_lives", 7);
    // The stored 7 is cut to the 3 slots.
    EXPECT_EQ(LivesManagerLogic(player.Inventory()).CurrentLives(), 3) << "more than there are slots";
}

TEST_F(Lives, ComeBackWithTime) {
    struct Case {
        int stored;
        double nextLifeIn;
        int lives;
        double then;  // until the next one
    };
    // Time is counted from the stored moment, with a life every 1800 seconds. In the second case
    // the first life came 2400 seconds ago and the next 600 seconds ago, so there are 2, and 1200
    // seconds remain. After 4500 seconds all 3 are back and nothing is left to wait for. The last
    // case stores a wait of three hours, which is shortened to 1800 seconds.
    for (const Case& each : {Case{0, -900, 1, 900}, Case{0, -1800 - 600, 2, 1200}, Case{0, -4500, 3, 0},
                             Case{1, 300, 1, 300}, Case{1, 3 * 3600, 1, 1800}}) {
        SCOPED_TRACE(each.nextLifeIn);
        store(each.stored, now() + each.nextLifeIn);
        const LivesManagerLogic lives(player.Inventory());
        EXPECT_EQ(lives.CurrentLives(), each.lives);
        EXPECT_NEAR(lives.getRefillSecondsLeft(), each.then, 1);
    }
}

TEST_F(Lives, FollowWhatThePlayerGets) {
    store(1, now() + 1800);
    LivesManagerLogic lives(player.Inventory());
    // The logic object already exists here, so it has to notice the change in the inventory by
    // itself.
    player.Inventory().Add({SkuId::Lives, 1}, {"Test", "Test"});
    EXPECT_EQ(lives.CurrentLives(), 2);
    player.Inventory().Add({SkuId::RefillLives, 1}, {"Test", "Test"});
    EXPECT_TRUE(lives.IsFull());
    lives.SetUnlimitedLivesForUser(10, true);
    lives.SetUnlimitedLivesForUser(30, true);
    EXPECT_EQ(lives.GetTimeLeftMsg(), "40m 0s") << "new minutes are added to those that are left";
}
