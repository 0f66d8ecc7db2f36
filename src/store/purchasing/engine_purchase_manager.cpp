/*
 * Sells products for real money: it starts the store, takes one purchase at a time, hands out what
 * the store delivers and remembers orders that are still open. A request goes through
 * CheckPurchase to the store, and the answer comes back through purchaseDelivered, purchaseFailed
 * or purchaseDeferred; CompletePurchase, HandOut and Record then pay out, note and save it. The
 * current purchase and the deferred ones are mirrored in the preferences, so an order outlives the
 * end of the game. A transaction is confirmed only after it has been handed out and saved.
 * InitializeAsync must run first.
 */
#include "store/purchasing/engine_purchase_manager.h"

#include <algorithm>
#include <array>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/past_time.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/prefs/preferences.h"
#include "features/api/analytics_extensions.h"
#include "host/api/network.h"
#include "player/api/player_interfaces.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

using engine::Error;
using platform::ProductType;
using platform::PurchaseFailure;
using platform::StoreProduct;

namespace {

// The running purchase stands under the first key, the list of open orders under the second. Both
// are read back at the next start, so a changed key would lose the orders that players still have
// open.
constexpr const char* CurrentKey = "_ks_iap_purchase_data";
constexpr const char* DeferredKey = "_ks_iap_deferred_data";

void Info(const std::string& text) {
    engine::logInfo("[Purchasing] " + text);
}
void Warning(const std::string& text) {
    engine::logWarning("[Purchasing] " + text);
}
void Failure(const std::string& text) {
    engine::logError("[Purchasing] " + text);
}

// The enum's value is the index, so the names must stand in the order of its values, and a new
// reason needs its name here too.
const char* NameOf(PurchaseFailure reason) {
    static constexpr std::array Names = {
        "PurchasingUnavailable", "ExistingPurchasePending", "ProductUnavailable",   "SignatureInvalid",
        "UserCancelled",         "PaymentDeclined",         "DuplicateTransaction", "Unknown"};
    return Names[static_cast<std::size_t>(reason)];
}

const char* NameOf(platform::StoreFailure reason) {
    static constexpr std::array Names = {"PurchasingUnavailable", "NoProductsAvailable", "AppNotKnown"};
    return Names[static_cast<std::size_t>(reason)];
}

// Whether the receipt is one, and for this very transaction.
bool IsReceiptValid(const StoreProduct& product) {
    if (product.transactionId.empty()) return false;
    const auto receipt = engine::Json::tryParse(product.receipt);
    return receipt && (*receipt)["TransactionID"].text() == product.transactionId;
}

// The test for emptiness is needed because all_of is true for no items at all: an empty bundle
// would count as one that lasts for ever.
bool IsForEver(const SkuBundle& bundle) {
    return !bundle.IsEmpty() && std::ranges::all_of(bundle.ToArray(), &SkuItem::IsInfinity);
}

// Of subscriptions whose names differ only behind the last point, the player can have one.
bool IsOfFamily(const std::string& subscription, const std::string& other) {
    // The + 1 keeps the point in the prefix. In "shop.vip.week" the last point is at 8, so the
    // first 9 characters, "shop.vip.", are compared: "shop.vip.month" belongs to the family,
    // "shop.vipgold.week" doesn't.
    return engine::startsWithIgnoreCase(other, subscription.substr(0, subscription.rfind('.') + 1));
}

}  // namespace

EnginePurchaseManager::EnginePurchaseManager(IPlayer& player, PaymentPageCollection& payments,
                                             platform::IStore& store, const IAppInfo& appInfo,
                                             Analytics::IAnalyticsProvider* analytics,
                                             PurchaseOptions options)
    : _player(player),
      _payments(payments),
      _store(store),
      _appInfo(appInfo),
      _analytics(analytics),
      _options(std::move(options)) {}

// Start-up

engine::Task<void> EnginePurchaseManager::InitializeAsync(engine::CancelToken token) {
    // This isn't a coroutine itself, so a second call throws at once and not through the task. The
    // flag stays set when the start fails, so that can't be repeated on the same object.
    if (_initCalled) throw Error::invalidOperation("The purchasing service has been started before.");
    _initCalled = true;
    return Initialize(this, std::move(token));
}

