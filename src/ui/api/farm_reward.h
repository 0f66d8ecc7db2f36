#pragma once

#include <cstdint>
#include <memory>

#include "engine/base/event.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// A booked reward that the player sees arrive when he comes to his farm. Until it goes, the counters there wait for it;
// those in levels and seasonal rooms have it at once.
class FarmReward final {
public:
    explicit FarmReward(const SkuBundle& reward);
    FarmReward(const FarmReward&) = delete;
    ~FarmReward();

    // What counters have to wait for where the player is now.
    static std::int64_t Awaited(SkuId sku);
    static engine::Event<SkuId>& Changed();

private:
    struct All;
    static std::shared_ptr<All> Current();

    const SkuBundle _reward;
    const std::shared_ptr<All> _all;
};

}  // namespace Kestrova::Tillwick
