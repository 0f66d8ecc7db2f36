#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/record.h"
#include "player/api/payout.h"

// What the player had earned, but not taken when its day, its week or its event was over.

namespace Kestrova {

struct LateReward {
    ENGINE_RECORD(LateReward)
    std::string k, t;  // says what it was for: the key of the text, and the English one
    SkuBundle r;
    std::vector<std::int32_t> c;  // cards: the album, the card and how many, in turn

    bool IsEmpty() const { return r.IsEmpty() && c.empty(); }
};

// Books it at once, and notes it. Call it where the feature forgets what was earned: a save holds both, or neither.
Payout PayLate(IPlayer& player, const LateReward& earned, const SkuTransactionContext& reason);
// For what has been booked already: the note lies in the save until the player has been told.
void NoteLateReward(IPlayer& player, const LateReward& paid);

std::vector<LateReward> UntoldRewards(IPlayer& player);
void ForgetFirstUntoldReward(IPlayer& player);
// They lie in the save until somebody puts them into their albums, as `c` names them.
std::vector<std::int32_t> LateCards(IPlayer& player);
void SetLateCards(IPlayer& player, const std::vector<std::int32_t>& cards);

}  // namespace Kestrova
