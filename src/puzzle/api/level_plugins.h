#pragma once

#include <string>
#include <vector>

#include "engine/base/type_info.h"
#include "player/api/player_interfaces.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"
#include "puzzle/api/word_puzzle_game.h"

namespace Kestrova::Tillwick {

// Keeps what a level pays inside its game, so that a saved game has it too.
class WordPuzzleLevelConfigPlugin final : public WordPuzzle::WordPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int lt = 0, cid = 0, diff = 0, shs = 0, cns = 0, cnsc = 0;

        static State Of(const WordLevelRulesV2& rules, Tillwick::LevelType type);
    };

    WordPuzzleLevelConfigPlugin(IPlayerInventory& inventory, const State& state)
        : WordPuzzlePlugin("Config"), _playerInventory(inventory), _state(state) {}

    Tillwick::LevelType LevelType() const { return static_cast<Tillwick::LevelType>(_state.lt); }
    int ConfigId() const { return _state.cid; }  // the level's number
    int Difficulty() const { return _state.diff; }
    int Shovels() const { return _state.shs; }
    // More for a player whose balance is low right now.
    int CalcLevelCoins() const;
    State GetState() const { return _state; }

private:
    IPlayerInventory& _playerInventory;
    State _state;
};

// Keeps the tiles of the wheel. A tile may hold several letters.
class WordPuzzleLetterWheelPlugin final : public WordPuzzle::WordPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        std::vector<std::string> ltrs;

        static State Of(const WordPuzzle::WordPuzzleChunkLevelDto& level);
    };

    explicit WordPuzzleLetterWheelPlugin(State state)
        : WordPuzzlePlugin("Letters"), _state(std::move(state)) {}

    const std::vector<std::string>& Letters() const { return _state.ltrs; }
    State GetState() const { return _state; }

private:
    State _state;
};

// The letters that share a tile come first, then the others.
std::vector<std::string> BuildLetters(const std::string& letters, const std::vector<int>& connectedIndexes,
                                      const std::string& connectedLetters);

// An error when the game has no such plug-in.
inline const WordPuzzleLevelConfigPlugin& GetConfig(const WordPuzzle::WordPuzzleGame& game) {
    return game.Plugins().Get<WordPuzzleLevelConfigPlugin>();
}
inline int GetConfigId(const WordPuzzle::WordPuzzleGame& game) {
    return GetConfig(game).ConfigId();
}
inline LevelType GetLevelType(const WordPuzzle::WordPuzzleGame& game) {
    return GetConfig(game).LevelType();
}
inline const std::vector<std::string>& GetLevelLetters(const WordPuzzle::WordPuzzleGame& game) {
    return game.Plugins().Get<WordPuzzleLetterWheelPlugin>().Letters();
}

}  // namespace Kestrova::Tillwick
