#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "player/api/sku_bundle.h"

namespace Kestrova::TillwickShared::Game {

// How the last level ended and what it paid, for the screens that follow it.
struct WordGameResult {
    int levelConfigId = 0;
    bool wasLevelCompleted = false, isLastLevel = false, failed = false;
    std::optional<std::string> lastFoundWord, lastFoundWordDefinition;
    float boostMultiplier = 1;
    // The balance without this level's coins: the screen counts up from it.
    std::int64_t orininalCoinsAmount = 0;
    int levelCoinsAmount = 0, multipliedLevelCoinReward = 0, shovelsReward = 0;
    bool boostMeAvailable = false;
    SkuBundle additionalRewardBundle;  // may be empty
    SkuBundle chestReward;             // beside all that; it lies in a chest
};

}  // namespace Kestrova::TillwickShared::Game
