#include <gtest/gtest.h>

#include "game/running_game.h"

TEST(Game, FirstLook) {
    TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    Hand::savePicture("level_1");
    std::system(("mkdir -p /tmp/glog; rm -rf /tmp/glog/*; cp -r " + folder.path() + " /tmp/glog/").c_str());
    for (const auto& word : game.level()->Game()->Words().All()) {
        game.drawWord(word->WordStr());
        game.hand().wait(0.25);
        Hand::savePicture("level_1_" + word->WordStr());
    }
    std::system(("rm -rf /tmp/glog/*; cp -r " + folder.path() + " /tmp/glog/").c_str());
    for (int i = 0; i < 8; ++i) {
        game.hand().wait(0.5);
        Hand::savePicture("after_" + std::to_string(i));
    }
}
