#pragma once

#include <span>

#include "player/api/skus.h"

namespace Kestrova {
class PlayerInventory;
}

namespace Kestrova::Tillwick {

// Whether the player has enough of it to use it.
bool HasSkuForAction(const PlayerInventory& inventory, SkuItem item);
// The same for items that aren't counted too: what is held is compared as it is.
bool HasSkuForAction(const PlayerInventory& inventory, SkuId sku, std::int64_t amount);

// What stores and bonuses show when the item that they are set up with is missing.
std::span<const SkuItem> DefaultHints();
SkuItem GetRandomDefaultHint();
// None and Max exclude nothing.
SkuItem GetRandomSkuExcept(SkuId sku);
// Replaces an item that is none.
void SetRandomDefaultHint(SkuItem& item, SkuId except);

}  // namespace Kestrova::Tillwick
