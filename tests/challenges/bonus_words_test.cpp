/*
 * Plays extra words in a running game until five have been counted, then taps the jar and checks
 * the payout. Words raise the feature's count, and the jar turns five of them into ten coins and
 * moves the progress bar on.
 */
#include <gtest/gtest.h>

#include "challenges/bonus_words/bonus_words_feature.h"
#include "game/running_game.h"

using Kestrova::SkuId;
using Kestrova::BonusWord::BonusWordsFeature;
using Kestrova::Tillwick::AM;

TEST(BonusWords, CountInLevelsAndPay) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    auto& feature = AM::Get<BonusWordsFeature>();
    for (int level = 1; level < 60 && feature.CollectedBonusWordCount() < 5; ++level) {
        // In the first round the last level won becomes 21, so level 22 is the one to wait for,
        // which is 21 + level.
        game.player().SetLastLevelWon(20 + level);
        game.level()->PlayLevel().forget();
        ASSERT_TRUE(game.waitForLevel(21 + level));
        for (const auto& extra : game.level()->Game()->Level().ExtraWords().All()) {
            const int before = feature.CollectedBonusWordCount();
            game.level()->PlayWord(extra->WordStr());
            game.hand.wait(0.7);
            if (before == 0 && feature.CollectedBonusWordCount() == 1) Hand::savePicture("bonus_first");
            const int counted = feature.CollectedBonusWordCount();
            game.level()->PlayWord(extra->WordStr());
            EXPECT_EQ(feature.CollectedBonusWordCount(), counted) << "each word once";
            if (counted >= 5) break;
        }
    }
    ASSERT_GE(feature.CollectedBonusWordCount(), 5);
    const int count = feature.CollectedBonusWordCount();
    const std::int64_t coins = game.player().Coins();
    game.hand.wait(1);
    game.hand.tap("Jar");
    game.hand.wait(0.7);
    Hand::savePicture("bonus_full");
    game.hand.wait(1.5);
    EXPECT_EQ(game.player().Coins(), coins + 10);
    // Five are taken off instead of the count going back to zero, so a surplus would stay for the
    // next reward.
    EXPECT_EQ(feature.CollectedBonusWordCount(), count - 5);
    EXPECT_EQ(feature.ActiveCampaign()->CurrentProgressBarIndex(), 1);
}
