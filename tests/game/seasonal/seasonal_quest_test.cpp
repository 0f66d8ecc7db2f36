/*
 * Checks the seasonal quest over its whole life: items found in levels or given by the test move a
 * track of boxes forward, and the boxes, videos and pass pay out. The tests mix taps on the screen
 * with direct calls to the feature, and read the result from the player's account, the feature's
 * state or a label. Several of them end one game and start another on the same folder or on a copy
 * of it, so that what is checked has gone through a save. The clock decides which season runs, so
 * most tests set it before they visit the farm or a level.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/draw/text.h"
#include "game/seasonal/support.h"
#include "host/api/placement_collection.h"
#include "seasonal/quest/seasonal_quest_plugin.h"
#include "teams/api/teams_feature.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// Fetched at each call, so a test that starts a second game doesn't go on with a reference from
// the first.
SeasonalQuestFeature& Season() {
    return AM::Get<SeasonalQuestFeature>();
}

// Puts items straight into the inventory, past any level. The track takes them from there, so the
// number given decides how far it can move.
void Give(RunningGame& game, int items) {
    game.player().UserInventory().Add({SkuId::SeasonalQuest, items}, {"Test", "Test"});
}

TEST(SeasonalQuest, ItsItemsLieInLevelsAndOpenTheBoxesOfTheTrack) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.waitForLevel(1));
    EXPECT_FALSE(Season().Quest()) << "it comes later";
    game.player().SetLastLevelWon(levelsUntil("seasonalQuests"));
    ASSERT_TRUE(game.session.runUntil([] { return Season().IsInitializedAndEnabled(); }));

    // Four in ten levels have an item.
    bool hasItem = false;
    // This tries up to 28 levels, from 2 to 29 past the opening one. If each has an item with a
    // chance of 0.4, independent of the others, all 28 are without one in fewer than one of a
    // million runs.
    for (int level = levelsUntil("seasonalQuests") + 2;
         level < levelsUntil("seasonalQuests") + 30 && !hasItem; ++level) {
        ASSERT_TRUE(game.jumpToLevel(level));
        const auto& puzzle = *game.level()->Game();
        hasItem = puzzle.Plugins().Get<WordPuzzleSeasonalQuestPlugin>().GetState(puzzle).has_value();
    }
    ASSERT_TRUE(hasItem);
    Hand::savePicture("season_level");
    game.finishLevel();
    ASSERT_TRUE(game.waitForLevel(game.player().NextLevelIndex()));
    // The level held one item at most, and it may or may not have been picked up. The next step
    // works with either.
    EXPECT_LE(Season().ItemsHeld(), 1);

    // Fills up to exactly five: with one item held, four are given. The first level of the track
    // takes 2 and the second 3, which leaves none and moves the number from 0 to 2.
    Give(game, 5 - static_cast<int>(Season().ItemsHeld()));
    ASSERT_TRUE(game.visitFarm(game.player().LastLevelWon()));
    CloseGreetings(game);
    Hand::savePicture("season_farm");
    game.player().SetUserWatchedTutorial("tournaments_lobby_tutorial");
    game.tapFeature("SeasonalQuest");
    // The first picture is taken while the track still moves. The numbers are checked after three
    // more seconds, when it has taken its items.
    game.hand.wait(0.8);
    Hand::savePicture("season_track_before");
    game.hand.wait(3);
    Hand::savePicture("season_track");
    EXPECT_EQ(Season().Quest()->CurrentLevelNumber, 2) << "2 and 3 items";
    EXPECT_EQ(Season().ItemsHeld(), 0);

    const std::int64_t coins = game.player().Coins();
    // The second tap comes at once, while the first is still being answered. The box must pay its
    // 15 coins a single time.
    game.hand.tap("SeasonalQuest/Free");
    game.hand.tap("SeasonalQuest/Free");
    game.hand.wait(0.3);
    EXPECT_EQ(game.player().Coins(), coins + 15) << "once";
    Hand::savePicture("season_box_flies");
    game.hand.wait(2);
    // The player needs a team before he buys the pass, or there are no teammates to get the gift
    // that is counted below.
    auto& teams = AM::Get<Teams::TeamsFeature>();
    teams.JoinAsync("5", {}).forget();
    ASSERT_TRUE(game.session.runUntil([&] { return teams.HasTeam(); }));
    game.hand.tap("SeasonalQuest/Pass");
    game.hand.wait(0.5);
    Hand::savePicture("season_needs_pass");
    game.hand.tap("Tooltip/Bubble/Buy");
    game.hand.wait(1);
    Hand::savePicture("season_pass");
    ASSERT_TRUE(Hand::sees("PipkinsPass/Buy"));
    EXPECT_TRUE(Hand::sees("ForTeam/Gift1")) << "his teammates get something, too";
    game.hand.tap("PipkinsPass/Buy");
    game.hand.wait(4);
    Hand::savePicture("season_pass_bought");
    EXPECT_TRUE(Season().Pass().IsPass());
    // The gifts are read from the team's state, so it is fetched anew and awaited first. Exactly
    // one gift of 20 coins may be there.
    const auto state = teams.FetchStateAsync({});
    ASSERT_TRUE(game.session.runUntil([&] { return state.isDone(); }));
    const auto gifts = teams.TryGetTeam()->Gifts();
    EXPECT_EQ(std::ranges::count_if(
                  gifts, [](const auto& gift) { return gift->Gift.GetSkuAmount(SkuId::Coins) == 20; }),
              1);
    game.hand.wait(4);
    Hand::savePicture("season_with_pass");
}

// Who has found half of what the track asks for is offered a video for one more.
TEST(SeasonalQuest, AVideoHelpsInALevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.waitForLevel(1));
    game.player().SetLastLevelWon(levelsUntil("seasonalQuests"));
    ASSERT_TRUE(game.session.runUntil([] { return Season().IsInitializedAndEnabled(); }));
    ASSERT_TRUE(game.jumpToLevel(levelsUntil("seasonalQuests") + 1));
    // The levels are completed one by one until the rest of the items can't pay for the next. The
    // number counts from 0, so 5 means that five levels are done.
    Give(game, 17);
    while (Season().TryCompleteCurrentLevel()) {
    }
    ASSERT_EQ(Season().Quest()->CurrentLevelNumber, 5);
    // This progress goes to the feature directly and not through the inventory, as if the items
    // had been found in the running level.
    Season().AddProgress(Season().Quest()->RequiredItem.item_id, 3);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
    game.hand.wait(1);
    Hand::savePicture("season_video");
    // Counts the items found in this level that are kept apart from the inventory until it is won.
    const auto found = [] { return Season().Quest()->CachedCollectableIds.size(); };
    const std::size_t before = found();
    game.hand.tap("InAppMessage/Go");
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); }));
    game.hand.wait(0.5);
    game.hand.tap("HouseAds/CloseAd");
    EXPECT_TRUE(game.session.runUntil([&] { return found() == before + 1; }));

    // They would be lost with the level, and only they.
    Give(game, 2);
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::level_failed);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelFailed/Count"); }));
    game.hand.wait(1);
    Hand::savePicture("season_lost");
    // The label must show those of the level with a minus sign, for example -4 for four. The two
    // given just before lie in the inventory and must not be counted.
    EXPECT_EQ(Hand::find("LevelFailed/Count").get<engine::Text>()->text(), "-" + std::to_string(found()));
}

// He has seen it to its end, and the phone needs its memory for others.
TEST(SeasonalQuest, AVideoForABoxPaysAlsoWhenTheGameIsKilledBehindIt) {
    // The first game runs on one folder, the second on a copy of it. What the first one writes as
    // it ends goes to its own folder and can't help the second.
    const TemporaryFolder folder, killed;
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.visitFarm(60));
        CloseGreetings(game);
        Give(game, 2);
        game.tapFeature("SeasonalQuest");
        game.hand.wait(3);
        // Read after the track has opened and before the video, so only what comes later can raise
        // it.
        coins = game.player().Coins();
        game.hand.tap("SeasonalQuest/Video");
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); }));
        game.hand.wait(0.5);
        // The copy is made while the video is still open and nothing has closed it. It holds what
        // a killed game would leave behind.
        std::filesystem::copy(folder.path(), killed.path(), std::filesystem::copy_options::recursive);
    }
    RunningGame game(killed);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("AutoCollect/Collect"); }));
    // Nobody taps the button of that window. The coins must be in the account as soon as it is
    // seen.
    EXPECT_GT(game.player().Coins(), coins);
}

// Otherwise he could go in and out until there is one.
TEST(SeasonalQuest, ALevelThatIsTakenUpAgainGetsNoNewItem) {
    const TemporaryFolder folder;
    const auto hasItem = [](RunningGame& game) {
        const auto& puzzle = *game.level()->Game();
        return puzzle.Plugins().Get<WordPuzzleSeasonalQuestPlugin>().GetState(puzzle).has_value();
    };
    int level = levelsUntil("seasonalQuests") + 2;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.waitForLevel(1));
        game.player().SetLastLevelWon(levelsUntil("seasonalQuests"));
        ASSERT_TRUE(game.session.runUntil([] { return Season().IsInitializedAndEnabled(); }));
        // Looks for a level without an item, the first one tried being 3 past the opening level.
        // The number stays in a variable outside the block, as the later starts must come back to
        // the same level.
        do {
            ASSERT_TRUE(game.jumpToLevel(++level));
        } while (hasItem(game));
        // One word is found and the game ends, so the level is begun but not won, and the next
        // start takes it up again.
        game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
        game.hand.wait(1);
    }
    // One start could miss a new draw. If each gave an item with a chance of 0.4, three of them
    // would all be without one in 0.6 x 0.6 x 0.6, or about 22 of 100 runs.
    for (int again = 0; again < 3; ++again) {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(level));
        EXPECT_FALSE(hasItem(game));
    }
}

// The game ends before the board has shown it.
TEST(SeasonalQuest, AFoundItemIsKeptFromItsWordOn) {
    const TemporaryFolder folder;
    int level = levelsUntil("seasonalQuests") + 2;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.waitForLevel(1));
        game.player().SetLastLevelWon(levelsUntil("seasonalQuests"));
        ASSERT_TRUE(game.session.runUntil([] { return Season().IsInitializedAndEnabled(); }));
        const WordPuzzle::WordPuzzleWord* word = nullptr;
        while (!word) {
            ASSERT_TRUE(game.jumpToLevel(++level));
            const auto& puzzle = *game.level()->Game();
            const auto item = puzzle.Plugins().Get<WordPuzzleSeasonalQuestPlugin>().GetState(puzzle);
            // A level is passed over when it has no item, and also when its item has no place on
            // the grid, since no word could then be chosen for it.
            if (!item || !item->ip) continue;
            const auto* cell = puzzle.Grid().GetCellAt(item->ip->x, item->ip->y);
            // The item lies on a cell, and a cell may belong to a word across, a word down or
            // both. Any word through it finds the item, so the one across is taken if there is
            // one.
            word = cell->HorizontalWord() ? cell->HorizontalWord() : cell->VerticalWord();
        }
        game.playWord(word->WordStr());
        // Saved directly after the word with no wait between, so the save can't depend on what the
        // board shows later.
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(level));
    // Read after the restart and before the level is won. The item was found in the first game but
    // joins the others only with the end of the level, hence one more.
    const std::int64_t before = Season().ItemsHeld();
    game.findAllWords();
    EXPECT_EQ(Season().ItemsHeld(), before + 1);
}

// A season that was begun with an early version, which kept it in the player's own record.
TEST(SeasonalQuest, AnEarlySaveIsTakenOver) {
    const char* quest = R"({
        "q": {"id": 84, "campaign_name": "winter", "start_ts": 1796083200, "end_ts": 1798761600, "segment": 1133,
              "required_items_config": 4, "levels": 12, "auto_collect_missed_rewards_segments": [0]},
        "l": ["0,121,101,2,84,False,True,True,False,141,", "1,122,102,3,84,False,False,True,False,142,"],
        "p": "4,4", "s": 1, "lclid": 1, "ri": {"id": 4, "item_id": 4, "weight": 40.0}, "cln": 2})";
    // The day lies within the old season: start_ts is 1 December 2026 and end_ts is 1 January
    // 2027, both at midnight UTC. 35 days later it is 13 January, when that season is over.
    const DateTime day(2026, 12, 9, 8);
    // The first start of the new version may be one with a wrong clock.
    for (const int daysAhead : {0, 35}) {
        SCOPED_TRACE(daysAhead);
        const TemporaryFolder folder;
        {
            RunningGame game(folder);
            game.session.clock().setUtcNow(day);
            ASSERT_TRUE(game.visitFarm(60));
            game.player().UserInventory().Add({SkuId::PipkinPass, 1}, {"Test", "Test"});
            Give(game, 4);
            ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
            // The record is written to directly, past the player's methods, so the change has to
            // be reported by hand or the save might leave it out.
            game.player().Info().currentSeasonalQuest = engine::Json::parse(quest);
            game.player().SetChanged();
            // The feature's own state is replaced by one without a quest. The season can then come
            // only from the player's record.
            AM::Get<Player2>().Features().SetState("SeasonalQuest",
                                                   R"({"lprvqid": -1, "lprvlv": -1, "lprvin": -1})");
            ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
        }
        // A start in January finds another season. It must not use up the old record, because the
        // next start, with the right clock, has to find season 84 again.
        if (daysAhead > 0) {
            RunningGame game(folder);
            game.session.clock().setUtcNow(day.addDays(daysAhead));
            ASSERT_TRUE(game.visitFarm(60));
            game.closeWindows();
            EXPECT_NE(Season().Quest()->Quest.id, 84);
        }
        RunningGame game(folder);
        game.session.clock().setUtcNow(day);
        ASSERT_TRUE(game.visitFarm(60));
        ASSERT_TRUE(Season().IsInitializedAndEnabled());
        EXPECT_EQ(Season().Quest()->Quest.id, 84);
        // These are the values of the old record: level 2 and a first box that is already
        // collected. The items and the pass come from the inventory, 4 and 1 as given above.
        EXPECT_EQ(Season().Quest()->CurrentLevelNumber, 2);
        EXPECT_TRUE(Season().Quest()->TryGetLevel(0)->pipkinsBoxCollected);
        EXPECT_EQ(Season().ItemsHeld(), 4);
        EXPECT_TRUE(Season().Pass().IsPass());
    }
}

// Whether the game runs at the end or not, what was earned is paid once, and the next season begins.
TEST(SeasonalQuest, NothingIsLostAtItsEnd) {
    // With true the game stays open over the end of the season; with false it is closed before the
    // end and started again in March.
    for (const bool isRunning : {true, false}) {
        SCOPED_TRACE(isRunning);
        const TemporaryFolder folder;
        std::int64_t coins = 0;
        int first = 0;
        {
            RunningGame game(folder);
            game.session.clock().setUtcNow(DateTime(2026, 12, 31, 20));
            ASSERT_TRUE(game.visitFarm(levelsUntil("seasonalQuests")));
            ASSERT_TRUE(game.session.runUntil([] { return Season().IsInitializedAndEnabled(); }));
            Give(game, 5);  // the boxes of two levels: 15 coins and a hammer
            first = Season().Quest()->Quest.id;
            coins = game.player().Coins();
            AM::Get<Marrowtap::SaveManager>().SaveNow();
            if (isRunning) {
                CloseGreetings(game);
                game.tapFeature("SeasonalQuest");
                game.hand.wait(1);
                EXPECT_TRUE(Hand::sees("SeasonalQuest/Panel"));
                // From 20:00 on 31 December, five hours lead to 01:00 on 1 January, past the end
                // of the season.
                game.pass(TimeSpan::fromHours(5));
                EXPECT_FALSE(Hand::sees("SeasonalQuest/Panel")) << "there is nothing left to do in it";
                EXPECT_FALSE(Season().IsInitializedAndEnabled());
                // The gift of the new day pays coins, too.
                int payments = 0;
                // Counts payments of exactly 15 coins and not the coins themselves, so a gift of
                // another size doesn't disturb the result.
                const auto awarded = game.player().UserInventory().ItemAwarded.subscribe(
                    [&](const SkuItemAwardedEventArgs& item) {
                        payments += item.Sku == SkuId::Coins && item.SkuAmount == 15;
                    });
                // Coming back to the lobby is what sets off the payment, so the count begins
                // before this call.
                AM::Get<PlacementCollection>().Invoke("BackToLobby");
                game.hand.wait(1.5);
                Hand::savePicture("season_over");
                EXPECT_EQ(payments, 1);
                EXPECT_EQ(Season().ItemsHeld(), 0);
                // The rest of the loop is for the game that was closed. Leaving here also ends
                // this one.
                continue;
            }
        }
        // Ten weeks later nobody knows that season any more.
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2027, 3, 9, 8));
        // After such a long absence a gift may cover the farm, so either of the two will do.
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() || Hand::sees("WelcomeBackGift"); }));
        game.hand.wait(2);
        // At least the 15 coins of the box, since a gift for coming back may add more.
        EXPECT_GE(game.player().Coins(), coins + 15);
        EXPECT_TRUE(Season().IsInitializedAndEnabled());
        EXPECT_NE(Season().Quest()->Quest.id, first);
        EXPECT_EQ(Season().Quest()->Quest.campaign_name, "spring");
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
