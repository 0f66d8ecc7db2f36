#include <gtest/gtest.h>

#include "game/running_game.h"
#include "tools/levels/packing.h"
#include "ui/api/localization.h"

using namespace Kestrova::Localization;
using Kestrova::WordPuzzle::WordPuzzleWord;

namespace {

void speakHebrew() {
    if (LocalizationProvider::Shared()) return;
    LocalizationProvider::SetShared(
        std::make_shared<DictionaryLocalizationProvider>(engine::Culture::get("he")));
}

}  // namespace

TEST(LevelGame, HebrewLevelsArePlayedFromRightToLeftAndTakenUpAgain) {
    const TemporaryFolder folder;
    Kestrova::Levels::PackBank(GAME_SOURCE_DIR "/tests/puzzle/levels", "main.json", folder / "shipped/banks");
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.session.runUntil([&] { return Kestrova::Tillwick::AM::Services() != nullptr; }));
        game.player().Core().SetLanguageCode("he");
        game.hand.wait(2);
    }
    std::string found;
    {
        RunningGame game(folder);
        speakHebrew();
        ASSERT_TRUE(game.waitForLevel(1));
        const auto puzzle = game.level()->Game();
        EXPECT_TRUE(puzzle->Culture().isRightToLeft());
        for (const auto& word : puzzle->Words().All()) {
            if (word->IsHorizontal()) found = word->WordStr();
        }
        game.drawWord(found);
        Hand::savePicture("level_hebrew_drawing");
        game.hand.release();
        game.hand.wait(1);
        const WordPuzzleWord& word = *puzzle->Words().Find(found);
        EXPECT_TRUE(word.IsRevealed());
        const auto placeOf = [&](const auto* cell) {
            return game.level()->Board().GetWordBoardCell(*cell).node().position().x;
        };
        EXPECT_GT(placeOf(word.Cells().front()), placeOf(word.Cells().back())) << "it begins on the right";
        Hand::savePicture("level_hebrew");
    }
    RunningGame game(folder);
    speakHebrew();
    ASSERT_TRUE(game.waitForLevel(1));
    const auto puzzle = game.level()->Game();
    EXPECT_TRUE(puzzle->Words().Find(found)->IsRevealed());
    for (const WordPuzzleWord* word : puzzle->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.4);
    }
    EXPECT_TRUE(puzzle->Grid().IsRevealed());
}
