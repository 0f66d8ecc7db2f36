#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/type_info.h"
#include "puzzle/api/word_puzzle_game.h"

// An unfinished game as it is saved: complete with its level, so that it can be taken up without the level bank. Times are
// Unix seconds, 0 for none; words are indexes into the level's lists.

namespace Kestrova::WordPuzzle {

struct WordPuzzleCellPositionDto {
    ENGINE_RECORD(WordPuzzleCellPositionDto)
    int x = 0, y = 0;
};

struct WordPuzzleLevelWordDto {
    ENGINE_RECORD(WordPuzzleLevelWordDto)
    std::string word;
    std::optional<std::string> alt, definition;
    int x = 0, y = 0, axis = 0, score = 0;
    std::optional<std::vector<int>> rls;
};

struct WordPuzzleLevelExtraWordDto {
    ENGINE_RECORD(WordPuzzleLevelExtraWordDto)
    std::string word;
    std::optional<std::string> definition;
    int score = 0;
};

struct WordPuzzleLevelDto {
    ENGINE_RECORD(WordPuzzleLevelDto)
    std::string id, culture;
    int gridCx = 0, gridCy = 0, maxMoves = 0;
    std::vector<WordPuzzleLevelWordDto> words;
    std::vector<WordPuzzleLevelExtraWordDto> extraWords;
};

struct WordPuzzlePlayerDto {
    ENGINE_RECORD(WordPuzzlePlayerDto)
    std::optional<std::string> uid, name;
    int score = 0, streak = 0;
    std::vector<WordPuzzleCellPositionDto> cells;
    std::vector<int> words, extraWords;
};

struct WordPuzzlePlayersDto {
    ENGINE_RECORD(WordPuzzlePlayersDto)
    std::vector<WordPuzzlePlayerDto> players;
    int winner = -1, activePlayer = -1;
};

struct WordPuzzleInputTriggerDto {
    ENGINE_RECORD(WordPuzzleInputTriggerDto)
    std::string triggerId;
    std::optional<std::string> triggerData;
};

struct WordPuzzleMoveInputDto {
    ENGINE_RECORD(WordPuzzleMoveInputDto)
    int inputType = 0;
    std::optional<std::string> playerId, word;
    std::vector<WordPuzzleCellPositionDto> cells;
    WordPuzzleInputTriggerDto trigger;
};

struct WordPuzzleMoveResultDto {
    ENGINE_RECORD(WordPuzzleMoveResultDto)
    int status = 0, gameStatus = 0, wordIndex = -1, extraWordIndex = -1;
    std::vector<WordPuzzleCellPositionDto> cellsRevealed;
    std::vector<int> wordsRevealed;
    int streak = 0, score = 0;
};

struct WordPuzzleMoveDto {
    ENGINE_RECORD(WordPuzzleMoveDto)
    std::string gameId;
    int id = 0, turnId = 0;
    std::optional<std::string> playerId;
    std::int64_t timestamp = 0;
    WordPuzzleMoveInputDto input;
    WordPuzzleMoveResultDto result;
    std::string funnelId;
};

struct WordPuzzleHistoryDto {
    ENGINE_RECORD(WordPuzzleHistoryDto)
    std::vector<WordPuzzleMoveDto> moves;
};

struct WordPuzzlePluginDto {
    ENGINE_RECORD(WordPuzzlePluginDto)
    std::string id;
    std::optional<std::string> state;
};

struct WordPuzzlePluginsDto {
    ENGINE_RECORD(WordPuzzlePluginsDto)
    std::vector<WordPuzzlePluginDto> plugins;
};

struct WordPuzzleGameDto {
    ENGINE_RECORD(WordPuzzleGameDto)
    std::string id;
    std::optional<WordPuzzleLevelDto> level;
    std::optional<WordPuzzlePlayersDto> players;
    int state = 0, turnId = 0, maxTurns = 0;
    std::int64_t createTime = 0, startTime = 0, endTime = 0, expireTime = 0;
    std::optional<WordPuzzleHistoryDto> history;
    std::optional<WordPuzzlePluginsDto> plugins;
};

// Turns a plug-in into its saved state and back.
class IPluginSerializer {
public:
    virtual ~IPluginSerializer() = default;
    virtual std::optional<std::string> Serialize(const WordPuzzlePlugin& plugin,
                                                 const WordPuzzleGame& game) const = 0;
    virtual WordPuzzlePluginPtr Deserialize(const std::string& id,
                                            const std::optional<std::string>& state) const = 0;
};

// For some plug-ins only.
class ISpecificPluginSerializer : public IPluginSerializer {
public:
    virtual bool CanSerialize(const WordPuzzlePlugin& plugin) const = 0;
    virtual bool CanDeserialize(const std::string& id) const = 0;
};

// Asks the first of its serializers that knows the plug-in; an error of the kind NotSupported when none does.
class PluginSerializer : public IPluginSerializer {
public:
    explicit PluginSerializer(std::vector<std::shared_ptr<const ISpecificPluginSerializer>> serializers = {})
        : _serializers(std::move(serializers)) {}
    std::optional<std::string> Serialize(const WordPuzzlePlugin& plugin,
                                         const WordPuzzleGame& game) const override;
    WordPuzzlePluginPtr Deserialize(const std::string& id,
                                    const std::optional<std::string>& state) const override;

private:
    std::vector<std::shared_ptr<const ISpecificPluginSerializer>> _serializers;
};

// Triggers are saved by their id. Derive from it where more has to be kept.
class TriggerSerializer {
public:
    virtual ~TriggerSerializer() = default;
    virtual std::optional<std::string> Serialize(const WordPuzzleInputTrigger& trigger) const {
        return std::nullopt;
    }
    // A plain trigger for an unknown id.
    virtual WordPuzzleTriggerPtr Deserialize(const std::string& id,
                                             const std::optional<std::string>& data) const;
};

WordPuzzleGameDto GetSerializableState(const WordPuzzleGame& game, const IPluginSerializer& plugins,
                                       const TriggerSerializer& triggers);
// Any inconsistency is an error; there is no half game. The plug-ins are told that the game was created.
WordPuzzleGamePtr CreateGame(const WordPuzzleGameDto& save, const IPluginSerializer& plugins,
                             const TriggerSerializer& triggers);

}  // namespace Kestrova::WordPuzzle
