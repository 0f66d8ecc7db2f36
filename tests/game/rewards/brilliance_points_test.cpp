/*
 * Checks the points a player earns with the words of a level: they pile up in the campaign during
 * play and reach the inventory when the level is won. Each test notes the held amount and the
 * number of words before playing, then compares the gain with the sum of 1 up to that number, or
 * with twice that sum for a subscriber.
 */
#include <gtest/gtest.h>

#include "game/gifts/support.h"
#include "rewards/points/brilliance_points_feature.h"
#include "store/api/vip_benefits.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

std::int64_t Brilliance(RunningGame& game) {
    return game.player().UserInventory().GetAmount(SkuId::Brilliance);
}

void PlayWords(RunningGame& game, std::size_t left) {
    // The list is fetched again after each word, as playing one shortens it; left is how many stay
    // unplayed. With 5 words and left 1, four are played and the pictures are numbered 5 down to
    // 2.
    for (auto words = game.level()->Game()->Words().GetUnrevealedWords(); words.size() > left;
         words = game.level()->Game()->Words().GetUnrevealedWords()) {
        game.playWord(words.front()->WordStr());
        game.hand.wait(0.6);
        Hand::savePicture("brilliance_word_" + std::to_string(words.size()));
        game.hand.wait(0.8);
    }
}

TEST(BrilliancePoints, AreEarnedWithWordsAndPaidWithTheLevel) {
    const TemporaryFolder folder;
    int held = 0, words = 0;
    {
        RunningGame game(folder);
        ASSERT_TRUE(beginLevel(game, 22));
        held = Brilliance(game);
        words = static_cast<int>(game.level()->Game()->Words().GetUnrevealedWords().size());
        Hand::savePicture("brilliance_level");
        // One word stays open so that the level isn't won: the points have to be in LevelBalance
        // and not yet in the inventory.
        PlayWords(game, 1);
        EXPECT_EQ(Brilliance(game), held) << "nothing is won yet";
        EXPECT_GT(AM::Get<BrilliancePointsFeature>().TryGetCampaign()->LevelBalance(), 0);
    }
    // Who leaves a level keeps its words, their row and what they have earned.
    RunningGame game(folder);
    ASSERT_TRUE(beginLevel(game, 22));
    EXPECT_EQ(Brilliance(game), held);
    game.finishLevel();
    // The full sum is due although the words were played in two games. For 5 words it is 5 + 5 * 4
    // / 2 = 15, the same as 1 + 2 + 3 + 4 + 5; a row begun anew after the restart would give less.
    EXPECT_EQ(Brilliance(game), held + words + words * (words - 1) / 2);
    game.hand.wait(1);
    Hand::savePicture("brilliance_won");
}

TEST(BrilliancePoints, ArriveAfterTheLevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(beginLevel(game, 22));
    const int held = Brilliance(game);
    const int words = static_cast<int>(game.level()->Game()->Words().GetUnrevealedWords().size());
    PlayWords(game, 0);
    for (int i = 0; i < 8; ++i) {
        Hand::savePicture("brilliance_home_" + std::to_string(i));
        game.hand.wait(0.5);
    }
    EXPECT_EQ(Hand::find("LevelComplete/Brilliance/Value").get<engine::Text>()->text(),
              std::to_string(Brilliance(game)));
    game.hand.tap("LevelComplete/Home");
    // One for each word, and one more for each before it.
    EXPECT_EQ(Brilliance(game), held + words + words * (words - 1) / 2);
}

TEST(BrilliancePoints, SubscribersGetTwice) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("leaderboards")));
    game.player().SetUserName("Ann");
    game.player().SetVarSafe("tournaments_avatar_selection_shown", "1");
    game.hand.tap("Brilliance/Shown");
    game.hand.wait(4);
    Hand::savePicture("brilliance_leaderboard");
    EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::leaderboard_popup));
    game.hand.pressBack();
    game.hand.wait(1);
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::vip_subscription_offer_popup);
    game.hand.wait(1);
    game.hand.tap("VipOffer/Buy");
    game.hand.wait(1);
    ASSERT_TRUE(AM::Get<IVipBenefitsFeature>().IsVipSubscriptionActive());
    ASSERT_TRUE(beginLevel(game, levelsUntil("leaderboards") + 1));
    const int held = Brilliance(game);
    const int words = static_cast<int>(game.level()->Game()->Words().GetUnrevealedWords().size());
    PlayWords(game, 0);
    for (int i = 0; i < 12; ++i) {
        Hand::savePicture("brilliance_vip_" + std::to_string(i));
        game.hand.wait(0.5);
    }
    // This is double the usual sum: for 5 words 5 * 6 = 30 instead of 15.
    EXPECT_EQ(Brilliance(game), held + words * (words + 1));
}

}  // namespace
}  // namespace Kestrova::Tillwick
