#pragma once

#include "data/api/data_provider.h"
#include "player/api/sku_bundle.h"
#include "store/api/payment_pages.h"

// The section "pp": all that is sold for real money. Field names are its keys.

namespace Kestrova::Tillwick {

ENGINE_ENUM(PaymentProductType, std::int32_t, Consumable = 0, Subscription = 1)

struct PaymentPageOptionDto {
    ENGINE_RECORD(PaymentPageOptionDto)
    std::int32_t id = 0;
    std::int32_t gid = 0;   // group; for an override the default option that it replaces
    std::int32_t o = 0;     // place in the list
    std::int32_t s = 0;     // the segment that it is for
    std::string n, lh;      // name, and the key of its translation
    std::string blk, bsv;   // key of the badge's text, and what fills its hole
    std::string mc;         // marketing code
    std::string pandroid;   // the store's product
    std::string pandroid0;  // the product whose price is shown as the one before
    PaymentProductType pt = PaymentProductType::Consumable;
    SubscriptionBillingPeriod bp = SubscriptionBillingPeriod::Weekly;
    double up = 0;  // price in US dollars
    PaymentSaleModes sm = PaymentSaleModes::None;
    std::int32_t mcp = 0;         // percent more coins
    std::int64_t st = 0, et = 0;  // the sale's begin and end in Unix seconds
    bool pl = false, bv = false;  // popular, best value
    bool slr = false;             // wants a sign on the lobby's store button
    std::string bg, ii;           // names of background and icon
    std::string bgpp, lbg;        // names of the page's header, plain and by language
    SkuBundle b;
};

struct PaymentPageDto {
    ENGINE_RECORD(PaymentPageDto)
    // The number of its type: purchases go to the feature that is registered under it.
    std::int32_t id = 0;
    PaymentPageTypes pt = PaymentPageTypes::Store;
    std::string n;
    std::string bg;      // name of the header
    std::string t1, t2;  // texts of the page
    std::vector<PaymentPageOptionDto> ppo;
    std::vector<PaymentPageOptionDto> ppoo;  // take the place of others as long as their sale lasts
};

struct PaymentConfig : Data::StructuredData {
    ENGINE_RECORD_OF(PaymentConfig, Data::StructuredData)
    std::vector<PaymentPageDto> pages;
};

// Pages whose features know themselves what is sold: their options may be empty.
bool SellsOwnGoods(PaymentPageTypes page);

// What would sell the wrong thing, or nothing, for the player's money.
std::vector<std::string> FaultsOf(const PaymentConfig& config);

}  // namespace Kestrova::Tillwick
