/*
 * Plays word levels in the running game the way a player does, with a simulated finger on the
 * wheel and on buttons, and checks the puzzle, the board, the player's purse and the windows. Each
 * test makes a fresh temporary folder and starts a RunningGame on it; a second RunningGame on the
 * same folder acts as a restart and finds what the first one saved. waitForLevel or jumpToLevel
 * has to succeed before the level is touched, hence the ASSERTs around them. Waiting on the hand
 * lets game time pass, and many checks depend on how far an animation has come by then. Pictures
 * are saved along the way and aren't compared here.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/text.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/rect_transform.h"
#include "game/running_game.h"
#include "host/api/placement_collection.h"
#include "level/plugins/save_plugin.h"
#include "player/api/packing.h"
#include "puzzle/api/puzzle_queries.h"
#include "ui/api/actions.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/tiles/new_tile_action.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::GetConfig;
using Kestrova::WordPuzzle::WordPuzzleWord;

TEST(LevelGame, LevelsArePlayedByFingerAndPay) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    std::int64_t coins = game.player().Coins();
    for (int level = 1; level <= 10; ++level) {
        ASSERT_TRUE(game.waitForLevel(level)) << level;
        // Fetched before the level is finished: the game goes on to the next level by itself, and
        // game.level()->Game() may then be another puzzle.
        const auto puzzle = game.level()->Game();
        if (!puzzle->Level().ExtraWords().All().empty()) {
            // A word that isn't on the board but is accepted as an extra. It must be counted
            // exactly once, and the level is finished as usual afterwards.
            game.playWord(puzzle->Level().ExtraWords().All().front()->WordStr());
            EXPECT_EQ(Kestrova::Tillwick::GetCountOfExtraWords(*puzzle), 1) << level;
            if (level == 4) {
                game.hand.wait(0.3);
                Hand::savePicture("level_bonus_word");
                game.hand.wait(0.6);
                Hand::savePicture("level_bonus_counted");
            }
        }
        if (level == 8) {
            // drawWord leaves the finger down, so the picture shows the line between the letters.
            // The word is played by the release that follows.
            game.drawWord(puzzle->Words().All().front()->WordStr());
            Hand::savePicture("level_drawing");
            game.hand.release();
            game.hand.wait(0.3);
            Hand::savePicture("level_flying");
        }
        game.finishLevel();
        EXPECT_TRUE(puzzle->Grid().IsRevealed()) << level;
        EXPECT_EQ(game.player().LastLevelWon(), level);
        EXPECT_EQ(game.player().Shovels(), level) << "one for each level so far";
        // coins is set anew after each level, so the difference is the pay of this level alone.
        EXPECT_EQ(game.player().Coins() - coins, GetConfig(*puzzle).CalcLevelCoins()) << level;
        coins = game.player().Coins();
    }
}

// Goes through three outcomes in turn: a wrong word, a word found, and the same word played again.
// The waits between them let each animation end before the next begins, while the short ones of
// 0.1 seconds look into the middle of a shake.
TEST(LevelGame, EachOutcomeOfAWordIsShown) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    for (int level = 1; level < 5; ++level) {
        ASSERT_TRUE(game.waitForLevel(level));
        game.finishLevel();
    }
    ASSERT_TRUE(game.waitForLevel(5));
    const auto puzzle = game.level()->Game();
    // The longest word, or the first of them if several are equally long, so that it is long
    // enough to be praised. The reference is good for as long as puzzle is held.
    const WordPuzzleWord& word = **std::ranges::max_element(puzzle->Words().All(), {},
                                                            [](const auto& each) { return each->Length(); });
    Crossloom::WordBoardCell& cell = game.level()->Board().GetWordBoardCell(*word.Cells().front());

    std::string wrong;
    for (const auto* letter : game.level()->Wheel().LetterUIs()) wrong += letter->Text();
    // All letters of the wheel in a row make the wrong word. Should they happen to spell a word of
    // the level or an extra one, the first letter is dropped: from TAC, if it were known, AC would
    // be left.
    wrong = puzzle->Words().Find(wrong) || puzzle->ExtraWords().Find(wrong) ? wrong.substr(1) : wrong;
    game.playWord(wrong);
    game.hand.wait(0.1);
    EXPECT_EQ(Kestrova::Tillwick::GetCountOfWrongWords(*puzzle), 1);
    EXPECT_TRUE(Hand::find("Strip/Row").isActive()) << "it shakes";
    EXPECT_EQ(cell.CurrentState(), Crossloom::WordBoardCell::State::Blank);
    Hand::savePicture("level_wrong");

    game.hand.wait(1);
    game.playWord(word.WordStr());
    game.hand.wait(0.6);
    Hand::savePicture("level_praise");
    EXPECT_TRUE(Hand::sees("Praise/Word")) << "four letters are long here";
    game.hand.wait(0.4);
    EXPECT_EQ(cell.CurrentState(), Crossloom::WordBoardCell::State::Found);
    // Remembered once the letters have settled. After 0.1 seconds of shaking the cell must be
    // elsewhere, and a second later back at this place, so the shake may not leave it shifted.
    const engine::Vec3 place = cell.node().position();
    game.playWord(word.WordStr());
    game.hand.wait(0.1);
    EXPECT_NE(cell.node().position(), place) << "a word that was found before shakes at its place";
    game.hand.wait(1);
    EXPECT_EQ(cell.node().position(), place);
}

TEST(LevelGame, AnUnfinishedLevelGoesOnAfterTheProgramWasClosed) {
    const TemporaryFolder folder;
    // Kept outside the block as copies, because the first game and its puzzle are gone when they
    // are compared.
    std::string found, gameId;
    {
        // The end of this block destroys the game, which stands for closing the program. Level 2
        // is left with one word found.
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        game.finishLevel();
        ASSERT_TRUE(game.waitForLevel(2));
        found = game.level()->Game()->Words().All().front()->WordStr();
        gameId = game.level()->Game()->Id();
        game.playWord(found);
        game.hand.wait(0.2);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(2));
    const auto puzzle = game.level()->Game();
    // The same id shows that the puzzle was restored and not dealt anew. The save generation tells
    // the two apart as well: 1 after this restore, 0 for the fresh level 3 at the end.
    EXPECT_EQ(puzzle->Id(), gameId);
    EXPECT_EQ(Kestrova::Tillwick::GetSaveGeneration(*puzzle), 1);
    const WordPuzzleWord* word = puzzle->Words().Find(found);
    ASSERT_TRUE(word && word->IsRevealed());
    // The word being revealed in the puzzle isn't enough: the cell on the board has its own state,
    // which must have been brought up to date too.
    EXPECT_EQ(game.level()->Board().GetWordBoardCell(*word->Cells().back()).CurrentState(),
              Crossloom::WordBoardCell::State::Found);
    Hand::savePicture("level_restored");
    game.hand.wait(1.2);
    EXPECT_TRUE(Hand::find("LevelView/Definitions").isActive()) << "what he found can still be looked up";

    // Read after the restart, so the difference is what this run pays. It must be the full amount
    // for the level, even though one of its words was found in the run before.
    const std::int64_t coins = game.player().Coins();
    game.finishLevel();
    EXPECT_EQ(game.player().Coins() - coins, GetConfig(*puzzle).CalcLevelCoins());
    ASSERT_TRUE(game.waitForLevel(3));
    EXPECT_EQ(Kestrova::Tillwick::GetSaveGeneration(*game.level()->Game()), 0);
}

TEST(LevelGame, AnUnfinishedLevelThatHasChangedBeginsAnew) {
    const struct {
        const char* savedId;
        bool goesOn;
    } cases[] = {{"2", true}, {"2-other", false}};  // once an id was the number alone
    for (const auto& [savedId, goesOn] : cases) {
        SCOPED_TRACE(savedId);
        // Made within the loop, so the second case doesn't find the save of the first.
        const TemporaryFolder folder;
        std::string id, gameId;
        {
            RunningGame game(folder);
            ASSERT_TRUE(game.waitForLevel(1));
            game.finishLevel();
            ASSERT_TRUE(game.waitForLevel(2));
            id = game.level()->Game()->Level().LevelId();
            gameId = game.level()->Game()->Id();
            game.playWord(game.level()->Game()->Words().All().front()->WordStr());
        }
        const std::string file = folder / "data/save.json";
        // Edited between the two runs, when no game is there to write over it. The save is
        // unpacked, each occurrence of the level's id is replaced, and the result is written back
        // as plain text, which the game must be able to read as well.
        const std::string save = Kestrova::AppTools::UnzipSmart(engine::files::readAll(file)).value();
        engine::files::writeAll(file, engine::replaceAll(save, id, savedId));

        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(2));
        // With "2" saved the old game id comes back. With "2-other" the level has changed since,
        // so the puzzle must have a new id.
        EXPECT_EQ(game.level()->Game()->Id() == gameId, goesOn);
    }
}

TEST(LevelGame, ALevelThatCantBeReadCanBeTriedAgain) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // The shipped levels are damaged, and so are those on the server.
    const std::string chunks[] = {folder / "shipped/banks/en/chunk_1.zip",
                                  folder / "shipped/web/assets.tillwick.invalid/Banks/v1/en/chunk_1.zip"};
    // Both sources have to fail, or the level would simply be loaded from the other one.
    for (const std::string& chunk : chunks) {
        engine::files::makeFolder(engine::files::folderOf(chunk));
        engine::files::writeAll(chunk, "no archive");
    }
    // The services appear while the session runs, so the test waits for the player before it asks
    // for the popup manager.
    ASSERT_TRUE(game.session.runUntil([] { return AM::Find<Kestrova::Tillwick::Player>() != nullptr; }));
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    // The first story is told on the farm, without a level.
    ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); }));
    game.passStory();
    ASSERT_TRUE(game.session.runUntil([&] { return popups.HasActivePopup(Marrowtap::PopupID::message); }));
    game.hand.wait(0.5);
    Hand::savePicture("level_loading_error");

    // The damaged files must be gone before the tap, because Ok is what starts the next attempt.
    // That attempt must lead to level 1 without a restart.
    for (const std::string& chunk : chunks) engine::files::remove(chunk);
    game.hand.tap("Message/Ok");
    EXPECT_TRUE(game.waitForLevel(1));
}

TEST(LevelGame, ANewTileIsOffered) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.jumpToLevel(8)) << "on the squares of the level before";
    game.hand.wait(3);  // the first placement opens the queue for all others
    auto& placements = AM::Get<Kestrova::Tillwick::PlacementCollection>();
    // Offers the tile with id 2 through a placement, in the same queue as other windows. After the
    // tap on Use that id must be the selected one.
    placements.Invoke(
        std::make_shared<Kestrova::Tillwick::Presentation::NewTileAction>(2, &placements["Gift"], nullptr));
    game.hand.wait(1);
    Hand::savePicture("new_tile");
    game.hand.tap("Use");
    game.hand.wait(1);
    EXPECT_EQ(AM::Get<Kestrova::Tillwick::ITileFeature>().SelectedTile().Id(), 2);
    // No word has been found on this level yet. Dressing the cells in the new tile must not switch
    // on the letters of those that are still blank.
    for (const auto* cell : game.level()->Board().GetWordBoardCells()) {
        if (cell->CurrentState() == Crossloom::WordBoardCell::State::Blank)
            EXPECT_FALSE(cell->LetterText()->node().isActive()) << "its letter isn't found yet";
    }
    game.playWord(game.level()->Game()->Words().All().front()->WordStr());
    game.hand.wait(1);
    Hand::savePicture("level_new_tile");
}

// A window is resized, a phone is turned: the whole board stays in sight, and the background behind it.
TEST(LevelGame, TheBoardKeepsToTheScreen) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // The level is built on a wide screen first, so the sizes below, upright ones among them, are
    // changes to a board that already exists.
    engine::Screen::current().setSize({1920, 1080});
    ASSERT_TRUE(game.jumpToLevel(95));
    const auto& words = game.level()->Game()->Words().All();
    // One word is played at each of the four sizes, which takes a level with at least four words.
    // It proves that the finger still meets the letters after the wheel has moved.
    std::size_t next = 0;
    for (const engine::Vec2 size : {engine::Vec2{1920, 1080}, engine::Vec2{540, 960}, engine::Vec2{500, 1200},
                                    engine::Vec2{1200, 1200}}) {
        const std::string name =
            std::to_string(static_cast<int>(size.x)) + "x" + std::to_string(static_cast<int>(size.y));
        SCOPED_TRACE(name);
        engine::Screen::current().setSize(size);
        game.hand.wait(0.5);
        // Gives the lower left and the upper right corner of a node in screen coordinates, with y
        // growing upwards.
        const auto covers = [&](const engine::Node& node) {
            engine::Vec3 corners[4];
            node.rectangle()->worldCorners(corners);
            return std::pair(corners[0].xy(), corners[2].xy());
        };
        const auto [left, right] = covers(Hand::find("LevelView/Background/Picture"));
        EXPECT_TRUE(left.x <= 0 && left.y <= 0 && right.x >= size.x && right.y >= size.y);
        // The upper edge of the wheel. No cell may reach below it, so the board is held between
        // the wheel and the top of the screen as well as between the two sides.
        const float wheel = covers(Hand::find("LevelView/Wheel")).second.y;
        for (const auto* cell : game.level()->Board().GetWordBoardCells()) {
            const auto [low, high] = covers(cell->node());
            EXPECT_TRUE(low.x >= 0 && high.x <= size.x && low.y >= wheel && high.y <= size.y)
                << cell->Col << " " << cell->Row;
        }
        game.playWord(words[next]->WordStr());
        game.hand.wait(1);
        EXPECT_TRUE(words[next++]->IsRevealed());
        Hand::savePicture("level_" + name);
    }
}

// Straight from one letter to the next but one, whatever lies between.
TEST(LevelGame, ASwipeTakesNoLetterInPassing) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // The lesson of a gift in a bubble, which some boards have, takes the touch that ends it.
    game.player().SetTutorialWatched("BubbleGift", true);
    for (const int level : {40, 95}) {
        ASSERT_TRUE(game.jumpToLevel(level));
        auto letters = game.level()->Wheel().LetterUIs();
        const auto angle = [](const auto* letter) {
            const engine::Vec2 place = letter->node().rectangle()->anchoredPosition();
            return std::atan2(place.y, place.x);
        };
        // Sorted by their angle around the middle of the wheel, letters that follow each other in
        // the list are neighbours on the circle.
        std::ranges::sort(letters, {}, angle);
        for (std::size_t i = 0; i < letters.size(); ++i) {
            const auto* from = letters[i];
            // The index wraps around at the end: with five letters, number 3 goes to 0 and number
            // 4 to 1. Each swipe thus passes near the letter between the two, which must not be
            // picked up.
            const auto* to = letters[(i + 2) % letters.size()];
            game.hand.press(RunningGame::placeOf(from->node()));
            game.hand.moveTo(RunningGame::placeOf(to->node()), 0.2);
            EXPECT_EQ(game.level()->Wheel().GetSelectedWord(), from->Text() + to->Text()) << letters.size();
            // Emptied before the finger is lifted, so that the release doesn't play the two
            // letters as a word.
            game.level()->Wheel().ClearSelectedLetters();
            game.hand.release();
        }
    }
}

// Half a word would count as a wrong one, which may cost a move.
TEST(LevelGame, ACallThatComesInPlaysNoWord) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    const std::string word = game.level()->Game()->Words().All().front()->WordStr();
    game.drawWord(word);
    // Takes the focus away and gives it back while the finger is still down on the drawn word.
    for (const bool focused : {false, true}) {
        engine::MainLoop::current().setFocused(focused);
        game.hand.wait(0.5);
    }
    game.hand.release();
    // The release after the interruption must not play anything. The second half plays the same
    // word again, to show that the wheel still works and that one move is recorded for it.
    EXPECT_TRUE(game.level()->Game()->History().empty());
    game.playWord(word);
    EXPECT_EQ(game.level()->Game()->History().size(), 1u);
}

// Children and grandmothers read what the words mean.
TEST(LevelGame, MeaningsAreForEverybody) {
    const TemporaryFolder folder;
    const RunningGame game(folder);
    const auto file = engine::Paths::current().findShipped("definitions/en.json");
    ASSERT_TRUE(file);
    const engine::Json meanings = engine::Json::parse(engine::files::readAll(*file));
    EXPECT_GT(meanings.size(), 1500u);
    for (const auto& [word, meaning] : meanings.members()) {
        // These are searched for as parts of words, so "obscen" finds both obscene and obscenity,
        // and a harmless word that contains one of them, such as slurp, is refused in a meaning
        // too.
        for (const char* sign : {"slur", "offensive", "obscen", "vulgar", "derogatory", "sexual"})
            EXPECT_EQ(meaning.text().find(sign), std::string::npos) << word << ": " << meaning.text();
    }
    // Words with more than one sense, each with a part of the meaning that is wanted: china has to
    // be the porcelain and not the country, drew the past of draw and not a name.
    const std::pair<const char*, const char*> senses[] = {{"taco", "tortilla"},   {"ewe", "sheep"},
                                                          {"doe", "female"},      {"vat", "vessel"},
                                                          {"china", "porcelain"}, {"drew", "pencil"}};
    for (const auto& [word, part] : senses)
        EXPECT_NE(meanings[std::string_view(word)].text().find(part), std::string::npos) << word;
}

TEST(LevelGame, WhatGreetsThePlayerWaitsUntilHeHasClosedHisWindow) {
    using namespace Kestrova::Tillwick;
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // Added before the jump, so that the start of level 2 meets the listener and puts a message
    // into the queue.
    AM::Get<PlacementCollection>()["LevelStarted"].AddListener(
        [](IUiActionQueue& queue, PlacementArgs& args) {
            queue.Add(std::make_shared<MessageAction>("", "Hello!", "Ok", args.Placement(), args.Funnel()));
        });
    ASSERT_TRUE(game.jumpToLevel(2));
    game.hand.tap("LevelView/Settings");
    // Long enough for the message to have come up if the open settings didn't hold it back. It
    // must still be waiting in the queue, for it appears once the back button has closed them.
    game.hand.wait(5);
    EXPECT_EQ(RunningGame::windowOnTop(), PopupID::settings_game);
    game.hand.pressBack();
    game.hand.wait(1);
    EXPECT_EQ(RunningGame::windowOnTop(), PopupID::message);
}
