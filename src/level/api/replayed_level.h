#pragma once

#include "host/api/am.h"
#include "puzzle/api/level_plugins.h"
#include "seasonal/api/level_features.h"

namespace Kestrova::Tillwick {

// Whether the player has won this level before: then it pays nothing, and no event counts it. To be asked when the board is
// laid out; at its end, every level has been won.
inline bool IsReplayed(const WordPuzzle::WordPuzzleGame& game) {
    const auto* saga = GetLevelType(game) == LevelType::Saga ? AM::Find<ISagaFeature>() : nullptr;
    return saga && saga->Level() >= GetConfigId(game);
}

}  // namespace Kestrova::Tillwick
