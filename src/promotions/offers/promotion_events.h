#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "promotions/offers/offer_payment.h"

// What analytics hears of promotions in several parts. All of them send the same events, with these facts.

namespace Kestrova::Tillwick {

struct PromotionFacts {
    std::string Type, Subtype;  // "threePO", "Stairs"
    std::int32_t Id = 0;
    std::string Name;
    std::vector<std::int32_t> Segments;
    engine::TimeSpan TimeLeft;
    int Offers = 0, Claimed = 0;
    bool IsCompleted = false;
    std::optional<std::string> TriggerValue;  // what its trigger asks for
    Tracking::FunnelPtr Funnel;               // with where the player came from
    std::string Source;                       // the task or location that has opened it, if one has
};

struct OfferFacts {
    std::int32_t Id = 0;
    std::int32_t Ordinal = 0;  // among all of the promotion, from 1 on
    OfferTerms Terms;
    std::int32_t Bought = 0, Available = 1;
    const char* Status = "unlocked";  // or "locked", "fully_purchased"
};

void SendIconClicked(const PromotionFacts& promotion);
void SendPopupOpened(const PromotionFacts& promotion, const std::vector<OfferFacts>& offers);
void SendPopupClosed(const PromotionFacts& promotion);
// Its turn has come.
void SendOfferOpened(const PromotionFacts& promotion, const OfferFacts& offer);
void SendOfferClicked(const PromotionFacts& promotion, const OfferFacts& offer);
// The player has what it holds. Each promotion has its own rule for which of these reports tell of what.
void SendOfferPurchased(const PromotionFacts& promotion, const OfferFacts& offer);
void SendOfferWatched(const PromotionFacts& promotion, const OfferFacts& offer);
void SendOfferCompleted(const PromotionFacts& promotion, const OfferFacts& offer);

}  // namespace Kestrova::Tillwick
