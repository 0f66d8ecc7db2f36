/*
 * Checks rolling offers, finds them by id and works out what one costs and gives right now.
 * FaultsOf judges the configured list, RollingOffers keeps the place in it, and TermsOf turns a
 * single offer into terms for payment.
 */
#include "promotions/rolling/rolling_offers.h"

#include <algorithm>
#include <set>

#include "engine/base/type_builder.h"
#include "store/api/payment_pages.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RollingOfferDto) {
    FIELD(id);
    FIELD(t);
    FIELD(ft);
    FIELD(ppo);
    FIELD(cp);
    FIELD(backUrl);
    FIELD(biUrl);
    FIELD(sb);
    FIELD(bt);
    FIELD(r);
}

const RollingOfferDto* RollingOffers::Find(std::int32_t id) const {
    const auto found = std::ranges::find(_offers, id, &RollingOfferDto::id);
    return found == _offers.end() ? nullptr : &*found;
}

// Progress is kept by id, so the place holds even when the offers have been reordered since.
void RollingOffers::SetCurrent(std::int32_t id) {
    const auto found = std::ranges::find(_offers, id, &RollingOfferDto::id);
    _current = found == _offers.end() ? 0 : static_cast<std::size_t>(found - _offers.begin());
}

std::vector<std::string> RollingOffers::FaultsOf(const std::vector<RollingOfferDto>& offers,
                                                 const std::string& place) {
    using Kind = MultiPromotionOfferType;
    std::vector<std::string> faults;
    if (offers.empty()) faults.push_back(place + " has no offers");
    std::set<std::int32_t> ids;
    for (const RollingOfferDto& offer : offers) {
        const std::string name = place + ", offer " + std::to_string(offer.id);
        // A video offer is also judged by its fallback: `t` video, `ft` Soft and `cp` 0 gives
        // "costs no coins".
        const Kind otherwise = offer.t == Kind::VideoReward ? offer.ft : offer.t;
        // 0 is refused since CurrentId returns it for an empty list.
        if (offer.id == 0 || !ids.insert(offer.id).second) faults.push_back(name + " needs an id of its own");
        // A Hard offer may leave `r` empty, as TermsOf then takes the option's bundle.
        if (offer.t != Kind::Hard && offer.r.IsEmpty()) faults.push_back(name + " holds nothing");
        if (otherwise == Kind::Soft && offer.cp <= 0) faults.push_back(name + " costs no coins");
        if (otherwise == Kind::Hard && offer.ppo == 0) faults.push_back(name + " has no price");
    }
    return faults;
}

OfferTerms TermsOf(const RollingOfferDto& offer, const IPaymentPageOption* option,
                   const char* videoPlacement) {
    OfferTerms terms{.Kind = PriceNow(offer.t, offer.ft, videoPlacement),
                     .Coins = offer.cp,
                     .Option = nullptr,
                     .Reward = offer.r};
    // Other kinds go without the option. A Hard offer given no option keeps a null Option, which
    // callers must expect.
    if (terms.Kind != MultiPromotionOfferType::Hard) return terms;
    terms.Option = option;
    if (option && terms.Reward.IsEmpty()) terms.Reward = option->Bundle();
    return terms;
}

}  // namespace Kestrova::Tillwick
