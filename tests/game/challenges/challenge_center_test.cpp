/*
 * Checks the challenges from being drawn to being paid, exchanged or dropped. Some tests play in
 * the running game and reach the feature through AM; others use CenterWorld, which builds it from
 * a short section and feeds it messages in place of levels, words and deeds. Time decides much of
 * it, so the clock is moved by hand, and a restart or an Update lets the feature notice the new
 * day. Challenges may be replaced then, so they are mostly looked up anew instead of being kept.
 */
#include <gtest/gtest.h>

#include <set>

#include "ads/house/house_ads.h"
#include "challenges/center/challenge_center_feature.h"
#include "challenges/center/challenge_factory.h"
#include "challenges/center/challenge_links.h"
#include "challenges/center/challenge_notices.h"
#include "challenges/collections/collections_feature.h"
#include "features/support.h"
#include "game/running_game.h"
#include "host/api/placement_collection.h"
#include "host/api/player_deeds.h"
#include "player/api/late_rewards.h"
#include "puzzle/api/level_messages.h"
#include "rewards/chase/daily_chase_feature.h"
#include "wordguess/puzzle/wordle_feature.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using ChallengeCenter::ChallengeCenterCampaign;
using ChallengeCenter::ChallengeCenterChallenge;
using ChallengeCenter::ChallengeCenterFeature;
using engine::TimeSpan;

namespace {

// The feature with a section of its own, without screens.
struct CenterWorld : Testing::FeatureWorld {
    // Takes the inside of one campaign, without its braces, and puts it into a section as campaign
    // 7. Level and clock are set before Begin, so the feature starts with both in place.
    explicit CenterWorld(const std::string& campaign) {
        sections.texts["challenge_center"] = R"({"sg":1,"c":[{"id":7,"sg":1,)" + campaign + "}]}";
        player.SetLevel(20);
        session.clock().setUtcNow(session.clock().utcNow() + TimeSpan::fromDays(3));
        Begin();
    }
    // Builds a new feature over the same player and section, runs its start to the end and updates
    // it once, so that a test finds the campaign ready.
    void Begin() {
        feature = std::make_unique<ChallengeCenterFeature>(
            Context(), std::make_unique<ChallengeCenterFactory>(Provider()), nullptr);
        const engine::Task<void> started = feature->StartAsync({});
        session.runUntil([&] { return started.isDone(); });
        feature->Update();
    }
    // As after the game was killed: only what was saved is left.
    void Restart() {
        // The old feature is destroyed before Begin builds the next one. Without the reset the new
        // one would be built first, and for a while both would be there. References to challenges
        // taken before a restart must not be used after it.
        feature->Update();
        feature.reset();
        Begin();
    }
    // Follows the pointer unchecked, so a campaign has to be running.
    ChallengeCenterCampaign& Campaign() { return *feature->TryGetCampaign(); }
    std::int64_t Coins() { return player.Inventory().GetAmount(SkuId::Coins); }
    std::unique_ptr<ChallengeCenterFeature> feature;
};

const auto funnel = std::make_shared<Tracking::Funnel>();

bool IsListed(std::string_view kind) {
    // Refreshes the list before looking, so a challenge that can't be met any more is already gone
    // from the answer.
    return std::ranges::any_of(AM::Get<ChallengeCenterFeature>().TryGetCampaign()->RefreshGeneralChallenges(),
                               [&](const auto* challenge) { return challenge->Id() == kind; });
}

// Exchanges the drawn one until it is of this kind; none when it never comes.
ChallengeCenterChallenge* Draw(std::string_view kind) {
    // Looks only at the challenge marked as random and exchanges it through the campaign itself,
    // so no video is needed. The list is read again in every round, because each exchange changes
    // it. The bound of 40 keeps an unlucky draw from going on for ever.
    ChallengeCenterCampaign& campaign = *AM::Get<ChallengeCenterFeature>().TryGetCampaign();
    for (int exchanged = 0; exchanged < 40; ++exchanged) {
        const auto& listed = campaign.RefreshGeneralChallenges();
        const auto drawn = std::ranges::find_if(listed, &ChallengeCenterChallenge::IsGeneralRandom);
        if (drawn == listed.end()) return nullptr;
        if ((*drawn)->Id() == kind) return *drawn;
        campaign.SkipChallenge(**drawn, funnel);
    }
    return nullptr;
}

}  // namespace

