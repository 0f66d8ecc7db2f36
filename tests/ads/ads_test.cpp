/*
 * Plays the whole game against a desktop ad network whose behaviour can be switched, and checks
 * when ads appear, what they pay and who is spared them. Each test builds an AdsGame with a number
 * of won levels and asserts isReady before anything else. It then taps like a player or asks
 * IAdsFeature directly, and lets game time pass so that answers arrive. What counts is what can be
 * seen or measured: the ad on the screen, the coins, the music's volume, the state of the returned
 * task.
 */
#include <gtest/gtest.h>

#include "ads/api/ads_feature.h"
#include "ads/framework/ad_composition_root.h"
#include "ads/house/house_ads.h"
#include "ads/policy/ads_feature_impl.h"
#include "engine/audio/audio.h"
#include "game/running_game.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "store/screens/store_popup.h"
#include "ui/toolkit/safe_area.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using platform::DesktopAds;

namespace {

// A player who has won so many levels, and a network that behaves in a certain way.
struct AdsGame : RunningGame {
    AdsGame(const TemporaryFolder& folder, int levelsWon, DesktopAds::Behaviour behaviour = DesktopAds::Behaviour::Ready)
        : RunningGame(folder) {
        // Set before the farm is visited, so that the network already behaves this way while the
        // game waits for its ads below.
        DesktopAds::current()->setBehaviour(behaviour);
        // The wait for both formats starts only if the farm was reached. If either step fails,
        // isReady stays false and the ASSERT at the head of each test ends it there.
        isReady = visitFarm(levelsWon) && session.runUntil([] {
            auto& root = AM::Get<Ads::AdCompositionRoot>();
            return root.CanPresent("RewardedVideo") && root.CanPresent("Interstitial");
        });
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

// True while the picture of the full-screen ad can be seen; the banner strip has a path of its own
// and doesn't count.
bool SeesAd() {
    return Hand::sees("HouseAds/FullScreen/Pictures");
}

}  // namespace

TEST(Ads, AVideoOfTheStorePaysOnceWhenItWasSeenToItsEnd) {
    const TemporaryFolder folder;
    AdsGame game(folder, 12);
    ASSERT_TRUE(game.isReady);
    game.openStore();
    // Read once the store is open, so that the difference at the end holds only what the videos
    // paid.
    const std::int64_t before = game.coins();
    Hand::savePicture("ads_store");
    game.hand.tap("VideoBundle/Watch");
    game.hand.wait(1);
    ASSERT_TRUE(SeesAd());
    Hand::savePicture("ads_video");

    // Closed after about a second, before the reward is due: the balance must stay as it was, and
    // the same offer must still be there for a second try.
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(3);
    EXPECT_FALSE(SeesAd());
    EXPECT_EQ(game.coins(), before) << "closed too early";

    game.hand.tap("VideoBundle/Watch");
    // One second past the reward time, so the second closing comes after the reward has been
    // earned. The 20 coins below are the pay of one video, which shows that the first one added
    // nothing later either.
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    Hand::savePicture("ads_video_end");
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(3);
    EXPECT_EQ(game.coins() - before, 20);
    Hand::savePicture("ads_rewarded");
}

TEST(Ads, WhateverTheNetworkDoesTheGameGoesOn) {
    // What the network does with the next video, and whether the player should be paid for it.
    struct Case {
        DesktopAds::Behaviour behaviour;
        bool pays;
    };
    const TemporaryFolder folder;
    AdsGame game(folder, 12);
    ASSERT_TRUE(game.isReady);
    const engine::AudioGroup& music = *Hand::find("Audio/Music").get<engine::AudioSource>()->group();
    // The volume before any ad; each pass must come back to exactly this value.
    const float loud = music.volume();
    for (const Case& one : {Case{DesktopAds::Behaviour::Fails, false}, Case{DesktopAds::Behaviour::ClosesEarly, false},
                            Case{DesktopAds::Behaviour::Silent, false}, Case{DesktopAds::Behaviour::RewardsLate, true},
                            Case{DesktopAds::Behaviour::Repeats, true}}) {
        SCOPED_TRACE(static_cast<int>(one.behaviour));
        // The pass before may have used up or lost its ad, so a new one has to be ready before the
        // network is told to misbehave.
        ASSERT_TRUE(game.session.runUntil([&] { return game.ads().CanShowRewardedVideo("Test"); }));
        DesktopAds::current()->setBehaviour(one.behaviour);
        int answers = 0;
        const engine::Task<bool> video = game.ads().ShowRewardedVideoAsync("Test", "Test");
        // Counts how often the task reports its end. The network that repeats itself must still
        // lead to one answer.
        video.whenDone([&] { ++answers; });
        // No frame has run since the call, so the music must be turned down within
        // ShowRewardedVideoAsync itself.
        EXPECT_LT(music.volume(), loud);
        game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
        // Some behaviours leave no ad on the screen, and then there is nothing to tap. The three
        // seconds after this leave room for a reward that comes late.
        if (SeesAd()) game.hand.tap("HouseAds/CloseAd");
        game.hand.wait(3);
        ASSERT_TRUE(video.isDone());
        EXPECT_EQ(video.result(), one.pays);
        EXPECT_EQ(answers, 1);
        EXPECT_EQ(music.volume(), loud);
        EXPECT_FALSE(SeesAd());
        // Back to normal, or the wait for a loaded video at the top of the next pass might never
        // end.
        DesktopAds::current()->setBehaviour(DesktopAds::Behaviour::Ready);
    }
}

TEST(Ads, NoneInTheFirstTenLevels) {
    const TemporaryFolder folder;
    // Nine wins leave the player within the first ten levels. The ads themselves are loaded, as
    // isReady shows, so the refusals below come from the game's rules and not from an empty
    // network.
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
        // This game must be gone before the second one starts on the same folder. The folder is
        // declared outside the block, so the save outlives the first game.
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
        // Written out explicitly, so that the restart below finds the purchase whether or not the
        // game has saved by itself in the meantime.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // A new game on the old folder: only what was saved can keep the ads away now.
    AdsGame game(folder, 14);
    ASSERT_TRUE(game.isReady);
    EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
}

TEST(Ads, EveryThirdOccasionShowsAnInterstitialAndThenThereIsAPause) {
    const TemporaryFolder folder;
    AdsGame game(folder, 13);
    ASSERT_TRUE(game.isReady);
    for (int occasion = 1; occasion <= 3; ++occasion) {
        // Occasions one and two finish within the second and show nothing. The third shows the ad,
        // and its task stays open until the ad is closed.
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
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", false));
    // Straight after an ad the next one is refused; three minutes later it is allowed again.
    game.pass(engine::TimeSpan::fromMinutes(3));
    EXPECT_TRUE(game.ads().CanShowInterstitial("LevelCompleted", false));
    // The count has begun anew after the last ad, so once more two occasions pass and the third
    // one shows. This time they come through a placement instead of a direct call.
    for (int task = 1; task <= 3; ++task) {
        AM::Get<PlacementCollection>().Invoke("TaskCompleted");
        game.hand.wait(1);
        EXPECT_EQ(SeesAd(), task == 3);
    }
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
    // Listens only from here, before the ad is closed, because the moves are used up as soon as
    // they are given and the balance would not show them. The expected {3} means one gift of
    // three, not several smaller ones.
    const engine::Subscription given = game.player().UserInventory().AddChangeListener(
        SkuId::Moves, [&](const SkuItemChangedEventArgs& change) { moves.push_back(change.SkuAmountDelta); });
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1.5);
    EXPECT_EQ(moves, std::vector<std::int64_t>{3});
    // The popup has to go by itself once the moves are there; nobody has tapped it away.
    EXPECT_FALSE(popups.HasActivePopup(Marrowtap::PopupID::out_of_moves));
}

TEST(Ads, SubscribersAreFreeFromThemAtOnce) {
    const TemporaryFolder folder;
    AdsGame game(folder, 14);
    ASSERT_TRUE(game.isReady);
    // The strip must be there first, or its absence after the purchase would prove nothing.
    EXPECT_TRUE(Hand::sees("HouseAds/Banner/Strip"));
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::vip_subscription_offer_popup);
    game.hand.wait(1);
    Hand::savePicture("ads_vip");
    game.hand.tap("VipOffer/Buy");
    game.hand.wait(2);
    EXPECT_FALSE(Hand::sees("HouseAds/Banner/Strip"));
    EXPECT_FALSE(game.ads().CanShowInterstitial("LevelCompleted", true));
}
