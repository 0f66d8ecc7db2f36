/*
 * Checks the player's record: what a start does to its counters and dates, how damaged fields are
 * repaired, when changes are announced, and how the local progress is weighed against a cloud
 * copy. It also covers payments, tasks per farm, messages and prices. Some tests build a bare
 * Player2 and call Initialize with a record or null. Those that need saving, messages or analytics
 * create a whole Game on the fixture's folder. The clock starts at Noon() on May 10, 2026, and
 * dates are given relative to it.
 */
#include "player/api/player.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "player/api/player_messages.h"
#include "player/api/sku_costs.h"
#include "support.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;

struct PlayerTest : testing::Test {
    PlayerTest() { session.clock().setUtcNow(Noon()); }
    TemporaryFolder folder;
    engine::Session session;
    LogLines log;
};

// Expected values follow from the record filled in below: 4 runs in a row, 7 active days and 3
// levels today. Calendar days count, not hours: 23:59 the evening before is yesterday and makes 5
// and 8, while 0:01 is today and leaves 4, 7 and 3. After a gap the row starts again at 1.
TEST_F(PlayerTest, CountsRunsAndDays) {
    struct Case {
        const char* lastRun;
        DateTime last, install;
        int runsInARow, daysActive, levelsToday;
        // What is kept of the two dates: neither may lie in the future, and the last start may not
        // come before the install. A date that is out of bounds is moved to the bound, so a start
        // five days ahead counts as today.
        DateTime lastKept, installKept;
    };
    const DateTime old = Noon().addDays(-30), now = Noon(), yesterday(2026, 5, 9, 23, 59),
                   today(2026, 5, 10, 0, 1);
    for (const Case& c : std::vector<Case>{
             {"yesterday", yesterday, old, 5, 8, 0, yesterday, old},
             {"today", today, old, 4, 7, 3, today, old},
             {"long ago", now.addDays(-2), old, 1, 8, 0, now.addDays(-2), old},
             {"before the install", old.addDays(-1), old, 1, 8, 0, old, old},
             {"in the future", now.addDays(5), now.addDays(9), 4, 7, 3, now, now},
             {"never", DateTime(), DateTime(), 1, 8, 0, DateTime(), now},
         }) {
        PlayerDto record;
        record.tsr = c.last;
        record.tsi = c.install;
        record.runs = 9;
        record.runsInARow = 4;
        record.da = 7;
        record.lpt = 3;
        Player2 player("device-1", "2.0");
        player.Initialize(&record);
        EXPECT_EQ(player.SessionCount(), 10) << c.lastRun;
        EXPECT_EQ(player.RunsInARow(), c.runsInARow) << c.lastRun;
        EXPECT_EQ(player.DaysActive(), c.daysActive) << c.lastRun;
        EXPECT_EQ(player.LevelsPassedToday(), c.levelsToday) << c.lastRun;
        EXPECT_EQ(player.LastSessionStartTime(), c.lastKept) << c.lastRun;
        EXPECT_EQ(player.InstallTime(), c.installKept) << c.lastRun;
        // Only a record without an install date makes this a first run; the date is then set to
        // now.
        EXPECT_EQ(player.IsFirstRun(), c.install == DateTime()) << c.lastRun;
    }
}

TEST_F(PlayerTest, RepairsARecordAndNamesThePlayer) {
    PlayerDto record;
    // A blank id counts as none, so the id of the device takes its place. A negative level becomes
    // 0.
    record.uid = " ";
    record.l = -4;
    record.tsi = Noon();
    // Names and values alternate in one flat list, and of these eight strings two entries survive.
    // Names ignore case and the first one wins: "A" finds the 1 stored under "a", not the 3.
    record.vars = {"a", "1", "", "b", "2", "A", "3", "cut"};
    Player2 player("device-1", "2.0");
    player.Initialize(&record);
    EXPECT_EQ(player.UserId(), "device-1");
    EXPECT_EQ(player.OriginalUserId(), "device-1");
    EXPECT_EQ(player.Language(), "en");
    EXPECT_EQ(player.Level(), 0);
    EXPECT_EQ(player.Secret(), Player2::GenerateSecret("device-1"));
    // Pins the result for one input, so a change to the way secrets are made can't go unnoticed.
    EXPECT_EQ(Player2::GenerateSecret("ab"), "0195");
    // The record names no group, so whichever of the three the player was given is accepted.
    EXPECT_THAT((std::vector<std::string>{"A", "B", "C"}), testing::Contains(player.DiffGroup()));
    EXPECT_EQ(player.Vars().Count(), 2);
    EXPECT_EQ(player.Vars().GetInt("A"), 1);
}

