/*
 * Keeps the player's payments, each transaction id once, and derives totals from them: the sum,
 * the median price, and the latest time and highest level of a purchase. Add and Clear recompute
 * the totals first and then tell the listeners, while Load and Reset work silently. The second
 * half holds the result of a purchase and a purchase manager that can buy nothing.
 */
#include "player/api/payments.h"

#include <algorithm>
#include <unordered_set>

#include "engine/base/error.h"

namespace Kestrova {

PlayerPaymentHistory::PlayerPaymentHistory(PlayerPartChanged owner, std::string tag,
                                           std::function<void(bool)> paid)
    : _owner(std::move(owner)), _tag(std::move(tag)), _paid(std::move(paid)) {}

bool PlayerPaymentHistory::Contains(std::string_view transactionId) const {
    return std::ranges::any_of(_payments,
                               [&](const PlayerPayment& p) { return p.TransactionId == transactionId; });
}

bool PlayerPaymentHistory::TryAdd(PlayerPayment payment) {
    // A payment without an id cannot be told from a repeat, so it is refused as well.
    if (payment.TransactionId.empty() || Contains(payment.TransactionId)) return false;
    // The totals are not touched here and nobody is told; Add does both after a success.
    _payments.push_back(std::move(payment));
    return true;
}

bool PlayerPaymentHistory::Add(PlayerPayment payment) {
    if (!TryAdd(std::move(payment))) return false;
    Recompute();
    RaiseChanged();
    return true;
}

void PlayerPaymentHistory::Clear() {
    if (_payments.empty()) return;
    Reset();
    RaiseChanged();
}

void PlayerPaymentHistory::Reset() {
    _payments.clear();
    Recompute();
}

void PlayerPaymentHistory::Load(std::vector<PlayerPayment> payments) {
    _payments.clear();
    std::unordered_set<std::string> known;
    for (PlayerPayment& payment : payments) {
        // The set does the work of Contains without searching the list for each payment. The id is
        // copied into it before the payment is moved away.
        if (!payment.TransactionId.empty() && known.insert(payment.TransactionId).second)
            _payments.push_back(std::move(payment));
    }
    Recompute();
}

const PlayerPayment* PlayerPaymentHistory::GetLastPurchase(PaymentPageTypes page) const {
    const PlayerPayment* last = nullptr;
    for (const PlayerPayment& payment : _payments) {
        if (payment.PaymentPageId != static_cast<std::int32_t>(page)) continue;
        // On equal times the earlier entry of the list stays. The pointer leads into _payments and
        // holds until that list changes.
        if (!last || payment.Timestamp > last->Timestamp) last = &payment;
    }
    return last;
}

void PlayerPaymentHistory::Recompute() {
    _ltv = _medianPurchase = engine::Decimal();
    // Level -1 and the minimum time stand for no purchase at all, and they are also where the
    // maxima below start.
    _lastPurchaseLevel = -1;
    _lastPurchaseTs = engine::DateTime::min();
    if (_payments.empty()) return;

    std::vector<engine::Decimal> prices;
    for (const PlayerPayment& payment : _payments) {
        prices.push_back(payment.PriceUsd);
        _ltv = _ltv + payment.PriceUsd;
        _lastPurchaseTs = std::max(_lastPurchaseTs, payment.Timestamp);
        _lastPurchaseLevel = std::max(_lastPurchaseLevel, payment.PlayerLevel);
    }
    std::ranges::sort(prices);
    // With an odd count this is the middle price: 1, 3, 10 gives index 1 and so 3. With an even
    // count it is the upper of the two middle ones: 1, 3, 10, 20 gives index 2 and (10 + 3) / 2 =
    // 6.5.
    const std::size_t middle = prices.size() / 2;
    _medianPurchase =
        prices.size() % 2 ? prices[middle] : (prices[middle] + prices[middle - 1]) / engine::Decimal(2);
}

void PlayerPaymentHistory::RaiseChanged() {
    Changed.raise();
    // Comes before the owner is told, so what the callback writes is in place when the owner
    // reacts.
    if (_paid) _paid(!_payments.empty());
    if (_owner) _owner(_tag);
}

}  // namespace Kestrova

namespace Kestrova::Purchasing {

PurchaseResult::PurchaseResult(std::int32_t ppOption, std::string productId, std::string transactionId,
                               std::string receipt, Tracking::FunnelPtr funnel, std::string payload,
                               PurchaseFlags flags)
    : _ppOption(ppOption),
      _productId(std::move(productId)),
      _transactionId(std::move(transactionId)),
      _receipt(std::move(receipt)),
      _funnel(std::move(funnel)),
      _payload(std::move(payload)),
      _flags(flags) {}

std::string PurchaseResult::ToString() const {
    // Transaction id and receipt are left out of the text.
    return "PaymentOption=" + std::to_string(_ppOption) + ", Product=" + _productId + ", Payload=" + _payload;
}

NullPurchaseManager& NullPurchaseManager::Instance() {
    static NullPurchaseManager instance;
    return instance;
}

engine::Task<PurchaseResultPtr> NullPurchaseManager::PurchaseAsync(std::int32_t, Tracking::FunnelPtr,
                                                                   std::string) {
    // The error travels in the task, so a caller meets it on awaiting and not at the call.
    return engine::Task<PurchaseResultPtr>::fromError(engine::Error(engine::ErrorKind::NotImplemented));
}

}  // namespace Kestrova::Purchasing
