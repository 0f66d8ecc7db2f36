#include <gtest/gtest.h>

#include "game/running_game.h"
#include "platform/launch_link.h"

// He left before he had won a level: the farm leads on to it, and closes what is open there.
TEST(StartWindows, AreReadWhenTheFarmLeadsOnToTheFirstLevel) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
    }
    RunningGame game(folder);
    game.session.get<platform::LaunchLink>().address = "tillwick://gift?data=garbled";
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    game.hand.wait(1);
    Hand::savePicture("start_message_over_first_level");
    ASSERT_TRUE(Hand::sees("Message/Ok"));
    game.hand.tap("Message/Ok");
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("Message/Ok"));
}
