/*
 * Ends runs of the game at awkward moments and checks what the next run makes of the save. The
 * TemporaryFolder is what passes from run to run: each RunningGame on it is one start, and the one
 * before is closed, or its process dead, before the next opens. The first test has playWithoutEnd
 * killed at a random moment, then expectAllIsThere works out from the saved records how many
 * coins, hammers and shovels there must be. Other tests bring the game into a chosen state, save
 * and close it there, and look at what the following start tells, asks or pays.
 */
#include <gtest/gtest.h>

#include <random>

#include "challenges/bonus_words/bonus_words_feature.h"
#include "engine/scene/scene_data.h"
#include "game/running_game.h"
#include "level/letter_ui.h"
#include "player/api/save_manager.h"
#include "rewards/api/location_reward.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "story/api/tutorials.h"
#include "support/dying_process.h"
#include "ui/api/popup_id.h"
#include "vistas/api/farm_assets.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/tasks/tasks_utility.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using BonusWord::BonusWordsFeature;
using Marrowtap::PopupID;
namespace files = engine::files;

namespace {

// begin hands out exactly these amounts and expectAllIsThere starts its sums from them.
constexpr int coinsAtFirst = 2000, shovelsAtFirst = 50, wordsAtFirst = 100000;
// The price is also what worthOf counts for a hammer, so both uses must stay the same number.
// handfulOfCoins picks the payment option that is bought, and soldFor tells what it pays.
constexpr int hammerPrice = 25, handfulOfCoins = 11;

Vistas::FarmController* farm() {
    return Vistas::VistasSwitchController::ActiveFarm();
}

// The farm is there, and so is everything that the player could do.
bool isReady(RunningGame& game) {
    // The features turn up in the course of the start, so each is looked up anew at every check
    // and its pointer tested before it is used.
    return game.session.runUntil([&] {
        const auto* purchasing = AM::Find<IPurchasingApi>();
        const auto* words = AM::Find<BonusWordsFeature>();
        const auto* daily = AM::Find<DailyBonusFeature>();
        return farm() && purchasing && purchasing->IsInitialized() && words &&
               words->IsInitializedAndEnabled() && daily && daily->IsInitializedAndEnabled();
    });
}

// In coins.
std::int64_t worthOf(const SkuBundle& bundle) {
    // A hammer counts as the coins that were paid for it, so a trade leaves the sum as it was:
    // 2000 coins are worth 2000, and after one trade 1975 coins and a hammer are worth 1975 + 25 =
    // 2000. Whatever else is in the bundle is left out; shovels are counted apart.
    return bundle.GetSkuAmount(SkuId::Coins) + hammerPrice * bundle.GetSkuAmount(SkuId::Hammer);
}

// A player who has much to take and to spend.
void begin(const TemporaryFolder& folder) {
    RunningGame game(folder);
    // An ASSERT leaves only the function in which it stands, and that function has to return void.
    // The caller goes on after a failure here.
    ASSERT_TRUE(isReady(game));
    Player& player = game.player();
    // Level 4 is therefore the next one, and a test further down waits for it by that number.
    player.SetLastLevelWon(3);
    player.SetUserWatchedTutorial("FirstTutorial_TheFarm");
    for (const SkuItem item : {SkuItem(SkuId::Coins, coinsAtFirst), SkuItem(SkuId::Shovel, shovelsAtFirst)}) {
        // Reset comes before Add so that the amount is exact, whatever a new player is given at
        // the start.
        player.UserInventory().Reset(item.Sku, {"test", "test"});
        player.UserInventory().Add(item, {"test", "test"});
    }
    // No hammers, because the expected worth begins with the coins alone.
    player.UserInventory().Reset(SkuId::Hammer, {"test", "test"});
    auto& saves = AM::Get<Marrowtap::SaveManager>();
    ASSERT_TRUE(saves.SaveNow());
    // The feature's state goes in as JSON. Its bwc is the stock of words from which rewards are
    // paid; expectAllIsThere takes what is left of it from wordsAtFirst to learn how many were
    // spent.
    AM::Get<Player2>().Features().SetState(
        "BonusWords",
        R"({"fwf":true,"bwc":)" + std::to_string(wordsAtFirst) + R"(,"c":{"cid":1,"tsa":1,"i":0}})");
    ASSERT_TRUE(saves.SaveNow());
}

// Takes, spends, buys and restores without a pause. Each deed changes the save in two places.
void playWithoutEnd(const TemporaryFolder& folder, engine::DateTime now, unsigned seed,
                    const std::function<void()>& hasBegun) {
    RunningGame game(folder);
    // Set before the wait, so that the features become ready at the time of this round.
    game.session.clock().setUtcNow(now);
    if (!isReady(game)) return;
    // The same seed gives the same draws, so the seed in the trace of a failed round brings back
    // its order of deeds, though not the exact moment of death.
    std::minstd_rand random(seed);
    const auto funnel = std::make_shared<Tracking::Funnel>();
    auto& purchasing = AM::Get<IPurchasingApi>();
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    // What the player has been thanked for.
    const auto thanks =
        purchasing.PurchaseCompleted.subscribe([&](const PurchaseCompletedEventArgs& purchase) {
            // Thanks are kept in a file of their own beside the save, appended over all rounds, so
            // that they outlive the process. Whoever was thanked must have the payment in his
            // save; a payment without thanks is allowed, as the program may die between the two.
            if (purchase.Succeeded())
                engine::File(folder / "thanks", engine::File::Mode::Append)
                    .write(purchase.Product.transactionId + "\n");
        });
    // Each deed checks for itself whether it is possible just now, so any of them can be drawn at
    // any time. The last one only lets time pass.
    const std::function<void()> deeds[] = {
        [&] {
            if (auto* words = AM::Get<BonusWordsFeature>().TryGetCampaign()) words->TryCollectReward(funnel);
        },
        [&] {
            if (auto* daily = AM::Get<DailyBonusFeature>().TryGetCampaign()) daily->TryCollectReward(funnel);
        },
        [&] {
            game.player().UserInventory().Trade({SkuId::Coins, hammerPrice}, SkuBundle{{SkuId::Hammer, 1}},
                                                {"test", "test"});
        },
        [&] {
            const auto* coins =
                AM::Get<IPaymentPages>().GetPaymentOption(PaymentPageTypes::Store, handfulOfCoins);
            // The purchase isn't waited for: the loop goes on with other deeds while it is under
            // way, and death can strike in the middle of it. IsBusy keeps a second one from being
            // started meanwhile.
            if (coins && !purchasing.IsBusy()) purchasing.PurchaseAsync(*coins, funnel).forget();
        },
        [&] {
            // No task is begun while an earlier one still has its script or story running.
            if (!farm() || farm()->IsScriptRunning() || game.isStoryTold()) return;
            const auto open =
                farm()->GetTaskInfos(game.player().GetAvailableTaskStatuses(1, farm()->FarmType()));
            if (!open.empty()) farm()->UserSelectedCompleteTaskInExchangeForShovels(open.front(), "test");
        },
        [&] { game.hand.wait(0.5); },
    };
    // Called once the start is over and the deeds are ready, so that a death timed from here falls
    // among the deeds and not into the loading.
    hasBegun();
    while (true) {
        deeds[random() % std::size(deeds)]();
        // Between 0 and 0.18 seconds, so that deeds sometimes follow at once and sometimes after a
        // few frames.
        game.hand.wait(0.02 * static_cast<double>(random() % 10));
        // Restoring a task brings up windows and stories. They are answered here, or the farm
        // would stay busy and no further task could be begun.
        if (popups.HasActivePopup(PopupID::choices)) game.hand.tap("Ok");
        if (popups.HasActivePopup(PopupID::location_restored_popup))
            game.hand.tap("LocationRestored/Collect");
        game.passStory();
    }
}

// All that the player has ever had must be there once: as a thing, or as what he got for it.
void expectAllIsThere(const TemporaryFolder& folder, engine::DateTime now) {
    RunningGame game(folder);
    game.session.clock().setUtcNow(now);
    ASSERT_TRUE(isReady(game));
    game.hand.wait(0.5);
    Player& player = game.player();
    auto& payments = AM::Get<Player2>().Payments();

    // Every payment was for the same option, so their number is enough: the coins of one payment
    // times the count, on top of the first coins.
    std::int64_t worth = coinsAtFirst + soldFor(handfulOfCoins)[1] * payments.Count();
    // Three bars: the first pays coins, the second a hammer, and the third comes again and again.
    const int words = wordsAtFirst - AM::Get<BonusWordsFeature>().CollectedBonusWordCount();
    if (words >= 5) worth += 10;
    if (words >= 13) worth += hammerPrice + 20 * ((words - 13) / 10);
    const DailyBonusCampaign* daily = AM::Get<DailyBonusFeature>().ActiveCampaign();
    // The days marked as completed are the record; the reward of each must be in the inventory
    // exactly once.
    for (const int day : daily->CompletedDays()) worth += worthOf(daily->GetReward(day));

    std::int64_t shovels = shovelsAtFirst;
    const auto done = player.GetCompletedTaskStatuses(farm()->FarmType());
    // Shovels have to be missing for the tasks that are recorded as done, and for no others.
    if (!done.empty()) {
        const auto tasks = farm()->GetTaskInfos(done);
        for (const auto* task : tasks) shovels -= Vistas::TasksUtility::ShovelCost(task);
        auto& locations = AM::Get<ILocationRewardFeature>();
        // The reward of the place counts only when it is no longer owed. While it is still on the
        // list of owed places, the coins mustn't be there yet.
        if (Vistas::TasksUtility::IsLastLocationTask(tasks.front()) && locations.OwedLocations().empty())
            worth += worthOf(*locations.TryGetRewardBundle("FarmEntrance"));
    }

    EXPECT_EQ(worthOf(player.UserInventory().SkuItems()), worth)
        << words << " words, " << payments.Count() << " payments, " << done.size() << " tasks";
    EXPECT_EQ(player.Shovels(), shovels) << done.size() << " tasks";
    // There is no such file if no round has got as far as a thanked purchase.
    const std::string thanks = files::tryReadAll(folder / "thanks").value_or("");
    for (const std::string_view transaction : engine::split(thanks, '\n')) {
        // Each line ends with a newline, so the split leaves an empty piece at the end, which is
        // passed over.
        EXPECT_TRUE(transaction.empty() || payments.Contains(transaction)) << transaction;
    }
}

}  // namespace

