/*
 * Starts the game three times in one folder, on different dates, and checks whether the loading
 * screen shows its seasonal picture.
 */
#include <gtest/gtest.h>

#include "game/rewards/support.h"

namespace Kestrova::Tillwick {
namespace {

// Each start chooses the picture for the next one, as long as its season lasts.
TEST(SplashScreen, FollowsTheSeasons) {
    const TemporaryFolder folder;
    const auto isSeasonShown = [&](engine::DateTime now) {
        RunningGame game(folder);
        game.session.clock().setUtcNow(now);
        bool isShown = false;
        // The picture may be gone before the start is over, so one sight of it is remembered while
        // the session runs on to the farm or into a level.
        const bool isThere = game.session.runUntil([&] {
            if (!isShown && Hand::sees("LoadingScreen/Season")) {
                isShown = true;
                Hand::savePicture("splash");
            }
            return game.isOnFarm() || (game.level() && game.level()->IsLevelInProgress());
        });
        EXPECT_TRUE(isThere);
        game.hand.wait(2);
        return isShown;
    };
    EXPECT_FALSE(isSeasonShown({2026, 12, 9, 8})) << "nothing was chosen yet";
    EXPECT_TRUE(isSeasonShown({2026, 12, 10, 8}));
    EXPECT_FALSE(isSeasonShown({2027, 1, 3, 8})) << "December is over";
}

}  // namespace
}  // namespace Kestrova::Tillwick
