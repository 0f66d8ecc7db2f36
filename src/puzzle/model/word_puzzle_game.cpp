/*
 * Runs a word-grid game: it lays a level's words over cells, takes words or cells to open, and
 * credits finished words to players. Create builds the game and Start picks the active player;
 * moves before that are refused. An accepted move ends in Finish, which counts the turn, tests for
 * the end, records the move and calls the plug-ins; moves that open cells pass through
 * RevealCellsOfMove first. Cells and words point at each other, so opening a cell for one word can
 * complete a crossing one. The game owns them all, and results hold bare pointers that mustn't
 * outlive it.
 */
#include "puzzle/api/word_puzzle_game.h"

#include <algorithm>
#include <limits>
#include <set>

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"

namespace Kestrova::WordPuzzle {
namespace {

// The rules could limit the time and let extra words and boosters use up moves; no game does.
constexpr std::size_t shortestWord = 3;

// Gathers the items that pass the test, then draws one index, so the draw is made once however few
// items pass. The result is a bare pointer to an item the container still owns, or null when
// nothing passes.
template <class T, class Items, class Test>
T* PickRandom(const Items& items, engine::Random& random, const Test& test) {
    std::vector<T*> candidates;
    for (const auto& item : items) {
        if (test(*item)) candidates.push_back(&*item);
    }
    if (candidates.empty()) return nullptr;
    // The upper bound must be exclusive: with three candidates the index has to be 0, 1 or 2.
    return candidates[static_cast<std::size_t>(random.range(0, static_cast<int>(candidates.size())))];
}

}  // namespace

// Checks the whole list up front: a null plug-in, an empty id or a repeated id throws, and the
// game that was to hold the collection isn't built. The null test has to come first because the
// next one calls Id().
WordPuzzleGamePluginsCollection::WordPuzzleGamePluginsCollection(std::vector<WordPuzzlePluginPtr> plugins)
    : _plugins(std::move(plugins)) {
    std::set<std::string> ids;
    for (const WordPuzzlePluginPtr& plugin : _plugins) {
        if (!plugin) throw engine::Error::argumentNull("plugin");
        if (plugin->Id().empty()) throw engine::Error::argumentNull("key");
        if (!ids.insert(plugin->Id()).second)
            throw engine::Error(engine::ErrorKind::DuplicateKey, {}, plugin->Id());
    }
}

// Links a cell to the word that crosses it and takes over that word's letter at letterIndex. At a
// crossing this runs once per word; the second call writes the letter again, which the level
// builder has already checked to be the same.
void WordPuzzleCell::SetWord(WordPuzzleWord& word, int letterIndex) {
    const auto index = static_cast<std::size_t>(letterIndex);
    _letter = word.Template().Letters()[index];
    _letterStr = word.Template().LettersStr()[index];
    // The reference picks the slot for the word's direction, so a cell can hold one horizontal and
    // one vertical word, and a second word in the same direction throws.
    WordPuzzleWord*& slot = word.IsVertical() ? _vWord : _hWord;
    if (slot) {
        throw engine::Error::invalidOperation(word.IsVertical() ? "Vertical word is already set."
                                                                : "Horizontal word is already set.");
    }
    slot = &word;
}

// Only the first call has an effect: it fixes the owner for good. Callers use the false result to
// tell cells that were already open from newly opened ones. A null player opens the cell without
// an owner.
bool WordPuzzleCell::TryReveal(WordPuzzlePlayer* player) {
    if (_revealed) return false;
    _revealed = true;
    _owner = player;
    return true;
}

WordPuzzleGrid::WordPuzzleGrid(int cx, int cy, engine::Random& random) : _random(random), _cx(cx), _cy(cy) {
    if (cx < 1) throw engine::Error::outOfRange("cx");
    if (cy < 1) throw engine::Error::outOfRange("cy");
    // Rows are the outer loop because GetCellAt computes its index from that order. On a grid 5
    // wide, cell (2,1) is stored at 2 + 5 * 1 = 7.
    for (int y = 0; y < cy; ++y) {
        for (int x = 0; x < cx; ++x) _cells.push_back(std::make_unique<WordPuzzleCell>(x, y));
    }
}

// Gives null outside the board instead of throwing, so test the result before using it.
WordPuzzleCell* WordPuzzleGrid::GetCellAt(int x, int y) const {
    if (x < 0 || x >= _cx || y < 0 || y >= _cy) return nullptr;
    return _cells[static_cast<std::size_t>(x + _cx * y)].get();
}

WordPuzzleCells WordPuzzleGrid::GetUnrevealedCells() const {
    WordPuzzleCells cells;
    for (const auto& cell : _cells) {
        if (cell->IsUnrevealed()) cells.push_back(cell.get());
    }
    return cells;
}

WordPuzzleCells WordPuzzleGrid::GetRevealedCells() const {
    WordPuzzleCells cells;
    for (const auto& cell : _cells) {
        if (cell->IsRevealed()) cells.push_back(cell.get());
    }
    return cells;
}

WordPuzzleCell* WordPuzzleGrid::TryGetRandomCell(const WordPuzzleCellTest& test) const {
    return PickRandom<WordPuzzleCell>(_cells, _random, test);
}

WordPuzzleCell* WordPuzzleGrid::TryGetRandomUnrevealedCell() const {
    return TryGetRandomCell([](const WordPuzzleCell& cell) { return cell.IsUnrevealed(); });
}

std::string WordPuzzleGrid::ToString() const {
    std::string text;
    for (const auto& cell : _cells) {
        text += " " + cell->ToString();
        if (cell->X() == _cx - 1) text += "\n";
    }
    return text;
}

WordPuzzleCells WordPuzzleWord::GetUnrevealedCells() const {
    WordPuzzleCells cells;
    std::ranges::copy_if(_cells, std::back_inserter(cells),
                         [](const auto* cell) { return !cell->IsRevealed(); });
    return cells;
}

// The first player to claim a word keeps it; later claims return false and change nothing. With
// revealCells the hidden cells go to that player too, while cells opened earlier keep their owner.
bool WordPuzzleWord::TryReveal(WordPuzzlePlayer& player, bool revealCells) {
    if (_owner) return false;
    _owner = &player;
    if (revealCells) {
        for (WordPuzzleCell* cell : _cells) cell->TryReveal(&player);
    }
    return true;
}

// True when the whole word is open and the cell is one of its own. Called right after a cell
// opens, this singles out the word's last cell: after any earlier one, some cell is still hidden.
bool WordPuzzleWord::RevealedWithCell(const WordPuzzleCell& cell) const {
    return std::ranges::all_of(_cells, [](const auto* each) { return each->IsRevealed(); }) &&
           std::ranges::find(_cells, &cell) != _cells.end();
}

WordPuzzleWords WordPuzzleWordCollection::GetRevealedWords() const {
    WordPuzzleWords words;
    for (const auto& word : All()) {
        if (word->IsRevealed()) words.push_back(word.get());
    }
    return words;
}

WordPuzzleWords WordPuzzleWordCollection::GetUnrevealedWords() const {
    WordPuzzleWords words;
    for (const auto& word : All()) {
        if (!word->IsRevealed()) words.push_back(word.get());
    }
    return words;
}

WordPuzzleWord* WordPuzzleWordCollection::TryGetRandomWord(
    const std::function<bool(const WordPuzzleWord&)>& test) const {
    return PickRandom<WordPuzzleWord>(All(), _random, test);
}

WordPuzzleWord* WordPuzzleWordCollection::TryGetRandomUnrevealedWord() const {
    return TryGetRandomWord([](const WordPuzzleWord& word) { return !word.IsRevealed(); });
}

WordPuzzleWord* WordPuzzleWordCollection::TryGetRandomRevealedWord() const {
    return TryGetRandomWord([](const WordPuzzleWord& word) { return word.IsRevealed(); });
}

std::string WordPuzzlePlayer::ToString() const {
    return "{Uid=" + (Uid.empty() ? "NULL" : Uid) + " (" + std::to_string(_index) + "), Name='" + Name +
           "', Score=" + std::to_string(Score) + "}";
}

WordPuzzleMoveResult WordPuzzlePlayer::RevealCells(const WordPuzzleCells& cells,
                                                   WordPuzzleTriggerPtr trigger) {
    return _game.RevealCells(cells, *this, std::move(trigger));
}

// Streak and score grow only after both the claim on the word and the entry in the player's map
// succeed, so a word can't be scored twice or by two players.
bool WordPuzzlePlayer::TryRevealWord(WordPuzzleWord& word, bool revealCells) {
    if (!word.TryReveal(*this, revealCells)) return false;
    // The game owns the word; this map only knows it.
    if (!_words.TryAdd(std::shared_ptr<WordPuzzleWord>(std::shared_ptr<void>(), &word))) return false;
    ++Streak;
    Score += word.Score();
    return true;
}

bool WordPuzzlePlayer::TryRevealExtraWord(WordPuzzleExtraWord& word) {
    // The empty first pointer makes an entry that points to the word without owning it. TryAdd
    // refuses a word the player already has, which keeps it from scoring again.
    if (!_extraWords.TryAdd(std::shared_ptr<WordPuzzleExtraWord>(std::shared_ptr<void>(), &word)))
        return false;
    Score += word.Score();
    return true;
}

void WordPuzzlePlayer::Lose() {
    _game.Lose(*this, std::make_shared<WordPuzzleCheatTrigger>());
}
// Stops at the largest int instead of overflowing. The limit is never negative, so the subtraction
// is in range: with a limit of 20, a count of 5 gives 25.
void WordPuzzlePlayer::IncreaseMaxTurns(int count) {
    constexpr int most = std::numeric_limits<int>::max();
    _game.SetMaxTurns(count > most - _game.MaxTurns() ? most : _game.MaxTurns() + count);
}
// Takes away no more than there is, since SetMaxTurns throws on a negative limit: 3 turns less 5
// gives 0.
void WordPuzzlePlayer::DecreaseMaxTurns(int count) {
    _game.SetMaxTurns(_game.MaxTurns() - std::min(count, _game.MaxTurns()));
}

// Creates the cells first, then the words that point to them, then links each cell back to its
// words. The grid and the word collection draw from the game's own _random.
WordPuzzleGame::WordPuzzleGame(std::string id, WordPuzzleLevelPtr level,
                               std::vector<WordPuzzlePluginPtr> plugins, int playerCount,
                               WordComparer comparer)
    : _id(std::move(id)),
      _level(std::move(level)),
      _grid(_level->GridCx(), _level->GridCy(), _random),
      _words(comparer, _random),
      _extraWords(comparer),
      _plugins(std::move(plugins)) {
    for (const auto& word : _level->Words().All()) {
        WordPuzzleCells cells;
        for (const IntVector2 cell : word->Cells()) cells.push_back(_grid.GetCellAt(cell.X, cell.Y));
        const auto placed = std::make_shared<WordPuzzleWord>(*word, cells);
        _words._words.TryAdd(placed);
        // The cells are listed in the order of the letters, so position i in the list is also the
        // letter's index in the word.
        for (std::size_t i = 0; i < cells.size(); ++i) cells[i]->SetWord(*placed, static_cast<int>(i));
    }
    for (const auto& word : _level->ExtraWords().All()) {
        _extraWords.TryAdd(std::make_shared<WordPuzzleExtraWord>(*word));
    }
    for (int i = 0; i < playerCount; ++i) {
        _players.push_back(std::make_unique<WordPuzzlePlayer>(*this, i, WordComparer(&_level->Culture())));
    }
}

// The way to get a ready game: after construction it sets the turn limit, opens the level's given
// letters and then tells the plug-ins. An empty id gets a new one.
std::shared_ptr<WordPuzzleGame> WordPuzzleGame::Create(WordPuzzleLevelPtr level,
                                                       std::vector<WordPuzzlePluginPtr> plugins,
                                                       std::string id) {
    if (!level) throw engine::Error::argumentNull("level");
    if (id.empty()) id = engine::newId32();
    // Has to be made before the level is moved into the constructor, and after the null test.
    const WordComparer comparer(&level->Culture());
    std::shared_ptr<WordPuzzleGame> game(
        new WordPuzzleGame(std::move(id), std::move(level), std::move(plugins), 1, comparer));
    game->_maxTurns = game->_level->MovesLimit();
    game->_createTime = engine::utcNow();
    // Done before OnGameCreated so that plug-ins see the board with its given letters already
    // open.
    game->RevealLevelLetters();
    game->_plugins.ForEach<WordPuzzlePlugin>([&](WordPuzzlePlugin& plugin) { plugin.OnGameCreated(*game); });
    return game;
}

// Opens single cells without an owner and claims no word, so given letters bring no score or
// streak. A crossing named by both of its words is opened once; the second call does nothing. The
// builder has checked each index against the word's length.
void WordPuzzleGame::RevealLevelLetters() {
    for (const auto& word : _words.All()) {
        for (const int index : word->Template().RevealedLetters()) {
            word->Cells()[static_cast<std::size_t>(index)]->TryReveal();
        }
    }
}

// Raising the limit can reopen a finished game. If it ended at turn 20 of 20 with cells still
// hidden, a new limit of 25 clears the end time and play goes on with five turns left. Lowering
// the limit doesn't end the game here; that is tested in the next Finish.
void WordPuzzleGame::SetMaxTurns(int count) {
    if (count < 0) throw engine::Error::outOfRange("MaxTurns");
    // The exchange stores the new limit and hands back the old one, which the comparison needs.
    const bool isMore = count > std::exchange(_maxTurns, count);
    if (isMore && _status == WordPuzzleGameStatus::Completed && !_grid.IsRevealed()) {
        _endTime = {};
        _status = WordPuzzleGameStatus::Started;
    }
}

// A limit below 1 means no limit, reported as the largest int so that callers can compare without
// a special case.
int WordPuzzleGame::TurnsLeft() const {
    return _maxTurns < 1 ? std::numeric_limits<int>::max() : _maxTurns - _turnCounter;
}

std::string WordPuzzleGame::ToString() const {
    std::string text = "{LevelId=" + _level->LevelId() + ", Turn=" + std::to_string(_turnCounter);
    if (_maxTurns > 0) text += "/" + std::to_string(_maxTurns);
    if (_players.size() == 1) {
        const WordPuzzlePlayer& player = Master();
        text += ", RevealedWords=[" + player.Words().ToString() + "], Words=[" + _words.Map().ToString() +
                "], RevealedExtraWords=[" + player.ExtraWords().ToString() + "], ExtraWords=[" +
                _extraWords.ToString() + "]";
    }
    return text + "}";
}

// Works once, from the Created state. The player and the status are set before the plug-ins are
// called, so a plug-in can already make a move from OnGameStarted.
void WordPuzzleGame::Start(int playerIndex) {
    if (_status != WordPuzzleGameStatus::Created) throw engine::Error(engine::ErrorKind::InvalidOperation);
    if (playerIndex < 0 || playerIndex >= static_cast<int>(_players.size())) {
        throw engine::Error(engine::ErrorKind::IndexOutOfRange);
    }
    _activePlayer = _players[static_cast<std::size_t>(playerIndex)].get();
    _status = WordPuzzleGameStatus::Started;
    _startTime = engine::utcNow();
    _expireTime = {};
    _plugins.ForEach<WordPuzzlePlugin>([this](WordPuzzlePlugin& plugin) { plugin.OnGameStarted(*this); });
}

// Answers a move that isn't accepted. Nothing is recorded, no turn passes and no plug-in is
// called; the result carries the current status and the player's unchanged streak.
WordPuzzleMoveResult WordPuzzleGame::Refuse(WordPuzzleMoveResultStatus status,
                                            const WordPuzzlePlayer* player) const {
    WordPuzzleMoveResult result;
    result.Status = status;
    result.GameStatus = _status;
    result.Streak = player ? player->Streak : 0;
    return result;
}

bool WordPuzzleGame::CanMove(const WordPuzzlePlayer& player) const {
    return _status == WordPuzzleGameStatus::Started && _activePlayer == &player;
}

WordPuzzleMoveResult WordPuzzleGame::PlayWord(const std::string& word) {
    if (!_activePlayer) return Refuse(WordPuzzleMoveResultStatus::InvalidState, nullptr);
    return PlayWord(word, *_activePlayer);
}

// Looks among the board words first, then the extra words, and otherwise counts a wrong word. Text
// that is too short is refused before that, so it costs neither the turn nor the streak.
WordPuzzleMoveResult WordPuzzleGame::PlayWord(const std::string& text, WordPuzzlePlayer& player) {
    // Length is counted in UTF-16 units, not bytes, so a two-letter word with accents can't pass
    // as longer.
    if (engine::toUtf16(text).size() < shortestWord) {
        return Refuse(WordPuzzleMoveResultStatus::InvalidInput, &player);
    }
    if (!CanMove(player)) return Refuse(WordPuzzleMoveResultStatus::InvalidState, &player);

    Move move;
    move.input = {
        WordPuzzleInputType::Word, player.Uid, text, {}, std::make_shared<WordPuzzlePlayWordTrigger>()};
    if (WordPuzzleWord* word = _words.Find(text)) {
        move.word = word;
        // The history keeps the level's spelling of the word in place of the text as it was typed.
        move.input.Word = word->WordStr();
        // The cells must stay hidden at this point. With true they would open here, and
        // RevealCellsOfMove would find nothing new and report None.
        if (!player.TryRevealWord(*word, false)) {
            move.status = WordPuzzleMoveResultStatus::WordAlreadyFound;
            return Finish(std::move(move), player);
        }
        move.status = WordPuzzleMoveResultStatus::CellsRevealed;
        move.endTurn = true;
        return RevealCellsOfMove(std::move(move), word->Cells(), player);
    }
    // An extra word has no cells, so it goes straight to Finish. It can add score but leaves the
    // streak as it is.
    if (WordPuzzleExtraWord* word = _extraWords.Find(text)) {
        move.extraWord = word;
        move.input.Word = word->WordStr();
        move.status = player.TryRevealExtraWord(*word) ? WordPuzzleMoveResultStatus::ExtraWordFound
                                                       : WordPuzzleMoveResultStatus::ExtraWordAlreadyFound;
        return Finish(std::move(move), player);
    }
    // Among the outcomes of a played word, this is the one that breaks the streak, and it uses up
    // a turn as well.
    player.Streak = 0;
    move.status = WordPuzzleMoveResultStatus::WrongWord;
    move.endTurn = true;
    return Finish(std::move(move), player);
}

WordPuzzleMoveResult WordPuzzleGame::RevealCells(const WordPuzzleCells& cells, WordPuzzleTriggerPtr trigger) {
    if (!_activePlayer) return Refuse(WordPuzzleMoveResultStatus::InvalidState, nullptr);
    return RevealCells(cells, *_activePlayer, std::move(trigger));
}

// Opens chosen cells without a word being played, for example for a booster. A missing trigger is
// a caller's mistake and throws; a wrong state or an empty list is refused with a result. The list
// mustn't hold null, such as GetCellAt returns off the board.
WordPuzzleMoveResult WordPuzzleGame::RevealCells(const WordPuzzleCells& cells, WordPuzzlePlayer& player,
                                                 WordPuzzleTriggerPtr trigger) {
    if (!trigger) throw engine::Error::argumentNull("trigger");
    if (!CanMove(player)) return Refuse(WordPuzzleMoveResultStatus::InvalidState, &player);
    if (cells.empty()) return Refuse(WordPuzzleMoveResultStatus::InvalidInput, &player);
    Move move;
    move.input = {WordPuzzleInputType::Reveal, player.Uid, {}, {}, std::move(trigger)};
    for (const WordPuzzleCell* cell : cells) move.input.Cells.push_back(cell->Position());
    return RevealCellsOfMove(std::move(move), cells, player);
}

WordPuzzleMoveResult WordPuzzleGame::Lose(WordPuzzlePlayer& player, WordPuzzleTriggerPtr trigger) {
    if (!CanMove(player)) return Refuse(WordPuzzleMoveResultStatus::InvalidState, &player);
    // Set before Finish so that the recorded result shows the game as completed; CheckCompletion
    // then returns at once. Plug-ins hear of the loss through OnMove.
    _status = WordPuzzleGameStatus::Completed;
    Move move;
    move.input = {WordPuzzleInputType::Lose, player.Uid, {}, {}, std::move(trigger)};
    return Finish(std::move(move), player);
}

// Opens the cells in order and collects what changed: the newly opened cells and each word that
// became complete. Cells that were open already, or are listed twice, are passed over.
WordPuzzleMoveResult WordPuzzleGame::RevealCellsOfMove(Move move, const WordPuzzleCells& cells,
                                                       WordPuzzlePlayer& player) {
    // Tested for the whole list before anything opens, so one empty cell refuses the request and
    // leaves the board as it was.
    if (std::ranges::any_of(cells, [](const WordPuzzleCell* cell) { return cell->IsEmpty(); })) {
        return Refuse(WordPuzzleMoveResultStatus::InvalidInput, &player);
    }
    WordPuzzleCells revealed;
    WordPuzzleWords completed;
    for (WordPuzzleCell* cell : cells) {
        if (!cell->TryReveal(&player)) continue;
        revealed.push_back(cell);
        for (WordPuzzleWord* word : {cell->HorizontalWord(), cell->VerticalWord()}) {
            // A word passes this test once per game at most, at its last hidden cell, so it can't
            // appear twice among the completed words.
            if (!word || !word->RevealedWithCell(*cell)) continue;
            // The result is ignored on purpose. A word that was just played already has its owner
            // and isn't scored again, while a crossing word completed by the same cells is claimed
            // and scored here. Both are listed.
            player.TryRevealWord(*word, true);
            completed.push_back(word);
        }
    }
    // A move that opens nothing doesn't use up a turn, even if the caller had asked for one.
    if (revealed.empty()) {
        move.status = WordPuzzleMoveResultStatus::None;
        move.endTurn = false;
    } else {
        move.status = WordPuzzleMoveResultStatus::CellsRevealed;
    }
    return Finish(std::move(move), player, std::move(revealed), std::move(completed));
}

// The common end of accepted moves. The order matters: turn, completion, result, history, then
// OnMove. The result needs the final status, and plug-ins get the move as it stands in the
// history.
WordPuzzleMoveResult WordPuzzleGame::Finish(Move move, WordPuzzlePlayer& player, WordPuzzleCells cells,
                                            WordPuzzleWords words) {
    // Counted before the completion test so that the last allowed move ends the game at once: with
    // a limit of 20, the counter goes from 19 to 20 and CheckCompletion sees it. In a game with
    // several players the active one changes here too, so the mover is passed on separately.
    if (move.endTurn) EndTurn();
    // Whatever a plug-in does, the move has happened: it is recorded before an error comes out.
    std::vector<engine::Error> errors;
    const auto gather = [&errors](const auto& call) {
        try {
            call();
        } catch (...) {
            const engine::Error error = engine::Error::current();
            // An error that wraps others is unpacked, so the final one holds a flat list: a
            // wrapper with two errors adds two entries, a plain error adds itself.
            errors.insert(errors.end(), error.inner().begin(), error.inner().end());
            if (error.inner().empty()) errors.push_back(error);
        }
    };
    gather([this] { CheckCompletion(); });
    WordPuzzleMoveResult result;
    result.Status = move.status;
    result.GameStatus = _status;
    result.Streak = player.Streak;
    result.Word = move.word;
    result.ExtraWord = move.extraWord;
    result.CellsRevealed = std::move(cells);
    result.WordsRevealed = std::move(words);

    _history.push_back(std::make_unique<const WordPuzzleMove>(_id, ++_moveId, _turnCounter, engine::utcNow(),
                                                              std::move(move.input), result));
    // Moves are kept behind pointers, so this reference stays valid if a plug-in makes another
    // move and the history grows.
    const WordPuzzleMove& recorded = *_history.back();
    gather([&] {
        _plugins.ForEach<WordPuzzlePlugin>(
            [&](WordPuzzlePlugin& plugin) { plugin.OnMove(*this, recorded, player); });
    });
    // The caller gets the error instead of the result, yet the move counts; playing it again would
    // be a new move.
    if (!errors.empty()) throw engine::Error::aggregate(std::move(errors));
    return result;
}

// Passes the turn around the players in index order: with two players, index 1 is followed by (1 +
// 1) % 2 = 0. A single player stays active and only the counter moves.
void WordPuzzleGame::EndTurn() {
    if (_players.size() > 1) {
        const std::size_t index = _activePlayer ? static_cast<std::size_t>(_activePlayer->Index()) : 0;
        _activePlayer = _players[(index + 1) % _players.size()].get();
    }
    ++_turnCounter;
}

// Ends a running game when the grid is fully open or the turn limit is reached. Status and end
// time are set before the plug-ins are called, so a second call returns early and they aren't told
// twice.
void WordPuzzleGame::CheckCompletion() {
    if (_status != WordPuzzleGameStatus::Started) return;
    if (!_grid.IsRevealed() && (_maxTurns < 1 || _turnCounter < _maxTurns)) return;
    _status = WordPuzzleGameStatus::Completed;
    _endTime = engine::utcNow();
    _plugins.ForEach<WordPuzzlePlugin>([this](WordPuzzlePlugin& plugin) { plugin.OnGameCompleted(*this); });
}

// Text for logs. Cells (1,2) and (2,2) come out as "{x = 1, y = 2}, {x = 2, y = 2}", followed by
// the trigger's id, or by nothing when there is no trigger.
std::string WordPuzzleInput::ToString() const {
    std::string text = "None";
    switch (InputType) {
        case WordPuzzleInputType::Word:
            text = "'" + Word + "'";
            break;
        case WordPuzzleInputType::Reveal:
            text.clear();
            for (const IntVector2 cell : Cells) {
                text += (text.empty() ? "{x = " : ", {x = ") + std::to_string(cell.X) +
                        ", y = " + std::to_string(cell.Y) + "}";
            }
            break;
        case WordPuzzleInputType::Win:
            text = "Win";
            break;
        case WordPuzzleInputType::Lose:
            text = "Lose";
            break;
        case WordPuzzleInputType::None:
            break;
    }
    return "{" + text + ", " + (Trigger ? Trigger->Id() : std::string()) + "}";
}

std::string WordPuzzleMoveResult::ToString() const {
    std::string text = "{Status: " + engine::enumName(Status);
    // The game status is left out while it is None.
    if (GameStatus > WordPuzzleGameStatus::None) text += ", " + engine::enumName(GameStatus);
    std::string words, cells;
    for (const WordPuzzleWord* word : WordsRevealed) words += (words.empty() ? "" : ", ") + word->WordStr();
    for (const WordPuzzleCell* cell : CellsRevealed) cells += (cells.empty() ? "" : ", ") + cell->ToString();
    return text + ", Words: [" + words + "], Cells: [" + cells + "], Streak: " + std::to_string(Streak) +
           ", Score: " + std::to_string(Score) + "}";
}

std::string WordPuzzleMove::ToString() const {
    return "MoveId=" + std::to_string(_id) + " Input=" + _input.ToString() + ", Result=" + _result.ToString();
}

}  // namespace Kestrova::WordPuzzle
