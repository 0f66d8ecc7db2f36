/*
 * Picks a small reward at random when none has been set, and checks whether an inventory can pay
 * for an action. The random choices all draw from the one Hints table through AnyOf, which needs
 * at least one item.
 */
#include "player/api/default_hints.h"

#include <algorithm>
#include <vector>

#include "engine/base/random.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {
namespace {

constexpr SkuItem Hints[] = {{SkuId::Coins, 20}, {SkuId::Bomb, 1}, {SkuId::Hammer, 1}, {SkuId::Fireworks, 1}};

SkuItem AnyOf(std::span<const SkuItem> items) {
    return items[static_cast<std::size_t>(engine::Random::common().range(0, static_cast<int>(items.size())))];
}

}  // namespace

// Unlimited stock needs its own test: its amount is a negative marker, so the comparison would
// fail.
bool HasSkuForAction(const PlayerInventory& inventory, SkuItem item) {
    const std::int64_t held = inventory.GetSkuAmount(item.Sku);
    return held == SkuItem::InfiniteAmount || held >= item.Amount;
}

bool HasSkuForAction(const PlayerInventory& inventory, SkuId sku, std::int64_t amount) {
    return inventory[sku] == SkuItem::InfiniteAmount || inventory[sku] >= amount;
}

std::span<const SkuItem> DefaultHints() {
    return Hints;
}

SkuItem GetRandomDefaultHint() {
    return AnyOf(Hints);
}

SkuItem GetRandomSkuExcept(SkuId sku) {
    std::vector<SkuItem> others;
    // The four SKUs differ, so at least three are left for AnyOf.
    std::ranges::copy_if(Hints, std::back_inserter(others), [sku](SkuItem hint) { return hint.Sku != sku; });
    return AnyOf(others);
}

void SetRandomDefaultHint(SkuItem& item, SkuId except) {
    if (item.Sku == SkuId::None || item.Sku == SkuId::Max) item = GetRandomSkuExcept(except);
}

}  // namespace Kestrova::Tillwick
