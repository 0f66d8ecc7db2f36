/*
 * Exercises a bundle of SKU amounts: adding and removing, the order of entries, their JSON and
 * text forms, and the filters that swap one item for another. Amounts below zero carry meaning: -1
 * is unlimited and -2 is undefined, so plain arithmetic does not apply to them. Most tests compare
 * the bundle's text, which shows content and order at once.
 */
#include "player/api/sku_bundle.h"

#include <gtest/gtest.h>

#include "engine/base/error.h"
#include "engine/base/record.h"
#include "engine/base/session.h"
#include "player/api/sku_catalog.h"

namespace Kestrova {
namespace {

constexpr std::int64_t Largest = INT64_MAX;

TEST(SkuBundle, AmountsFollowTheirRules) {
    struct Case {
        const char* what;
        std::int64_t held, change;
        bool answer;
        std::int64_t left;
    };
    // The held amount comes first, then the change. 1 with -2 would sum to -1, which reads as
    // unlimited, so it ends at 0 instead. A refused change, such as -3 or 0, leaves the amount
    // alone.
    for (const Case& c : std::initializer_list<Case>{
             {"sums up", 10, 5, true, 15},
             {"unlimited stays", -1, 5, true, -1},
             {"unlimited absorbs", 5, -1, true, -1},
             {"undefined subtracts", 10, -2, true, 8},
             {"a sum never becomes unlimited", 1, -2, true, 0},
             {"a sum never leaves a zero entry", 2, -2, true, 0},
             {"too low an amount", 5, -3, false, 5},
             {"nothing", 5, 0, false, 5},
         }) {
        SkuBundle bundle;
        bundle.SetSkuAmount(SkuId::Coins, c.held);
        EXPECT_EQ(bundle.Add(SkuId::Coins, c.change), c.answer) << c.what;
        EXPECT_EQ(bundle.GetSkuAmount(SkuId::Coins), c.left) << c.what;
        // The comparison yields 0 or 1, so an amount of zero must leave no entry behind.
        EXPECT_EQ(bundle.Count(), c.left != 0) << c.what;
    }
    // Unlimited and undefined stocks satisfy a request without shrinking, while a finite count
    // can't satisfy a request for unlimited.
    for (const Case& c : std::initializer_list<Case>{
             {"part of it", 5, 3, true, 2},
             {"all of it", 5, 5, true, 0},
             {"more than there is", 3, 5, false, 3},
             {"from unlimited", -1, 5, true, -1},
             {"unlimited from a count", 5, -1, false, 5},
             {"undefined from unlimited", -1, -2, true, -1},
             {"from undefined", -2, 5, true, -2},
         }) {
        SkuBundle bundle;
        bundle.SetSkuAmount(SkuId::Coins, c.held);
        EXPECT_EQ(bundle.Contains(SkuItem(SkuId::Coins, c.change)), c.answer) << c.what;
        EXPECT_EQ(bundle.Remove(SkuItem(SkuId::Coins, c.change)), c.answer) << c.what;
        EXPECT_EQ(bundle.GetSkuAmount(SkuId::Coins), c.left) << c.what;
    }

    // One more than the largest 64-bit amount throws, and the held amount stays as it was.
    SkuBundle full(SkuItem(SkuId::Coins, Largest));
    EXPECT_THROW(full.Add(SkuId::Coins, 1), engine::Error);
    EXPECT_EQ(full.GetSkuAmount(SkuId::Coins), Largest);
}

TEST(SkuBundle, UniqueItemsKeepTheirInstances) {
    // For Tile the number names an instance and is not summed: 7 given twice is kept once, and 7
    // stays before 3 in order of arrival.
    SkuBundle bundle{{SkuId::Tile, 7}, {SkuId::Coins, 1}, {SkuId::Tile, 3}, {SkuId::Tile, 7}};
    EXPECT_EQ(bundle.ToString(), "{Coins=1, Tile=7, Tile=3}");

    SkuBundle less = bundle;
    EXPECT_TRUE(less.Remove(SkuItem(SkuId::Tile, 7)));
    EXPECT_EQ(less.ToString(), "{Coins=1, Tile=3}");

    // Setting an amount replaces all instances of a unique item with the one given.
    EXPECT_TRUE(bundle.SetSkuAmount(SkuId::Tile, 9));
    EXPECT_EQ(bundle.ToString(), "{Coins=1, Tile=9}");
}

TEST(SkuBundle, HoldsAnyNumberOfItemsInOrder) {
    SkuBundle bundle;
    for (int id = 40; id >= 1; --id) bundle.Add(static_cast<SkuId>(id), id);
    for (int id = 1; id <= 30; ++id) bundle.Remove(static_cast<SkuId>(id));
    const SkuBundle copy = bundle;
    ASSERT_EQ(copy.Count(), 10);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(copy.ElementAt(i), SkuItem(static_cast<SkuId>(31 + i), 31 + i));

    bundle.Clear();
    bundle.Add(SkuId::Coins, 5);
    EXPECT_EQ(bundle, SkuBundle(SkuItem(SkuId::Coins, 5)));
    EXPECT_EQ(copy.Count(), 10);
}

TEST(SkuBundle, HasAWireFormAndAText) {
    // The array is a flat run of id and amount pairs. Coins come as 5 and 7 and add up to 12,
    // while the pairs with ids 70000 and -1 are dropped.
    const SkuBundle read = engine::fromJson<SkuBundle>("{\"skus\":[1,5,70000,3,1,7,37,60,40,-1,5,-1,14]}");
    EXPECT_EQ(read.ToString(), "{Coins=12, LivesUnlimited=∞, NoAds=60m, SKU_40=-1}");
    EXPECT_EQ(engine::toJson(read), "{\"skus\":[1,12,5,-1,37,60,40,-1]}");
    EXPECT_EQ(engine::toJson(SkuBundle()), "{\"skus\":null}");
    EXPECT_EQ(engine::fromJson<SkuBundle>("{\"skus\":null}"), SkuBundle());
}

TEST(SkuBundle, FiltersReplaceEventItems) {
    struct Letter final : ISkuFilter {
        void Apply(SkuBundle& bundle) override {
            bundle.Remove(SkuId::WeeklyBonusLetter);
            // The 20 coins are given once, not for each of the four letters: 1 + 20 = 21.
            bundle.Add(SkuId::Coins, 20);
        }
    };
    engine::Session session;
    SkuCatalog::SetFilter(SkuId::WeeklyBonusLetter, std::make_shared<Letter>());
    const SkuBundle bundle{{SkuId::Coins, 1}, {SkuId::WeeklyBonusLetter, 4}};
    EXPECT_EQ(bundle.Filtered().ToString(), "{Coins=21}");
    EXPECT_EQ(bundle.Count(), 2);
}

}  // namespace
}  // namespace Kestrova
