/*
 * Plays the daily chase, a word level of its own entered from the farm, in the whole running game.
 * The helpers read the campaign and the plugin of the open level, so ChaseState and AnyOtherWord
 * need a level, while Chase() works on the farm too. One test goes from the tutorial to the reward
 * and into the next day, one follows the lesson that points at the button, and one leaves a chase
 * and continues it after a restart.
 */
#include <gtest/gtest.h>

#include "ads/house/house_ads.h"
#include "game/come_home.h"
#include "game/rewards/support.h"
#include "level/word_board.h"
#include "rewards/chase/daily_chase_plugin.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// Can be null, so the waits test the pointer before they ask whether the level data is loaded.
DailyChaseCampaign* Chase() {
    return AM::Get<DailyChaseFeature>().TryGetCampaign();
}

// Returned by value, so the caller holds a copy that outlives the game it was read from; the
// restart test compares two of them.
WordPuzzleGameDailyChasePlugin::State ChaseState(RunningGame& game) {
    const auto& puzzle = *game.level()->Game();
    return puzzle.Plugins().Get<WordPuzzleGameDailyChasePlugin>().GetState(puzzle);
}

// A chase is told from an ordinary level by its type. The extra second passes even if the wait has
// failed, so callers have to check the result.
bool WaitForChase(RunningGame& game) {
    const bool isThere = game.session.runUntil([&] {
        return game.level() && game.level()->IsLevelInProgress() &&
               GetLevelType(*game.level()->Game()) == LevelType::DailyChase;
    });
    game.hand.wait(1);
    return isThere;
}

// Null if no other word is open. The caller uses the result at once and so needs a board with at
// least two unrevealed words.
const WordPuzzle::WordPuzzleWord* AnyOtherWord(RunningGame& game, const std::string& word) {
    for (const auto* other : game.level()->Game()->Words().GetUnrevealedWords()) {
        if (other->WordStr() != word) return other;
    }
    return nullptr;
}

TEST(DailyChase, IsPlayedFromTheFarmAndPaysOnce) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("daily_chase")));
    ASSERT_TRUE(game.session.runUntil([] { return Chase() && Chase()->IsLevelDataLoaded(); }));
    // With this entry removed the lesson is due again, and coming home has to bring it up.
    game.player().Core().Tutorials().Remove("daily_chase_lobby");
    ASSERT_TRUE(ComeHomeUntilSeen(game, "ChaseTutorial"));
    game.hand.wait(1);
    Hand::savePicture("chase_tutorial");
    game.hand.tap("ChaseTutorial/BeginBelow");
    ASSERT_TRUE(WaitForChase(game));

    // The first chase insists on the word with the bee.
    game.hand.wait(2);
    Hand::savePicture("chase_first_word");
    // Copied into a string, because the state it comes from is a temporary that is gone after this
    // line.
    const std::string first = ChaseState(game).uw.front();
    game.playWord(AnyOtherWord(game, first)->WordStr());
    game.hand.wait(1);
    // The other word is refused altogether: nothing is collected and nothing revealed, so the
    // first word can still be played.
    EXPECT_EQ(Chase()->CollectedItemsCount(), 0);
    EXPECT_EQ(game.level()->Game()->Words().GetRevealedWords().size(), 0u);
    game.playWord(first);
    game.hand.wait(0.6);
    Hand::savePicture("chase_bee_flies");
    game.hand.wait(1);
    EXPECT_EQ(Chase()->CollectedItemsCount(), 1);
    Hand::savePicture("chase_second_lesson");
    game.hand.tap("LessonPlate/GotIt");
    game.hand.wait(1.5);
    Hand::savePicture("chase_level");

    const std::int64_t coins = game.player().Coins();
    game.hand.tap("DailyChase/Hive/Button");
    game.hand.wait(0.7);
    Hand::savePicture("chase_more_bees");
    game.hand.tap("MoreBees/Watch");
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    game.hand.tap("HouseAds/CloseAd");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MoreBees/Release"); }));
    game.hand.wait(0.5);
    game.hand.tap("MoreBees/Release");
    game.hand.wait(0.9);
    Hand::savePicture("chase_hive_opens");
    game.hand.wait(2.5);
    EXPECT_EQ(ChaseState(game).fip.size(), 3u);
    EXPECT_FALSE(Hand::sees("DailyChase/Hive/Button"));
    Hand::savePicture("chase_with_more_bees");

    const int level = game.player().LastLevelWon();
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.5);
    }
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("ChaseReward/Collect"); }));
    game.hand.wait(1);
    Hand::savePicture("chase_reward");
    // At least 33 coins more than before the hive was opened; it is a lower bound, so further
    // milestones may add to it.
    EXPECT_GE(game.player().Coins(), coins + 25 + 5 + 3) << "the end and at least the first milestone";
    EXPECT_EQ(game.player().LastLevelWon(), level);
    game.hand.tap("ChaseReward/Collect");
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(8);
    game.closeWindows();
    Hand::savePicture("chase_over");
    EXPECT_TRUE(Chase()->IsCompleted());
    game.hand.tap("BottomEdge/DailyChase/Button");
    game.hand.wait(0.7);
    Hand::savePicture("chase_completed");
    EXPECT_TRUE(Hand::sees("ChaseCompleted/Ok"));
    game.hand.tap("ChaseCompleted/Ok");

    // The game began at 08:00, so 17 hours lead past 01:00 of the next day, when a new chase must
    // be there with its level loaded.
    game.pass(TimeSpan::fromHours(17));
    game.hand.wait(3);
    EXPECT_FALSE(Chase()->IsCompleted()) << "tomorrow there is another one";
    EXPECT_NE(Chase()->LevelFileName(), "0");
    EXPECT_TRUE(Chase()->IsLevelDataLoaded());
}

