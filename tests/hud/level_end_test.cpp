/*
 * Plays levels 1 to 4 by entering each word that is still unrevealed, and saves pictures of how
 * the first and the fourth end.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"

TEST(LevelEnd, Look) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    for (int level = 1; level < 5; ++level) {
        ASSERT_TRUE(game.waitForLevel(level));
        for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
            game.playWord(word->WordStr(), 0.05);
            game.hand.wait(0.4);
        }
        game.hand.wait(2);
        // Only level 4 gets this series of five pictures, half a second apart.
        for (int i = 0; i < 5 && level == 4; ++i) {
            game.hand.wait(0.5);
            Hand::savePicture("end_" + std::to_string(i));
        }
        game.hand.wait(2);
        if (level == 1) Hand::savePicture("end_first");
        game.goOn();
    }
}
