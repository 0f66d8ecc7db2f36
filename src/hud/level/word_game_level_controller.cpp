/*
 * Fetches word levels and their difficulty from three sources: the main feature, the saga and the
 * daily chase. The main and saga paths await a level provider, while the chase answers at once
 * with rules made here. Raw difficulties from both providers pass through IntToLevelDifficulty.
 * CheckNextLevel is the gate before play: it tells whether the next level is there and, if not,
 * informs the player and sees to the download.
 */
#include "hud/level/word_game_level_controller.h"

#include "data/api/configuration.h"
#include "engine/base/log.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "puzzle/features/word_game_feature.h"
#include "rewards/api/level_features.h"
#include "seasonal/api/level_features.h"
#include "ui/api/popups.h"

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::WordGameFeature;

namespace {

// None while there is no saga.
std::shared_ptr<Kestrova::Tillwick::LevelEntryProvider> SagaLevels() {
    // A new provider is built at each call, with the saga's own difficulty groups for this player.
    const auto* saga = AM::Find<Kestrova::Tillwick::ISagaFeature>();
    if (!saga || !saga->Levels()) return nullptr;
    const auto& player = AM::Get<Kestrova::IPlayer>();
    auto groups = std::make_unique<Kestrova::LevelBank::LevelDiffConfig>(
        player, AM::Get<Kestrova::IConfiguration>(), "saga_level_difficulties_");
    return std::make_shared<Kestrova::Tillwick::LevelEntryProvider>(*saga->Levels(), std::move(groups),
                                                                    player);
}

}  // namespace

engine::Task<std::optional<WordGameLevelController::WordGameLevelData>>
WordGameLevelController::PickLevelAsync(int level) {
    co_return co_await AM::Get<WordGameFeature>().Levels().GetLevelDataAsync(level);
}

engine::Task<std::optional<WordGameLevelController::WordGameLevelData>>
WordGameLevelController::GetSagaLevelAsync(int level) {
    // The local pointer keeps the provider alive while the coroutine waits for its answer.
    const auto levels = SagaLevels();
    if (!levels) co_return std::nullopt;
    co_return co_await levels->GetLevelDataAsync(level);
}

std::optional<WordGameLevelController::WordGameLevelData> WordGameLevelController::TryGetDailyChaseLevel(
    const std::string& levelFileName) {
    const auto* chase = AM::Find<Kestrova::Tillwick::IDailyChaseFeature>();
    auto level = chase ? chase->TryGetLevel(levelFileName) : nullptr;
    if (!level) return std::nullopt;
    // It pays nothing of its own: the chase does.
    auto rules = std::make_shared<Kestrova::Tillwick::WordLevelRulesV2>();
    // The id is the player's next level on the main path, not a number taken from the chase.
    rules->id = AM::Get<Kestrova::Tillwick::Player>().NextLevelIndex();
    rules->s = rules->d = rules->c = 0;
    return WordGameLevelData{std::move(level), std::move(rules)};
}

engine::Task<WordGameLevelController::Difficulty> WordGameLevelController::GetLevelDifficultyAsync(
    int level) {
    // Stays 0 when the lookup throws, so a failure is logged and the level still gets a
    // difficulty: Normal with the default thresholds.
    int difficulty = 0;
    try {
        difficulty = co_await AM::Get<WordGameFeature>().Levels().GetLevelDifficulty(level);
    } catch (...) {
        engine::logException(engine::Error::current(), "GetLevelDifficultyAsync");
    }
    co_return IntToLevelDifficulty(difficulty);
}

engine::Task<WordGameLevelController::Difficulty> WordGameLevelController::GetSagaLevelDifficultyAsync(
    int level) {
    int difficulty = 0;
    try {
        // Without a saga the difficulty stays 0 too, but nothing is logged.
        if (const auto levels = SagaLevels()) difficulty = co_await levels->GetLevelDifficulty(level);
    } catch (...) {
        engine::logException(engine::Error::current(), "GetSagaLevelDifficultyAsync");
    }
    co_return IntToLevelDifficulty(difficulty);
}

WordGameLevelController::Difficulty WordGameLevelController::IntToLevelDifficulty(int difficulty) {
    const auto* configuration = AM::Find<Kestrova::IConfiguration>();
    const int hard = configuration ? configuration->GetInt("hard_diff", 1) : 1;
    const int extreme = configuration ? configuration->GetInt("extreme_diff", 2) : 2;
    // Each threshold belongs to the harder side: with the defaults 1 and 2, 0 is Normal, 1 is
    // Hard, and 2 or more is Extreme. Hard needs a gap between the two; were both 2, the result
    // would go from Normal straight to Extreme.
    if (difficulty < hard) return Difficulty::Normal;
    return difficulty < extreme ? Difficulty::Hard : Difficulty::Extreme;
}

bool WordGameLevelController::IsNextLevelLoaded() const {
    const int next = AM::Get<Kestrova::Tillwick::Player>().NextLevelIndex();
    return AM::Get<WordGameFeature>().Levels().HaveLevelChunk(next);
}

void WordGameLevelController::RetryNextLevelDownloading() {
    auto& feature = AM::Get<WordGameFeature>();
    // A download under way is left to finish instead of being started anew.
    if (!feature.IsLevelDownloading()) feature.UpdateLevels();
}

bool WordGameLevelController::CheckNextLevel() {
    // More than a query: a missing level is logged, the player sees an error popup and the
    // download is tried again. The answer is false even if that download ends soon, so the caller
    // has to ask again later.
    if (IsNextLevelLoaded()) return true;
    if (auto* session = AM::Find<Kestrova::Tillwick::IGameSession>())
        session->LogErrorEvent(14, "Level not loaded yet");
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowNextLevelLoadingErrorPopup();
    RetryNextLevelDownloading();
    return false;
}

}  // namespace Crossloom
