/*
 * Checks rewards that lie on the letters of a level and the chest that comes with winning one.
 * Helpers bring the player to a given level, list the cells with rewards, and pick a hidden word
 * that touches such a cell or avoids it. The tests then play these words and watch where the
 * reward goes and when the coins arrive. Two of them start the game again from the same folder,
 * because rewards on the board have to survive that and the chest is decided at the start.
 */
#include <gtest/gtest.h>

#include "features/api/segments.h"
#include "game/running_game.h"
#include "gifts/api/level_features.h"
#include "gifts/level/in_game_rewards_plugin.h"
#include "level/cell_items.h"
#include "level/plugins/save_plugin.h"
#include "level/word_board.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {
namespace {

// Needs a game whose level exists, so the tests wait for level 1 first. It only sets the level
// going; callers wait for it with enterLevel.
void BeginLevel(RunningGame& game, int level) {
    // The boosters that come before it are known.
    for (const char* lesson : {"Hammer", "Fireworks", "InGamePecker", "Bomb", "MagicWand"}) {
        game.player().SetUserWatchedTutorial(lesson);
    }
    // The level to be played is the one after the last won, so 13 is reached by setting 12. The
    // segments depend on the player's progress and are invalidated before the level starts, so
    // that old answers aren't used for it.
    game.player().SetLastLevelWon(level - 1);
    AM::Get<Segments::ISegmentQueryManager>().Invalidate();
    game.level()->PlayLevel().forget();
}

// Those on which rewards lie; other features have their items there, too.
WordPuzzle::WordPuzzleCells RewardCells(RunningGame& game) {
    // One entry for each covered cell, so a reward on two letters gives two. The pointers lead
    // into the grid of the present level and are good only as long as that board is.
    WordPuzzle::WordPuzzleCells cells;
    const auto& puzzle = *game.level()->Game();
    for (const auto& item : puzzle.Plugins().Get<WordPuzzleInGameRewardsPlugin>().GetState(puzzle).items) {
        for (const auto& place : item.cells) cells.push_back(puzzle.Grid().GetCellAt(place.x, place.y));
    }
    return cells;
}

const WordPuzzle::WordPuzzleWord& HiddenWord(RunningGame& game, bool hasItem) {
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        const auto cells = RewardCells(game);
        const auto isThere = [&](const auto* cell) { return std::ranges::find(cells, cell) != cells.end(); };
        // With hasItem it finds a word that will collect a reward, without it one that leaves all
        // of them alone. A reward where two words cross counts for both.
        if (std::ranges::any_of(word->Cells(), isThere) == hasItem) return *word;
    }
    // Throwing ends the test here with a clear message, where a reference to a missing word could
    // not be returned.
    throw engine::Error::invalidOperation("There is no such word.");
}

TEST(RewardsInLevels, LieOnLettersAndArePaidWhenTheLevelIsWon) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        BeginLevel(game, 13);
        ASSERT_TRUE(game.enterLevel(13));
        ASSERT_EQ(RewardCells(game).size(), 1u);
    }
    {
        // Who looks into a level and leaves finds there what lay there.
        RunningGame game(folder);
        ASSERT_TRUE(game.enterLevel(13));
        ASSERT_EQ(RewardCells(game).size(), 1u);
        // Shows that the board came from the save. A newly laid one could also have a single
        // reward and would pass the check before.
        EXPECT_TRUE(IsGameRestored(*game.level()->Game()));
        Hand::savePicture("reward_on_board");
        const std::int64_t coins = game.player().Coins();
        game.playWord(HiddenWord(game, true).WordStr());
        game.hand.wait(0.6);
        Hand::savePicture("reward_on_board_collected");
        game.hand.wait(1);
        EXPECT_TRUE(RewardCells(game).empty());
        // Collecting takes the reward off the board but pays nothing yet. It is paid with the
        // level, in the last part of the test.
        EXPECT_EQ(game.player().Coins(), coins) << "nothing is won yet";
    }
    // What was collected is kept with the level.
    RunningGame game(folder);
    ASSERT_TRUE(game.enterLevel(13));
    EXPECT_TRUE(RewardCells(game).empty());
    const std::int64_t coins = game.player().Coins();
    // Asked while the level is still there. The final sum is the level's own pay plus 5 for the
    // reward collected in the run before.
    const int pay = GetConfig(*game.level()->Game()).CalcLevelCoins();
    game.finishLevel();
    EXPECT_EQ(game.player().Coins(), coins + pay + 5);
}

TEST(RewardsInLevels, AHammerRunsFromWordToWord) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    BeginLevel(game, 13);
    ASSERT_TRUE(game.enterLevel(13));
    // It comes when the coins before it have been used up.
    const auto coins = AM::Get<InGameRewardsFeature>().GetInGameRewardsCampaignsItems(false);
    // Exactly one campaign is expected, so using up the first makes room for the next. Its
    // capacity is lowered directly, which saves playing many levels.
    ASSERT_EQ(coins.size(), 1u);
    while (!coins.front()->IsCompleted()) coins.front()->DecreaseCapacity();
    BeginLevel(game, 14);
    ASSERT_TRUE(game.enterLevel(14));
    // Addresses of cells stand for places on the board, as the level doesn't change during the
    // loop. More than one in the set means that the reward has moved.
    std::set<const void*> places;
    int words = 0;
    while (!RewardCells(game).empty() && words < 8) {
        places.insert(RewardCells(game).front());
        // Only words without the reward are played, so it can't be collected and has to run. The
        // loop ends when it has gone, or after eight words, which the last check counts as a
        // failure.
        game.playWord(HiddenWord(game, false).WordStr());
        game.hand.wait(1.2);
        Hand::savePicture("reward_runs_" + std::to_string(++words));
    }
    EXPECT_GT(places.size(), 1u);
    EXPECT_LT(words, 8) << "it runs away in the end";
}

TEST(RewardsInLevels, AChestIsWonWithSomeLevels) {
    const int level = levelsUntil("endLevelReward") + 1;
    const TemporaryFolder folder;
    {
        // This run only takes the player to the level and leaves it in the save, for the start
        // that decides about the chest.
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        BeginLevel(game, level);
        ASSERT_TRUE(game.enterLevel(level));
    }
    // Who may have them is decided at the start.
    RunningGame game(folder);
    ASSERT_TRUE(game.enterLevel(level));
    int chests = 0;
    const auto listening = Messaging::Messenger::Default().Register<LevelRewardCollectedMessage>(
        [&](const LevelRewardCollectedMessage& message) {
            // The comparison adds 1 for a bundle of exactly 15 coins and 0 for other rewards. The
            // counter is declared before the registration, so it outlives the handler that refers
            // to it.
            chests += message.Reward == SkuBundle({SkuId::Coins, 15});
        });
    const std::int64_t coins = game.player().Coins();
    game.findAllWords();
    Hand::savePicture("reward_chest_after_level");
    EXPECT_EQ(chests, 1);
    // At least 15, since the level may pay coins of its own at the same time. The exact check is
    // the count of chests.
    EXPECT_GE(game.player().Coins(), coins + 15);
    game.goOn();
    ASSERT_TRUE(game.waitForLevel(level + 1));
    game.finishLevel();
    // The listener is still counting during this second win, so a chest given there would make it
    // 2.
    EXPECT_EQ(chests, 1) << "the next one comes after eight levels";
}

}  // namespace
}  // namespace Kestrova::Tillwick
