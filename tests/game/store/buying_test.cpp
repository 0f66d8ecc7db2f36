/*
 * Buys what the game sells through its windows and compares goods, windows and counted payments
 * with what the store was told to answer. Typically a test builds a Customer on a folder, lets a
 * Way open its window, sets the store's next outcome, taps the button and clears the screen with
 * LeaveAll before it compares Owned with what was there before. A deferred order stays open, so
 * deliverOpen can bring it later, even to another Customer on the same folder. The services behind
 * AM belong to the running game, so one Customer has to be gone before the next begins.
 */
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "game/promotions/farm.h"
#include "player/api/payments.h"
#include "seasonal/api/pipkins_pass.h"
#include "store/api/purchasing_api.h"
#include "store/features/personal_offer_feature.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/store_offer_feature.h"
#include "store/features/store_promotion_feature.h"
#include "ui/api/popup_id.h"
#include "wordguess/calendar/wordle_calendar_feature.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using Outcome = platform::DesktopStore::Outcome;
using Goods = std::map<SkuId, std::int64_t>;

// A player with money, on his farm. Counts the thanks that he gets.
struct Customer : Farm {
    // Waits until the purchasing service is initialized, then lets LeaveAll clear what greets him.
    // Windows that came up meanwhile may already have been counted, so tests set gifts and thanks
    // to 0 before they measure.
    Customer(const TemporaryFolder& folder, DateTime day) : Farm(folder, day, 60) {
        engine::Preferences::current().setInt("house_ads_as_network", 1);
        EXPECT_TRUE(session.runUntil([] { return AM::Get<IPurchasingApi>().IsInitialized(); }));
        shown = popups().PopUpShowEvent.subscribe([this](PopupID popup) {
            // A bool adds 1 or 0, so other windows leave both counts alone.
            gifts += popup == PopupID::welcome_back_gift;
            thanks += popup == PopupID::product_purchased;
        });
        LeaveAll();
    }
    Marrowtap::IPopupManager& popups() { return AM::Get<Marrowtap::IPopupManager>(); }
    std::int64_t Payments() { return player().Core().Payments().Count(); }
    // Only these six are compared. Freedom from ads is had or not, so it counts 1 or 0; the rest
    // are amounts. A thing that isn't listed, such as the pass, goes unnoticed by GotSince.
    Goods Owned() {
        Goods owned;
        for (const SkuId sku : {SkuId::Coins, SkuId::Hammer, SkuId::Fireworks, SkuId::MagicWand,
                                SkuId::InGamePecker, SkuId::NoAds})
            owned[sku] = sku == SkuId::NoAds ? player().UserInventory().Contains(sku) : Has(sku);
        return owned;
    }
    // Holds only what has changed, so an empty map means that nothing came. What was used up shows
    // as a negative amount. The argument has to come from Owned, since at() throws for a key that
    // isn't there.
    Goods GotSince(const Goods& before) {
        Goods got;
        for (const auto& [sku, amount] : Owned())
            if (amount != before.at(sku)) got[sku] = amount - before.at(sku);
        return got;
    }
    // Closes all that is open or opens by itself, but for what a won level shows.
    void LeaveAll() {
        // Three looks in a row, half a second apart, have to find nothing to close. After a
        // window, quiet goes to -0.5 and the loop's step makes it 0, so the full 1.5 seconds begin
        // anew. This lasts as long as windows keep coming.
        for (double quiet = 0; quiet < 1.5; quiet += 0.5) {
            hand.wait(0.5);
            const auto* top = popups().ActivePopup();
            // The window of a won level counts as quiet and stays, so that a way can still use the
            // offer in it.
            if (!top || top->node().name() == "LevelComplete") continue;
            if (!BreakPiggy()) closeWindow();
            quiet = -0.5;
        }
    }
    // What was in a bought piggy shows once it's broken.
    bool BreakPiggy() {
        // False tells LeaveAll to close the top window in the usual way. A piggy is tapped
        // instead, and what comes out of it is met on LeaveAll's next turn.
        if (!Hand::sees("PiggyBreak/Piggy")) return false;
        hand.tap("PiggyBreak/Piggy");
        hand.wait(2.5);
        return true;
    }
    // Closes what comes first, but not the button's own window, which may still be opening.
    void Meet(const std::string& button) {
        // For a button such as PiggyBank/Buy, a top window named PiggyBank is left alone and
        // others are closed. After 20 rounds, about 10 seconds, it returns even if the button
        // hasn't come.
        for (int i = 0; i < 20 && !Hand::sees(button); ++i) {
            hand.wait(0.5);
            const auto* top = popups().ActivePopup();
            if (top && !Hand::sees(button) && !button.starts_with(top->node().name() + "/")) closeWindow();
        }
        // A window that has only just come doesn't take a tap for an order, so the button gets a
        // second to settle before the caller uses it.
        hand.wait(1);
    }
    void OpenStore() {
        hand.tap("FarmHud/Coins/More");
        hand.wait(1.5);
    }
    // Down to a row that is called so, or to a node.
    void ScrollTo(const std::function<engine::Vec2()>& place) {
        // The place is asked for anew after each drag, as the rows move with it. If they follow
        // the finger exactly, a row at -1400 goes to -1100, -800 and -500, where the loop ends.
        for (int i = 0; i < 30 && place().y < -600; ++i) {
            hand.drag({0, -300}, {0, 0}, 0.4);
            hand.wait(0.6);
        }
    }
    // Takes what comes before the next offer for money.
    void TakeUntilMoney(const std::string& window) {
        hand.wait(1);
        // A step for money has a price with a dollar sign on its button. Other steps are taken, up
        // to six of them. When the paid step is already in front nothing is taken, so a way can be
        // opened again.
        const auto isForMoney = [&] {
            if (!Hand::sees(window + "/Buy")) return false;
            const auto* price = Hand::find(window + "/Buy").getInChildren<engine::Text>();
            return price && price->text().starts_with("$");
        };
        for (int i = 0; i < 6 && !isForMoney(); ++i) Take(window);
    }

