#pragma once

#include "engine/base/object.h"
#include "hud/api/level_screen.h"

namespace Crossloom {

// Gets levels from the feature that keeps them, and tells how hard they are.
class WordGameLevelController final : public engine::Object,
                                      public Kestrova::Tillwick::Presentation::IWordGameLevelController {
public:
    using WordGameLevelData = Kestrova::Tillwick::Presentation::WordGameLevelData;
    using Difficulty = Kestrova::Tillwick::Presentation::WordGameLevelDifficultyStates;

    engine::Task<std::optional<WordGameLevelData>> PickLevelAsync(int level) override;
    engine::Task<std::optional<WordGameLevelData>> GetSagaLevelAsync(int level) override;
    std::optional<WordGameLevelData> TryGetDailyChaseLevel(const std::string& levelFileName) override;
    engine::Task<Difficulty> GetLevelDifficultyAsync(int level) override;
    engine::Task<Difficulty> GetSagaLevelDifficultyAsync(int level) override;
    bool IsNextLevelLoaded() const override;
    void RetryNextLevelDownloading() override;
    bool CheckNextLevel() override;

    // By the thresholds of the configuration.
    static Difficulty IntToLevelDifficulty(int difficulty);
};

}  // namespace Crossloom