// For a video, another challenge takes its place.
TEST(ChallengeCenter, ChallengesCanBeExchanged) {
    const TemporaryFolder folder;
    {
        // This game ends with the block, and the next one starts from what the folder then holds.
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("challenge_center")));
        game.pass(TimeSpan::fromDays(2));
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("challenge_center")));
    game.hand.wait(1);
    game.closeWindows();
    game.tapFeature("ChallengeCenter");
    game.hand.wait(1.5);
    ChallengeCenterCampaign& campaign = *AM::Get<ChallengeCenterFeature>().TryGetCampaign();
    // Kept only to be compared with the pointers in the new list. It is not followed again, as the
    // challenge it points to is exchanged.
    const ChallengeCenterChallenge* first = campaign.DailyChallenges()[0];
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("ChallengeCenter/Challenge/Refresh"); }));
    Hand::savePicture("challenges_exchange");
    game.hand.tap("ChallengeCenter/Challenge/Refresh");
    // One second more than the video needs for its reward; closed earlier, it might not count as
    // seen.
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1.5);
    Hand::savePicture("challenges_exchanged");
    EXPECT_EQ(campaign.DailyChallenges().size(), 3u);
    EXPECT_EQ(std::ranges::count(campaign.DailyChallenges(), first), 0);

    // Two rewards, taken one right after the other, make room for two others.
    for (int i : {0, 1}) campaign.DailyChallenges()[static_cast<std::size_t>(i)]->TrySetCompleted(true);
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("ChallengeNotice")) << "the list tells it";
    game.hand.wait(0.5);
    // Asked anew each time, because the rows may be others once the rewards are taken.
    const auto rows = [] {
        return Hand::find("ChallengeCenter/Rows").getAllInChildren<Presentation::ChallengeItemView>();
    };
    // Both taps come without a wait between them, so the second reward is taken while the first
    // may still be on its way out.
    for (const auto* row : rows()) {
        if (row->Challenge()->CanCollectReward()) game.hand.tap(RunningGame::placeOf(row->node()));
    }
    game.hand.wait(1.5);
    Hand::savePicture("challenges_replaced");
    std::set<const ChallengeCenterChallenge*> shown;
    for (const auto* row : rows()) shown.insert(row->Challenge());
    // As many different challenges as rows means that none is shown twice, and the loop below sees
    // that none of the day's is left out.
    EXPECT_EQ(shown.size(), rows().size());
    for (const auto* challenge : campaign.DailyChallenges())
        EXPECT_TRUE(shown.contains(challenge)) << challenge->Text();
}

// The day's chase is over with too few bees, and one of its words is lost.
TEST(ChallengeCenter, WhatCantBeMetAnyMoreLeavesTheList) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    // The furthest of the three levels is taken, so that one visit satisfies all of them.
    ASSERT_TRUE(game.visitFarm(
        std::max({levelsUntil("challenge_center"), levelsUntil("daily_chase"), levelsUntil(528)})));
    game.comeBackAfter(TimeSpan::fromDays(2));
    auto* campaign = AM::Get<ChallengeCenterFeature>().TryGetCampaign();
    const auto isListed = [&](std::string_view kind) {
        return std::ranges::any_of(campaign->RefreshDailyChallenges(),
                                   [&](const auto* challenge) { return challenge->Id() == kind; });
    };
    constexpr std::string_view bees = "CollectXDailyChaseBees", words = "CompleteDailyWordle";
    for (int exchanged = 0; exchanged < 20 && !(isListed(bees) && isListed(words)); ++exchanged) {
        // A copy, because SkipChallenge changes the campaign's list while other still points into
        // this one.
        const auto listed = campaign->DailyChallenges();
        // Only a challenge of neither kind is exchanged, so one that has already come stays while
        // the search for the other goes on.
        const auto other = std::ranges::find_if(
            listed, [&](const auto* each) { return each->Id() != bees && each->Id() != words; });
        campaign->SkipChallenge(**other, funnel);
    }
    ASSERT_TRUE(isListed(bees) && isListed(words));

    // Taking the reward ends the day's chase, so no more bees can be collected for the challenge
    // and the next refresh drops it.
    AM::Get<DailyChaseFeature>().TryGetCampaign()->TryCollectReward();
    EXPECT_FALSE(isListed(bees));

    // The buttons may still be taking their places.
    ASSERT_TRUE(game.session.runUntil([&] {
        if (game.isOnFarm()) game.tapFeature("Wordle");
        game.hand.wait(1);
        return Hand::sees("WordRules/Ok");
    }));
    game.hand.tap("WordRules/Ok");
    game.hand.wait(1);
    const auto word = AM::Get<WordleFeature>().TryGetCurrentItem();
    // Every row is filled with a wrong word: STONE, or PLANT on the day when STONE is the answer.
    // So the attempts run out whatever the word is.
    for (int row = 0; row < word->Attempts; ++row) {
        for (const char letter : std::string_view(word->Word() == u"STONE" ? "PLANT" : "STONE"))
            game.hand.tap("Keys/Key" + std::string(1, letter));
        game.hand.tap("Board/Enter");
        game.hand.wait(0.3);
    }
    game.hand.wait(2.2);
    ASSERT_TRUE(Hand::sees("Board/OneMore"));
    EXPECT_TRUE(isListed(words)) << "he may buy one more row";
    // Closing the window turns down the offered row. Only then is the word lost and the challenge
    // dropped.
    game.closeWindows();
    EXPECT_FALSE(isListed(words));
}

