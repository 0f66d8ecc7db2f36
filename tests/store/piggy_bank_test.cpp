/*
 * Tests what a piggy bank collects and pays out, and what a VIP subscription adds to level
 * rewards. Messages about completed levels fill the piggy. Buying or breaking it moves the
 * contents to the player and brings the next one, and a refetch must not lose what was added. The
 * VIP test buys a subscription first and then collects the extra reward. Both set up their JSON
 * and the purchase manager before the feature starts.
 */
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "host/api/messages.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/promo_global_cooldown_feature.h"
#include "store/features/vip_benefits_feature.h"
#include "store/shop.h"

namespace Kestrova::Testing {
namespace {

// A piggy starts with sc coins, gains cl for each level and holds at most cap. Its ppo of 1
// matches the gid of the product in PiggyShop, whose id is 7.
constexpr const char* Piggies = R"({"sg": 2, "s": [0], "c": [{"id": 3, "sg": 2, "s": [0], "p": [
    {"cap": 100, "cl": 25, "sc": 40, "ppo": 1}, {"cap": 300, "cl": 30, "sc": 60, "ppo": 1, "r": {"skus": [6, 2]}}]}]})";

struct PiggyShop : Shop {
    explicit PiggyShop(const TemporaryFolder& folder) : Shop(folder) {
        sections.texts["pp"] = R"({"pages": [{"id": 12, "pt": 12, "ppo": [
            {"id": 7, "gid": 1, "pandroid": "com.tillwockpiggy.4", "up": 3.99, "b": {"skus": [6, 1]}}]}]})";
        sections.texts["piggy_bank"] = Piggies;
        services.AddSingleton<Purchasing::IPurchaseManager>(*manager);
        provider.reset();
        followUp.emplace(Provider(), *manager);
        Start();
    }
    void Start() {
        piggies.emplace(Context(), *payments, *manager, nullptr);
        const auto started = piggies->StartAsync({});
        session.runUntil([&] { return started.isDone(); });
        piggies->Update();
    }
    std::optional<Tillwick::PiggyBankFeature> piggies;
};

}  // namespace

TEST(PiggyBank, FillsWithLevelsAndIsBoughtWithAllThatIsInIt) {
    const TemporaryFolder folder;
    PiggyShop shop(folder);
    ASSERT_TRUE(shop.Open());
    // Asks anew each time, because a purchase puts another piggy in place and an old reference
    // would no longer be the current one.
    const auto piggy = [&]() -> Tillwick::PiggyBank& { return *shop.piggies->TryGetPiggy(); };
    ASSERT_TRUE(shop.piggies->TryGetPiggy());
    // 40 + 25 = 65, then 90, then 115 is cut to the cap of 100, where it stays.
    for (const int coins : {65, 90, 100, 100}) {
        Messaging::Messenger::Send(Tillwick::LevelCompletedMessage(1, ""));
        EXPECT_EQ(piggy().Coins(), coins);
    }
    EXPECT_TRUE(piggy().IsFull());

    const std::int64_t before = shop.Coins();
    const auto buying = shop.piggies->PurchaseAsync(piggy(), nullptr);
    ASSERT_TRUE(shop.session.runUntil([&] { return buying.isDone(); }));
    EXPECT_EQ(shop.Coins() - before, 100);
    EXPECT_EQ(shop.player.Inventory().GetSkuAmount(SkuId::Hammer), 1);
    EXPECT_EQ(piggy().Coins(), 60) << "the next one";

    // With a piggy of his own the player pays nothing.
    shop.player.Inventory().Add(SkuItem(SkuId::Piggy, 1), {"Test", "Test"});
    ASSERT_TRUE(shop.piggies->CanBreakForFree());
    // The bundle holds the 60 coins inside and the two hammers of r, but not the hammer that comes
    // with the paid product. So the hammers go from 1 to 3 and the number of payments stays at 1.
    EXPECT_EQ(shop.piggies->BreakForFree(nullptr),
              (SkuBundle{SkuItem(SkuId::Hammer, 2), SkuItem(SkuId::Coins, 60)}));
    EXPECT_EQ(shop.Coins() - before, 160);
    EXPECT_EQ(shop.player.Inventory().GetSkuAmount(SkuId::Hammer), 3);
    EXPECT_EQ(shop.player.Payments().Count(), 1);
    EXPECT_FALSE(shop.piggies->CanBreakForFree());
    // Ordinal counts from 0, so 1 is the second and last piggy in the list.
    EXPECT_EQ(piggy().Ordinal(), 1) << "the last one comes again";

    // The save keeps what came in since.
    piggy().AddCoins(15, nullptr);
    shop.piggies->Update();
    const auto fetched = shop.piggies->RefetchAsync({});
    ASSERT_TRUE(shop.session.runUntil([&] { return fetched.isDone(); }));
    shop.piggies->Update();
    // 60 at the start and 15 added. A refetch that began the piggy again would give 60.
    EXPECT_EQ(piggy().Coins(), 75);
}

TEST(VipBenefits, SubscribersGetMoreForLevels) {
    const TemporaryFolder folder;
    Shop shop(folder);
    shop.sections.texts["vip_benefits"] =
        R"({"sg": 2, "s": [0], "c": [{"id": 1, "sg": 2, "s": [0], "wgm": 1.5, "po": [20]}]})";
    // The manager has to be registered before the provider is renewed and followUp is built from
    // it.
    shop.services.AddSingleton<Purchasing::IPurchaseManager>(*shop.manager);
    shop.provider.reset();
    shop.followUp.emplace(shop.Provider(), *shop.manager);
    Tillwick::PromoGlobalCooldownFeature cooldown(shop.Context());
    Tillwick::VipBenefitsFeature vip(shop.Context(), *shop.payments, *shop.manager, cooldown, shop.player,
                                     nullptr, nullptr);
    const auto started = vip.StartAsync({});
    ASSERT_TRUE(shop.session.runUntil([&] { return started.isDone(); }));
    vip.Update();
    ASSERT_TRUE(shop.Open());
    EXPECT_FALSE(vip.TryGetActiveVipSubscription());
    // 20 is the product listed in po, which makes the purchase count as a VIP subscription.
    ASSERT_TRUE(shop.Buy(20));
    ASSERT_TRUE(vip.TryGetActiveVipSubscription());
    EXPECT_EQ(vip.TryGetActiveVipSubscription()->Id(), 20);
    shop.session.step(0.1);

    const auto extra =
        vip.TryCollectWordGameExtraReward({SkuItem(SkuId::Coins, 25), SkuItem(SkuId::Shovel, 3)}, nullptr);
    ASSERT_TRUE(extra);
    // Only the part above the normal reward is paid, half of it at a wgm of 1.5: 12.5 coins become
    // 13 and 1.5 shovels become 2.
    EXPECT_EQ(*extra, (SkuBundle{SkuItem(SkuId::Coins, 13), SkuItem(SkuId::Shovel, 2)}))
        << "halves are rounded up";
    // The two shovels are the extra alone, since the test never adds the normal three to the
    // inventory.
    EXPECT_EQ(shop.player.Inventory().GetSkuAmount(SkuId::Shovel), 2);
}

}  // namespace Kestrova::Testing
