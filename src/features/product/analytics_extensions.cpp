/*
 * Adds groups of related parameters to an analytics event: funnels, payment options, store
 * products and timers. The Add helpers return the builder they were given, so calls can be nested
 * or chained. A null source or a timer that has run out adds nothing, which spares callers the
 * test.
 */
#include "features/api/analytics_extensions.h"

#include "engine/base/enum.h"
#include "platform/store.h"

namespace Kestrova::Tillwick {
namespace {

const char* NameOf(platform::ProductType type) {
    switch (type) {
        case platform::ProductType::Consumable:
            return "Consumable";
        case platform::ProductType::NonConsumable:
            return "NonConsumable";
        case platform::ProductType::Subscription:
            return "Subscription";
    }
    // Reached just for a value outside the three cases, which an enum can hold after a cast.
    return "";
}

}  // namespace

AnalyticsEventBuilder& AddLoadingFunnel(AnalyticsEventBuilder& event, const IAppInfo* appInfo) {
    return appInfo ? event.AddParameter("loading_funnel_id", appInfo->LoadingFunnelId()) : event;
}

AnalyticsEventBuilder& AddGameFunnel(AnalyticsEventBuilder& event, const IAppInfo* appInfo) {
    return appInfo ? event.AddParameter("game_funnel_id", appInfo->GameFunnelId()) : event;
}

AnalyticsEventBuilder& AddPaymentOption(AnalyticsEventBuilder& event, const PaymentOptionInfo* option,
                                        bool includeProduct) {
    if (!option) return event;
    event.AddParameter("payment_page_ID", option->PageId)
        .AddParameter("payment_page_TYPE", engine::enumName(option->PageType))
        .AddParameter("payment_option_ID", option->OptionId)
        .AddParameter("option_ID", option->GroupId)
        .AddParameter("price_usd", option->UsdPrice.toDouble());
    // AddProduct writes the three names below as well, so a caller that also adds a store product
    // turns them off here.
    if (!includeProduct) return event;
    return event.AddParameter("mobile_product", option->ProductId)
        .AddParameter("price", option->Price.toDouble())
        .AddParameter("currency", option->CurrencyCode);
}

AnalyticsEventBuilder& AddProduct(AnalyticsEventBuilder& event, const platform::StoreProduct* product) {
    if (!product) return event;
    event.AddParameter("mobile_product", product->id).AddParameter("product_type", NameOf(product->type));
    // The store gives its price as text. If that can't be parsed, the currency is left out along
    // with the price, while the id, type and transaction are still sent.
    if (const auto price = engine::Decimal::parse(product->price)) {
        event.AddParameter("price", price->toDouble()).AddParameter("currency", product->currency);
    }
    return event.AddParameter("tran_id", product->transactionId);
}

AnalyticsEventBuilder& AddPaymentInfo(AnalyticsEventBuilder& event, const PaymentOptionInfo* option,
                                      const platform::StoreProduct* product) {
    // The product's own id, price and currency take precedence. The option supplies them only when
    // product is null, so the two sources never both write them.
    return AddProduct(AddPaymentOption(event, option, !product), product);
}

AnalyticsEventBuilder& AddTimer(AnalyticsEventBuilder& event, engine::TimeSpan left) {
    // Zero or less means no time is left, and the event then goes without the parameter.
    return left > engine::TimeSpan::zero() ? event.AddParameter("timer", left) : event;
}

void LogErrorEvent(Analytics::IAnalyticsEventLogger* analytics, std::int32_t code, std::string message) {
    GetEventBuilder(analytics, "app_errors")
        .AddParameter("code", code)
        .AddParameter("message", std::move(message))
        .Send();
}

}  // namespace Kestrova::Tillwick
