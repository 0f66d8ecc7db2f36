/*
 * Tests the timing rules of three kinds of offers against a shop without screens: when one
 * appears, what keeps another back, and when it ends. Each test writes its catalogue and campaigns
 * as JSON into the shop's sections before it starts the feature, because the feature is built on
 * them. After that the tests move the session's clock by hand and ask the feature again what is on
 * offer. OfferShop adds the store offers and the shared cooldown to Shop, while the other tests
 * build their feature themselves.
 */
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "store/features/personal_offer_feature.h"
#include "store/features/promo_global_cooldown_feature.h"
#include "store/features/store_offer_feature.h"
#include "store/features/store_promotion_feature.h"
#include "store/shop.h"

namespace Kestrova::Testing {

// A shop with store offers and the cooldown they depend on, both started and updated by the time
// the constructor returns.
struct OfferShop : Shop {
    explicit OfferShop(const TemporaryFolder& folder) : Shop(folder) {
        // Each pair in skus is an item and an amount: [1, 250] arrives as 250 coins and [6, 5] as
        // five hammers. The campaigns below name these products in ppo. Campaign 7 asks for 99,
        // which isn't in the catalogue, so it can never be offered.
        sections.texts["pp"] = R"({"pages": [{"id": 13, "pt": 13, "ppo": [
            {"id": 1, "gid": 1, "pandroid": "com.tillwickmp.3", "up": 2.99, "b": {"skus": [1, 250]}},
            {"id": 2, "gid": 2, "pandroid": "com.tillwickmp.4", "up": 3.99, "b": {"skus": [6, 5]}}]}]})";
        sections.texts["promoGlobalCooldown"] =
            R"({"sg": 2, "s": [0], "c": [{"id": 1, "sg": 2, "s": [0], "cds": 60, "cdls": 2}]})";
        sections.texts["store_po"] = R"({"sg": 2, "s": [0], "c": [
            {"id": 5, "sg": 2, "s": [0], "t": [{"id": "CLOSE_PP"}], "d": 3600, "sis": true, "sil": true, "ppo": 1, "r": 2},
            {"id": 6, "sg": 2, "s": [0], "t": [{"id": "EVERY_X_LEVELS", "xi": 3}], "d": 600, "sis": true, "ppo": 2, "r": 1},
            {"id": 7, "sg": 2, "s": [0], "t": [{"id": "LOGIN"}], "d": 600, "ppo": 99, "r": 1}]})";
        // The order counts: the manager is registered first, then the old provider is dropped, and
        // only then is followUp built from Provider().
        services.AddSingleton<Purchasing::IPurchaseManager>(*manager);
        provider.reset();
        followUp.emplace(Provider(), *manager);
        cooldown.emplace(Context());
        offers.emplace(Context(), *payments, *manager, *cooldown, player, nullptr, "[0,5]");
        // The cooldown starts first and gets its updates before the offers start, as they are
        // built on it.
        for (Features::IFeature* feature :
             {static_cast<Features::IFeature*>(&*cooldown), static_cast<Features::IFeature*>(&*offers)}) {
            const auto started = feature->StartAsync({});
            session.runUntil([&] { return started.isDone(); });
            Update();
        }
    }
    // Three rounds of 0.2 seconds, so that work spread over several steps can finish. The cooldown
    // goes first in each round, so the offers see its newest state.
    void Update() {
        for (int i = 0; i < 3; ++i) {
            session.step(0.2);
            cooldown->Update();
            if (offers) offers->Update();
        }
    }
    // Declared before offers, which is built with it, so that offers is destroyed first.
    std::optional<Tillwick::PromoGlobalCooldownFeature> cooldown;
    std::optional<Tillwick::StoreOfferFeature> offers;
};

