/*
 * Plays in German, switches to Spanish in the middle of a level and checks that the level with the
 * same number begins again with Spanish words. A second run on the same folder then shows that the
 * choice and the progress were kept.
 */
#include <gtest/gtest.h>

#include "contact/settings/language_popup.h"
#include "game/running_game.h"
#include "platform/services.h"

using Kestrova::Tillwick::Presentation::LanguageToggleItem;

// Each language has words of its own. Whoever changes it goes on at his level.
TEST(LevelGame, IsPlayedInTheLanguageThatThePlayerChooses) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        // Has to be set before the first level is built, as its words depend on it.
        platform::Services::current().device.languageCode = "de";
        ASSERT_TRUE(game.waitForLevel(1));
        EXPECT_EQ(game.level()->Game()->Culture().twoLetterCode(), "de");
        EXPECT_FALSE(Hand::sees("Language/Flag")) << "first he shall play";
        game.finishLevel();
        ASSERT_TRUE(game.waitForLevel(2));
        // One word is found before the change, so that the Spanish level can prove that it starts
        // without any.
        game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
        game.hand.wait(1);
        Hand::savePicture("language_1_german_level");
        const auto& popups = Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>();
        const auto& found = *game.level()->Game()->Words().GetRevealedWords().front()->Cells().front();
        game.hand.tap(RunningGame::placeOf(game.level()->Board().GetWordBoardCell(found).node()));
        EXPECT_FALSE(popups.HasActivePopups()) << "there are no meanings in German";

        game.hand.tap("Language/Flag");
        game.hand.wait(1);
        auto* popup = popups.ActivePopup();
        ASSERT_TRUE(popup);
        Hand::savePicture("language_2_choice");
        // The last entry of the list is taken for Spanish; the code of the new level confirms it
        // further down.
        auto& spanish = popup->node().getAllInChildren<LanguageToggleItem>().back()->node();
        game.hand.tap(RunningGame::placeOf(spanish));
        game.hand.tap("LanguageSelection/Ok");
        // The German level has to go first, or the next wait would be content with the old level
        // 2.
        ASSERT_TRUE(game.session.runUntil([&] { return !game.level(); })) << "it was German";
        ASSERT_TRUE(game.waitForLevel(2));
        EXPECT_EQ(game.level()->Game()->Culture().twoLetterCode(), "es");
        EXPECT_TRUE(game.level()->Game()->Words().GetRevealedWords().empty());
        game.finishLevel();
        EXPECT_EQ(game.player().LastLevelWon(), 2);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(3));
    ASSERT_TRUE(game.jumpToLevel(12));
    // The word is drawn but not let go, so the picture shows it under the finger. It counts only
    // after the release. Its Ñ also tests a letter outside ASCII.
    game.drawWord("DAÑO");
    Hand::savePicture("language_3_spanish_level");
    game.hand.release();
    game.hand.wait(1);
    EXPECT_TRUE(game.level()->Game()->Words().Find("DAÑO")->IsRevealed());
}
