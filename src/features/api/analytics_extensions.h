#pragma once

#include <cstdint>
#include <string>

#include "core/api/analytics_event.h"
#include "engine/base/datetime.h"
#include "engine/base/decimal.h"
#include "features/api/app_info.h"
#include "player/api/payments.h"

namespace platform {
struct StoreProduct;
}

// Parameters that many events share, so that all spell them alike. What is absent adds nothing.
//
//     auto event = GetEventBuilder(analytics, "offer_shown");
//     AddGameFunnel(AddTimer(event, timeLeft), appInfo).Send();

namespace Kestrova::Tillwick {

using Analytics::AnalyticsEventBuilder;

namespace EventCatalog::AppExitInfoTracker {
inline constexpr const char* AppExitInfo = "app_exit_info";
}

// An offer on a payment page.
struct PaymentOptionInfo {
    std::int32_t PageId = 0;
    PaymentPageTypes PageType = PaymentPageTypes::Store;
    std::int32_t OptionId = 0, GroupId = 0;
    engine::Decimal UsdPrice;
    std::string ProductId;
    engine::Decimal Price;  // in the player's currency
    std::string CurrencyCode;
};

AnalyticsEventBuilder& AddLoadingFunnel(AnalyticsEventBuilder& event, const IAppInfo* appInfo);
AnalyticsEventBuilder& AddGameFunnel(AnalyticsEventBuilder& event, const IAppInfo* appInfo);
AnalyticsEventBuilder& AddPaymentOption(AnalyticsEventBuilder& event, const PaymentOptionInfo* option,
                                        bool includeProduct);
AnalyticsEventBuilder& AddProduct(AnalyticsEventBuilder& event, const platform::StoreProduct* product);
// The option, with its product as the store knows it, or else as the option does.
AnalyticsEventBuilder& AddPaymentInfo(AnalyticsEventBuilder& event, const PaymentOptionInfo* option,
                                      const platform::StoreProduct* product);
// In whole seconds; nothing when no time is left.
AnalyticsEventBuilder& AddTimer(AnalyticsEventBuilder& event, engine::TimeSpan left);

void LogErrorEvent(Analytics::IAnalyticsEventLogger* analytics, std::int32_t code, std::string message);

}  // namespace Kestrova::Tillwick