// The object may be gone after a co_await, so self is tested each time before it is used again.
engine::Task<void> EnginePurchaseManager::Initialize(Self self, engine::CancelToken token) {
    std::optional<Error> failure;
    try {
        std::vector<platform::IStore::CatalogueEntry> catalogue;
        for (const auto& id : self->_options.ConsumableProducts)
            catalogue.push_back({id, ProductType::Consumable});
        for (const auto& id : self->_options.SubscriptionProducts) {
            catalogue.push_back({id, ProductType::Subscription});
        }
        Info("EnginePurchasing.Initialize(" + std::to_string(catalogue.size()) + " products)");
        // The object hands itself over as the listener, so deliveries may come in before the
        // player's data are there. purchaseDelivered keeps them in _queued until _canDeliver is
        // set.
        self->_store.initialize(std::move(catalogue), *self);
        co_await self->_payments.InitializeAsync(std::move(token));
        if (!self) co_return;
        co_await self->InitTask();
        if (!self) co_return;
        self->_payments.SetProductInfo(self->_store);
        co_await self->_options.PlayerReady;
        if (!self) co_return;

        // The saved orders must be back before the first delivery is handled, or FindOrder
        // wouldn't know them and CompletePurchase would take the delivery for an unexpected
        // product.
        self->RestorePurchaseData();
        self->_canDeliver = true;
        if (!self->_queued.empty()) Info("Processing restored purchases");
        for (const StoreProduct& product : std::exchange(self->_queued, {})) {
            if (self->CompletePurchase(product)) self->_store.confirmPending(product.transactionId);
        }
        // What was asked for in an earlier run and hasn't come yet may still come.
        if (self->_currentPurchase) {
            // Into the list first, then ResetBusy removes the other saved copy. If the game ends
            // in between, the order is on record twice rather than nowhere.
            self->AddDeferredPurchase(self->_currentPurchase);
            self->ResetBusy();
        }
    } catch (...) {
        // The error is kept so that listeners hear of it before it is thrown on. If it came before
        // _canDeliver was set, deliveries go on being queued.
        failure = Error::current();
    }
    if (!self) co_return;
    self->InitializeCompleted.raise(failure);
    if (failure) throw *failure;
    Info("Initialize completed");
    self->_isInitialized = true;
}

void EnginePurchaseManager::storeInitialized() {
    Info("OnInitialized");
    // Set before the result, because whoever waits for it may ask for products at once, and
    // GetProductInfo returns null while the flag is off.
    _isStoreReady = true;
    _initTcs.trySetResult();
}

void EnginePurchaseManager::storeFailed(platform::StoreFailure reason, const std::string& message) {
    Failure(std::string("OnInitializeFailed(reason=") + NameOf(reason) + ", message=" + message + ")");
    _initTcs.trySetError(PurchaseException({}, NameOf(reason)));
}

const StoreProduct* EnginePurchaseManager::GetProductInfo(const std::string& productId) const {
    return productId.empty() || !_isStoreReady ? nullptr : _store.product(productId);
}

void EnginePurchaseManager::SetConsumer(PaymentPageTypes page, IPurchaseConsumer* consumer) {
    // A null consumer takes the page's entry out. This must also be done before another one is
    // set, as a second consumer for the same page throws.
    const auto key = static_cast<std::int32_t>(page);
    if (!consumer) {
        _productConsumers.erase(key);
    } else if (!_productConsumers.emplace(key, consumer).second) {
        throw Error::invalidOperation("The payment page has a consumer.");
    }
}

void EnginePurchaseManager::SetConsumer(std::int32_t paymentPage, Purchasing::IPurchaseConsumer& consumer) {
    // These consumers work asynchronously and have a map of their own. ConsumePurchase looks here
    // only when the page has none in _productConsumers.
    if (!_consumers.emplace(paymentPage, &consumer).second) {
        throw Error::invalidOperation("The payment page has a consumer.");
    }
}

// Requests

const PaymentPageOption& EnginePurchaseManager::CheckPurchase(const IPaymentPageOption& option) const {
    // The caller's option serves only to find the one in the collection; product, price and
    // content come from that. The checks for option and product stand first because later steps,
    // here and in PurchaseAsync, use both without testing for null again.
    const PaymentPageOption* known = _payments.TryGetPaymentOption(option.PpId(), option.Id());
    if (!known) throw Error::argument("paymentOption", "The option stands on no payment page.");
    if (!IsInitialized()) throw Error::invalidOperation("Store is not initialized.");
    if (IsBusy()) throw Error::invalidOperation("Store is busy.");

    const std::string& id = known->ProductId();
    const StoreProduct* product = GetProductInfo(id);
    if (!product) throw PurchaseException(id, "Product " + id + " does not exist.");
    if (!product->isAvailable)
        throw PurchaseException(id, "Product " + id + " is not available for purchase.");
    if (_options.HasInternet && !_options.HasInternet()) {
        throw PurchaseException(id, "Internet connection is unavailable.");
    }
    if (!known->HasGoods())
        throw PurchaseException(id, "There is nothing in option " + std::to_string(known->Id()) + ".");
    if (IsOwned(*known)) throw PurchaseException(id, "The player has it already.");
    if (product->type == ProductType::Subscription) CheckSubscription(*known);
    return *known;
}

