#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/task.h"

namespace platform {

enum class ProductType { Consumable = 0, NonConsumable = 1, Subscription = 2 };

enum class PurchaseFailure {
    PurchasingUnavailable = 0,
    ExistingPurchasePending = 1,
    ProductUnavailable = 2,
    SignatureInvalid = 3,
    UserCancelled = 4,
    PaymentDeclined = 5,
    DuplicateTransaction = 6,
    Unknown = 7,
};

enum class StoreFailure { PurchasingUnavailable = 0, NoProductsAvailable = 1, AppNotKnown = 2 };

struct StoreProduct {
    std::string id;
    ProductType type = ProductType::Consumable;
    std::string title, description;
    std::string price;                   // invariant decimal text, such as "4.99"
    std::string priceText;               // as the store shows it
    std::string currency;                // ISO code
    bool isAvailable = false;            // can be bought
    std::string transactionId, receipt;  // of the last delivery
    bool isSubscribed = false;
    engine::DateTime subscribedUntil;  // DateTime::min() when the store doesn't tell
};

// Hears of everything that the store does, on the main thread and never inside a call to the store.
class IStoreListener {
public:
    virtual ~IStoreListener() = default;
    virtual void storeInitialized() = 0;
    virtual void storeFailed(StoreFailure reason, const std::string& message) = 0;
    // True when the goods have been handed over; otherwise the store keeps the transaction and delivers it again.
    virtual bool purchaseDelivered(const StoreProduct& product) = 0;
    virtual void purchaseFailed(const StoreProduct& product, PurchaseFailure reason,
                                const std::string& message) = 0;
    // The payment is still to come, for the transaction that the product names.
    virtual void purchaseDeferred(const StoreProduct& product) = 0;
};

// The platform's store. Products are bought one at a time; a delivery may also come at any later start.
class IStore {
public:
    struct CatalogueEntry {
        std::string id;
        ProductType type;
    };

    virtual ~IStore() = default;
    virtual void initialize(std::vector<CatalogueEntry> catalogue, IStoreListener& listener) = 0;
    virtual const std::vector<StoreProduct>& products() const = 0;
    virtual const StoreProduct* product(std::string_view id) const = 0;
    virtual void buy(const std::string& productId) = 0;
    // Ends a transaction whose delivery was left open.
    virtual void confirmPending(const std::string& transactionId) = 0;
    // Whether its payment is still to come.
    virtual bool isDeferred(const std::string& transactionId) const = 0;
    // The store's own name for why the last purchase failed.
    virtual std::string lastErrorName() const = 0;
};

// A store that takes no money. It keeps open transactions in a file and delivers them again at the next start, as a
// real one does, and subscriptions for the period that was paid for. `nextOutcome` says how the next purchase goes.
class DesktopStore final : public IStore {
public:
    enum class Outcome { Succeed, Cancel, Fail, Defer, DeliverLate };

    // Prices in a JSON file: {"<product id>": {"price": "4.99", "title": "...", "days": 7}}; others cost "0.99". A
    // subscription lasts for so many days, or for a week.
    DesktopStore(std::string stateFile, std::string priceFile);
    ~DesktopStore() override;

    void setNextOutcome(Outcome outcome) { outcome_ = outcome; }
    // Delivers what is deferred or late, as when the payment has arrived.
    void deliverOpen();

    void initialize(std::vector<CatalogueEntry> catalogue, IStoreListener& listener) override;
    const std::vector<StoreProduct>& products() const override { return products_; }
    const StoreProduct* product(std::string_view id) const override;
    void buy(const std::string& productId) override;
    void confirmPending(const std::string& transactionId) override { finish(transactionId); }
    bool isDeferred(const std::string& transactionId) const override;
    std::string lastErrorName() const override { return lastError_; }

private:
    struct Transaction {
        std::string productId, id;
        bool isDeferred = false;
        std::int64_t paidUntil = 0;  // for a subscription that runs, in Unix seconds
    };
    StoreProduct* find(std::string_view id);
    static void subscribe(StoreProduct& product, const Transaction& transaction);
    void deliver(const std::string& transactionId);
    void finish(const std::string& transactionId);
    void load();
    void save() const;

    std::string stateFile_, priceFile_, lastError_ = "Unknown";
    std::vector<StoreProduct> products_;
    std::vector<Transaction> open_, subscriptions_;
    std::map<std::string, std::int64_t> days_;  // of subscriptions
    IStoreListener* listener_ = nullptr;
    Outcome outcome_ = Outcome::Succeed;
    std::shared_ptr<int> alive_ = std::make_shared<int>(0);
};

}  // namespace platform
