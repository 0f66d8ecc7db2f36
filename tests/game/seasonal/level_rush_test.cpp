/*
 * Plays the level rush, a streak of levels won against the clock, from its start to its end on
 * Sunday. A shared helper wins the level that begins it and stops in the first timed one. From
 * there the tests let the time run out, buy more, give up, close the game or let the weekend pass.
 * The plugin of the current level tells the time left, and the campaign of the feature tells the
 * streak. Tests that start the game again use the same folder, so they check what was saved.
 */
#include <gtest/gtest.h>

#include "engine/draw/text.h"
#include "game/gifts/support.h"
#include "game/seasonal/support.h"
#include "player/api/save_manager.h"
#include "seasonal/level_rush/level_rush_feature.h"
#include "seasonal/level_rush/level_rush_plugin.h"
#include "tournaments/solo/tournaments_feature.h"

namespace Kestrova::Tillwick {
namespace {

// Ask for it anew after each change of level: the plugin belongs to the game of the current level,
// and a reference kept from before would not follow to the next one.
WordPuzzleLevelRushPlugin& Rush(RunningGame& game) {
    return game.level()->Game()->Plugins().Get<WordPuzzleLevelRushPlugin>();
}

// The first level that is won begins the rush; the next one runs against the clock.
bool EnterRush(RunningGame& game, engine::DateTime now) {
    // The clock comes first, since the day of the week decides whether there is a rush.
    game.session.clock().setUtcNow(now);
    if (!game.waitForLevel(1)) return false;
    // Skips ahead instead of playing every level. With n as levelsUntil("levelRush"), n counts as
    // won, n + 1 is played without a clock and begins the rush, and the function returns in n + 2.
    game.player().SetLastLevelWon(levelsUntil("levelRush"));
    game.level()->PlayLevel().forget();
    if (!game.waitForLevel(levelsUntil("levelRush") + 1)) return false;
    EXPECT_FALSE(Rush(game).TryGetState());
    game.finishLevel();
    return game.waitForLevel(levelsUntil("levelRush") + 2);
}

// This one pays coins.
TEST(LevelRush, RunsFromFridayToSundayAgainstTheClock) {
    const TemporaryFolder folder;
    // The config is used as it is except for the kind of reward, and it is put into the folder
    // before the game starts on it.
    std::string section = engine::files::readAll(engine::inSource("content/config/levelRush.json"));
    section = engine::replaceAll(std::move(section), "\"TROPHY\"", "\"SKU\"");
    shipSection(folder, "levelRush.json", engine::Json::parseWithComments(section));
    RunningGame game(folder);
    ASSERT_TRUE(EnterRush(game, engine::DateTime(2026, 12, 25, 10)));  // a Friday
    Hand::savePicture("rush_lesson");
    ASSERT_TRUE(Rush(game).TryGetState());
    EXPECT_TRUE(Rush(game).TryGetState()->NeedsTutorial);
    // The tap answers the lesson. Three seconds later the time has to be below five minutes, which
    // shows that the clock runs.
    game.hand.tap("LevelRushHeader/Tooltip");
    game.hand.wait(3);
    EXPECT_LT(Rush(game).TryGetState()->TimeLeft, engine::TimeSpan::fromMinutes(5));
    Hand::savePicture("rush_clock");

    // The clock runs out: more time for coins, and the level still counts.
    game.player().UserInventory().Add({SkuId::Coins, 100}, {"Test", "Test"});
    // 3000 steps of 0.33 seconds are 990 seconds, well above the five minutes on the clock. The
    // loop stops as soon as the offer is there, and the assertion after it tells that from running
    // out of steps.
    for (int i = 0; i < 3000 && !Hand::sees("LevelRushTimeIsUp/More"); ++i) game.session.step(0.33);
    ASSERT_TRUE(Hand::sees("LevelRushTimeIsUp/More"));
    game.hand.wait(0.5);
    Hand::savePicture("rush_time_is_up");
    // Read after the 100 coins were added, so the difference below is the price of the time alone.
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("LevelRushTimeIsUp/More");
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins(), coins - 20);
    std::vector<SkuItem> rewards;
    // Registered before the level is finished, because the reward is announced on the way. The
    // whole list is compared, so a second reward would fail the test as well.
    const auto listening = Messaging::Messenger::Default().Register<LevelRushRewardReceivedMessage>(
        [&](const LevelRushRewardReceivedMessage& message) { rewards.push_back(message.Reward); });
    game.finishLevel();
    EXPECT_EQ(rewards, (std::vector<SkuItem>{{SkuId::Coins, 3}}));
    EXPECT_EQ(AM::Get<LevelRushFeature>().TryGetCampaign()->Streak(), 1);

