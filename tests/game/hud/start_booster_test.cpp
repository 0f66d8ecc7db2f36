/*
 * Follows boosters that are picked ahead of a level, from the choice to their effect on the board
 * and the count left in the inventory. The choice is made through the controller itself or through
 * the window that asks, and a level's beginning uses it up. Further tests settle when that window
 * appears, what becomes of it if a level starts some other way, and whether the beetles' rewards
 * outlast a restart.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "hud/pregame/start_level_popups.h"
#include "level/plugins/beetle_plugin.h"
#include "puzzle/api/beetles.h"
#include "puzzle/api/puzzle_queries.h"
#include "ui/api/popup_id.h"

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;

// Boosters that are chosen before a level act as soon as its board is ready, one of each is used up, and those of the
// level wait meanwhile.
TEST(StartBoosters, HelpAtTheBeginningOfALevel) {
    // The name goes into the pictures, whose moments are seconds since the boosters became active.
    struct Case {
        SkuId sku;
        const char* name;
        std::initializer_list<double> pictures;
    };
    for (const Case& each :
         {Case{SkuId::Ant, "ants", {1.4, 1.8, 2.4, 3}}, Case{SkuId::Pecker, "pecker", {1.2, 1.5}},
          Case{SkuId::PreGameFireworks, "fireworks", {1.4, 1.7}},
          Case{SkuId::PreGameMagicWand, "wand", {1, 2, 3.5, 4.2}}}) {
        SCOPED_TRACE(each.name);
        const TemporaryFolder folder;
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        auto& boosters = AM::Get<PreGameBoosterController>();
        // A pick must fail without stock, or a level could begin with a booster that nobody owns.
        EXPECT_FALSE(boosters.PreGameBoostersPick(each.sku, true, {}, true)) << "he has none";
        // Two, so that one used and one left can be told from none used or all used.
        game.player().UserInventory().Add({each.sku, 2}, {"Test", "Test"});
        game.finishLevel();
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
        // The same pick as before, now with stock, made on the farm before the level is asked for.
        EXPECT_TRUE(boosters.PreGameBoostersPick(each.sku, true));
        AM::Get<Kestrova::Tillwick::IGameManager>().GameModeTransition(Kestrova::Tillwick::GameMode::Word);
        ASSERT_TRUE(game.session.runUntil([&] { return boosters.HasActivePregameBoosters(); }));
        double now = 0;
        for (const double moment : each.pictures) {
            // Waits only for the difference: 1.4, 1.8 and 2.4 mean 1.4, then 0.4, then 0.6
            // seconds. The names end in tenths, such as 14.
            game.hand.wait(moment - now);
            now = moment;
            Hand::savePicture(std::string("start_") + each.name + "_" +
                              std::to_string(static_cast<int>(moment * 10)));
        }
        EXPECT_TRUE(game.session.runUntil([&] { return !boosters.HasActivePregameBoosters(); }));
        game.hand.wait(1);
        // No word has been drawn in this level, so what is revealed was revealed by the booster.
        // The loop below asks whether the board shows it too.
        EXPECT_FALSE(game.level()->Game()->Grid().GetRevealedCells().empty());
        for (const auto* cell : game.level()->Game()->Grid().GetRevealedCells()) {
            EXPECT_EQ(game.level()->Board().GetWordBoardCell(*cell).CurrentState(),
                      Crossloom::WordBoardCell::State::Found);
        }
        EXPECT_EQ(game.player().UserInventory().GetSkuAmount(each.sku), 1);
    }
}

// With two ants he may choose them; what he doesn't own is offered for coins.
TEST(StartBoosters, AreChosenBeforeALevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    auto& inventory = game.player().UserInventory();
    inventory.Add({SkuId::Ant, 2}, {"Test", "Test"});
    // A stock of its own, apart from SkuId::Pecker: it switches the pecker on without a tap, while
    // the ants wait to be chosen.
    inventory.Add({SkuId::PeckerUnlimited, 30}, {"Test", "Test"});
    inventory.Add({SkuId::Coins, 210}, {"Test", "Test"});
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::play_game_pboosters,
        Kestrova::Tillwick::Presentation::StartLevelPreGameBoosterPopupInData{});
    game.hand.wait(0.6);
    const auto& boosters = AM::Get<PreGameBoosterController>();
    EXPECT_TRUE(boosters.IsPreGameBoosterActivated(SkuId::Pecker)) << "he has it without a limit";
    EXPECT_FALSE(boosters.IsPreGameBoosterActivated(SkuId::Ant));
    game.hand.tap("StartGameBoosters/Ant");
    EXPECT_TRUE(boosters.IsPreGameBoosterActivated(SkuId::Ant));
    game.hand.wait(0.3);
    Hand::savePicture("start_choose");
    // A second tap takes the choice back.
    game.hand.tap("StartGameBoosters/Ant");
    EXPECT_FALSE(boosters.IsPreGameBoosterActivated(SkuId::Ant));

    // He owns none of these, so the tap leads to the offer instead of a choice.
    game.hand.tap("StartGameBoosters/Fireworks");
    game.hand.wait(0.6);
    game.hand.tap("BoosterBuy/Buy");
    game.hand.wait(0.6);
    // They come as a bundle of three, and his 210 coins cover it.
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::PreGameFireworks), 3);
    EXPECT_TRUE(boosters.IsPreGameBoosterActivated(SkuId::PreGameFireworks)) << "bought, and chosen at once";
}

// He may begin another level than the one that he is asked about, such as the day's chase.
TEST(StartBoosters, TheirChoiceGoesWhenALevelBegins) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(30));
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    popups.Show(Marrowtap::PopupID::play_game_pboosters,
                Kestrova::Tillwick::Presentation::StartLevelPreGameBoosterPopupInData{
                    Kestrova::Tillwick::Presentation::ScreenSource::Lobby, true, 1});
    game.hand.wait(0.6);
    // Starts the level past the open question, without its Play button.
    AM::Get<Kestrova::Tillwick::IGameManager>().GameModeTransition(Kestrova::Tillwick::GameMode::Word);
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    // Time for a leftover question to disturb the level; it must still be running afterwards.
    game.hand.wait(3);
    EXPECT_TRUE(game.level() && game.level()->IsLevelInProgress());
    EXPECT_FALSE(popups.HasActivePopup(Marrowtap::PopupID::play_game_pboosters));
}

// Who has none goes from level to level. Who has some chooses between two levels, and uses them all from his farm.
TEST(StartBoosters, OnlyAskThoseWhoHaveSome) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    auto& inventory = game.player().UserInventory();
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    int questions = 0;
    // Counts openings, not whether the window is open now, so a question that came and went is
    // still noticed.
    const auto shown = popups.PopUpShowEvent.subscribe(
        [&](Marrowtap::PopupID popup) { questions += popup == Marrowtap::PopupID::play_game_pboosters; });
    ASSERT_TRUE(game.jumpToLevel(24));
    game.finishLevel();
    ASSERT_TRUE(game.waitForLevel(25));
    EXPECT_EQ(questions, 0);

    // Given while level 25 is being played, so its end is the first time that there is something
    // to ask.
    inventory.Add({SkuId::Ant, 2}, {"Test", "Test"});
    inventory.Add({SkuId::Pecker, 2}, {"Test", "Test"});
    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return questions == 1; }));
    game.hand.wait(0.6);
    game.hand.tap("StartGameBoosters/Ant");
    game.hand.wait(0.3);
    Hand::savePicture("start_after_a_level");
    game.hand.tap("StartGameBoosters/Play");
    ASSERT_TRUE(game.waitForLevel(26));
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Ant), 1);
    // He picked the ants alone: they go from 2 to 1, and the peckers stay at 2.
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Pecker), 2);

    ASSERT_TRUE(game.visitFarm(26));
    game.closeWindows();
    game.hand.tap("FarmHud/Play");
    ASSERT_TRUE(game.waitForLevel(27));
    // From the farm nothing is asked and both kinds are used: ants from 1 to 0, peckers from 2 to
    // 1.
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Ant), 0);
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Pecker), 1);
}

// Each uncovers a word's first letter, and what it leaves on the others is the player's as he finds them, also when the
// game was closed in between.
TEST(StartBoosters, BeetlesLeaveRewards) {
    const TemporaryFolder folder;
    // Takes pointers to cells of more than one kind, hence the generic parameter and the word
    // template before the call.
    const auto isReward = [](const auto* cell) {
        return cell->template GetComponent<Kestrova::Tillwick::BeetleRewardComponent>() != nullptr;
    };
    const auto lyingRewards = [&](RunningGame& game) {
        const auto cells = Kestrova::Tillwick::GetCellsWithItems(*game.level()->Game());
        return static_cast<std::size_t>(std::ranges::count_if(cells, isReward));
    };
    // Each lies on the board or has become a coin.
    const auto allRewards = [&](RunningGame& game) {
        // The sum stays the same when a reward is collected: with 5 coins and 3 lying it is 8, and
        // after one is taken 6 + 2. So it shows a reward that is lost or paid twice.
        return game.player().Coins() + static_cast<std::int64_t>(lyingRewards(game));
    };
    // Both live outside the block because they are compared after the first game has been closed.
    std::int64_t rewards = 0;
    int beetles = 0;
    {
        RunningGame game(folder);
        // Nothing else is paid meanwhile: the next day and its gift are far.
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.waitForLevel(1));
        game.player().UserInventory().Add({SkuId::Beetle, 3}, {"Test", "Test"});
        // Makes 20 the next level without playing those between.
        game.player().SetLastLevelWon(19);
        game.player().Core().SetTermsOfServiceVersion(1);
        // Not awaited: the level begins while the loop below lets time pass, 6 times 0.8 seconds,
        // and takes pictures.
        game.level()->PlayLevel().forget();
        for (const int moment : {0, 1, 2, 3, 4, 5}) {
            game.hand.wait(0.8);
            Hand::savePicture("start_beetles_" + std::to_string(moment));
        }
        ASSERT_TRUE(game.waitForLevel(20));
        beetles = Kestrova::Tillwick::GetBeetlesUsedCount(*game.level()->Game());
        EXPECT_TRUE(beetles == 2 || beetles == 1)
            << "two a level, unless other rewards lie on all words but one";
        // Whether one or two went to work, exactly that many must be missing from the three.
        EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Beetle), 3 - beetles);
        for (const auto* cell : game.level()->Game()->Grid().GetRevealedCells()) {
            EXPECT_EQ(game.level()->Board().GetWordBoardCell(*cell).CurrentState(),
                      Crossloom::WordBoardCell::State::Found);
        }
        // Without a reward on the board, the restart below would prove nothing.
        EXPECT_GT(lyingRewards(game), 0u);
        // Noted just before the game goes. This test doesn't ask for a save, so the board and the
        // coins must have been kept by the game itself.
        rewards = allRewards(game);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(20));
    // The level is taken up again, not begun anew, so no further beetle may be spent.
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Beetle), 3 - beetles);
    EXPECT_EQ(allRewards(game), rewards);
    Hand::savePicture("start_beetles_restored");
    // Compared after one word is played: with 3 lying, fewer must be left; with 0 there is nothing
    // to collect, and both sides of the check are false.
    const std::size_t lying = lyingRewards(game);
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        // Other rewards may lie on the words without a beetle.
        if (std::ranges::none_of(word->Cells(), isReward)) continue;
        // One such word is enough, so the loop stops after it. Its reward should move from the
        // board to the coins and leave the sum as it was.
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.3);
        Hand::savePicture("start_beetles_collected");
        break;
    }
    // The booster that the level introduces may have collected the only one already.
    EXPECT_EQ(lyingRewards(game) < lying, lying > 0);
    EXPECT_EQ(allRewards(game), rewards);
}
