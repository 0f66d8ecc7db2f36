#pragma once

#include <memory>

#include "player/api/sku_bundle.h"
#include "ui/api/farm_reward.h"

namespace Kestrova::Tillwick::Presentation {

// What was won in the rush since its screens were last seen. Counters wait for it.
class LevelRushUnseen final {
public:
    static LevelRushUnseen& Current();
    const SkuBundle& Reward() const { return _reward; }
    bool StageUnlocked = false;
    int Trophies = 0;  // these fly with the tournament's own
    void Add(SkuItem reward);
    void Clear();
    // For a flight that begins in the same call.
    SkuBundle Take();

private:
    SkuBundle _reward;
    std::unique_ptr<FarmReward> _onFarm;
};

}  // namespace Kestrova::Tillwick::Presentation
