#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/decimal.h"
#include "engine/base/enum.h"
#include "player/api/payments.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

struct PaymentOptionInfo;

ENGINE_ENUM(SubscriptionBillingPeriod, std::int32_t, Weekly = 0, Monthly = 1, Yearly = 2)
// How a sale is shown: not at all, with the price before, with so many percent more coins, or as a plain sale.
ENGINE_ENUM(PaymentSaleModes, std::int32_t, None = 0, WasPrice = 1, Percent = 2, Sale = 3)

// Something that the player can buy with real money. Options live as long as the payment pages.
class IPaymentPageOption {
public:
    virtual ~IPaymentPageOption() = default;

    virtual std::int32_t Id() const = 0;  // unique on its page
    virtual std::int32_t GroupId() const = 0;
    virtual std::int32_t Ordinal() const = 0;
    virtual std::int32_t Segment() const = 0;
    virtual std::int32_t PpId() const = 0;
    virtual PaymentPageTypes PpType() const = 0;
    // Keys of texts that go with the whole page; empty for none.
    virtual std::string PpDynamicText1() const { return {}; }
    virtual std::string PpDynamicText2() const { return {}; }
    virtual const std::string& ProductId() const = 0;
    virtual const std::string& MarketingCode() const = 0;

    virtual std::string Name() const = 0;
    virtual std::string BadgeText() const = 0;
    // What the player gets, in a copy of its own.
    virtual SkuBundle Bundle() const = 0;
    virtual std::string BackgroundImage() const = 0;  // addresses; empty for none
    virtual std::string IconImage() const = 0;

    // As the store gives them: empty and 0 until it has answered.
    virtual std::string PriceString() const = 0;
    virtual std::string PrevPriceString() const = 0;
    virtual engine::Decimal Price() const = 0;
    virtual engine::Decimal PrevPrice() const = 0;
    virtual std::string ProductCurrencyCode() const = 0;
    virtual engine::Decimal PriceUsd() const = 0;

    virtual PaymentSaleModes SaleMode() const = 0;
    virtual std::int32_t MoreCoinsPercent() const = 0;
    virtual bool IsSale() const = 0;
    virtual bool IsPopular() const = 0;
    virtual bool IsBestValue() const = 0;
    virtual bool NeedToIndicateAtLobby() const = 0;

    virtual bool IsSubscription() const = 0;
    virtual bool IsSubscriptionActive() const = 0;
    virtual Tillwick::SubscriptionBillingPeriod SubscriptionBillingPeriod() const = 0;
};

// As analytics events tell it.
PaymentOptionInfo InfoOf(const IPaymentPageOption& option);

// What is for sale now, to this player.
class IPaymentPages {
public:
    virtual ~IPaymentPages() = default;
    // One option of each group, what is on sale first.
    virtual std::vector<const IPaymentPageOption*> GetPaymentOptions(PaymentPageTypes page) = 0;
    // None where the player is offered nothing of that group.
    const IPaymentPageOption* GetPaymentOption(PaymentPageTypes page, std::int32_t group) {
        for (const IPaymentPageOption* option : GetPaymentOptions(page)) {
            if (option->GroupId() == group) return option;
        }
        return nullptr;
    }
};

}  // namespace Kestrova::Tillwick
