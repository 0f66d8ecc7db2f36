#include "puzzle/features/level_entry_provider.h"

#include "levelbank/api/level_reading.h"

namespace Kestrova::Tillwick {

engine::Task<std::shared_ptr<const WordLevelRulesV2>> LevelEntryProvider::GetLevelConfigAsync(int level,
                                                                                              engine::CancelToken token) {
    return LevelBank::ReadDiffConfig<WordLevelRulesV2>(_levelBank, _player.Language(), level, *_levelDiffConfig,
                                                       std::move(token));
}

engine::Task<LevelEntryProvider::WordGameLevelData> LevelEntryProvider::GetLevelDataAsync(int level) {
    WordGameLevelData data;
    data.LevelConfig = co_await GetLevelConfigAsync(level);
    data.LevelData = co_await LevelBank::GetEncryptedLevelDto<WordPuzzle::WordPuzzleChunkLevelDto>(
        _levelBank, _player.Language(), level, *_levelDiffConfig);
    co_return data;
}

engine::Task<int> LevelEntryProvider::GetLevelDifficulty(int level, engine::CancelToken token) {
    const auto rules = co_await GetLevelConfigAsync(level, std::move(token));
    co_return rules->id ? rules->d : 1;
}

}  // namespace Kestrova::Tillwick