// A chase that was left goes on where it was, also after a restart; the next day begins a new one.
// All buttons are still on their way in when he comes home by leaving a level.
TEST(DailyChase, ItsLessonFollowsTheButtonAndLetsGo) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    const int level = levelsUntil("daily_chase");
    ASSERT_TRUE(game.visitFarm(level));
    ASSERT_TRUE(game.session.runUntil([] { return Chase() && Chase()->IsLevelDataLoaded(); }));
    // The first trip into the level and back gets the daily bonus and other windows out of the
    // way. The lesson is made due only during the second, so that the return brings it to the top.
    ASSERT_TRUE(game.waitForLevel(level + 1));
    game.hand.tap("LevelView/Back");
    game.passDailyBonus();
    game.closeWindows();
    ASSERT_TRUE(game.waitForLevel(level + 1));
    game.player().Core().Tutorials().Remove("daily_chase_lobby");
    game.hand.tap("LevelView/Back");
    ASSERT_TRUE(game.session.runUntil(
        [&] { return game.windowOnTop() == Marrowtap::PopupID::daily_chase_lobby_tutorial_popup; }));
    game.hand.wait(2);
    Hand::savePicture("chase_tutorial_after_a_level");
    EXPECT_TRUE(Hand::sees("ChaseTutorial/BeginBelow"));
    // Measured after the wait of 2 seconds, when the buttons have come in: the mark has to lie
    // less than 40 units from the button.
    const engine::Vec2 way =
        Hand::placeOf("ChaseTutorial/Below") - Hand::placeOf("BottomEdge/DailyChase/Button");
    EXPECT_LT(way.length(), 40);
    // A tap away from the button has to end the lesson and leave him on the farm instead of
    // starting the chase.
    game.hand.tap({0, 500});
    game.hand.wait(1);
    EXPECT_TRUE(game.isOnFarm());
}

TEST(DailyChase, IsTakenUpAgain) {
    const TemporaryFolder folder;
    WordPuzzleGameDailyChasePlugin::State before;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("daily_chase")));
        game.player().SetTutorialWatched("first_word_tutorial", true);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("BottomEdge/DailyChase/Button"); }));
        game.hand.tap("BottomEdge/DailyChase/Button");
        ASSERT_TRUE(WaitForChase(game));
        game.playWord(ChaseState(game).uw.front());
        game.hand.wait(2);
        before = ChaseState(game);
        EXPECT_EQ(before.ic, 1);
        // Stops the test here if ip is empty, because it is dereferenced in the comparison after
        // the restart.
        ASSERT_TRUE(before.ip);
        game.hand.tap("LevelView/Back");
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("daily_chase")));
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("BottomEdge/DailyChase/Button"); }));
    game.hand.tap("BottomEdge/DailyChase/Button");
    ASSERT_TRUE(WaitForChase(game));
    const auto after = ChaseState(game);
    EXPECT_EQ(after.ic, 1);
    EXPECT_EQ(after.uw, before.uw);
    EXPECT_EQ(after.ip->x, before.ip->x);
    EXPECT_EQ(after.ip->y, before.ip->y);
    game.hand.wait(1);
    Hand::savePicture("chase_taken_up");
}

}  // namespace
}  // namespace Kestrova::Tillwick