TEST_F(PlayerTest, TellsOnceOfAStepThatChangesMuch) {
    Player2 player("device-1", "2.0");
    player.Initialize(nullptr);
    // Starts from a clean state, so IsChanged() further down can only come from what this test
    // does.
    player.AcceptChanges();
    int changes = 0;
    const auto changed = player.Changed.subscribe([&] { ++changes; });
    player.SetLevel(5);
    player.SetLevel(8);
    // Setting a lower level is a change, but takes nothing from the levels passed: 0 to 5 and 5 to
    // 8 make 8. Setting 2 a second time changes nothing and isn't announced.
    player.SetLevel(2);
    player.SetLevel(2);
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(player.LevelsPassedInSession(), 8);
    {
        // While the guard lives, Changed is held back. It is raised once when the guard goes out
        // of scope, so two setters bring the count from 3 to 4. The inner block is there to end
        // its life before the next check.
        const Player2::ChangedGuard outer(player);
        player.SetUserId("Ann", "");
        player.SetConnectedWithAppleId("apple-7");
        EXPECT_EQ(changes, 3);
    }
    EXPECT_EQ(changes, 4);
    EXPECT_TRUE(player.IsChanged());
    // A new id doesn't erase the former one, which stays in the variables.
    EXPECT_EQ(player.Vars().GetString("old_uid"), "device-1");
    EXPECT_EQ(player.Vars().GetString("apple_id"), "apple-7");
    player.SetConnectedAnonimously();
    EXPECT_FALSE(player.Vars().HasValue("apple"));
}

TEST_F(PlayerTest, ComparesItselfWithTheCloudCopy) {
    using enum PlayerCompareResult;
    using enum PlayerSignInMode;
    struct Case {
        int level, cloudLevel;
        double cloudIsNewerBy;  // seconds
        PlayerSignInMode mode;
        bool isAuto;
        PlayerCompareResult answer;
    };
    // Neighbouring rows differ in little, to show what decides. With the cloud at level 15, a
    // local level of 5 gives way to it but 12 asks the user, and so does 5 when the sign-in was
    // automatic. At equal levels a cloud copy newer by 5 seconds raises the question, while 1
    // second is within tolerance. With both at level 0 there is nothing to lose, however new the
    // cloud copy is.
    for (const Case& c : std::vector<Case>{
             {12, 15, -5, Google, false, NeedUserDecision},
             {5, 15, -5, Google, false, UseRemoteData},
             {5, 15, -5, Google, true, NeedUserDecision},
             {5, 15, 5, Anonimous, false, NeedUserDecision},
             {12, 15, 5, Google, false, NeedUserDecision},
             {5, 5, 5, Google, true, NeedUserDecision},
             {5, 5, 1, Google, true, UseLocalData},
             {9, 5, 0, Anonimous, false, UseLocalData},
             {9, 5, 0, Google, false, NeedUserDecision},
             {0, 0, 99, Google, false, UseLocalData},
         }) {
        Player2 player("device-1", "2.0");
        player.Initialize(nullptr);
        player.SetLevel(c.level);
        // The local save time is pinned to Noon(), the moment the cloud's time is counted from, so
        // the difference is exactly that of the row.
        player.SetSaveTs(Noon());
        const Player2::CloudProgress cloud{(Noon() + TimeSpan::fromSeconds(c.cloudIsNewerBy)).ticks(),
                                           c.cloudLevel};
        EXPECT_EQ(player.Compare(&cloud, c.mode, c.isAuto), c.answer)
            << c.level << " " << c.cloudLevel << " " << c.cloudIsNewerBy;
    }
    // Without a cloud copy there is nothing to choose from.
    EXPECT_EQ(Player2("a", "1").Compare(nullptr, Google, false), UseLocalData);
}

