#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/task.h"
#include "features/api/product_records.h"
#include "player/api/player_interfaces.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

class IPaymentPageOption;
class IPurchasingApi;

// What an offer of a promotion costs, and what the player gets for it.
struct OfferTerms {
    MultiPromotionOfferType Kind = MultiPromotionOfferType::Free;
    std::int32_t Coins = 0;                      // when it costs coins
    const IPaymentPageOption* Option = nullptr;  // when it costs money
    SkuBundle Reward;

    // There is something to have, and a way to pay for it.
    bool IsForSale() const { return !Reward.IsEmpty() && (Kind != MultiPromotionOfferType::Hard || Option); }
};

// A video that can't be shown is replaced by another price.
MultiPromotionOfferType PriceNow(MultiPromotionOfferType kind, MultiPromotionOfferType withoutVideo,
                                 const char* videoPlacement);

// Takes the price and hands out the reward; a video has been watched by then. Ends with what the player has got, and as
// cancelled when he hasn't paid. What costs money is handed out by the feature that sells on the option's page, which
// gets the payload, perhaps days later. Everything else happens inside the call.
engine::Task<SkuBundle> PayOffer(IPlayerInventory& inventory, IPurchasingApi& purchasing, OfferTerms terms,
                                 SkuTransactionContext reason, std::string payload);

// A payload of so many numbers: "7, 3". None for anything else.
std::optional<std::vector<std::int32_t>> PayloadNumbers(std::string_view payload, std::size_t count);

}  // namespace Kestrova::Tillwick
