/*
 * Follows the cards from found items to finished albums, partly in the running game through taps
 * and partly on a FeatureWorld with small JSON configurations. Items raise the progress of an
 * event, its milestones give cards to the album that AlbumId names, and copies that the album
 * can't use any more count towards wild cards. Rewards are booked apart from the windows that show
 * them, so the tests compare inventory and progress as well as what Hand sees. Where the features
 * are built by hand, albums come first, then wild cards, then events, because each takes the ones
 * before it.
 */
#include <gtest/gtest.h>

#include "challenges/collections/collection_events_feature.h"
#include "features/support.h"
#include "game/running_game.h"
#include "host/api/placement_collection.h"
#include "player/api/save_manager.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using namespace Kestrova::Collectables;

TEST(Collections, LevelsFillAnAlbumAndDuplicatesBecomeAnyCard) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("collections")));
    auto& events = AM::Get<TlqCollectionEventsFeature>();
    CollectionEventsCampaign* event = events.TryGetActiveCampaign();
    ASSERT_TRUE(event);
    ASSERT_TRUE(game.waitForLevel(levelsUntil("collections") + 1));
    Hand::savePicture("cards_level");
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.5);
    }
    game.hand.wait(4);
    EXPECT_EQ(event->Progress().Value, 2) << "both items of the level";
    game.hand.tap("LevelComplete/Home");
    game.passDailyBonus();
    game.hand.wait(3);
    game.closeWindows();
    game.passFarmLesson();
    game.passStory();
    ASSERT_TRUE(game.isOnFarm());

    // A tournament may introduce itself first.
    AM::Get<PlacementCollection>().Invoke("BackToLobby");
    game.hand.wait(3);
    game.closeWindows();

    // More come as a gift, and two milestones are reached. The player has one of their cards.
    CollectionsCampaign& fed = *AM::Get<CollectionsFeature>().TryGetCampaign(event->AlbumId());
    // With this card in the album already, the copy that a milestone brings is a duplicate, which
    // is what the lesson on duplicates further down is about.
    fed.TryAddItem(2, 1, nullptr);
    // Milestone items don't stay in the inventory. Adding ten hands them on to the event at once,
    // so the amount reads 0 while the event already has a reward to collect.
    game.player().UserInventory().Add(SkuItem(SkuId::CollectionMilestoneItem, 10), {"test", "test"});
    EXPECT_TRUE(event->CanCollectReward());
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::CollectionMilestoneItem), 0);
    game.player().UserInventory().Add(SkuItem(SkuId::CollectionWildCard, 1), {"test", "test"});
    AM::Get<PlacementCollection>().Invoke("BackToLobby");
    game.hand.wait(1.2);
    Hand::savePicture("cards_items_fly");
    // Looks at most ten times, for five seconds in all. The loop ends quietly either way, and the
    // assertion after the picture decides.
    for (int i = 0; i < 10 && !Hand::sees("NewCards/Collect"); ++i) game.hand.wait(0.5);
    game.hand.wait(0.5);
    Hand::savePicture("cards_new");
    ASSERT_TRUE(Hand::sees("NewCards/Collect"));
    // The reward has left the event as soon as its cards are shown, although nobody has tapped
    // Collect yet.
    EXPECT_FALSE(event->CanCollectReward());
    game.hand.wait(1.5);
    Hand::savePicture("cards_turned");
    EXPECT_TRUE(Hand::sees("NewCards/Skip"));
    game.hand.tap("NewCards/Collect");
    game.hand.wait(2);
    Hand::savePicture("cards_second_milestone");
    EXPECT_FALSE(Hand::sees("NewCards/Skip"));
    game.hand.tap("NewCards/Collect");
    game.hand.wait(4);
    Hand::savePicture("cards_duplicates_lesson");
    game.hand.tap({0, 0});
    game.hand.wait(0.3);
    Hand::savePicture("cards_albums");
    game.hand.tap("WildCards/Why");
    game.hand.wait(0.3);
    Hand::savePicture("cards_explained");
    game.hand.tap("Explained/Ok");
    game.hand.tap("Albums/WildCards");
    game.hand.wait(0.3);
    Hand::savePicture("cards_ask_first");
    game.hand.tap("AskFirst/Choose");
    game.hand.wait(0.5);
    Hand::savePicture("cards_which_album");
    game.hand.tap("Albums/Album");
    game.hand.wait(1);
    CollectionsCampaign* album = AM::Get<CollectionsFeature>().Albums().front();
    // How many cards the milestones have brought doesn't matter here, so the test only compares
    // the progress before and after the wild card.
    const int before = album->Progress().Value;
    // This place in the album has to hold a card that is still missing, since Collection/Use must
    // appear after the tap. Once the wild card has filled it, the same place is tapped again below
    // and shows the card.
    game.hand.tap({0, -100});
    game.hand.wait(0.3);
    Hand::savePicture("cards_album");
    game.hand.tap("Collection/Use");
    game.hand.wait(0.8);
    Hand::savePicture("cards_wild_card");
    game.hand.wait(1);
    Hand::savePicture("cards_wild_card_turned");
    game.hand.wait(1.5);
    Hand::savePicture("cards_used");
    EXPECT_EQ(album->Progress().Value, before + 1);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::CollectionWildCard), 0);

    game.hand.tap({0, -100});
    game.hand.wait(0.5);
    Hand::savePicture("cards_large");
    game.hand.tap({0, 0});
    game.hand.wait(0.3);

    // Cards that the player has already earn a wild card.
    auto& wildCards = *AM::Get<CollectionsWildCardsFeature>().TryGetCampaign();
    // Thirteen duplicates at two points each are 26 points, which makes two full tens and so two
    // wild cards. The rest is too small for a third. The inventory starts from 0 here because the
    // only wild card was used above.
    wildCards.AddDuplicates(13, false, *album, nullptr);
    game.hand.tap("Collection/BackButton");
    game.hand.wait(1.6);
    game.hand.wait(4);
    Hand::savePicture("cards_wild_card_earned");
    game.hand.tap("Received/Take");
    game.hand.wait(1.5);
    Hand::savePicture("cards_duplicates");
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::CollectionWildCard), 2)
        << "each is worth two, and ten are a card";
    game.hand.tap("Albums/Explain");
    game.hand.wait(0.7);
    Hand::savePicture("cards_info");
    game.hand.tap("AlbumsInfo/CloseButton");
    game.hand.wait(0.7);
    game.hand.tap("Albums/CloseButton");
    game.hand.wait(0.7);
    // A copy of each card completes the album whichever cards the milestones and the wild card
    // have brought, so the test needn't know them.
    for (const auto& card : album->CollectableItems()) album->TryAddItem(card.Id, 1, nullptr);
    game.tapFeature("Collections");
    game.hand.wait(1);
    game.hand.tap("Albums/Album");
    game.hand.wait(5);
    Hand::savePicture("cards_full_album");
    // Read while the window still offers the reward. The amount has to be the same after the tap,
    // because the coins are booked by the time the window is shown and Collect only closes it.
    const auto coins = game.player().UserInventory().GetSkuAmount(SkuId::Coins);
    EXPECT_GT(coins, 0);
    game.hand.tap("FullAlbum/Collect");
    game.hand.wait(1.5);
    EXPECT_FALSE(Hand::sees("FullAlbum/Collect"));
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Coins), coins);
}

