#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "engine/base/event.h"
#include "engine/base/ref.h"
#include "player/api/payout.h"

namespace engine {
class Node;
}

// The one way in which rewards get to the player: they are booked at once, appear where they were earned, and fly to the
// counters that receive them. A counter shows them when they land.

namespace Kestrova::Tillwick {

struct RewardFlight {
    engine::Node* From =
        nullptr;  // the button or chest that gives it; the middle of the screen when there is none
    Tracking::FunnelPtr Funnel;
    bool BlockInput = false;  // otherwise the screen below stays usable
};

//     GiveReward(reward, {"HourlyBonus", Tag(), funnel}, {.From = &button});
Payout GiveReward(const SkuBundle& reward, const SkuTransactionContext& reason, RewardFlight flight = {});
// The same for what a feature has booked already. Call it in the same frame, so that no counter runs ahead.
void FlyReward(const SkuBundle& reward, RewardFlight flight = {});

// For what was booked just now and is counted by the window that opens next: the counters below it wait until it is open.
void HoldCounters(const SkuBundle& reward);

// A booked reward that the player hasn't seen arrive yet. While it lives, counters show what he has without it, so it may
// wait long: for a popup that closes, or for the way to the farm. It ends with the flight that it is handed to.
class RewardOnItsWay final {
public:
    explicit RewardOnItsWay(const SkuBundle& reward);
    RewardOnItsWay(const RewardOnItsWay&) = delete;
    ~RewardOnItsWay() { AllLanded(); }
    void Landed(SkuId sku);
    void AllLanded();

    // How much of the item is on its way.
    static std::int64_t Amount(SkuId sku);
    static engine::Event<SkuId>& Changed();

private:
    struct All;
    static std::shared_ptr<All> Current();

    const std::shared_ptr<All> _all;
    std::map<SkuId, std::int64_t> _amounts;
};

}  // namespace Kestrova::Tillwick
