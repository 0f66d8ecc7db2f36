/*
 * Runs the purchase manager of a Shop against a store that takes no money, and checks coins,
 * recorded payments and what the store delivers again. Coins are compared with a balance read
 * beforehand, so only the difference counts. A restart is played by ending one Shop and making the
 * next on the same folder, which finds only what was kept there. The tests near the end leave the
 * manager out and check the fault lists of configurations and the choice of offers on a page.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/api/record_catalog.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/prefs/preferences.h"
#include "store/api/store.h"
#include "store/shop.h"

namespace Kestrova::Testing {
namespace {

using Outcome = platform::DesktopStore::Outcome;
using ::testing::HasSubstr;

// Gives an empty string when nothing is thrown, so a purchase that is wrongly accepted fails the
// comparison with the expected text. Only engine::Error is caught; another exception ends the
// test. It sees what the call throws itself, not a failure that a returned task reports later.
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
    // The message has to come before at least one save. isNoteSaved is set only by a save that
    // finds isNoted already true, and the |= keeps it set whatever later saves find.
    bool isNoted = false, isNoteSaved = false;
    const auto noting = Messaging::Messenger::Default().Register<Purchasing::PurchaseCompletedMessage>(
        [&](const Purchasing::PurchaseCompletedMessage&) { isNoted = true; });
    shop.whenSaving = [&] { isNoteSaved |= isNoted; };

    const auto result = shop.Buy(2);
    ASSERT_TRUE(result);
    EXPECT_TRUE(isNoteSaved) << "or the player's other devices might never hear of it";
    EXPECT_EQ(result->Reward(), SkuBundle(SkuItem(SkuId::Coins, 420)));
    EXPECT_EQ(shop.Coins() - before, 420);
    ASSERT_EQ(shop.player.Payments().Count(), 1);
    // Parsed from text, so the price is compared as an exact decimal and not as a rounded double.
    EXPECT_EQ(shop.player.Payments().begin()->PriceUsd, *engine::Decimal::parse("4.99"));
    EXPECT_EQ(shop.player.Payments().begin()->PaymentOptionId, 2);
    EXPECT_FALSE(shop.manager->IsBusy());

    // The store delivers it once more, as after a crash before it had heard of the end.
    EXPECT_TRUE(shop.manager->purchaseDelivered(result->Product()));
    EXPECT_EQ(shop.Coins() - before, 420);
    // A receipt for something else opens nothing.
    platform::StoreProduct forged = result->Product();
    // Only the transaction id differs from the purchase above, so it alone decides here between
    // true and false. A known transaction is accepted again without paying, an unknown one is
    // turned down.
    forged.transactionId = "made-up";
    EXPECT_FALSE(shop.manager->purchaseDelivered(forged));
    EXPECT_EQ(shop.Coins() - before, 420);
}

// Each case buys option 1, worth 150 coins, with an outcome that pays nothing at first. Then
// something may happen in between, the store delivers what is open, and the coins must have come
// once or not at all.
TEST(Purchasing, WhatDoesntEndAtOnceIsPaidOutOnceAndLater) {
    enum class Meanwhile { Nothing, Restart, Days, OptionGone, OrderForgotten };
    struct Case {
        const char* name;
        Outcome outcome;
        Meanwhile meanwhile;
        // 0 where the purchase came to nothing, 150 where the payment was only late.
        int later;  // coins after the payment has arrived
    };
    for (const Case& each : {Case{"cancelled", Outcome::Cancel, Meanwhile::Nothing, 0},
                             Case{"failed", Outcome::Fail, Meanwhile::Nothing, 0},
                             Case{"deferred", Outcome::Defer, Meanwhile::Nothing, 150},
                             Case{"deferred over a restart", Outcome::Defer, Meanwhile::Restart, 150},
                             Case{"cut off", Outcome::DeliverLate, Meanwhile::Restart, 150},
                             Case{"deferred for days", Outcome::Defer, Meanwhile::Days, 150},
                             Case{"no longer sold", Outcome::Defer, Meanwhile::OptionGone, 150},
                             Case{"order forgotten", Outcome::Defer, Meanwhile::OrderForgotten, 150}}) {
        SCOPED_TRACE(each.name);
        const TemporaryFolder folder;
        std::optional<Shop> shop(std::in_place, folder);
        ASSERT_TRUE(shop->Open());
        std::int64_t before = shop->Coins();
        shop->store.setNextOutcome(each.outcome);
        // This purchase stays unfinished, so it is started without waiting for its task as Buy
        // would. The manager is busy meanwhile and refuses a second purchase by throwing at once.
        if (each.outcome == Outcome::DeliverLate) {
            shop->manager->PurchaseAsync(shop->Option(1), nullptr, {}).forget();
            shop->session.step(0.1);
            EXPECT_TRUE(shop->manager->IsBusy());
            EXPECT_EQ(ErrorOf([&] { shop->manager->PurchaseAsync(shop->Option(2), nullptr, {}); }),
                      "Store is busy.");
        } else {
            // A deferred purchase also ends without a result and frees the manager, just as a
            // cancelled or failed one does. Its coins come later by delivery.
            EXPECT_FALSE(shop->Buy(1));
            EXPECT_FALSE(shop->manager->IsBusy());
        }
        EXPECT_EQ(shop->Coins(), before);

        if (each.meanwhile != Meanwhile::Nothing) {
            // The preferences are emptied while the old shop still stands, and flushed so that the
            // next start can't find the order there. The 150 coins are due all the same.
            if (each.meanwhile == Meanwhile::OrderForgotten) {
                engine::Preferences::current().removeAll();
                engine::Preferences::current().flush();
            }
            // The old shop ends before the next one opens the same folder.
            shop.reset();
            std::string pages = Shop::Pages;
            if (each.meanwhile == Meanwhile::OptionGone) {
                // Option 1 becomes option 9 with another product. Neither the id nor the product
                // of the open order is then on the pages, and it must still be paid.
                pages = engine::replaceAll(pages, R"("id": 1, "gid": 1, "pandroid": "com.tillwickppc.2")",
                                           R"("id": 9, "gid": 9, "pandroid": "com.tillwickppc.10")");
            }
            shop.emplace(folder, pages);
            if (each.meanwhile == Meanwhile::Days) {
                // Set before Open, so that the manager already starts nine days later.
                shop->session.clock().setUtcNow(shop->session.clock().utcNow() +
                                                engine::TimeSpan::fromDays(9));
            }
            // Read before Open, because opening can already pay out what was left over. Read
            // afterwards, the difference would miss those coins.
            before = shop->Coins();
            ASSERT_TRUE(shop->Open());
        }
        // Delivered twice on purpose: the second delivery must add nothing to the 150.
        shop->store.deliverOpen();
        shop->store.deliverOpen();
        shop->session.step(0.1);
        EXPECT_EQ(shop->Coins() - before, each.later);
        // Another one goes on as ever.
        EXPECT_TRUE(shop->Buy(2));
        EXPECT_EQ(shop->Coins() - before, each.later + 420);
        // Two payments where the late one arrived, its own and the one for option 2; otherwise
        // only the latter.
        EXPECT_EQ(shop->player.Payments().Count(), each.later > 0 ? 2 : 1);
    }
}

// A full disk makes Save answer false. The player keeps the coins for this session and a second
// delivery adds none, but the transaction must not be closed, or the coins would be lost with the
// session.
TEST(Purchasing, WhatIsntSavedStaysOpenAndComesAgain) {
    const TemporaryFolder folder;
    {
        Shop shop(folder);
        ASSERT_TRUE(shop.Open());
        const std::int64_t before = shop.Coins();
        shop.isDiskFree = false;
        EXPECT_TRUE(shop.Buy(1));
        shop.store.deliverOpen();
        EXPECT_EQ(shop.Coins() - before, 150) << "he has it once";
    }
    // The next start finds a save without it.
    Shop shop(folder);
    // Read before Open, which does the paying here: the 150 coins are there before deliverOpen is
    // called, and that call adds nothing.
    const std::int64_t before = shop.Coins();
    ASSERT_TRUE(shop.Open());
    EXPECT_EQ(shop.Coins() - before, 150);
    shop.store.deliverOpen();
    EXPECT_EQ(shop.Coins() - before, 150);
    EXPECT_EQ(shop.player.Payments().Count(), 1);
}

TEST(Purchasing, AFailureLeavesAnEarlierOrderOfTheSameProductAlone) {
    const TemporaryFolder folder;
    // Options 1 and 2 now sell the same product for 150 and 420 coins. The product alone can't
    // tell their orders apart.
    const std::string pages = engine::replaceAll(Shop::Pages, "com.tillwickppc.5", "com.tillwickppc.2");
    {
        Shop shop(folder, pages);
        ASSERT_TRUE(shop.Open());
        // Keeps the order of option 2 open, so that the failure of option 1 has something it could
        // wrongly close.
        shop.isDiskFree = false;
        EXPECT_TRUE(shop.Buy(2));
        shop.store.setNextOutcome(Outcome::Fail);
        shop.manager->PurchaseAsync(shop.Option(1), nullptr, {}).forget();
        shop.session.step(0.1);
        EXPECT_FALSE(shop.manager->IsBusy());
    }
    Shop shop(folder, pages);
    const std::int64_t before = shop.Coins();
    ASSERT_TRUE(shop.Open());
    // 420 shows that the open order survived and kept its own reward; 150 would mean it was taken
    // for option 1.
    EXPECT_EQ(shop.Coins() - before, 420) << "it wasn't saved, so it comes again";
}

TEST(Purchasing, ASubscriptionLastsForItsPeriod) {
    const TemporaryFolder folder;
    // Each call is a new start on the same folder with the clock moved on by the given days. What
    // was bought in the first call is known later only from what was kept. The weekly product
    // lasts 7 days, so it is active after 6 and over after 8.
    const auto isActiveAfter = [&](double days, bool buys = false) {
        Shop shop(folder);
        shop.session.clock().setUtcNow(shop.session.clock().utcNow() + engine::TimeSpan::fromDays(days));
        EXPECT_TRUE(shop.Open());
        if (buys) EXPECT_TRUE(shop.Buy(20));
        return shop.Option(20).IsSubscriptionActive();
    };
    EXPECT_TRUE(isActiveAfter(0, true));
    EXPECT_TRUE(isActiveAfter(6));
    EXPECT_FALSE(isActiveAfter(8));
}

TEST(Purchasing, AFeatureThatFailsToHandOutLeavesTheTransactionOpen) {
    struct Feature final : Purchasing::IPurchaseConsumer {
        engine::Task<void> Consume(Purchasing::PurchaseResultPtr result) override {
            // Waits a frame first, so the failure comes while the manager is waiting for the task
            // and not from the call itself.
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
    // Purchases from page 14 go to this feature. A page takes one consumer, and a second
    // registration throws even for the same object.
    shop.manager->SetConsumer(14, feature);
    EXPECT_THROW(shop.manager->SetConsumer(14, feature), engine::Error);
    ASSERT_TRUE(shop.Open());
    // The hand-out fails, so the purchase gives no result and no payment is recorded. The
    // transaction stays with the store.
    EXPECT_FALSE(shop.Buy(20));
    EXPECT_EQ(shop.player.Payments().Count(), 0);

    feature.fails = false;
    // Each delivery is followed by a step, because Consume needs a frame to finish. Three rounds
    // must still hand out only the 10 coins of option 20.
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
    // Loads only the pages, so that Option finds its options while the manager is still
    // uninitialized. The task is kept in the lambda until it is done.
    shop.session.runUntil([&, loading = shop.payments->InitializeAsync({})] { return loading.isDone(); });
    const auto refusal = [&](int option) {
        return ErrorOf([&] { shop.manager->PurchaseAsync(shop.Option(option), nullptr, {}); });
    };
    EXPECT_EQ(refusal(1), "Store is not initialized.");
    ASSERT_TRUE(shop.Open());
    EXPECT_THAT(refusal(3), HasSubstr("Product com.unknown.5 does not exist."));
    EXPECT_THAT(refusal(4), HasSubstr("There is nothing in option 4."));
    // The manager asks for the connection at each purchase, so the switch works at once and can be
    // turned back.
    shop.isOnline = false;
    EXPECT_THAT(refusal(1), HasSubstr("Internet connection is unavailable."));
    shop.isOnline = true;
    // The weekly subscription has to be active for the monthly one to be refused. Option 22 has a
    // product id with another beginning and is let through.
    ASSERT_TRUE(shop.Buy(20));
    EXPECT_THAT(refusal(21), HasSubstr("Active subscription found: com.tillwickvipsub.weekly"));
    EXPECT_TRUE(shop.Buy(22)) << "another family";
}

TEST(PaymentPages, FaultsAreNamedWhenTheyArePacked) {
    // Option ids must be unique over all pages: option 1 of page 13 is at fault because page 0
    // already has a 1. Option 3 lacks both price and goods and is named twice, since one fault
    // doesn't hide the next. The faults come in the order of the pages.
    const auto config = engine::fromJson<Tillwick::PaymentConfig>(R"({"pages": [
        {"id": 0, "pt": 0, "ppo": [{"id": 1, "pandroid": "com.tillwickppc.2", "up": 1.99, "b": {"skus": [1, 150]}}]},
        {"id": 13, "pt": 13, "ppo": [
            {"id": 1, "pandroid": "com.tillwickppc.2", "up": 1.99, "b": {"skus": [1, 150]}},
            {"id": 2, "pandroid": "com.nowhere", "up": 1.99, "b": {"skus": [1, 150]}},
            {"id": 3, "pandroid": "com.tillwickppc.2"}]}]})");
    EXPECT_EQ(Tillwick::FaultsOf(config),
              (std::vector<std::string>{"page 13, option 1: the id stands twice",
                                        "page 13, option 2: the store has no product com.nowhere",
                                        "page 13, option 3: it has no price",
                                        "page 13, option 3: there is nothing in it"}));
}

TEST(StoreRecords, FaultsAreNamedWhenTheyArePacked) {
    Data::RecordCatalog catalog;
    Tillwick::AddStoreRecords(catalog);
    // The second bundle has both faults, a used id and no goods, and both are named.
    EXPECT_EQ(catalog.Check("bundles", R"({"bundles": [{"id": 1, "b": {"skus": [1, 5]}}, {"id": 1}]})"),
              (std::vector<std::string>{"bundle 1 stands twice", "bundle 1: there is nothing in it"}));
    EXPECT_EQ(
        catalog.Check("storePromotion", R"({"c": [{"id": 2, "p": [{"id": 1}, {"id": 1}]}, {"id": 2}]})"),
        (std::vector<std::string>{"campaign 2 stands twice", "campaign 2: offer 1 stands twice"}));
}

TEST(PaymentPages, OffersFollowSalesAndSegments) {
    FeatureWorld world;
    world.Join(7, 5);
    Tillwick::PaymentPageCollection pages(world.configuration, world.sections, world.player, world.segments);
    // Taken before the pages are written, since the sale in them runs from this second for 60
    // seconds.
    const std::int64_t now = world.session.clock().utcNow().toUnixSeconds();
    // Group 1 has option 1 and the sale 10; group 2 has options 2 and 3, of which 2 with the lower
    // order is shown. Option 4 asks for segment 8, which the player isn't in, and option 5 holds
    // nothing. Sale 11 names group 99, which has no option, and isn't listed.
    world.sections.texts["pp"] =
        engine::replaceAll(R"({"pages": [{"id": 0, "pt": 0,
        "ppo": [{"id": 1, "gid": 1, "o": 2, "s": 7, GOODS}, {"id": 2, "gid": 2, "o": 1, "s": 7, GOODS}, {"id": 3, "gid": 2, "o": 5, "s": 7, GOODS},
                {"id": 4, "gid": 4, "s": 8, GOODS}, {"id": 1, "gid": 1, GOODS}, {"id": 5, "gid": 5, "s": 7}],
        "ppoo": [{"id": 10, "gid": 1, "o": 9, "s": 7, GOODS, "st": )" +
                               std::to_string(now) + R"(, "et": )" + std::to_string(now + 60) +
                               R"(}, {"id": 11, "gid": 99, GOODS}]}, {"id": 0, "pt": 3}]})",
                           "GOODS", R"("b": {"skus": [1, 5]})");
    world.session.runUntil([loading = pages.InitializeAsync({})] { return loading.isDone(); });
    const auto listed = [&] {
        std::vector<int> ids;
        for (const auto* option : pages.GetPaymentOptions(PaymentPageTypes::Store))
            ids.push_back(option->Id());
        return ids;
    };
    EXPECT_EQ(listed(), (std::vector{10, 2}))
        << "the sale first, in the place of its group, and nothing empty";
    // 62 seconds take the clock past the end of the sale. Group 1 shows option 1 again, now behind
    // option 2, whose order is 1 against 2.
    world.session.step(62);
    EXPECT_EQ(listed(), (std::vector{2, 1}));
    // A page type with nothing to sell gives an empty list and no error.
    EXPECT_TRUE(pages.GetPaymentOptions(PaymentPageTypes::WOF).empty());
}

}  // namespace Kestrova::Testing
