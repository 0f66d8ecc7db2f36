/*
 * Adds up what the rush has won, and keeps one FarmReward built from the total.
 */
#include "seasonal/level_rush/level_rush_unseen.h"

#include "engine/base/session.h"

namespace Kestrova::Tillwick::Presentation {

LevelRushUnseen& LevelRushUnseen::Current() {
    return engine::Session::current().get<LevelRushUnseen>();
}

void LevelRushUnseen::Add(SkuItem reward) {
    _reward.Add(reward);
    // The old one must go before the next is built, so that two never stand at once.
    _onFarm.reset();
    _onFarm = std::make_unique<FarmReward>(_reward);
}

void LevelRushUnseen::Clear() {
    Trophies = 0;
    _reward.Clear();
    _onFarm.reset();
}

SkuBundle LevelRushUnseen::Take() {
    const SkuBundle reward = _reward;
    Clear();
    return reward;
}

}  // namespace Kestrova::Tillwick::Presentation