TEST_F(PlayerTest, SumsUpPayments) {
    Player2 player("device-1", "2.0");
    PlayerPaymentHistory& payments = player.Payments();
    const auto pay = [&](const char* id, double price, int days, int level) {
        return payments.Add({Noon().addDays(days), "gold", id, engine::Decimal::fromDouble(price).value(),
                             static_cast<int>(PaymentPageTypes::Piggy), 0, "", level});
    };
    EXPECT_TRUE(pay("a", 9.99, 1, 50));
    EXPECT_TRUE(pay("b", 1.99, 3, 10));
    // A transaction id counts once, and an empty one never, so neither of these 100s may show up
    // in the sums.
    EXPECT_FALSE(pay("a", 100, 4, 99));
    EXPECT_FALSE(pay("", 100, 4, 99));
    EXPECT_TRUE(pay("c", 4.99, 2, 20));
    // The middle of 1.99, 4.99 and 9.99; the order in which they were added doesn't matter.
    EXPECT_EQ(player.MedianPurchase().text(), "4.99");
    EXPECT_EQ(player.LifetimeValue().text(), "16.97");
    // This is the highest level of a purchase, 50, though the latest by date was made at level 10.
    EXPECT_EQ(payments.LastPurchaseLevel(), 50);
    // The latest goes by date and not by order of adding: "b" is from day 3, "c" was added after
    // it but is from day 2.
    EXPECT_EQ(payments.GetLastPurchase(PaymentPageTypes::Piggy)->TransactionId, "b");
    EXPECT_EQ(payments.GetLastPurchase(PaymentPageTypes::Store), nullptr);
    pay("d", 19.99, 0, 1);
    // With an even number of payments it is the mean of the two in the middle: (4.99 + 9.99) / 2 =
    // 7.49.
    EXPECT_EQ(player.MedianPurchase().text(), "7.49");
    EXPECT_EQ(player.Vars().GetString("did_buy"), "y");
}

TEST_F(PlayerTest, RemembersTheTwoLastStarts) {
    // One whole run of the game on the given day. It has to save, because the next call reads the
    // two dates from the file.
    const auto startOn = [&](int day) {
        session.clock().setUtcNow(Noon().addDays(day));
        Game game(folder);
        game.saves.SaveNow();
        return std::pair(game.player.Vars().GetLong("login1"), game.player.Vars().GetLong("login2"));
    };
    const auto ticks = [](int day) { return Noon().addDays(day).ticks(); };
    EXPECT_EQ(startOn(0), std::pair(ticks(0), std::int64_t{0}));
    // The two variables take turns: a new start overwrites the older one. Day 1 goes to login2,
    // day 3 replaces day 0 in login1, and day 4 replaces day 1 in login2. Comparing them tells
    // which is the latest.
    EXPECT_EQ(startOn(1), std::pair(ticks(0), ticks(1)));
    EXPECT_EQ(startOn(3), std::pair(ticks(3), ticks(1)));
    EXPECT_EQ(startOn(4), std::pair(ticks(3), ticks(4)));
    Game game(folder);
    EXPECT_EQ(game.core.LastSessionStartTime(), Noon().addDays(4));
}

