#include <gtest/gtest.h>

#include "game/running_game.h"

TEST(Game, FirstLook) {
    TemporaryFolder folder;
    RunningGame game(folder);
    for (int level = 1; level <= 12; ++level) {
        ASSERT_TRUE(game.waitForLevel(level)) << level;
        const auto puzzle = game.level()->Game();
        const std::string number = std::to_string(level);
        if (level == 8) {
            const std::string word = puzzle->Words().All()[1]->WordStr();
            game.drawWord(word);
            Hand::savePicture("p1_drawing");
            game.hand.release();
            game.hand.wait(0.15);
            Hand::savePicture("p2_flying");
            game.hand.wait(0.15);
            Hand::savePicture("p3_flying");
            game.hand.wait(1);
            game.drawWord(word);
            game.hand.release();
            game.hand.wait(0.1);
            Hand::savePicture("p4_again");
            game.hand.wait(1);
            std::string wrong;
            for (auto* letter : game.level()->Wheel().LetterUIs()) wrong += letter->Text();
            game.playWord(wrong);
            game.hand.wait(0.1);
            Hand::savePicture("p5_wrong");
            game.hand.wait(1);
        }
        for (const auto& word : puzzle->Words().All()) {
            game.playWord(word->WordStr(), 0.05);
            game.hand.wait(0.6);
            if (puzzle->Words().UnrevealedCount() == 1 && level == 9) {
                game.hand.wait(1.5);
                Hand::savePicture("p6_last_word");
            }
        }
        Hand::savePicture("level_" + number + "_end");
        game.hand.wait(2.5);
        if (level == 12) Hand::savePicture("p7_done");
        std::printf("level %d coins %ld shovels %ld\n", level, (long)game.player().Coins(), (long)game.player().Shovels());
        game.hand.tap("Next");
    }
    std::system(("rm -rf /tmp/glog/*; cp -r " + folder.path() + " /tmp/glog/").c_str());
}