TEST(ChallengeCenter, TheLastAlbumCountsAndThenNobodyIsAskedToFillOne) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(std::max(levelsUntil("challenge_center"), levelsUntil("collections"))));
    game.comeBackAfter(TimeSpan::fromDays(2));
    constexpr std::string_view kind = "CompleteCollectionSet";
    const auto albums = AM::Get<Collectables::CollectionsFeature>().Albums();
    const auto fill = [](Collectables::CollectionsCampaign& album) {
        // Gives each card of the album once, which completes it.
        for (const auto& card : album.CollectableItems()) album.TryAddItem(card.Id, 1, nullptr);
    };
    // Begins at 1 and leaves the first album open. With all of them full the challenge could not
    // be drawn, and with two open the last one would not be tested.
    for (std::size_t i = 1; i < albums.size(); ++i) fill(*albums[i]);
    ChallengeCenterChallenge* challenge = Draw(kind);
    ASSERT_TRUE(challenge);
    fill(*albums[0]);
    EXPECT_TRUE(challenge->CanCollectReward());
    // No album is left to fill, yet the challenge stays in the list, because it is met and its
    // reward not taken.
    EXPECT_TRUE(IsListed(kind)) << "its reward waits";

    // A save may hold one that was begun when all were full.
    challenge->SetState(0, game.session.clock().utcNow(), {});
    // Set back to 0 it is no longer met, and no open album is left to meet it with, so the refresh
    // takes it out.
    EXPECT_FALSE(IsListed(kind));
}

// Without a server, somebody of the game's own world follows the link.
TEST(ChallengeCenter, AnInvitedFriendComesAndCounts) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("challenge_center")));
    game.comeBackAfter(TimeSpan::fromDays(2));
    // Only has to bring the challenge into the list before the invitation is sent. The pointer
    // isn't kept; isMet finds it again by its kind.
    ASSERT_TRUE(Draw("InviteFriendsJoin"));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(0.5);
    game.hand.tap("Settings/Friends");
    game.hand.wait(1);
    game.hand.tap("FriendGifts/More");
    game.hand.wait(1);
    game.hand.tap("InviteFriends/Invite");
    game.hand.wait(1);
    game.closeWindows();
    const auto isMet = [] {
        return std::ranges::any_of(
            AM::Get<ChallengeCenterFeature>().TryGetCampaign()->GeneralChallenges(),
            [](const auto* each) { return each->Id() == "InviteFriendsJoin" && each->CanCollectReward(); });
    };
    // The friend takes his time: after 20 hours he hasn't come, after 44 in all he has.
    game.comeBackAfter(TimeSpan::fromHours(20));
    EXPECT_FALSE(isMet());
    game.comeBackAfter(TimeSpan::fromDays(1));
    EXPECT_TRUE(isMet());
    Hand::savePicture("challenges_friend");
}