TEST(Collections, WhoHasAllCardsGetsCoinsForWildCards) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("collections")));
    auto& items = game.player().UserInventory();
    const SkuBundle prize({SkuItem(SkuId::CollectionWildCard, 2), SkuItem(SkuId::Coins, 10)});
    items.Add(SkuItem(SkuId::CollectionWildCard, 1), {"test", "test"});
    // Filtered goes by the state of the albums at the moment of the call, so the same bundle is
    // asked twice. While cards are missing it comes back unchanged. With all albums full, its two
    // wild cards turn into 2 x 25 coins, and with the 10 that were in it that makes 60.
    EXPECT_EQ(prize.Filtered(), prize);
    for (CollectionsCampaign* album : AM::Get<CollectionsFeature>().Albums()) {
        for (const auto& card : album->CollectableItems()) album->TryAddItem(card.Id, 1, nullptr);
    }
    EXPECT_EQ(prize.Filtered(), SkuBundle(SkuItem(SkuId::Coins, 60))) << "25 for each";
    const auto coins = items.GetSkuAmount(SkuId::Coins);
    AM::Get<PlacementCollection>().Invoke("BackToLobby");
    // The wild card from before the albums were full is exchanged after the return to the lobby.
    // The coins are compared without any further wait, so they must be there by the time the card
    // is gone.
    EXPECT_TRUE(game.session.runUntil([&] { return items.GetSkuAmount(SkuId::CollectionWildCard) == 0; }));
    EXPECT_EQ(items.GetSkuAmount(SkuId::Coins), coins + 25);
}

