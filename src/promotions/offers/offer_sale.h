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

enum class SaleEnd {
    NotPaid,
    PaysLater,       // and gets it then
    ShownElsewhere,  // the window had gone by then
    Paid             // the window shows it
};
struct SaleResult {
    SaleEnd End = SaleEnd::NotPaid;
    SkuBundle Reward = {};
};

// Sells an offer in a window that stays open: plays the video when there is one to be watched, and tells the player why he
// can't buy.
engine::Task<SaleResult> SellFrom(engine::Ref<Marrowtap::APopup> popup, OfferSale sale);

// Above all that is open: thanks for a purchase, and what was paid for flies to its counters.
void ShowBought(const OfferSale& sale, const SkuBundle& reward, engine::Node& from);

}  // namespace Kestrova::Tillwick::Presentation