    int gifts = 0, thanks = 0;  // windows that show what he has got, and those with a last word
    engine::Subscription shown;
};

// The button of a row of the store, by what the row says.
engine::Vec2 RowOf(const std::string& name) {
    // Rows that are switched off or have no name are passed over, and the name has to match in
    // full. The point is true only until the rows move, which is why ScrollTo gets a function and
    // not a point. Tests also use the error to check that a row isn't there.
    const engine::Node& rows = Hand::find("Store/Rows");
    for (int i = 0; i < rows.childCount(); ++i) {
        const engine::Node* text = rows.child(i)->isActive() ? rows.child(i)->find("Name") : nullptr;
        if (text && text->get<engine::Text>()->text() == name)
            return RunningGame::placeOf(*rows.child(i)->find("Buy")).point;
    }
    throw engine::Error("The store has no row " + name + ".");
}

// The days only go forward, because several customers follow one another on the same folder. A way
// is tried on its own day.
const DateTime Thursday(2026, 12, 17, 9), Christmas(2026, 12, 25, 9), Monday(2026, 12, 28, 9),
    LongAfter(2027, 1, 21, 9);

// What an offer holds that his goods are counted of, and what comes on top.
Goods Sold(int offer, const Goods& onTop = {}) {
    // Amounts add up: if offer 701 itself holds hammers, the 2 given on top are added to them. The
    // pass is left out because Owned doesn't count it.
    Goods goods = onTop;
    for (const auto& [sku, amount] : soldFor(offer))
        if (const auto id = static_cast<SkuId>(sku); id != SkuId::PipkinPass) goods[id] += amount;
    return goods;
}

struct Way {
    const char* name;
    DateTime day;
    // What Owned has to show after one payment. Empty means that nothing countable comes, as with
    // the missed word.
    Goods goods;
    // Has to work several times in one game, whether the offer is already there or has yet to be
    // brought up: the first test calls it four times for each way.
    std::function<Hand::Place(Customer&)> open;  // to the button that buys
    bool isOnlyOne = false;                      // he can't order a second one before he has paid
    bool goesWhenOrdered = false;                // so it's paid for first
};

