#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "engine/base/ref.h"
#include "features/api/app_info.h"
#include "platform/store.h"
#include "player/api/payments.h"
#include "store/purchasing/purchase_data.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Tillwick {

class PaymentPageCollection;

struct PurchaseOptions {
    std::vector<std::string> ConsumableProducts, SubscriptionProducts;
    std::function<bool()> HasInternet;
    // From then on what is handed out can be saved.
    engine::Task<void> PlayerReady = engine::doneTask();
    // Whether all that the player has is on the disk now.
    std::function<bool()> Save = [] { return true; };

    // What the game sells.
    static PurchaseOptions Products();
};

// Sells payment options through the platform's store, one at a time.
//
// The store may deliver a purchase long after it was asked for: when a payment clears, or after the program was closed.
// So each request is remembered on the disk until the store has delivered it or given it up, and a transaction stays open
// in the store until the save that holds what was paid for is on the disk. A transaction that stands in the player's
// payment history was handed out before, and is only closed.
class EnginePurchaseManager final : public engine::Referable,
                                    public IPurchasingApi,
                                    public Purchasing::IPurchaseManager,
                                    public platform::IStoreListener {
public:
    EnginePurchaseManager(IPlayer& player, PaymentPageCollection& payments, platform::IStore& store,
                          const IAppInfo& appInfo, Analytics::IAnalyticsProvider* analytics,
                          PurchaseOptions options);

    // Once. A failure lasts until the next start.
    engine::Task<void> InitializeAsync(engine::CancelToken token);

    bool IsInitialized() const override { return _isInitialized; }
    bool IsBusy() const override { return _isBusy; }
    engine::Task<void> InitTask() const override { return _initTcs.task(); }
    const std::string& StoreSource() const override { return _storeSource; }
    void SetStoreSource(const std::string& source) override { _storeSource = source; }
    const platform::StoreProduct* GetProductInfo(const std::string& productId) const override;
    void SetConsumer(PaymentPageTypes page, IPurchaseConsumer* consumer) override;
    void SetConsumer(std::int32_t paymentPage, Purchasing::IPurchaseConsumer& consumer) override;

    engine::Task<PurchaseResultPtr> PurchaseAsync(const IPaymentPageOption& option,
                                                  Tracking::FunnelPtr funnel, std::any payload) override;

    void storeInitialized() override;
    void storeFailed(platform::StoreFailure reason, const std::string& message) override;
    bool purchaseDelivered(const platform::StoreProduct& product) override;
    void purchaseFailed(const platform::StoreProduct& product, platform::PurchaseFailure reason,
                        const std::string& message) override;
    void purchaseDeferred(const platform::StoreProduct& product) override;

private:
    using PurchaseDataPtr = std::shared_ptr<PurchaseData>;
    using Self = engine::Ref<EnginePurchaseManager>;

    static engine::Task<void> Initialize(Self self, engine::CancelToken token);
    const PaymentPageOption& CheckPurchase(const IPaymentPageOption& option) const;
    void CheckSubscription(const PaymentPageOption& option) const;
    bool IsOwned(const PaymentPageOption& option) const;
    bool IsAwaited(const PaymentPageOption& option) const;

    static engine::Task<void> StopWaiting(Self self, platform::StoreProduct product,
                                          PurchaseDataPtr purchase);

    // True when the store may close the transaction.
    bool CompletePurchase(const platform::StoreProduct& product);
    static engine::Task<bool> HandOut(Self self, platform::StoreProduct product, PurchaseDataPtr purchase,
                                      bool isDeferred);
    static engine::Task<void> ConsumePurchase(Self self, PurchaseResultPtr result, std::int32_t page);
    // Adds it to the player's payments. True when that is on the disk, with what he got.
    bool Record(const PurchaseResultPtr& result);

    void SetCompleted(const PurchaseResultPtr& result, const PurchaseDataPtr& purchase, bool isSaved);
    void SetFailed(const platform::StoreProduct& product, const PurchaseDataPtr& purchase,
                   platform::PurchaseFailure reason, std::string text);
    void ResetBusy();

    // The purchase that the store will still deliver or give up: it waits beside the current one.
    void AddDeferredPurchase(const PurchaseDataPtr& purchase);
    void RemoveDeferredPurchase(const PurchaseDataPtr& purchase);
    bool IsDeferred(const PurchaseDataPtr& purchase) const;
    // What the store is talking about. Several offers may sell the same product.
    PurchaseDataPtr FindOrder(const platform::StoreProduct& product) const;
    // For a delivery that nobody remembers having asked for: what sells this product now.
    PurchaseDataPtr FindSeller(const std::string& productId) const;
    // By this player, on whichever of his phones.
    bool WasPaidBefore(const std::string& productId) const;
    void SaveDeferredPurchases() const;
    void RestorePurchaseData();
    PurchaseDataPtr TryDeserializePurchaseData(const PurchaseDataDto& dto) const;

    Analytics::AnalyticsEventBuilder Event(const char* name, const platform::StoreProduct& product,
                                           const PurchaseData* purchase, bool withGameFunnel = true) const;

    IPlayer& _player;
    PaymentPageCollection& _payments;
    platform::IStore& _store;
    const IAppInfo& _appInfo;
    Analytics::IAnalyticsProvider* _analytics;
    const PurchaseOptions _options;

    bool _initCalled = false, _isStoreReady = false, _isInitialized = false, _canDeliver = false;
    engine::CompletionSource<void> _initTcs;
    std::vector<platform::StoreProduct> _queued;  // delivered before anybody could take it
    std::map<std::int32_t, IPurchaseConsumer*> _productConsumers;
    std::map<std::int32_t, Purchasing::IPurchaseConsumer*> _consumers;
    std::vector<PurchaseDataPtr> _deferredPurchases;  // the oldest first
    PurchaseDataPtr _currentPurchase;
    bool _isBusy = false;
    std::set<std::string> _beingHandedOut;  // transactions
    std::string _storeSource;
};

}  // namespace Kestrova::Tillwick
