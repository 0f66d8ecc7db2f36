/*
 * Rebuilds a game from saved values in a fixed order: check the plain values, create the game, set
 * its fields, open the level's letters, then restore the history and the players. Plugins hear of
 * the game last, when all of it is in place. Cells are found by position and words by text, in the
 * new game's own grid and word maps. A part that doesn't fit ends the build with an exception, so
 * the caller gets a whole game or none.
 */
#include "puzzle/model/game_builder.h"

#include <set>
#include <typeindex>

#include "engine/base/error.h"

namespace Kestrova::WordPuzzle {
namespace {

engine::Error Inconsistent(const std::string& message) {
    return engine::Error::invalidOperation(message);
}

std::string CellName(IntVector2 cell) {
    return "(" + std::to_string(cell.X) + ", " + std::to_string(cell.Y) + ")";
}

void Require(bool condition, const char* argument) {
    if (!condition) throw engine::Error::argument(argument);
}

// Gives the game's own word object, not a copy, so results and players refer to the same words as
// the grid.
template <class TWord>
TWord& FindWord(const WordMap<TWord>& words, const std::string& text) {
    if (TWord* word = words.Find(text)) return *word;
    throw engine::Error(engine::ErrorKind::KeyNotFound, "The level has no word `" + text + "`.");
}

}  // namespace

WordPuzzleGameBuilder::WordPuzzleGameBuilder(WordPuzzleLevelPtr level) : _level(std::move(level)) {
    if (!_level) throw engine::Error::argument("level");
}

void WordPuzzleGameBuilder::Check() const {
    Require(!Id.empty(), "id");
    Require(Status != WordPuzzleGameStatus::None && engine::isMember(Status), "status");
    Require(TurnId >= 0, "turnId");
    Require(MaxTurns >= 0, "maxTurns");
    // The minimum stands for a time that isn't set, so a game without a creation time is refused.
    Require(CreateTime > engine::DateTime::min(), "createTime");
    const int playerCount = static_cast<int>(Players.size());
    // -1 means nobody. With two players, -1, 0 and 1 pass; with an empty list, only -1 does.
    Require(ActivePlayerIndex >= -1 && ActivePlayerIndex < playerCount, "activePlayerIndex");
    Require(WinnerIndex >= -1 && WinnerIndex < playerCount, "winnerIndex");
    std::set<std::type_index> types;
    for (const WordPuzzlePluginPtr& plugin : Plugins) {
        Require(plugin != nullptr, "plugin");
        const WordPuzzlePlugin& present = *plugin;
        // The reference makes `typeid` look at the object's real class, so two plugins of one
        // class are refused even if their ids differ.
        Require(types.insert(typeid(present)).second, "plugin");
    }
    for (const Player& player : Players) {
        Require(player.Score >= 0, "score");
        Require(player.Streak >= 0, "streak");
    }
}

WordPuzzleGamePtr WordPuzzleGameBuilder::Build() {
    Check();
    // An empty list still makes a game for one player, and RestorePlayers then has nothing to do.
    const int playerCount = Players.empty() ? 1 : static_cast<int>(Players.size());
    WordPuzzleGamePtr game(new WordPuzzleGame(Id, _level, Plugins, playerCount, WordComparer()));
    game->_status = Status;
    game->_turnCounter = TurnId;
    game->_maxTurns = MaxTurns;
    game->_createTime = CreateTime;
    game->_startTime = StartTime;
    game->_endTime = EndTime;
    game->_expireTime = ExpireTime;
    const auto player = [&](int index) {
        // Check has limited the index to the saved players, so a number that isn't negative is
        // within the game's list.
        return index < 0 ? nullptr : game->_players[static_cast<std::size_t>(index)].get();
    };
    game->_activePlayer = player(ActivePlayerIndex);
    game->_winner = player(WinnerIndex);
    game->RevealLevelLetters();
    RestoreHistory(*game);
    RestorePlayers(*game);
    // Runs after the history, words and scores are back, so a plugin that reads them here sees the
    // restored game.
    game->_plugins.ForEach<WordPuzzlePlugin>([&](WordPuzzlePlugin& plugin) { plugin.OnGameCreated(*game); });
    return game;
}

void WordPuzzleGameBuilder::RestorePlayers(WordPuzzleGame& game) const {
    // The cells of all players are opened before the first word is marked. A word whose letters
    // were opened by two players thus has both players' cells open by the time it is marked.
    for (std::size_t i = 0; i < Players.size(); ++i) {
        for (const IntVector2 position : Players[i].Cells) {
            WordPuzzleCell* cell = game.Grid().GetCellAt(position.X, position.Y);
            if (!cell || cell->IsEmpty())
                throw Inconsistent("Unable to get cell at " + CellName(position) + " to reveal.");
            // A cell that is listed twice, or for two players, has to be opened twice, and a
            // refusal from `TryReveal` stops the build.
            if (!cell->TryReveal(game.Players()[i].get())) {
                throw Inconsistent("Unable to reveal cell at " + CellName(position));
            }
        }
    }
    for (std::size_t i = 0; i < Players.size(); ++i) {
        const Player& saved = Players[i];
        WordPuzzlePlayer& player = *game.Players()[i];
        for (const std::string& text : saved.Words) {
            if (!player.TryRevealWord(FindWord(game.Words().Map(), text), true)) {
                throw Inconsistent("Unable to reveal word at `" + text + "`.");
            }
        }
        for (const std::string& text : saved.ExtraWords) {
            if (!player.TryRevealExtraWord(FindWord(game.ExtraWords(), text))) {
                throw Inconsistent("Unable to reveal extra word `" + text + "`.");
            }
        }
        // Set after the words, so the saved score and streak stand whatever the calls above have
        // done to them.
        player.Uid = saved.Uid;
        player.Name = saved.Name;
        player.Score = saved.Score;
        player.Streak = saved.Streak;
    }
}

// Moves are written into the history as records and not played again: this opens no cells and
// gives no points. RestorePlayers does the opening.
void WordPuzzleGameBuilder::RestoreHistory(WordPuzzleGame& game) const {
    int id = 0;
    for (const Move& move : History) {
        WordPuzzleMoveResult result;
        result.Status = move.Status;
        result.GameStatus = move.GameStatus;
        result.Streak = move.Streak;
        result.Score = move.Score;
        for (const IntVector2 position : move.CellsRevealed) {
            WordPuzzleCell* cell = game.Grid().GetCellAt(position.X, position.Y);
            if (!cell)
                throw Inconsistent("A move has revealed a cell outside the board: " + CellName(position));
            // The result keeps pointers into this game's grid and words, so it may not be used
            // after the game is gone.
            result.CellsRevealed.push_back(cell);
        }
        for (const std::string& text : move.WordsRevealed) {
            result.WordsRevealed.push_back(&FindWord(game.Words().Map(), text));
        }
        if (!move.Word.empty()) result.Word = &FindWord(game.Words().Map(), move.Word);
        if (!move.ExtraWord.empty()) result.ExtraWord = &FindWord(game.ExtraWords(), move.ExtraWord);
        // Moves are numbered anew from 1 in list order, so the order of `History` decides their
        // ids.
        game._history.push_back(std::make_unique<const WordPuzzleMove>(
            Id, ++id, move.TurnId, move.Timestamp, move.Input, std::move(result), move.FunnelId));
    }
}

}  // namespace Kestrova::WordPuzzle
