#pragma once

#include "engine/base/enum.h"
#include "player/api/player_interfaces.h"
#include "player/api/sku_bundle.h"

namespace Kestrova {

// What became of a reward. Only one that has failed may be collected again.
ENGINE_ENUM(Payout, int, Paid, Nothing, Failed)

// Puts a reward into the inventory. There may be nothing in it, or nothing that the player can use at the moment.
inline Payout Pay(IPlayerInventory& inventory, const SkuBundle& reward, const SkuTransactionContext& reason) {
    const SkuBundle usable = reward.Filtered();
    if (usable.IsEmpty()) return Payout::Nothing;
    return inventory.Add(usable, reason) ? Payout::Paid : Payout::Failed;
}

}  // namespace Kestrova
