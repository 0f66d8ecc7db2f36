/*
 * Plays the daily word puzzle as a player would, by tapping named nodes of a running game, and
 * reads the outcome from the word feature, the player's inventory and the open windows. One test
 * carries a half-played board over a restart, then wins and claims the prize. The other crosses
 * into a new year and plays a missed December word from the calendar. The order of the taps
 * follows the order in which windows open, and the waits between them give the game time to get
 * there.
 */
#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "engine/draw/text.h"
#include "game/running_game.h"
#include "ui/api/popup_id.h"
#include "wordguess/screens/wordle_calendar_popups.h"
#include "wordguess/screens/wordle_popup.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using Marrowtap::PopupID;

const int unlockLevel = levelsUntil(528);

bool IsOpen(PopupID popup) {
    return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(popup);
}

// The current item is dereferenced without a check, so this may only be called while the feature
// has one.
std::u16string WordOfTheDay() {
    return AM::Get<WordleFeature>().TryGetCurrentItem()->Word();
}

// Taps one key for each letter. The letter is part of the node's name, so S taps Keys/KeyS.
// Nothing is entered yet, which lets a test leave a row unfinished.
void Type(RunningGame& game, const std::u16string& word) {
    for (const char16_t letter : word) {
        const std::string key = "Keys/Key" + engine::toUtf8(std::u16string_view(&letter, 1));
        game.hand.tap(std::string_view(key));
    }
}

// Any that isn't the word, but exists.
std::u16string WrongWord() {
    return WordOfTheDay() == u"STONE" ? u"PLANT" : u"STONE";
}

void Guess(RunningGame& game, const std::u16string& word) {
    Type(game, word);
    game.hand.tap("Board/Enter");
}

TEST(WordOfTheDay, IsPlayedOverARestartAndPaysOnce) {
    // Declared outside the inner block, since both games use the same folder and the second has to
    // find what the first saved.
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.visitFarm(unlockLevel));
        game.hand.wait(2);
        Hand::savePicture("word_farm");
        game.tapFeature("Wordle");
        game.hand.wait(1);
        ASSERT_TRUE(IsOpen(PopupID::wordle_popup));
        EXPECT_TRUE(IsOpen(PopupID::wordle_calendar_info_pupup)) << "the rules come before the game";
        game.hand.tap("WordRules/Ok");
        game.hand.wait(1);
        Hand::savePicture("word_board");
        game.hand.tap("WordGuess/Info");
        game.hand.wait(1);
        EXPECT_TRUE(IsOpen(PopupID::wordle_calendar_info_pupup));
        Hand::savePicture("word_info");
        game.hand.tap("WordRules/Ok");
        game.hand.wait(1);
        // Five letters fill the row, but they make no word, so the board has to refuse them. The
        // -1 below means that no attempt has been validated.
        Type(game, u"QQQQQ");
        Hand::savePicture("word_not_valid");
        game.hand.tap("Board/NotAWord");
        EXPECT_EQ(AM::Get<WordleFeature>().TryGetCurrentItem()->LastValidatedAttempt(), -1)
            << "no row is used up";
        Guess(game, WrongWord());
        // Four pictures, 0.28 seconds apart, catch the row at different moments after the guess.
        for (int i = 1; i <= 4; ++i) {
            game.hand.wait(0.28);
            Hand::savePicture("word_turns_" + std::to_string(i));
        }
        // Typed without Enter, so that an unfinished row is part of what gets saved.
        Type(game, u"AB");
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(unlockLevel));
    game.hand.wait(2);
    game.tapFeature("Wordle");
    game.hand.wait(1);
    Hand::savePicture("word_goes_on");
    const WordleItemPtr item = AM::Get<WordleFeature>().TryGetCurrentItem();
    // The entered guess and the unfinished row. The latter comes back padded with spaces to the
    // five letters of a word.
    ASSERT_EQ(item->CurrentAttempts().size(), 2u);
    EXPECT_EQ(item->CurrentAttempts()[1]->GetWord(), u"AB   ");
    // One tap for A and one for B, which leaves the second row empty for the hammer.
    game.hand.tap("Board/Backspace");
    game.hand.tap("Board/Backspace");

    // The hammer shows one letter, which stays.
    game.player().UserInventory().Add({SkuId::Hammer, 1}, {"Test", "Test"});
    // Read after the gift, so the check further down sees just the one hammer that is spent,
    // however many there were before.
    const std::int64_t hammers = game.player().UserInventory().GetSkuAmount(SkuId::Hammer);
    // The hammer needs a cell to be chosen before it is used up. Rows have five cells and children
    // count from 0, so child 5 is row 1, column 0.
    game.hand.tap("Board/Hammer");
    game.hand.wait(0.3);
    Hand::savePicture("word_hammer_where");
    // The first cell of the second row.
    game.hand.tap(RunningGame::placeOf(*Hand::find("Board/Cells").child(5)));
    game.hand.wait(1);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), hammers - 1);
    Hand::savePicture("word_hammer_used");

    const std::int64_t coins = game.player().Coins();
    // The hammer has already filled the first cell, so only the letters from index 1 on are typed.
    Guess(game, item->Word().substr(1));
    game.hand.wait(1.4);
    Hand::savePicture("word_guessed");
    game.hand.wait(1.6);
    Hand::savePicture("word_prize");
    EXPECT_EQ(game.player().Coins(), coins) << "it waits to be claimed";
    // Claimed twice on purpose: the prize of 15 coins must be paid once, not 30.
    game.hand.tap("Won/Claim");
    game.hand.tap("Won/Claim");
    EXPECT_EQ(game.player().Coins(), coins + 15);
    game.hand.wait(1);
    Hand::savePicture("word_paid");
    ASSERT_TRUE(game.session.runUntil([] { return IsOpen(PopupID::wordle_calendar); }));
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins(), coins + 15);
    Hand::savePicture("word_calendar_first");
}

