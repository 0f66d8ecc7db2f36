/*
 * Plays levels with a simulated finger and checks when the tutorials of the word game appear and
 * when they end. A test starts on an empty folder, brings up a level, and only then looks up the
 * controller and the view, because they belong to the level on screen. Input goes in as taps and
 * drawn words, time is passed, and then the controller is asked. The saved pictures are for the
 * eye and decide nothing.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "player/api/player2.h"
#include "story/tutorials/in_game_tutorial.h"
#include "story/tutorials/word_tutorial_view.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::InGameTutorialController;
using Kestrova::Tillwick::Presentation::WordGameLockalTutorialView;

TEST(WordTutorial, ANewPlayerIsShownHowToDrawWords) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.enterLevel(1));
    game.passStory();
    // The farm lies between two levels, so each has a screen of its own.
    const auto isActive = [&] { return game.level()->Find<InGameTutorialController>()->IsTutorialActive(); };
    // Unlike isActive, which looks its controller up at each call, this pointer belongs to the
    // screen of level 1, so it must not be used once level 2 is there.
    const auto* view = game.level()->Find<WordGameLockalTutorialView>();
    ASSERT_TRUE(game.session.runUntil([&] { return view->IsShown(); }));
    game.hand.wait(2.2);
    Hand::savePicture("tutorial_first_word");
    EXPECT_TRUE(Hand::find("Tutorials/Hand").isActive());

    for (const char* covered : {"TopPanel/Back", "TopPanel/Settings"}) {
        game.hand.tap(covered);
        game.hand.wait(0.5);
        EXPECT_TRUE(game.level() && game.windowOnTop() == Marrowtap::PopupID::none) << covered;
    }
    const auto words = game.level()->Game()->Words().GetUnrevealedWords();
    // The finger stays down after this, so the screen can be checked in the middle of a word. The
    // word counts only at the release below.
    game.drawWord(words.front()->WordStr());
    game.hand.wait(0.1);
    Hand::savePicture("tutorial_drawing");
    EXPECT_FALSE(Hand::find("Tutorials/View").find("Box")->isActive())
        << "out of the way of the player's finger";
    game.hand.release();
    EXPECT_TRUE(words.front()->IsRevealed());
    game.hand.wait(2.5);
    Hand::savePicture("tutorial_second_word");
    EXPECT_TRUE(isActive());

    // The last word of the list, because the first is already found. One word left the tutorial
    // running, the second ends it.
    game.playWord(words.back()->WordStr());
    game.hand.wait(1.5);
    EXPECT_FALSE(isActive());
    EXPECT_FALSE(view->node().isActive());
    Hand::savePicture("tutorial_over");
    game.hand.wait(3);
    game.goOn();
    ASSERT_TRUE(game.waitForLevel(2));
    game.hand.wait(2);
    EXPECT_FALSE(isActive()) << "it taught this once and for all";

    const auto next = game.level()->Game()->Words().GetUnrevealedWords();
    game.playWord(next.front()->WordStr());
    game.hand.wait(4.5);  // it waits for a pause
    Hand::savePicture("tutorial_dictionary");
    EXPECT_TRUE(isActive());
    game.hand.tap(
        game.placeOf(game.level()->Board().GetWordBoardCell(*next.front()->Cells().front()).node()));
    game.hand.wait(1);
    Hand::savePicture("tutorial_definition");
    EXPECT_FALSE(isActive());
    EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::word_definition));
}

// The button of the shuffle in level 4, the wand in level 15.
TEST(WordTutorial, WhatIsNewInALevelIsTriedAtOnce) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(2));
    ASSERT_TRUE(game.waitForLevel(3));
    const auto isActive = [&] { return game.level()->Find<InGameTutorialController>()->IsTutorialActive(); };
    // The record is removed before the jump, so that the level starts as if the tutorial had never
    // been seen. The && asks for the tutorial only when the jump has worked.
    const auto play = [&](int level, const char* tutorial) {
        AM::Get<Kestrova::Player2>().Tutorials().Remove(tutorial);
        return game.jumpToLevel(level) && isActive();
    };
    ASSERT_TRUE(play(4, "Shuffle"));
    Hand::savePicture("tutorial_shuffle");
    game.hand.tap("Wheel/Shuffle");
    game.hand.wait(1);
    EXPECT_FALSE(isActive());

    // The other boosters have come by then.
    for (const int level : {6, 9, 12}) ASSERT_TRUE(game.jumpToLevel(level));
    ASSERT_TRUE(play(15, "MagicWand"));
    game.hand.wait(1.2);
    Hand::savePicture("tutorial_wand_letters");
    const auto hidden = game.level()->Game()->Grid().GetUnrevealedCells().size();
    game.hand.tap(game.placeOf(game.level()->Wheel().LetterUIs().front()->node()));
    game.hand.wait(4);
    Hand::savePicture("tutorial_wand_used");
    EXPECT_LT(game.level()->Game()->Grid().GetUnrevealedCells().size(), hidden);
    EXPECT_FALSE(isActive());
    // Jumps without play, so the record of the shuffle stays and the tutorial must keep quiet.
    ASSERT_TRUE(game.jumpToLevel(4));
    EXPECT_FALSE(isActive()) << "he knows";
}