// Four rounds share one folder, so each goes on from whatever the last death left behind. Playing
// has no end of its own and therefore happens in a process that can be killed; the check then runs
// here, on what reached the folder.
TEST(InterruptedGame, NothingIsLostOrDoubledWheneverTheProgramDies) {
    const TemporaryFolder folder;
    begin(folder);
    std::random_device random;
    engine::DateTime now(2040, 1, 1);
    // Stops after the first failure, also one inside begin, because later rounds would only build
    // on a save that is already wrong.
    for (int round = 0; round < 4 && !HasFailure(); ++round) {
        const unsigned seed = random();
        SCOPED_TRACE("round " + std::to_string(round) + ", seed " + std::to_string(seed));
        // Time in the game runs as fast as its frames.
        now = now + engine::TimeSpan::fromHours(5);
        // The seed also sets the moment of death, from 0 to 1499 milliseconds.
        ASSERT_TRUE(diesAfter(std::chrono::milliseconds(seed % 1500),
                              [&](const auto& hasBegun) { playWithoutEnd(folder, now, seed, hasBegun); }));
        // The killed run has moved its clock on by an unknown stretch, so the check starts well
        // after it and time doesn't run backwards. Round 0 plays at 05:00 and is checked at 10:00,
        // round 1 plays at 15:00 and is checked at 20:00.
        now = now + engine::TimeSpan::fromHours(5);
        expectAllIsThere(folder, now);
    }
}