    // In levels he has it at once. On the farm the crown shows the stage, and what was won arrives.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("levelRush") + 3));
    game.hand.wait(1);
    EXPECT_EQ(Hand::find("TopPanel/Coins/Amount").get<engine::TextBlock>()->text(),
              std::to_string(game.player().Coins()));
    ASSERT_TRUE(game.visitFarm(levelsUntil("levelRush") + 2));
    // Another greeting may come in between.
    EXPECT_TRUE(game.session.runUntil([&] {
        // This condition acts and does not just look: each round clears the greetings, taps the
        // feature again and then checks for the first stage.
        CloseGreetings(game);
        game.tapFeature("LevelRush");
        game.hand.wait(1.5);
        return Hand::sees("LevelRush/Panel/Content/Stage1");
    }));
    Hand::savePicture("rush_stages");
}

TEST(LevelRush, BeginsAnewForWhoBuysNoTime) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(EnterRush(game, engine::DateTime(2026, 12, 25, 10)));
    game.hand.tap("LevelRushHeader/Tooltip");
    // One level is won first, so that there is a streak of 1 to lose.
    game.finishLevel();
    ASSERT_TRUE(game.waitForLevel(levelsUntil("levelRush") + 3));
    ASSERT_EQ(AM::Get<LevelRushFeature>().TryGetCampaign()->Streak(), 1);
    for (int i = 0; i < 3000 && !Hand::sees("LevelRushTimeIsUp/GiveUp"); ++i) game.session.step(0.33);
    ASSERT_TRUE(Hand::sees("LevelRushTimeIsUp/GiveUp"));
    game.hand.tap("LevelRushTimeIsUp/GiveUp");
    game.hand.wait(1);
    Hand::savePicture("rush_lost");
    EXPECT_EQ(AM::Get<LevelRushFeature>().TryGetCampaign()->Streak(), 0);
    // The level can still be won after giving up, but that must not raise the streak again.
    game.finishLevel();
    EXPECT_EQ(AM::Get<LevelRushFeature>().TryGetCampaign()->Streak(), 0);
    ASSERT_TRUE(game.waitForLevel(levelsUntil("levelRush") + 4));
    EXPECT_TRUE(Rush(game).TryGetState()) << "with the next level it begins anew";
    game.hand.tap("TopPanel/Back");
    // Ten seconds in all, checked every half second, because the window could also come up late.
    for (int i = 0; i < 20; ++i) {
        EXPECT_FALSE(Hand::sees("LevelRushComplete/Collect")) << "nobody is cheered after it";
        game.hand.wait(0.5);
    }
}

TEST(LevelRush, GivesNoTimeBackToWhoClosesTheGame) {
    const TemporaryFolder folder;
    const int level = levelsUntil("levelRush") + 2;
    {
        RunningGame game(folder);
        ASSERT_TRUE(EnterRush(game, engine::DateTime(2026, 12, 25, 10)));
        // A played word answers the lesson too, so the clock runs during the loop: 180 steps of
        // 0.33 seconds are about 59 seconds.
        game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
        for (int i = 0; i < 180; ++i) game.session.step(0.33);
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(level));
        ASSERT_TRUE(Rush(game).TryGetState());
        // Nearly a minute was used up before. A clock wound back to five minutes on loading would
        // fail here.
        EXPECT_LT(Rush(game).TryGetState()->TimeLeft, engine::TimeSpan::fromMinutes(4.5));
        // This game ends with the offer unanswered. The next one has to bring it up again, with no
        // time left.
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelRushTimeIsUp/More"); }));
    }
    // Whatever else he does there would be an answer.
    RunningGame game(folder);
    ASSERT_TRUE(game.enterLevel(level));
    EXPECT_TRUE(game.session.runUntil([] { return Hand::sees("LevelRushTimeIsUp/More"); }));
    EXPECT_EQ(Rush(game).TryGetState()->TimeLeft, engine::TimeSpan::zero());
}

// In its last second, and the game was closed before it could cheer.
TEST(LevelRush, SellsNoTimeForALevelThatIsWon) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(EnterRush(game, engine::DateTime(2026, 12, 25, 10)));
        game.hand.tap("LevelRushHeader/Tooltip");
        // All words but one are played early, so that a single word can finish the level at the
        // chosen second. The list is fetched anew each round because it shrinks.
        while (game.level()->Game()->Words().GetUnrevealedWords().size() > 1) {
            game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr(), 0.05);
            game.hand.wait(0.4);
        }
        for (int i = 0; i < 3000 && Rush(game).TryGetState()->TimeLeft.totalSeconds() > 1; ++i)
            game.session.step(0.33);
        game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr(), 0.05);
        ASSERT_TRUE(game.level()->Game()->IsCompleted());
        // An exact match works although the steps are 0.33 long, because the time left goes down
        // in whole seconds. With fractions the loop above would stop somewhat below one.
        ASSERT_EQ(Rush(game).TryGetState()->TimeLeft, engine::TimeSpan::fromSeconds(1));
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    game.arriveOnFarm();
    game.hand.tap("FarmHud/Play");
    // Waits for either outcome, so that a wrong offer ends the wait at once and fails in the check
    // below. The choice of boosters may come up before the level and is passed in each round.
    ASSERT_TRUE(game.session.runUntil([&] {
        game.passBoosterChoice();
        return Hand::sees("LevelRushTimeIsUp/More") ||
               game.windowOnTop() == Marrowtap::PopupID::level_complete;
    }));
    EXPECT_FALSE(Hand::sees("LevelRushTimeIsUp/More"));
    EXPECT_EQ(AM::Get<LevelRushFeature>().TryGetCampaign()->Streak(), 1);
}