// Tests find a way by its name and use the result without looking whether there is one, so a
// renamed entry needs its tests changed, too. The order counts within a day, since the ways of a
// day share one customer in the first two tests.
const Way Ways[] = {
    // Subscribers are free from ads, so it comes before their plan.
    {"freedom from ads",
     Thursday,
     {{SkuId::NoAds, 1}},
     [](Customer& customer) {
         customer.tapFeature("NoAds");
         customer.hand.wait(1.5);
         return Hand::Place("SimpleBundle/Buy");
     },
     true},
    {"a row of coins", Thursday, Sold(11),
     [](Customer& customer) {
         customer.OpenStore();
         customer.ScrollTo([] { return Hand::placeOf("CoinsBundle/Buy"); });
         return Hand::Place("CoinsBundle/Buy");
     }},
    {"a basket", Thursday, Sold(1),
     [](Customer& customer) {
         customer.OpenStore();
         customer.ScrollTo([] { return RowOf("Starter Basket"); });
         return Hand::Place(RowOf("Starter Basket"));
     }},
    {"a shelf of the store", Thursday, Sold(1601),
     [](Customer& customer) {
         customer.OpenStore();
         return Hand::Place("Shelf2/Buy");
     }},
    {"the head of the store", Thursday, Sold(701, {{SkuId::Hammer, 2}}),
     [](Customer& customer) {
         customer.OpenStore();
         // The head may not be there at the first visit. Then all is closed and the store is
         // opened once more.
         if (!Hand::sees("Promotion/Panel1/Buy")) {
             customer.LeaveAll();
             customer.OpenStore();
         }
         return Hand::Place("Panel1/Buy");
     }},
    {"the personal offer", Thursday, Sold(201),
     [](Customer& customer) {
         // An offer that already runs is opened by its button on the farm. If there is none, the
         // placement has to bring one up.
         if (AM::Get<PersonalOfferFeature>().TryGetActiveOffer(0)) {
             customer.tapFeature("PersonalOffer");
         } else {
             AM::Get<PlacementCollection>().Invoke("OutOfCoins");
         }
         customer.Meet("PersonalOffer/Buy");
         return Hand::Place("PersonalOffer/Buy");
     }},
    {"the piggy bank", Thursday, Sold(1201, {{SkuId::Coins, 2600}}),
     [](Customer& customer) {
         // Added on each call, four times in the first test, while the goods name 2600 coins once.
         // Who changes the amount has to change it in the goods here and in the test of the other
         // phone, too.
         AM::Get<PiggyBankFeature>().TryGetPiggy()->AddCoins(2600, nullptr);
         customer.tapFeature("PiggyBank");
         customer.Meet("PiggyBank/Buy");
         return Hand::Place("PiggyBank/Buy");
     },
     true},
    {"VIP", Thursday, Sold(1402),
     [](Customer& customer) {
         customer.OpenStore();
         customer.ScrollTo([] { return RowOf("VIP"); });
         // This tap only leads to the plans; the order is given in VipOffer.
         customer.hand.tap(RowOf("VIP"));
         customer.Meet("VipOffer/Buy");
         return Hand::Place("VipOffer/Buy");
     },
     true},
    {"an offer of the moment", Thursday, Sold(1301),
     [](Customer& customer) {
         if (AM::Get<StoreOfferFeature>().TryGetLastLobbyOffer()) {
             customer.tapFeature("StoreOffer");
         } else {
             // Without a running offer, going into the store and out again has to bring one.
             customer.OpenStore();
             customer.hand.tap("Store/CloseButton");
         }
         customer.Meet("CompositeBundle/Buy");
         return Hand::Place("CompositeBundle/Buy");
     }},
    {"one after the other", Thursday, Sold(1501),
     [](Customer& customer) {
         customer.tapFeature("RollingPuzzle");
         customer.TakeUntilMoney("RollingPuzzle");
         return Hand::Place("RollingPuzzle/Buy");
     }},
    {"the pass of the season", Thursday, Sold(401),
     [](Customer& customer) {
         customer.tapFeature("SeasonalQuest");
         customer.hand.wait(2);
         customer.hand.tap("SeasonalQuest/GetPass");
         customer.hand.wait(1);
         return Hand::Place("PipkinsPass/Buy");
     },
     true},
    {"a missed word",
     Thursday,
     {},
     [](Customer& customer) {
         AM::Get<WordleCalendarFeature>().SetTutorialComplete();
         customer.tapFeature("Wordle");
         customer.hand.wait(1);
         // The rules don't have to come up on each call, so they are closed only if they show.
         if (Hand::sees("WordRules/Ok")) customer.hand.tap("WordRules/Ok");
         customer.hand.wait(1);
         customer.hand.tap("WordGuess/Calendar");
         customer.hand.wait(1.5);
         customer.hand.tap("Week1/Day3");
         customer.hand.wait(0.6);
         customer.hand.tap("First/Play");
         customer.hand.wait(0.6);
         return Hand::Place("WordAgain/Buy");
     }},
    {"something on top", Christmas, Sold(601),
     [](Customer& customer) {
         customer.tapFeature("ThreePO");
         customer.hand.wait(1);
         return Hand::Place("XParted/Offer1/Buy");
     }},
    {"a pack of boosters", Christmas, Sold(802),
     [](Customer& customer) {
         if (!customer.level()) EXPECT_TRUE(customer.waitForLevel(61));
         const std::int64_t left = customer.Has(SkuId::InGamePecker);
         // The button is to offer packs, so he must have no pecker left when it's tapped. The rest
         // is used up here, before the caller counts his goods.
         if (left > 0)
             customer.player().UserInventory().Consume({SkuId::InGamePecker, left}, {"Test", "Test"});
         customer.hand.wait(0.5);
         customer.hand.tap("PeckerButton");
         customer.hand.wait(1);
         return Hand::Place("Pack3/Money");
     }},
    {"after a level", Christmas, Sold(703, {{SkuId::Hammer, 2}}),
     [](Customer& customer) {
         // LeaveAll keeps the window of the won level, so the next call finds it and wins no
         // second level. Otherwise he has to be in a level already, which the pack of boosters
         // sees to in the first test.
         if (!Hand::sees("LevelComplete/Next")) {
             // After each fifth level.
             const auto comes = [] {
                 return AM::Get<StorePromotionFeature>().CanShowCurrentCampaign(
                     StorePromotionTrigger::LevelCompleted);
             };
             // Asking moves the count on, and each fifth question is answered with yes. This loop
             // stops at a yes, the four questions after it get a no, and the game's own question,
             // when the level is won, is the fifth and gets the offer.
             while (!comes()) {
             }
             for (int level = 1; level < 5; ++level) comes();
             customer.findAllWords();
             customer.LeaveAll();
         }
         return Hand::Place("Bundle1/Buy");
     },
     false, true},
    {"gift after gift", Monday, Sold(501),
     [](Customer& customer) {
         customer.tapFeature("MultiplePromotion");
         customer.TakeUntilMoney("TriplePromotion");
         return Hand::Place("TriplePromotion/Buy");
     }},
};

}  // namespace