// Nobody has to come back in time for his cards, and he is told of them.
TEST(Collections, AnEndedEventPaysAndTheNextOneBegins) {
    // The week turns while he plays; in the next week; when the configuration has forgotten the event.
    for (const int days : {0, 7, 14}) {
        SCOPED_TRACE(days);
        const TemporaryFolder folder;
        int first = 0, album = 0;
        // Asks anew on each call, since the campaign changes during the test. The result is null
        // when there is no feature or no active event, so callers assert it before they use it.
        const auto next = [&]() -> CollectionEventsCampaign* {
            auto* events = AM::Find<TlqCollectionEventsFeature>();
            return events ? events->TryGetActiveCampaign() : nullptr;
        };
        // Takes the game to the cards of the ended event and checks what came of them. It reads
        // first and album by reference, so both have to be set before it is called.
        const auto seeCards = [&](RunningGame& game) {
            ASSERT_TRUE(game.session.runUntil([&] {
                using Marrowtap::PopupID;
                const PopupID top = game.windowOnTop();
                // Closes whatever else greets the player, but leaves the reward window alone. The
                // second look after a second makes sure that the window to be closed is still the
                // one that was seen, and not one that has come up since.
                if (top != PopupID::none && top != PopupID::collection_event_reward_popup) {
                    game.hand.wait(1);
                    if (game.windowOnTop() == top) game.closeWindow();
                }
                return Hand::sees("NewCards/Collect");
            }));
            game.hand.wait(2);
            if (days == 14) Hand::savePicture("cards_late");
            game.hand.tap("NewCards/Collect");
            // The twelve items are worth four cards in the album, in each of the three cases. The
            // next event has another id and starts from 0, so nothing that was found for the old
            // one is carried over.
            EXPECT_EQ(AM::Get<CollectionsFeature>().TryGetCampaign(album)->Progress().Value, 4);
            ASSERT_TRUE(next());
            EXPECT_NE(next()->Id(), first);
            EXPECT_EQ(next()->Progress().Value, 0);
        };
        {
            RunningGame game(folder);
            // 13 December 2026 is a Sunday, and 23:00 is an hour before the week turns. Two hours
            // later it is Monday, 01:00. Seven days later it is the last evening of the following
            // week, and fourteen days later that of the week after.
            game.session.clock().setUtcNow(engine::DateTime(2026, 12, 13, 23));
            ASSERT_TRUE(game.visitFarm(levelsUntil("collections")));
            CollectionEventsCampaign* event = next();
            ASSERT_TRUE(event);
            event->AddItems(12, nullptr);
            first = event->Id();
            album = event->AlbumId();
            game.hand.wait(1);
            // The next game starts from this folder, so the items have to be on disk before this
            // one goes out of scope.
            AM::Get<Marrowtap::SaveManager>().SaveNow();
            if (days == 0) {
                game.pass(engine::TimeSpan::fromHours(2));
                AM::Get<PlacementCollection>().Invoke("BackToLobby");
                seeCards(game);
                // Without days in between, the same game goes on over the turn of the week, and
                // the restart below is left to the other two cases.
                continue;
            }
        }
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 13, 23) + engine::TimeSpan::fromDays(days));
        seeCards(game);
    }
}