// Nobody pays again for what he has for ever, or can't have twice.
bool EnginePurchaseManager::IsOwned(const PaymentPageOption& option) const {
    // The bundle is a reason to refuse only when all its items last for ever and the player holds
    // every one of them so. With two such items of which he holds one, he can still buy. The
    // page's consumer can refuse as well, whatever the bundle holds.
    const SkuBundle bundle = option.Bundle();
    const auto isHeld = [&](const SkuItem& item) { return IsHeldForEver(_player.Inventory(), item.Sku); };
    const auto seller = _productConsumers.find(option.PpId());
    return (IsForEver(bundle) && std::ranges::all_of(bundle.ToArray(), isHeld)) ||
           (seller != _productConsumers.end() && seller->second->IsOwned());
}

void EnginePurchaseManager::CheckSubscription(const PaymentPageOption& option) const {
    const std::string& id = option.ProductId();
    // There is no test for null, as CheckPurchase has already found the option on this page. The
    // option itself is among those looked at, so an active subscription also stops a second
    // purchase of the very same one.
    for (const auto& other : _payments.TryGetPaymentPage(option.PpId())->Options()) {
        if (!other->IsSubscriptionActive() || !IsOfFamily(id, other->ProductId())) continue;
        throw PurchaseException(
            id, "Product " + id +
                    " is not available for purchase. Active subscription found: " + other->ProductId());
    }
}

// Whether the player has ordered it and pays later. Of what he can have only once, he can't order a second one meanwhile.
bool EnginePurchaseManager::IsAwaited(const PaymentPageOption& option) const {
    // An order made on Monday at noon blocks another until Thursday at noon. After that the player
    // may order again, though the old order stays in the list and is still handed out if it comes.
    const auto longestPayment = engine::TimeSpan::fromDays(3);
    const std::string& id = option.ProductId();
    const bool isSubscription = GetProductInfo(id)->type == ProductType::Subscription;
    const bool isOnlyOne = isSubscription || IsForEver(option.Bundle()) ||
                           option.PpType() == PaymentPageTypes::Piggy2 ||
                           option.PpType() == PaymentPageTypes::Pass;
    // An order that was merely cut off doesn't have IsAwaited set, so it doesn't keep the player
    // from trying again.
    return isOnlyOne && std::ranges::any_of(_deferredPurchases, [&](const PurchaseDataPtr& order) {
               const bool isSame = isSubscription ? IsOfFamily(id, order->ProductId) : order->ProductId == id;
               return isSame && order->IsAwaited && engine::PastTime(order->Timestamp).ago() < longestPayment;
           });
}

engine::Task<PurchaseResultPtr> EnginePurchaseManager::PurchaseAsync(const IPaymentPageOption& option,
                                                                     Tracking::FunnelPtr funnel,
                                                                     std::any payload) {
    const PaymentPageOption& known = CheckPurchase(option);
    const StoreProduct product = *GetProductInfo(known.ProductId());
    if (IsAwaited(known)) {
        PurchaseCompleted.raise(
            {nullptr, product, &known, {}, funnel, false, false, true, "It is on its way."});
        throw PurchaseException(product.id, "Product " + product.id + " has been ordered already.");
    }
    // From here on the order has a funnel, which purchaseFailed and HandOut use without a test.
    // FindSeller and TryDeserializePurchaseData keep to the same rule.
    if (!funnel) funnel = std::make_shared<Tracking::Funnel>();
    PurchaseInitiated.raise({product, &known, funnel, payload});

    // The bundle is noted as it is now. HandOut gives out this reward, so the player gets what he
    // was offered even if the option's content is another by then.
    const auto purchase = std::make_shared<PurchaseData>();
    *purchase = {product.id,       engine::CompletionSource<PurchaseResultPtr>(),
                 &known,           known.PpId(),
                 known.Bundle(),   funnel,
                 engine::utcNow(), std::move(payload)};
    Info("Purchase " + known.ToString());
    _currentPurchase = purchase;
    _isBusy = true;
    engine::Preferences& preferences = engine::Preferences::current();
    // Written and flushed before the store is asked: if the game ends while the player pays, the
    // next start still knows what the delivery is for.
    preferences.setText(CurrentKey, engine::toJson(ToDto(*purchase)));
    preferences.flush();
    // Fetched before buy, because the store may answer within that call, and SetFailed then clears
    // Tcs.
    engine::Task<PurchaseResultPtr> ended = purchase->Tcs->task();
    StopWaiting(this, product, purchase).forget();
    try {
        _store.buy(product.id);
    } catch (...) {
        // The caller gets this error through the task, like a failure that the store reports, and
        // SetFailed makes the store free for another try.
        const Error error = Error::current();
        engine::logException(error, "Purchasing");
        SetFailed(product, purchase, PurchaseFailure::Unknown, error.message());
    }
    return ended;
}

