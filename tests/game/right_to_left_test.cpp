/*
 * Plays a Hebrew level with content put together for the test, draws one word, and lets a second
 * game in the same folder take the level up again. The level bank and the changed configuration
 * have to lie in the folder before the first game is made.
 */
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/files/zip.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "tools/levels/packing.h"

using Kestrova::WordPuzzle::WordPuzzleWord;

namespace {

// What ships with the game, with Hebrew among the languages.
void offerHebrew(const TemporaryFolder& folder) {
    const auto shipped = engine::ZipArchive::open(engine::inBuild("content/Configuration.zip"));
    engine::ZipWriter changed;
    // Copies the configuration entry by entry and replaces only the list of languages, so
    // everything else stays as shipped.
    for (const auto& entry : shipped->entries()) {
        const bool isLanguages = entry.name == "localization.json";
        changed.add(entry.name, isLanguages ? R"({"languages": ["he"]})" : shipped->read(entry.name));
    }
    const std::string texts = folder / "shipped/resources/Localization/localization.he.json";
    engine::files::makeFolder(engine::files::folderOf(texts));
    engine::files::writeAll(texts, R"({"l": "he", "lt": []})");
    engine::files::writeAll(folder / "shipped/Configuration.zip", changed.pack());
}

// Called for each game anew, after it is made and before its session runs.
void speakHebrew() {
    platform::Services::current().device.languageCode = "he";
}

}  // namespace

TEST(LevelGame, HebrewLevelsArePlayedFromRightToLeftAndTakenUpAgain) {
    const TemporaryFolder folder;
    Kestrova::Levels::PackBank(engine::inSource("tests/puzzle/levels"), "main.json",
                               folder / "shipped/banks");
    offerHebrew(folder);
    std::string found;
    {
        RunningGame game(folder);
        speakHebrew();
        ASSERT_TRUE(game.waitForLevel(1));
        const auto puzzle = game.level()->Game();
        EXPECT_TRUE(puzzle->Culture().isRightToLeft());
        for (const auto& word : puzzle->Words().All()) {
            // Only a horizontal word can show the direction, since the check below compares x. The
            // last one found is kept.
            if (word->IsHorizontal()) found = word->WordStr();
        }
        // The finger stays down for the picture; the word counts only once it is released.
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
    // Looked up by the text from the first game, so this must be the same puzzle, with the word
    // still revealed.
    EXPECT_TRUE(puzzle->Words().Find(found)->IsRevealed());
    for (const WordPuzzleWord* word : puzzle->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.4);
    }
    EXPECT_TRUE(puzzle->Grid().IsRevealed());
}
