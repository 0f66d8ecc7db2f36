#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/api/funnel.h"
#include "core/api/message.h"
#include "engine/base/datetime.h"
#include "engine/base/decimal.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "player/api/player_collections.h"
#include "player/api/sku_bundle.h"

namespace Kestrova {

// Where products are sold.
ENGINE_ENUM(PaymentPageTypes, std::int32_t, Store = 0, Piggy, PO, WOF, Pass, Promotion, ThreePO,
            StorePromotion, BoosterPromotion, WordleCalendar, NoAdsDP, BubbleGift, Piggy2, StorePO,
            VIPSubscription, RollingPuzzle, RollingShop)

// One purchase for real money. The store's transaction id is its identity.
struct PlayerPayment {
    engine::DateTime Timestamp;
    std::string ProductId, TransactionId;
    engine::Decimal PriceUsd;
    std::int32_t PaymentPageId = 0;
    std::int32_t PaymentOptionId = 0;
    std::string MarketingCode;
    std::int32_t PlayerLevel = 0;
};

// All purchases of the player in the order in which they were added, and what follows from them.
class PlayerPaymentHistory final {
public:
    // `paid` is told whether there are payments, before the owner hears of the change.
    PlayerPaymentHistory(PlayerPartChanged owner, std::string tag, std::function<void(bool)> paid);

    // False for a payment without a transaction id, and for one that is known.
    bool Add(PlayerPayment payment);
    void Clear();
    bool Contains(std::string_view transactionId) const;
    // The latest one of a payment page; none when there is none.
    const PlayerPayment* GetLastPurchase(PaymentPageTypes page) const;

    int Count() const { return static_cast<int>(_payments.size()); }
    auto begin() const { return _payments.begin(); }
    auto end() const { return _payments.end(); }

    int DepositsCount() const { return Count(); }
    engine::DateTime LastPurchaseTs() const { return _lastPurchaseTs; }  // DateTime::min() for none
    int LastPurchaseLevel() const { return _lastPurchaseLevel; }         // the highest of all payments, or -1
    engine::Decimal MedianPurchase() const { return _medianPurchase; }
    engine::Decimal Ltv() const { return _ltv; }

    // Without notifications.
    void Reset();
    void Load(std::vector<PlayerPayment> payments);

    engine::Event<> Changed;

private:
    bool TryAdd(PlayerPayment payment);
    void Recompute();
    void RaiseChanged();

    PlayerPartChanged _owner;
    std::string _tag;
    std::function<void(bool)> _paid;
    std::vector<PlayerPayment> _payments;
    engine::DateTime _lastPurchaseTs;
    int _lastPurchaseLevel = -1;
    engine::Decimal _medianPurchase, _ltv;
};

}  // namespace Kestrova

namespace Kestrova::Purchasing {

enum class PurchaseFlags : std::int32_t { None = 0, Deferred = 1, Restored = 2 };

// A completed purchase, as the store hands it to the feature that sold the product.
class PurchaseResult {
public:
    PurchaseResult(std::int32_t ppOption, std::string productId, std::string transactionId,
                   std::string receipt, Tracking::FunnelPtr funnel, std::string payload,
                   PurchaseFlags flags = PurchaseFlags::None);
    virtual ~PurchaseResult() = default;

    std::int32_t PpOption() const { return _ppOption; }
    const std::string& ProductId() const { return _productId; }
    const std::string& TransactionId() const { return _transactionId; }
    const std::string& Receipt() const { return _receipt; }
    const Tracking::FunnelPtr& Funnel() const { return _funnel; }
    const std::string& Payload() const { return _payload; }  // handed through from the request
    bool IsDeferred() const {
        return (static_cast<int>(_flags) & static_cast<int>(PurchaseFlags::Deferred)) != 0;
    }
    bool IsRestored() const {
        return (static_cast<int>(_flags) & static_cast<int>(PurchaseFlags::Restored)) != 0;
    }
    // What the player got for it; empty until the feature has decided.
    const SkuBundle& Reward() const { return _reward; }
    void SetReward(SkuBundle reward) { _reward = std::move(reward); }
    std::string ToString() const;

private:
    std::int32_t _ppOption;
    std::string _productId, _transactionId, _receipt;
    Tracking::FunnelPtr _funnel;
    std::string _payload;
    PurchaseFlags _flags;
    SkuBundle _reward;
};
using PurchaseResultPtr = std::shared_ptr<PurchaseResult>;

class PurchaseCompletedMessage final : public Messaging::Message {
public:
    explicit PurchaseCompletedMessage(PurchaseResultPtr result)
        : Message(result->Funnel()), _result(std::move(result)) {}
    const PurchaseResult& Result() const { return *_result; }
    std::string ToString() const override { return ClassName() + "(" + _result->ToString() + ")"; }

private:
    PurchaseResultPtr _result;
};

// Gets the completed purchases of a payment page. The task ends when the player has what was bought; when it fails, the
// transaction must stay open, so that the store delivers it again.
class IPurchaseConsumer {
public:
    virtual ~IPurchaseConsumer() = default;
    virtual engine::Task<void> Consume(PurchaseResultPtr result) = 0;
};

class IPurchaseManager {
public:
    virtual ~IPurchaseManager() = default;
    virtual void SetConsumer(std::int32_t paymentPage, IPurchaseConsumer& consumer) = 0;
};

class IPurchaseProvider {
public:
    virtual ~IPurchaseProvider() = default;
    virtual engine::Task<PurchaseResultPtr> PurchaseAsync(std::int32_t ppOption, Tracking::FunnelPtr funnel,
                                                          std::string payload) = 0;
};

// Stands in where there is no store: takes consumers and sells nothing.
class NullPurchaseManager final : public IPurchaseManager, public IPurchaseProvider {
public:
    static NullPurchaseManager& Instance();
    void SetConsumer(std::int32_t, IPurchaseConsumer&) override {}
    engine::Task<PurchaseResultPtr> PurchaseAsync(std::int32_t, Tracking::FunnelPtr, std::string) override;
};

}  // namespace Kestrova::Purchasing
