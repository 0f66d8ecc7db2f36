#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "store/shop.h"

namespace Kestrova::Testing {
namespace {

using Outcome = platform::DesktopStore::Outcome;
using ::testing::HasSubstr;

std::string ErrorOf(const std::function<void()>& call) {
    try {
        call();
        return {};
    } catch (const engine::Error& error) {
        return error.message();
    }
}

}  // namespace

TEST(Purchasing, APurchaseIsHandedOutRecordedAndClosed) {
    const TemporaryFolder folder;
    Shop shop(folder);
    ASSERT_TRUE(shop.Open());
    const std::int64_t before = shop.Coins();

    const auto result = shop.Buy(2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->Reward(), SkuBundle(SkuItem(SkuId::Coins, 420)));
    EXPECT_EQ(shop.Coins() - before, 420);
    ASSERT_EQ(shop.player.Payments().Count(), 1);
    EXPECT_EQ(shop.player.Payments().begin()->PriceUsd, *engine::Decimal::parse("4.99"));
    EXPECT_EQ(shop.player.Payments().begin()->PaymentOptionId, 2);
    EXPECT_FALSE(shop.manager->IsBusy());

    // The store delivers it once more, as after a crash before it had heard of the end.
    EXPECT_TRUE(shop.manager->purchaseDelivered(result->Product()));
    EXPECT_EQ(shop.Coins() - before, 420);
    // A receipt for something else opens nothing.
    platform::StoreProduct forged = result->Product();
    forged.transactionId = "made-up";
    EXPECT_FALSE(shop.manager->purchaseDelivered(forged));
    EXPECT_EQ(shop.Coins() - before, 420);
}

TEST(Purchasing, WhatDoesntEndAtOnceIsPaidOutOnceAndLater) {
    struct Case {
        Outcome outcome;
        bool restarts;
        int later;  // coins after the payment has arrived
    };
    for (const Case& each :
         {Case{Outcome::Cancel, false, 0}, Case{Outcome::Fail, false, 0}, Case{Outcome::Defer, false, 150},
          Case{Outcome::Defer, true, 150}, Case{Outcome::DeliverLate, true, 150}}) {
        SCOPED_TRACE(static_cast<int>(each.outcome) * 10 + each.restarts);
        const TemporaryFolder folder;
        std::optional<Shop> shop(std::in_place, folder);
        ASSERT_TRUE(shop->Open());
        std::int64_t before = shop->Coins();
        shop->store.setNextOutcome(each.outcome);
        if (each.outcome == Outcome::DeliverLate) {
            shop->manager->PurchaseAsync(shop->Option(1), nullptr, {}).forget();
            shop->session.step(0.1);
            EXPECT_TRUE(shop->manager->IsBusy());
            EXPECT_EQ(ErrorOf([&] { shop->manager->PurchaseAsync(shop->Option(2), nullptr, {}); }),
                      "Store is busy.");
        } else {
            EXPECT_FALSE(shop->Buy(1));
            EXPECT_FALSE(shop->manager->IsBusy());
        }
        EXPECT_EQ(shop->Coins(), before);

        if (each.restarts) {
            shop.reset();
            shop.emplace(folder);
            ASSERT_TRUE(shop->Open());
            before = each.outcome == Outcome::DeliverLate ? 0 : shop->Coins();
        }
        shop->store.deliverOpen();
        shop->store.deliverOpen();
        shop->session.step(0.1);
        EXPECT_EQ(shop->Coins() - before, each.later);
        // Another one goes on as ever.
        EXPECT_TRUE(shop->Buy(2));
        EXPECT_EQ(shop->Coins() - before, each.later + 420);
        EXPECT_EQ(shop->player.Payments().Count(), each.later > 0 ? 2 : 1);
    }
}

TEST(Purchasing, AFeatureThatFailsToHandOutLeavesTheTransactionOpen) {
    struct Feature final : Purchasing::IPurchaseConsumer {
        engine::Task<void> Consume(Purchasing::PurchaseResultPtr result) override {
            co_await engine::nextFrame();
            if (fails) throw engine::Error("full");
            taken += result->Reward().GetSkuAmount(SkuId::Coins);
        }
        bool fails = true;
        std::int64_t taken = 0;
    };
    const TemporaryFolder folder;
    Shop shop(folder);
    Feature feature;
    shop.manager->SetConsumer(14, feature);
    EXPECT_THROW(shop.manager->SetConsumer(14, feature), engine::Error);
    ASSERT_TRUE(shop.Open());
    EXPECT_FALSE(shop.Buy(20));
    EXPECT_EQ(shop.player.Payments().Count(), 0);

    feature.fails = false;
    for (int i = 0; i < 3; ++i) {
        shop.store.deliverOpen();
        shop.session.step(0.1);
    }
    EXPECT_EQ(feature.taken, 10);
    EXPECT_EQ(shop.player.Payments().Count(), 1);
}

TEST(Purchasing, ImpossiblePurchasesAreRefusedWithTheirReason) {
    const TemporaryFolder folder;
    Shop shop(folder);
    shop.session.runUntil([&, loading = shop.payments->InitializeAsync({})] { return loading.isDone(); });
    const auto refusal = [&](int option) {
        return ErrorOf([&] { shop.manager->PurchaseAsync(shop.Option(option), nullptr, {}); });
    };
    EXPECT_EQ(refusal(1), "Store is not initialized.");
    ASSERT_TRUE(shop.Open());
    EXPECT_THAT(refusal(3), HasSubstr("Product com.unknown.5 does not exist."));
    shop.isOnline = false;
    EXPECT_THAT(refusal(1), HasSubstr("Internet connection is unavailable."));
    shop.isOnline = true;
    ASSERT_TRUE(shop.Buy(20));
    EXPECT_THAT(refusal(21), HasSubstr("Active subscription found: com.tillwickvipsub.weekly"));
    EXPECT_TRUE(shop.Buy(22)) << "another family";
}

TEST(PaymentPages, OffersFollowSalesAndSegments) {
    FeatureWorld world;
    world.Join(7, 5);
    Tillwick::PaymentPageCollection pages(world.configuration, world.sections, world.player, world.segments);
    const std::int64_t now = world.session.clock().utcNow().toUnixSeconds();
    world.sections.texts["pp"] = R"({"pages": [{"id": 0, "pt": 0,
        "ppo": [{"id": 1, "gid": 1, "o": 2, "s": 7}, {"id": 2, "gid": 2, "o": 1, "s": 7}, {"id": 3, "gid": 2, "o": 5, "s": 7},
                {"id": 4, "gid": 4, "s": 8}, {"id": 1, "gid": 1}],
        "ppoo": [{"id": 10, "gid": 1, "o": 9, "s": 7, "st": )" +
                                 std::to_string(now) + R"(, "et": )" + std::to_string(now + 60) +
                                 R"(}, {"id": 11, "gid": 99}]}, {"id": 0, "pt": 3}]})";
    world.session.runUntil([loading = pages.InitializeAsync({})] { return loading.isDone(); });
    const auto listed = [&] {
        std::vector<int> ids;
        for (const auto* option : pages.GetPaymentOptions(PaymentPageTypes::Store))
            ids.push_back(option->Id());
        return ids;
    };
    EXPECT_EQ(listed(), (std::vector{10, 2})) << "the sale first, in the place of its group";
    world.session.step(62);
    EXPECT_EQ(listed(), (std::vector{2, 1}));
    EXPECT_TRUE(pages.GetPaymentOptions(PaymentPageTypes::WOF).empty());
}

}  // namespace Kestrova::Testing