TEST(Buying, EachPaymentBringsItsGoodsOnceAndIsThankedForOnce) {
    const TemporaryFolder folder;
    std::int64_t payments = 0;
    Goods due;
    for (const DateTime day : {Thursday, Christmas, Monday}) {
        Customer customer(folder, day);
        ASSERT_TRUE(customer.isThere);
        for (const Way& way : Ways) {
            if (way.day != day) continue;
            // The deferred order comes before the success, so that a thing he can have only once
            // is refused then: its order is still open. An offer that goes when it's ordered is
            // paid for first, or nothing would be left to tap.
            std::vector<Outcome> outcomes{Outcome::Cancel, Outcome::Fail, Outcome::Defer, Outcome::Succeed};
            if (way.goesWhenOrdered) std::swap(outcomes[2], outcomes[3]);
            for (const Outcome outcome : outcomes) {
                SCOPED_TRACE(std::string(way.name) + ", outcome " +
                             std::to_string(static_cast<int>(outcome)));
                const bool pays = outcome == Outcome::Succeed && !way.isOnlyOne;
                // The way is opened before the goods are counted, because opening can change them:
                // it may take free gifts or use up peckers.
                const Hand::Place button = way.open(customer);
                const Goods before = customer.Owned();
                customer.gifts = customer.thanks = 0;
                customer.Store().setNextOutcome(outcome);
                customer.hand.tap(button);
                customer.hand.wait(0.6);
                if (outcome == Outcome::Succeed) Hand::savePicture("buying_" + std::to_string(&way - Ways));
                // A cancel and a payment that goes through bring no message. A failure, a deferral
                // and a refused second order each bring one.
                EXPECT_EQ(customer.popups().HasActivePopup(PopupID::message),
                          outcome != Outcome::Cancel && !pays)
                    << "the player hears why nothing came";
                if (pays) customer.session.runUntil([&] { return customer.gifts + customer.thanks > 0; });
                customer.LeaveAll();
                EXPECT_EQ(customer.GotSince(before), pays ? way.goods : Goods());
                // The larger of the two counts, because a missed word brings thanks but no gift
                // window, while other goods bring both.
                EXPECT_EQ(std::max(customer.gifts, customer.thanks), pays ? 1 : 0) << "he sees it once";
                payments += pays;
                EXPECT_EQ(customer.Payments(), payments);
            }
            // One deferred order of each way is still open and owes its goods. What was paid for
            // at once is already his.
            for (const auto& [sku, amount] : way.goods) due[sku] += amount;
        }
    }
    // What is free after a paid gift comes with it when its time is over.
    due[SkuId::Coins] += 30;
    due[SkuId::Fireworks] += 1;
    // What was ordered is paid for when all these offers are long over. Several of them have sold the same product.
    const auto ordered = static_cast<int>(std::size(Ways));
    // There are 16 ways, so 16 open orders. The missed word shows no gift and the piggy no thanks,
    // which makes 15 of each, and the wait below ends at 30. Payments go from 12 to 28, as the 4
    // ways with isOnlyOne were not paid for before.
    Customer customer(folder, LongAfter);
    ASSERT_TRUE(customer.isThere);
    const Goods before = customer.Owned();
    customer.gifts = customer.thanks = 0;
    customer.Store().deliverOpen();
    // A piggy stands there until it's broken, so each turn looks for it, or what comes after it
    // would have to wait.
    customer.session.runUntil([&] {
        customer.BreakPiggy();
        return customer.gifts + customer.thanks >= 2 * (ordered - 1);
    });
    customer.LeaveAll();
    EXPECT_EQ(customer.GotSince(before), due);
    EXPECT_EQ(customer.gifts, ordered - 1) << "a missed word is no gift";
    EXPECT_EQ(customer.thanks, ordered - 1) << "a broken piggy says enough";
    EXPECT_EQ(customer.Payments(), payments + ordered);
    customer.Store().deliverOpen();
    customer.LeaveAll();
    EXPECT_EQ(customer.GotSince(before), due) << "once";
}

