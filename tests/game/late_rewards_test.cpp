/*
 * Checks rewards that were earned but not taken before their event ended. They are paid at a later
 * start, exactly once, and a window tells of them afterwards, also when the runs between are very
 * short. The tests earn them in play, write them into the save as states of events long gone, or
 * leave them in a story that was cut off.
 */
#include <gtest/gtest.h>

#include "challenges/center/challenge_center_feature.h"
#include "game/running_game.h"
#include "player/api/late_rewards.h"
#include "player/api/save_manager.h"
#include "rewards/weekly/weekly_bonus_feature.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using ChallengeCenter::ChallengeCenterFeature;

namespace {

// A challenge that was met and the sentence of the week, both complete on Sunday evening. Returns the coins that they pay.
std::int64_t earn(RunningGame& game) {
    for (auto* challenge : AM::Get<ChallengeCenterFeature>().TryGetCampaign()->DailyChallenges())
        challenge->SetProgress(challenge->MaxProgress());
    auto& weekly = AM::Get<WeeklyBonusFeature>();
    // Adds letter after letter until the sentence is complete; the limit of 30 ends the loop if
    // that never happens.
    for (int letters = 0; letters < 30 && !weekly.IsCompleted(); ++letters) {
        const SkuBundle letter{SkuItem(SkuId::WeeklyBonusLetter, SkuItem::UndefinedAmount)};
        game.player().UserInventory().Add(letter.Filtered(), {"test", "test"});
    }
    EXPECT_TRUE(weekly.IsCompleted());
    // What the challenges pay and nobody has taken, read before the week's reward is added to it.
    // It must hold coins of its own, or the test would say nothing about challenges.
    SkuBundle earned = AM::Get<ChallengeCenterFeature>().TryGetCampaign()->Untaken();
    EXPECT_GT(earned.GetSkuAmount(SkuId::Coins), 0);
    earned.Add(weekly.CurrentCampaign()->Config().r);
    return earned.GetSkuAmount(SkuId::Coins);
}

}  // namespace

// However short the next runs are: a save has the coins and knows what they were for, or neither.
TEST(LateRewards, ComeOnceAndAreTold) {
    const TemporaryFolder folder;
    // The higher of the two levels, so that both features are open.
    const int level = std::max(levelsUntil("weeklyBonus"), levelsUntil("challenge_center"));
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 13, 18));
        ASSERT_TRUE(game.visitFarm(level));
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(level));
        game.closeWindows();
        const std::int64_t earned = earn(game);
        // The sum that is due later, fixed before anything has been paid.
        coins = game.player().Coins() + earned;
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    for (int shortRun = 0; shortRun < 3; ++shortRun) {
        SCOPED_TRACE(shortRun);
        RunningGame game(folder);
        // Monday morning: the day of the challenges and the week of the sentence are both over.
        // The later runs leave the clock alone.
        if (shortRun == 0) game.session.clock().setUtcNow(engine::DateTime(2026, 12, 14, 9));
        // The run ends as soon as the coins are there and saved. The conditions are tried in this
        // order, so nothing is saved before the coins have come, and a save that fails is tried
        // again.
        ASSERT_TRUE(game.session.runUntil([&] {
            return AM::Find<Player>() && game.player().Coins() >= coins &&
                   AM::Get<Marrowtap::SaveManager>().SaveNow();
        }));
        // Equal and not just enough: a second payment in any of the three runs would show here.
        EXPECT_EQ(game.player().Coins(), coins);
    }
    RunningGame game(folder);
    // One window for each of the two rewards. None was told in the short runs, so both are still
    // to come.
    for (const char* title : {"first", "second"}) {
        SCOPED_TRACE(title);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
        // The coins were paid before the window appeared; tapping Collect adds nothing.
        EXPECT_EQ(game.player().Coins(), coins);
        game.hand.wait(2);
        Hand::savePicture(std::string("late_reward_") + title);
        game.hand.tap("AutoCollect/Collect");
        // Waits until the window has gone, or the next round could take it for the second one.
        game.session.runUntil([] { return !Hand::sees("AutoCollect/Collect"); });
    }
    EXPECT_TRUE(UntoldRewards(AM::Get<IPlayer>()).empty());
}

// Whoever comes back after a long time finds that the game knows nothing any more of what he had earned in.
TEST(LateRewards, AreWhatTheSaveHoldsWhenNothingElseKnowsOfThem) {
    // In each state, ow holds what is owed as pairs of a thing and its amount, with 1 for coins.
    // The amounts are chosen so that the sum betrays which is missing: the first eight make
    // 11111111, and 2 + 20 + 200 bring it to 11111333. Without WeeklyBonus it would be 11111323.
    const std::pair<const char*, const char*> earned[] = {
        {"WeeklyRewards", R"({"c":{"cid":1,"tsa":1,"adc":28,"lad":1,"lcr":2,"ow":{"skus":[1,1]}}})"},
        {"WeeklyBonus", R"({"cid":9999,"li":[1],"lc":"en","ow":{"skus":[1,10]}})"},
        {"CollectionEvents", R"({"c":{"cid":9999,"tsa":1,"ow":{"skus":[1,100]}}})"},
        {"PlaytimeFestival", R"({"c":{"cid":9999,"tsa":1,"ow":{"skus":[1,1000]}}})"},
        {"DesignPoints", R"({"cId":9999,"dpc":100,"ow":{"skus":[1,10000]}})"},
        {"RvProgressBar", R"({"c":5,"d":1,"ow":{"skus":[1,100000]}})"},
        {"ChallengeCenter", R"({"c":{"cid":9999,"tsa":1,"ow":{"skus":[1,1000000]}}})"},
        {"WordleCalendar", R"({"ow":[{"m":true,"id":1,"r":{"skus":[1,10000000]}}]})"},
        {"RollingInnapsChallenge", R"({"rics":[{"cid":9999,"pr":[5,2],"ow":{"skus":[1,2]}}]})"},
        {"ThreePO", R"({"c":{"cid":9999,"tsa":1,"ow":{"skus":[1,20]}}})"},
        {"MultiplePromotion", R"({"pid":9999,"ow":{"skus":[1,200]}})"},
    };
    const TemporaryFolder folder;
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(60));
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
        for (const auto& [feature, state] : earned) AM::Get<Player2>().Features().SetState(feature, state);
        coins = game.player().Coins();
    }
    // Nobody taps Collect in the first start, so the second must show the window again, yet
    // without paying a second time.
    for (const char* start : {"first", "second"}) {
        SCOPED_TRACE(start);
        RunningGame game(folder);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
        game.hand.wait(1);
        EXPECT_EQ(game.player().Coins(), coins + 11111333);
    }
}

// The story is closed before it reaches its gift, the 20 coins at the end of the message line. The
// next start must pay them as a late reward.
TEST(LateRewards, HoldWhatAStoryHadStillToGive) {
    const TemporaryFolder folder;
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(3));
        game.closeWindows();
        const std::string story =
            "@Tansy say \"Look, a letter!\"\nmessage \"You have mail!\" \"For new paint\" \"Thank you!\" "
            "20\n";
        AM::Get<INovelController>().RunScripts("letter", {engine::TextAsset::create(story, "letter")}, {});
        // Long enough for the story to begin, while its first sentence still waits to be read on,
        // so the coins counted next are those before the gift.
        game.hand.wait(1);
        coins = game.player().Coins();
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
    EXPECT_EQ(game.player().Coins(), coins + 20);
}
