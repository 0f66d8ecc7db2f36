#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/event.h"
#include "player/api/player_collections.h"
#include "player/api/player_interfaces.h"
#include "player/api/sku_bundle.h"

namespace Kestrova {

// What all notifications of the inventory carry.
struct InventoryEventArgs {
    std::string BonusType, Sender;
    Tracking::FunnelPtr Funnel;  // never absent
    SkuTransactionFlags Flags = SkuTransactionFlags::None;
    std::int32_t PopupId = 0;

    bool IsPurchase() const { return HasFlag(Flags, SkuTransactionFlags::Purchase); }
    bool IsCheat() const { return HasFlag(Flags, SkuTransactionFlags::Cheat); }
};
struct SkuBundleAwardedEventArgs : InventoryEventArgs {
    SkuBundle Bundle;
    std::string BundleGuid;
    std::int64_t CoinCost = 0;
};
struct SkuItemAwardedEventArgs : InventoryEventArgs {
    SkuId Sku = SkuId::None;
    std::int64_t SkuAmount = 0;  // as it was given
    std::int64_t CoinCost = 0;
    std::string BundleGuid;
};
struct SkuItemChangedEventArgs : InventoryEventArgs {
    SkuId Sku = SkuId::None;
    std::int64_t SkuAmount = 0;       // held after the change
    std::int64_t SkuAmountDelta = 0;  // positive for awarded and for consumed amounts, negative for a reset
};
struct SkuItemConsumedEventArgs : InventoryEventArgs {
    SkuId Sku = SkuId::None;
    std::int64_t SkuAmount = 0;  // as it was asked for
    std::int64_t CoinCost = 0;
};

// The player's items. Countable items are held as counts, with -1 for an unlimited one; timed items as their expiry
// in whole seconds since year 1. Items that only travel in bundles are announced like the others, but never kept.
// Notifications run inside the call that causes them; a listener can't undo it.
class PlayerInventory final : public IPlayerInventory {
public:
    using ItemListener = std::function<void(const SkuItemChangedEventArgs&)>;

    PlayerInventory(PlayerPartChanged owner, std::string tag);

    bool Add(const SkuBundle& bundle, const SkuTransactionContext& context) override {
        return Add(bundle, context, 0);
    }
    bool Add(SkuItem item, const SkuTransactionContext& context) override { return Add(item, context, 0); }
    bool Consume(SkuItem item, const SkuTransactionContext& context) override;
    bool Trade(SkuItem skuToConsume, const SkuBundle& bundleToAward,
               const SkuTransactionContext& context) override {
        return Trade(skuToConsume, bundleToAward, context, 0);
    }
    bool Contains(SkuId sku) const override;
    std::int64_t GetAmount(SkuId sku) const override { return GetSkuAmount(sku); }
    engine::TimeSpan GetTimer(SkuId sku) const override { return GetSkuTimer(sku); }

    // `popupId` tells which pop-up showed the items.
    bool Add(const SkuBundle& bundle, const SkuTransactionContext& context, std::int32_t popupId);
    bool Add(SkuItem item, const SkuTransactionContext& context, std::int32_t popupId);
    bool Trade(SkuItem skuToConsume, const SkuBundle& bundleToAward, const SkuTransactionContext& context,
               std::int32_t popupId);

    const SkuBundle& SkuItems() const { return _bundle; }
    int Count() const { return _bundle.Count(); }
    // As it is held: for timed items the expiry.
    std::int64_t operator[](SkuId sku) const { return _bundle.GetSkuAmount(sku); }
    // The count; 0 for items that aren't counted.
    std::int64_t GetSkuAmount(SkuId sku) const;
    // What is left of a timed item.
    engine::TimeSpan GetSkuTimer(SkuId sku) const;
    // When a timed item expires; DateTime::min() when it has.
    engine::DateTime GetSkuTimestamp(SkuId sku) const;
    void SetSkuTimestamp(SkuId sku, engine::DateTime expiry);
    static engine::DateTime GetSkuTimestamp(std::int64_t amount);
    static bool IsSkuTimerActive(std::int64_t amount);

    // Takes all of the item.
    void Reset(SkuId sku, const SkuTransactionContext& context);
    // Empties everything without a notification.
    void Reset();

    // Full-screen ads don't use up timed items: what runs is moved on by the time between the two calls.
    void FreezeTimers();
    void UnfreezeTimers();

    // Item numbers and amounts in turn. What has expired meanwhile is left out.
    void FromDto(const std::vector<std::int64_t>& skus);

    // Heard before `ItemChanged`, for this item only.
    engine::Subscription AddChangeListener(SkuId sku, ItemListener listener);

    engine::Event<const Tracking::FunnelPtr&> OutOfCoins;
    engine::Event<const SkuBundleAwardedEventArgs&> BundleAwarded;
    engine::Event<const SkuItemAwardedEventArgs&> ItemAwarded;
    engine::Event<const SkuItemChangedEventArgs&> ItemChanged;
    engine::Event<const SkuItemConsumedEventArgs&> ItemConsumed;
    engine::Event<> Changed;

private:
    bool Award(const SkuBundle& bundle, std::int64_t coinCost, const SkuTransactionContext& context,
               std::int32_t popupId);
    bool TryTake(SkuItem item);
    void RaiseConsumed(SkuItem item, const SkuTransactionContext& context);
    void RaiseItemChanged(SkuId sku, std::int64_t delta, const SkuTransactionContext& context,
                          std::int32_t popupId);
    void RaiseChanged();

    PlayerPartChanged _player;
    std::string _tag;
    SkuBundle _bundle;
    std::map<SkuId, engine::Event<const SkuItemChangedEventArgs&>> _itemChangedMap;
    std::optional<double> _freezedAtTime;
};

}  // namespace Kestrova