// He has it: what he sees then are his thanks, not the window that would sell it once more.
TEST(Buying, APaymentThatArrivesLateClosesWhatSells) {
    const TemporaryFolder folder;
    std::int64_t payments = 0;
    for (const DateTime day : {Thursday, Christmas, Monday}) {
        Customer customer(folder, day);
        ASSERT_TRUE(customer.isThere);
        for (const Way& way : Ways) {
            // The offer after a level is gone once it's ordered and can't be opened again, and the
            // missed word has no goods. The other 14 ways add one payment each.
            if (way.day != day || way.goesWhenOrdered || way.goods.empty()) continue;
            SCOPED_TRACE(way.name);
            customer.Store().setNextOutcome(Outcome::Defer);
            customer.hand.tap(way.open(customer));
            customer.LeaveAll();
            // The window that sells it stands open again when the payment arrives. The test
            // doesn't close it before the thanks, so these have to come by themselves.
            way.open(customer);
            customer.gifts = customer.thanks = 0;
            customer.Store().deliverOpen();
            customer.hand.wait(0.5);
            // For the piggy, seeing it is enough, as it waits there for his tap.
            EXPECT_TRUE(customer.session.runUntil(
                [&] { return customer.gifts + customer.thanks > 0 || Hand::sees("PiggyBreak/Piggy"); }));
            customer.LeaveAll();
            EXPECT_EQ(customer.Payments(), ++payments);
        }
    }
}

// He has paid for that already.
TEST(Buying, APiggyThatHeMayBreakForFreeIsFreeInTheStoreToo) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    // One piggy in the inventory is the right to break the bank once. The tap in the store has to
    // use it up, from 1 to 0, without a payment.
    customer.player().UserInventory().Add({SkuId::Piggy, 1}, {"Test", "Test"});
    customer.OpenStore();
    customer.ScrollTo([] { return RowOf("Piggy Bank"); });
    Hand::savePicture("buying_free_piggy");
    customer.hand.tap(RowOf("Piggy Bank"));
    EXPECT_TRUE(customer.session.runUntil([] { return Hand::sees("PiggyBreak/Piggy"); }));
    EXPECT_EQ(customer.Has(SkuId::Piggy), 0);
    EXPECT_EQ(customer.Payments(), 0);
}

// For as long as the offer runs. Then it costs as much as before.
TEST(Buying, AFullPiggyOnOfferCostsNoMoreInTheStore) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    AM::Get<PiggyBankFeature>().TryGetPiggy()->AddCoins(2600, nullptr);
    AM::Get<PlacementCollection>().Invoke("LevelCompleted");
    customer.Meet("PersonalOffer/Buy");
    customer.LeaveAll();
    // Looked up at each use, since the row moves when he scrolls and goes with the offer.
    const auto offer = [] { return RowOf("Smash It for Less"); };
    customer.OpenStore();
    // While the offer runs, its row stands in for the usual one. Both at once would sell the same
    // piggy at two prices.
    EXPECT_THROW(RowOf("Piggy Bank"), engine::Error);
    customer.ScrollTo(offer);
    Hand::savePicture("buying_piggy_on_offer");
    customer.hand.tap(offer());
    EXPECT_TRUE(customer.session.runUntil([] { return Hand::sees("PersonalOffer/Buy"); }));
    customer.LeaveAll();
    customer.OpenStore();
    // The hour passes with the store open, so the row has to go from a window that is already
    // showing.
    customer.pass(engine::TimeSpan::fromHours(1));
    EXPECT_THROW(offer(), engine::Error);
    customer.LeaveAll();
    customer.OpenStore();
    EXPECT_NO_THROW(RowOf("Piggy Bank"));
}

