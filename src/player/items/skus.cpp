/*
 * Reads the amount of a SkuItem as a count or as a time, depending on its flags, and answers what
 * kind a sku is by asking the SkuCatalog. A sku that the catalog does not know has none of these
 * kinds.
 */
#include "player/api/skus.h"

#include "player/api/sku_catalog.h"

namespace Kestrova {
namespace {

bool IsOfKind(SkuId sku, SkuFlags kind) {
    const SkuCatalogItem* item = SkuCatalog::TryGetItem(sku);
    return item && item->Is(kind);
}

}  // namespace

std::int32_t SkuItem::Count() const {
    // An item without flags can be read both ways: Count and Timer each accept it.
    return Flags == SkuFlags::None || HasFlag(Flags, SkuFlags::Countable) ? static_cast<std::int32_t>(Amount)
                                                                          : 0;
}

engine::TimeSpan SkuItem::Timer() const {
    return Flags == SkuFlags::None || HasFlag(Flags, SkuFlags::Timer) ? GetTimer(Amount)
                                                                      : engine::TimeSpan::zero();
}

engine::TimeSpan SkuItem::GetTimer(std::int64_t amount) {
    // Amounts are minutes. InfiniteAmount is let past this test because it stands for endless time
    // and not for a number.
    if (amount < 0 && amount != InfiniteAmount) return engine::TimeSpan::zero();
    std::int64_t ticks = 0;
    // A product too large for the ticks also becomes the longest span, so a huge amount cannot
    // wrap round to a short or negative time.
    if (amount == InfiniteAmount ||
        __builtin_mul_overflow(amount, engine::TimeSpan::ticksPerMinute, &ticks)) {
        return engine::TimeSpan::max();
    }
    return engine::TimeSpan(ticks);
}

std::string SkuItem::ToString() const {
    std::string amount = IsUndefined() ? "?" : IsInfinity() ? "∞" : std::to_string(Amount);
    // A timer of 5 minutes for sku 3 prints as {Sku_3=5m}.
    if (!IsUndefined() && !IsInfinity() && HasFlag(Flags, SkuFlags::Timer)) amount += "m";
    return "{Sku_" + std::to_string(static_cast<int>(Sku)) + "=" + amount + "}";
}

bool IsCountable(SkuId sku) {
    return IsOfKind(sku, SkuFlags::Countable);
}
bool IsTimer(SkuId sku) {
    return IsOfKind(sku, SkuFlags::Timer);
}
bool IsUnique(SkuId sku) {
    return IsOfKind(sku, SkuFlags::Unique);
}
bool IsBooster(SkuId sku) {
    return IsOfKind(sku, SkuFlags::Booster);
}
bool IsPreGameBooster(SkuId sku) {
    return IsOfKind(sku, SkuFlags::PreGameBooster);
}
bool IsSerializable(SkuId sku) {
    const SkuCatalogItem* item = SkuCatalog::TryGetItem(sku);
    return item && item->IsSerializable();
}
bool IsLives(SkuId sku) {
    // Goes by the order of the enum, not by the catalog: a value placed between these two counts
    // as lives too.
    return sku >= SkuId::Lives && sku <= SkuId::LivesUnlimited;
}

}  // namespace Kestrova
