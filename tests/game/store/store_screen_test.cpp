/*
 * Plays the shop side of the game and compares what the player's balance, inventory and open
 * windows show afterwards. A test starts a RunningGame on a temporary folder, brings the player
 * far enough for the offer it is about, and opens windows by taps, by placements or through the
 * popup manager. Tests that pay with money first run the session until IPurchasingApi is
 * initialized. Where a later run must know about an earlier one, the games share the folder and
 * the earlier one saves before it is destroyed. Expected goods come from soldFor, indexed by
 * product and item.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "platform/services.h"
#include "player/api/save_manager.h"
#include "store/api/boosters_purchasing.h"
#include "store/api/purchasing_api.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/store_promotion_feature.h"
#include "store/features/vip_benefits_feature.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/store_offer_popup.h"
#include "store/screens/store_popup.h"
#include "ui/api/popup_id.h"

using namespace Kestrova;
using Tillwick::AM;

TEST(StoreScreen, ThePlayerBuysFromTheStore) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));

    Tillwick::Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    Hand::savePicture("store_top");
    const std::int64_t before = game.player().Coins();
    game.hand.tap("CompositeBundle/Buy");
    game.hand.wait(1);
    // Entry 1 of a product is compared with coins and entry 6 with hammers. Coins are taken as a
    // difference, but the hammers outright, which holds as long as a new player starts without
    // any.
    EXPECT_EQ(game.player().Coins() - before, soldFor(1)[1]);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), soldFor(1)[6]);
    EXPECT_EQ(game.player().Core().Payments().Count(), 1);
    Hand::savePicture("store_bought");

    game.hand.wait(6);
    Tillwick::Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    game.hand.drag({0, -500}, {0, 700}, 0.2);
    game.hand.wait(1.5);
    Hand::savePicture("store_bottom");
}

// Whoever closes the game each night isn't asked each day.
TEST(StoreScreen, OffersTheSubscriptionOnceAWeek) {
    const TemporaryFolder folder;
    // Plays one run on the shared folder and tells whether the subscription popup showed during
    // it. The days are added to whatever time the new session's clock shows, and the game is gone
    // again on return.
    const auto isOfferedAfter = [&](int days) {
        RunningGame game(folder);
        game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromDays(days));
        // Find gives null until the popup manager exists, so Get has to wait for this. The
        // subscription below must be in place before the farm is visited, or an early offer would
        // go unnoticed.
        game.session.runUntil([] { return AM::Find<Marrowtap::IPopupManager>() != nullptr; });
        bool isOffered = false;
        // The |= keeps a hit even when other popups follow. The handler writes to isOffered by
        // reference, so the flag is declared first and outlives the subscription.
        const auto opened = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe(
            [&](PopupID popup) { isOffered |= popup == PopupID::vip_subscription_offer_popup; });
        EXPECT_TRUE(game.visitFarm(levelsUntil(1160)));
        // Five ways home with a quarter of an hour before each, 75 minutes in all, give the offer
        // several chances if something else greets the player first. Closing the windows clears
        // the way for the next round.
        for (int visits = 0; visits < 5; ++visits) {
            game.pass(engine::TimeSpan::fromMinutes(15));
            AM::Get<Tillwick::PlacementCollection>().Invoke("BackToLobby");
            game.hand.wait(1);
            game.closeWindows();
        }
        // The next call builds its game from the folder alone, so the time of an offer made in
        // this run has to be written before the game is destroyed.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
        return isOffered;
    };
    isOfferedAfter(0);  // only then he counts as somebody who knows the game
    // These runs depend on their order: the offer made here is what keeps the next run quiet, and
    // the last one lies far enough on to be offered again.
    EXPECT_TRUE(isOfferedAfter(1));
    EXPECT_FALSE(isOfferedAfter(2));
    EXPECT_TRUE(isOfferedAfter(6));
}

TEST(StoreScreen, OffersAndThePiggyBankShowWhatTheyHold) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));
    auto& popups = AM::Get<Marrowtap::IPopupManager>();

    auto& offers = AM::Get<Tillwick::StoreOfferFeature>();
    EXPECT_FALSE(offers.TryGetOfferByTrigger("CLOSE_PP")) << "not for new players";
    // This one jump in progress opens both the store offer looked for next and the piggy bank
    // further down.
    game.player().SetLastLevelWon(levelsUntil("piggy_bank"));
    Tillwick::StoreOffer* offer = nullptr;
    // The condition assigns as it tests, so after a successful wait offer points to what was found
    // and can be dereferenced.
    ASSERT_TRUE(
        game.session.runUntil([&] { return (offer = offers.TryGetOfferByTrigger("CLOSE_PP")) != nullptr; }));
    ASSERT_TRUE(offers.TryActivateOffer(*offer, nullptr));
    popups.Show(PopupID::store_offer_popup, Tillwick::Presentation::StoreOfferPopupInData{{}, offer});
    game.hand.wait(1);
    Hand::savePicture("store_offer");
    popups.HidePopupByID(PopupID::store_offer_popup, true);
    game.hand.wait(1);

    auto& piggies = AM::Get<Tillwick::PiggyBankFeature>();
    ASSERT_TRUE(game.session.runUntil([&] { return piggies.TryGetPiggy() != nullptr; }));
    const std::int64_t before = game.player().Coins();
    piggies.TryGetPiggy()->AddCoins(200, nullptr);
    // Read back instead of taken as 200, so the check holds whatever the piggy held before. It
    // must happen before the breaking, since TryGetPiggy is expected to give the piggy with
    // ordinal 1 afterwards.
    const int held = piggies.TryGetPiggy()->Coins();
    popups.Show(PopupID::piggy_bank2_popup);
    game.hand.wait(1);
    Hand::savePicture("store_piggy");
    // Paying doesn't break the piggy yet: the coins come after a second tap, on the piggy itself.
    game.hand.tap("PiggyBank/Buy");
    game.hand.wait(1);
    Hand::savePicture("store_piggy_to_break");
    game.hand.tap("PiggyBreak/Piggy");
    game.hand.wait(0.9);
    Hand::savePicture("store_piggy_broken");
    game.hand.wait(2);
    EXPECT_TRUE(popups.HasActivePopup(PopupID::welcome_back_gift));
    EXPECT_EQ(game.player().Coins() - before, held) << "it can always be broken";
    EXPECT_EQ(piggies.TryGetPiggy()->Ordinal(), 1);

    game.hand.wait(6);
    auto& personal = AM::Get<Tillwick::PersonalOfferFeature>();
    AM::Get<Tillwick::PlacementCollection>().Invoke("OutOfCoins");
    ASSERT_TRUE(game.session.runUntil([&] { return popups.HasActivePopup(PopupID::personal_offer); }));
    // Asserted, not just expected, because the next line dereferences the result.
    ASSERT_TRUE(personal.TryGetActiveOffer(0));
    EXPECT_TRUE(personal.HasPicture(*personal.TryGetActiveOffer(0)));
    game.hand.wait(1.5);
    Hand::savePicture("store_personal");
    game.hand.tap("PersonalOffer/CloseButton");
    game.hand.wait(2);
    EXPECT_FALSE(popups.HasActivePopups()) << "one offer is enough for who lacks coins";
    popups.Show(PopupID::vip_subscription_offer_popup);
    game.hand.wait(1);
    Hand::savePicture("store_vip");
    // The card chooses the plan and Buy takes the chosen one, so the subscription checked below
    // must be the yearly product.
    game.hand.tap("Plan3/Card");
    game.hand.wait(1);
    Hand::savePicture("store_vip_tile");
    game.hand.tap("VipOffer/Buy");
    game.hand.wait(1);
    EXPECT_EQ(AM::Get<Tillwick::VipBenefitsFeature>().TryGetActiveVipSubscription()->ProductId(),
              "com.tillwickvipsub.yearly");
}

TEST(StoreScreen, TheFarmLeadsToTheStoreAndTheOffers) {
    const TemporaryFolder folder;
    {
        // The inner block destroys this game before the second one opens the same folder. It
        // prepares a player who is far enough for the piggy bank but hasn't been shown it yet.
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        EXPECT_FALSE(AM::Get<Tillwick::PiggyBankFeature>().TryGetPiggy()) << "not for new players";
        game.player().SetLastLevelWon(levelsUntil("piggy_bank"));
        game.knowLevelButtons();
        game.knowDailyChase();
        AM::Get<Tillwick::PersonalOfferFeature>().TryGetOffer(Tillwick::PersonalOfferTrigger::OutOfCoins,
                                                              nullptr);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    // Can be asked before the popup manager exists; that counts as closed.
    const auto isOpen = [](PopupID popup) {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return popups && popups->HasActivePopup(popup);
    };
    game.passDailyBonus();
    // The daily bonus was enough for a greeting: offers wait for the next way home.
    game.closeWindows();
    // On a way home on which nothing else greets him.
    for (int times = 0; times < 8 && !isOpen(PopupID::piggy_bank2_popup); ++times) {
        // Closing comes at the start of a round so that a piggy popup found at its end stays open.
        // If it shows in the third round, the loop condition stops before a fourth could close it,
        // and the assertion below still sees it.
        game.closeWindows();
        AM::Get<Tillwick::PlacementCollection>().Invoke("BackToLobby");
        game.hand.wait(1.5);
    }
    ASSERT_TRUE(isOpen(PopupID::piggy_bank2_popup)) << "it introduces itself";
    game.hand.wait(1);
    game.hand.tap("PiggyBank/CloseButton");
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    game.passStory();
    game.hand.wait(1);
    Hand::savePicture("store_farm");
    game.hand.tap("FarmHud/Coins/More");
    game.hand.wait(1);
    EXPECT_TRUE(isOpen(PopupID::store));
}

TEST(StoreScreen, WhatIsSoldWithSomethingOnTop) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));
    auto& inventory = game.player().UserInventory();
    game.player().SetLastLevelWon(9);
    auto& promotions = AM::Get<Tillwick::StorePromotionFeature>();
    ASSERT_TRUE(game.session.runUntil(
        [&] { return promotions.TryGetPromotion(Tillwick::StorePromotionTrigger::Store) != nullptr; }));

    // Every second time it stands at the head of the store.
    for (const bool isShown : {false, true}) {
        AM::Get<Marrowtap::IPopupManager>().Show(PopupID::store);
        game.hand.wait(1.5);
        // The Promotion node is there both times, and just its active state differs: off at the
        // first opening, on at the second.
        EXPECT_EQ(Hand::find("Store/Content").find("Promotion")->isActive(), isShown);
        // Leaves the store open with the promotion in view, as the taps below need it.
        if (isShown) break;
        game.hand.tap("Store/CloseButton");
        game.hand.wait(1);
    }
    game.hand.tap("Promotion/Panel1/Items/Chest");
    game.hand.wait(0.5);
    Hand::savePicture("store_promotion");
    // A tap beside the tooltip puts it away before the dots are used.
    game.hand.tap("PrizeTooltip/Around");
    game.hand.wait(0.5);
    game.hand.tap("Promotion/Dots/Dot2");
    game.hand.wait(0.5);
    Hand::savePicture("store_promotion_next");
    // Back to the first panel, because that is the one bought below.
    game.hand.tap("Promotion/Dots/Dot1");
    game.hand.wait(0.5);
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("Promotion/Panel1/Buy");
    game.hand.wait(1.5);
    // The promotion pays the coins of product 701 unchanged; what lies on top is two hammers more
    // than soldFor names.
    EXPECT_EQ(game.player().Coins() - coins, soldFor(701)[1]);
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::Hammer), soldFor(701)[6] + 2) << "two on top";
    // The promotion just bought drops out of the list, which leaves one for this trigger.
    EXPECT_EQ(promotions.GetOffers(Tillwick::StorePromotionTrigger::Store).size(), 1u);
    ASSERT_TRUE(game.session.runUntil(
        [] { return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::product_purchased); }));
    game.hand.wait(0.6);
    Hand::savePicture("store_product_purchased");

    // Who has run out of a booster is offered packs of it.
    game.hand.wait(3);
    auto& packs = AM::Get<Tillwick::IBoostersPurchasingFeature>();
    // Noted before the first pack, and both wand checks below count from here.
    const std::int64_t wands = inventory.GetSkuAmount(SkuId::MagicWand);
    EXPECT_FALSE(packs.TryOffer(SkuId::Hammer, "", ""));
    ASSERT_TRUE(packs.TryOffer(SkuId::MagicWand, "Magic wand", "Uncovers a word of your choice."));
    game.hand.wait(1);
    Hand::savePicture("store_booster_packs");
    game.hand.tap("Pack1/Coins");
    game.hand.wait(6);
    // The balance was noted before the promotion was bought, so both deals are in it: its coins
    // came in and 80 went out for the first pack.
    EXPECT_EQ(game.player().Coins() - coins, soldFor(701)[1] - 80);
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::MagicWand) - wands, 1);
    packs.TryOffer(SkuId::MagicWand, "Magic wand", "");
    game.hand.wait(1);
    game.hand.tap("Pack3/Money");
    game.hand.wait(1);
    // One wand from the pack paid with coins, plus entry 17 of product 801 from the pack paid with
    // money.
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::MagicWand) - wands, 1 + soldFor(801)[17]);
}

TEST(StoreScreen, OnMarketDaysAChestCostsLess) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Set before the game runs up to its level, so that the price depends on this fixed day and
    // not on the day the test is run.
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 6, 9));
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));
    Tillwick::Presentation::OpenStoreButton::OpenStore();
    EXPECT_TRUE(game.session.runUntil([] { return Hand::sees("Store/Header"); }));
    game.hand.wait(1);
    Hand::savePicture("store_market_days");
    std::string price;
    const engine::Node& rows = Hand::find("Store/Rows");
    for (int i = 0; i < rows.childCount(); ++i) {
        // Rows without a Name are passed over. If no row carries the wanted title, price stays
        // empty and the expectation fails.
        const engine::Node* name = rows.child(i)->find("Name");
        if (name && name->get<engine::Text>()->text() == "Gardener's Basket")
            price = rows.child(i)->find("Buy")->getInChildren<engine::Text>()->text();
    }
    EXPECT_EQ(price, "$7.99");
}

TEST(StoreScreen, AnOfferBreaksAFullPiggyForLess) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("piggy_bank")));
    auto& piggies = AM::Get<Tillwick::PiggyBankFeature>();
    ASSERT_TRUE(game.session.runUntil(
        [&] { return piggies.TryGetPiggy() && AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));
    const int full = piggies.TryGetPiggy()->Capacity();
    // Adds a whole capacity to whatever the piggy already holds. The check at the end still
    // expects exactly full, so coins beyond the capacity must not count.
    piggies.TryGetPiggy()->AddCoins(full, nullptr);
    AM::Get<Tillwick::PlacementCollection>().Invoke("LevelCompleted");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("PersonalOffer/Buy"); }));
    game.hand.wait(1);
    Hand::savePicture("store_piggy_offer");
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("PersonalOffer/Buy");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("PiggyBank/Buy"); }))
        << "it can be broken at once";
    game.hand.wait(1);
    game.hand.tap("PiggyBank/Buy");
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins(), coins + full);
    // Buying the offer allowed one breaking, and this piggy has used it up; nothing may be left
    // over for the next.
    EXPECT_FALSE(piggies.CanBreakForFree());
}

TEST(StoreScreen, AWoodpeckerEarnedWithAVideoFliesAtOnce) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.jumpToLevel(15));
    auto& inventory = game.player().UserInventory();
    const std::int64_t had = inventory.GetSkuAmount(SkuId::InGamePecker);
    // The button leads to the packs when no woodpecker is left, so the stock is emptied first.
    // With none in stock there is nothing to consume.
    if (had > 0) inventory.Consume({SkuId::InGamePecker, had}, {"Test", "Test"});
    game.hand.wait(0.5);
    game.hand.tap("PeckerButton");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("BoostersPurchasing/Pack1"); }));
    game.hand.wait(1);
    Hand::savePicture("store_woodpecker_packs");
    game.hand.tap("Pack1/Video");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/FullScreen"); }));
    // Back pressed this early must neither close the packs underneath nor end the video, whose
    // close button is still to come.
    game.hand.pressBack();
    game.hand.wait(1);
    EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::boostersPurchasing_popup))
        << "it lies below the video";
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); }));
    game.hand.wait(11);
    game.hand.pressBack();
    game.hand.wait(3);
    Hand::savePicture("store_woodpecker_used");
    // The stock was emptied above and is empty again: the earned woodpecker was used without a
    // second tap on PeckerButton.
    EXPECT_EQ(inventory.GetSkuAmount(SkuId::InGamePecker), 0) << "used";
    EXPECT_FALSE(Hand::sees("BoostersPurchasing/Pack1"));
}