// The store has opened under his finger, or lay under the message that he has closed.
TEST(Buying, WhoTapsTwiceBuysNothingThatHeHasntSeen) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    AM::Get<PlacementCollection>().Invoke("Store");
    ASSERT_TRUE(customer.session.runUntil([] { return Hand::sees("Shelf2/Buy"); }));
    // Tapped as soon as the button can be seen, which is too early to count as an order.
    customer.hand.tap("Shelf2/Buy");
    customer.hand.wait(1);
    EXPECT_EQ(customer.Payments(), 0);
    const Hand::Place price("Shelf2/Buy");
    customer.popups().ShowMessagePopup("Try again later.", "Sorry!");
    customer.hand.wait(1);
    customer.hand.pressBack();
    customer.hand.wait(0.3);
    // 0.3 seconds after the message is closed it's still too early. The same tap a second later
    // buys, so it's the time that counts and not the place: payments go 0, 0, 1.
    customer.hand.tap(price);
    customer.hand.wait(1);
    EXPECT_EQ(customer.Payments(), 0);
    customer.hand.tap(price);
    customer.hand.wait(1);
    EXPECT_EQ(customer.Payments(), 1);
}

// The word of the day and a won level lead to the store, too, and stay below it.
TEST(Buying, WhatFollowsFromTheStoreComesOverAnyWindow) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    AM::Get<PlacementCollection>().Invoke("Wordle");
    customer.hand.wait(2);
    const auto buy = [&](const std::function<engine::Vec2()>& row) {
        // The word window is still open below. It has to be there at the end of the test, too,
        // after the store, the gift, the thanks and the plans have come over it.
        AM::Get<PlacementCollection>().InvokeImmediate("Store");
        customer.hand.wait(2);
        customer.ScrollTo(row);
        customer.hand.tap(row());
    };
    buy([] { return Hand::placeOf("CoinsBundle/Buy"); });
    EXPECT_TRUE(customer.session.runUntil([&] { return customer.gifts > 0; })) << "what he has paid for";
    customer.hand.wait(0.6);
    Hand::savePicture("buying_over_the_word_of_the_day");
    // The hand does nothing between the gift and the thanks: one has to follow the other by
    // itself.
    EXPECT_TRUE(customer.session.runUntil([&] { return customer.thanks > 0; }));
    customer.hand.wait(3);
    buy([] { return RowOf("VIP"); });
    EXPECT_TRUE(customer.session.runUntil([] { return Hand::sees("VipOffer/Plan1"); }));
    EXPECT_TRUE(customer.popups().HasActivePopup(PopupID::wordle_popup));
}

TEST(Buying, AnOrderedSubscriptionStandsForItsWholeFamily) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    // Compared as a string_view, so the text of the names counts and not their addresses.
    const Way& vip = *std::ranges::find(Ways, std::string_view("VIP"), &Way::name);
    // The plan is chosen in the open window before the order is given. While the first plan's
    // order is open the second must not become another one, so the delivery below brings 1 payment
    // and not 2.
    for (const char* plan : {"VipOffer/Plan1", "VipOffer/Plan3"}) {
        const Hand::Place buy = vip.open(customer);
        customer.Store().setNextOutcome(Outcome::Defer);
        customer.hand.tap(plan);
        customer.hand.tap(buy);
        customer.LeaveAll();
    }
    customer.Store().deliverOpen();
    customer.LeaveAll();
    EXPECT_EQ(customer.Payments(), 1);
}

