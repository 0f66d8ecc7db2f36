/*
 * Checks the player's inventory: awards, spending, trades, timed items and loading from a saved
 * list. The fixture listens to the inventory's events and writes them as text into one list, so
 * tests can compare amounts and the order of events together. It also counts calls of the change
 * callback given to the constructor. Time comes from the session's clock, which starts at Noon()
 * and is moved by hand, so timers can run out without waiting.
 */
#include "player/api/player_inventory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "player/api/default_hints.h"
#include "support.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;

const SkuTransactionContext Context{"gift", "Test"};

struct InventoryTest : testing::Test {
    InventoryTest() : inventory([this](std::string_view) { ++changes; }, "Inventory") {
        session.clock().setUtcNow(Noon());
        _itemChanges = inventory.ItemChanged.subscribe([this](const SkuItemChangedEventArgs& args) {
            heard.push_back(engine::enumName(args.Sku) + " " + std::to_string(args.SkuAmountDelta) + " -> " +
                            std::to_string(args.SkuAmount));
        });
        _outOfCoins = inventory.OutOfCoins.subscribe(
            [this](const Tracking::FunnelPtr&) { heard.push_back("no coins"); });
    }

    engine::Session session;
    LogLines log;
    PlayerInventory inventory;
    int changes = 0;
    std::vector<std::string> heard;

private:
    // Declared last and so destroyed first, while the inventory and the list their handlers write
    // to still exist.
    engine::Subscription _itemChanges, _outOfCoins;
};

TEST_F(InventoryTest, CountsWhatIsAwardedAndSpent) {
    // Zero and negative amounts of coins are refused without an event or a change, which is why
    // the count below is 2: one award and one purchase.
    EXPECT_FALSE(inventory.Add({SkuId::Coins, 0}, Context));
    EXPECT_FALSE(inventory.Add({SkuId::Coins, -5}, Context));
    EXPECT_TRUE(inventory.Add({{SkuId::Coins, 150}, {SkuId::LivesUnlimited, 30}}, Context));
    EXPECT_FALSE(inventory.Consume({SkuId::Coins, 151}, Context));
    EXPECT_TRUE(inventory.Consume({SkuId::Coins, 150}, Context));
    EXPECT_FALSE(inventory.Consume({SkuId::LivesUnlimited, 1}, Context));

    // LivesUnlimited is announced with a delta of 30 but a balance of 0: the inventory passes it
    // on and doesn't store it, so consuming it fails. Asking for 151 coins out of 150 reports "no
    // coins" and leaves the balance alone.
    EXPECT_THAT(heard,
                ElementsAre("Coins 150 -> 150", "LivesUnlimited 30 -> 0", "no coins", "Coins 150 -> 0"));
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(inventory.Count(), 0);
    EXPECT_TRUE(log.Has("[Inventory] Bundle awarded: {Coins=150, LivesUnlimited=30m}"));
    EXPECT_TRUE(log.Has("[Inventory] Not enough balance: {Sku_1=151}"));
    EXPECT_TRUE(log.Has("[Inventory] Sku consume failed: LivesUnlimited=1"));
}

TEST_F(InventoryTest, AnUnlimitedBalanceCanBeSpentAndOutlivesARestart) {
    // A balance of -1 means unlimited. Spending from it succeeds for whatever amount is asked here
    // and leaves it at -1, also after a round trip through the saved form.
    ASSERT_TRUE(inventory.Add(SkuBundle({SkuId::Hammer, -1}), Context));
    EXPECT_TRUE(inventory.Contains(SkuId::Hammer));
    EXPECT_TRUE(HasSkuForAction(inventory, {SkuId::Hammer, 3}));
    EXPECT_TRUE(inventory.Consume({SkuId::Hammer, 1'000'000}, Context));
    inventory.FromDto(ToDto(inventory.SkuItems()));
    EXPECT_EQ(inventory.GetAmount(SkuId::Hammer), -1);
}

TEST_F(InventoryTest, ATradeThatCantBeCompletedTakesNothing) {
    // One more hammer would overflow the largest amount. That trade must fail before the coins are
    // taken, just as one for an empty bundle or one that costs more than the player has.
    inventory.Add(SkuBundle{{SkuId::Coins, 150}, {SkuId::Hammer, INT64_MAX}}, Context);
    EXPECT_FALSE(inventory.Trade({SkuId::Coins, 100}, SkuItem(SkuId::Hammer, 1), Context));
    EXPECT_FALSE(inventory.Trade({SkuId::Coins, 100}, SkuBundle(), Context));
    EXPECT_FALSE(inventory.Trade({SkuId::Coins, 200}, SkuItem(SkuId::Bomb, 1), Context));
    EXPECT_EQ(inventory.SkuItems().ToString(), "{Coins=150, Hammer=9223372036854775807}");

    std::int64_t cost = 0;
    // The price of a trade reaches the listeners of the award: 150 - 100 leaves 50 coins, and
    // CoinCost is 100.
    const auto awarded =
        inventory.ItemAwarded.subscribe([&](const SkuItemAwardedEventArgs& args) { cost = args.CoinCost; });
    EXPECT_TRUE(inventory.Trade({SkuId::Coins, 100}, SkuItem(SkuId::Bomb, 1), Context));
    EXPECT_EQ(inventory.SkuItems().ToString(), "{Coins=50, Hammer=9223372036854775807, Bomb=1}");
    EXPECT_EQ(cost, 100);
}

