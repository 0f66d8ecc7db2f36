#pragma once

#include <functional>
#include <string>

#include "promotions/offers/offer_payment.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct OfferSale {
    OfferTerms Terms;
    const char* VideoPlacement = "";
    const char* Sender = "";  // the window, as ads and rewards name it
    Tracking::FunnelPtr Funnel;
    std::function<engine::Task<SkuBundle>()> Buy;  // pays and hands out, as PayOffer does
    std::function<void()> PaysLater =
        {};  // in place of closing the window, where that shows more than offers
};

// Sells an offer in a window that stays open: plays the video when there is one to be watched, tells the player why he
// can't buy, and ends with what the window has to show: nothing when he hasn't paid or pays later, nor when the window is
// gone by then, since he is shown it here.
engine::Task<SkuBundle> SellFrom(engine::Ref<Marrowtap::APopup> popup, OfferSale sale);

// Above all that is open: thanks for a purchase, and what was paid for flies to its counters.
void ShowBought(const OfferSale& sale, const SkuBundle& reward, engine::Node& from);

}  // namespace Kestrova::Tillwick::Presentation
