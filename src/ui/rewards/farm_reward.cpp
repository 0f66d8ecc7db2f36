/*
 * Keeps a sum per sku, shared within the session, of the rewards whose FarmReward objects are
 * alive. Construction adds the amounts and destruction takes them off, raising Changed for each
 * item.
 */
#include "ui/api/farm_reward.h"
#include "features/api/current_level.h"

#include <map>

#include "engine/base/session.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

struct FarmReward::All {
    std::map<SkuId, std::int64_t> amounts;
    engine::Event<SkuId> changed;
};

std::shared_ptr<FarmReward::All> FarmReward::Current() {
    struct Holder {
        std::shared_ptr<All> all = std::make_shared<All>();
    };
    return engine::Session::current().get<Holder>().all;
}

FarmReward::FarmReward(const SkuBundle& reward) : _reward(reward), _all(Current()) {
    for (const SkuItem& item : _reward) {
        _all->amounts[item.Sku] += item.Amount;
        _all->changed.raise(item.Sku);
    }
}

// The shared pointer taken at construction keeps the sums alive, so the same sums are corrected
// even after the session drops its own.
FarmReward::~FarmReward() {
    for (const SkuItem& item : _reward) {
        _all->amounts[item.Sku] -= item.Amount;
        _all->changed.raise(item.Sku);
    }
}

std::int64_t FarmReward::Awaited(SkuId sku) {
    return IsOnFarm() ? Current()->amounts[sku] : 0;
}

engine::Event<SkuId>& FarmReward::Changed() {
    return Current()->changed;
}

}  // namespace Kestrova::Tillwick
