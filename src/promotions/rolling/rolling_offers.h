#pragma once

#include <vector>

#include "promotions/offers/offer_payment.h"

namespace Kestrova::Tillwick {

struct RollingOfferDto {
    ENGINE_RECORD(RollingOfferDto)
    std::int32_t id = 0;
    MultiPromotionOfferType t = MultiPromotionOfferType::Free;
    MultiPromotionOfferType ft = MultiPromotionOfferType::Free;  // while there is no video
    std::int32_t ppo = 0;  // group of the payment option, which says what is in it when `r` doesn't
    std::int32_t cp = 0;   // coins
    std::string backUrl, biUrl;
    bool sb = false;  // with a badge
    std::string bt;   // and its text
    SkuBundle r;
};

// Offers that take turns for ever: one can be had, then the next one, and after the last the first again.
class RollingOffers final {
public:
    explicit RollingOffers(std::vector<RollingOfferDto> offers) : _offers(std::move(offers)) {}

    bool IsEmpty() const { return _offers.empty(); }
    // The current one, or so many behind it. None when there are no offers.
    const RollingOfferDto* At(std::size_t ahead = 0) const {
        return _offers.empty() ? nullptr : &_offers[(_current + ahead) % _offers.size()];
    }
    const std::vector<RollingOfferDto>& All() const { return _offers; }
    const RollingOfferDto* Find(std::int32_t id) const;
    std::int32_t CurrentId() const { return IsEmpty() ? 0 : At()->id; }
    // The first one when there is no such offer.
    void SetCurrent(std::int32_t id);
    void MoveOn() { ++_current; }
    void Reset() { _current = 0; }

    // What keeps them from being sold.
    static std::vector<std::string> FaultsOf(const std::vector<RollingOfferDto>& offers,
                                             const std::string& place);

private:
    std::vector<RollingOfferDto> _offers;
    std::size_t _current = 0;
};

OfferTerms TermsOf(const RollingOfferDto& offer, const IPaymentPageOption* option,
                   const char* videoPlacement);

}  // namespace Kestrova::Tillwick