// A store that never answers doesn't keep the player from buying. What it has sold may still come.
engine::Task<void> EnginePurchaseManager::StopWaiting(Self self, StoreProduct product,
                                                      PurchaseDataPtr purchase) {
    co_await engine::delay(engine::TimeSpan::fromMinutes(2));
    // The timer isn't stopped when a purchase ends, so it must see whether its own is still
    // running. If one begins at 12:00 and is done at 12:01, when another begins, the first timer
    // finds a different purchase at 12:02 and leaves it alone.
    if (!self || !self->_isBusy || self->_currentPurchase != purchase) co_return;
    Warning("The store doesn't answer about " + product.id);
    // Must come before SetFailed, which lets go of the purchase: a late delivery then still finds
    // its order, and the event is marked as deferred.
    self->AddDeferredPurchase(purchase);
    self->SetFailed(product, purchase, PurchaseFailure::UserCancelled, {});
}

// Deliveries

bool EnginePurchaseManager::purchaseDelivered(const StoreProduct& product) {
    Info("ProcessPurchase(product=" + product.id + ")");
    // True means that the transaction can be closed, false that it stays open. A queued product is
    // handled by Initialize, which confirms it then.
    if (_canDeliver) return CompletePurchase(product);
    _queued.push_back(product);
    return false;
}

bool EnginePurchaseManager::CompletePurchase(const StoreProduct& product) {
    if (!IsReceiptValid(product)) {
        Failure("Invalid receipt for " + product.id);
        return false;
    }
    // The same transaction may be delivered again while a feature is still handing it out. The
    // first pass confirms it; a second one would hand it out twice.
    if (_beingHandedOut.contains(product.transactionId)) return false;
    // It was handed out, but perhaps not saved. Saving is tried again, and only when that works is
    // the transaction closed.
    if (_player.Payments().Contains(product.transactionId)) {
        Info("Paid out before: " + product.id);
        if (!_options.Save()) return false;
        const PurchaseDataPtr order = FindOrder(product);
        // A current order without _isBusy comes from an earlier run and is finished by this. One
        // that is being bought right now goes on.
        if (order && order == _currentPurchase && !_isBusy) ResetBusy();
        // An order that belongs to another transaction is still open and stays in the list.
        if (order && (order->TransactionId.empty() || order->TransactionId == product.transactionId))
            RemoveDeferredPurchase(order);
        return true;
    }

    PurchaseDataPtr purchase = FindOrder(product);
    bool isDeferred = false;
    if (purchase && purchase == _currentPurchase) {
        // The order is put off, not finished: nothing is handed out yet, and the transaction stays
        // open for a later delivery.
        if (_store.isDeferred(product.transactionId)) {
            Info("GooglePlay deferred purchase. Leaving the transaction incomplete.");
            purchaseDeferred(product);
            return false;
        }
        Info("Purchase completed: " + purchase->ToString());
        if (!_isBusy) {
            Event("purchase_restored", product, purchase.get())
                .AddParameter("interrupted_purchase", false)
                .Send();
        }
    } else if (purchase) {
        Info("Deferred purchase has been restored: " + purchase->ToString());
        isDeferred = true;
        Event("purchase_restored", product, purchase.get()).AddParameter("interrupted_purchase", true).Send();
    } else if (product.type == ProductType::Consumable || !WasPaidBefore(product.id)) {
        purchase = FindSeller(product.id);
        isDeferred = true;
        Failure("Unexpected product " + product.id);
        // Nobody knows what was sold, so the store keeps it.
        if (!purchase && product.type == ProductType::Consumable) return false;
    }  // Subscriptions renew themselves.

    if (purchase) purchase->TransactionId = product.transactionId;
    // Must come before HandOut, which may run through within the call and takes the id out again.
    // Put in afterwards, the id would stay and block later deliveries of this transaction.
    _beingHandedOut.insert(product.transactionId);
    const engine::Task<bool> handingOut = HandOut(this, product, purchase, isDeferred);
    if (handingOut.isDone()) return handingOut.isOk() && handingOut.result();
    // The feature needs more time, so the answer is false for now and confirmPending follows once
    // all is handed out and saved. The lambda takes everything as parameters, because a coroutine
    // keeps those, while captures would be gone with the lambda itself.
    [](Self self, engine::Task<bool> handingOut, std::string transaction) -> engine::Task<void> {
        if (co_await handingOut && self) self->_store.confirmPending(transaction);
    }(this, handingOut, product.transactionId)
                                                                                 .forget();
    return false;
}

