/*
 * Checks that the lobby badges follow the state of the shop. One shop object is registered under
 * three interfaces, so options, readiness and free offer are read from a single place. The fixture
 * registers it before the screens begin, then builds a canvas with a plain background. A test
 * changes the shop's fields in place, waits, and reads which badge nodes are active. When a test
 * ends, the fixture also demands that no complaints were gathered on the way.
 */
#include <gtest/gtest.h>

#include <deque>

#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "promotions/api/rolling_shop.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "support.h"
#include "ui/lobby/lobby_buttons.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using engine::Node;
using Tillwick::PaymentSaleModes;

namespace {

using Lines = std::vector<std::string>;

// A payment option with fixed ids and prices. What a test may vary is kept in the public fields,
// and the getters read them afresh, so a change made after the option was offered still shows.
struct Option final : Tillwick::IPaymentPageOption {
    std::int32_t Id() const override { return 7; }
    std::int32_t GroupId() const override { return 1; }
    std::int32_t Ordinal() const override { return 1; }
    std::int32_t Segment() const override { return 0; }
    std::int32_t PpId() const override { return 0; }
    PaymentPageTypes PpType() const override { return PaymentPageTypes::Store; }
    const std::string& ProductId() const override { return product; }
    const std::string& MarketingCode() const override { return product; }
    std::string Name() const override { return "Farmer's chest"; }
    std::string BadgeText() const override { return {}; }
    SkuBundle Bundle() const override { return bundle; }
    std::string BackgroundImage() const override { return {}; }
    std::string IconImage() const override { return {}; }
    std::string PriceString() const override { return price; }
    // Without a price there is no previous price either: an empty price gives an empty text,
    // "$4.99" gives "$9.99".
    std::string PrevPriceString() const override { return price.empty() ? price : "$9.99"; }
    engine::Decimal Price() const override { return *engine::Decimal::parse("4.99"); }
    engine::Decimal PrevPrice() const override { return *engine::Decimal::parse("9.99"); }
    std::string ProductCurrencyCode() const override { return "USD"; }
    // Can be the same amount as the plain price because the currency above is USD.
    engine::Decimal PriceUsd() const override { return Price(); }
    PaymentSaleModes SaleMode() const override { return sale; }
    std::int32_t MoreCoinsPercent() const override { return 20; }
    // Derived from the sale mode, as is the lobby hint below, so the three answers cannot
    // contradict each other.
    bool IsSale() const override { return sale != PaymentSaleModes::None; }
    bool IsPopular() const override { return isPopular; }
    bool IsBestValue() const override { return false; }
    bool NeedToIndicateAtLobby() const override { return IsSale(); }
    bool IsSubscription() const override { return false; }
    bool IsSubscriptionActive() const override { return false; }
    Tillwick::SubscriptionBillingPeriod SubscriptionBillingPeriod() const override { return {}; }

    SkuBundle bundle;
    std::string product = "coins", price = "$4.99";
    PaymentSaleModes sale = PaymentSaleModes::None;
    bool isPopular = false;
};

// Answers for all three shop interfaces at once. Purchases end immediately with an empty result,
// and product lookups find nothing.
struct Shop final : engine::Object,
                    Tillwick::IPurchasingApi,
                    Tillwick::IPaymentPages,
                    Tillwick::IRollingShopFeature {
    bool IsInitialized() const override { return isReady; }
    bool IsBusy() const override { return false; }
    engine::Task<void> InitTask() const override { return engine::doneTask(); }
    const std::string& StoreSource() const override { return source; }
    void SetStoreSource(const std::string&) override {}
    const platform::StoreProduct* GetProductInfo(const std::string&) const override { return nullptr; }
    void SetConsumer(PaymentPageTypes, Tillwick::IPurchaseConsumer*) override {}
    engine::Task<Tillwick::PurchaseResultPtr> PurchaseAsync(const Tillwick::IPaymentPageOption&,
                                                            Tracking::FunnelPtr, std::any) override {
        return engine::taskOf(Tillwick::PurchaseResultPtr());
    }
    // Options belong to the store page; other page types get an empty list. The pointers are
    // handed out as they are, so the options must outlive their use by the view.
    std::vector<const Tillwick::IPaymentPageOption*> GetPaymentOptions(PaymentPageTypes type) override {
        return type == PaymentPageTypes::Store ? offered : std::vector<const Tillwick::IPaymentPageOption*>();
    }
    bool HasFreeOffer() const override { return isFree; }

    bool isReady = true, isFree = false;
    std::string source = "lobby";
    std::vector<const Tillwick::IPaymentPageOption*> offered;
};

class Bundles : public testing::Test, protected Screens {
protected:
    Bundles() {
        // Has to come before Begin, so that the services are complete when the screens start.
        services
            .AddSingleton<Tillwick::IPurchasingApi, Tillwick::IPaymentPages, Tillwick::IRollingShopFeature>(
                shop);
        Begin();
        canvas.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
        Node& background = Node::create("Background", &canvas);
        background.add<engine::RectTransform>().setSizeDelta({1080, 1920});
        background.add<engine::Image>().setColor({0.96f, 0.87f, 0.7f, 1});
    }
    // Runs before the Screens base is destroyed, so the complaints can still be read here.
    ~Bundles() override { EXPECT_EQ(complaints, Lines()); }

    Node& canvas = Node::create("Canvas");
    // A deque keeps its elements in place when it grows at the end. The shop holds pointers to
    // them, which a growing vector would leave dangling.
    std::deque<Option> options;
    Shop shop;
};

TEST_F(Bundles, AreAnnouncedByBadges) {
    Node& view = engine::instantiate(*engine::findTemplate("badges"), &canvas);
    // Each call lets 1.1 seconds pass before it looks, which gives the badges time to follow the
    // last change. The pair is sale first, free second.
    const auto shown = [&] {
        hand.wait(1.1);
        return std::pair(view.find("Sale")->isActive(), view.find("Free")->isActive());
    };
    EXPECT_EQ(shown(), std::pair(false, false));
    Option& option = options.emplace_back();
    option.sale = PaymentSaleModes::Sale;
    shop.offered = {&option};
    EXPECT_EQ(shown(), std::pair(true, false));
    shop.isFree = true;
    // The option on sale is still offered here, so the free badge displaces the sale badge instead
    // of joining it.
    EXPECT_EQ(shown(), std::pair(false, true));
}

}  // namespace