TEST(Collections, AreSavedAndPayOnce) {
    Testing::FeatureWorld world;
    // Card 1 takes two copies, card 2 is golden and takes one, and the full album pays 100 coins.
    world.sections.texts["collections"] =
        R"({"sg":1,"c":[{"id":3,"sg":1,"b":{"skus":[1,100]},"i":[{"id":1,"mp":2},{"id":2,"g":true}]}]})";
    // An ordinary duplicate counts 1 and a golden one 4, and 5 points make a reward.
    world.sections.texts["wild_cards"] =
        R"({"sg":1,"c":[{"id":1,"sg":1,"wcp":5,"rdv":1,"gdv":4,"ioc":2,"r":{"skus":[46,1]}}]})";
    // Three items reach both milestones. Together they bring three copies of card 1, two of card
    // 2, and 5 + 7 = 12 coins.
    world.sections.texts["collection_events"] = R"({"sg":1,"c":[{"id":9,"sg":1,"csid":3,"m":[
        {"t":2,"r":{"skus":[1,5]},"ir":[1,3]},{"t":1,"r":{"skus":[1,7]},"ir":[2,2]}]}]})";
    const auto funnel = std::make_shared<Tracking::Funnel>();
    const auto coins = [&] { return world.player.Inventory().GetAmount(SkuId::Coins); };
    // The second run builds the features anew on the same world, so what it knows of the first can
    // only have come through that world. The checks below the if hold for both runs.
    for (int run = 0; run < 2; ++run) {
        CollectionsFeature albums(world.Context(), nullptr);
        CollectionsWildCardsFeature wildCards(world.Context(), albums, nullptr);
        TlqCollectionEventsFeature events(world.Context(), albums, wildCards, nullptr);
        const engine::Task<void> all[] = {albums.StartAsync({}), wildCards.StartAsync({}),
                                          events.StartAsync({})};
        ASSERT_TRUE(world.session.runUntil(
            [&] { return std::ranges::all_of(all, [](auto& t) { return t.isDone(); }); }));
        CollectionEventsCampaign& event = *events.TryGetCampaign();
        if (run == 0) {
            EXPECT_TRUE(event.CollectRewards(funnel).empty());
            event.AddItems(3, funnel);
            EXPECT_EQ(event.CollectRewards(funnel).size(), 2u);
            EXPECT_EQ(coins(), 12);
            // The album uses two of the three copies of card 1 and one of the two of card 2. What
            // is left counts 1 + 4 = 5, exactly the price of one reward, so the second attempt to
            // collect must fail.
            EXPECT_EQ(wildCards.TryGetCampaign()->Progress().Value, 5) << "one duplicate, and a golden one";
            EXPECT_TRUE(wildCards.TryGetCampaign()->TryCollectReward(funnel));
            EXPECT_FALSE(wildCards.TryGetCampaign()->TryCollectReward(funnel));
            EXPECT_TRUE(albums.Albums().front()->TryCollectReward(funnel));
            // The casts give the list a single element type, which a braced list in a range-based
            // for needs.
            for (Features::IFeature* feature :
                 {static_cast<Features::IFeature*>(&albums), static_cast<Features::IFeature*>(&wildCards),
                  static_cast<Features::IFeature*>(&events)})
                feature->Update();
        }
        EXPECT_TRUE(event.CollectRewards(funnel).empty());
        EXPECT_FALSE(albums.Albums().front()->TryCollectReward(funnel));
        EXPECT_TRUE(albums.Albums().front()->IsCompleted());
        // 12 coins from the milestones and 100 from the album. A higher amount in the second run
        // would mean that a reward was paid again after the restart.
        EXPECT_EQ(coins(), 112);
    }
}

// The event ends while a level is played: what was found there still counts, and no reward is lost to the next event.
TEST(Collections, AnEventThatEndsInALevelIsPaidFirst) {
    Testing::FeatureWorld world;
    const engine::DateTime end = world.session.clock().utcNow() + engine::TimeSpan::fromHours(1);
    world.sections.texts["collections"] = R"({"sg":1,"c":[{"id":3,"sg":1,"i":[{"id":1,"mp":2}]}]})";
    // Only the first event has an end. The second one takes the same album and is open throughout.
    world.sections.texts["collection_events"] =
        R"({"sg":1,"c":[{"id":9,"sg":1,"csid":3,"et":)" + std::to_string(end.toUnixSeconds()) +
        R"(,"m":[{"t":2,"r":{"skus":[1,5]}}]},{"id":10,"sg":1,"csid":3,"m":[{"t":2,"r":{"skus":[1,7]}}]}]})";
    CollectionsFeature albums(world.Context(), nullptr);
    CollectionsWildCardsFeature wildCards(world.Context(), albums, nullptr);
    TlqCollectionEventsFeature events(world.Context(), albums, wildCards, nullptr);
    const engine::Task<void> all[] = {albums.StartAsync({}), wildCards.StartAsync({}), events.StartAsync({})};
    ASSERT_TRUE(
        world.session.runUntil([&] { return std::ranges::all_of(all, [](auto& t) { return t.isDone(); }); }));
    ASSERT_EQ(events.TryGetActiveCampaign()->Id(), 9);
    world.session.clock().setUtcNow(end + engine::TimeSpan::fromMinutes(1));
    EXPECT_FALSE(events.TryGetActiveCampaign()) << "no level has its items any more";
    // ActiveCampaign still hands out the ended event when TryGetActiveCampaign already gives null,
    // and this is how late items reach it. The reward has to be collected before StartNewCampaign,
    // which puts event 10 in its place.
    events.ActiveCampaign()->AddItems(2, nullptr);
    EXPECT_EQ(events.TryGetCampaign()->CollectRewards(nullptr).size(), 1u);
    events.StartNewCampaign();
    EXPECT_EQ(events.TryGetActiveCampaign()->Id(), 10);
}