// Also for somebody who never closes the game.
TEST(ChallengeCenter, TheChallengesOfTheFirstDayGiveWayToTheOthers) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("challenge_center")));
    game.closeWindows();
    auto& feature = AM::Get<ChallengeCenterFeature>();
    // On the first day the default campaign runs. It must have given way two days later, in the
    // same running game.
    EXPECT_TRUE(feature.TryGetCampaign()->IsDefault());
    game.pass(TimeSpan::fromDays(2));
    // Calls the placement by hand, so that the feature gets its chance to change campaigns without
    // a restart.
    AM::Get<PlacementCollection>().Invoke("BackToLobby");
    game.hand.wait(1);
    EXPECT_FALSE(feature.TryGetCampaign()->IsDefault());
    EXPECT_EQ(feature.TryGetCampaign()->DailyChallenges().size(), 3u);
}

TEST(ChallengeCenter, IsPlayedAndPaysOnTheFarm) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("challenge_center")));
    game.hand.wait(1.5);
    ASSERT_TRUE(Hand::sees("FeatureButtons/ChallengeCenter/Button"));
    game.hand.tap("FeatureButtons/ChallengeCenter/Button");
    game.hand.wait(1.5);
    Hand::savePicture("challenges");
    auto& feature = AM::Get<ChallengeCenterFeature>();
    ChallengeCenterCampaign& campaign = *feature.TryGetCampaign();
    EXPECT_EQ(campaign.DailyChallenges().size(), 3u);

    // A tap on a challenge leads into the next level, where it is met.
    const int first = game.player().NextLevelIndex();
    // Where a challenge isn't met yet, the tap leads to a level; further down the same tap takes
    // the reward of one that is.
    game.hand.tap("ChallengeCenter/Challenge/Back");
    ASSERT_TRUE(game.enterLevel(first));
    game.passStory();
    game.passBoosterTutorial();
    game.hand.tap("FeatureDropdown/Header");
    game.hand.wait(0.5);
    Hand::savePicture("challenges_level");
    EXPECT_TRUE(Hand::sees("LevelChallenges/Button"));
    for (const int level : {first, first + 1}) {
        ASSERT_TRUE(game.waitForLevel(level));
        // The words are played one by one with a pause after each, because a notice shows only for
        // a short time and may come after any of them.
        for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
            game.playWord(word->WordStr(), 0.05);
            game.hand.wait(0.5);
            if (Hand::sees("ChallengeNotice")) Hand::savePicture("challenges_notice");
        }
        game.hand.wait(4);
        if (Hand::sees("ChallengeNotice")) Hand::savePicture("challenges_notice");
        // Goes on only after the first level. The second stays on its final screen, whose Home
        // button is needed below.
        if (level == first) game.goOn();
    }
    game.hand.wait(3);
    Hand::savePicture("challenges_won");
    ASSERT_GT(campaign.RewardsToCollect(), 0) << campaign.DailyChallenges()[0]->ToString();
    game.hand.tap("LevelComplete/Home");
    game.passDailyBonus();
    game.hand.wait(5);  // the won trophies fly first
    game.closeWindows();
    game.passFarmLesson();
    game.passStory();
    game.hand.wait(1);
    Hand::savePicture("challenges_home");
    ASSERT_TRUE(game.isOnFarm());
    // The next time nothing else wants his attention, the button introduces itself.
    for (int times = 0; times < 4 && !Hand::sees("ChallengeTutorial/Button"); ++times) {
        // Other windows may come first, so whatever is open is closed and the return to the farm
        // announced again, up to four times.
        game.closeWindows();
        AM::Get<PlacementCollection>().Invoke("BackToLobby");
        game.hand.wait(1.5);
    }
    Hand::savePicture("challenges_tutorial");
    game.hand.tap("ChallengeTutorial/Button");
    game.hand.wait(2.5);
    Hand::savePicture("challenges_claim");
    const std::int64_t coins = game.player().Coins();
    const int waiting = campaign.RewardsToCollect();
    ASSERT_GT(waiting, 0);
    // Two taps on the same place without a wait between them: the reward of 15 coins must be paid
    // once, and only one challenge may leave those waiting.
    game.hand.tap("ChallengeCenter/Challenge/Back");
    game.hand.tap("ChallengeCenter/Challenge/Back");
    EXPECT_EQ(game.player().Coins(), coins + 15) << "once";
    EXPECT_EQ(campaign.RewardsToCollect(), waiting - 1);
    game.hand.wait(0.5);
    Hand::savePicture("challenges_paid");
    game.hand.wait(2);
    Hand::savePicture("challenges_after");
    game.hand.tap("ChallengeCenter/Several");
    game.hand.wait(0.5);
    Hand::savePicture("challenges_chest");
}