TEST(WordOfTheDay, MissedWordsOfLastMonthAreInTheCalendar) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Half an hour before midnight on the last day of the year. The hour passed below leads to
    // 00:30 on 1 January 2027, a new day, month and year at once.
    game.session.clock().setUtcNow(DateTime(2026, 12, 31, 23, 30));
    ASSERT_TRUE(game.visitFarm(unlockLevel));
    game.hand.wait(2);
    const std::u16string lastWord = WordOfTheDay();
    game.pass(TimeSpan::fromHours(1));
    EXPECT_NE(WordOfTheDay(), lastWord) << "a new year, a new word";
    game.hand.wait(3);  // the gift of the new day opens
    // Windows that the new day has opened are closed before the feature is tapped.
    game.closeWindows();
    game.tapFeature("Wordle");
    game.hand.wait(1);
    game.hand.tap("WordRules/Ok");
    game.hand.wait(1);
    game.hand.tap("WordGuess/Calendar");
    ASSERT_TRUE(game.session.runUntil([] { return IsOpen(PopupID::wordle_calendar); }));
    game.hand.wait(1);
    Hand::savePicture("word_calendar_january");
    EXPECT_EQ(Hand::find("WordCalendar/Title").get<engine::Text>()->text(), "January 2027");
    game.hand.tap("WordCalendar/Previous");
    game.hand.wait(1);
    Hand::savePicture("word_calendar_december");
    EXPECT_EQ(Hand::find("WordCalendar/Title").get<engine::Text>()->text(), "December 2026");

    // The first Wednesday: missed, and free on the first visit.
    game.hand.tap("Week1/Day3");
    game.hand.wait(0.6);
    Hand::savePicture("word_day");
    game.hand.tap("First/Play");
    game.hand.wait(0.6);
    Hand::savePicture("word_play_again");
    game.hand.tap("WordAgain/Buy");
    ASSERT_TRUE(game.session.runUntil([] { return IsOpen(PopupID::wordle_popup); }));
    game.hand.wait(1);
    const auto& items = AM::Get<WordleFeature>().GetWordlesByDate(DateTime(2026, 12, 2));
    ASSERT_EQ(items.size(), 2u);
    // Uses up the six rows with a word that exists but is wrong. It is chosen against items[0],
    // the item being played, whereas WrongWord() compares with the current item.
    for (int row = 0; row < 6; ++row) {
        Guess(game, items[0]->Word() == u"STONE" ? u"PLANT" : u"STONE");
        game.hand.wait(0.3);
    }
    game.hand.wait(2.2);
    Hand::savePicture("word_lost");
    // Gives the player coins to pay for more rows.
    game.player().UserInventory().Add({SkuId::Coins, 100}, {"Test", "Test"});
    game.hand.tap("Board/OneMore");
    game.hand.wait(0.3);
    Hand::savePicture("word_one_more");
    game.hand.tap("MoreRows/Pay");
    game.hand.wait(0.5);
    // After six misses the right word still counts, because rows were bought: the item ends up
    // guessed.
    Guess(game, items[0]->Word());
    game.hand.wait(3);
    game.hand.tap("Won/Claim");
    ASSERT_TRUE(game.session.runUntil([] { return IsOpen(PopupID::wordle_calendar); }));
    game.hand.wait(2);
    Hand::savePicture("word_calendar_star");
    EXPECT_TRUE(items[0]->IsGuessed());
    EXPECT_EQ(Hand::find("WordCalendar/Title").get<engine::Text>()->text(), "December 2026")
        << "where he was";
}

}  // namespace
}  // namespace Kestrova::Tillwick
