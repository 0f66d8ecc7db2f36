#pragma once

#include <string>
#include <vector>

#include "core/api/messenger.h"
#include "engine/base/record.h"
#include "player/api/payout.h"

// What the player had earned, but not taken when its day, its week or its event was over.

namespace Kestrova {

struct LateReward {
    ENGINE_RECORD(LateReward)
    std::string k, t;  // says what it was for: the key of the text, and the English one
    SkuBundle r;
};

// Books it at once, and notes it. Call it where the feature forgets what was earned: a save holds both, or neither.
Payout PayLate(IPlayer& player, const LateReward& earned, const SkuTransactionContext& reason);
// For what has been booked already: the note lies in the save until the player has been told.
void NoteLateReward(IPlayer& player, const LateReward& paid);

// One more has been booked, or he has been told of one.
struct UntoldRewardsChangedMessage final : Messaging::Message {};

std::vector<LateReward> UntoldRewards(IPlayer& player);
void ForgetFirstUntoldReward(IPlayer& player);

}  // namespace Kestrova
