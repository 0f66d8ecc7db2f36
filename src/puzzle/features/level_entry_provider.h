#pragma once

#include <memory>
#include <string>

#include "hud/api/level_screen.h"
#include "player/api/player_interfaces.h"
#include "puzzle/api/level_bank.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::Tillwick {

// Reads the levels of one bank for the player: in his language and for his group.
class LevelEntryProvider {
public:
    using WordGameLevelData = Presentation::WordGameLevelData;

    LevelEntryProvider(LevelBank::ILevelBank& levelBank,
                       std::unique_ptr<LevelBank::ILevelDiffConfig> diffConfig, const IPlayer& player)
        : _levelBank(levelBank), _levelDiffConfig(std::move(diffConfig)), _player(player) {}

    engine::Task<WordLevelRulesV2> GetLevelConfigAsync(int level, engine::CancelToken token = {});
    // The level with its rules.
    engine::Task<WordGameLevelData> GetLevelDataAsync(int level);
    engine::Task<int> GetLevelDifficulty(int level, engine::CancelToken token = {});
    bool HaveLevelChunk(int level) const { return _levelBank.HasDownloadedLevel(_player.Language(), level); }

private:
    LevelBank::ILevelBank& _levelBank;
    std::unique_ptr<LevelBank::ILevelDiffConfig> _levelDiffConfig;
    const IPlayer& _player;
};

}  // namespace Kestrova::Tillwick