// His coins came with the first month.
TEST(Buying, ASubscriptionRenewsItselfSilently) {
    const TemporaryFolder folder;
    const Way& vip = *std::ranges::find(Ways, std::string_view("VIP"), &Way::name);
    std::int64_t coins = 0;
    {
        Customer customer(folder, vip.day);
        ASSERT_TRUE(customer.isThere);
        customer.hand.tap(vip.open(customer));
        customer.LeaveAll();
        coins = customer.Has(SkuId::Coins);
        // The next game starts from what is saved here, and the coins noted above are compared
        // with it.
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    // The same product under a new id stands for the renewal. It has to count as a second payment,
    // while the coins stay as they were.
    engine::files::replace(folder / "data/Services/purchases.json",
                           R"([{"product": "com.tillwickvipsub.monthly", "id": "renewal"}])");
    RunningGame game(folder);
    // The clock is set before the first frame, so that the whole start already runs 30 days later.
    game.session.clock().setUtcNow(vip.day + engine::TimeSpan::fromDays(30));
    ASSERT_TRUE(game.session.runUntil([] {
        // Asked again and again while the game starts, so that thanks which come and go are
        // noticed, too. Find comes first below, because the service may not exist yet.
        EXPECT_NE(RunningGame::windowOnTop(), PopupID::product_purchased);
        return AM::Find<IPurchasingApi>() && AM::Get<IPurchasingApi>().IsInitialized();
    }));
    game.hand.wait(1);
    EXPECT_NE(RunningGame::windowOnTop(), PopupID::product_purchased);
    EXPECT_EQ(game.player().Core().Payments().Count(), 2);
    EXPECT_EQ(game.player().Coins(), coins);
}

// Whatever still offers it to him.
TEST(Buying, WhatHeHasForEverOrForTheSeasonIsSoldOnce) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    // Goes straight to the service, past the windows, so the refusal has to come from there. The
    // page is a parameter by value, which the coroutine keeps for itself while it waits.
    const auto buy = [&](PaymentPageTypes page) -> engine::Task<void> {
        const IPaymentPageOption& option = *AM::Get<IPaymentPages>().GetPaymentOptions(page).front();
        co_await AM::Get<IPurchasingApi>().PurchaseAsync(option, nullptr);
    };
    for (const PaymentPageTypes page : {PaymentPageTypes::Pass, PaymentPageTypes::NoAdsDP}) {
        // The first round buys and the second has to fail, which leaves one payment for each of
        // the two pages.
        for (const bool hasIt : {false, true}) {
            const engine::Task<void> purchase = buy(page);
            ASSERT_TRUE(customer.session.runUntil([&] { return purchase.isDone(); }));
            EXPECT_EQ(purchase.isFailed(), hasIt) << engine::enumName(page);
            customer.LeaveAll();
        }
    }
    EXPECT_EQ(customer.Payments(), 2);
}

// An order of an earlier level is paid for while the next one's window offers the same: there may be none left.
TEST(Buying, AWonLevelOffersNoMoreThanThereIs) {
    const TemporaryFolder folder;
    Customer customer(folder, Christmas);
    ASSERT_TRUE(customer.isThere);
    const Way& way = *std::ranges::find(Ways, std::string_view("after a level"), &Way::name);
    // Levels 61 and 62 each leave an open order. The window of level 63 still offers the bundle,
    // until both orders are paid for and none is left.
    for (int order = 0; order < 2; ++order) {
        ASSERT_TRUE(customer.waitForLevel(61 + order));
        customer.Store().setNextOutcome(Outcome::Defer);
        customer.hand.tap(way.open(customer));
        customer.LeaveAll();
        // The window of the won level still stands after LeaveAll, but what he has ordered is gone
        // from it.
        EXPECT_FALSE(Hand::sees("Bundle1/Buy"));
        customer.hand.tap("LevelComplete/Next");
    }
    ASSERT_TRUE(customer.waitForLevel(63));
    way.open(customer);
    Hand::savePicture("buying_after_level_ordered");
    EXPECT_TRUE(Hand::sees("Bundle1/Buy"));
    customer.Store().deliverOpen();
    customer.hand.wait(1);
    Hand::savePicture("buying_after_level_paid");
    EXPECT_FALSE(Hand::sees("Bundle1/Buy"));
}

// Who pays in the new season for the last one's pass may have bought another meanwhile.
TEST(Buying, APassThatIsPaidForLateIsNotLost) {
    const TemporaryFolder folder;
    // Asked for anew each time, because each customer runs a game of his own and a kept reference
    // would outlive it.
    const auto& feature = [] -> IPipkinsPassFeature& { return AM::Get<IPipkinsPassFeature>(); };
    const Way& way = *std::ranges::find(Ways, std::string_view("the pass of the season"), &Way::name);
    for (const auto& [day, outcome] : {std::pair(DateTime(2026, 12, 30, 9), Outcome::Defer),
                                       std::pair(DateTime(2027, 1, 4, 9), Outcome::Succeed)}) {
        Customer customer(folder, day);
        ASSERT_TRUE(customer.isThere);
        EXPECT_FALSE(feature().IsPass());
        customer.Store().setNextOutcome(outcome);
        customer.hand.tap(way.open(customer));
        customer.LeaveAll();
        // The old order is paid for only now, when he has already bought the pass of this season.
        // It has to give him the one on 2 February instead, and by 2 March it's used up.
        if (outcome == Outcome::Succeed) customer.Store().deliverOpen();
        customer.LeaveAll();
        EXPECT_EQ(feature().IsPass(), outcome == Outcome::Succeed);
    }
    for (const auto& [day, hasPass] :
         {std::pair(DateTime(2027, 2, 2, 9), true), std::pair(DateTime(2027, 3, 2, 9), false)}) {
        Customer customer(folder, day);
        ASSERT_TRUE(customer.isThere);
        EXPECT_EQ(feature().IsPass(), hasPass);
    }
}