TEST(ChallengeCenter, CountsPaysAndRemembersOnce) {
    CenterWorld world(R"("dcaao":2,"dcmpd":2,"gcaao":1,"ardchc":2,"dcar":{"skus":[1,100]},"c":[
        {"id":"WinXLevels","gId":1,"w":1,"x":2,"r":{"skus":[1,10]}},
        {"id":"CompleteXWords","gId":1,"w":1,"x":1,"r":{"skus":[1,5]}},
        {"id":"SubscribeVipSaga","gId":2,"r":{"skus":[1,7]}},
        {"id":"Unknown","gId":1,"w":5,"x":1}])");
    // Three entries share group 1, but the factory has nothing to build for "Unknown", so it is
    // passed over in spite of its higher w. The two that are left fill the day.
    ASSERT_EQ(world.Campaign().DailyChallenges().size(), 2u)
        << "one of each kind, and no endless search for a third";
    // Searches both lists at each call, since a restart puts new objects in them. A missing kind
    // throws and so fails the test, instead of giving back a reference to nothing.
    const auto find = [&](const std::string& id) -> ChallengeCenterChallenge& {
        for (const auto* list :
             {&world.Campaign().DailyChallenges(), &world.Campaign().GeneralChallenges()}) {
            for (ChallengeCenterChallenge* challenge : *list) {
                if (challenge->Id() == id) return *challenge;
            }
        }
        throw engine::Error("no " + id);
    };
    // Sends what a won level would send, so no level has to be played.
    const auto win = [] { Messaging::Messenger::Send(LevelCompletedMessage(1, "1")); };
    win();
    EXPECT_EQ(find("WinXLevels").Progress(), 1);
    // One win of two is made before the restart and one after it. Only if the progress was saved
    // does the second complete the challenge.
    world.Restart();
    EXPECT_EQ(find("WinXLevels").Progress(), 1);
    win();
    EXPECT_TRUE(find("WinXLevels").CanCollectReward());
    // Restarts between meeting the challenge and taking its reward, so being met has to survive as
    // well.
    world.Restart();
    ChallengeCenterChallenge& won = find("WinXLevels");
    EXPECT_TRUE(won.TryCollectReward(funnel));
    EXPECT_FALSE(won.TryCollectReward(funnel));
    EXPECT_EQ(world.Coins(), 10);
    // Only WinXLevels is met so far and the words challenge isn't, so the reward for the whole day
    // is refused and the coins stay at 10.
    EXPECT_FALSE(world.Campaign().TryCollectAdditionalDailyChallengesReward(funnel)) << "one is missing";
    Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::VipSubscribed));
    EXPECT_TRUE(find("SubscribeVipSaga").TryCollectReward(funnel));
    // The 10 of the levels and the 7 of the subscription.
    EXPECT_EQ(world.Coins(), 17);

    // What was earned before midnight isn't lost, and the next day begins anew.
    Messaging::Messenger::Send(WordCompleteMessage("HAY"));
    // The word meets the second challenge, whose 5 coins are left untaken on purpose. Being met is
    // enough for the reward of the day, which is paid once: 17 + 100 = 117.
    EXPECT_TRUE(world.Campaign().TryCollectAdditionalDailyChallengesReward(funnel));
    EXPECT_FALSE(world.Campaign().TryCollectAdditionalDailyChallengesReward(funnel));
    EXPECT_EQ(world.Coins(), 117);
    world.session.clock().setUtcNow(world.session.clock().utcNow() + TimeSpan::fromDays(1.5));
    world.Restart();
    // The 5 coins left behind yesterday are paid by the restart on the new day: 117 + 5 = 122.
    EXPECT_EQ(world.Coins(), 122);
    ASSERT_EQ(world.Campaign().DailyChallenges().size(), 2u);
    // The same kind is drawn again, but as a new challenge. Neither its old progress nor its taken
    // reward may come along.
    EXPECT_EQ(find("WinXLevels").Progress(), 0);
    win();
    EXPECT_EQ(find("WinXLevels").Progress(), 1);
    EXPECT_TRUE(world.Campaign().GeneralChallenges().empty()) << "it doesn't come again";
}

