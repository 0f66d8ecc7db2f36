#pragma once

#include <string_view>

#include "player/api/late_rewards.h"

// For what the player gets one by one while he looks on, such as the gifts of a story. It is owed from the beginning on, and
// lies in the save: what he hasn't had when the game ends is paid as a late reward at its next start.

namespace Kestrova {

void OweReward(IPlayer& player, LateReward owed);
// Where one of them is booked.
void SettleReward(IPlayer& player, std::string_view key, SkuItem given);
// He has had all that there was for him.
void ForgetOwedReward(IPlayer& player, std::string_view key);
void PayOwedRewards(IPlayer& player);

}  // namespace Kestrova
