/*
 * Plays the running game through a hand that taps on named nodes, and checks what the player owns
 * afterwards. Each test waits for level 1 first, and those that buy also wait until purchasing is
 * initialized. Popups are opened by their button or directly through the popup manager, and get
 * time to appear before a picture or a tap. The last test ends one game and starts another on the
 * same folder to see what the save brings about.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "platform/services.h"
#include "store/api/purchasing_api.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/vip_benefits_feature.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/store_offer_popup.h"
#include "store/screens/store_popup.h"

using namespace Kestrova;
using Tillwick::AM;

TEST(StoreScreen, ThePlayerBuysFromTheStore) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // Purchasing starts up on its own beside the level, so reaching level 1 doesn't mean that it
    // is ready.
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));

    Tillwick::Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    Hand::savePicture("store_top");
    // Coins are compared with this balance, the hammers below with 3 outright: a new player has
    // none.
    const std::int64_t before = game.player().Coins();
    game.hand.tap("CompositeBundle/Buy");
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins() - before, 300);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), 3);
    EXPECT_EQ(game.player().Core().Payments().Count(), 1);
    Hand::savePicture("store_bought");

    game.hand.wait(6);
    Tillwick::Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    // Drags the list 1200 units upwards in a fifth of a second; the wait lets it come to rest at
    // its lower end.
    game.hand.drag({0, -500}, {0, 700}, 0.2);
    game.hand.wait(1.5);
    Hand::savePicture("store_bottom");
}

TEST(StoreScreen, OffersAndThePiggyBankShowWhatTheyHold) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Tillwick::IPurchasingApi>().IsInitialized(); }));
    auto& popups = AM::Get<Marrowtap::IPopupManager>();

    auto& offers = AM::Get<Tillwick::StoreOfferFeature>();
    Tillwick::StoreOffer* offer = offers.TryGetOfferByTrigger("CLOSE_PP");
    ASSERT_TRUE(offer);
    // The offer is activated before its popup is shown. Both steps need the pointer, hence the
    // assertion above.
    ASSERT_TRUE(offers.TryActivateOffer(*offer, nullptr));
    popups.Show(PopupID::store_offer_popup, Tillwick::Presentation::StoreOfferPopupInData{{}, offer});
    game.hand.wait(1);
    Hand::savePicture("store_offer");
    popups.HidePopupByID(PopupID::store_offer_popup, true);
    game.hand.wait(1);

    // A new player has no piggy bank, so some levels are counted as won. It doesn't have to be
    // there at once, which is why the next lines wait for it.
    game.player().SetLastLevelWon(8);
    auto& piggies = AM::Get<Tillwick::PiggyBankFeature>();
    ASSERT_TRUE(game.session.runUntil([&] { return piggies.TryGetPiggy() != nullptr; }));
    // The purchase pays 150 coins: these 100 and the 50 the bank began with.
    piggies.TryGetPiggy()->AddCoins(100, nullptr);
    popups.Show(PopupID::piggy_bank2_popup);
    game.hand.wait(1);
    Hand::savePicture("store_piggy");
    const std::int64_t before = game.player().Coins();
    game.hand.tap("PiggyBank/Buy");
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins() - before, 150) << "what it began with, and what came in";
    // Asked for again and not kept from before, because the purchase moves the feature on to the
    // next bank.
    EXPECT_EQ(piggies.TryGetPiggy()->Ordinal(), 1);

    game.hand.wait(6);
    auto& personal = AM::Get<Tillwick::PersonalOfferFeature>();
    Tillwick::PersonalOffer* rescue =
        personal.TryGetOffer(Tillwick::PersonalOfferTrigger::OutOfCoins, nullptr);
    ASSERT_TRUE(rescue);
    popups.Show(PopupID::personal_offer, Tillwick::Presentation::PersonalOfferPopupInData{{}, rescue});
    game.hand.wait(1);
    Hand::savePicture("store_personal");
    popups.HidePopupByID(PopupID::personal_offer, true);
    game.hand.wait(1);
    popups.Show(PopupID::vip_subscription_offer_popup);
    game.hand.wait(1);
    Hand::savePicture("store_vip");
    // The card chooses the plan and the button buys the chosen one, so the order of the two taps
    // decides that it is the yearly one.
    game.hand.tap("Plan3/Card");
    game.hand.tap("VipOffer/Buy");
    game.hand.wait(1);
    EXPECT_EQ(AM::Get<Tillwick::VipBenefitsFeature>().TryGetActiveVipSubscription()->ProductId(),
              "com.tillwickvipsub.yearly");
}

TEST(StoreScreen, TheFarmLeadsToTheStoreAndTheOffers) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
        EXPECT_FALSE(AM::Get<Tillwick::PiggyBankFeature>().TryGetPiggy()) << "not for new players";
        game.player().SetLastLevelWon(8);
        AM::Get<Tillwick::PersonalOfferFeature>().TryGetOffer(Tillwick::PersonalOfferTrigger::OutOfCoins,
                                                              nullptr);
        // Saved before this game ends, so that the next one starts with eight levels won and has a
        // piggy bank to show.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    // Asked from the first frame of the new game, when there may be no popup manager yet. That is
    // why it uses Find and checks for null, and takes a missing manager as not open.
    const auto isOpen = [](PopupID popup) {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return popups && popups->HasActivePopup(popup);
    };
    ASSERT_TRUE(game.session.runUntil([&] { return isOpen(PopupID::piggy_bank2_popup); }))
        << "it introduces itself";
    game.hand.wait(1);
    // The popup has to go before the game can be followed to the farm.
    game.hand.tap("PiggyBank/CloseButton");
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    // The story is passed first, so that it doesn't stand between the hand and the farm's buttons.
    game.passStory();
    game.hand.wait(1);
    Hand::savePicture("store_farm");
    game.hand.tap("FarmHud/Coins/More");
    game.hand.wait(1);
    EXPECT_TRUE(isOpen(PopupID::store));
}
