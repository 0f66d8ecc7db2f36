#pragma once

#include <cstdint>
#include <string>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"

namespace Kestrova {

// Everything that the player can own, win, buy or spend. Saves name items by these names, and the wire carries the
// numbers: neither ever changes. A number without a name here is a valid value; it stands for an item that this
// version doesn't know.
ENGINE_ENUM(SkuId, std::uint16_t, None = 0, Coins, Moves, Lives, RefillLives, LivesUnlimited, Hammer, BombH,
            BombV, Hose, Fireworks, Goose, Ant, Pecker, Shovel, RevealLevel, DoubleHourlyBonus, MagicWand,
            PreGameMagicWand, Tile, WheelOfFortune, Piggy, PreGameFireworks, PreGameFireworksUnlimited,
            AntUnlimited, PeckerUnlimited, PreGameMagicWandUnlimited, Gae, Hats, Trail, GaeMultiplier,
            ExclusiveItem, PipkinPass, SeasonalQuest, StampCard, StampCardFree, DesignPoint, NoAds,
            WordleHammer, WeeklyBonusLetter, NoInterstitials = 41, InGamePecker, Bomb, DailyChase,
            CollectionMilestoneItem, CollectionWildCard, Beetle, Brilliance, PetsFood, Max)

// What kind of item it is; an item may be of several.
enum class SkuFlags : std::uint16_t {
    None = 0,
    Countable = 1,
    Timer = 2,   // minutes when awarded, an expiry time when held
    Unique = 4,  // each amount is an instance of its own
    HasPayload = 8,
    Currency = 256,
    Booster = 512,
    PreGameBooster = 1024,
    Bonus = 2048,
    BundleOnly = 4096,  // travels in bundles, never stays in the inventory
    Special = 8192,
};
constexpr SkuFlags operator|(SkuFlags a, SkuFlags b) {
    return static_cast<SkuFlags>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
constexpr bool HasFlag(SkuFlags flags, SkuFlags flag) {
    return (static_cast<unsigned>(flags) & static_cast<unsigned>(flag)) != 0;
}

// An item and how much of it: a count, a duration in minutes, or the number of a unique instance. Two items are equal
// when item and amount are; the flags are only a hint.
struct SkuItem {
    static constexpr std::int64_t InfiniteAmount = -1;
    static constexpr std::int64_t UndefinedAmount = -2;
    static constexpr std::int64_t MinAmount = -2;  // for all but unique items

    SkuId Sku = SkuId::None;
    SkuFlags Flags = SkuFlags::None;
    std::int64_t Amount = 0;

    constexpr SkuItem() = default;
    constexpr SkuItem(SkuId sku, std::int64_t amount = 0, SkuFlags flags = SkuFlags::None)
        : Sku(sku), Flags(flags), Amount(amount) {}

    constexpr bool IsNull() const { return Sku == SkuId::None; }
    constexpr bool IsInfinity() const { return Amount == InfiniteAmount; }
    constexpr bool IsUndefined() const { return Amount == UndefinedAmount; }
    std::int32_t Count() const;      // 0 for items flagged as something else than a count
    engine::TimeSpan Timer() const;  // zero for items flagged as something else than a duration
    // So many minutes; the longest span for the infinite amount.
    static engine::TimeSpan GetTimer(std::int64_t amount);

    constexpr SkuItem WithAmount(std::int64_t amount) const { return {Sku, amount, Flags}; }
    constexpr bool operator==(const SkuItem& other) const {
        return Sku == other.Sku && Amount == other.Amount;
    }
    std::string ToString() const;
};

// Kinds by the catalog; false for items that it doesn't know.
bool IsCountable(SkuId sku);
bool IsTimer(SkuId sku);
bool IsUnique(SkuId sku);
bool IsBooster(SkuId sku);
bool IsPreGameBooster(SkuId sku);
bool IsSerializable(SkuId sku);  // may stay in the inventory
bool IsLives(SkuId sku);

}  // namespace Kestrova
