/*
 * Takes one player through a booster campaign and checks when a booster can be activated: within
 * its range of levels, which also brings a gift, or by owning it. The steps share one inventory,
 * so the expectations build on the ones before.
 */
#include <gtest/gtest.h>

#include "features/support.h"
#include "rewards/boosters/in_game_boosters_feature.h"

using Kestrova::SkuId;
using Kestrova::Testing::FeatureWorld;
using Kestrova::Tillwick::InGameBoostersFeature;

// A hammer for levels 5 to 10, three of them as a gift.
TEST(LevelBoosters, BecomeThePlayersByLevelOrByOwning) {
    FeatureWorld world;
    world.sections.texts["inGameBoosters"] =
        R"({"sg": 1, "c": [{"id": 1, "sg": 1, "bs": [{"bt": 0, "minl": 5, "maxl": 10, "fra": 3, "ibp": 25, "itr": true}]}]})";
    InGameBoostersFeature boosters(world.Context());
    const engine::Task<void> started = boosters.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
    auto& inventory = world.player.Inventory();

    EXPECT_FALSE(boosters.TryActivateBooster(SkuId::Hammer, 4));
    EXPECT_FALSE(boosters.TryGetActiveBooster(SkuId::Hammer));
    // Level 5 is the first in the range and brings the three hammers; activating takes none away.
    EXPECT_TRUE(boosters.TryActivateBooster(SkuId::Hammer, 5));
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Hammer), 3);
    EXPECT_TRUE(boosters.TryActivateBooster(SkuId::Hammer, 11)) << "it stays his";
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Hammer), 3) << "the gift comes once";
    ASSERT_TRUE(boosters.TryGetActiveBooster(SkuId::Hammer));
    EXPECT_TRUE(boosters.TryGetActiveBooster(SkuId::Hammer)->isTutorialRequired);

    // 24 coins are one short of the price of 25, which counts on a player who begins without
    // coins.
    inventory.Add({SkuId::Coins, 24}, {"Test", "Test"});
    EXPECT_FALSE(boosters.TryInstantBuyBooster(SkuId::Hammer));
    inventory.Add({SkuId::Coins, 1}, {"Test", "Test"});
    EXPECT_TRUE(boosters.TryInstantBuyBooster(SkuId::Hammer));

    EXPECT_FALSE(boosters.TryActivateBooster(SkuId::Bomb, 20)) << "not in the campaign";
    inventory.Add({SkuId::Bomb, 1}, {"Test", "Test"});
    EXPECT_TRUE(boosters.TryActivateBooster(SkuId::Bomb, 20));
    // With none left, just the earlier ownership can let the bomb through.
    inventory.Consume({SkuId::Bomb, 1}, {"Test", "Test"});
    EXPECT_TRUE(boosters.TryActivateBooster(SkuId::Bomb, 20)) << "also when the last one is used up";
}