TEST(InterruptedGame, APlayerWhoseSaveIsLostIsTold) {
    const TemporaryFolder folder;
    // The spare copy is damaged as well, so there is nothing to fall back on and the game begins
    // anew.
    for (const char* name : {"data/save.json", "data/save.previous"}) {
        files::makeFolder(folder / "data");
        files::writeAll(folder / name, "damaged");
    }
    RunningGame game(folder);
    // The story of a new player comes first; the message about the save appears only after it.
    ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); }));
    game.passStory();
    ASSERT_TRUE(game.session.runUntil(
        [] { return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::message); }));
    game.hand.wait(0.5);
    Hand::savePicture("game_save_lost");
}

// Three starts: the first is cut off during the welcome, the second must tell it again and hears
// it out, the third must go to a level without it.
TEST(InterruptedGame, AWelcomeThatWasCutOffIsToldAgain) {
    const TemporaryFolder folder;
    const auto isWelcomed = [](RunningGame& game) {
        const auto isTold = [] {
            const auto* story = AM::Find<INovelController>();
            return story && story->IsNovelEnabled();
        };
        // Ends with whichever comes first, the story or a level. The result of the wait isn't
        // needed, as the next line looks at the state itself.
        game.session.runUntil([&] { return isTold() || game.level(); });
        return isTold() && !game.level();
    };
    for (const bool isToldToItsEnd : {false, true}) {
        RunningGame game(folder);
        EXPECT_TRUE(isWelcomed(game));
        game.hand.wait(1);
        if (isToldToItsEnd) EXPECT_TRUE(game.waitForLevel(1));
        // Saved in the middle of the welcome too: a save made there mustn't count it as told.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    EXPECT_FALSE(isWelcomed(game));
}

// The player stays where the story is told, until he has heard it.
TEST(InterruptedGame, TheStoryAtTheEndOfAFarmIsToldAgain) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(30));
        // Every task is done and has its look, so the closing story is all that this farm still
        // has to offer.
        for (const auto& task : engine::findDataAsset<TaskCollection_SO>("farm/tasks")->_tasks) {
            game.player().SetTaskDone(task.locationID, task.ID, FirstFarm);
            game.player().AddVistasSafe({task.ID, 1});
        }
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    const auto isTold = [](RunningGame& game) {
        game.session.runUntil([&] {
            // A window that covers the farm would hold the story back, so it is closed as often as
            // one is found.
            if (!game.isStoryTold() && !game.isOnFarm() && farm()) game.closeWindows();
            return game.isStoryTold();
        });
        return game.isStoryTold();
    };
    for (const bool isToldToItsEnd : {false, true}) {
        RunningGame game(folder);
        EXPECT_TRUE(isTold(game));
        // Holds in both starts: the move to the next farm mustn't be saved before the story has
        // been heard.
        EXPECT_EQ(game.player().CurrentFarm(), FirstFarm);
        if (isToldToItsEnd) game.passStory();
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(isReady(game));
    EXPECT_EQ(game.player().CurrentFarm(), "AmusementPark");
}