// The store knows what was paid for, but not which offer had sold it. Others may have sold the same product.
TEST(Buying, AnotherPhoneGetsTheGoodsOfAnOpenPayment) {
    for (const auto& [name, goods] :
         {std::pair<const char*, Goods>("one after the other", Sold(1501)),
          std::pair<const char*, Goods>("the piggy bank", Sold(1201, {{SkuId::Coins, 2600}})),
          std::pair<const char*, Goods>("VIP", Sold(1402))}) {
        SCOPED_TRACE(name);
        // Two folders are two phones. Only the store's list of purchases goes from one to the
        // other, so the goods have to be found by what was paid for. The test never fills the
        // other phone's piggy, and 2600 coins are due all the same.
        const TemporaryFolder phone, other;
        const Way& way = *std::ranges::find(Ways, std::string_view(name), &Way::name);
        {
            Customer customer(phone, way.day);
            ASSERT_TRUE(customer.isThere);
            customer.Store().setNextOutcome(Outcome::DeliverLate);
            // The first game ends right after the tap, with the payment still open.
            customer.hand.tap(way.open(customer));
        }
        const char* payments = "data/Services/purchases.json";
        engine::files::makeFolder(other / "data/Services");
        engine::files::replace(other / payments, engine::files::tryReadAll(phone / payments).value_or(""));
        Customer customer(other, way.day);
        ASSERT_TRUE(customer.isThere);
        const Goods before = customer.Owned();
        customer.Store().deliverOpen();
        customer.LeaveAll();
        EXPECT_EQ(customer.GotSince(before), goods);
    }
}

// It would thank him beneath the ad.
TEST(Buying, APaymentThatArrivesDuringAVideoIsThankedForAfterIt) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    const Way& row = *std::ranges::find(Ways, std::string_view("a row of coins"), &Way::name);
    customer.Store().setNextOutcome(Outcome::Defer);
    customer.hand.tap(row.open(customer));
    customer.LeaveAll();
    customer.OpenStore();
    customer.ScrollTo([] { return Hand::placeOf("VideoBundle/Watch"); });
    customer.hand.tap("VideoBundle/Watch");
    ASSERT_TRUE(customer.session.runUntil([] { return Hand::sees("HouseAds/FullScreen/Pictures"); }));
    // Set to 0 during the ad, so that only what the delivery brings is counted. For 11 seconds
    // nothing may show, and after the ad is closed both windows have to come, once each.
    customer.gifts = customer.thanks = 0;
    customer.Store().deliverOpen();
    customer.hand.wait(11);
    EXPECT_EQ(customer.gifts + customer.thanks, 0);
    customer.hand.tap("HouseAds/CloseAd");
    EXPECT_TRUE(customer.session.runUntil([&] { return customer.thanks == 1; }));
    EXPECT_EQ(customer.gifts, 1);
}

// Whatever he had asked it for: both come.
TEST(Buying, GoesOnWhenTheStoreNeverAnswers) {
    const TemporaryFolder folder;
    Customer customer(folder, Thursday);
    ASSERT_TRUE(customer.isThere);
    const Way& row = *std::ranges::find(Ways, std::string_view("a row of coins"), &Way::name);
    const Hand::Place buy = row.open(customer);
    const Goods before = customer.Owned();
    customer.Store().setNextOutcome(Outcome::DeliverLate);
    customer.hand.tap(buy);
    // Has to outlast the time that the game waits for an answer. If that grows, this has to grow
    // with it, or the next order would still find the first one in its way.
    customer.hand.wait(125);
    customer.hand.tap(row.open(customer));
    customer.LeaveAll();
    EXPECT_EQ(customer.GotSince(before), row.goods);
    customer.Store().deliverOpen();
    customer.LeaveAll();
    EXPECT_EQ(customer.Payments(), 2);
    // The second order has brought the goods once already and the late one adds them again, hence
    // twice the coins.
    EXPECT_EQ(customer.GotSince(before).at(SkuId::Coins), 2 * row.goods.at(SkuId::Coins));
}

}  // namespace Kestrova::Tillwick