TEST(StoreOffers, AppearAtTheirMomentAndEndWhenBoughtOrLate) {
    const TemporaryFolder folder;
    OfferShop shop(folder);
    ASSERT_TRUE(shop.Open());
    ASSERT_TRUE(shop.offers->IsInitializedAndEnabled());
    EXPECT_FALSE(shop.offers->TryGetOfferByTrigger("LOGIN")) << "nothing to buy";

    // Getting an offer by its trigger doesn't list it yet. It counts as running only from
    // TryActivateOffer on.
    Tillwick::StoreOffer* offer = shop.offers->TryGetOfferByTrigger("CLOSE_PP");
    ASSERT_TRUE(offer);
    EXPECT_TRUE(shop.offers->GetStoreOffers(nullptr).empty()) << "nobody has seen it";
    ASSERT_TRUE(shop.offers->TryActivateOffer(*offer, nullptr));
    EXPECT_EQ(shop.offers->GetStoreOffers(nullptr).size(), 1u);
    EXPECT_EQ(shop.offers->TryGetLastLobbyOffer(), offer);

    // Another promotion has to wait for two levels and a minute; what waits doesn't count.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(shop.offers->TryGetOfferByTrigger("EVERY_X_LEVELS"));
    // 61 seconds pass the 60 of cds, and the two messages meet the 2 of cdls. Both are needed
    // before the next offer may come.
    shop.session.step(61);
    for (int i = 0; i < 2; ++i) Messaging::Messenger::Send(Tillwick::LevelStartedMessage(i, ""));
    Tillwick::StoreOffer* second = shop.offers->TryGetOfferByTrigger("EVERY_X_LEVELS");
    ASSERT_TRUE(second);
    ASSERT_TRUE(shop.offers->TryActivateOffer(*second, nullptr));
    EXPECT_EQ(shop.offers->GetStoreOffers(nullptr).front(), second) << "the more urgent one";

    const std::int64_t before = shop.Coins();
    const auto buying = shop.offers->PurchaseAsync(*offer, nullptr);
    ASSERT_TRUE(shop.session.runUntil([&] { return buying.isDone(); }));
    EXPECT_EQ(shop.Coins() - before, 250);
    EXPECT_EQ(shop.offers->GetStoreOffers(nullptr).size(), 1u);
    // The second offer is still running, but only campaign 5 has sil set, and that one has just
    // been bought.
    EXPECT_FALSE(shop.offers->TryGetLastLobbyOffer());

    // The second runs out while the player is paying: he gets it all the same.
    const auto late = shop.offers->PurchaseAsync(*second, nullptr);
    // The purchase has begun but isn't finished. Eleven minutes exceed the 600 seconds of campaign
    // 6, and Update lets the feature notice that before the payment comes through.
    shop.session.clock().setUtcNow(shop.session.clock().utcNow() + engine::TimeSpan::fromMinutes(11));
    shop.offers->Update();
    ASSERT_TRUE(shop.session.runUntil([&] { return late.isDone(); }));
    EXPECT_EQ(shop.player.Inventory().GetSkuAmount(SkuId::Hammer), 5);
}

TEST(StoreOffers, TheCooldownIsThatOfTheFirstSegment) {
    FeatureWorld world;
    world.Join(12, 9);
    const auto minutes = [&](const char* text) {
        return Tillwick::StoreOfferFeature::ParseTriggerCooldown(text, *world.segments.Query()).minutes();
    };
    // The pair for 12 wins although it stands second, so the player's segments set the order and
    // not the text. With no pair for 12 the one for 0 counts, and if none fits it's five minutes.
    EXPECT_EQ(minutes("[0,7][12,30]"), 30);
    EXPECT_EQ(minutes("[0,7]"), 7);
    EXPECT_EQ(minutes("[44,7]"), 5);
    EXPECT_EQ(minutes(""), 5);
}

