/*
 * Uses each booster in a running level and compares three things: what the puzzle has revealed,
 * what the board shows, and what is left in the inventory. The tests share a fixture that wins the
 * first level, waits in the second and hands out boosters. Taps go through the real buttons and
 * squares, and the waits between them let animations end, as the buttons are locked while a
 * booster is at work.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/ui_hint_layout.h"
#include "level/letter_ui.h"

using Crossloom::WordBoardCell;
using Kestrova::SkuId;
using Kestrova::WordPuzzle::WordPuzzleCell;

namespace {

// A level with boosters beside its wheel.
struct BoosterLevel : RunningGame {
    // Leaves the game in level 2 with the given number of each of the five boosters; 0 gives none.
    // The checks are EXPECT because GoogleTest's ASSERT returns from the function, which a
    // constructor doesn't allow.
    explicit BoosterLevel(const TemporaryFolder& folder, int each = 2) : RunningGame(folder) {
        // In the first level a hand shows how to draw words.
        EXPECT_TRUE(waitForLevel(1));
        finishLevel();
        EXPECT_TRUE(waitForLevel(2));
        for (const SkuId sku :
             {SkuId::Hammer, SkuId::Fireworks, SkuId::InGamePecker, SkuId::Bomb, SkuId::MagicWand}) {
            if (each > 0) player().UserInventory().Add({sku, each}, {"Test", "Test"});
        }
    }
    // Needs an open level, as do the helpers below that go through level().
    Crossloom::HintController& hub() { return *level()->Find<Crossloom::HintController>(); }
    std::int64_t count(SkuId sku) { return player().UserInventory().GetSkuAmount(sku); }
    // Counts in the puzzle and not on the board, so it can change before the picture does.
    int hidden() { return level()->Game()->Grid().UnrevealedCellCount(); }
    void tapCell(const WordPuzzleCell& cell) {
        hand.tap(placeOf(level()->Board().GetWordBoardCell(cell).node()));
    }
    bool isUsable(const char* button) { return Hand::find(button).get<engine::Button>()->interactable(); }
    // What the board shows is what the puzzle has revealed.
    bool boardIsTrue() {
        // Fails in both directions: for a letter shown too early and for one revealed but still
        // covered. Empty squares are passed over.
        for (const auto& cell : level()->Game()->Grid().Cells()) {
            if (cell->IsEmpty()) continue;
            const bool isShown =
                level()->Board().GetWordBoardCell(*cell).CurrentState() == WordBoardCell::State::Found;
            if (isShown != cell->IsRevealed()) return false;
        }
        return true;
    }
    // Moments are seconds from the call, in rising order, and only the difference is waited. {0.3,
    // 0.55, 0.8} waits 0.3, 0.25 and 0.25; the names end in hundredths, such as 120 for 1.2.
    void watch(const std::string& name, std::initializer_list<double> moments) {
        double now = 0;
        for (const double moment : moments) {
            hand.wait(moment - now);
            now = moment;
            Hand::savePicture("booster_" + name + "_" + std::to_string(static_cast<int>(moment * 100)));
        }
    }
};

}  // namespace

TEST(Boosters, EachShowsWhatItRevealsAndCostsOne) {
    struct Case {
        const char* button;
        SkuId sku;
        int revealed;  // 0: some
        std::initializer_list<double> pictures;
    };
    const TemporaryFolder folder;
    for (const Case& each : {Case{"HammerButton", SkuId::Hammer, 1, {0.3, 0.55, 0.8}},
                             Case{"PeckerButton", SkuId::InGamePecker, 1, {0.2, 0.4, 0.7, 1.2}},
                             Case{"BombButton", SkuId::Bomb, 3, {0.3, 0.55, 0.7, 1}},
                             Case{"FireworksButton", SkuId::Fireworks, 4, {0.25, 0.45, 0.55, 0.7, 1}},
                             Case{"WandButton", SkuId::MagicWand, 0, {0.4, 0.75, 1.1, 1.4, 2}}}) {
        SCOPED_TRACE(each.button);
        // Every booster begins with two of its kind and an untouched level 2, whatever the one
        // before it uncovered.
        const TemporaryFolder own;
        BoosterLevel game(own);
        const int hidden = game.hidden();
        game.hand.tap(each.button);
        // These two need a target: the hammer a square of the board, the wand a letter of the
        // wheel. The other three act on the tap alone.
        if (each.sku == SkuId::Hammer || each.sku == SkuId::MagicWand) {
            game.hand.wait(0.5);
            Hand::savePicture(std::string("booster_choose_") + each.button);
            EXPECT_EQ(game.hidden(), hidden) << "it waits for the player's choice";
            if (each.sku == SkuId::Hammer) {
                game.tapCell(*game.level()->Game()->Grid().GetUnrevealedCells().front());
            } else {
                game.hand.tap(RunningGame::placeOf(game.level()->Wheel().LetterUIs().front()->node()));
            }
        }
        // From 2 to 1 at once: the booster is paid for when it starts, not when its animation
        // ends.
        EXPECT_EQ(game.count(each.sku), 1);
        EXPECT_FALSE(game.isUsable("HammerButton")) << "one at a time";
        EXPECT_FALSE(game.isUsable("BombButton"));
        game.watch(each.button, each.pictures);
        // Added to the last picture's moment, to let the animation finish before the squares are
        // counted.
        game.hand.wait(2.5);
        if (each.revealed > 0) {
            EXPECT_EQ(hidden - game.hidden(), each.revealed);
        } else {
            // The wand's case has 0 for its number, so it is enough that fewer squares are hidden
            // than before.
            EXPECT_LT(game.hidden(), hidden);
        }
        EXPECT_TRUE(game.boardIsTrue());
        EXPECT_TRUE(game.isUsable("HammerButton") && game.isUsable("BombButton"));
    }
}

// Three ways out of a choice: the same button again, the back key, and a tap beside the wand's
// targets. None may cost a booster.
TEST(Boosters, AChoiceCanBeCalledOff) {
    const TemporaryFolder folder;
    BoosterLevel game(folder);
    game.hand.tap("HammerButton");
    EXPECT_TRUE(game.hub().PlayerSelectingHammerHint());
    game.hand.wait(0.4);
    game.hand.tap("HammerButton");
    EXPECT_FALSE(game.hub().IfHintUsing());
    game.hand.wait(0.4);
    game.hand.tap("HammerButton");
    game.hand.wait(0.4);
    game.hand.pressBack();
    EXPECT_FALSE(game.hub().IfHintUsing());
    game.hand.wait(0.4);
    // With the choice called off, a tap on a hidden square must not strike it; the count of 2
    // below would show it.
    game.tapCell(*game.level()->Game()->Grid().GetUnrevealedCells().front());
    EXPECT_EQ(game.count(SkuId::Hammer), 2);

    // The same with the wand, by a tap beside it; then words can be drawn again.
    game.hand.tap("WandButton");
    game.hand.wait(0.4);
    EXPECT_TRUE(game.hub().PlayerSelectingMagicWandHint());
    game.hand.tap({0, 800});
    game.hand.wait(0.4);
    EXPECT_FALSE(game.hub().IfHintUsing());
    const auto word = game.level()->Game()->Words().All().front();
    // Drawing a word proves that the wheel listens again after the wand was put away.
    game.playWord(word->WordStr());
    EXPECT_TRUE(word->IsRevealed());
    EXPECT_EQ(game.count(SkuId::MagicWand), 2);
}

TEST(Boosters, TheLastLetterByABoosterWinsTheLevel) {
    const TemporaryFolder folder;
    BoosterLevel game(folder, 5);
    // Ends only when nothing is hidden, so the five bombs must be enough for level 2. At three
    // letters each, as tested above, they uncover up to 15.
    while (game.hidden() > 0) {
        game.hand.tap("BombButton");
        game.hand.wait(3);
    }
    // No word was drawn in this level; the bombs' letters alone must count as a win.
    EXPECT_TRUE(game.session.runUntil([&] { return game.player().LastLevelWon() == 2; }));
}

TEST(Boosters, ComeWithTheLevelsAndCanBePaidWithCoins) {
    const TemporaryFolder folder;
    BoosterLevel game(folder, 0);
    // Asks the node by its full path. It must exist even while the button is not shown, since the
    // result of the search is used unchecked.
    const auto isShown = [](const char* button) {
        return engine::Scene::current()
            .find(std::string("LevelView/Play/Boosters/Left/") + button)
            ->isActive();
    };
    EXPECT_FALSE(isShown("HammerButton")) << "not in the first levels";
    // The fixture has won level 1 only, so this plays level 2 to its end and stops before the
    // third.
    while (game.player().LastLevelWon() < 2) {
        const int level = game.player().NextLevelIndex();
        ASSERT_TRUE(game.waitForLevel(level));
        game.finishLevel();
    }
    ASSERT_TRUE(game.enterLevel(3));
    game.hand.wait(1.5);
    EXPECT_TRUE(isShown("HammerButton"));
    // The fixture gave none, so all three come from the game on reaching this level.
    EXPECT_EQ(game.count(SkuId::Hammer), 3) << "a gift";
    Hand::savePicture("booster_tutorial");

    // Two taps: on the hammer, and on the square that a finger shows.
    const int hidden = game.hidden();
    game.hand.tap("HammerButton");
    game.hand.wait(0.6);
    Hand::savePicture("booster_tutorial_board");
    EXPECT_FALSE(Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>().HasActivePopups())
        << "one bubble is enough";
    game.tapCell(*game.level()->Game()->Grid().GetUnrevealedCells().front());
    game.hand.wait(3);
    EXPECT_EQ(game.hidden(), hidden - 1);
    // One of the three gifts is spent: the lesson's stroke costs as much as any other.
    EXPECT_EQ(game.count(SkuId::Hammer), 2);
}
