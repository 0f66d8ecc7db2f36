#pragma once

#include <cstdint>
#include <string>

#include "core/api/funnel.h"
#include "core/api/key_value.h"
#include "engine/base/datetime.h"
#include "player/api/sku_bundle.h"

namespace engine {
class Decimal;
}

namespace Kestrova {

class PlayerFeatures;
class PlayerPaymentHistory;
class PlayerVariables;

enum class SkuTransactionFlags : std::int32_t {
    None = 0,
    Purchase = 1,
    Rv = 2,  // paid by watching a video
    Cheat = 16,
    Silent = 32,
};
constexpr SkuTransactionFlags operator|(SkuTransactionFlags a, SkuTransactionFlags b) {
    return static_cast<SkuTransactionFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool HasFlag(SkuTransactionFlags flags, SkuTransactionFlags flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

// Why items change hands. It reaches every notification of the inventory unchanged, and from there analytics.
struct SkuTransactionContext {
    std::string BonusType;  // the reason
    std::string Sender;
    Tracking::FunnelPtr Funnel = nullptr;  // a new one of this sender and reason when absent
    SkuTransactionFlags Flags = SkuTransactionFlags::None;
};

// The player's items as most of the game sees them. See PlayerInventory for what is stored and how.
class IPlayerInventory {
public:
    virtual ~IPlayerInventory() = default;
    // False when nothing was added.
    virtual bool Add(const SkuBundle& bundle, const SkuTransactionContext& context) = 0;
    virtual bool Add(SkuItem item, const SkuTransactionContext& context) = 0;
    // False when the balance is short.
    virtual bool Consume(SkuItem item, const SkuTransactionContext& context) = 0;
    // Pays with one item for a bundle; takes nothing unless the bundle can be handed over.
    virtual bool Trade(SkuItem skuToConsume, const SkuBundle& bundleToAward,
                       const SkuTransactionContext& context) = 0;
    virtual bool Contains(SkuId sku) const = 0;
    virtual std::int64_t GetAmount(SkuId sku) const = 0;
    virtual engine::TimeSpan GetTimer(SkuId sku) const = 0;
};

// The player as most of the game sees him. Times that never were read as DateTime::min().
class IPlayer {
public:
    virtual ~IPlayer() = default;
    virtual const std::string& UserId() const = 0;
    virtual const std::string& OriginalUserId() const = 0;
    virtual const std::string& DiffGroup() const = 0;  // "A", "B" or "C"
    virtual engine::DateTime InstallTime() const = 0;
    virtual engine::DateTime LastSessionStartTime() const = 0;
    virtual int SessionCount() const = 0;
    virtual int DaysActive() const = 0;
    virtual int Level() const = 0;  // the last level won
    virtual bool IsPayer() const = 0;
    virtual engine::Decimal MedianPurchase() const = 0;
    virtual engine::Decimal LifetimeValue() const = 0;
    virtual int DepositCount() const = 0;
    virtual engine::DateTime LastPurchaseTime() const = 0;
    virtual const std::string& Language() const = 0;
    virtual const std::string& Country() const = 0;  // empty when unknown
    virtual void SetCountry(std::string code) = 0;
    virtual std::string Name() const = 0;
    virtual int AvatarIndex() const = 0;  // -1 for none
    virtual PlayerVariables& Vars() = 0;
    virtual PlayerFeatures& Features() = 0;  // saved state by feature tag
    virtual IPlayerInventory& Inventory() = 0;
    virtual PlayerPaymentHistory& Payments() = 0;
};

// Whether the player has joined the mailing list.
bool IsJoinedToMailingList(IPlayer& player);
void SetJoinedToMailingList(IPlayer& player, bool joined);

}  // namespace Kestrova