TEST(PersonalOffers, OneOfAGroupRunsAtATimeAndRestsAfterwards) {
    const TemporaryFolder folder;
    Shop shop(folder);
    shop.sections.texts["pp"] = R"({"pages": [{"id": 2, "pt": 2, "ppo": [
        {"id": 1, "gid": 1, "pandroid": "com.tillwockpob.2", "b": {"skus": [1, 300]}},
        {"id": 2, "gid": 2, "pandroid": "com.tillwockpob.3", "b": {"skus": [1, 400]}}]}]})";
    // Campaigns 1 and 2 share group 0, so they exclude each other. Campaign 3 has the trigger of
    // campaign 2 but its own group, so the empty answers to StoreClose below also show that it
    // isn't offered.
    shop.sections.texts["po"] = R"({"sg": 2, "s": [0], "c": [
        {"id": 1, "sg": 2, "s": [0], "gid": 0, "tr": 2, "tt": 30, "tc": 60, "ppo": 1, "r": 1},
        {"id": 2, "sg": 2, "s": [0], "gid": 0, "tr": 4, "tt": 30, "tc": 60, "ppo": 2, "r": 2},
        {"id": 3, "sg": 2, "s": [0], "gid": 5, "tr": 4, "l": 9, "tt": 30, "ppo": 2}]})";
    shop.Join(51);
    // Builds a new feature over the same shop, so whatever a second call still knows must have
    // come from the shop's saved state.
    const auto start = [&] {
        auto feature = std::make_unique<Tillwick::PersonalOfferFeature>(shop.Context(), *shop.payments,
                                                                        *shop.manager, nullptr);
        const auto started = feature->StartAsync({});
        shop.session.runUntil([&] { return started.isDone(); });
        return feature;
    };
    // Moves only the clock and steps nothing, so the next question to the feature has to take the
    // new time into account by itself.
    const auto pass = [&](double minutes) {
        shop.session.clock().setUtcNow(shop.session.clock().utcNow() +
                                       engine::TimeSpan::fromMinutes(minutes));
    };
    using Trigger = Tillwick::PersonalOfferTrigger;
    auto offers = start();
    ASSERT_TRUE(shop.Open());
    Tillwick::PersonalOffer* offer = offers->TryGetOffer(Trigger::OutOfCoins, nullptr);
    ASSERT_TRUE(offer);
    EXPECT_EQ(offers->TryGetActiveOffer(0), offer);
    EXPECT_FALSE(offers->TryGetOffer(Trigger::OutOfCoins, nullptr)) << "the player has seen it";
    EXPECT_FALSE(offers->TryGetOffer(Trigger::StoreClose, nullptr)) << "another one of the group runs";

    // The purchase ends the offer at once and the group's rest begins. 45 minutes are short of the
    // 60 in tc, while 45 + 20 = 65 are past it.
    ASSERT_TRUE(shop.Buy(1));
    EXPECT_FALSE(offers->TryGetActiveOffer(0));
    pass(45);
    EXPECT_FALSE(offers->TryGetOffer(Trigger::StoreClose, nullptr)) << "the group rests";
    pass(20);
    Tillwick::PersonalOffer* other = offers->TryGetOffer(Trigger::StoreClose, nullptr);
    ASSERT_TRUE(other);
    EXPECT_EQ(other->Id(), 2);

    // It goes on after a restart, and never comes again.
    shop.manager->SetConsumer(PaymentPageTypes::PO, nullptr);
    // The new feature is complete before the assignment deletes the old one, so both exist for a
    // moment. The consumer for PO was cleared beforehand.
    offers = start();
    ASSERT_TRUE(offers->TryGetActiveOffer(0));
    EXPECT_EQ(offers->TryGetActiveOffer(0)->Id(), 2);
    // By now both the offer's time and the group's rest are over, so only its having been shown
    // before can keep it away.
    pass(500);
    EXPECT_FALSE(offers->TryGetOffer(Trigger::StoreClose, nullptr));
}

TEST(StorePromotions, OneWhoseTimeIsUpMakesRoomForTheNext) {
    const TemporaryFolder folder;
    Shop shop(folder);
    shop.Join(296);
    // Unix seconds as text, ready to be put into the JSON. It counts from the clock's present
    // time, so the end times must be written before the clock is moved.
    const auto inHours = [&](int hours) {
        return std::to_string(shop.session.clock().utcNow().toUnixSeconds() + hours * 3600);
    };
    shop.sections.texts["pp"] = R"({"pages": [{"id": 7, "pt": 7, "ppo": [
        {"id": 1, "gid": 1, "pandroid": "com.tillwickppc.2", "b": {"skus": [1, 300]}}]}]})";
    shop.sections.texts["storePromotion"] = R"({"sg": 2, "s": [0], "c": [
        {"id": 1, "sg": 2, "s": [0], "et": )" +
                                            inHours(1) + R"(, "p": [{"id": 1, "apc": 1, "ppoid": 1}]},
        {"id": 2, "sg": 2, "s": [0], "et": )" +
                                            inHours(9) + R"(, "p": [{"id": 1, "apc": 2, "ppoid": 1}]}]})";
    Tillwick::StorePromotionFeature feature(shop.Context(), *shop.payments, *shop.manager, nullptr);
    const auto started = feature.StartAsync({});
    ASSERT_TRUE(shop.session.runUntil([&] { return started.isDone(); }));
    // 0 stands for no promotion, which is clear because the ids here start at 1.
    const auto current = [&] {
        const auto* promotion = feature.TryGetPromotion(Tillwick::StorePromotionTrigger::Store);
        return promotion ? promotion->Id() : 0;
    };
    EXPECT_EQ(current(), 1);
    // Two hours in, promotion 1 has ended after its one hour and promotion 2 has seven left. The
    // later step makes it eleven hours, past the end of both.
    shop.session.clock().setUtcNow(shop.session.clock().utcNow() + engine::TimeSpan::fromHours(2));
    EXPECT_EQ(current(), 2);
    const auto offers = feature.GetOffers(Tillwick::StorePromotionTrigger::Store);
    ASSERT_EQ(offers.size(), 1u);
    // This is the apc of promotion 2. Promotion 1 has 1 there, so the number also shows whose
    // offers these are.
    EXPECT_EQ(offers.front().Left, 2);
    shop.session.clock().setUtcNow(shop.session.clock().utcNow() + engine::TimeSpan::fromHours(9));
    EXPECT_EQ(current(), 0);
}

}  // namespace Kestrova::Testing