TEST(LevelRush, EndsWhileALevelIsPlayed) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(EnterRush(game, engine::DateTime(2026, 12, 27, 22)));  // a Sunday
    // Playing a word at once takes the place of tapping the lesson away.
    game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
    game.hand.wait(3);
    EXPECT_FALSE(Hand::sees("LevelRushHeader/Tooltip")) << "who plays on knows enough";
    EXPECT_LT(Rush(game).TryGetState()->TimeLeft, engine::TimeSpan::fromMinutes(5));

    // Also while more time is for sale.
    for (int i = 0; i < 3000 && !Hand::sees("LevelRushTimeIsUp/More"); ++i) game.session.step(0.33);
    ASSERT_TRUE(Hand::sees("LevelRushTimeIsUp/More"));
    // It was 22:00 on Sunday at the start, so three hours more lead into Monday, after the rush
    // has ended. The open offer has to vanish with it.
    game.pass(engine::TimeSpan::fromHours(3));
    EXPECT_FALSE(Hand::sees("LevelRushTimeIsUp/More"));
    EXPECT_FALSE(Rush(game).TryGetState());
    EXPECT_FALSE(Hand::sees("LevelRushHeader/Icon"));
    bool isPaid = false;
    const auto listening = Messaging::Messenger::Default().Register<LevelRushRewardReceivedMessage>(
        [&](const LevelRushRewardReceivedMessage&) { isPaid = true; });
    // The level itself can still be won, but with the state of the rush gone no reward may be
    // announced.
    game.finishLevel();
    EXPECT_FALSE(isPaid);
}

// The rush pays trophies, for as long as there is a tournament.
TEST(LevelRush, PaysTrophiesForTheRunningTournament) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(EnterRush(game, engine::DateTime(2027, 1, 1, 10)));  // a Friday
    game.hand.tap("LevelRushHeader/Tooltip");
    const auto tournament = AM::Get<Tournaments::TournamentsFeature>().TryGetTournament();
    ASSERT_TRUE(tournament);
    const int before = tournament->Score();
    // All of them: a booster may have revealed one before this.
    const auto words = static_cast<int>(game.level()->Game()->Words().Count());
    // Kept because game.level() may already lead to the next level after finishLevel(), while the
    // check below is about this one.
    const auto played = game.level()->Game();
    game.finishLevel();
    // Each word of the level brings one trophy and the rush adds three. A level of 8 words would
    // raise the score by 11.
    EXPECT_EQ(tournament->Score(), before + words + 3);
    EXPECT_EQ(played->Plugins().Get<WordPuzzleLevelRushPlugin>().TryGetLevelData()->te, words + 3)
        << "as reports know it";

    ASSERT_TRUE(game.waitForLevel(levelsUntil("levelRush") + 3));
    game.hand.tap("TopPanel/Back");
    for (int i = 0; i < 40 && !Hand::sees("LevelRushComplete/Collect"); ++i) {
        game.hand.wait(0.5);
        const bool isGreeted = AM::Get<Marrowtap::IPopupManager>().HasActivePopups();
        // Other greetings can come first and are closed with the back button. The wanted window is
        // looked for once more before that, since it may have opened during the wait and would be
        // closed by mistake.
        if (isGreeted && !Hand::sees("LevelRushComplete/Collect")) game.hand.pressBack();
    }
    game.hand.wait(1);
    Hand::savePicture("rush_trophies");
    game.hand.tap("LevelRushComplete/Collect");
    // The wait is short because the cups are to be seen on their way; after a longer one they
    // could be gone.
    game.hand.wait(0.45);
    Hand::savePicture("rush_trophies_fly");
    EXPECT_TRUE(Hand::sees("LevelRushComplete/Cup3")) << "to the tournament";
    CloseGreetings(game);
    game.tapFeature("LevelRush");
    game.hand.wait(1.5);
    Hand::savePicture("rush_trophy_stages");
}

}  // namespace
}  // namespace Kestrova::Tillwick
