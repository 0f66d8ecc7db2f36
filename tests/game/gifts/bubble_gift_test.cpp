/*
 * Follows two bubble gifts from the board to the player's purse: the first is opened at once for
 * coins, the second after its waiting time for nothing. The gift's config is changed and shipped
 * before the game starts, because the waiting time would otherwise be too long for a test. Both
 * gifts are played in one game, in order, since the second becomes current only after the first
 * has been opened.
 */
#include <gtest/gtest.h>

#include "game/gifts/support.h"
#include "gifts/bubble/bubble_gift_plugin.h"

namespace Kestrova::Tillwick {
namespace {

// Empty when no bubble is on the board, which the test uses to check the levels without one. It
// needs a level that is loaded.
std::optional<WordPuzzleBubbleGiftPlugin::State> Bubble(RunningGame& game) {
    const auto& puzzle = *game.level()->Game();
    return puzzle.Plugins().Get<WordPuzzleBubbleGiftPlugin>().GetState(puzzle);
}

// Plays the word on whose letter it sits.
void CatchBubble(RunningGame& game) {
    // The place is used without a check, so callers make sure first that there is a bubble. Where
    // two words cross, the horizontal one is played.
    const auto place = Bubble(game)->ip;
    const WordPuzzle::WordPuzzleCell& cell = *game.level()->Game()->Grid().GetCellAt(place->x, place->y);
    const auto* word = cell.HorizontalWord() ? cell.HorizontalWord() : cell.VerticalWord();
    game.playWord(word->WordStr());
}

TEST(BubbleGift, WhoCatchesItOpensItForCoinsOrWaits) {
    const TemporaryFolder folder;
    // The second gift opens a minute after it was caught.
    std::string section = engine::files::readAll(engine::inSource("content/config/BubbleGift.json"));
    // The text has to match the config to the letter. If the file is written differently, nothing
    // is replaced and the gift keeps its usual waiting time.
    section = engine::replaceAll(std::move(section), "\"gdm\": 20, \"gcem\": 0, \"bdm\": 5",
                                 "\"gdm\": 1, \"gcem\": 0, \"bdm\": 0");
    shipSection(folder, "BubbleGift.json", engine::Json::parseWithComments(section));
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(beginLevel(game, levelsUntil("BubbleGift") + 2));
    ASSERT_FALSE(Bubble(game)) << "three levels after the beginning";
    ASSERT_TRUE(beginLevel(game, levelsUntil("BubbleGift") + 5));
    ASSERT_TRUE(Bubble(game));
    game.hand.wait(1);
    Hand::savePicture("bubble_on_board");
    CatchBubble(game);
    game.hand.wait(1.1);
    Hand::savePicture("bubble_flies");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("BubbleGift/Lesson/Words"); }));
    game.hand.wait(0.3);
    Hand::savePicture("bubble_lesson");
    game.hand.tap({0, 300});
    game.hand.wait(0.5);
    EXPECT_FALSE(Hand::sees("BubbleGift/Lesson/Words"));

    game.player().UserInventory().Add({SkuId::Coins, 100}, {"Test", "Test"});
    const std::int64_t coins = game.player().Coins(), hammers = game.player().UserInventory()[SkuId::Hammer];
    game.hand.tap("BubbleGift/Button");
    game.hand.wait(0.8);
    Hand::savePicture("bubble_gift");
    const Hand::Place open("BubbleGiftWindow/Open");
    game.hand.tap(open);
    game.hand.tap(open);
    game.hand.wait(1.5);
    Hand::savePicture("bubble_gift_opened");
    // Opening at once costs 30 and the gift holds 20 coins, so 150 coins become 140. The second
    // tap must neither charge nor pay again.
    EXPECT_EQ(game.player().Coins(), coins - 30 + 20) << "once";
    EXPECT_EQ(game.player().UserInventory()[SkuId::Hammer], hammers + 1);
    game.hand.tap({0, 300});
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("BubbleGiftWindow/Panel"));
    EXPECT_FALSE(Hand::sees("BubbleGift/Button"));

    // The next one runs away from words, and opens by itself after a while.
    auto& feature = AM::Get<BubbleGiftFeature>();
    EXPECT_EQ(feature.TryGetCurrentBubbleGift()->Id, 2);
    ASSERT_TRUE(beginLevel(game, levelsUntil("BubbleGift") + 9));
    ASSERT_TRUE(Bubble(game));
    // The catch is reported directly, because playing a word would drive this bubble on instead of
    // catching it.
    feature.SetButterflyCollected();
    game.hand.wait(62);
    Hand::savePicture("bubble_ready");
    game.hand.tap("BubbleGift/Button");
    game.hand.wait(0.8);
    Hand::savePicture("bubble_gift_free");
    const std::int64_t before = game.player().Coins();
    game.hand.tap("BubbleGiftWindow/Open");
    game.hand.wait(0.5);
    // The full 25 arrive with nothing taken off: the 62 seconds have outlasted the minute, so
    // opening is free.
    EXPECT_EQ(game.player().Coins(), before + 25);
}

}  // namespace
}  // namespace Kestrova::Tillwick