TEST_F(InventoryTest, AwardsCancelNothingOutAndSurviveTheirListeners) {
    // Amounts that sum up to nothing are awards all the same.
    EXPECT_TRUE(inventory.Add({{SkuId::Hammer, -1}, {SkuId::Bomb, 1}}, Context));
    std::vector<std::string> bundles;
    // This listener awards a shovel while the coins are still being awarded. The inner call runs
    // to its end first, so its bundle is reported before the outer one. The test for Coins keeps
    // the shovel's own award from starting another.
    const auto first = inventory.ItemAwarded.subscribe([&](const SkuItemAwardedEventArgs& args) {
        if (args.Sku == SkuId::Coins) inventory.Add({SkuId::Shovel, 1}, Context);
    });
    const auto second = inventory.BundleAwarded.subscribe(
        [&](const SkuBundleAwardedEventArgs& args) { bundles.push_back(args.Bundle.ToString()); });
    inventory.Add({SkuId::Coins, 5}, Context);
    EXPECT_THAT(bundles, ElementsAre("{Shovel=1}", "{Coins=5}"));
}

TEST_F(InventoryTest, TimedItemsRunOutAndAreFrozenDuringAds) {
    const auto minutesLeft = [&] { return inventory.GetTimer(SkuId::NoAds).totalMinutes(); };
    // Timed amounts are minutes and add up: 60 + 60 = 120, less 30 is 90. Asking for 91 then fails
    // as a whole and takes nothing.
    inventory.Add({SkuId::NoAds, 60}, Context);
    inventory.Add({SkuId::NoAds, 60}, Context);
    EXPECT_EQ(minutesLeft(), 120);
    EXPECT_TRUE(inventory.Consume({SkuId::NoAds, 30}, Context));
    EXPECT_FALSE(inventory.Consume({SkuId::NoAds, 91}, Context));
    EXPECT_EQ(minutesLeft(), 90);

    inventory.FreezeTimers();
    // Ten minutes pass while the timers are frozen; without the freeze 80 would be left. The small
    // tolerance allows for the time the calls themselves take.
    session.step(600);
    inventory.UnfreezeTimers();
    EXPECT_NEAR(minutesLeft(), 90, 0.02);

    session.clock().setUtcNow(Noon().addDays(1));
    EXPECT_FALSE(inventory.Contains(SkuId::NoAds));
    EXPECT_EQ(minutesLeft(), 0);
    // After the timer has run out, new minutes count from now and not from the old end, which
    // would swallow them.
    inventory.Add({SkuId::NoAds, 5}, Context);
    EXPECT_NEAR(minutesLeft(), 5, 0.02);

    inventory.Add(SkuBundle({SkuId::NoAds, -1}), Context);
    // A huge amount on top of an unlimited one must not overflow: the end is held at the last
    // moment a date can express, in the year 9999.
    inventory.Add({SkuId::NoAds, INT64_MAX}, Context);
    EXPECT_EQ(inventory[SkuId::NoAds], 315537897599);
    EXPECT_EQ(inventory.GetSkuTimestamp(SkuId::NoAds).year(), 9999);
}

TEST_F(InventoryTest, LoadsOnlyWhatCanBeKept) {
    // The list holds pairs of id and amount: 6, 3 gives Hammer=3 and 1, 7 gives Coins=7. The pair
    // with amount 0 leaves no entry, and neither does the last 8, which has no amount after it.
    // Loading raises no events, since nothing is being awarded.
    inventory.FromDto({37, 1, 6, 3, 5, 30, 40, 2, 14, 0, 1, 7, 8});
    EXPECT_EQ(inventory.SkuItems().ToString(), "{Coins=7, Hammer=3, NoAds=1m}");
    EXPECT_FALSE(inventory.Contains(SkuId::NoAds)) << "run out, unless the clock is wrong today";
    EXPECT_TRUE(heard.empty());
}

}  // namespace
}  // namespace Kestrova::Tillwick
