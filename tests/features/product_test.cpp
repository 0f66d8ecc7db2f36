/*
 * Checks the text of analytics events built with shared parameter helpers, and the way feature
 * controllers drive a view. For events, a logger keeps the last one as plain text, so one string
 * comparison covers names, order and formatting. For controllers, a campaign that can be switched
 * off is paired with a view that writes down its SetEnabled calls. The tests then count the
 * refreshes caused by attaching, by the Changed event and by elapsed time.
 */
#include <gtest/gtest.h>

#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_controller.h"
#include "platform/store.h"
#include "support.h"

namespace Kestrova::Tillwick {
namespace {

using engine::TimeSpan;

struct Recorder final : Analytics::IAnalyticsEventLogger {
    void LogEvent(const Analytics::AnalyticsEvent& event) override {
        last = event.Name + " " + event.GetParametersAsString();
    }
    std::string last;
};

TEST(Events, SpellSharedParametersAlike) {
    engine::Session session;
    Recorder analytics;
    // Applies the given steps to a fresh event from left to right and returns what the logger saw.
    // Send has to reach the logger before it returns, or the text of the previous case would come
    // back.
    const auto sent = [&](auto... add) {
        Analytics::AnalyticsEventBuilder event(&analytics, "x");
        (add(event), ...);
        event.Send();
        return analytics.last;
    };

    const Testing::TestAppInfo app;
    EXPECT_EQ(sent([&](auto& event) { AddGameFunnel(AddLoadingFunnel(event, &app), &app); }),
              "x [loading_funnel_id=loading, game_funnel_id=game]");
    EXPECT_EQ(sent([&](auto& event) { AddGameFunnel(AddLoadingFunnel(event, nullptr), nullptr); }), "x []");

    // The timer is written in whole seconds with the fraction dropped, so 90.9 becomes 90. Zero
    // and negative spans add no parameter.
    for (const auto& [left, expected] :
         std::vector<std::pair<TimeSpan, std::string>>{{TimeSpan::fromSeconds(90.9), "x [timer=90]"},
                                                       {TimeSpan::zero(), "x []"},
                                                       {TimeSpan::fromSeconds(-5), "x []"}}) {
        EXPECT_EQ(sent([&](auto& event) { AddTimer(event, left); }), expected);
    }

    const PaymentOptionInfo option{
        7,      PaymentPageTypes::Pass,          8,    9, *engine::Decimal::parse("4.99"),
        "pass", *engine::Decimal::parse("5.49"), "EUR"};
    // Without a store product, the product name, price and currency come from the option. With
    // one, the store's values replace them, 6.00 is written as 6, and type and transaction id are
    // added, while price_usd stays 4.99.
    platform::StoreProduct product;
    product.id = "pass.store";
    product.price = "6.00";
    product.currency = "CHF";
    product.transactionId = "T1";
    const std::string page =
        "payment_page_ID=7, payment_page_TYPE=Pass, payment_option_ID=8, option_ID=9, price_usd=4.99";
    EXPECT_EQ(sent([&](auto& event) { AddPaymentInfo(event, &option, nullptr); }),
              "x [" + page + ", mobile_product=pass, price=5.49, currency=EUR]");
    EXPECT_EQ(sent([&](auto& event) { AddPaymentInfo(event, &option, &product); }),
              "x [" + page +
                  ", mobile_product=pass.store, product_type=Consumable, price=6, currency=CHF, tran_id=T1]");

    LogErrorEvent(&analytics, 3, "out of order");
    EXPECT_EQ(analytics.last, "app_errors [code=3, message=out of order]");
}

struct Offer final : engine::Object {
    int* TryGetCampaign() { return isOn ? &price : nullptr; }
    bool IsInitializedAndEnabled() const { return isOn; }
    engine::Event<> Changed;
    bool isOn = true;
    int price = 5;
};
struct ButtonView final : engine::Component, Features::IFeatureButtonView {
    engine::Event<>& Pressed() override { return pressed; }
    void SetEnabled(bool enabled) override { shown += enabled ? '+' : '-'; }
    // Hands over the marks and empties the record, so a check sees the calls made since the
    // previous check, repeats included.
    std::string seen() { return std::exchange(shown, {}); }
    engine::Event<> pressed;
    std::string shown;
};

struct OfferButton final : Features::FeatureButtonController<Offer, int, ButtonView> {
    IServiceProvider* GetServiceProvider() override { return services; }
    void OnButtonPressed(int& price) override { paid += price; }
    // Static because the node creates the button without arguments. It has to be set before the
    // button is added.
    static inline IServiceProvider* services = nullptr;
    int paid = 0;
};

TEST(FeatureControllers, ShowAButtonWhileThereIsACampaign) {
    Testing::FeatureWorld world;
    Offer offer;
    world.services.AddSingleton<Offer>(offer);
    OfferButton::services = &world.Provider();
    engine::Node& node = engine::Node::create("button");
    ButtonView& view = node.add<ButtonView>();
    OfferButton& button = node.add<OfferButton>();
    EXPECT_EQ(view.seen(), "+");
    view.pressed.raise();
    // Changed is not raised here, so the controller has not been told. The second press must still
    // cost nothing, which leaves paid at 5.
    offer.isOn = false;
    view.pressed.raise();
    EXPECT_EQ(button.paid, 5) << "there is nothing to pay for any more";
    offer.Changed.raise();
    EXPECT_EQ(view.seen(), "-");
    // Ten steps of 0.25 make 2.5 seconds, which is room for two refreshes. Each writes a minus
    // although the state is the same as before.
    for (int i = 0; i < 10; ++i) world.session.step(0.25);
    EXPECT_EQ(view.seen(), "--") << "about once a second";
}

// Takes its feature from the constructor instead of a service provider. A null pointer stands for
// a missing feature, and UpdateState then reports it as disabled.
struct OfferIcon final : FeatureController<Offer, ButtonView> {
    explicit OfferIcon(Offer* offer) : offer(offer) {}
    Offer* InitializeFeature() override { return offer; }
    void UpdateState() override { View()->SetEnabled(IsFeatureEnabled()); }
    using FeatureController::SetUpdateInterval;
    Offer* const offer;
};

TEST(FeatureControllers, RefreshTheirViewWhenTheFeatureChanges) {
    engine::Session session;
    Offer offer;
    engine::Node& node = engine::Node::create("icon");
    ButtonView& view = node.add<ButtonView>();
    auto& icon = static_cast<OfferIcon&>(node.add(std::make_unique<OfferIcon>(&offer)));
    EXPECT_EQ(view.seen(), "++") << "when the view is there, and when the icon is switched on";
    offer.isOn = false;
    // No interval has been set yet, so five seconds bring no refresh.
    session.step(5);
    EXPECT_EQ(view.seen(), "") << "not by time";
    offer.Changed.raise();
    EXPECT_EQ(view.seen(), "-");
    icon.SetUpdateInterval(1);
    for (int i = 0; i < 10; ++i) session.step(0.25);
    EXPECT_EQ(view.seen(), "--");
    // Both icons share the view, but no time passes after this line, so the two marks come from
    // adding the second icon.
    node.add(std::make_unique<OfferIcon>(nullptr));
    EXPECT_EQ(view.seen(), "--") << "a feature may be missing";
}

}  // namespace
}  // namespace Kestrova::Tillwick