// The game runs on past midnight.
TEST(ChallengeCenter, ANewDayBeginsWhileThePlayerPlays) {
    CenterWorld world(R"("dcaao":1,"dcmpd":1,"ardchc":1,"dcar":{"skus":[1,100]},
        "c":[{"id":"WinXLevels","gId":1,"w":1,"x":2,"r":{"skus":[1,10]}}])");
    const auto win = [] { Messaging::Messenger::Send(LevelCompletedMessage(1, "1")); };
    // Two wins meet the day's only challenge, and neither its 10 coins nor the 100 for the whole
    // day are taken before midnight.
    win();
    win();
    ASSERT_TRUE(world.Campaign().DailyChallenges()[0]->CanCollectReward());
    // Counts from the start of today, so the clock stands about a minute and a half past the next
    // midnight, whatever the hour was before.
    world.session.clock().setUtcNow(world.session.clock().utcNow().date() + TimeSpan::fromDays(1.001));
    world.session.step(2);
    // The same feature goes on without a restart, so this update has to close the old day and draw
    // the new one.
    world.feature->Update();
    EXPECT_EQ(world.Coins(), 110) << "for the challenge, and for having met all of the day";
    ASSERT_EQ(UntoldRewards(world.player).size(), 1u) << "the player is told of it";
    // Both sums, 10 + 100, come together in one untold reward, so the player is told once and not
    // twice.
    EXPECT_EQ(UntoldRewards(world.player)[0].r.GetSkuAmount(SkuId::Coins), 110);
    // Must count for the challenge of the new day only: 1 win of 2, not a third one for yesterday.
    win();
    world.feature->Update();
    ASSERT_EQ(world.Campaign().DailyChallenges().size(), 1u);
    EXPECT_EQ(world.Campaign().DailyChallenges()[0]->Progress(), 1);
}

// The device's clock was a month ahead, and has been put right.
TEST(ChallengeCenter, AWrongClockCostsNoMoreThanADay) {
    CenterWorld world(
        R"("dcaao":1,"dcmpd":1,"c":[{"id":"WinXLevels","gId":1,"w":1,"x":1,"r":{"skus":[1,10]}}])");
    const engine::DateTime today = world.session.clock().utcNow();
    // The reward is taken under a date 30 days ahead. Back on the right date the list is empty,
    // and one day later a challenge is there again, so the player doesn't have to wait out the
    // whole month.
    world.session.clock().setUtcNow(today + TimeSpan::fromDays(30));
    world.Restart();
    Messaging::Messenger::Send(LevelCompletedMessage(1, "1"));
    ASSERT_TRUE(world.Campaign().DailyChallenges()[0]->TryCollectReward(funnel));
    world.session.clock().setUtcNow(today);
    world.Restart();
    EXPECT_TRUE(world.Campaign().DailyChallenges().empty()) << "he has had those of today";
    world.session.clock().setUtcNow(today + TimeSpan::fromDays(1));
    world.Restart();
    EXPECT_EQ(world.Campaign().DailyChallenges().size(), 1u);
}

TEST(ChallengeCenter, KnowsAllKindsAndItsLinks) {
    Testing::FeatureWorld world;
    ChallengeCenterFactory factory(world.Provider());
    // Has to be changed along with the factory whenever a kind is added or taken away.
    EXPECT_EQ(factory.Count(), 54u);

    using Presentation::ChallengeLink;
    // The key is found though it is in capitals, the value is decoded, so that %3F becomes a
    // question mark and %3D an equals sign, and the last part, a bare n without a value, does no
    // harm.
    const auto link =
        ChallengeLink::Parse("tillwick://CTA_TYPE=Link&cta_value=https%3A%2F%2Fa.example%2F%3Fx%3D1&n");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->Type + " " + link->Value, "Link https://a.example/?x=1");
    // A type without a cta_value makes no link.
    EXPECT_FALSE(ChallengeLink::Parse("tillwick://cta_type=Vistas"));
    // Refused as well: the scheme is missing at the front, and the value has a second equals sign
    // that isn't encoded.
    EXPECT_FALSE(ChallengeLink::Parse("cta_type=Link&cta_value=a=b"));
}
