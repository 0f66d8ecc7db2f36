/*
 * Plays small levels through the word puzzle's rules: answers to words, turns, plugins, boosters,
 * saving and restoring, and the building of levels. A builder checks each word as it is placed and
 * yields a level, from which a game is created that must be started before it takes moves. Most
 * game tests share one tiny level, so the expected cells and counts can be worked out from its
 * drawing. Saves and level records are damaged on purpose to show that they are refused with an
 * error.
 */
#include "puzzle/api/word_puzzle_game.h"

#include <gtest/gtest.h>

#include "engine/base/record.h"
#include "engine/base/session.h"
#include "puzzle/api/boosters.h"
#include "puzzle/api/game_save.h"
#include "puzzle/api/level_record.h"

namespace Kestrova::WordPuzzle {
namespace {

using Status = WordPuzzleMoveResultStatus;

// b a r n
// . r . .
// . m . .
WordPuzzleLevelPtr BarnLevel(int moves = 10) {
    WordPuzzleLevelBuilder builder("barn", 4, 3, moves, engine::Culture::get("en"));
    EXPECT_EQ(builder.AddWord("barn", 0, 0, WordPuzzleAxis::Horizontal, {"", "", {}, 2}),
              WordPuzzleLevelBuilder::WordValidationResult::Ok);
    EXPECT_EQ(builder.AddWord("arm", 1, 0, WordPuzzleAxis::Vertical),
              WordPuzzleLevelBuilder::WordValidationResult::Ok);
    builder.AddExtraWord("bar", {}, 1);
    return builder.Build();
}

class GameTest : public testing::Test {
protected:
    engine::Session session;
};

TEST_F(GameTest, EachKindOfWordGetsItsAnswer) {
    const WordPuzzleGamePtr game = WordPuzzleGame::Create(BarnLevel());
    EXPECT_EQ(game->PlayWord("barn").Status, Status::InvalidState);
    // The state is checked before the word: once the game has started, the same short word is
    // invalid input instead.
    EXPECT_EQ(game->PlayWord("ba").Status, Status::InvalidState);
    game->Start(0);
    // Of the accepted words, only a wrong one or a newly found level word costs a turn. Extra and
    // repeated words are free and leave the streak alone. "arm" reveals the last cells and ends
    // the game, so the word after it meets an invalid state.
    const struct {
        const char* word;
        Status status;
        int turn, streak;
    } moves[] = {
        {"ba", Status::InvalidInput, 0, 0},    {"bran", Status::WrongWord, 1, 0},
        {"BAR", Status::ExtraWordFound, 1, 0}, {"bar", Status::ExtraWordAlreadyFound, 1, 0},
        {"Barn", Status::CellsRevealed, 2, 1}, {"barn", Status::WordAlreadyFound, 2, 1},
        {"arm", Status::CellsRevealed, 3, 2},  {"bran", Status::InvalidState, 3, 2},
    };
    for (const auto& move : moves) {
        const WordPuzzleMoveResult result = game->PlayWord(move.word);
        EXPECT_EQ(result.Status, move.status) << move.word;
        EXPECT_EQ(game->TurnId(), move.turn) << move.word;
        EXPECT_EQ(result.Streak, move.streak) << move.word;
    }
    EXPECT_EQ(game->State(), WordPuzzleGameStatus::Completed);
    EXPECT_EQ(game->Master().Score, 3);
    // Six of the eight moves are kept: the too short word and the one after the end are left out.
    // That puts "Barn" at index 3, stored in lower case.
    EXPECT_EQ(game->History().size(), 6u);
    EXPECT_EQ(game->History()[3]->Input().Word, "barn");
}

TEST_F(GameTest, MoreTurnsReopenALostGame) {
    const WordPuzzleGamePtr game = WordPuzzleGame::Create(BarnLevel(1));
    game->Start(0);
    // The single turn goes to a wrong word, so the game is completed although the grid still has
    // hidden cells.
    EXPECT_EQ(game->PlayWord("bran").GameStatus, WordPuzzleGameStatus::Completed);
    EXPECT_FALSE(game->Grid().IsRevealed());
    // Raising the limit is enough to reopen the game, with no second call to start it.
    game->Master().IncreaseMaxTurns(1);
    EXPECT_EQ(game->State(), WordPuzzleGameStatus::Started);
    EXPECT_EQ(game->TurnsLeft(), 1);
}

struct Listener final : WordPuzzlePlugin {
    Listener(std::string id, std::vector<std::string>& heard)
        : WordPuzzlePlugin(std::move(id)), heard(heard) {}
    void OnGameCompleted(WordPuzzleGame&) override { heard.push_back(Id() + " completed"); }
    void OnMove(WordPuzzleGame&, const WordPuzzleMove& move, WordPuzzlePlayer&) override {
        // The move is noted before the throw, so the list shows that a failing plugin was called
        // too.
        heard.push_back(Id() + " move " + std::to_string(move.Id()));
        if (Id() == "bad") throw engine::Error("broken");
    }
    // A reference to the test's own list, which must outlive the game that holds the plugins.
    std::vector<std::string>& heard;
};

TEST_F(GameTest, AFailingPluginStopsNeitherTheOthersNorTheMove) {
    std::vector<std::string> heard;
    const WordPuzzleGamePtr game = WordPuzzleGame::Create(
        BarnLevel(), {std::make_shared<Listener>("bad", heard), std::make_shared<Listener>("good", heard)});
    game->Start(0);
    // The error reaches the caller after the move is done: the other plugin has heard of it and
    // the history holds its four revealed cells.
    EXPECT_THROW(game->PlayWord("barn"), engine::Error);
    EXPECT_EQ(game->History().back()->Result().CellsRevealed.size(), 4u);
    EXPECT_THROW(game->PlayWord("arm"), engine::Error);
    // "barn" leaves two cells of "arm" hidden, so the second word ends the game. The plugins hear
    // of the completion before they hear of the move that caused it.
    EXPECT_EQ(heard, (std::vector<std::string>{"bad move 1", "good move 1", "bad completed", "good completed",
                                               "bad move 2", "good move 2"}));
}

TEST_F(GameTest, BoostersRevealByTheirOwnRules) {
    const auto start = [] {
        WordPuzzleGamePtr game = WordPuzzleGame::Create(BarnLevel());
        game->Start(0);
        return game;
    };
    WordPuzzleGamePtr game = start();
    WordPuzzleCell& corner = *game->Grid().GetCellAt(0, 0);
    EXPECT_EQ(PlayHammer(*game, corner).CellsRevealed, WordPuzzleCells{&corner});
    // An open cell can't be hit again, and (0, 1) is a gap in the grid without a letter.
    EXPECT_EQ(PlayHammer(*game, corner).Status, Status::InvalidInput);
    EXPECT_EQ(PlayHammer(*game, *game->Grid().GetCellAt(0, 1)).Status, Status::InvalidInput);
    // The only word of which nothing is shown.
    const WordPuzzleMoveResult ant = PlayAnt(*game);
    ASSERT_EQ(ant.WordsRevealed.size(), 1u);
    EXPECT_EQ(ant.WordsRevealed[0]->WordStr(), "arm");
    EXPECT_EQ(PlayFireworks(*game, std::make_shared<WordPuzzlePlayFireworksTrigger>()).GameStatus,
              WordPuzzleGameStatus::Completed);
    // Boosters use up no turns, even when they finish the game.
    EXPECT_EQ(game->TurnId(), 0);

    game = start();
    const auto wand = std::make_shared<WordPuzzlePlayMagicWandTrigger>();
    // The letter matches in either case and opens both of its cells, one in each word. Asking
    // again finds nothing left to open, which differs from a letter the level doesn't have.
    EXPECT_EQ(PlayMagicWand(*game, "R", wand).CellsRevealed.size(), 2u);
    EXPECT_EQ(PlayMagicWand(*game, "r", wand).Status, Status::None);
    EXPECT_EQ(PlayMagicWand(*game, "x", wand).Status, Status::InvalidInput);
}

TEST_F(GameTest, ASavedGameComesBackAsItWas) {
    session.clock().setUtcNow(engine::DateTime(2026, 5, 1));
    for (const char* culture : {"en", "he"}) {
        const bool isHebrew = culture == std::string("he");
        WordPuzzleLevelBuilder builder("level", 4, 4, 20, engine::Culture::get(culture));
        const std::string across = isHebrew ? "שלום" : "barn", down = isHebrew ? "שמש" : "bee";
        // The Hebrew words start in the last column because they run from right to left. In both
        // languages the two words cross at their first letter. The 1 marks the second letter as
        // open from the start.
        ASSERT_EQ(builder.AddWord(across, isHebrew ? 3 : 0, 0, WordPuzzleAxis::Horizontal, {"", "", {1}}),
                  WordPuzzleLevelBuilder::WordValidationResult::Ok);
        ASSERT_EQ(builder.AddWord(down, isHebrew ? 3 : 0, 0, WordPuzzleAxis::Vertical),
                  WordPuzzleLevelBuilder::WordValidationResult::Ok);
        const WordPuzzleGamePtr game = WordPuzzleGame::Create(builder.Build());
        game->Start(0);
        game->PlayWord(down);
        game->PlayWord("xyz");

        const PluginSerializer plugins;
        const TriggerSerializer triggers;
        const std::string text =
            engine::toJson(GetSerializableState(*game, plugins, triggers), engine::RecordStyle::Full);
        const WordPuzzleGamePtr restored =
            CreateGame(engine::fromJson<WordPuzzleGameDto>(text), plugins, triggers);
        // Saving the restored game must give the same text again, which compares all that the save
        // holds, the wrong word in the history included.
        EXPECT_EQ(
            engine::toJson(GetSerializableState(*restored, plugins, triggers), engine::RecordStyle::Full),
            text);
        EXPECT_EQ(restored->Grid().ToString(), game->Grid().ToString());
        // Four cells across, less the shared first letter and the one open from the start, leave
        // two.
        EXPECT_EQ(restored->Grid().UnrevealedCellCount(), 2);
        EXPECT_EQ(restored->PlayWord(across).GameStatus, WordPuzzleGameStatus::Completed);
    }
}

TEST_F(GameTest, ADamagedSaveGivesNoGame) {
    const WordPuzzleGamePtr game = WordPuzzleGame::Create(BarnLevel());
    game->Start(0);
    game->PlayWord("barn");
    const WordPuzzleGameDto sound = GetSerializableState(*game, PluginSerializer(), TriggerSerializer());
    // Each entry spoils one thing in a good save, such as a word index of 7 in a level of two
    // words or an active player of 3 in a game for one.
    const std::function<void(WordPuzzleGameDto&)> damages[] = {
        [](WordPuzzleGameDto& save) { save.level.reset(); },
        // Nobody could win it.
        [](WordPuzzleGameDto& save) {
            save.level->words.clear();
            // The progress and history go too, so that they don't point at words that are gone and
            // the lack of words is itself the reason for refusal.
            save.players->players[0] = {};
            save.history.reset();
        },
        [](WordPuzzleGameDto& save) { save.createTime = 0; },
        [](WordPuzzleGameDto& save) { save.state = 9; },
        [](WordPuzzleGameDto& save) { save.players->players[0].words = {7}; },
        [](WordPuzzleGameDto& save) {
            // 40 lies outside a grid of 4 by 3.
            save.players->players[0].cells.push_back({40, 1});
        },
        [](WordPuzzleGameDto& save) { save.players->activePlayer = 3; },
        [](WordPuzzleGameDto& save) { save.history->moves[0].result.cellsRevealed[0].x = -1; },
        [](WordPuzzleGameDto& save) { save.history->moves[0].input.inputType = 0; },
        [](WordPuzzleGameDto& save) {
            save.plugins->plugins.push_back({"Unknown", std::nullopt});
        },
    };
    for (const auto& damage : damages) {
        WordPuzzleGameDto save = sound;
        damage(save);
        EXPECT_THROW(CreateGame(save, PluginSerializer(), TriggerSerializer()), engine::Error);
    }
}

TEST(LevelBuilder, RefusesWhatBreaksTheRules) {
    using Result = WordPuzzleLevelBuilder::WordValidationResult;
    WordPuzzleLevelBuilder builder("level", 4, 4, 5, engine::Culture::get("en"));
    constexpr auto across = WordPuzzleAxis::Horizontal, down = WordPuzzleAxis::Vertical;
    ASSERT_EQ(builder.AddWord("barn", 0, 0, across), Result::Ok);
    // The order matters: "BARN" is refused because "barn" is already placed, and "bee" fits where
    // "cow" clashed with its first letter, so a refused word leaves nothing in the grid. "hen" has
    // the right length but would run from column 2 past the edge.
    const struct {
        const char* word;
        int x, y;
        WordPuzzleAxis axis;
        Result result;
    } words[] = {
        {"b4rn", 0, 1, across, Result::Invalid},
        {"farm", 4, 1, across, Result::InvalidPosition},
        {"BARN", 0, 1, across, Result::Word},
        {"at", 0, 1, across, Result::TooShort},
        {"farms", 0, 1, across, Result::TooLong},
        {"hen", 2, 1, across, Result::InvalidPosition},
        {"cow", 0, 0, down, Result::Conflict},
        {"bee", 0, 0, down, Result::Ok},
        {"pig", 0, 3, static_cast<WordPuzzleAxis>(0), Result::InvalidAxis},
    };
    for (const auto& word : words) {
        EXPECT_EQ(builder.AddWord(word.word, word.x, word.y, word.axis), word.result) << word.word;
    }
    EXPECT_EQ(builder.AddExtraWord("bee"), Result::Word);
    const WordPuzzleLevelPtr level = builder.Build();
    // "bee" adds a single e to the letters of "barn", though the word has two.
    EXPECT_EQ(level->LettersStr(), "barne");
    // A builder gives one level; a second call throws.
    EXPECT_THROW(builder.Build(), engine::Error);
    EXPECT_THROW(WordPuzzleLevelBuilder("level", 30000, 30000, 5, engine::Culture::get("en")), engine::Error);
}

TEST(LevelRecord, PutsRightToLeftWordsIntoTheSameCells) {
    const auto record = engine::fromJson<WordPuzzleChunkLevelDto>(
        R"({"id":"1","letters":"אבג","rows":1,"cols":5,"mov":9,"ws":[{"w":"אבג","row":0,"col":2}]})");
    const WordPuzzleLevelPtr level = BuildLevel(record, engine::Culture::get("he"));
    // The record places its word from left to right, starting at column 2. The level turns it
    // around so that play begins at column 2 + 3 - 1 = 4 and moves left, which leaves each letter
    // in the cell the record gave it.
    const auto& word = *level->Words().All()[0];
    EXPECT_EQ(word.WordStr(), "גבא");
    EXPECT_EQ(word.Cells(), (std::vector<IntVector2>{{4, 0}, {3, 0}, {2, 0}}));

    auto broken = record;
    // Shares two letters with the word already there and differs in the third, at column 4. The
    // message names the word and the position as the record has them, not the turned ones.
    broken.ws->push_back({std::string("אבד"), false, 0, 2, std::nullopt});
    try {
        BuildLevel(broken, engine::Culture::get("he"));
        // Reached only if nothing was thrown.
        FAIL();
    } catch (const engine::Error& error) {
        EXPECT_EQ(error.message(), "[WordGame] AddWord failed for אבד at (2,0) axis Horizontal: Conflict");
    }
    broken.ws->clear();
    EXPECT_THROW(BuildLevel(broken, engine::Culture::get("he")), engine::Error) << "it couldn't be won";
}

}  // namespace
}  // namespace Kestrova::WordPuzzle
