/*
 * Checks how bonus words are counted and paid for, from two sides. The first test plays levels in
 * the running game until the bar is full and taps the jar. The second builds the feature alone
 * from a section and a saved state, to reach a campaign whose time is over without playing.
 */
#include <gtest/gtest.h>

#include "challenges/bonus_words/bonus_words_feature.h"
#include "features/support.h"
#include "game/running_game.h"

using Kestrova::SkuId;
using Kestrova::BonusWord::BonusWordsFeature;
using Kestrova::Tillwick::AM;

TEST(BonusWords, CountInLevelsAndPay) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    auto& feature = AM::Get<BonusWordsFeature>();
    // One level may have too few extra words, so further ones are played until five are counted.
    // In the first round level 21 is set as won and 22 is waited for; the bound ends the search
    // after 59 rounds.
    for (int level = 1; level < 60 && feature.CollectedBonusWordCount() < 5; ++level) {
        game.player().SetLastLevelWon(20 + level);
        game.level()->PlayLevel().forget();
        ASSERT_TRUE(game.waitForLevel(21 + level));
        for (const auto& extra : game.level()->Game()->Level().ExtraWords().All()) {
            const int before = feature.CollectedBonusWordCount();
            game.level()->PlayWord(extra->WordStr());
            game.hand.wait(0.7);
            if (before == 0 && feature.CollectedBonusWordCount() == 1) Hand::savePicture("bonus_first");
            const int counted = feature.CollectedBonusWordCount();
            // Played a second time, the same word must leave the count as it is.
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
    // The jar pays 10 coins and takes 5 words off the count, so 5 collected words become 0 and the
    // bar with index 1 is next.
    EXPECT_EQ(game.player().Coins(), coins + 10);
    EXPECT_EQ(feature.CollectedBonusWordCount(), count - 5);
    EXPECT_EQ(feature.ActiveCampaign()->CurrentProgressBarIndex(), 1);
}

TEST(BonusWords, AFullBarWaitsForThePlayerWhenItsTimeIsOver) {
    Kestrova::Testing::FeatureWorld world;
    world.sections.texts["bonus_words"] = R"({"sg":1,"c":[
        {"id":1,"sg":1,"et":1000,"p":[{"mp":5,"r":{"skus":[1,10]}}]},{"id":2,"sg":1,"p":[{"mp":9}]}]})";
    // The saved 7 words are more than the 5 the first campaign asks for, so its reward can be
    // taken at once. The 2 left over are not carried into campaign 2, which begins at 0.
    world.player.Features().SetState("BonusWords", R"({"bwc":7,"c":{"cid":1,"tsa":500}})");
    BonusWordsFeature feature(world.Context());
    const engine::Task<void> started = feature.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
    ASSERT_EQ(feature.TryGetCampaign()->Id(), 1);
    EXPECT_TRUE(feature.TryGetCampaign()->TryCollectReward(std::make_shared<Kestrova::Tracking::Funnel>()));
    EXPECT_EQ(world.player.Inventory().GetAmount(SkuId::Coins), 10);
    EXPECT_EQ(feature.TryGetCampaign()->Id(), 2) << "the next one";
    EXPECT_EQ(feature.CollectedBonusWordCount(), 0);
}
