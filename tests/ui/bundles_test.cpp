#include <gtest/gtest.h>

#include <deque>

#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "promotions/api/rolling_shop.h"
#include "support.h"
#include "ui/api/bundle_items.h"
#include "ui/lobby/lobby_buttons.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using engine::Node;
using Tillwick::PaymentSaleModes;
using TillwickShared::UI::UIBundleItem;

namespace {

using Lines = std::vector<std::string>;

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
    std::string PrevPriceString() const override { return price.empty() ? price : "$9.99"; }
    engine::Decimal Price() const override { return *engine::Decimal::parse("4.99"); }
    engine::Decimal PrevPrice() const override { return *engine::Decimal::parse("9.99"); }
    std::string ProductCurrencyCode() const override { return "USD"; }
    engine::Decimal PriceUsd() const override { return Price(); }
    PaymentSaleModes SaleMode() const override { return sale; }
    std::int32_t MoreCoinsPercent() const override { return 20; }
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
    void Purchase(const Tillwick::IPaymentPageOption& option, Tracking::FunnelPtr, std::any payload,
                  Completed) override {
        bought.push_back(std::to_string(option.Id()) + std::any_cast<std::string>(payload));
    }
    std::vector<const Tillwick::IPaymentPageOption*> GetPaymentOptions(PaymentPageTypes type) override {
        return type == PaymentPageTypes::Store ? offered : std::vector<const Tillwick::IPaymentPageOption*>();
    }
    bool HasFreeOffer() const override { return isFree; }

    bool isReady = true, isFree = false;
    std::string source = "lobby";
    Lines bought;
    std::vector<const Tillwick::IPaymentPageOption*> offered;
};

class Bundles : public testing::Test, protected Screens {
protected:
    Bundles() {
        services
            .AddSingleton<Tillwick::IPurchasingApi, Tillwick::IPaymentPages, Tillwick::IRollingShopFeature>(
                shop);
        Begin();
        canvas.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
        Node& background = Node::create("Background", &canvas);
        background.add<engine::RectTransform>().setSizeDelta({1080, 1920});
        background.add<engine::Image>().setColor({0.96f, 0.87f, 0.7f, 1});
    }
    ~Bundles() override { EXPECT_EQ(complaints, Lines()); }
    Node& Make(const std::string& name, float y) {
        Node& node = engine::instantiate(*engine::findTemplate(name), &canvas);
        node.rectangle()->setAnchoredPosition({0, y});
        return node;
    }
    static std::string TextIn(Node& node, const char* path) {
        return node.find(path)->get<engine::Text>()->text();
    }

    Node& canvas = Node::create("Canvas");
    std::deque<Option> options;
    Shop shop;
};

TEST_F(Bundles, SayWhatTheyHoldAndCost) {
    struct Case {
        SkuBundle bundle;
        PaymentSaleModes sale;
        bool isPopular;
        std::string count, badge;
    };
    const Case cases[] = {
        {SkuItem(SkuId::Coins, 500), PaymentSaleModes::None, false, "x500", ""},
        {SkuItem(SkuId::Coins, 1200), PaymentSaleModes::Percent, false, "x1200", "SALE +20% "},
        {SkuItem(SkuId::Coins, 2500), PaymentSaleModes::None, true, "x2500", "MOST POPULAR"},
        {SkuItem(SkuId::NoAds, 10080), PaymentSaleModes::WasPrice, false, "7d", "SALE"},
        {SkuItem(SkuId::NoAds, -1), PaymentSaleModes::None, false, "Unlimited", ""},
    };
    float y = 700;
    for (const Case& test : cases) {
        Option& option = options.emplace_back();
        option.bundle = test.bundle;
        option.sale = test.sale;
        option.isPopular = test.isPopular;
        Node& view = Make("items/store_bundle", y);
        view.get<UIBundleItem>()->SetupItem(&option, nullptr, true);
        EXPECT_EQ(TextIn(view, "Count"), test.count);
        EXPECT_EQ(TextIn(view, "Buy/Face/Label"), "$4.99");
        EXPECT_EQ(view.find("Badge")->isActive() ? TextIn(view, "Badge/Text") : "", test.badge);
        EXPECT_EQ(view.find("OldPrice")->isActive(), test.sale == PaymentSaleModes::WasPrice);
        y -= 250;
    }
    hand.wait(0.1);
    hand.savePicture("store_bundles");
}

TEST_F(Bundles, GetTheirPriceWhenTheStoreIsReadyAndAreBought) {
    Option& option = options.emplace_back();
    option.price.clear();
    shop.isReady = false;
    Node& view = Make("items/store_bundle", 0);
    view.get<UIBundleItem>()->SetupItem(&option, nullptr, false, std::string(" gift"));
    hand.tap("Buy");
    EXPECT_EQ(shop.bought, Lines()) << "the store isn't there";
    hand.wait(0.5);
    hand.tap("Message/Ok");
    hand.wait(0.5);
    option.price = "$1.99";
    shop.isReady = true;
    shop.InitializeCompleted.raise(std::nullopt);
    EXPECT_EQ(TextIn(view, "Buy/Face/Label"), "$1.99");
    hand.tap("Buy");
    EXPECT_EQ(shop.bought, Lines{"7 gift"});
    EXPECT_EQ(analytics.events.back().substr(0, 12), "buy_clicked ");
}

TEST_F(Bundles, SortTheirBoosters) {
    Option& option = options.emplace_back();
    option.bundle = {SkuItem(SkuId::Coins, 2000),        SkuItem(SkuId::Hammer, 3),
                     SkuItem(SkuId::Fireworks, 2),       SkuItem(SkuId::PreGameMagicWand, 2),
                     SkuItem(SkuId::LivesUnlimited, 60), SkuItem(SkuId::PreGameFireworksUnlimited, 60)};
    option.sale = PaymentSaleModes::WasPrice;
    Node& view = Make("items/big_bundle", 450);
    view.get<UIBundleItem>()->SetupItem(&option, nullptr, false);
    const auto count = [&](const char* grid) { return view.find(grid)->childCount(); };
    EXPECT_EQ(count("Offer/BoostersRoot/Boosters/Content"), 3);
    EXPECT_EQ(count("Offer/TimedRoot/Timed/Content"), 2);
    EXPECT_EQ(TextIn(view, "Offer/TimedRoot/Timed/Content/LivesUnlimited/Block/Count"), "1h");
    EXPECT_EQ(view.rectangle()->height(), 608);

    Option& plain = options.emplace_back();
    plain.bundle = {SkuItem(SkuId::Coins, 2000), SkuItem(SkuId::Hammer, 3)};
    Node& second = Make("items/big_bundle", -250);
    second.get<UIBundleItem>()->SetupItem(&plain, nullptr, false);
    EXPECT_FALSE(second.find("Offer/TimedRoot")->isActive());
    EXPECT_EQ(second.find("Offer/BoostersRoot")->rectangle()->anchoredPosition().x, 0);
    EXPECT_EQ(second.rectangle()->height(), 542);
    hand.wait(0.1);
    hand.savePicture("big_bundles");
}

TEST_F(Bundles, AreAnnouncedByBadges) {
    Node& view = engine::instantiate(*engine::findTemplate("badges"), &canvas);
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
    EXPECT_EQ(shown(), std::pair(false, true));
}

}  // namespace