// The lesson is seen and left unused in the first start, given again and followed in the second,
// and must be gone in the third.
TEST(InterruptedGame, TheLessonOfTheWandIsGivenAgain) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(14));
        // With the other lessons marked as watched and the wand's forgotten, an active lesson in
        // level 15 can only be that of the wand.
        for (const char* known : {"Hammer", "Fireworks", "InGamePecker", "Bomb"})
            game.player().SetTutorialWatched(known, true);
        AM::Get<Player2>().Tutorials().Remove("MagicWand");
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    const auto isTaught = [](RunningGame& game) {
        // Needs a level on the screen, so it is asked only after enterLevel has succeeded.
        return game.level()->Find<Presentation::IUIHintLayout>()->IsTutorialActive();
    };
    for (const bool isUsed : {false, true}) {
        RunningGame game(folder);
        ASSERT_TRUE(game.enterLevel(15));
        game.hand.wait(1);
        ASSERT_TRUE(isTaught(game));
        Hand::savePicture("game_wand_again");
        if (isUsed) {
            game.hand.tap({0, 300});
            game.hand.wait(1);
            game.hand.tap(game.placeOf(game.level()->Wheel().LetterUIs().front()->node()));
            game.hand.wait(4);
            EXPECT_FALSE(isTaught(game));
        }
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.enterLevel(15));
    game.hand.wait(1);
    EXPECT_FALSE(isTaught(game)) << "he knows";
}

namespace {

// The game was closed after these tasks, before the player had chosen the last one's look.
void closeOverTheLook(const TemporaryFolder& folder, const char* location, const char* farm,
                      std::initializer_list<const char*> tasks) {
    // begin runs and closes a game of its own, so the one below already starts from its save.
    begin(folder);
    RunningGame game(folder);
    ASSERT_TRUE(isReady(game));
    for (const char* task : tasks) {
        game.player().SetTaskDone(location, task, farm);
        // Compares pointers and not text, which is enough to know the last entry of the list
        // again. The tasks before it get look 1; the last one is done but has none.
        if (task != *std::prev(tasks.end())) game.player().AddVistasSafe({task, 1});
    }
    ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
}

bool isAsked() {
    return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::choices);
}

}  // namespace

// FeastTree is the one without a look. The question must come up in the seasonal room just as it
// does on the farm.
TEST(InterruptedGame, AMissingLookIsAskedForInARoomToo) {
    const TemporaryFolder folder;
    closeOverTheLook(folder, "FeastHall", "FeastBarn",
                     {"FeastFloor", "FeastStove", "FeastLanterns", "FeastTree"});
    RunningGame game(folder);
    ASSERT_TRUE(isReady(game));
    AM::Get<IGameManager>().MoveToSeasonalRoom("FeastBarn", false, {});
    EXPECT_TRUE(game.session.runUntil([&] { return isAsked(); }));
}

