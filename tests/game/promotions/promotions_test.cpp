/*
 * Plays the limited-time offers of the running game by hand and compares what the player owns
 * before and after. Each test starts a Farm on a temporary folder at a date that decides which
 * promotion is on, opens a window, takes offers by their node path and reads the inventory, the
 * payment count or the feature itself. Tests that cross a restart close the first game in an inner
 * block and start another on the same folder or a copy, so progress goes over through the files.
 * The desktop store can be told to cancel or defer a purchase.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <map>

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "game/gifts/support.h"
#include "game/promotions/farm.h"
#include "game/told_events.h"
#include "player/api/payments.h"
#include "promotions/multiple/multiple_promotion_feature.h"
#include "promotions/rolling/rolling_puzzle_feature.h"
#include "promotions/rolling/rolling_shop_feature.h"
#include "promotions/three_parted/three_parted_promotion_feature.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;

// The list holds six offers, passed here in order: 10 coins, a hammer, a second hammer, purchase
// 501, 30 coins, purchase 502. Three are taken on one day and three on the next, so the place in
// the list has to outlive a restart.
TEST(MultiplePromotion, EachOfferOpensTheNextOne) {
    const TemporaryFolder folder;
    {
        Farm farm(folder, DateTime(2026, 12, 14, 9));
        ASSERT_TRUE(farm.isThere);
        Hand::savePicture("promotion_farm");
        farm.tapFeature("MultiplePromotion");
        farm.hand.wait(0.8);
        Hand::savePicture("promotion_list");
        const std::int64_t coins = farm.Has(SkuId::Coins), hammers = farm.Has(SkuId::Hammer);
        farm.hand.tap("TriplePromotion/Lock");
        const Hand::Place take = "TriplePromotion/Buy";
        // The second tap follows without a wait. Had it counted, the coins would be up by 20, or
        // the first hammer would be gone from the list already and the check after the next Take
        // would find two.
        farm.hand.tap(take);
        farm.hand.tap(take);
        farm.hand.wait(0.4);
        Hand::savePicture("promotion_list_flies");
        farm.hand.wait(3);
        EXPECT_EQ(farm.Has(SkuId::Coins), coins + 10) << "once";
        farm.Take("TriplePromotion");
        EXPECT_EQ(farm.Has(SkuId::Hammer), hammers + 1);
        Hand::savePicture("promotion_list_once_more");
        farm.Take("TriplePromotion");
        EXPECT_EQ(farm.Has(SkuId::Hammer), hammers + 2) << "it can be had twice";
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    Farm farm(folder, DateTime(2026, 12, 15, 9));
    ASSERT_TRUE(farm.isThere);
    farm.tapFeature("MultiplePromotion");
    farm.hand.wait(0.8);
    Hand::savePicture("promotion_list_goes_on");
    const std::int64_t coins = farm.Has(SkuId::Coins);
    // The outcome holds for one purchase: the first Take is cancelled and leaves the coins alone,
    // the next one buys the same offer without anything being set back.
    farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Cancel);
    farm.Take("TriplePromotion");
    EXPECT_EQ(farm.Has(SkuId::Coins), coins) << "called off";
    farm.Take("TriplePromotion", 1.2);
    Hand::savePicture("promotion_list_bought");
    farm.hand.wait(3);
    // In what soldFor returns, [1] is the amount that matches coins; further down [6] goes with
    // hammers and [10] with fireworks. The 30 added later is the free offer.
    EXPECT_EQ(farm.Has(SkuId::Coins), coins + soldFor(501)[1]);
    farm.Take("TriplePromotion");
    EXPECT_EQ(farm.Has(SkuId::Coins), coins + soldFor(501)[1] + 30);
    farm.Take("TriplePromotion");
    EXPECT_EQ(farm.Has(SkuId::Coins), coins + soldFor(501)[1] + 30 + soldFor(502)[1]);
    EXPECT_TRUE(AM::Get<MultiplePromotionFeature>().IsCompleted());
    Hand::savePicture("promotion_list_completed");
}

// On the same days each level brings a prize for the rush, which opens first.
TEST(ThreePartedPromotion, OpensByItselfAlsoAfterAPrize) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 12, 9), 70);
    ASSERT_TRUE(farm.isThere);
    std::vector<PopupID> opened;
    // The handler keeps a reference to opened, so opened has to be declared first: locals are
    // destroyed in reverse order, watch before the vector it writes to.
    const auto watch = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe(
        [&](PopupID popup) { opened.push_back(popup); });
    const auto hasOpened = [&](PopupID popup) { return std::ranges::count(opened, popup) > 0; };
    // Levels 71 to 79, nine rounds at most, beginning one above the 70 given to the Farm. The loop
    // ends as soon as the popup has been seen.
    for (int level = 71; level < 80 && !hasOpened(PopupID::x_three_po); ++level) {
        ASSERT_TRUE(farm.waitForLevel(level));
        farm.findAllWords();
        farm.goHome();
    }
    EXPECT_TRUE(hasOpened(PopupID::x_three_po));
    EXPECT_TRUE(hasOpened(PopupID::level_rush_complete_popup));
}

TEST(MultiplePromotion, GoesAlongToASeasonalRoom) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 14, 9));
    ASSERT_TRUE(farm.isThere);
    EXPECT_FALSE(Hand::sees("RoomOffers/MultiplePromotion"));
    farm.tapFeature("SeasonalRoom");
    // The mode changes some time after the tap. Waiting for it keeps the next steps from running
    // while the farm is still the current mode.
    ASSERT_TRUE(farm.session.runUntil(
        [] { return AM::Get<IGameManager>().CurrentGameMode() == GameMode::SeasonRoom; }));
    farm.hand.wait(2);
    farm.passStory();
    farm.hand.wait(2);
    Hand::savePicture("promotion_room");
    farm.hand.tap("RoomOffers/MultiplePromotion/Button");
    farm.hand.wait(1);
    Hand::savePicture("promotion_room_open");
    // The first offer gives 10 coins on the farm on this day as well, so the room shows the same
    // list from its start.
    const std::int64_t coins = farm.Has(SkuId::Coins);
    farm.Take("TriplePromotion");
    EXPECT_EQ(farm.Has(SkuId::Coins), coins + 10);
}

TEST(MultiplePromotion, APuzzleShowsItsPicturePieceByPiece) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 7, 9));
    ASSERT_TRUE(farm.isThere);
    farm.tapFeature("MultiplePromotion");
    farm.hand.wait(0.8);
    Hand::savePicture("promotion_puzzle");
    // Six takes complete the picture. The sixth stands alone, so that a picture can be saved while
    // one piece is still missing.
    for (int i = 0; i < 5; ++i) farm.Take("PuzzlePromotion");
    Hand::savePicture("promotion_puzzle_last_piece");
    farm.Take("PuzzlePromotion");
    Hand::savePicture("promotion_puzzle_completed");
    EXPECT_TRUE(AM::Get<MultiplePromotionFeature>().IsCompleted());
}

// What is free opens with a purchase, by the rule of each kind.
TEST(ThreePartedPromotion, WhoBuysGetsSomethingOnTop) {
    struct Case {
        const char* name;
        DateTime day;
        int takes;  // until what is free has been taken
        bool isOverThen;
    };
    // The date picks the kind of promotion, and takes counts paid and free offers together. In the
    // default case that is 3: two purchases and the third offer, which they make free. The stairs
    // case is over after its first take.
    for (const Case& each : {Case{"default", DateTime(2027, 1, 1, 9), 3, false},
                             Case{"one_plus_one", DateTime(2026, 12, 11, 9), 2, false},
                             Case{"one_plus_two", DateTime(2026, 12, 18, 9), 3, false},
                             Case{"stairs", DateTime(2026, 12, 25, 9), 1, true}}) {
        SCOPED_TRACE(each.name);
        const TemporaryFolder folder;
        Farm farm(folder, each.day);
        ASSERT_TRUE(farm.isThere);
        auto& feature = AM::Get<ThreePartedPromotionFeature>();
        ThreePartedPromotionCampaign* campaign = feature.TryGetPromotion();
        ASSERT_TRUE(campaign);
        const std::string window =
            campaign->Type() == ThreePartedPromotionType::Default ? "ThreeParted" : "XParted";
        farm.tapFeature("ThreePO");
        farm.hand.wait(0.8);
        Hand::savePicture(std::string("three_parted_") + each.name);
        for (int take = 0; take < each.takes; ++take) {
            // The first offer that can still be had: paid ones stay, so the next in the list is taken by its place.
            const auto& offers = campaign->Offers();
            // Looks for the first offer that is neither locked nor claimed. If offer 0 is claimed
            // and offer 1 locked, next becomes 2 and the tap goes to Offer3, as the node names
            // count from 1. With nothing left next equals the size, which ASSERT_LT stops before
            // offers is indexed.
            std::size_t next = 0;
            while (next < offers.size() && (offers[next].IsLocked() || offers[next].ClaimCounter() > 0))
                ++next;
            ASSERT_LT(next, offers.size());
            // Read anew before each take: a stipulated offer must leave the payment count as it
            // is, any other must raise it by exactly one.
            const std::int64_t payments = farm.player().Core().Payments().Count();
            farm.hand.tap((window + "/Offer" + std::to_string(next + 1) + "/Buy").c_str());
            farm.hand.wait(1.5);
            if (take == 0) Hand::savePicture(std::string("three_parted_thanks_") + each.name);
            farm.hand.wait(5);
            EXPECT_EQ(offers[next].ClaimCounter(), 1);
            EXPECT_EQ(farm.player().Core().Payments().Count(),
                      payments + (offers[next].IsStipulated() ? 0 : 1));
            if (take == 0) Hand::savePicture(std::string("three_parted_again_") + each.name);
        }
        // A promotion that is over is no longer handed out, so null is the sign for it. The other
        // kinds must still have theirs, although what was free has been taken.
        EXPECT_EQ(feature.TryGetPromotion() == nullptr, each.isOverThen);
        if (each.isOverThen) {
            farm.hand.wait(1.5);
            EXPECT_TRUE(farm.isOnFarm());
            EXPECT_FALSE(Hand::sees("ThreePO/Button"));
        }
    }
}

TEST(Promotions, AVideoThatWasSeenPaysAlsoWhenTheGameIsKilledBehindIt) {
    struct Case {
        const char *button, *window;
        DateTime day;
        int takes;  // before the offer that costs a video
        SkuId sku;
    };
    for (const Case& each :
         {Case{"MultiplePromotion", "TriplePromotion", DateTime(2026, 12, 14, 9), 1, SkuId::Hammer},
          Case{"RollingPuzzle", "RollingPuzzle", DateTime(2026, 12, 17, 9), 2, SkuId::Fireworks}}) {
        SCOPED_TRACE(each.button);
        const TemporaryFolder folder, killed;
        std::int64_t before = 0;
        {
            Farm farm(folder, each.day);
            ASSERT_TRUE(farm.isThere);
            farm.tapFeature(each.button);
            farm.hand.wait(0.8);
            for (int take = 0; take < each.takes; ++take) farm.Take(each.window);
            before = farm.Has(each.sku);
            farm.hand.tap((std::string(each.window) + "/Watch").c_str());
            ASSERT_TRUE(farm.session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); }));
            farm.hand.wait(11);
            // The files are copied while the ad is still open, since this block ends by closing
            // the Farm in the ordinary way. What it writes then goes to folder and not to killed,
            // so the next game finds no trace of an orderly end.
            std::filesystem::copy(folder.path(), killed.path(), std::filesystem::copy_options::recursive);
        }
        RunningGame game(killed);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
        // Compared while the window still waits for its button: the item is already his when it is
        // shown.
        EXPECT_EQ(game.player().UserInventory().GetSkuAmount(each.sku), before + 1);
    }
}

// Its time ends before he has taken it, while the game is closed.
TEST(Promotions, WhatIsFreeForWhoeverHasPaidReachesHimAtTheEnd) {
    struct Case {
        const char *button, *window;
        int takes;
        DateTime day;
        SkuId free;
    };
    for (const Case& each :
         {Case{"ThreePO", "XParted", 1, DateTime(2026, 12, 13, 20), SkuId::Hammer},
          Case{"MultiplePromotion", "TriplePromotion", 4, DateTime(2026, 12, 16, 20), SkuId::Coins}}) {
        SCOPED_TRACE(each.button);
        const TemporaryFolder folder;
        // Twelve hours from 20:00 lead to 08:00 on the next day, for instance from 13 to 14
        // December, and the promotion runs out in between.
        const DateTime tomorrow = each.day + engine::TimeSpan::fromHours(12);
        std::int64_t before = 0;
        {
            Farm farm(folder, each.day);
            ASSERT_TRUE(farm.isThere);
            farm.tapFeature(each.button);
            farm.hand.wait(0.8);
            for (int take = 0; take < each.takes; ++take) farm.Take(each.window, 6);
            farm.closeWindows();
            // Counted after the purchase, so what it brought is already included and a rise in the
            // next game comes from the free offer left behind.
            before = farm.Has(each.free);
            ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
        }
        RunningGame game(folder);
        game.session.clock().setUtcNow(tomorrow);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
        game.hand.wait(2);
        Hand::savePicture(std::string("promotion_late_") + each.button);
        EXPECT_GT(game.player().UserInventory().GetSkuAmount(each.free), before);
    }
}

TEST(RollingPuzzle, TheRowMovesUpAndBeginsAnew) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 17, 9));
    ASSERT_TRUE(farm.isThere);
    farm.tapFeature("RollingPuzzle");
    farm.hand.wait(0.8);
    Hand::savePicture("rolling_puzzle");
    auto* campaign = AM::Get<RollingPuzzleFeature>().TryGetPromotion();
    ASSERT_TRUE(campaign);
    // CurrentId is checked before each take, so every round also proves that the one before moved
    // the row by exactly one. The Ids go from 1 to 6, and after the sixth take the same campaign
    // object has to stand at 1.
    for (int step = 1; step <= 6; ++step) {
        EXPECT_EQ(campaign->Offers().CurrentId(), step);
        farm.Take("RollingPuzzle", 1);
        if (step == 4) Hand::savePicture("rolling_puzzle_rolls");
        farm.hand.wait(3);
    }
    EXPECT_EQ(campaign->Offers().CurrentId(), 1) << "again from the beginning";
    Hand::savePicture("rolling_puzzle_again");
}

TEST(RollingShop, AShelfShowsItsNextOffer) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 17, 9));
    ASSERT_TRUE(farm.isThere);
    farm.hand.tap("FarmHud/Coins/More");
    farm.hand.wait(1);
    Hand::savePicture("rolling_shop");
    const std::int64_t coins = farm.Has(SkuId::Coins);
    const Hand::Place button("RollingShop/Shelf2/Buy");
    farm.Take("RollingShop/Shelf2", 1.5);
    // The next offer has just come to lie under the finger.
    farm.hand.tap(button);
    farm.hand.wait(2.5);
    // The next offer costs coins, as the step with an empty purse shows, so a tap that had gone
    // through would leave less than this sum.
    EXPECT_EQ(farm.Has(SkuId::Coins), coins + soldFor(1601)[1]);
    EXPECT_EQ(farm.player().Core().Payments().Count(), 1);
    Hand::savePicture("rolling_shop_next");
    // With all coins gone the second offer can't be bought. Shelf2 is Slots()[1], and its
    // CurrentId has to remain 2.
    farm.player().UserInventory().Consume({SkuId::Coins, farm.Has(SkuId::Coins)}, {"Test", "Test"});
    farm.Take("RollingShop/Shelf2", 0.5);
    Hand::savePicture("rolling_shop_no_coins");
    EXPECT_EQ(AM::Get<RollingShopFeature>().TryGetShop()->Slots()[1].Offers.CurrentId(), 2);
}

// The day's last video may have been watched since the shelf was filled.
TEST(Promotions, AShelfThatSaysWatchTakesNoCoins) {
    struct Case {
        const char *open, *shelf, *place;
        int takes;  // before the offer that costs a video
    };
    for (const Case& each : {Case{"FarmHud/Coins/More", "RollingShop/Shelf1", "RollingShop", 0},
                             Case{"RollingPuzzle/Button", "RollingPuzzle", "RollingPuzzle", 2}}) {
        SCOPED_TRACE(each.shelf);
        const TemporaryFolder folder;
        // Keeps the shipped section and replaces its adCaps alone with one entry for this place.
        // It is written before the Farm starts, so that the game begins with it.
        engine::Json ads = shippedSection("advertisement.json");
        ads.set("adCaps", engine::Json::parse(
                              engine::format(R"([{"ap": "{0}", "s": [0], "c": 1, "at": 1}])", {each.place})));
        shipSection(folder, "advertisement.json", ads);
        Farm farm(folder, DateTime(2026, 12, 17, 9));
        ASSERT_TRUE(farm.isThere);
        if (each.takes > 0) farm.unfoldFeature(each.place);
        farm.hand.tap(each.open);
        farm.hand.wait(1);
        for (int take = 0; take < each.takes; ++take) farm.Take(each.shelf);
        const std::string shelf = each.shelf;
        const Hand::Place watch(shelf + "/Watch");
        // The video is started past the shelf, which therefore goes on saying Watch. forget() lets
        // the test go on without the result; the ad is then watched and closed by hand.
        AM::Get<IAdsFeature>().ShowRewardedVideoAsync(each.place, "Test").forget();
        farm.hand.wait(11);
        farm.hand.tap("HouseAds/CloseAd");
        farm.hand.wait(1);
        ASSERT_TRUE(Hand::sees(shelf + "/Watch"));
        const std::int64_t coins = farm.Has(SkuId::Coins);
        // Four taps without a wait: the label may turn into a price between them, and a finger
        // already on its way must not pay it. After a pause of 1.5 seconds the same offer does
        // cost coins.
        for (int taps = 0; taps < 4; ++taps) farm.hand.tap(watch);
        EXPECT_EQ(farm.Has(SkuId::Coins), coins);
        farm.hand.wait(1.5);
        farm.Take(shelf);
        EXPECT_LT(farm.Has(SkuId::Coins), coins) << "now he has seen the price";
    }
}

// Who leaves a window open until its time is up is told so, and isn't sold anything.
TEST(Promotions, AnOpenWindowTellsThatItIsOver) {
    struct Case {
        const char *feature, *window;
        DateTime day;
    };
    for (const Case& each : {Case{"MultiplePromotion", "TriplePromotion", DateTime(2026, 12, 14, 9)},
                             Case{"ThreePO", "XParted", DateTime(2026, 12, 11, 9)},
                             Case{"RollingPuzzle", "RollingPuzzle", DateTime(2026, 12, 17, 9)}}) {
        SCOPED_TRACE(each.feature);
        const TemporaryFolder folder;
        Farm farm(folder, each.day);
        ASSERT_TRUE(farm.isThere);
        farm.tapFeature(each.feature);
        farm.hand.wait(0.8);
        const std::string window = each.window;
        EXPECT_NE(Hand::find(window + "/Timer/Value").get<engine::Text>()->text(), "Finished");
        farm.pass(engine::TimeSpan::fromDays(9));
        EXPECT_EQ(Hand::find(window + "/Timer/Value").get<engine::Text>()->text(), "Finished");
        Hand::savePicture("promotion_over_" + window);
        // Buttons that are hidden or can't be pressed don't count, and one with another name may
        // stay. none_of is true for an empty list too, but the timer label read above shows that
        // the window is still there.
        const auto buttons = Hand::find(window).getAllInChildren<engine::Button>();
        EXPECT_TRUE(std::ranges::none_of(buttons, [](const auto& button) {
            const std::string& name = button->node().name();
            return button->node().isActive() && button->isInteractable() &&
                   (name == "Buy" || name == "Coins" || name == "Watch");
        }));
    }
}

// The payment may come when nobody knows the promotion any more: then there is one payout, and the player sees it.
TEST(Promotions, WhatIsPaidForLateIsHandedOutOnce) {
    struct Case {
        const char* name;
        DateTime day;
        std::function<void(Farm&)> buy;
        SkuBundle items;  // among what it holds
    };
    // Returns a step to be run on a Farm later. The inner lambda copies feature, because the
    // parameter is gone by the time it is called.
    const auto open = [](const char* feature) {
        return [feature](Farm& farm) {
            farm.tapFeature(feature);
            farm.hand.wait(0.8);
        };
    };
    const Case cases[] = {
        {"one after another",
         DateTime(2026, 12, 14, 9),
         [&](Farm& farm) {
             open("MultiplePromotion")(farm);
             for (int i = 0; i < 3; ++i) farm.Take("TriplePromotion");
             farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
             farm.Take("TriplePromotion");
         },
         // With the free one after it.
         {{SkuId::Hammer, soldFor(501)[6]}, {SkuId::Fireworks, 1}}},
        {"something on top",
         DateTime(2026, 12, 11, 9),
         [&](Farm& farm) {
             open("ThreePO")(farm);
             farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
             farm.Take("XParted");
         },
         // With what it makes free, which nobody can take any more.
         {{SkuId::Hammer, soldFor(601)[6] + soldFor(604)[6]}}},
        {"the second of two",
         DateTime(2027, 1, 1, 9),
         [&](Farm& farm) {
             open("ThreePO")(farm);
             farm.hand.tap("ThreeParted/Offer1/Buy");
             farm.hand.wait(6);
             // The first offer has been paid for in the ordinary way by now, so its contents are
             // part of the amounts counted before the restart. The late payment then accounts for
             // the second offer and the free third.
             farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
             farm.hand.tap("ThreeParted/Offer2/Buy");
             farm.hand.wait(3.5);
         },
         // With the third, which both have made free.
         {{SkuId::Fireworks, soldFor(603)[10]}}},
        {"on a shelf",
         DateTime(2026, 12, 17, 9),
         [&](Farm& farm) {
             farm.hand.tap("FarmHud/Coins/More");
             farm.hand.wait(1);
             farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
             farm.Take("RollingShop/Shelf2");
         },
         {{SkuId::Fireworks, soldFor(1601)[10]}}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        const TemporaryFolder folder;
        std::map<SkuId, std::int64_t> before;
        {
            Farm farm(folder, each.day);
            ASSERT_TRUE(farm.isThere);
            each.buy(farm);
            // Counted after the deferred purchase, of which nothing may have been handed out so
            // far. What the late delivery brings shows up as the difference to these amounts.
            for (const SkuItem& item : each.items) before[item.Sku] = farm.Has(item.Sku);
            EXPECT_TRUE(Hand::sees("Message")) << "it takes a while";
            AM::Get<Marrowtap::SaveManager>().SaveNow();
        }
        RunningGame game(folder);
        game.session.clock().setUtcNow(each.day.addDays(9));
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() || Hand::sees("Gift"); }));
        // Delivers twice and compares with the same amounts both times, so a second payout would
        // be found as a surplus.
        for (int i = 0; i < 2; ++i) {
            // Store() is called on the class and needs no Farm object; it still knows the purchase
            // that was left open in the first game.
            Farm::Store().deliverOpen();
            game.hand.wait(2);
            for (const SkuItem& item : each.items)
                EXPECT_EQ(game.player().UserInventory().GetSkuAmount(item.Sku),
                          before[item.Sku] + item.Amount);
        }
    }
}

// It was over because the clock was ahead.
TEST(MultiplePromotion, KnowsOfAPaymentThatCameWhileItWasAway) {
    const TemporaryFolder folder;
    const DateTime day(2026, 12, 14, 9);
    {
        Farm farm(folder, day);
        ASSERT_TRUE(farm.isThere);
        farm.tapFeature("MultiplePromotion");
        farm.hand.wait(0.8);
        for (int i = 0; i < 3; ++i) farm.Take("TriplePromotion");
        farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
        farm.Take("TriplePromotion");
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    {
        Farm farm(folder, day.addDays(9));
        ASSERT_TRUE(farm.isThere);
        farm.Store().deliverOpen();
        farm.hand.wait(2);
        EXPECT_EQ(farm.player().Core().Payments().Count(), 1);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    Farm farm(folder, day);
    ASSERT_TRUE(farm.isThere);
    // Five offers are behind him: three taken by hand, the one paid late and the free one that
    // follows it. Counted from 0, the sixth has Id 5.
    const auto* next = AM::Get<MultiplePromotionFeature>().CurrentOffer();
    ASSERT_TRUE(next);
    EXPECT_EQ(next->Id, 5) << "the paid one and the free one after it are his";
}

// Also when the window has gone by then.
TEST(Promotions, WhatIsPaidForLateIsReported) {
    struct Case {
        const char *feature, *window;
        DateTime day;
        int freeOnes;  // before the one for money
    };
    for (const Case& each : {Case{"MultiplePromotion", "TriplePromotion", DateTime(2026, 12, 14, 9), 3},
                             Case{"ThreePO", "XParted", DateTime(2026, 12, 11, 9), 0}}) {
        SCOPED_TRACE(each.feature);
        const TemporaryFolder folder;
        Farm farm(folder, each.day);
        ASSERT_TRUE(farm.isThere);
        farm.tapFeature(each.feature);
        farm.hand.wait(0.8);
        for (int i = 0; i < each.freeOnes; ++i) farm.Take(each.window);
        farm.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
        farm.Take(each.window);
        // A deferred purchase must not be told as a purchase yet. After deliverOpen the same list
        // has to fill, and runUntil gives the event time to reach the folder.
        EXPECT_TRUE(Told(folder, "promotion_purchased").empty());
        farm.Store().deliverOpen();
        EXPECT_TRUE(farm.session.runUntil([&] { return !Told(folder, "promotion_purchased").empty(); }));
        const auto completed = Told(folder, "offer_completed");
        // Each offer taken is told once: 3 + 1 makes four for the first row, 0 + 1 makes one for
        // the second. A wrong count ends the test here, as back() must not be called on an empty
        // list.
        ASSERT_EQ(std::ssize(completed), each.freeOnes + 1);
        EXPECT_EQ(completed.back().find("p")->find("action")->text(), "hc");
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