// Product and purchase are taken by value, because the caller's objects may be gone when the
// coroutine goes on after a wait.
engine::Task<bool> EnginePurchaseManager::HandOut(Self self, StoreProduct product, PurchaseDataPtr purchase,
                                                  bool isDeferred) {
    const PaymentPageOption* option = purchase ? purchase->Ppo : nullptr;
    const auto result =
        std::make_shared<PurchaseResult>(product, option, purchase ? purchase->Funnel : nullptr,
                                         purchase ? purchase->Payload : std::any(), isDeferred);
    if (purchase) result->SetReward(purchase->Reward);
    std::optional<Error> failure;
    try {
        auto successful = self->Event("purchase_successful", product, purchase.get());
        successful.AddParameter("order_id", product.transactionId);
        if (purchase) successful.AddParameter("purchase_funnel_id", purchase->Funnel->Id());
        successful.AddParameter("payment_page_SOURCE", self->_storeSource);
        if (option) successful.AddParameter("value", option->PriceUsd());
        successful.Send();

        if (product.type != ProductType::Consumable) self->_payments.SetProductInfo(self->_store);
        co_await ConsumePurchase(self, result, purchase ? purchase->PpId : -1);
        if (!self) co_return false;
        if (purchase) {
            self->Event("purchase_consumed", product, purchase.get(), false)
                .AddParameter("purchase_funnel_id", purchase->Funnel->Id())
                .AddParameter("type", purchase->Funnel->Type)
                .AddParameter("game_mode", self->_appInfo.GameModeId())
                .AddParameter("payment_page_SOURCE", self->_storeSource)
                .AddParameter("coins_before", self->_player.Inventory().GetAmount(SkuId::Coins))
                .AddParameter("hammers_before", self->_player.Inventory().GetAmount(SkuId::Hammer))
                .Send();
        }
    } catch (...) {
        failure = Error::current();
    }
    if (!self) co_return false;
    // Taken out whether it worked or not, so that a failed transaction can be delivered again.
    self->_beingHandedOut.erase(product.transactionId);
    if (failure) {
        // The player has paid and got nothing: the transaction stays open, and what it was for isn't forgotten.
        engine::logException(*failure, "Purchasing");
        // A deferred order is in the list already, and one made by FindSeller needn't be kept, as
        // it can be made again.
        if (purchase && !isDeferred) self->AddDeferredPurchase(purchase);
        self->SetFailed(product, purchase, PurchaseFailure::Unknown, failure->message());
        co_return false;
    }
    const bool isSaved = self->Record(result);
    self->SetCompleted(result, purchase, isSaved);
    co_return isSaved;
}

// The feature that sells on the page hands out what was bought. Where there is none, or it doesn't want to, the player
// gets what he was promised. An error when he got nothing.
engine::Task<void> EnginePurchaseManager::ConsumePurchase(Self self, PurchaseResultPtr result,
                                                          std::int32_t page) {
    // A consumer from the first map may return false and so leave the reward to the inventory. One
    // from the second map has no such choice: when it returns, the purchase counts as handed out,
    // so it must throw if it fails.
    const auto product = self->_productConsumers.find(page);
    if (product != self->_productConsumers.end()) {
        if (product->second->Consume(result)) co_return;
    } else if (const auto other = self->_consumers.find(page); other != self->_consumers.end()) {
        co_await other->second->Consume(result);
        co_return;
    }
    // A subscription, above all a renewal, may have nothing to add. An empty consumable isn't let
    // off here but goes on to the inventory, whose refusal is an error.
    if (result->Reward().IsEmpty() && result->Product().type != ProductType::Consumable) co_return;
    if (!self->_player.Inventory().Add(result->Reward(),
                                       {"Payment", "EnginePurchaseManager", result->Funnel()})) {
        throw Error("What was bought couldn't be handed out.");
    }
}

