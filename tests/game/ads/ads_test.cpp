/*
 * Plays the whole game against a desktop ad network whose behaviour a test can choose, and checks
 * when ads may come, what they pay and how a player gets rid of them. AdsGame starts the game in a
 * temporary folder, brings the player to a number of won levels and waits for loaded ads. Tests
 * then act through hand or ask IAdsFeature directly, let time pass, and look at the screen, the
 * coins and the inventory. The folder carries what was saved, so a second game on the same folder
 * plays the part of a restart.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "ads/api/ads_feature.h"
#include "ads/api/no_ads.h"
#include "ads/framework/ad_composition_root.h"
#include "ads/house/house_ads.h"
#include "ads/plugins/ad_block_tracker.h"
#include "ads/policy/ads_feature_impl.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "engine/audio/audio.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "game/running_game.h"
#include "host/api/placement_collection.h"
#include "hud/pregame/start_level_popups.h"
#include "platform/services.h"
#include "rewards/api/level_features.h"
#include "store/screens/store_popup.h"
#include "ui/api/popup_id.h"
#include "ui/toolkit/safe_area.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using platform::DesktopAds;

namespace {

// A player who has won so many levels, and a network that behaves in a certain way.
struct AdsGame : RunningGame {
    // The game itself starts first, in RunningGame, and learns the preference and the behaviour
    // after that. A constructor can't use ASSERT, so the outcome goes into isReady, which tests
    // check before they rely on the farm and on loaded ads.
    AdsGame(const TemporaryFolder& folder, int levelsWon,
            DesktopAds::Behaviour behaviour = DesktopAds::Behaviour::Ready)
        : RunningGame(folder) {
        engine::Preferences::current().setInt("house_ads_as_network", 1);
        DesktopAds::current()->setBehaviour(behaviour);
        // With Nothing there is no wait for ads, so arriving at the farm is enough. Otherwise both
        // kinds must be ready, because tests ask for either without waiting again.
        isReady =
            visitFarm(levelsWon) && (behaviour == DesktopAds::Behaviour::Nothing || session.runUntil([] {
                auto& root = AM::Get<Ads::AdCompositionRoot>();
                return root.CanPresent("RewardedVideo", "Test") && root.CanPresent("Interstitial", "Test");
            }));
        hand.wait(2);
    }
    IAdsFeature& ads() { return AM::Get<IAdsFeature>(); }
    std::int64_t coins() { return player().Coins(); }
    // From the tap on the video in the store to the moment when the player has the game back.
    void openStore() {
        Presentation::OpenStoreButton::OpenStore();
        hand.wait(1.5);
    }
    bool isReady = false;
};

// Means the full-screen ad; the banner, the card and the song have nodes of their own and don't
// count.
bool SeesAd() {
    return Hand::sees("HouseAds/FullScreen/Pictures");
}

}  // namespace

TEST(Ads, WithoutANetworkOnlyComeWhenThePlayerAsksForThem) {
    const TemporaryFolder folder;
    AdsGame game(folder, levelsUntil("noAds"));
    ASSERT_TRUE(game.isReady);
    const auto& status = AM::Get<INoAdsStatus>();
    // The same running game loses its network halfway, and gets two seconds to follow.
    for (const bool isNetwork : {true, false}) {
        SCOPED_TRACE(isNetwork);
        engine::Preferences::current().setInt("house_ads_as_network", isNetwork ? 1 : 0);
        game.hand.wait(2);
        Hand::savePicture(isNetwork ? "ads_with_network" : "ads_without_network");
        EXPECT_EQ(game.ads().BannerUiEnabled(), isNetwork);
        EXPECT_EQ(game.ads().CanShowInterstitial("LevelCompleted", true), isNetwork);
        EXPECT_EQ(Hand::sees(game.unfoldFeature("NoAds")), isNetwork) << "there is nothing to be freed from";
        // The status also reads as active without a purchase, so it isn't proof that one was made;
        // tests of the purchase look for SkuId::NoAds in the inventory.
        EXPECT_EQ(status.IsNoAdsActive(), !isNetwork) << "nothing pauses for the sake of ads";
        EXPECT_TRUE(game.ads().CanShowRewardedVideo("StoreItem")) << "that is the player's choice";
    }
}

// Three steps with one offer: closed after a second it pays nothing, watched past RewardSeconds it
// pays 20 coins, and a day later more videos are left than right after watching.
TEST(Ads, AVideoOfTheStorePaysOnceWhenItWasSeenToItsEnd) {
    const TemporaryFolder folder;
    AdsGame game(folder, 12);
    ASSERT_TRUE(game.isReady);
    game.openStore();
    const std::int64_t before = game.coins();
    Hand::savePicture("ads_store");
    game.hand.tap("VideoBundle/Watch");
    game.hand.wait(1);
    ASSERT_TRUE(SeesAd());
    Hand::savePicture("ads_video");

    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(3);
    EXPECT_FALSE(SeesAd());
    EXPECT_EQ(game.coins(), before) << "closed too early";

    game.hand.tap("VideoBundle/Watch");
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    Hand::savePicture("ads_video_end");
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(3);
    EXPECT_EQ(game.coins() - before, 20);
    Hand::savePicture("ads_rewarded");

    const int left = game.ads().GetAdsLeftUntilCap("StoreItem");
    game.pass(engine::TimeSpan::fromDays(1));
    EXPECT_GT(game.ads().GetAdsLeftUntilCap("StoreItem"), left) << "each day has its own";
}

// The ad may have led him away, and the phone needs its memory for others.
TEST(Ads, AVideoThatWasSeenPaysOnceAlsoWhenTheGameIsKilledBehindIt) {
    for (const auto behaviour : {DesktopAds::Behaviour::Ready, DesktopAds::Behaviour::Nothing}) {
        SCOPED_TRACE(static_cast<int>(behaviour));
        // Two phones come out of one game: killed gets a copy of the folder while the ad still
        // covers the screen, folder goes on until the ad is closed and paid.
        const TemporaryFolder folder, killed;
        std::int64_t before = 0;
        {
            AdsGame game(folder, 12, behaviour);
            game.openStore();
            before = game.coins();
            game.hand.tap("VideoBundle/Watch");
            ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); }));
            game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
            // Must stand after the reward is earned and before CloseAd, or the copy would hold a
            // game with nothing owed or one already paid.
            std::filesystem::copy(folder.path(), killed.path(), std::filesystem::copy_options::recursive);
            game.hand.tap("HouseAds/CloseAd");
            game.hand.wait(3);
            EXPECT_EQ(game.coins(), before + 20);
        }
        // The coins are the same on both, before + 20. On killed the reward is announced for
        // collecting, and its coins count before anybody taps; on folder an announcement would
        // point to a second payment.
        for (const TemporaryFolder* phone : {&killed, &folder}) {
            RunningGame game(*phone);
            ASSERT_TRUE(
                game.session.runUntil([&] { return game.isOnFarm() || Hand::sees("AutoCollect/Collect"); }));
            game.hand.wait(1);
            if (phone == &killed) Hand::savePicture("ads_late_reward");
            EXPECT_EQ(Hand::sees("AutoCollect/Collect"), phone == &killed);
            EXPECT_EQ(game.player().Coins(), before + 20);
        }
    }
}

TEST(Ads, WhateverTheNetworkDoesTheGameGoesOn) {
    struct Case {
        DesktopAds::Behaviour behaviour;
        bool pays;
    };
    const TemporaryFolder folder;
    AdsGame game(folder, 12);
    ASSERT_TRUE(game.isReady);
    const engine::AudioGroup& music = *Hand::find("Audio/Music").get<engine::AudioSource>()->group();
    const float loud = music.volume();
    const auto leaveAndComeBack = [] {
        for (const bool isPaused : {true, false})
            Messaging::Messenger::Send(Messaging::OnApplicationPauseMessage(isPaused));
    };
    // Fails, ClosesEarly and Silent must end in false, RewardsLate, Repeats and Forgets in true.
    // Either way the task has to finish, so that a caller who awaits it isn't left hanging.
    for (const Case& one :
         {Case{DesktopAds::Behaviour::Fails, false}, Case{DesktopAds::Behaviour::ClosesEarly, false},
          Case{DesktopAds::Behaviour::Silent, false}, Case{DesktopAds::Behaviour::RewardsLate, true},
          Case{DesktopAds::Behaviour::Repeats, true}, Case{DesktopAds::Behaviour::Forgets, true}}) {
        SCOPED_TRACE(static_cast<int>(one.behaviour));
        // Waits under Ready for a loaded video before the next behaviour is set; that is why the
        // loop puts Ready back at its end.
        ASSERT_TRUE(game.session.runUntil([&] { return game.ads().CanShowRewardedVideo("Test"); }));
        DesktopAds::current()->setBehaviour(one.behaviour);
        // Counts how often the task reports its end: whatever the network repeats, the caller must
        // hear of it once.
        int answers = 0;
        const engine::Task<bool> video = game.ads().ShowRewardedVideoAsync("Test", "Test");
        video.whenDone([&] { ++answers; });
        // Lowered while the ad runs; after it the volume must be exactly loud again, whichever way
        // the ad ended.
        EXPECT_LT(music.volume(), loud);
        // The player is called away, and comes back to the ad.
        if (one.behaviour != DesktopAds::Behaviour::Forgets) leaveAndComeBack();
        game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
        if (SeesAd()) game.hand.tap("HouseAds/CloseAd");
        // Forgets gets no pause and return, and twice the time to come to an answer.
        game.hand.wait(one.behaviour == DesktopAds::Behaviour::Forgets ? 6 : 3);
        ASSERT_TRUE(video.isDone());
        EXPECT_EQ(video.result(), one.pays);
        EXPECT_EQ(answers, 1);
        EXPECT_EQ(music.volume(), loud);
        EXPECT_FALSE(SeesAd());
        DesktopAds::current()->setBehaviour(DesktopAds::Behaviour::Ready);
    }
}

// With nine wins even the videos a player asks for are held back; other tests here watch them from
// twelve wins on.
TEST(Ads, NoneInTheFirstTenLevels) {
    const TemporaryFolder folder;
    AdsGame game(folder, 9);
    ASSERT_TRUE(game.isReady);
    EXPECT_FALSE(game.ads().CanShowRewardedVideo("StoreItem"));
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
    EXPECT_FALSE(game.ads().BannerUiEnabled());
    EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
}

TEST(Ads, WhoeverPaysForItIsFreeFromAdsAtOnceAndAfterARestart) {
    const TemporaryFolder folder;
    {
        // The block ends the first game before the second opens the same folder, so that what the
        // second knows of the purchase comes from the save.
        AdsGame game(folder, 14);
        ASSERT_TRUE(game.isReady);
        EXPECT_TRUE(game.ads().BannerUiEnabled());
        EXPECT_TRUE(Hand::sees("HouseAds/Banner/Strip"));
        EXPECT_TRUE(game.ads().CanShowInterstitial("LevelCompleted", false));
        Hand::savePicture("ads_banner_farm");

        game.openStore();
        game.hand.drag({0, -300}, {0, 500}, 0.3);
        game.hand.wait(1);
        Hand::savePicture("ads_no_ads_offer");
        game.hand.tap("SimpleBundle/Buy");
        game.hand.wait(1);
        Hand::savePicture("ads_no_ads_bought");
        EXPECT_FALSE(game.ads().BannerUiEnabled());
        EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
        EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
        EXPECT_TRUE(game.ads().CanShowRewardedVideo("StoreItem")) << "those the player asks for";
        game.hand.wait(2);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    AdsGame game(folder, 14);
    ASSERT_TRUE(game.isReady);
    EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
}

TEST(Ads, EveryThirdOccasionShowsAnInterstitialAndThenThereIsAPause) {
    const TemporaryFolder folder;
    AdsGame game(folder, 13);
    ASSERT_TRUE(game.isReady);
    // Occasions one and two finish their task without an ad. The third shows one, and its task is
    // still open while the ad stands there.
    for (int occasion = 1; occasion <= 3; ++occasion) {
        const engine::Task<void> ad = game.ads().ShowInterstitialAsync("LevelCompleted", false);
        game.hand.wait(1);
        EXPECT_EQ(SeesAd(), occasion == 3);
        EXPECT_EQ(ad.isDone(), occasion < 3);
    }
    EXPECT_FALSE(Hand::sees("HouseAds/CloseAd")) << "only after a moment";
    game.hand.wait(Presentation::HouseAds::CloseSeconds);
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1);
    EXPECT_FALSE(SeesAd());
    // The ad has just been closed, and the next has to wait; three minutes later it is allowed.
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", false));
    game.pass(engine::TimeSpan::fromMinutes(3));
    EXPECT_TRUE(game.ads().CanShowInterstitial("LevelCompleted", false));
    // The pause is over by now, so it isn't what holds back an ad here.
    AM::Get<PlacementCollection>().Invoke("TaskCompleted");
    game.hand.wait(1);
    EXPECT_FALSE(SeesAd()) << "never after a repair";
}

TEST(Ads, AVideoBringsMovesWhenTheyHaveRunOut) {
    const TemporaryFolder folder;
    AdsGame game(folder, 13);
    ASSERT_TRUE(game.isReady);
    ASSERT_TRUE(game.waitForLevel(14));
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    popups.Show(Marrowtap::PopupID::out_of_moves);
    game.hand.wait(1.5);
    Hand::savePicture("ads_out_of_moves");
    game.hand.tap("OutOfMoves/Video");
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    ASSERT_TRUE(SeesAd());
    // The level takes them at once.
    std::vector<std::int64_t> moves;
    // Listens from before the ad is closed, since closing brings the reward. Changes are collected
    // instead of a balance, so one single gain of 3 is proved and a second payment would show.
    const engine::Subscription given = game.player().UserInventory().AddChangeListener(
        SkuId::Moves, [&](const SkuItemChangedEventArgs& change) { moves.push_back(change.SkuAmountDelta); });
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1.5);
    EXPECT_EQ(moves, std::vector<std::int64_t>{3});
    EXPECT_FALSE(popups.HasActivePopup(Marrowtap::PopupID::out_of_moves));
}

TEST(Ads, SubscribersAreFreeFromThemAtOnce) {
    const TemporaryFolder folder;
    AdsGame game(folder, 14);
    ASSERT_TRUE(game.isReady);
    EXPECT_TRUE(Hand::sees("HouseAds/Banner/Strip"));
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::vip_subscription_offer_popup);
    game.hand.wait(1);
    Hand::savePicture("ads_vip");
    game.hand.tap("VipOffer/Buy");
    game.hand.wait(2);
    EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
}

TEST(Ads, AnotherKindIsShownWhereItBringsInSoMuchMore) {
    using namespace Kestrova::Ads;
    const AdUnitDefinition video{&AdUnitTypes::RewardedVideo, "v", 0},
        second{&AdUnitTypes::RewardedVideo, "v2", 1}, interstitial{&AdUnitTypes::Interstitial, "i", 0},
        card{&AdUnitTypes::MRec, "m", 0};
    HighestValueBiddingProvider bidding;
    // Asks on behalf of the first video, units[1], and writes the ids in the order the bidding
    // gives, with a blank after each; hence the blanks at the ends below.
    const auto order = [&](double interstitialValue) {
        std::string ids;
        const AdUnitValue units[] = {
            {&interstitial, interstitialValue}, {&video, 1}, {&second, 0.8}, {&card, 50}};
        for (const AdUnitValue& unit : bidding.GetOverrides(units[1], units))
            ids += unit.Unit->AdUnitId + " ";
        return ids;
    };
    EXPECT_EQ(order(9), "") << "nothing stands in for it";
    bidding.SetOverrideMultiplier("RewardedVideo", "Interstitial", 1.5f);
    // The interstitial has to be worth more than 1.5 times what it replaces. At 2 it beats 1 * 1.5
    // and goes first; at 1.2 it beats neither 1.5 nor 0.8 * 1.5 = 1.2, and goes last.
    EXPECT_EQ(order(2), "i v v2 ");
    EXPECT_EQ(order(1.2), "v v2 i ");
    EXPECT_EQ(order(0), "v v2 ") << "nothing loaded";
    // The factor may also come from a function, and 0 rules the kind out, though the interstitial
    // at 2 came first before. The card at 50 isn't listed in any of these orders, since no factor
    // is set for its kind.
    bidding.SetOverrideMultiplier("RewardedVideo", "Interstitial",
                                  [](const auto&, const auto&) { return 0.0f; });
    EXPECT_EQ(order(2), "v v2 ");
}

TEST(Ads, WhereNetworksAlwaysFailSomethingKeepsAdsAway) {
    using namespace Kestrova::Ads;
    const TemporaryFolder folder;
    AdsGame game(folder, 12);
    ASSERT_TRUE(game.isReady);
    auto& tracker = AM::Get<AdBlock::AdBlockTrackerPlugin>();
    const AdUnitDefinition unit{&AdUnitTypes::Interstitial, "i", 0};
    const auto fail = [&](AdErrorCategories category, int times) {
        for (int i = 0; i < times; ++i) tracker.OnAdLoadFailed(unit, nullptr, {-1, "", category});
    };
    game.pass(engine::TimeSpan::fromMinutes(5));
    fail(AdErrorCategories::NoFill, 6);
    EXPECT_FALSE(tracker.IsAdBlockDetected()) << "no ads at the moment, that is all";
    // Six answers of NoFill didn't raise the alarm, seven network errors do. A single loaded ad
    // then takes it back, so a passing loss of connection leaves no lasting mark.
    fail(AdErrorCategories::NetworkError, 7);
    EXPECT_TRUE(tracker.IsAdBlockDetected());
    tracker.OnAdLoaded(unit, {});
    EXPECT_FALSE(tracker.IsAdBlockDetected());
}

TEST(Ads, WithoutANetworkTheGameShowsItsOwn) {
    const TemporaryFolder folder;
    AdsGame game(folder, 12, DesktopAds::Behaviour::Nothing);
    game.openStore();
    const std::int64_t before = game.coins();
    game.hand.tap("VideoBundle/Watch");
    game.hand.wait(1);
    ASSERT_TRUE(SeesAd());
    // The game's own ad holds back its button too: it is missing after one second and there after
    // eleven more.
    EXPECT_FALSE(Hand::sees("HouseAds/CloseAd"));
    game.hand.wait(11);
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(3);
    EXPECT_EQ(game.coins() - before, 20);
    game.hand.pressBack();
    game.hand.wait(2);
    EXPECT_TRUE(Hand::sees("DefaultBanner/Own"));
    Hand::savePicture("ads_own_banner");
}

TEST(Ads, FiveVideosInADayFreeFromAdsForOne) {
    const TemporaryFolder folder;
    AdsGame game(folder, 14);
    ASSERT_TRUE(game.isReady);
    DesktopAds::current()->setScreen(nullptr);  // each is seen to its end at once
    for (int video = 1; video <= 5; ++video) {
        ASSERT_TRUE(game.session.runUntil([&] { return game.ads().CanShowRewardedVideo("Test"); }));
        const engine::Task<bool> watched = game.ads().ShowRewardedVideoAsync("Test", "Test");
        // The progress towards the goal comes up after each video and leaves by itself: seen at
        // 1.2 seconds, gone at 1.2 + 0.8 + 3.2 = 5.2.
        game.hand.wait(1.2);
        Hand::savePicture("ads_goal_" + std::to_string(video));
        EXPECT_TRUE(Hand::sees("VideoProgress/VideoGoal"));
        game.hand.wait(0.8);
        if (video == 5) Hand::savePicture("ads_goal_reached");
        game.hand.wait(3.2);
        EXPECT_FALSE(Hand::sees("VideoProgress/VideoGoal"));
        EXPECT_EQ(game.player().UserInventory().Contains(SkuId::NoAds), video == 5);
    }
}

TEST(Ads, FreedomFromAdsIsSoldOnTheFarmAndByTheBannersCross) {
    for (const char* button : {"NoBanner", "NoAds"}) {
        SCOPED_TRACE(button);
        const TemporaryFolder folder;
        AdsGame game(folder, levelsUntil("noAds"));
        ASSERT_TRUE(game.isReady);
        ASSERT_TRUE(Hand::sees("HouseAds/Banner/Strip"));
        Hand::savePicture("ads_for_sale");
        // The comparison goes through std::string, as two char pointers would be compared by
        // address.
        button == std::string("NoAds") ? game.tapFeature("NoAds") : game.hand.tap("BannerCross/NoBanner");
        game.hand.wait(2);
        // Either button just leads to the offer in the store; buying takes another tap, on the row
        // itself.
        EXPECT_FALSE(game.player().UserInventory().Contains(SkuId::NoAds)) << "it names no price";
        Hand::savePicture("ads_store_row");
        game.hand.tap("SimpleBundle/Buy");
        game.hand.wait(2);
        EXPECT_TRUE(game.player().UserInventory().Contains(SkuId::NoAds));
        EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
        EXPECT_FALSE(Hand::sees("BannerCross/NoBanner"));
        Hand::savePicture("ads_bought_on_the_farm");
    }
}

TEST(Ads, OneReminderTellsThatTheyCanBeBoughtAway) {
    const TemporaryFolder folder;
    AdsGame game(folder, 40);
    ASSERT_TRUE(game.isReady);
    std::vector<Marrowtap::PopupID> shown;
    // Notes popups in the order they appear, which the last check needs: the store has to follow
    // right after the reminder.
    const auto watch = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe(
        [&](Marrowtap::PopupID id) { shown.push_back(id); });
    // Two levels give the reminder two chances, so showing it on both would fail the count.
    for (const int level : {41, 42}) {
        ASSERT_TRUE(game.waitForLevel(level));
        game.findAllWords();
        game.goHome();
    }
    const auto reminder = std::ranges::find(shown, Marrowtap::PopupID::no_ads_bundle_tutorial_popup);
    ASSERT_NE(reminder, shown.end());
    EXPECT_EQ(std::ranges::count(shown, *reminder), 1);
    EXPECT_EQ(*std::next(reminder), Marrowtap::PopupID::store);
}

TEST(Ads, VideosPayForTasksAndLooks) {
    const TemporaryFolder folder;
    {
        AdsGame game(folder, 40);
        ASSERT_TRUE(game.isReady);
        // Changes the farm's tasks and saves, so that the second game opens on a farm that is
        // already in this state.
        Vistas::VistasSwitchController::ActiveFarm()->CheatTaskBatchedChanged(111, true);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    AdsGame game(folder, 40);
    ASSERT_TRUE(game.isReady);
    DesktopAds::current()->setScreen(nullptr);  // each is seen to its end at once
    auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    ASSERT_EQ(game.player().Shovels(), 0);
    game.hand.tap("NextTask/Tasks");
    game.hand.wait(1);
    // The seasonal room is offered first.
    if (Hand::sees("SeasonalOptions/Farm")) game.hand.tap("SeasonalOptions/Farm");
    game.hand.wait(1);
    Hand::savePicture("ads_tasks");
    EXPECT_FALSE(farm->IsScriptRunning());
    for (int video = 1; video <= 3; ++video) {
        game.hand.tap("ChooseTasks/Watch");
        // After the third video just one second passes, so that the check still finds the story
        // running.
        game.hand.wait(video < 3 ? 6 : 1);
    }
    EXPECT_TRUE(farm->IsScriptRunning()) << "the roof is being covered";
    game.passStory();
    game.hand.wait(3);
    // Whoever skips several stories is asked whether he wants any.
    if (AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) game.hand.pressBack();

    const std::int64_t coins = game.coins();
    farm->ShowChoices(
        farm->TaskGroupsC().Share(farm->TaskGroupsC().GetTask("FarmEntrance", "ReplaceMailbox")),
        Vistas::ChoiceSelectionMode::Change);
    game.hand.wait(2);
    Hand::savePicture("ads_looks");
    Hand::find("Cards").getAllInChildren<engine::Button>()[2]->press();
    game.hand.wait(0.5);
    game.hand.tap("Choices/Ok");
    game.hand.wait(1);
    Hand::savePicture("ads_coins_or_video");
    game.hand.tap("CoinsOrVideo/Watch");
    game.hand.wait(2);
    EXPECT_EQ(game.player().VistasState().find("ReplaceMailbox")->stateId, 3);
    // The look could have been paid in coins, as the choice between coins and video shows; the
    // unchanged balance proves that the video has covered it whole.
    EXPECT_EQ(game.coins(), coins);
}

TEST(Ads, AVideoThatWasSeenPaysAlsoWhenTheGameIsClosedOverIt) {
    const TemporaryFolder folder;
    std::int64_t before = 0;
    {
        AdsGame game(folder, 12);
        ASSERT_TRUE(game.isReady);
        game.openStore();
        before = game.coins();
        game.hand.tap("VideoBundle/Watch");
        // Time enough to earn the reward, but CloseAd isn't tapped: the game ends with the ad
        // still open, and after the next start the coins must be there.
        game.hand.wait(Presentation::HouseAds::RewardSeconds + 2);
        ASSERT_TRUE(SeesAd());
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([] { return AM::Find<IGameManager>() && AM::Find<Player>(); }));
    EXPECT_EQ(game.player().Coins() - before, 20);
}

TEST(Ads, ACardAndASongComeNowAndThen) {
    const TemporaryFolder folder;
    AdsGame game(folder, 16);
    ASSERT_TRUE(game.isReady);
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::play_game_pboosters,
                                             Presentation::StartLevelPreGameBoosterPopupInData{});
    game.hand.wait(1);
    Hand::savePicture("ads_before_level");
    EXPECT_TRUE(Hand::sees("StartGameBoosters/VideoGoal"));
    game.hand.tap("StartGameBoosters/Play");
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    game.hand.wait(5);
    EXPECT_FALSE(Hand::sees("HouseAds/Song/Note")) << "it would lie over the lesson about a booster";
    // Once the lesson is over, nothing holds the song back; sixteen seconds after it was seen it
    // must have left by itself.
    game.passBoosterTutorial();
    EXPECT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/Song/Note"); }));
    Hand::savePicture("ads_song");
    game.hand.wait(16);
    EXPECT_FALSE(Hand::sees("HouseAds/Song/Note"));

    int cards = 0;
    for (int level = 1; level <= 12; ++level) {
        // Without a screen the interstitial is over at once; the card, though, has to be seen, so
        // the screen is put back before ShowMRec.
        DesktopAds::current()->setScreen(nullptr);
        game.ads().ShowInterstitialAsync("Test", true).forget();
        game.hand.wait(0.5);
        DesktopAds::current()->setScreen(AM::Scene<Presentation::HouseAds>());
        // False means that it isn't the card's turn; twelve rounds have room for two full fives,
        // hence two cards.
        if (!game.ads().ShowMRec("LevelCompleted")) continue;
        ++cards;
        game.hand.wait(0.1);
        EXPECT_TRUE(Hand::sees("HouseAds/MRec/Card"));
        Hand::savePicture("ads_card");
        game.ads().HideMRec();
        EXPECT_FALSE(Hand::sees("HouseAds/MRec/Card"));
    }
    EXPECT_EQ(cards, 2) << "at every fifth level";
}

TEST(Ads, ACardThatBringsInMoreTakesTheFullScreenAdsPlace) {
    const TemporaryFolder folder;
    AdsGame game(folder, 13);
    ASSERT_TRUE(game.isReady);
    auto& root = AM::Get<Ads::AdCompositionRoot>();
    // A factor of 0.01 lets the card win with little more than a hundredth of the interstitial's
    // value.
    root.Bidding().SetOverrideMultiplier("Interstitial", "MRec", 0.01f);
    // The card must be loaded before the interstitial is asked for, or there is nothing to put in
    // its place.
    root.FindController(Ads::AdUnitTypes::MRec)->Prepare();
    game.hand.wait(2);
    const engine::Task<void> ad = game.ads().ShowInterstitialAsync("Test", true);
    game.hand.wait(1);
    EXPECT_TRUE(Hand::sees("HouseAds/MRec/Card"));
    EXPECT_TRUE(Hand::sees("AdCover/Countdown"));
    EXPECT_FALSE(Hand::sees("AdCover/SkipAd"));
    Hand::savePicture("ads_card_instead");
    // The cover counts down first and offers SkipAd later; after the tap on it the task must be
    // done and both card and cover gone.
    game.hand.wait(4);
    Hand::savePicture("ads_card_skip");
    game.hand.tap("AdCover/SkipAd");
    game.hand.wait(1);
    EXPECT_TRUE(ad.isDone());
    EXPECT_FALSE(Hand::sees("HouseAds/MRec/Card"));
    EXPECT_FALSE(Hand::sees("AdCover/Behind"));
}

TEST(Ads, AWallOfOffersIsLeftAtOnceAndAnyVideoPaysOnlyAtItsEnd) {
    const TemporaryFolder folder;
    AdsGame game(folder, 13);
    ASSERT_TRUE(game.isReady);
    auto& root = AM::Get<Ads::AdCompositionRoot>();
    // Kind, seconds watched beyond the first, and whether it pays. The wall pays even when left
    // after that one second; the rewarded interstitial has to run past RewardSeconds.
    for (const auto& [kind, seconds, pays] :
         {std::tuple("Offerwall", 0.0, true), std::tuple("RewardedInterstitial", 0.0, false),
          std::tuple("RewardedInterstitial", Presentation::HouseAds::RewardSeconds + 1.0, true)}) {
        SCOPED_TRACE(kind);
        ASSERT_TRUE(game.session.runUntil([&] { return root.CanPresent(kind, "Test"); }));
        const engine::Task<Ads::AdOutcome> ad = root.Present(kind, "Test");
        game.hand.wait(1 + seconds);
        ASSERT_TRUE(SeesAd());
        game.hand.tap("HouseAds/CloseAd");
        ASSERT_TRUE(game.session.runUntil([&] { return ad.isDone(); }));
        EXPECT_EQ(ad.result().ShouldReward, pays);
    }
}

TEST(Ads, WhatTheChaseHasPaidStandsBelowTheCard) {
    const TemporaryFolder folder;
    AdsGame game(folder, 16);
    ASSERT_TRUE(game.isReady);
    DesktopAds::current()->setScreen(nullptr);
    // The card comes with every fifth interstitial, so five without a screen bring its turn.
    for (int i = 0; i < 5; ++i) {
        game.ads().ShowInterstitialAsync("Test", true).forget();
        game.hand.wait(0.5);
    }
    DesktopAds::current()->setScreen(AM::Scene<Presentation::HouseAds>());
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::daily_chase_reward,
        DailyChaseInGameRewardInData{SkuBundle({SkuItem(SkuId::Coins, 40), SkuItem(SkuId::Hammer, 1)}),
                                     nullptr});
    game.hand.wait(2.5);
    Hand::savePicture("ads_chase_reward");
    const engine::Rect card = game.ads().GetMRecRect();
    // A card of no height would mean that none is shown, and the comparison below would say
    // nothing.
    ASSERT_GT(card.height, 0);
    const engine::Node& items = Hand::find("ChaseReward/RewardItems/First");
    // The upper edge of the rewards must lie below the card's lower edge, in screen coordinates
    // that grow upwards.
    EXPECT_LT(engine::Canvas::toScreen(items, items.rectangle()->rect().max()).y, card.y);
    // True tells that a card was there to hide; the second call finds none, and the empty
    // rectangle agrees.
    EXPECT_TRUE(game.ads().HideMRecIfVisible());
    EXPECT_FALSE(game.ads().HideMRecIfVisible());
    EXPECT_EQ(game.ads().GetMRecRect(), engine::Rect());
}
