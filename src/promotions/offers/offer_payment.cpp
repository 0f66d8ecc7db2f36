/*
 * Settles which price an offer has right now, collects it, and reads numbers back from a payload.
 * PayOffer goes one of two ways: money runs through the purchasing service, everything else
 * through the inventory. Whichever way it goes, a payment that doesn't come about ends as a
 * cancelled error.
 */
#include "promotions/offers/offer_payment.h"

#include "ads/api/ads_feature.h"
#include "engine/base/text.h"
#include "host/api/am.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "store/screens/purchase_popup.h"

namespace Kestrova::Tillwick {

MultiPromotionOfferType PriceNow(MultiPromotionOfferType kind, MultiPromotionOfferType withoutVideo,
                                 const char* videoPlacement) {
    if (kind != MultiPromotionOfferType::VideoReward) return kind;
    const auto* ads = AM::Find<IAdsFeature>();
    // Without an ads feature, or with no video ready for this placement, the other price applies.
    return ads && ads->CanShowRewardedVideo(videoPlacement) ? kind : withoutVideo;
}

engine::Task<SkuBundle> PayOffer(IPlayerInventory& inventory, IPurchasingApi& purchasing, OfferTerms terms,
                                 SkuTransactionContext reason, std::string payload) {
    if (terms.Kind == MultiPromotionOfferType::Hard) {
        if (!terms.Option) throw engine::Error::invalidOperation("The offer can't be bought at the moment.");
        Presentation::SendBuyClicked(*terms.Option, reason.Funnel, reason.Sender.c_str());
        const PurchaseResultPtr result =
            co_await purchasing.PurchaseAsync(*terms.Option, reason.Funnel, std::any(std::move(payload)));
        if (!result) throw engine::Error::cancelled();
        // Returns the reward that the purchase reports, not the one in the terms, and adds nothing
        // to the inventory here.
        co_return result->Reward().Filtered();
    }
    if (terms.Kind == MultiPromotionOfferType::VideoReward) reason.Flags = SkuTransactionFlags::Rv;
    const SkuBundle reward = terms.Reward.Filtered();
    // A reward that is empty after filtering counts as unpaid, so no coins are traded for nothing.
    // A coin offer priced at 0 is added like a free one.
    const bool isPaid =
        !reward.IsEmpty() && (terms.Kind == MultiPromotionOfferType::Soft && terms.Coins > 0
                                  ? inventory.Trade({SkuId::Coins, terms.Coins}, reward, reason)
                                  : inventory.Add(reward, reason));
    if (!isPaid) throw engine::Error::cancelled();
    co_return reward;
}

// The count is a minimum. For 2, "7,3" and "7,,3" both give 7 and 3, and "7,3,5" gives all three
// numbers; "7" or "7,x" gives none.
std::optional<std::vector<std::int32_t>> PayloadNumbers(std::string_view payload, std::size_t count) {
    std::vector<std::int32_t> numbers;
    for (const std::string_view piece : engine::split(payload, ',')) {
        if (piece.empty()) continue;
        const auto number = engine::parseInt(piece);
        if (!number) return {};
        numbers.push_back(*number);
    }
    if (numbers.size() < count) return {};
    return numbers;
}

}  // namespace Kestrova::Tillwick
