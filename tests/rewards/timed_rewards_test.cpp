/*
 * Moves the session's clock over features that pay rewards by the day or by the half hour, and
 * checks what is paid, when, and what survives a restart or a clock that runs back. `TimedWorld`
 * supplies the campaign settings as JSON and starts a feature. A test then sets the clock with
 * `PassTo`, which tells the feature nothing, and lets `Check` hand the new time on. A restart is a
 * second feature built on the same player, so the first one is updated beforehand.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "features/support.h"
#include "player/api/late_rewards.h"
#include "rewards/timed/daily_bonus_settings.h"
#include "rewards/timed/dormant_calendar_feature.h"
#include "rewards/timed/hourly_bonus_feature.h"
#include "rewards/timed/monthly_rewards_feature.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;
using Testing::FeatureWorld;

// Features whose time the test moves.
struct TimedWorld : FeatureWorld {
    TimedWorld() {
        // In `skus` a kind is followed by an amount, so [1,3] is three coins. The seven days pay 1
        // to 7 coins, 28 in a round.
        sections.texts["daily_bonus"] =
            R"({"sg":1,"c":[{"id":4,"sg":1,"dx":["golden_days","0,6","auto_collect_from_day","3","auto_collect_from_level","x"],
            "r":[{"r":{"skus":[1,1]}},{"r":{"skus":[1,2]}},{"r":{"skus":[1,3]}},{"r":{"skus":[1,4]}},
                 {"r":{"skus":[1,5]}},{"r":{"skus":[1,6]}},{"r":{"skus":[1,7]}}]}]})";
        // The first chest opens at once and the second, a hammer, on the second active day; a
        // round lasts three active days.
        sections.texts["monthly_rewards"] =
            R"({"sg":1,"c":[{"id":2,"sg":1,"dur":3,"r":[{"d":0,"r":{"skus":[1,10]}},{"d":2,"r":{"skus":[6,1]}}]}]})";
        sections.texts["hourly_bonus"] = R"({"sg":1,"c":[{"id":1,"sg":1,"d":1800,"r":{"skus":[1,100]}}]})";
        sections.texts["dormant_calendar"] =
            R"({"sg":1,"c":[{"id":1,"sg":1,"xid":7,"r":[{"r":{"skus":[1,1]}},{"r":{"skus":[1,2]}}]}]})";
    }
    template <class TFeature>
    void Start(TFeature& feature) {
        const engine::Task<void> started = feature.StartAsync({});
        ASSERT_TRUE(session.runUntil([&] { return started.isDone(); }));
        feature.Update();
    }
    void PassTo(DateTime time) { session.clock().setUtcNow(time); }
    std::int64_t Coins() { return player.Inventory().GetAmount(SkuId::Coins); }
};

// The clock runs on while the test does.
int Minutes(TimeSpan time) {
    // Rounding swallows the seconds that have passed: 29 minutes and 58 seconds are 30.
    return static_cast<int>(std::lround(time.totalMinutes()));
}

// The feature's updates are seconds apart.
template <class TFeature>
void Check(TFeature& feature) {
    // Handing the campaign the time directly saves stepping through the seconds until an update is
    // due.
    feature.TryGetCampaign()->Check(engine::utcNow());
    feature.Update();
}

TEST(DailyBonus, PaysADayOfTheCalendarEachDay) {
    TimedWorld world;
    DailyBonusFeature bonus(world.Context());
    std::vector<std::string> told;
    const auto ready = bonus.Messenger().Register<DailyBonusReadyMessage>(
        [&](const DailyBonusReadyMessage& message) { told.push_back(message.ToString()); });
    world.PassTo(DateTime(2026, 5, 10, 23, 59));
    world.Start(bonus);
    DailyBonusCampaign& campaign = *bonus.TryGetCampaign();
    Check(bonus);
    Check(bonus);
    EXPECT_THAT(told, ElementsAre("DailyBonusReadyMessage(Campaign={Noname (4), Active})"));

    const std::int64_t before = world.Coins();
    EXPECT_EQ(campaign.TryCollectReward({}), SkuBundle({SkuId::Coins, 1}));
    EXPECT_EQ(campaign.TryCollectReward({}), std::nullopt);
    EXPECT_EQ(world.Coins(), before + 1);
    EXPECT_EQ(Minutes(campaign.CountdownTimer()), 1) << "until midnight";
    for (int day = 11; day <= 16; ++day) {
        world.PassTo(DateTime(2026, 5, day));
        EXPECT_TRUE(campaign.TryCollectReward({})) << day;
    }
    EXPECT_EQ(world.Coins(), before + 28);
    EXPECT_EQ(campaign.DayIndex(), 7);
    world.PassTo(DateTime(2026, 5, 17, 8));
    Check(bonus);
    EXPECT_EQ(campaign.DayIndex(), 0) << "a new round";
    EXPECT_THAT(campaign.CompletedDays(), ElementsAre());
    EXPECT_TRUE(campaign.CanCollectReward());
}

TEST(DailyBonus, GoesOnAfterARestartUnlessDaysWereMissed) {
    struct Case {
        const char* name;
        // Rewards are collected up to 20 May, `daysLater` is when the player comes back, and `day`
        // is the index expected then. One missed day is skipped, so 3 becomes 4. A second one
        // sends him back to 0, and so does a skip past the end: with 6 taken, missing the seventh
        // leaves nothing.
        int taken, daysLater, day;
        bool isSkipped, canCollect;
    };
    for (const Case& c : std::vector<Case>{{"the same day", 3, 0, 3, false, false},
                                           {"the next day", 3, 1, 3, false, true},
                                           {"one day missed", 3, 2, 4, true, true},
                                           {"two days missed", 3, 3, 0, false, true},
                                           {"the last day missed", 6, 2, 0, false, true},
                                           {"the end of the calendar", 7, 1, 0, false, true},
                                           {"a day missed after its end", 7, 2, 0, false, true},
                                           {"a clock that was put back", 3, -1, 3, false, false}}) {
        TimedWorld world;
        DailyBonusFeature first(world.Context());
        world.Start(first);
        const DateTime noon = DateTime(2026, 5, 20, 12);
        for (int day = 0; day < c.taken; ++day) {
            // With 3 taken the dates are 18, 19 and 20 May, so the last one falls on the 20th in
            // every case.
            world.PassTo(noon.addDays(day - c.taken + 1));
            // The jump from the date at which the campaign began could count as missed days, so
            // the calendar is set to its first day before the first reward.
            if (day == 0) first.Cheats.SetActiveDay(1);
            ASSERT_TRUE(first.TryGetCampaign()->TryCollectReward({})) << c.name;
        }
        first.Update();

        // However often the player looks in on that day.
        for (int hour = 1; hour <= 3; ++hour) {
            world.PassTo((noon + TimeSpan::fromHours(hour)).addDays(c.daysLater));
            DailyBonusFeature later(world.Context());
            world.Start(later);
            const DailyBonusCampaign& campaign = *later.TryGetCampaign();
            EXPECT_EQ(campaign.DayIndex(), c.day) << c.name << hour;
            EXPECT_EQ(campaign.IsDaySkipped(), c.isSkipped) << c.name << hour;
            EXPECT_EQ(campaign.CanCollectReward(), c.canCollect) << c.name << hour;
            EXPECT_EQ(campaign.CompletedDays().size(), c.day ? 3u : 0u) << c.name << hour;
        }
    }

    // Saves from before there were campaigns, with the time in ticks; the last one is damaged.
    for (const auto& [saved, lastTaken, day] : {std::tuple{2, 9, 2}, {2, 8, 3}, {2000000000, 8, 0}}) {
        TimedWorld world;
        // The save has to be there before the feature is built. An index of 2 with the last reward
        // on the 9th stays 2; with the 8th a day has been missed and it becomes 3; an index far
        // outside the calendar starts over at 0.
        world.player.Features().SetValue("SevenDaysBonus",
                                         R"({"id":0,"d":)" + std::to_string(saved) + R"(,"ts":)" +
                                             std::to_string(DateTime(2026, 5, lastTaken, 12).ticks()) + "}");
        DailyBonusFeature bonus(world.Context());
        world.Start(bonus);
        EXPECT_EQ(bonus.TryGetCampaign()->DayIndex(), day) << saved;
    }
}

TEST(DailyBonus, GoesOnInAGameThatStaysOpen) {
    TimedWorld world;
    DailyBonusFeature bonus(world.Context());
    world.Start(bonus);
    ASSERT_TRUE(bonus.TryGetCampaign()->TryCollectReward({}));
    // He only looks in: after a second missed day there is no row to go on with.
    for (const auto& [date, day] : {std::pair{11, 1}, {12, 2}, {13, 0}, {14, 0}}) {
        // The reward of the 11th is let go, so the 12th stands at 2. The 13th begins anew, and the
        // 14th is still at 0, as nothing of the new round was taken.
        world.PassTo(DateTime(2026, 5, date, 9));
        Check(bonus);
        EXPECT_EQ(bonus.TryGetCampaign()->DayIndex(), day) << date;
        EXPECT_TRUE(bonus.TryGetCampaign()->CanCollectReward()) << date;
    }
    // Then the clock is put back: the day that he has taken counts, and the next one is tomorrow's.
    ASSERT_TRUE(bonus.TryGetCampaign()->TryCollectReward({}));
    for (const int date : {4, 5}) {
        world.PassTo(DateTime(2026, 5, date, 9));
        Check(bonus);
        EXPECT_EQ(bonus.TryGetCampaign()->DayIndex(), 1) << date;
        EXPECT_EQ(bonus.TryGetCampaign()->CanCollectReward(), date == 5) << date;
    }
}

TEST(DailyBonus, ReadsHowItIsShown) {
    using namespace DailyBonusExtensions;
    TimedWorld world;
    DailyBonusFeature bonus(world.Context());
    world.Start(bonus);
    DailyBonusCampaign& campaign = *bonus.TryGetCampaign();
    EXPECT_TRUE(IsDailyBonusDayGolden(campaign, 6));
    EXPECT_FALSE(IsDailyBonusDayGolden(campaign, 5));
    EXPECT_TRUE(IsAutoCollectEnabled(campaign, 0, 0)) << "an unreadable level is 0";
    EXPECT_FALSE(IsDoubleRewardRVEnabled(campaign, *world.segments.Query()));
}

TEST(MonthlyRewards, OpenChestsByActiveDays) {
    TimedWorld world;
    DailyBonusFeature daily(world.Context());
    MonthlyRewardsFeature monthly(world.Context(), daily);
    world.Start(daily);
    world.Start(monthly);
    MonthlyRewardsCampaign* campaign = monthly.TryGetCampaign();
    ASSERT_TRUE(campaign);
    EXPECT_EQ(campaign->TryCollectReward({}), SkuBundle({SkuId::Coins, 10}));
    world.PassTo(DateTime(2026, 5, 14));
    Check(monthly);
    EXPECT_EQ(campaign->Progress().ToString(), "2/3") << "days without the game don't count";
    EXPECT_EQ(campaign->TryCollectReward({}), SkuBundle({SkuId::Hammer, 1}));
    EXPECT_EQ(campaign->TryCollectReward({}), std::nullopt);
    monthly.Update();

    world.PassTo(DateTime(2026, 5, 15));
    MonthlyRewardsFeature later(world.Context(), daily);
    world.Start(later);
    EXPECT_EQ(later.TryGetCampaign()->ActiveDaysCount(), 3);
    EXPECT_EQ(later.TryGetCampaign()->TryCollectReward({}), std::nullopt) << "paid before the restart";
    // The 15th was the third of three active days, so the 16th opens the next round with its first
    // chest.
    world.PassTo(DateTime(2026, 5, 16));
    Check(later);
    EXPECT_TRUE(later.TryGetCampaign()->Rewards()[0].CanCollectReward()) << "a new round";
    world.PassTo(DateTime(2026, 5, 2));
    Check(later);
    // The count is compared with itself, since what matters is that the next date adds one
    // although both dates lie before the days counted earlier.
    const int days = later.TryGetCampaign()->ActiveDaysCount();
    world.PassTo(DateTime(2026, 5, 3));
    Check(later);
    EXPECT_EQ(later.TryGetCampaign()->ActiveDaysCount(), days + 1)
        << "counted on with a clock that was put back";
}

// Whether the game runs when the month ends or not.
TEST(MonthlyRewards, PayFullChestsWhenTheMonthIsOver) {
    for (const bool isRunning : {true, false}) {
        SCOPED_TRACE(isRunning);
        TimedWorld world;
        DailyBonusFeature daily(world.Context());
        MonthlyRewardsFeature monthly(world.Context(), daily);
        world.Start(daily);
        world.Start(monthly);
        // The start counts as the first active day and these two as the second and third, so both
        // chests are full, and neither is taken.
        for (int day = 0; day < 2; ++day) {
            world.PassTo(engine::utcNow().addDays(1));
            Check(monthly);
        }
        monthly.Update();
        const std::int64_t coins = world.Coins();
        world.PassTo(engine::utcNow().addDays(1));
        // Built in both rounds but started in just one: either the running feature notices the
        // end, or a new one on the same player does.
        MonthlyRewardsFeature later(world.Context(), daily);
        isRunning ? Check(monthly) : world.Start(later);
        EXPECT_EQ(world.Coins(), coins + 10);
        EXPECT_EQ(world.player.Inventory().GetAmount(SkuId::Hammer), 1);
        EXPECT_EQ(UntoldRewards(world.player).size(), 1u);
    }
}

TEST(HourlyBonus, WaitsForOnePeriodFromEachCollection) {
    TimedWorld world;
    HourlyBonusFeature bonus(world.Context());
    bonus.RewardModifier = std::make_shared<HourlyBonusRewardModifier>(world.player.Inventory());
    world.Start(bonus);
    const DateTime start = engine::utcNow();
    // Nothing is due at the very start; the first bonus needs its full 30 minutes too.
    EXPECT_EQ(bonus.TryGetCampaign()->TryCollectReward({}), std::nullopt);
    EXPECT_EQ(Minutes(bonus.TryGetCampaign()->CountdownTimer()), 30);
    world.PassTo(start + TimeSpan::fromMinutes(40));
    world.player.Inventory().Add({SkuId::DoubleHourlyBonus, 1}, {"test", "test"});
    // The DoubleHourlyBonus turns 100 coins into 200. The new wait runs from this collection at
    // minute 40, not from minute 30 when the bonus fell due, or 20 minutes would be left.
    EXPECT_EQ(bonus.TryGetCampaign()->TryCollectReward({}), SkuBundle({SkuId::Coins, 200}));
    EXPECT_EQ(bonus.TryGetCampaign()->TryCollectReward({}), std::nullopt);
    EXPECT_EQ(Minutes(bonus.TryGetCampaign()->CountdownTimer()), 30);
    bonus.Update();
    // Seen from 400 days earlier, the last collection lies far in the future. Waiting for it would
    // take more than a year, so the wait is held to one period.
    world.PassTo(start.addDays(-400));
    Check(bonus);
    EXPECT_EQ(Minutes(bonus.TryGetCampaign()->CountdownTimer()), 30) << "not for a year";
    world.PassTo(start + TimeSpan::fromMinutes(40));
    Check(bonus);
    EXPECT_TRUE(bonus.TryGetCampaign()->TryCollectReward({}));
    bonus.Update();

    // It stays due, however long the player is away; a clock that was put back begins a new wait.
    for (const auto& [away, countdown] : {std::pair{50, 0}, {-3, 30}}) {
        world.PassTo(start + TimeSpan::fromHours(away));
        HourlyBonusFeature later(world.Context());
        world.Start(later);
        EXPECT_EQ(Minutes(later.TryGetCampaign()->CountdownTimer()), countdown) << away;
        EXPECT_EQ(later.TryGetCampaign()->CanCollectReward(), countdown == 0);
    }
}

TEST(TimedRewards, StayWhenTheInventoryRefusesThem) {
    TimedWorld world;
    DailyBonusFeature daily(world.Context());
    MonthlyRewardsFeature monthly(world.Context(), daily);
    HourlyBonusFeature hourly(world.Context());
    world.Start(daily);
    world.Start(monthly);
    world.Start(hourly);
    // 31 minutes take the hourly bonus past its 30, so that all three rewards are due.
    world.PassTo(engine::utcNow() + TimeSpan::fromMinutes(31));
    const auto collect = [&] {
        return std::vector{daily.TryGetCampaign()->TryCollectReward({}),
                           monthly.TryGetCampaign()->TryCollectReward({}),
                           hourly.TryGetCampaign()->TryCollectReward({})};
    };
    auto& inventory = world.player.Inventory();
    // Adding just the gap to the largest 64-bit number fills the coins to the brim, so that even
    // one more would overflow.
    inventory.Add({SkuId::Coins, std::numeric_limits<std::int64_t>::max() - world.Coins()}, {"test", "test"});
    EXPECT_THAT(collect(), testing::Each(std::nullopt));
    // 1000 coins of room are enough for the 1, 10 and 100 that are due. That they are paid now
    // shows that a refusal doesn't mark them as collected.
    inventory.Consume({SkuId::Coins, 1000}, {"test", "test"});
    EXPECT_THAT(collect(), testing::Each(testing::Ne(std::nullopt)));
}

TEST(DormantCalendar, BeginsWhenThePlayerWasAway) {
    for (const auto& [daysAway, begins] : {std::pair{6.9, false}, {7.5, true}}) {
        TimedWorld world;
        const DateTime now = engine::utcNow();
        PlayerDto record;
        // 6.9 days are just short of the 7 in the settings, and 7.5 are over it.
        record.tsi = record.tsr = now.addDays(-daysAway);
        world.player.Initialize(&record);
        DormantCalendarFeature calendar(world.Context());
        world.Start(calendar);
        DormantCalendarCampaign* campaign = calendar.TryGetCampaign();
        ASSERT_EQ(campaign != nullptr, begins) << daysAway;
        if (!begins) continue;
        EXPECT_TRUE(campaign->TryCollectReward({}));
        world.PassTo(now.addDays(1));
        EXPECT_TRUE(campaign->TryCollectReward({}));
        EXPECT_THAT(campaign->CompletedDays(), ElementsAre(1, 2));
        calendar.Update();

        // Missed days are lost.
        for (const auto& [missed, day] : {std::pair{2, 4}, {3, -1}}) {
            // The calendar runs for five days, `now` to `now` + 4. Missing two days brings the
            // player back on the last one, index 4; after three it is over.
            world.PassTo(now.addDays(2 + missed));
            DormantCalendarFeature later(world.Context());
            world.Start(later);
            const DormantCalendarCampaign* restored = later.ActiveCampaign();
            EXPECT_EQ(restored && restored->DayIndex() > 0 ? restored->DayIndex() : -1, day) << missed;
        }
    }
}

TEST(DormantCalendar, ComesAgainAfterAWhile) {
    TimedWorld world;
    // The `cd` of 864000 seconds is 10 days: the calendar runs on days 0 to 4, pauses on 5 to 14
    // and begins again on 15.
    world.sections.texts["dormant_calendar"] =
        R"({"sg":1,"c":[{"id":1,"sg":1,"xid":7,"cd":864000,"r":[{"r":{"skus":[1,1]}}]}]})";
    const DateTime now = engine::utcNow();
    PlayerDto record;
    record.tsi = record.tsr = now.addDays(-8);
    world.player.Initialize(&record);
    // The player comes each day, and takes what there is.
    for (int day = 0; day <= 17; ++day) {
        world.PassTo(now.addDays(day));
        // `tsr` follows the player to the day before, while `tsi` stays eight days before the
        // start.
        if (day > 0) record.tsr = now.addDays(day - 1);
        // The player is initialised anew each day, so the calendar's own save is carried over in
        // the record, or the pause would be forgotten.
        record.features = {"DormantCalendar",
                           world.player.Features().TryGetValue("DormantCalendar").value_or("")};
        world.player.Initialize(&record);
        DormantCalendarFeature calendar(world.Context());
        world.Start(calendar);
        DormantCalendarCampaign* campaign = calendar.TryGetCampaign();
        EXPECT_EQ(campaign != nullptr, day < 5 || day >= 15) << day;
        if (campaign) EXPECT_TRUE(campaign->TryCollectReward({})) << day;
        calendar.Update();
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
