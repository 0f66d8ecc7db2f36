/*
 * Turns a running game into plain records that can be stored, and such records back into a game.
 * On the way out the level is written first, since players and moves refer to its words by their
 * place in its lists. On the way back these places become text again, and WordPuzzleGameBuilder
 * checks and assembles the parts. Plugins and triggers go through serializers that are picked by
 * object or id, as their classes differ.
 */
#include "puzzle/api/game_save.h"

#include <algorithm>

#include "engine/base/error.h"
#include "engine/base/type_builder.h"
#include "puzzle/model/game_builder.h"

namespace Kestrova::WordPuzzle {

ENGINE_DESCRIBE(WordPuzzleCellPositionDto) {
    FIELD(x);
    FIELD(y);
}
// Only the first cell and the axis are kept; the other cells follow from the word's letters.
ENGINE_DESCRIBE(WordPuzzleLevelWordDto) {
    FIELD(word);
    FIELD(alt);
    FIELD(definition);
    FIELD(x);
    FIELD(y);
    FIELD(axis);
    FIELD(score);
    FIELD(rls);
}
ENGINE_DESCRIBE(WordPuzzleLevelExtraWordDto) {
    FIELD(word);
    FIELD(definition);
    FIELD(score);
}
ENGINE_DESCRIBE(WordPuzzleLevelDto) {
    FIELD(id);
    FIELD(culture);
    FIELD(gridCx);
    FIELD(gridCy);
    FIELD(maxMoves);
    FIELD(words);
    FIELD(extraWords);
}
// `words` and `extraWords` are places in the level's two lists, not text. Changing the order of
// those lists in a save would give the player other words.
ENGINE_DESCRIBE(WordPuzzlePlayerDto) {
    FIELD(uid);
    FIELD(name);
    FIELD(score);
    FIELD(streak);
    FIELD(cells);
    FIELD(words);
    FIELD(extraWords);
}
ENGINE_DESCRIBE(WordPuzzlePlayersDto) {
    FIELD(players);
    FIELD(winner);
    FIELD(activePlayer);
}
ENGINE_DESCRIBE(WordPuzzleInputTriggerDto) {
    FIELD(triggerId);
    FIELD(triggerData);
}
ENGINE_DESCRIBE(WordPuzzleMoveInputDto) {
    FIELD(inputType);
    FIELD(playerId);
    FIELD(word);
    FIELD(cells);
    FIELD(trigger);
}
ENGINE_DESCRIBE(WordPuzzleMoveResultDto) {
    FIELD(status);
    FIELD(gameStatus);
    FIELD(wordIndex);
    FIELD(extraWordIndex);
    FIELD(cellsRevealed);
    FIELD(wordsRevealed);
    FIELD(streak);
    FIELD(score);
}
// `gameId`, `id` and the outer `playerId` are written but not used by ReadMove. The player comes
// from `input`, the game's id from the save, and moves are numbered again by their order.
ENGINE_DESCRIBE(WordPuzzleMoveDto) {
    FIELD(gameId);
    FIELD(id);
    FIELD(turnId);
    FIELD(playerId);
    FIELD(timestamp);
    FIELD(input);
    FIELD(result);
    FIELD(funnelId);
}
ENGINE_DESCRIBE(WordPuzzleHistoryDto) {
    FIELD(moves);
}
ENGINE_DESCRIBE(WordPuzzlePluginDto) {
    FIELD(id);
    FIELD(state);
}
ENGINE_DESCRIBE(WordPuzzlePluginsDto) {
    FIELD(plugins);
}
// `level` and `players` must be there for CreateGame. `history` and `plugins` may be missing, and
// the game then starts without them.
ENGINE_DESCRIBE(WordPuzzleGameDto) {
    FIELD(id);
    FIELD(level);
    FIELD(players);
    FIELD(state);
    FIELD(turnId);
    FIELD(maxTurns);
    FIELD(createTime);
    FIELD(startTime);
    FIELD(endTime);
    FIELD(expireTime);
    FIELD(history);
    FIELD(plugins);
}

// The first serializer that accepts the plugin is used, so their order matters when two accept the
// same one. A plugin that nobody accepts throws, which stops the saving of the whole game.
std::optional<std::string> PluginSerializer::Serialize(const WordPuzzlePlugin& plugin,
                                                       const WordPuzzleGame& game) const {
    for (const auto& serializer : _serializers) {
        if (serializer->CanSerialize(plugin)) return serializer->Serialize(plugin, game);
    }
    throw engine::Error(engine::ErrorKind::NotSupported,
                        "The serializer is not implemented for a plugin " + plugin.Id());
}

// Goes by the stored id, as there is no object yet. An unknown id throws, so a save with a plugin
// that is no longer supported can't be restored.
WordPuzzlePluginPtr PluginSerializer::Deserialize(const std::string& id,
                                                  const std::optional<std::string>& state) const {
    for (const auto& serializer : _serializers) {
        if (serializer->CanDeserialize(id)) return serializer->Deserialize(id, state);
    }
    throw engine::Error(engine::ErrorKind::NotSupported,
                        "The serializer is not implemented for a plugin " + id);
}

// The stored data isn't used: the id alone decides the class.
WordPuzzleTriggerPtr TriggerSerializer::Deserialize(const std::string& id,
                                                    const std::optional<std::string>&) const {
    if (id == "Word") return std::make_shared<WordPuzzlePlayWordTrigger>();
    if (id == "Ant") return std::make_shared<WordPuzzlePlayAntTrigger>();
    if (id == "Bomb") return std::make_shared<WordPuzzlePlayBombTrigger>();
    if (id == "Fireworks") return std::make_shared<WordPuzzlePlayFireworksTrigger>();
    if (id == "Hammer") return std::make_shared<WordPuzzlePlayHammerTrigger>();
    if (id == "MagicWand") return std::make_shared<WordPuzzlePlayMagicWandTrigger>();
    if (id == "Woodpecker") return std::make_shared<WordPuzzlePlayWoodpeckerTrigger>();
    if (id == "Cheats") return std::make_shared<WordPuzzleCheatTrigger>();
    // An id that isn't listed keeps its name in a plain trigger, so a move with an unknown trigger
    // doesn't make the save unreadable.
    return std::make_shared<WordPuzzleInputTrigger>(id);
}

namespace {

using engine::DateTime;

// Empty text is left out of the save. The readers put "" back with `value_or`, so nothing is lost.
std::optional<std::string> UnlessEmpty(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

// 0 when there is none.
std::int64_t ToSeconds(DateTime time) {
    // The minimum can't be told by its seconds alone, so it is stored as 0 and FromSeconds turns
    // that back. Other times lose their fractions of a second.
    return time == DateTime::min() ? 0 : time.toUnixSeconds();
}
DateTime FromSeconds(std::int64_t seconds) {
    // Negative numbers count as no time too: -5 and 0 both give the minimum, 1 is the first real
    // time.
    return seconds < 1 ? DateTime::min() : DateTime::fromUnixSeconds(seconds);
}

template <class Cells>
std::vector<WordPuzzleCellPositionDto> WritePositions(const Cells& cells) {
    std::vector<WordPuzzleCellPositionDto> positions;
    for (const WordPuzzleCell* cell : cells) positions.push_back({cell->X(), cell->Y()});
    return positions;
}

std::vector<IntVector2> ReadPositions(const std::vector<WordPuzzleCellPositionDto>& positions) {
    std::vector<IntVector2> cells;
    for (const WordPuzzleCellPositionDto& position : positions) cells.push_back({position.x, position.y});
    return cells;
}

// Compares the exact text and gives the first match: in a list of CAT, DOG the word DOG gives 1. A
// word that isn't there throws, so no wrong place gets into the save.
template <class Entries>
int IndexOf(const Entries& entries, const std::string& word) {
    const auto found = std::ranges::find(entries, word, [](const auto& entry) { return entry.word; });
    if (found == entries.end())
        throw engine::Error::invalidOperation("Unable to find word " + word + " in a level");
    return static_cast<int>(found - entries.begin());
}

// The opposite of IndexOf. The number comes from a save, so both ends are checked: with 3 words, 0
// to 2 pass and -1 or 3 throws. The text still belongs to the list and lives as long as it does.
template <class Entries>
const std::string& WordAt(const Entries& entries, int index) {
    if (index < 0 || index >= static_cast<int>(entries.size())) {
        throw engine::Error(engine::ErrorKind::ArgumentOutOfRange,
                            "The level has no word " + std::to_string(index) + ".");
    }
    return entries[static_cast<std::size_t>(index)].word;
}

WordPuzzleLevelDto WriteLevel(const WordPuzzleLevel& level) {
    WordPuzzleLevelDto dto;
    dto.id = level.LevelId();
    dto.culture = level.Culture().name();
    dto.gridCx = level.GridCx();
    dto.gridCy = level.GridCy();
    dto.maxMoves = level.MovesLimit();
    // The order of this loop gives the words the numbers that players and moves are saved with.
    for (const auto& word : level.Words().All()) {
        WordPuzzleLevelWordDto& entry = dto.words.emplace_back();
        entry.word = word->WordStr();
        // The other form is stored only if it differs from the word; ReadLevel passes an empty one
        // when it is missing.
        if (word->WordAlt() != word->WordStr()) entry.alt = word->WordAlt();
        entry.definition = UnlessEmpty(word->WordDefinition());
        entry.x = word->Cells().front().X;
        entry.y = word->Cells().front().Y;
        entry.axis = static_cast<int>(word->Axis());
        entry.score = word->Score();
        if (!word->RevealedLetters().empty()) entry.rls = word->RevealedLetters();
    }
    for (const auto& word : level.ExtraWords().All()) {
        dto.extraWords.push_back({word->WordStr(), UnlessEmpty(word->WordDefinition()), word->Score()});
    }
    return dto;
}

// Adds the words one by one to a level builder, which judges each of them. The first one it
// doesn't accept stops the restoring, with the word and the reason in the message.
WordPuzzleLevelPtr ReadLevel(const WordPuzzleLevelDto& dto) {
    using Result = WordPuzzleLevelBuilder::WordValidationResult;
    const auto require = [](Result result, const char* what, const std::string& word) {
        if (result == Result::Ok) return;
        throw engine::Error::invalidOperation("Unable to restore level. The adding of the " +
                                              std::string(what) + " `" + word + "` is not success " +
                                              engine::enumName(result));
    };
    if (dto.words.empty())
        throw engine::Error::invalidOperation("Unable to restore level. There are no words");
    WordPuzzleLevelBuilder builder(dto.id, dto.gridCx, dto.gridCy, dto.maxMoves,
                                   engine::Culture::get(dto.culture));
    for (const WordPuzzleLevelWordDto& word : dto.words) {
        WordOptions options{word.alt.value_or(""), word.definition.value_or(""),
                            word.rls.value_or(std::vector<int>()), word.score};
        // The axis is a bare number in the save and is cast without a check here; the builder's
        // result decides whether the word is taken.
        require(builder.AddWord(word.word, word.x, word.y, static_cast<WordPuzzleAxis>(word.axis),
                                std::move(options)),
                "word", word.word);
    }
    for (const WordPuzzleLevelExtraWordDto& word : dto.extraWords) {
        require(builder.AddExtraWord(word.word, word.definition.value_or(""), word.score), "extra word",
                word.word);
    }
    return builder.Build();
}

// `level` has to be the record written from this same game, otherwise the places found by IndexOf
// would belong to other lists.
WordPuzzlePlayersDto WritePlayers(const WordPuzzleGame& game, const WordPuzzleLevelDto& level) {
    WordPuzzlePlayersDto dto;
    // Without a winner or an active player the field keeps its default.
    if (game.Winner()) dto.winner = game.Winner()->Index();
    if (game.ActivePlayer()) dto.activePlayer = game.ActivePlayer()->Index();
    for (const auto& player : game.Players()) {
        WordPuzzlePlayerDto& entry = dto.players.emplace_back();
        entry.uid = UnlessEmpty(player->Uid);
        entry.name = UnlessEmpty(player->Name);
        entry.score = player->Score;
        entry.streak = player->Streak;
        WordPuzzleCells cells = game.Grid().GetRevealedCells();
        // Each player starts from all open cells and drops those with another owner. If A opened 3
        // cells and B opened 2, the list of five shrinks to 3 for A and to 2 for B. Open cells
        // without an owner go to nobody.
        std::erase_if(cells, [&](const WordPuzzleCell* cell) { return cell->Owner() != player.get(); });
        entry.cells = WritePositions(cells);
        for (const auto& word : player->Words().All())
            entry.words.push_back(IndexOf(level.words, word->WordStr()));
        for (const auto& word : player->ExtraWords().All()) {
            entry.extraWords.push_back(IndexOf(level.extraWords, word->WordStr()));
        }
    }
    return dto;
}

WordPuzzleMoveDto WriteMove(const WordPuzzleMove& move, const WordPuzzleLevelDto& level,
                            const TriggerSerializer& triggers) {
    WordPuzzleMoveDto dto;
    dto.gameId = move.GameId();
    dto.id = move.Id();
    dto.turnId = move.TurnId();
    dto.playerId = UnlessEmpty(move.PlayerId());
    dto.timestamp = move.Timestamp().toUnixSeconds();
    dto.funnelId = move.FunnelId();

    const WordPuzzleInput& input = move.Input();
    dto.input.inputType = static_cast<int>(input.InputType);
    // The player is the move's own, so the record inside the input agrees with the one outside.
    dto.input.playerId = dto.playerId;
    dto.input.word = UnlessEmpty(input.Word);
    for (const IntVector2 cell : input.Cells) dto.input.cells.push_back({cell.X, cell.Y});
    // The trigger is read without a null check, so a move in the history must have one.
    dto.input.trigger = {input.Trigger->Id(), triggers.Serialize(*input.Trigger)};

    const WordPuzzleMoveResult& result = move.Result();
    dto.result.status = static_cast<int>(result.Status);
    dto.result.gameStatus = static_cast<int>(result.GameStatus);
    // Words are stored by place here as well, so the text is looked up in the level's record and
    // not in the game.
    if (result.Word) dto.result.wordIndex = IndexOf(level.words, result.Word->WordStr());
    if (result.ExtraWord) dto.result.extraWordIndex = IndexOf(level.extraWords, result.ExtraWord->WordStr());
    dto.result.cellsRevealed = WritePositions(result.CellsRevealed);
    for (const WordPuzzleWord* word : result.WordsRevealed) {
        dto.result.wordsRevealed.push_back(IndexOf(level.words, word->WordStr()));
    }
    dto.result.streak = result.Streak;
    dto.result.score = result.Score;
    return dto;
}

// Checks what a cast from a number can't: whether the type, status and game status are values of
// their enums. Words become text, since the builder looks them up in the new game's maps.
WordPuzzleGameBuilder::Move ReadMove(const WordPuzzleMoveDto& dto, const WordPuzzleLevelDto& level,
                                     const TriggerSerializer& triggers) {
    WordPuzzleGameBuilder::Move move;
    move.TurnId = dto.turnId;
    move.Timestamp = FromSeconds(dto.timestamp);
    move.FunnelId = dto.funnelId;

    const auto type = static_cast<WordPuzzleInputType>(dto.input.inputType);
    // None is refused together with unknown numbers, so each restored input has a type.
    if (type == WordPuzzleInputType::None || !engine::isMember(type))
        throw engine::Error::outOfRange("inputType");
    move.Input.InputType = type;
    move.Input.PlayerId = dto.input.playerId.value_or("");
    move.Input.Trigger = triggers.Deserialize(dto.input.trigger.triggerId, dto.input.trigger.triggerData);
    // A word is read only for a word move, where it may not be empty, and cells only for a reveal.
    // What the save holds for the other type is passed over.
    if (type == WordPuzzleInputType::Word) {
        move.Input.Word = dto.input.word.value_or("");
        if (move.Input.Word.empty()) throw engine::Error::argument("word");
    }
    if (type == WordPuzzleInputType::Reveal) move.Input.Cells = ReadPositions(dto.input.cells);

    move.Status = static_cast<WordPuzzleMoveResultStatus>(dto.result.status);
    move.GameStatus = static_cast<WordPuzzleGameStatus>(dto.result.gameStatus);
    if (!engine::isMember(move.Status)) throw engine::Error::argument("status");
    if (!engine::isMember(move.GameStatus)) throw engine::Error::argument("gameState");
    move.CellsRevealed = ReadPositions(dto.result.cellsRevealed);
    for (const int index : dto.result.wordsRevealed) move.WordsRevealed.push_back(WordAt(level.words, index));
    // -1 alone means that the move has no word. Any other number must be a place in the list: -2
    // throws in WordAt.
    if (dto.result.wordIndex != -1) move.Word = WordAt(level.words, dto.result.wordIndex);
    if (dto.result.extraWordIndex != -1) move.ExtraWord = WordAt(level.extraWords, dto.result.extraWordIndex);
    move.Streak = dto.result.streak;
    move.Score = dto.result.score;
    return move;
}

}  // namespace

// Reads the game without changing it. An error from a plugin, or a word missing from the level,
// leaves the caller without a record, not with half of one.
WordPuzzleGameDto GetSerializableState(const WordPuzzleGame& game, const IPluginSerializer& plugins,
                                       const TriggerSerializer& triggers) {
    WordPuzzleGameDto dto;
    dto.id = game.Id();
    dto.level = WriteLevel(game.Level());
    // Uses the level record from the line before, so the two can't be swapped.
    dto.players = WritePlayers(game, *dto.level);
    dto.state = static_cast<int>(game.State());
    dto.turnId = game.TurnId();
    dto.maxTurns = game.MaxTurns();
    dto.createTime = ToSeconds(game.CreateTime());
    dto.startTime = ToSeconds(game.StartTime());
    dto.endTime = ToSeconds(game.EndTime());
    dto.expireTime = ToSeconds(game.ExpireTime());
    // Made even when there are no moves, so a new save has an empty history and not a missing one.
    dto.history.emplace();
    for (const auto& move : game.History())
        dto.history->moves.push_back(WriteMove(*move, *dto.level, triggers));
    dto.plugins.emplace();
    for (const WordPuzzlePluginPtr& plugin : game.Plugins().All()) {
        dto.plugins->plugins.push_back({plugin->Id(), plugins.Serialize(*plugin, game)});
    }
    return dto;
}

// The way back from GetSerializableState. `plugins` and `triggers` must know the ids that were
// stored. Errors from the level, the moves, the plugins and the final build all go to the caller.
WordPuzzleGamePtr CreateGame(const WordPuzzleGameDto& save, const IPluginSerializer& plugins,
                             const TriggerSerializer& triggers) {
    if (!save.level) throw engine::Error::argumentNull("level");
    if (!save.players) throw engine::Error::argumentNull("players");
    const WordPuzzleLevelDto& level = *save.level;
    // The level is restored first; if that fails, nothing else is read.
    WordPuzzleGameBuilder builder(ReadLevel(level));
    builder.Id = save.id;
    // An unknown number isn't caught by the cast; the check in `Build` refuses it, and None as
    // well.
    builder.Status = static_cast<WordPuzzleGameStatus>(save.state);
    builder.TurnId = save.turnId;
    builder.MaxTurns = save.maxTurns;
    // A stored 0 becomes the minimum, which `Build` doesn't accept for the creation time. The
    // other three times may be unset.
    builder.CreateTime = FromSeconds(save.createTime);
    builder.StartTime = FromSeconds(save.startTime);
    builder.EndTime = FromSeconds(save.endTime);
    builder.ExpireTime = FromSeconds(save.expireTime);
    if (save.history) {
        for (const WordPuzzleMoveDto& move : save.history->moves) {
            builder.History.push_back(ReadMove(move, level, triggers));
        }
    }
    if (save.plugins) {
        for (const WordPuzzlePluginDto& plugin : save.plugins->plugins) {
            builder.Plugins.push_back(plugins.Deserialize(plugin.id, plugin.state));
        }
    }
    // Taken over as they are; `Build` compares them with the number of players added below.
    builder.ActivePlayerIndex = save.players->activePlayer;
    builder.WinnerIndex = save.players->winner;
    for (const WordPuzzlePlayerDto& saved : save.players->players) {
        WordPuzzleGameBuilder::Player& player = builder.Players.emplace_back();
        player.Uid = saved.uid.value_or("");
        player.Name = saved.name.value_or("");
        player.Score = saved.score;
        player.Streak = saved.streak;
        player.Cells = ReadPositions(saved.cells);
        // With the words CAT, DOG, SUN and the saved places 0 and 2, the player gets CAT and SUN.
        for (const int index : saved.words) player.Words.push_back(WordAt(level.words, index));
        for (const int index : saved.extraWords) player.ExtraWords.push_back(WordAt(level.extraWords, index));
    }
    return builder.Build();
}

}  // namespace Kestrova::WordPuzzle
