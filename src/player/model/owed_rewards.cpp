/*
 * Keeps a list of rewards that the player is owed until they are settled, forgotten or paid. Each
 * function hands ChangeOwed a small edit, and ChangeOwed does the reading, the cleaning up and the
 * writing of the list in the player's features. PayOwedRewards passes what is left on to PayLate.
 */
#include "player/api/owed_rewards.h"

#include <algorithm>

#include "engine/base/async.h"
#include "player/api/player_collections.h"

namespace Kestrova {
namespace {

constexpr const char* OwedTag = "OwedRewards";

// Calls `change` with all that is owed, and keeps what is left of it.
template <class Change>
void ChangeOwed(IPlayer& player, Change change) {
    std::vector<LateReward> owed;
    engine::guarded("Owed rewards", [&] {
        if (const auto state = player.Features().TryGetValue(OwedTag)) engine::overlayJson(owed, *state);
    });
    change(owed);
    // Runs after each edit, so a reward whose last item was settled leaves the list without
    // SettleReward having to look.
    std::erase_if(owed, [](const LateReward& reward) { return reward.r.IsEmpty(); });
    player.Features().SetState(OwedTag, owed.empty() ? std::string() : engine::toJson(owed));
}

}  // namespace

void OweReward(IPlayer& player, LateReward reward) {
    ChangeOwed(player, [&](std::vector<LateReward>& owed) { owed.push_back(std::move(reward)); });
}

void SettleReward(IPlayer& player, std::string_view key, SkuItem given) {
    ChangeOwed(player, [&](std::vector<LateReward>& owed) {
        const auto isIt = [&](const LateReward& reward) {
            return reward.k == key && reward.r.Contains(given);
        };
        // At most one entry is reduced, the first with this key that still holds the item; another
        // with the same key keeps its share. No match changes nothing.
        if (const auto found = std::ranges::find_if(owed, isIt); found != owed.end()) found->r.Remove(given);
    });
}

void ForgetOwedReward(IPlayer& player, std::string_view key) {
    ChangeOwed(player, [&](std::vector<LateReward>& owed) {
        std::erase_if(owed, [&](const LateReward& reward) { return reward.k == key; });
    });
}

void PayOwedRewards(IPlayer& player) {
    ChangeOwed(player, [&](std::vector<LateReward>& owed) {
        // The loop gets a list of its own and owed is left empty, which ChangeOwed then stores as
        // an empty state.
        for (const LateReward& reward : std::exchange(owed, {}))
            PayLate(player, reward, {"LateRewards", reward.k});
    });
}

}  // namespace Kestrova
