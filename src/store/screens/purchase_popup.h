#pragma once

#include <functional>

#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "ui/api/popup.h"

// What all popups that sell for real money have in common.

namespace Kestrova::Tillwick::Presentation {

// Waits until a purchase has ended, however it has, and logs why it failed. Ends with whether the store may still deliver:
// what is paid for later mustn't be paid for twice.
engine::Task<bool> MayComeAfter(std::function<engine::Task<void>()> purchase);

enum class AfterFailure { StaysOpen, Closes };

// Begins the purchase and closes the popup with `PurchaseResultOutData` when it has ended well, or may still do so. What the player has got,
// or why nothing, is shown by others. Without a network or a store he is told so, and nothing begins.
//
//     BuyFrom(*this, [option] { return AM::Get<IPurchasingApi>().PurchaseAsync(*option, funnel); });
void BuyFrom(Marrowtap::APopup& popup, std::function<engine::Task<PurchaseResultPtr>()> begin,
             AfterFailure afterFailure = AfterFailure::StaysOpen);

// "buy_clicked"; `source` is where the player came from to the store, unless the popup is a place of its own.
void SendBuyClicked(const IPaymentPageOption& option, const Tracking::FunnelPtr& funnel,
                    const char* source = nullptr);

}  // namespace Kestrova::Tillwick::Presentation
