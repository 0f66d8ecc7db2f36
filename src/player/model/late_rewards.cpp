#include "player/api/late_rewards.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "player/api/player_collections.h"

namespace Kestrova {

ENGINE_DESCRIBE(LateReward) {
    FIELD(k);
    FIELD(t);
    FIELD(r);
}

namespace {

constexpr const char* Tag = "LateRewards";

void Keep(IPlayer& player, const std::vector<LateReward>& untold) {
    player.Features().SetState(Tag, untold.empty() ? std::string() : engine::toJson(untold));
    Messaging::Messenger::Send(UntoldRewardsChangedMessage());
}

}  // namespace

Payout PayLate(IPlayer& player, const LateReward& earned, const SkuTransactionContext& reason) {
    const SkuBundle usable = earned.r.Filtered();
    const Payout payout = Pay(player.Inventory(), usable, reason);
    if (payout == Payout::Paid) NoteLateReward(player, {earned.k, earned.t, usable});
    return payout;
}

void NoteLateReward(IPlayer& player, const LateReward& paid) {
    if (paid.r.IsEmpty()) return;
    std::vector<LateReward> untold = UntoldRewards(player);
    // One window tells of all that comes from the same place.
    const auto same = std::ranges::find(untold, paid.k, &LateReward::k);
    if (same == untold.end()) {
        untold.push_back(paid);
    } else {
        same->r.Add(paid.r);
    }
    Keep(player, untold);
}

std::vector<LateReward> UntoldRewards(IPlayer& player) {
    std::vector<LateReward> untold;
    engine::guarded("Untold rewards", [&] {
        if (const auto state = player.Features().TryGetValue(Tag)) engine::overlayJson(untold, *state);
    });
    return untold;
}

void ForgetFirstUntoldReward(IPlayer& player) {
    std::vector<LateReward> untold = UntoldRewards(player);
    if (untold.empty()) return;
    untold.erase(untold.begin());
    Keep(player, untold);
}

}  // namespace Kestrova
