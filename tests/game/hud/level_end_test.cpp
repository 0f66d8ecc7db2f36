/*
 * Covers how a level ends and what comes after: running out of moves, giving up, leaving, winning,
 * and the change of background between levels. Most tests play through the visible buttons and
 * then ask the popup manager, the player and the level whether they agree. A small fixture
 * shortens the first level to a few moves, so that wrong words soon use them up. Because windows
 * open and close with animations, the tests wait a little before they tap or look.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "hud/api/boosters.h"
#include "hud/api/word_definition.h"
#include "hud/lives/lives_manager_logic.h"
#include "platform/services.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Marrowtap::IPopupManager;
using Marrowtap::PopupID;

namespace {

// A level in which few words may be tried.
struct ShortLevel : RunningGame {
    // The limit is set in the puzzle after the level has opened, so the number on the screen has
    // to be brought up to date by a call of its own.
    ShortLevel(const TemporaryFolder& folder, int moves) : RunningGame(folder) {
        EXPECT_TRUE(waitForLevel(1));
        level()->Game()->SetMaxTurns(moves);
        level()->UpdateRemainingMovesUI();
    }
    void playWrongWord() {
        // Tries all letters of the wheel in sorted order, then in the next orders, until the
        // puzzle doesn't know the word. From C, A and T comes ACT, and if that were an answer,
        // ATC. Sorting makes the result independent of how the wheel lies. Some order must be no
        // word, or the search wouldn't end.
        std::string letters;
        for (const auto* letter : level()->Wheel().LetterUIs()) letters += letter->Text();
        std::ranges::sort(letters);
        while (level()->Game()->Words().Find(letters)) std::ranges::next_permutation(letters);
        playWord(letters);
        // Gives the window for used-up moves the time to open, as the callers ask for it straight
        // afterwards.
        hand.wait(1.2);
    }
    bool isOpen(PopupID id) { return AM::Get<IPopupManager>().HasActivePopup(id); }
};

}  // namespace

TEST(LevelEnd, MovesCanBeBoughtWhenTheyAreUsedUp) {
    const TemporaryFolder folder;
    ShortLevel game(folder, 2);
    game.player().UserInventory().Add({SkuId::Coins, 100}, {"Test", "Test"});
    // Read after the gift of 100, so that only the price of 90 lies between this and the later
    // count.
    const std::int64_t coins = game.player().Coins();
    game.playWrongWord();
    Hand::savePicture("moves_left");
    EXPECT_FALSE(game.isOpen(PopupID::out_of_moves));
    // The same wrong word as before, and it still costs a move: 2, then 1, then 0 and the window.
    game.playWrongWord();
    ASSERT_TRUE(game.isOpen(PopupID::out_of_moves));
    game.hand.wait(0.5);
    Hand::savePicture("moves_out");

    game.hand.tap("PlayOn");
    game.hand.wait(4);
    EXPECT_EQ(game.player().Coins(), coins - 90);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Pecker), 0)
        << "the woodpecker helped at once";
    // Only wrong words were played, so these letters must come from the woodpecker that was part
    // of the purchase.
    EXPECT_FALSE(game.level()->Game()->Grid().GetRevealedCells().empty());
    EXPECT_TRUE(game.level()->IsLevelInProgress());
    EXPECT_GE(game.level()->Game()->TurnsLeft(), 4);
}

TEST(LevelEnd, GivingUpLosesTheLevelOnce) {
    // The window's own button and the back key must lead to the same end.
    for (const bool usesBackKey : {false, true}) {
        const TemporaryFolder folder;
        ShortLevel game(folder, 1);
        const std::int64_t coins = game.player().Coins();
        game.playWrongWord();
        ASSERT_TRUE(game.isOpen(PopupID::out_of_moves));
        game.hand.wait(0.5);
        usesBackKey ? game.hand.pressBack() : game.hand.tap("OutOfMoves/CloseButton");
        game.hand.wait(2);
        EXPECT_FALSE(game.isOpen(PopupID::out_of_moves));
        EXPECT_EQ(game.player().LastLevelWon(), 0);
        // Giving up neither sells moves nor pays for the level.
        EXPECT_EQ(game.player().Coins(), coins);
        EXPECT_TRUE(game.waitForLevel(1)) << "it begins again";
    }
}

// Where lives come to an end, leaving costs one.
TEST(LevelEnd, WhoMayLoseALifeIsAskedBeforeHeLeaves) {
    const TemporaryFolder folder;
    ShortLevel game(folder, 3);
    game.playWrongWord();
    // Set while the level already runs; from here on leaving would cost him a life he doesn't have
    // to spare.
    AM::Get<Assets::Hearthold::Scripts::LivesManagerLogic>().SetFakeZeroLives(true);
    // An ASSERT in here leaves only the lambda, not the test, so a missing window is reported and
    // the steps after it still run.
    const auto ask = [&] {
        game.level()->Find<Crossloom::IUIController>()->BackWithConfirmation();
        game.hand.wait(0.6);
        ASSERT_TRUE(game.isOpen(PopupID::quit_level));
    };
    ask();
    Hand::savePicture("level_quit");
    game.hand.tap("QuitLevel/Keep");
    game.hand.wait(0.6);
    EXPECT_FALSE(game.isOpen(PopupID::out_of_moves));
    EXPECT_TRUE(game.level()->IsLevelInProgress());

    ask();
    // One wrong word has been played, so a limit of 1 leaves no move. Closing the question must
    // then offer moves instead of returning to a level that can't go on.
    game.level()->Game()->SetMaxTurns(1);  // as many as he has had
    game.hand.tap("QuitLevel/CloseButton");
    game.hand.wait(0.6);
    EXPECT_TRUE(game.isOpen(PopupID::out_of_moves)) << "he can't play on without";
    // Back to 3 with one used, so two moves are left and the last question starts from a playable
    // level.
    game.level()->Game()->SetMaxTurns(3);
    AM::Get<IPopupManager>().ForceCloseAllPopups();
    game.hand.wait(0.6);

    ask();
    game.hand.tap("QuitLevel/Quit");
    // The level is gone when level() gives null.
    EXPECT_TRUE(game.session.runUntil([&] { return !game.level(); }));
    EXPECT_FALSE(game.isOpen(PopupID::out_of_moves));
}

TEST(LevelEnd, TheWayIntoTheSeasonalRoomLeavesNoWindowOpen) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    // Has to be set before the level is won, because the way to the season is a button in the
    // window that shows the win.
    game.player().Core().SetActiveSeasonalInVistas("FeastBarn");
    ASSERT_TRUE(game.waitForLevel(9));
    game.findAllWords();
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelComplete/Tasks/Canvas/Season"); }));
    game.hand.wait(1);
    Hand::savePicture("level_won_season");
    game.hand.tap("LevelComplete/Tasks/Canvas/Season");
    const auto& manager = AM::Get<Kestrova::Tillwick::IGameManager>();
    // Both are needed: the level goes first, and a story may still be running in the room.
    ASSERT_TRUE(game.session.runUntil([&] { return !game.level() && game.isStoryTold(); }));
    EXPECT_EQ(manager.CurrentGameMode(), Kestrova::Tillwick::GameMode::SeasonRoom);
    EXPECT_FALSE(Hand::sees("LevelComplete"));
}

// Where nothing tells what the last word means, the rest moves together.
TEST(LevelEnd, AWonLevelHasNoHoleInAnyLanguage) {
    for (const char* language : {"en", "de", "es"}) {
        SCOPED_TRACE(language);
        const TemporaryFolder folder;
        RunningGame game(folder);
        platform::Services::current().device.languageCode = language;
        ASSERT_TRUE(game.visitFarm(8));
        ASSERT_TRUE(game.waitForLevel(9));
        game.findAllWords();
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelComplete/Next"); }));
        game.hand.wait(1);
        Hand::savePicture(std::string("level_won_") + language);
        // Zero means that no part has been seen yet, so the topmost one isn't measured against
        // anything.
        float above = 0;
        for (const char* part : {"Ribbon", "Tasks/Page1", "Definition", "Next"}) {
            const std::string name = std::string("LevelComplete/") + part;
            // A missing part is skipped and the next is measured against the last one seen. With
            // parts at 500, 100 and -300 the gaps are 400; without the middle one the gap would be
            // 800, a hole.
            if (!Hand::sees(name)) continue;
            const float place = Hand::placeOf(name).y;
            if (above != 0) EXPECT_LT(above - place, 600) << "above " << part;
            above = place;
        }
    }
}

TEST(LevelEnd, BoostersAreSoldInBundles) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    auto& inventory = game.player().UserInventory();
    // One bomb to use up first: only with none left does its button open the offer.
    inventory.Add({SkuId::Bomb, 1}, {"Test", "Test"});
    game.hand.wait(0.3);
    game.hand.tap("BombButton");
    game.hand.wait(4);
    ASSERT_EQ(inventory.GetSkuAmount(SkuId::Bomb), 0);
    for (const int coins : {129, 130}) {
        // Tops up to exactly the wanted amount: with 10 coins and 129 wanted, 119 are added.
        inventory.Add({SkuId::Coins, coins - game.player().Coins()}, {"Test", "Test"});
        game.hand.tap("BombButton");
        game.hand.wait(0.6);
        Hand::savePicture("booster_buy");
        game.hand.tap("BoosterBuy/Buy");
        game.hand.wait(0.6);
        // Who is short of coins is led to the store.
        for (int open = 3; open > 0 && AM::Get<Marrowtap::IPopupManager>().HasActivePopups(); --open) {
            game.hand.pressBack();
            game.hand.wait(0.6);
        }
    }
    // The bundle is three bombs for 130 coins. The try with 129 buys nothing; had both succeeded,
    // there would be six.
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Bomb), 3) << "one coin less isn't enough";
    EXPECT_EQ(game.player().Coins(), 0);
}

TEST(LevelEnd, MeaningsOfWordsAreLeafedThrough) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    Kestrova::Tillwick::Presentation::WordDefinitionPopupInData inData;
    inData.Definitions = {{"BARN", "A large building of a farm, for hay and animals."},
                          {"HEN", "A female bird."},
                          {"HAY", "Dry grass."}};
    AM::Get<IPopupManager>().Show(PopupID::word_definition, inData);
    game.hand.wait(0.6);
    Hand::savePicture("definition");
    const auto title = [] { return Hand::find("WordDefinition/Title").get<engine::Text>()->text(); };
    game.hand.tap("WordDefinition/Next");
    game.hand.wait(0.5);
    EXPECT_EQ(title(), "HEN");
    // A pull to the left goes on, one to the right goes back. The slight slant of 10 must not
    // spoil it. The titles run from BARN to HEN, HAY and HEN again.
    game.hand.drag({200, 0}, {-200, 10});
    game.hand.wait(0.5);
    EXPECT_EQ(title(), "HAY");
    game.hand.drag({-200, 0}, {200, 10});
    game.hand.wait(0.5);
    EXPECT_EQ(title(), "HEN");
}

TEST(LevelEnd, AFoundWordTellsWhatItMeans) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    game.finishLevel();
    ASSERT_TRUE(game.waitForLevel(2));
    const auto word = game.level()->Game()->Words().All().front();
    game.playWord(word->WordStr());
    game.hand.wait(1.5);
    game.hand.tap("FeatureDropdown/Header");
    game.hand.wait(0.5);
    Hand::savePicture("definitions_button");
    EXPECT_TRUE(Hand::sees("MoreButtons/Definitions"));
    // Closes the list again before the board is tapped.
    game.hand.tap("FeatureDropdown/Header");
    game.hand.wait(0.5);
    // Any found word can be asked about by its squares; this takes the first square of the word
    // just played.
    game.hand.tap(
        RunningGame::placeOf(game.level()->Board().GetWordBoardCell(*word->Cells().front()).node()));
    game.hand.wait(0.6);
    Hand::savePicture("definition_of_found");
    EXPECT_EQ(Hand::find("WordDefinition/Title").get<engine::Text>()->text(),
              engine::Culture::invariant().toUpper(word->WordStr()));
    // The level can't be finished under an open window.
    game.hand.tap("WordDefinition/CloseButton");
    game.hand.wait(0.5);
    game.finishLevel();
    ASSERT_TRUE(game.waitForLevel(3));
}

// Every twenty levels there is another place behind them, and the player sees it come.
TEST(LevelEnd, TheBackgroundChangesBeforeTheEyes) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Comes from the farm as if the level before had just been won, so levels can be skipped.
    const auto play = [&](int level) {
        ASSERT_TRUE(game.visitFarm(level - 1));
        game.hand.tap("FarmHud/Play");
    };
    play(20);
    ASSERT_TRUE(game.waitForLevel(20));
    const auto background = [] {
        return Hand::find("LevelView/Background/Picture").get<engine::Image>()->sprite();
    };
    const auto before = background();
    play(22);
    // Also passes the choice of boosters on the way, which would otherwise stand before the
    // change.
    const auto isChanging = [&] {
        game.passBoosterChoice();
        return AM::Get<IPopupManager>().HasActivePopup(PopupID::switch_backgrounds_popup);
    };
    ASSERT_TRUE(game.session.runUntil(isChanging));
    // Ten pictures, 0.4 seconds apart, follow the change for four seconds.
    for (int moment = 0; moment < 10; ++moment) {
        Hand::savePicture("background_" + std::to_string(moment));
        game.hand.wait(0.4);
    }
    ASSERT_TRUE(game.waitForLevel(22));
    EXPECT_NE(background(), before);

    // Who has seen enough taps, and plays.
    play(42);
    ASSERT_TRUE(game.session.runUntil(isChanging));
    game.hand.wait(0.5);
    const double tapped = game.session.clock().time();
    game.hand.tap({0, 0});
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    // Measured on the game's clock from just before the tap: the rest of the show must be cut
    // short, not played to its end.
    EXPECT_LT(game.session.clock().time() - tapped, 1);
    game.hand.wait(1);
    Hand::savePicture("background_tapped");
}

TEST(LevelEnd, TheGameCanBeClosedWhileTheNextPlaceAppears) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(19));
    ASSERT_TRUE(game.waitForLevel(20));
    game.finishLevel();
    EXPECT_TRUE(game.session.runUntil(
        [] { return AM::Get<IPopupManager>().HasActivePopup(PopupID::switch_backgrounds_popup); }));
    // The test ends here on purpose with the change half done. The game is destroyed before its
    // folder, and must get through that while the window is still moving.
    game.hand.wait(0.5);
}
