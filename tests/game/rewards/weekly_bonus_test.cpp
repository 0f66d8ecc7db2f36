/*
 * Follows a sentence whose letters are collected in levels: how it is laid out, whether the
 * configured sentences can be completed, how a letter passes from the board to the player, and
 * that a full sentence pays a single time. The first two tests need no running game. The others
 * split their story over several games in one folder, so each block also proves what the save has
 * kept. Letters tells what the player owns and InLevel what the level counts, and the two differ
 * until the level is won.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/gifts/support.h"
#include "rewards/weekly/weekly_bonus_screens.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick {
namespace {

using Presentation::LayOutSentence;
using testing::ElementsAre;

// A dot is an empty place, a blank one that is shown between words.
std::vector<std::string> Rows(const std::string& sentence, int rows, int columns,
                              bool isRightToLeft = false) {
    std::vector<std::string> texts;
    // A letter is a string of its own, so a character of several bytes still takes one place.
    for (const auto& row : LayOutSentence(sentence, rows, columns, isRightToLeft)) {
        std::string& text = texts.emplace_back();
        for (const auto& place : row)
            text += !place.isShown ? "." : place.letter.empty() ? " " : place.letter;
    }
    return texts;
}

TEST(WeeklyBonus, LaysASentenceOutWordByWord) {
    // The first three words fill all 11 places; in the next row the place before READY stays
    // empty. Rows without text are still returned.
    EXPECT_THAT(Rows("THE FARM IS READY", 3, 11), ElementsAre("THE FARM IS", ".READY.....", "..........."));
    // With the blank both words would need 13 places, so the second moves down whole.
    EXPECT_THAT(Rows("THE FARMHOUSE", 2, 11), ElementsAre("THE........", "FARMHOUSE.."));
    // From right to left each row is mirrored: the first letter stands at the right edge, and the
    // unused place at the left.
    EXPECT_THAT(Rows("THE FARM", 2, 4, true), ElementsAre(".EHT", "MRAF"));
    // Only a word longer than a row is broken: 13 letters become 11 and 2.
    EXPECT_THAT(Rows("GRANDMOTHERLY TEA", 3, 11), ElementsAre("GRANDMOTHER", "LY TEA.....", "..........."));
}

// A letter without an item could never be found.
TEST(WeeklyBonus, EachSentenceOfTheYearCanBeCompletedAndFitsTheWindow) {
    const engine::Json section = engine::Json::parseWithComments(
        engine::files::readAll(engine::inSource("content/config/weeklyBonus.json")));
    // The blank is in the set from the start, since it has no entry among the letters.
    std::set<std::string> letters{" "};
    for (const engine::Json& letter : section["letters"].elements()) letters.insert(letter["p"].text());
    for (const auto& [language, sentences] : section["c"][0]["$with"].members()) {
        std::set<std::string> different;
        for (const engine::Json& sentence : sentences.elements()) {
            SCOPED_TRACE(sentence.text());
            EXPECT_TRUE(different.insert(sentence.text()).second);
            int length = 0;
            // nextCharacter moves the position on by a whole character, which is why the loop has
            // no step of its own.
            for (std::size_t position = 0; position < sentence.text().size();) {
                std::string letter;
                engine::appendCharacter(letter, engine::nextCharacter(sentence.text(), position));
                EXPECT_TRUE(letters.contains(letter)) << letter;
                // Counts the letters of the current word and begins again at a blank. A word of 12
                // would be broken in a window of 11 columns.
                length = letter == " " ? 0 : length + 1;
                EXPECT_LE(length, 11);
            }
        }
        // One for each week. Repeated sentences count once here, so they can't fill up a short
        // list.
        EXPECT_EQ(different.size(), 52u) << language;
    }
}

int Letters(RunningGame&) {
    return AM::Get<WeeklyBonusFeature>().CollectedCount();
}

// What the level's counter shows.
std::string InLevel(RunningGame& game) {
    // The counter is known by its own name together with its parent's, as the name alone could
    // belong to other texts. Without a counter the result is empty, and the checks for "1/" fail.
    for (const auto* text : game.level()->node().getAllInChildren<engine::TextGraphic>(true)) {
        if (text->node().name() == "Value" && text->node().parent()->name() == "WeeklyBonus")
            return text->text();
    }
    return "";
}

TEST(WeeklyBonus, LettersLieInLevels) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(beginLevel(game, levelsUntil("weeklyBonus") + 1));
        EXPECT_EQ(Letters(game), 0);
        Hand::savePicture("weekly_letter_on_board");
        const auto words = game.level()->Game()->Words().GetUnrevealedWords();
        // Finds the word that has the letter's item on one of its cells; playing that word is what
        // collects it.
        const auto word = std::ranges::find_if(words, [&](const auto* each) {
            return std::ranges::any_of(each->Cells(), [&](const auto* cell) {
                return game.level()->Board().GetWordBoardCell(*cell).RewardItem().Reward().Sku ==
                       SkuId::WeeklyBonusLetter;
            });
        });
        // Must stop the test here, because the iterator is dereferenced next.
        ASSERT_NE(word, words.end());
        game.playWord((*word)->WordStr());
        game.hand.wait(0.5);
        Hand::savePicture("weekly_letter_found");
        game.hand.wait(1);
        EXPECT_EQ(Letters(game), 0) << "nothing is won yet";
        EXPECT_TRUE(InLevel(game).starts_with("1/")) << InLevel(game);
    }
    {
        RunningGame game(folder);
        // The level was left unfinished, so the same one is entered again and its counter has to
        // come back from the save.
        ASSERT_TRUE(beginLevel(game, levelsUntil("weeklyBonus") + 1));
        EXPECT_TRUE(InLevel(game).starts_with("1/")) << InLevel(game) << " when he has been away";
        // Winning the level turns the counted letter into one that the player owns.
        game.finishLevel();
        EXPECT_EQ(Letters(game), 1);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus") + 1));
    EXPECT_EQ(Letters(game), 1);
    game.tapFeature("WeeklyBonus");
    game.hand.wait(0.8);
    Hand::savePicture("weekly_window_fresh");
    game.hand.wait(2);
    Hand::savePicture("weekly_lesson");
    game.hand.tap("WeeklyBonusWindow/Continue");
    game.hand.wait(0.5);
    Hand::savePicture("weekly_window");
}

TEST(WeeklyBonus, ACompleteSentencePaysOnce) {
    const TemporaryFolder folder;
    // Lives outside the blocks because the last game compares its balance with it.
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
        // Otherwise the lesson could lie over the window, as in the test before, and take the taps
        // on Claim.
        game.player().SetUserWatchedTutorial("WeeklyBonus");
        auto& weekly = AM::Get<WeeklyBonusFeature>();
        // Other rewards have letters, too. Each one is a letter that is still missing.
        while (!weekly.IsCompleted()) {
            const int held = Letters(game);
            // The item names no particular letter. Filtered makes a bundle that can be given, or
            // an empty one when no letter is missing.
            const SkuBundle letter =
                SkuBundle(SkuItem(SkuId::WeeklyBonusLetter, SkuItem::UndefinedAmount)).Filtered();
            ASSERT_FALSE(letter.IsEmpty());
            game.player().Core().Inventory().Add(letter, {"Test", "Test", nullptr});
            // Also keeps the loop finite: a round that adds no letter ends the test.
            ASSERT_EQ(Letters(game), held + 1);
        }
        EXPECT_TRUE(
            SkuBundle(SkuItem(SkuId::WeeklyBonusLetter, SkuItem::UndefinedAmount)).Filtered().IsEmpty());
        game.hand.wait(1.5);
        Hand::savePicture("weekly_farm_ready");
        // For this item the second value picks the letter instead of a quantity.
        FlyReward(SkuItem(SkuId::WeeklyBonusLetter, weekly.AvailableLetters().front()));
        game.hand.wait(0.3);
        Hand::savePicture("weekly_letter_flies");
        game.hand.wait(2);
        coins = game.player().Coins();
        game.tapFeature("WeeklyBonus");
        game.hand.wait(3);
        Hand::savePicture("weekly_window_complete");
        game.hand.tap("WeeklyBonusWindow/Claim");
        // A second tap right away must not pay another 150.
        game.hand.tap("WeeklyBonusWindow/Claim");
        game.hand.wait(0.6);
        Hand::savePicture("weekly_claimed");
        game.hand.wait(2);
        coins += 150;
        EXPECT_EQ(game.player().Coins(), coins);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("weeklyBonus")));
    EXPECT_EQ(game.player().Coins(), coins);
    EXPECT_TRUE(AM::Get<WeeklyBonusFeature>().IsCompleted());
    // The sentence stays completed after the payment, so completion alone can't allow a claim; a
    // further one is refused.
    EXPECT_FALSE(AM::Get<WeeklyBonusFeature>().ClaimReward(nullptr));
    game.tapFeature("WeeklyBonus");
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("WeeklyBonusWindow/Claim"));
    Hand::savePicture("weekly_window_paid");
}

}  // namespace
}  // namespace Kestrova::Tillwick