TEST_F(PlayerTest, KeepsTheTasksOfEachFarm) {
    Game game(folder);
    Player& player = game.player;
    const auto names = [](const TaskStatusList& statuses) {
        std::string text;
        for (const TaskStatusPtr& status : statuses) text += status->task + " ";
        return text;
    };
    for (const char* task : {"a1", "a2", "a3"}) player.AddTaskStatus("Yard", task, 1, "TheFarm");
    // The number is a limit, and the order depends on it: two out of three come in the order they
    // were added, but when all fit, the newest is first.
    EXPECT_EQ(names(player.GetAvailableTaskStatuses("TheFarm", 2)), "a2 a3 ");
    EXPECT_EQ(names(player.GetAvailableTaskStatuses("TheFarm", 5)), "a3 a2 a1 ");
    EXPECT_EQ(names(player.GetAvailableTaskStatuses(0, "TheFarm")), "a1 ");
    // The group must match unless the last argument is true, which lets the task be found under
    // another one. An empty group matches too.
    EXPECT_EQ(player.FindTaskStatus("Barn", "a1", 0, false), nullptr);
    EXPECT_EQ(player.FindTaskStatus("Barn", "a1", 0, true)->group, "Yard");
    EXPECT_EQ(player.FindTaskStatus("", "a2", 0, false)->task, "a2");

    // What is done on another farm is kept there.
    player.SetTaskDone("Pond", "dig", "Winter");
    player.SetTaskCollected("Yard", "a2");
    // Collecting a task that was never added creates it, already completed.
    player.SetTaskCollected("Yard", "new");
    EXPECT_EQ(names(player.GetCompletedTaskStatuses("Winter")), "dig ");
    EXPECT_EQ(names(player.GetCompletedTaskStatuses()), "a2 new ");
    EXPECT_EQ(names(player.GetNotCollectedTaskStatuses("Winter")), "dig ");
    EXPECT_EQ(player.CompletedTasks(), 1);
    EXPECT_EQ(player.GetCurrentTaskCategoryForFarm("TheFarm"), "Yard");
    EXPECT_EQ(player.GetCurrentTaskCategoryForFarm("Orchard"), "");

    player.SetCurrentFarm("Orchard");
    player.SetCurrentFarm("Winter");
    EXPECT_EQ(player.CurrentFarm(), "Winter");
    // Going on to Winter changes the current farm, but Orchard remains the one to be saved.
    EXPECT_EQ(player.GetFarmToSave(), "Orchard");
}

TEST_F(PlayerTest, TellsTheGameOfLevelsAndFarms) {
    Game game(folder);
    std::vector<std::string> heard;
    auto& messenger = Messaging::Messenger::Default();
    const auto changed = messenger.Register<PlayerLevelChangedMessage>(
        [&](const PlayerLevelChangedMessage& message) { heard.push_back(message.ToString()); });
    const auto up = messenger.Register<PlayerLevelUpMessage>(
        [&](const PlayerLevelUpMessage& message) { heard.push_back(message.ToString()); });
    // The step from 0 to 1 sends both messages, the change first. The jump from 1 to 4 sends just
    // the change, and the second 4 sends nothing.
    for (const int level : {1, 4, 4}) game.player.SetLastLevelWon(level);
    EXPECT_THAT(heard, ElementsAre("PlayerLevelChangedMessage(0 -> 1)", "PlayerLevelUpMessage(1)",
                                   "PlayerLevelChangedMessage(1 -> 4)"));

    game.player.SetTutorialWatched("Intro", true);
    // Tutorial names ignore case, so the second call isn't reported as another ending.
    game.player.SetTutorialWatched("intro", true);
    game.player.SetFarmCompleted("TheFarm");
    // From here on Winter is the season's room, and its completion is reported under seasonal_name
    // in place of farm_name.
    game.world.seasonRoom = "Winter";
    game.player.SetFarmCompleted("Winter");
    EXPECT_THAT(game.world.events,
                ElementsAre("tutorial_ended script_name=Intro", "farm_completed farm_name=TheFarm",
                            "farm_completed seasonal_name=Winter"));
    EXPECT_EQ(game.player.GetCurrentTaskCategoryForFarm("TheFarm"), "Yard");
    EXPECT_TRUE(game.player.IsSeasonRoomCompleted());

    // An unknown group is refused; a known one is accepted in lower case and stored in upper case.
    EXPECT_FALSE(game.player.SetDiffGroup("D"));
    EXPECT_TRUE(game.player.SetDiffGroup("b"));
    EXPECT_EQ(game.core.DiffGroup(), "B");
}

TEST(SkuCosts, PriceBundlesAndPieces) {
    SkuCost cost;
    cost.coinCost = 100;
    cost.bundleAmount = 5;
    cost.bundleCoinCost = 400;
    // The bundle price holds for index 0 and whole multiples of the bundle: 10 costs 2 * 400 =
    // 800. Seven pieces aren't split into a bundle and two singles but cost 7 * 100 = 700. With
    // another index even five pieces cost 5 * 100 = 500.
    for (const auto& [amount, index, price] : std::vector<std::tuple<int, int, int>>{
             {5, 0, 400}, {10, 0, 800}, {7, 0, 700}, {5, -1, 500}, {5, 1, 500}, {0, 0, 0}}) {
        EXPECT_EQ(cost.GetCost(amount, index), price) << amount << " " << index;
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
