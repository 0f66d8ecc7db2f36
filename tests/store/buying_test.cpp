/*
 * Buys through the running game, from the tap on a buy button to the player's coins, and checks
 * that goods and thanks come once per payment. Customer drives the game and counts the popups that
 * thank the player, while the ways table says how to reach each buy button and how many coins it
 * brings. The test runs the game three times on one save folder. First each way meets four store
 * outcomes, then the orders left deferred are delivered together, and last a repeated delivery
 * must add nothing.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "store/api/purchasing_api.h"
#include "store/features/piggy_bank_feature.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/store_offer_popup.h"
#include "store/screens/store_popup.h"

using namespace Kestrova;
using Outcome = platform::DesktopStore::Outcome;
using Tillwick::AM;

namespace {

// The game with its store, and a count of the thanks that the player sees.
struct Customer : RunningGame {
    // A gtest ASSERT can't be used in a constructor, so a failed wait only marks the test as
    // failed and construction goes on. The popup handler below keeps a pointer to this object, so
    // a Customer has to stay where it was built.
    explicit Customer(const TemporaryFolder& folder) : RunningGame(folder) {
        EXPECT_TRUE(session.runUntil([] {
            const auto* purchasing = AM::Find<Tillwick::IPurchasingApi>();
            return purchasing && purchasing->IsInitialized() && AM::Find<Tillwick::IGameManager>();
        }));
        shown = popups().PopUpShowEvent.subscribe(
            [this](PopupID popup) { thanked += popup == PopupID::welcome_back_gift; });
    }
    platform::DesktopStore& store() {
        // The cast is to a reference, so any other kind of store throws std::bad_cast here instead
        // of giving null.
        return dynamic_cast<platform::DesktopStore&>(*platform::Services::current().store);
    }
    Marrowtap::IPopupManager& popups() { return AM::Get<Marrowtap::IPopupManager>(); }
    std::int64_t coins() { return player().Coins(); }
    // What was in a bought piggy shows once it's broken.
    bool breakPiggy() {
        if (!Hand::sees("PiggyBreak/Piggy")) return false;
        hand.tap("PiggyBreak/Piggy");
        hand.wait(2.5);
        return true;
    }
    // Closes all that is open or opens by itself.
    void leaveAll() {
        // Ends after three checks in a row, half a second apart, find nothing open. Closing
        // something sets quiet to -0.5, which the loop's step turns into 0, so the count starts
        // afresh and a popup that follows another is caught too.
        for (double quiet = 0; quiet < 1.5; quiet += 0.5) {
            hand.wait(0.5);
            if (!popups().HasActivePopups()) continue;
            if (!breakPiggy()) hand.pressBack();
            quiet = -0.5;
        }
    }
    // A row of the store by what it says.
    static Hand::Place buttonOf(const std::string& name) {
        // Rows without a Name are passed over, and the first match wins. A missing row throws, so
        // the test can't tap a wrong button unnoticed.
        engine::Node& rows = Hand::find("Store/Rows");
        for (int i = 0; i < rows.childCount(); ++i) {
            const engine::Node* text = rows.child(i)->find("Name");
            if (text && text->get<engine::Text>()->text() == name)
                return placeOf(*rows.child(i)->find("Buy"));
        }
        throw engine::Error("The store has no row " + name + ".");
    }

    int thanked = 0;
    engine::Subscription shown;
};

struct Way {
    const char* name;
    std::function<Hand::Place()> button;
    // What one payment adds. It serves as the expected gain of a paid order and as this way's
    // share of the sum due in the second run.
    std::int64_t coins;
    std::function<void(Customer&)> open;
    bool isOnlyOne = false;  // he can't order a second one before he has paid
};

void openStore(Customer& customer, bool atEnd) {
    Tillwick::Presentation::OpenStoreButton::OpenStore();
    customer.hand.wait(1);
    if (atEnd) customer.hand.drag({0, -500}, {0, 500}, 0.2);
    customer.hand.wait(1);
}

const Way ways[] = {
    {"a row of coins", [] { return Hand::Place("CoinsBundle/Buy"); }, 150,
     [](Customer& customer) { openStore(customer, true); }},
    {"a basket", [] { return Customer::buttonOf("Starter Basket"); }, 300,
     [](Customer& customer) { openStore(customer, false); }},
    {"the personal offer", [] { return Hand::Place("PersonalOffer/Buy"); }, 300,
     [](Customer& customer) {
         auto& feature = AM::Get<Tillwick::PersonalOfferFeature>();
         // An offer taken for an earlier outcome may still be running, and TryGetOffer doesn't
         // hand out one the player has already seen. So the active one is reused and a new one is
         // asked for only when there is none.
         auto* offer = feature.TryGetActiveOffer(0);
         if (!offer) offer = feature.TryGetOffer(Tillwick::PersonalOfferTrigger::OutOfCoins, nullptr);
         customer.popups().Show(PopupID::personal_offer,
                                Tillwick::Presentation::PersonalOfferPopupInData{{}, offer});
     }},
    {"the piggy bank", [] { return Hand::Place("PiggyBank/Buy"); }, 400,
     [](Customer& customer) {
         // Each of the four outcomes adds 400 again, yet the expected payout stays at 400.
         AM::Get<Tillwick::PiggyBankFeature>().TryGetPiggy()->AddCoins(400, nullptr);
         customer.popups().Show(PopupID::piggy_bank2_popup);
     }, true},
    {"VIP", [] { return Hand::Place("VipOffer/Buy"); }, 250,
     [](Customer& customer) { customer.popups().Show(PopupID::vip_subscription_offer_popup); }, true},
    {"an offer of the moment", [] { return Hand::Place("StoreOffer/Buy"); }, 250,
     [](Customer& customer) {
         auto& feature = AM::Get<Tillwick::StoreOfferFeature>();
         auto* offer = feature.GetCampaign(1);
         // The campaign stays the same for all four outcomes, so it's activated only when it isn't
         // already running.
         if (!offer->IsActive()) feature.TryActivateOffer(*offer, nullptr);
         customer.popups().Show(PopupID::store_offer_popup,
                                Tillwick::Presentation::StoreOfferPopupInData{{}, offer});
     }},
};

}  // namespace

TEST(Buying, EachPaymentBringsItsGoodsOnceAndIsThankedForOnce) {
    const TemporaryFolder folder;
    int payments = 0;
    {
        Customer customer(folder);
        ASSERT_TRUE(customer.waitForLevel(1));
        customer.player().SetLastLevelWon(8);
        // The piggy's way uses TryGetPiggy() without a null check, so the loop mustn't start
        // before there is one.
        ASSERT_TRUE(customer.session.runUntil(
            [] { return AM::Get<Tillwick::PiggyBankFeature>().TryGetPiggy() != nullptr; }));
        for (const Way& way : ways) {
            // Defer has to come before Succeed: it leaves an open order behind, which makes a
            // further order of an isOnlyOne way impossible. For the piggy bank and VIP even
            // Succeed therefore brings 0 coins and no thanks.
            for (const Outcome outcome : {Outcome::Cancel, Outcome::Fail, Outcome::Defer, Outcome::Succeed}) {
                SCOPED_TRACE(std::string(way.name) + ", outcome " +
                             std::to_string(static_cast<int>(outcome)));
                const bool pays = outcome == Outcome::Succeed && !way.isOnlyOne;
                const std::int64_t before = customer.coins();
                const int thankedBefore = customer.thanked;
                way.open(customer);
                customer.hand.wait(1);
                // Set after the popup is open and just before the tap, so that it applies to this
                // order.
                customer.store().setNextOutcome(outcome);
                customer.hand.tap(way.button());
                customer.hand.wait(0.6);
                Hand::savePicture(std::string("buying_") + std::to_string(&way - ways) + "_" +
                                  std::to_string(static_cast<int>(outcome)));
                // A message is due for Fail, for Defer and for Succeed on an isOnlyOne way. A
                // cancelling player knows why nothing came, and a paying one gets his goods.
                EXPECT_EQ(customer.popups().HasActivePopup(PopupID::message),
                          outcome != Outcome::Cancel && !pays)
                    << "the player hears why nothing came";
                if (outcome == Outcome::Defer) {
                    customer.popups().HidePopupByID(PopupID::message, true);
                    customer.hand.wait(0.5);
                    EXPECT_FALSE(customer.popups().HasActivePopups()) << "nothing invites him to pay again";
                }
                if (pays) {
                    // The result isn't checked here, as missing thanks fail the comparison of
                    // thanked below.
                    customer.session.runUntil([&] { return customer.thanked > thankedBefore; });
                }
                customer.leaveAll();
                EXPECT_EQ(customer.coins() - before, pays ? way.coins : 0);
                EXPECT_EQ(customer.thanked - thankedBefore, pays ? 1 : 0);
                // Adds 1 for a paid order. Four of the six ways pay in this run, so it ends at 4,
                // and the second run brings the count to 10.
                payments += pays;
                EXPECT_EQ(customer.player().Core().Payments().Count(), payments);
            }
        }
    }
    // What was deferred arrives in the next run, all of it at once.
    std::int64_t coins = 0;
    {
        Customer customer(folder);
        ASSERT_TRUE(customer.session.runUntil([&] { return customer.isOnFarm() || customer.level(); }));
        customer.leaveAll();
        const std::int64_t before = customer.coins();
        std::int64_t due = 0;
        for (const Way& way : ways) due += way.coins;
        customer.store().deliverOpen();
        // A bought piggy has to be broken while waiting, since leaveAll runs only after this.
        customer.session.runUntil([&] {
            customer.breakPiggy();
            return customer.thanked >= static_cast<int>(std::size(ways));
        });
        customer.leaveAll();
        coins = customer.coins();
        // The sum is 150 + 300 + 300 + 400 + 250 + 250 = 1650 coins, one deferred order for each
        // way.
        EXPECT_EQ(coins - before, due);
        EXPECT_EQ(customer.thanked, static_cast<int>(std::size(ways)));
        EXPECT_EQ(customer.player().Core().Payments().Count(), payments + static_cast<int>(std::size(ways)));
    }
    Customer customer(folder);
    ASSERT_TRUE(customer.session.runUntil([&] { return customer.isOnFarm() || customer.level(); }));
    // The orders were delivered in the run before, so asking again must leave the coins at the
    // total that run ended with.
    customer.store().deliverOpen();
    customer.leaveAll();
    EXPECT_EQ(customer.coins(), coins);
}
