/*
 * Fetches a level's rules and its puzzle from the bank, both by the player's current language and
 * the same difficulty config.
 */
#include "puzzle/features/level_entry_provider.h"

#include "puzzle/api/level_reading.h"

namespace Kestrova::Tillwick {

engine::Task<WordLevelRulesV2> LevelEntryProvider::GetLevelConfigAsync(int level, engine::CancelToken token) {
    return LevelBank::ReadDiffConfig(_levelBank, _player.Language(), level, *_levelDiffConfig,
                                     std::move(token));
}

engine::Task<LevelEntryProvider::WordGameLevelData> LevelEntryProvider::GetLevelDataAsync(int level) {
    WordGameLevelData data;
    // The rules are awaited before the puzzle is asked for. If either read throws, the caller gets
    // no half-filled data.
    data.LevelConfig = std::make_shared<const WordLevelRulesV2>(co_await GetLevelConfigAsync(level));
    data.LevelData = std::make_shared<const WordPuzzle::WordPuzzleChunkLevelDto>(
        co_await LevelBank::GetEncryptedLevelDto(_levelBank, _player.Language(), level, *_levelDiffConfig));
    co_return data;
}

engine::Task<int> LevelEntryProvider::GetLevelDifficulty(int level, engine::CancelToken token) {
    const WordLevelRulesV2 rules = co_await GetLevelConfigAsync(level, std::move(token));
    // Without an id in the rules, d is ignored and the difficulty is 1.
    co_return rules.id ? rules.d : 1;
}

}  // namespace Kestrova::Tillwick
