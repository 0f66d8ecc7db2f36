/*
 * Holds the small pieces that the purchasing code and the selling screens share: the result of a
 * purchase, the error for a failed one, and a few questions about availability, timers and how a
 * screen was left.
 */
#include "data/api/connection_status.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player_interfaces.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "store/api/store_popup.h"

namespace Kestrova::Tillwick {

// The base class is initialised before the members, so it reads product and payload while they are
// still whole, and only then are they moved. Without an option the id is 0 and no reward is set
// here.
PurchaseResult::PurchaseResult(platform::StoreProduct product, const IPaymentPageOption* option,
                               Tracking::FunnelPtr funnel, std::any payload, bool isDeferred)
    : Purchasing::PurchaseResult(
          option ? option->Id() : 0, product.id, product.transactionId, product.receipt, std::move(funnel),
          std::any_cast<std::string>(&payload) ? std::any_cast<std::string>(payload) : "",
          isDeferred ? Purchasing::PurchaseFlags::Deferred : Purchasing::PurchaseFlags::None),
      _product(std::move(product)),
      _ppOption(option),
      _payload(std::move(payload)) {
    if (option) SetReward(option->Bundle());
}

// "Declined" for com.tillwickmp.5 reads "Declined: com.tillwickmp.5"; without a product only the
// reason is left.
engine::Error PurchaseException(const std::string& productId, const std::string& reason) {
    return engine::Error(engine::ErrorKind::General, productId.empty() ? reason : reason + ": " + productId,
                         productId)
        .withTypeName("PurchaseException");
}

bool IsInitializedAndAvailable(const IPurchasingApi* purchasing) {
    return purchasing && purchasing->IsInitialized() && HasInternet();
}

// There is no separate flag for it: a timer with more than 365,000 days left, about a thousand
// years, counts as endless.
bool IsHeldForEver(const IPlayerInventory& inventory, SkuId sku) {
    return inventory.GetTimer(sku) > engine::TimeSpan::fromDays(365'000);
}

int Presentation::PurchaseResultOutData::OutcomeOf(bool cancelled, const std::any& outData) {
    const auto* purchase = std::any_cast<PurchaseResultOutData>(&outData);
    if (purchase && purchase->Purchased)
        return purchase->Result || !purchase->FreeReward.IsEmpty() ? Bought : Tried;
    const auto* purchasing = AM::Find<IPurchasingApi>();
    // Closing the window while a purchase is still running counts as Tried, not Left.
    return cancelled && !(purchasing && purchasing->IsBusy()) ? Left : Tried;
}

}  // namespace Kestrova::Tillwick