bool EnginePurchaseManager::Record(const PurchaseResultPtr& result) {
    // Notes the payment under its transaction id, by which CompletePurchase recognises a repeated
    // delivery. It runs after the goods are handed out, and the save comes last, so that an order
    // isn't closed before both are done. Without an option, as for a renewal, price and page keep
    // their defaults.
    PlayerPayment payment;
    payment.Timestamp = engine::utcNow();
    payment.ProductId = result->ProductId();
    payment.TransactionId = result->TransactionId();
    if (const IPaymentPageOption* option = result->Option()) {
        payment.PriceUsd = option->PriceUsd();
        payment.PaymentPageId = option->PpId();
        payment.PaymentOptionId = option->Id();
        payment.MarketingCode = option->MarketingCode();
    }
    payment.PlayerLevel = _player.Level();
    _player.Payments().Add(std::move(payment));
    // What others note of it, such as for the player's other devices, is saved with it.
    Messaging::Messenger::Default().Send(Purchasing::PurchaseCompletedMessage(result));
    return _options.Save();
}

// Ends

void EnginePurchaseManager::SetCompleted(const PurchaseResultPtr& result, const PurchaseDataPtr& purchase,
                                         bool isSaved) {
    // Tcs is there only while somebody may wait for the task. Orders from an earlier run, from
    // FindSeller, or ended before by SetFailed have none.
    const bool isRestored = !purchase || !purchase->Tcs;
    // What isn't saved comes again.
    if (isSaved) {
        RemoveDeferredPurchase(purchase);
    } else if (purchase) {
        AddDeferredPurchase(purchase);
    }
    // An older order may come in while another product is being bought, and must not end that
    // purchase. The reset stands before the result, so that whoever waits for it can buy again at
    // once.
    if (purchase && purchase == _currentPurchase) ResetBusy();
    if (purchase && purchase->Tcs) purchase->Tcs->trySetResult(result);
    PurchaseCompleted.raise({result,
                             result->Product(),
                             result->Option(),
                             result->Reward(),
                             result->Funnel(),
                             isRestored,
                             false,
                             false,
                             {}});
}

void EnginePurchaseManager::SetFailed(const StoreProduct& product, const PurchaseDataPtr& purchase,
                                      PurchaseFailure reason, std::string text) {
    // Asked before Tcs is cleared below, or each failure would count as restored.
    const bool isRestored = !purchase || !purchase->Tcs;
    const bool isCancelled = reason == PurchaseFailure::UserCancelled;
    if (purchase && purchase == _currentPurchase) ResetBusy();
    if (text.empty()) text = NameOf(reason);
    if (purchase && purchase->Tcs) {
        isCancelled ? purchase->Tcs->trySetCancelled()
                    : purchase->Tcs->trySetError(PurchaseException(product.id, text));
        purchase->Tcs.reset();  // whatever comes later is restored
    }
    // The deferred mark is read from the list, so an order that may still come must be added there
    // before SetFailed is called.
    PurchaseCompleted.raise({nullptr,
                             product,
                             purchase ? purchase->Ppo : nullptr,
                             {},
                             purchase ? purchase->Funnel : nullptr,
                             isRestored,
                             isCancelled,
                             IsDeferred(purchase),
                             std::move(text)});
}

void EnginePurchaseManager::ResetBusy() {
    // Drops the saved copy too, so an order that may still come must be in the deferred list by
    // now. _isBusy is never set without a current purchase; purchaseDeferred relies on that.
    engine::Preferences::current().remove(CurrentKey);
    _currentPurchase = nullptr;
    _isBusy = false;
}

void EnginePurchaseManager::purchaseFailed(const StoreProduct& product, PurchaseFailure reason,
                                           const std::string& message) {
    const std::string nativeError = _store.lastErrorName();
    Failure("OnPurchaseFailed(product=" + product.id + ", reason=" + NameOf(reason) + ", message=" + message +
            ", nativeError=" + nativeError + ")");
    // What is being bought now has failed, not an earlier order of the same product.
    const bool isBeingBought = _isBusy && _currentPurchase && _currentPurchase->ProductId == product.id;
    const PurchaseDataPtr purchase = isBeingBought ? _currentPurchase : FindOrder(product);
    if (!purchase) {
        Failure("Unexpected product " + product.id);
    } else if (purchase != _currentPurchase) {
        // A failure closes an order from the list for good. The current purchase gets into the
        // list only for the reasons below; after others, such as PaymentDeclined, SetFailed
        // forgets it.
        RemoveDeferredPurchase(purchase);
    } else if (reason == PurchaseFailure::ExistingPurchasePending ||
               reason == PurchaseFailure::DuplicateTransaction ||
               (reason == PurchaseFailure::Unknown &&
                (nativeError == "SKErrorUnknown" || nativeError == "Unknown"))) {
        // Interrupted, or bought before: the store may still deliver it.
        AddDeferredPurchase(purchase);
    }
    auto event = Event("purchase_cancelled", product, purchase.get());
    if (purchase) event.AddParameter("purchase_funnel_id", purchase->Funnel->Id());
    event.AddParameter("game_mode", _appInfo.GameModeId())
        .AddParameter("payment_page_SOURCE", _storeSource)
        .AddParameter("fail_reason", NameOf(reason))
        .AddParameter("native_error", nativeError)
        .Send();
    // If the store has no name for the error, SetFailed falls back on the name of the reason.
    SetFailed(product, purchase, reason, nativeError);
}

