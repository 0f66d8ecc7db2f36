#pragma once

#include <any>
#include <memory>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/error.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "platform/store.h"
#include "player/api/payments.h"

// Selling for real money. A screen asks `IPopupManager::ShowStoreErrorIfCannotPurchase` first and then starts the
// purchase; the items are handed out by the feature that sells on the option's page, or else by the service itself.

namespace Kestrova {
class IPlayerInventory;
}

namespace Kestrova::Tillwick {

class IPaymentPageOption;

// A completed purchase with what was sold. Options live as long as the payment pages, which is to the session's end.
class PurchaseResult final : public Purchasing::PurchaseResult {
public:
    // The reward is that of the option. Only a payload that is a text survives a restart.
    PurchaseResult(platform::StoreProduct product, const IPaymentPageOption* option,
                   Tracking::FunnelPtr funnel, std::any payload, bool isDeferred);

    const platform::StoreProduct& Product() const { return _product; }
    const IPaymentPageOption* Option() const {
        return _ppOption;
    }  // none when nobody remembers what was sold
    const std::any& PayloadObject() const { return _payload; }

private:
    platform::StoreProduct _product;
    const IPaymentPageOption* _ppOption;
    std::any _payload;
};
using PurchaseResultPtr = std::shared_ptr<PurchaseResult>;

struct PurchaseInitiatedEventArgs {
    platform::StoreProduct Product;
    const IPaymentPageOption* PpOption = nullptr;
    Tracking::FunnelPtr Funnel;
    std::any Payload;
};

// The payment is still to come.
struct PurchaseDeferredEventArgs {
    platform::StoreProduct Product;
    const IPaymentPageOption* PpOption = nullptr;
    Tracking::FunnelPtr Funnel;
};

// How a purchase ended.
struct PurchaseCompletedEventArgs {
    PurchaseResultPtr Result;  // none when it failed or was called off
    platform::StoreProduct Product;
    const IPaymentPageOption* PpOption = nullptr;
    SkuBundle BundleReward;
    Tracking::FunnelPtr Funnel;
    bool IsRestored = false;    // asked for earlier: nobody waits for it
    bool IsCancelled = false;   // by the player
    bool MayStillCome = false;  // failed for now, but the store may deliver it later
    std::string FailureText;

    bool Succeeded() const { return Result != nullptr; }
};

// Why a purchase was refused or failed; the product is its subject.
engine::Error PurchaseException(const std::string& productId, const std::string& reason);

// A feature of the product that hands out what is sold on its page.
class IPurchaseConsumer {
public:
    virtual ~IPurchaseConsumer() = default;
    // True when the player has what was bought; otherwise the service gives him the reward of the option.
    virtual bool Consume(const PurchaseResultPtr& result) = 0;
    // Whether the player has all that he can have of what the page sells.
    virtual bool IsOwned() const { return false; }
};

// Sells what the platform's store offers, one thing at a time.
class IPurchasingApi {
public:
    virtual ~IPurchasingApi() = default;

    // With the error that has stopped it, or none.
    engine::Event<const std::optional<engine::Error>&> InitializeCompleted;
    engine::Event<const PurchaseInitiatedEventArgs&> PurchaseInitiated;
    engine::Event<const PurchaseDeferredEventArgs&> PurchaseDeferred;
    engine::Event<const PurchaseCompletedEventArgs&> PurchaseCompleted;

    // Everything can be bought that the store has.
    virtual bool IsInitialized() const = 0;
    virtual bool IsBusy() const = 0;
    // Ends with the answer of the platform's store.
    virtual engine::Task<void> InitTask() const = 0;
    // Where the player came from to the store; recorded with his purchases.
    virtual const std::string& StoreSource() const = 0;
    virtual void SetStoreSource(const std::string& source) = 0;

    // None before the store has answered, and for what it doesn't sell.
    virtual const platform::StoreProduct* GetProductInfo(const std::string& productId) const = 0;
    // An error when the page has one. None takes it away.
    virtual void SetConsumer(PaymentPageTypes page, IPurchaseConsumer* consumer) = 0;

    // Throws when nothing can be bought now. The task is cancelled when the player calls the purchase off. Whatever
    // arrives, then or later, is shown to the player by the service's follow-up.
    virtual engine::Task<PurchaseResultPtr> PurchaseAsync(const IPaymentPageOption& option,
                                                          Tracking::FunnelPtr funnel,
                                                          std::any payload = {}) = 0;
};

// Whether something could be bought right now: the service has come up, and there is a network.
bool IsInitializedAndAvailable(const IPurchasingApi* purchasing);
// What a player has for ever is kept as a time that he won't see the end of.
bool IsHeldForEver(const IPlayerInventory& inventory, SkuId sku);

}  // namespace Kestrova::Tillwick
