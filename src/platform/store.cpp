/*
 * Plays a store whose purchases survive a restart. buy records an open transaction, saves it and
 * posts the outcome to the main thread; deliver offers it to the listener, and finish closes it
 * once the goods are handed over. A transaction stays in open_ until then, while finished
 * subscriptions move to subscriptions_, and save writes both lists to one file. initialize has to
 * come first, since it sets the listener and fills the products that everything else looks up.
 */
#include "platform/store.h"

#include <algorithm>
#include <utility>

#include "engine/base/async.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/files/files.h"

namespace platform {
namespace {

std::int64_t now() {
    return engine::utcNow().toUnixSeconds();
}

}  // namespace

DesktopStore::DesktopStore(std::string stateFile, std::string priceFile)
    : stateFile_(std::move(stateFile)), priceFile_(std::move(priceFile)) {}
DesktopStore::~DesktopStore() = default;

void DesktopStore::initialize(std::vector<CatalogueEntry> catalogue, IStoreListener& listener) {
    listener_ = &listener;
    // A price file that is missing or can't be parsed is no failure: the products then take the
    // defaults below, with the id as title.
    const std::string priceText = engine::files::tryReadAll(priceFile_).value_or("{}");
    const engine::Json prices = engine::Json::tryParse(priceText).value_or(engine::Json());
    for (CatalogueEntry& entry : catalogue) {
        const engine::Json& known = prices[entry.id];
        StoreProduct product;
        product.type = entry.type;
        product.title = known["title"].text(entry.id);
        product.description = known["description"].text();
        product.price = known["price"].text("0.99");
        product.priceText = "$" + product.price;
        product.currency = "USD";
        product.isAvailable = true;
        days_[entry.id] = known["days"].integer(7);
        // The id is moved out last, because the lines above still read it.
        product.id = std::move(entry.id);
        products_.push_back(std::move(product));
    }
    // Needs the products in place, as it marks those with a running subscription.
    load();
    // What was paid for and not finished comes again before anything else.
    engine::postToMain([this, alive = std::weak_ptr(alive_), unfinished = open_] {
        // The store may be gone before the main thread gets here. alive_ goes with it, so an
        // expired pointer means that `this` must not be touched.
        if (alive.expired()) return;
        // Goes through a copy, since deliver can erase from open_. Deferred transactions are
        // passed over and wait for deliverOpen.
        for (const Transaction& transaction : unfinished) {
            if (!transaction.isDeferred) deliver(transaction.id);
        }
        listener_->storeInitialized();
    });
}

// Serves all types of product. Without a paid period only the transaction and receipt are noted,
// and the product doesn't become subscribed.
void DesktopStore::subscribe(StoreProduct& product, const Transaction& transaction) {
    product.transactionId = transaction.id;
    product.receipt = "{\"Store\":\"desktop\",\"TransactionID\":\"" + transaction.id + "\"}";
    if (transaction.paidUntil == 0) return;
    product.isSubscribed = true;
    product.subscribedUntil = engine::DateTime::fromUnixSeconds(transaction.paidUntil);
}

// The result points into products_, so it holds only until initialize adds to that list.
StoreProduct* DesktopStore::find(std::string_view id) {
    const auto found = std::ranges::find(products_, id, &StoreProduct::id);
    return found == products_.end() ? nullptr : &*found;
}

const StoreProduct* DesktopStore::product(std::string_view id) const {
    return const_cast<DesktopStore*>(this)->find(id);
}

void DesktopStore::buy(const std::string& productId) {
    // A chosen outcome counts for one purchase and is used up here, even when the product turns
    // out to be unknown.
    const Outcome outcome = std::exchange(outcome_, Outcome::Succeed);
    StoreProduct* product = find(productId);
    if (!product)
        throw engine::Error::argument("productId", "The store has no product \"" + productId + "\".");

    const std::string transactionId = "desktop-" + engine::files::randomName();
    if (outcome == Outcome::Succeed || outcome == Outcome::Defer || outcome == Outcome::DeliverLate) {
        // Defer and DeliverLate are both kept as deferred, so a restart doesn't deliver them by
        // itself. They differ only in that the listener isn't told of a late one.
        open_.push_back({productId, transactionId, outcome != Outcome::Succeed});
        try {
            // Saved before anything is posted, so that a game which ends before the delivery still
            // finds the purchase at its next start.
            save();
        } catch (...) {
            open_.pop_back();  // the player is told that nothing was charged
            throw;
        }
    }
    // Posted even for outcomes that are known already, because the listener must not be called
    // from inside buy.
    engine::postToMain([this, alive = std::weak_ptr(alive_), productId, transactionId, outcome] {
        if (alive.expired()) return;
        // Looked up again by id instead of keeping the pointer across the wait. It is found, since
        // products are added but not removed.
        const StoreProduct& product = *find(productId);
        switch (outcome) {
            case Outcome::Succeed:
                deliver(transactionId);
                break;
            case Outcome::Defer: {
                // A copy names the new transaction; the listed product keeps the one of its last
                // delivery.
                StoreProduct ordered = product;
                ordered.transactionId = transactionId;
                listener_->purchaseDeferred(ordered);
                break;
            }
            case Outcome::DeliverLate:
                break;
            case Outcome::Cancel:
                lastError_ = "BILLING_RESPONSE_RESULT_USER_CANCELED";
                listener_->purchaseFailed(product, PurchaseFailure::UserCancelled,
                                          "The purchase was cancelled.");
                break;
            case Outcome::Fail:
                lastError_ = "BILLING_RESPONSE_RESULT_ERROR";
                listener_->purchaseFailed(product, PurchaseFailure::Unknown, "The purchase failed.");
                break;
        }
    });
}

void DesktopStore::deliver(const std::string& transactionId) {
    const auto transaction = std::ranges::find(open_, transactionId, &Transaction::id);
    // Already finished, for instance confirmed by the listener in the meantime. Delivering twice
    // is prevented here.
    if (transaction == open_.end()) return;
    transaction->isDeferred = false;
    StoreProduct* product = find(transaction->productId);
    // A product that is no longer in the catalogue leaves its transaction open, for a start at
    // which it is back.
    if (!product) return;
    // The period starts at the first delivery, not at the order, and another delivery doesn't
    // lengthen it. With 7 days, a delivery at 1700000000 is paid until 1700000000 + 604800 =
    // 1700604800.
    if (product->type == ProductType::Subscription && transaction->paidUntil == 0) {
        transaction->paidUntil = now() + days_[product->id] * 24 * 60 * 60;
    }
    subscribe(*product, *transaction);
    bool isHandedOver = false;
    // When the listener throws, the flag stays false and the transaction stays open, the same as
    // when it declines.
    engine::guarded("Purchase delivery", [&] { isHandedOver = listener_->purchaseDelivered(*product); });
    // Passes the id, not the iterator: the listener may have confirmed or bought something
    // meanwhile, which changes open_.
    if (isHandedOver) finish(transactionId);
}

void DesktopStore::finish(const std::string& transactionId) {
    const auto finished = std::ranges::find(open_, transactionId, &Transaction::id);
    // Confirming a transaction twice, or an unknown one, does nothing.
    if (finished == open_.end()) return;
    // Only subscriptions have a paid period. Other purchases leave no trace in the file once they
    // are finished.
    if (finished->paidUntil > 0) subscriptions_.push_back(*finished);
    open_.erase(finished);
    save();
}

void DesktopStore::deliverOpen() {
    // A copy again, because a delivery that succeeds erases its transaction from open_.
    const std::vector<Transaction> open = open_;
    for (const Transaction& transaction : open) deliver(transaction.id);
}

bool DesktopStore::isDeferred(const std::string& transactionId) const {
    const auto found = std::ranges::find(open_, transactionId, &Transaction::id);
    return found != open_.end() && found->isDeferred;
}

void DesktopStore::load() {
    const std::string text = engine::files::tryReadAll(stateFile_).value_or("[]");
    const engine::Json saved = engine::Json::tryParse(text).value_or(engine::Json());
    open_.clear();
    subscriptions_.clear();
    for (const engine::Json& entry : saved.elements()) {
        const Transaction transaction{entry["product"].text(), entry["id"].text(), entry["deferred"].flag(),
                                      entry["until"].integer()};
        // Unfinished transactions are kept even if their product is unknown now, for the goods are
        // still owed.
        if (!entry["finished"].flag()) {
            open_.push_back(transaction);
        } else if (StoreProduct* product = find(transaction.productId);
                   product && now() < transaction.paidUntil) {
            // A subscription that has run out, or whose product is gone, isn't taken over, and so
            // vanishes from the file at the next save.
            subscriptions_.push_back(transaction);
            subscribe(*product, transaction);
        }
    }
}

void DesktopStore::save() const {
    engine::Json saved = engine::Json::array();
    const auto add = [&](const Transaction& transaction, bool isFinished) {
        engine::Json& entry = saved.add(engine::Json::object());
        entry.set("product", transaction.productId);
        entry.set("id", transaction.id);
        entry.set("deferred", transaction.isDeferred);
        // Left out when there is no period, which load reads back as 0; a missing "finished"
        // likewise reads as false.
        if (transaction.paidUntil > 0) entry.set("until", transaction.paidUntil);
        if (isFinished) entry.set("finished", true);
    };
    for (const Transaction& transaction : open_) add(transaction, false);
    for (const Transaction& transaction : subscriptions_) add(transaction, true);
    engine::files::replace(stateFile_, saved.write());
}

}  // namespace platform