void EnginePurchaseManager::purchaseDeferred(const StoreProduct& product) {
    Info("OnDeferredPurchase(product=" + product.id + ")");
    // A copy of the pointer, because SetFailed takes it by reference and ResetBusy empties
    // _currentPurchase on the way.
    const PurchaseDataPtr purchase = _currentPurchase;
    // CompletePurchase also comes here with an order from an earlier run. That one isn't busy and
    // is left alone; Initialize puts it into the list afterwards.
    if (!_isBusy || purchase->ProductId != product.id) return;
    // The mark lets IsAwaited block a second order, and keeps AddDeferredPurchase from dropping
    // this one when a later try for the same product is cut off.
    purchase->IsAwaited = true;
    purchase->TransactionId = product.transactionId;
    AddDeferredPurchase(purchase);
    PurchaseDeferred.raise({product, purchase->Ppo, purchase->Funnel});
    SetFailed(product, purchase, PurchaseFailure::Unknown, {});
}

// What is remembered

bool EnginePurchaseManager::IsDeferred(const PurchaseDataPtr& purchase) const {
    // Compares pointers, not contents: two orders of the same product are different entries.
    return std::ranges::find(_deferredPurchases, purchase) != _deferredPurchases.end();
}

EnginePurchaseManager::PurchaseDataPtr EnginePurchaseManager::FindOrder(const StoreProduct& product) const {
    // The same transaction wins, then the current purchase, then an order without a transaction,
    // and last one that has another. With X ("A1") and Y (none) in the list and nothing current, a
    // delivery "A1" gets X and "B2" gets Y.
    PurchaseDataPtr ofProduct;
    for (const PurchaseDataPtr& order : _deferredPurchases) {
        if (order->ProductId != product.id) continue;
        if (!order->TransactionId.empty() && order->TransactionId == product.transactionId) return order;
        // One whose transaction nobody knows fits better than one that has another.
        if (!ofProduct || (!ofProduct->TransactionId.empty() && order->TransactionId.empty()))
            ofProduct = order;
    }
    return _currentPurchase && _currentPurchase->ProductId == product.id ? _currentPurchase : ofProduct;
}

EnginePurchaseManager::PurchaseDataPtr EnginePurchaseManager::FindSeller(const std::string& productId) const {
    const PaymentPageOption* seller = nullptr;
    for (const auto& page : _payments.Pages()) {
        for (const auto& option : page->Options()) {
            if (option->ProductId() != productId) continue;
            // What holds nothing itself was bought for something that only the order knew.
            if (!seller || (seller->Bundle().IsEmpty() && !option->Bundle().IsEmpty())) seller = option.get();
        }
    }
    if (!seller) return nullptr;
    // Tcs stays empty, as nobody waits for this order, so its result counts as restored.
    const auto purchase = std::make_shared<PurchaseData>();
    *purchase = {
        productId,        {}, seller, seller->PpId(), seller->Bundle(), std::make_shared<Tracking::Funnel>(),
        engine::utcNow(), {}};
    return purchase;
}

bool EnginePurchaseManager::WasPaidBefore(const std::string& productId) const {
    // Record notes what was handed out, so a subscription that is found here is being renewed, not
    // delivered for the first time.
    return std::ranges::any_of(_player.Payments(),
                               [&](const PlayerPayment& payment) { return payment.ProductId == productId; });
}

void EnginePurchaseManager::AddDeferredPurchase(const PurchaseDataPtr& purchase) {
    // The list is saved even if the order is in it already, since its transaction id or IsAwaited
    // may have changed.
    if (!IsDeferred(purchase)) {
        // Orders that are paid later all come. Of those that were cut off, the last one stands for the others.
        const auto replaced = std::erase_if(_deferredPurchases, [&](const PurchaseDataPtr& other) {
            // Two tries for one product that both ran into the time limit thus leave one entry,
            // the later.
            return other->ProductId == purchase->ProductId && !other->IsAwaited &&
                   other->TransactionId.empty();
        });
        if (replaced > 0) Warning("Product " + purchase->ProductId + " is already in deferred purchase list");
        Info("Adding " + purchase->ProductId + " to deferred purchases");
        _deferredPurchases.push_back(purchase);
    }
    SaveDeferredPurchases();
}