// The first run stops where the story asks for a name. The second must begin at that question, and
// not at the start of the story.
TEST(InterruptedGame, ARepairsStoryGoesOnWhereItWas) {
    const TemporaryFolder folder;
    closeOverTheLook(folder, "FarmEntrance", "TheFarm", {"FixEngine", "ClearRoad"});
    const auto isAskedForName = [] { return Hand::sees("ChooseName/Ok"); };
    const auto readOn = [&](RunningGame& game) {
        return game.session.runUntil([&] {
            if (game.isStoryTold()) game.hand.tap({0, 300});
            game.hand.wait(0.5);
            return isAskedForName();
        });
    };
    {
        RunningGame game(folder);
        ASSERT_TRUE(isReady(game));
        // Fills in the look that was left open, so that no question about it gets in the way of
        // the gate's story.
        game.player().AddVistasSafe({"ClearRoad", 1});
        game.arriveOnFarm();
        auto* gate = farm()->TaskGroupsC().FindTask("FixEntrance");
        // Paid for with shovels as the player does it, and not just marked as done, because here
        // the story of the task has to run.
        ASSERT_TRUE(farm()->UserSelectedCompleteTaskInExchangeForShovels(gate, "test"));
        ASSERT_TRUE(readOn(game));
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); }));
    // Nothing is tapped in this wait, unlike in readOn, so the question must come up by itself.
    EXPECT_TRUE(game.session.runUntil(isAskedForName)) << "without a word that he has heard";
    game.hand.wait(0.5);
    game.hand.type("anna");
    game.hand.tap("ChooseName/Ok");
    game.passStory();
    EXPECT_EQ(game.player().UserName(), "Anna");
    EXPECT_TRUE(game.session.runUntil([&] { return !farm()->IsScriptRunning(); }));
    EXPECT_TRUE(AM::Get<INovelController>().UnfinishedStory().empty());
}

// ReplaceMailbox has no look, and the player leaves for a level before he has chosen one. The
// question has to wait until he is back on the farm.
TEST(InterruptedGame, WhoPlaysOnIsAskedForAMissingLookWhenHeComesBack) {
    const TemporaryFolder folder;
    closeOverTheLook(folder, "FarmEntrance", "TheFarm",
                     {"FixEngine", "ClearRoad", "FixEntrance", "FixSign", "ReplaceMailbox"});
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return farm() && farm()->IsScriptRunning(); }));
    ASSERT_TRUE(game.session.runUntil([&] {
        if (!game.level()) game.hand.tap("BottomEdge/Play");  // perhaps the farm is still covered
        return game.level() && game.level()->IsLevelInProgress();
    }));
    ASSERT_TRUE(game.waitForLevel(4));
    EXPECT_FALSE(isAsked()) << "the thing isn't here";
    game.hand.tap("TopPanel/Back");
    ASSERT_TRUE(game.session.runUntil([&] { return isAsked(); }));
    game.hand.wait(1);
    game.hand.tap("Cards/Choice");
    game.hand.wait(0.2);
    game.hand.tap("Choices/Ok");
    // The choice counts once the task has an entry among the looks.
    EXPECT_TRUE(
        game.session.runUntil([&] { return game.player().VistasState().contains("ReplaceMailbox"); }));
}

// The place is fully restored and its reward still owed when the game closes. The next start must
// pay that before it tells the story of the next place.
TEST(InterruptedGame, ARestoredPlaceIsCelebratedBeforeTheNextOneIsIntroduced) {
    const TemporaryFolder folder;
    begin(folder);
    {
        RunningGame game(folder);
        ASSERT_TRUE(isReady(game));
        for (const auto& task : engine::findDataAsset<TaskCollection_SO>("farm/tasks")->_tasks) {
            if (task.locationID != "FarmEntrance") continue;
            game.player().SetTaskDone(task.locationID, task.ID, FirstFarm);
            game.player().AddVistasSafe({task.ID, 1});
        }
        AM::Get<ILocationRewardFeature>().Owe("FarmEntrance");
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    // Waits for either of the two, so that the line after it can tell which came first.
    ASSERT_TRUE(game.session.runUntil([&] {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return game.isStoryTold() || (popups && popups->HasActivePopup(PopupID::location_restored_popup));
    }));
    EXPECT_FALSE(game.isStoryTold());
    game.hand.wait(1);
    Hand::savePicture("game_owed_reward");
    game.hand.tap("LocationRestored/Collect");
    game.hand.wait(1);
    // The place pays 50 coins, so 2050 are expected, and the debt must be struck off along with
    // it.
    EXPECT_EQ(game.player().Coins(), coinsAtFirst + 50);
    EXPECT_TRUE(AM::Get<ILocationRewardFeature>().OwedLocations().empty());
    EXPECT_TRUE(game.session.runUntil([&] {
        // Other windows may come between the reward and the story; they are closed until the story
        // starts.
        if (!game.isStoryTold() && game.windowOnTop() != PopupID::none) game.closeWindow();
        game.hand.wait(0.5);
        return game.isStoryTold();
    })) << "the stables";
}