void EnginePurchaseManager::RemoveDeferredPurchase(const PurchaseDataPtr& purchase) {
    // Null is allowed, as a renewal has no order. Nothing is written unless an entry was removed.
    if (!purchase || std::erase(_deferredPurchases, purchase) == 0) return;
    Info("Removed " + purchase->ProductId + " from deferred purchases");
    SaveDeferredPurchases();
}

void EnginePurchaseManager::SaveDeferredPurchases() const {
    engine::Preferences& preferences = engine::Preferences::current();
    if (_deferredPurchases.empty()) {
        preferences.remove(DeferredKey);
        return;
    }
    PurchaseDataArrayDto list;
    for (const PurchaseDataPtr& purchase : _deferredPurchases) list.data.push_back(ToDto(*purchase));
    preferences.setText(DeferredKey, engine::toJson(list));
    preferences.flush();
}

void EnginePurchaseManager::RestorePurchaseData() {
    engine::Preferences& preferences = engine::Preferences::current();
    engine::guarded("Deferred purchases", [&] {
        const std::string text = preferences.getText(DeferredKey);
        if (text.empty()) return;
        for (const PurchaseDataDto& dto : engine::fromJson<PurchaseDataArrayDto>(text).data) {
            const PurchaseDataPtr purchase = TryDeserializePurchaseData(dto);
            // Entries that can't be restored are left out, because loops over the list use each
            // pointer without a test.
            if (purchase) _deferredPurchases.push_back(purchase);
        }
    });
    // Has a guard of its own, apart from the list's. _isBusy stays off, by which CompletePurchase
    // knows an order from an earlier run.
    engine::guarded("Unfinished purchase", [&] {
        const std::string text = preferences.getText(CurrentKey);
        if (!text.empty())
            _currentPurchase = TryDeserializePurchaseData(engine::fromJson<PurchaseDataDto>(text));
    });
}

EnginePurchaseManager::PurchaseDataPtr EnginePurchaseManager::TryDeserializePurchaseData(
    const PurchaseDataDto& dto) const {
    const PaymentPageOption* option = _payments.TryGetPaymentOption(dto.pp, dto.ppo);
    // Earlier versions didn't keep what was promised.
    const SkuBundle reward = dto.b.IsEmpty() && option ? option->Bundle() : dto.b;
    // An order whose option is gone is kept as long as its reward is known: the player still gets
    // it, only the details of the option are missing.
    if (dto.p.empty() || (!option && reward.IsEmpty())) {
        Warning("Invalid purchase data (product=" + dto.p + ", pp=" + std::to_string(dto.pp) +
                ", ppo=" + std::to_string(dto.ppo) + ")");
        return nullptr;
    }
    // Without a time the order gets the earliest one. It is then far older than the three days in
    // IsAwaited and can't block a new purchase.
    const auto time = dto.ts > 0 ? engine::DateTime::fromUnixSeconds(dto.ts) : engine::DateTime::min();
    const auto purchase = std::make_shared<PurchaseData>();
    // If reading the funnel fails, the assignment doesn't happen, the funnel stays null and the
    // order is dropped below.
    engine::guarded("Purchase data", [&] {
        *purchase = {
            dto.p,           {},    option, dto.pp, reward, Tracking::Serialization::FromDto(dto.f), time,
            std::any(dto.d), dto.w, dto.t};
        Info("Purchase data restored for product: " + dto.p);
    });
    return purchase->Funnel ? purchase : nullptr;
}

Analytics::AnalyticsEventBuilder EnginePurchaseManager::Event(const char* name, const StoreProduct& product,
                                                              const PurchaseData* purchase,
                                                              bool withGameFunnel) const {
    auto event = GetEventBuilder(_analytics, name);
    if (withGameFunnel) AddGameFunnel(event, &_appInfo);
    // An order whose option is gone is treated like no order: the event then describes the product
    // alone.
    if (purchase && purchase->Ppo) {
        const PaymentOptionInfo info = InfoOf(*purchase->Ppo);
        return AddPaymentInfo(event, &info, &product);
    }
    return AddPaymentInfo(event, nullptr, &product);
}

}  // namespace Kestrova::Tillwick
