#include <gtest/gtest.h>

#include <map>
#include <set>

#include "data/api/connection_status.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "ui/api/feature_button.h"

using engine::DateTime;
using engine::TimeSpan;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::DailyBonusFeature;

namespace {

// The live features whose buttons the player finds on his farm.
std::set<std::string> FeaturesOnFarm() {
    std::set<std::string> names;
    for (auto* button :
         Hand::find("FeatureButtons").getAllInChildren<Kestrova::Tillwick::Presentation::FeatureButtonView>())
        if (button->Enabled()) names.insert(button->node().name());
    return names;
}

// On some days of seven weeks. In between the game is closed, or only left alone.
std::map<int, std::set<std::string>> VisitFor(bool isClosedEachNight) {
    const TemporaryFolder folder;
    std::map<int, std::set<std::string>> found;
    auto game = std::make_unique<RunningGame>(folder);
    game->session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    EXPECT_TRUE(game->visitFarm(90));
    for (const int days : {1, 6, 8, 8, 3, 11, 12}) {
        if (isClosedEachNight) {
            game = nullptr;
            game = std::make_unique<RunningGame>(folder);
            game->session.clock().setUtcNow(game->session.clock().utcNow() + TimeSpan::fromDays(days));
            game->arriveOnFarm();
        } else {
            game->comeBackAfter(TimeSpan::fromDays(days));
        }
        EXPECT_TRUE(game->isOnFarm());
        const auto day =
            static_cast<int>((game->session.clock().utcNow() - DateTime(2026, 12, 9, 8)).totalDays());
        found[day] = FeaturesOnFarm();
    }
    return found;
}

}  // namespace

TEST(NewDay, WhoNeverClosesTheGameFindsWhatTheOthersFind) {
    const auto closing = VisitFor(true);
    EXPECT_EQ(VisitFor(false), closing);
}

// On his way to work he begins the game without a network, which comes a little later.
TEST(NewDay, WhatANetworkBringsIsThereWhenItIsBack) {
    struct Case {
        const char* gone;  // what an earlier start had fetched
        bool needsRest;    // the game begins anew for it, when nobody plays
    };
    for (const Case& each : {Case{"cache/Downloads", false}, {"data/Configuration", true}}) {
        SCOPED_TRACE(each.gone);
        const TemporaryFolder folder;
        const auto visit = [](RunningGame& game, int hour) {
            game.session.clock().setUtcNow(DateTime(2026, 12, 9, hour));
            EXPECT_TRUE(game.visitFarm(60));
            game.closeWindows();
        };
        const auto isAllThere = [] {
            return FeaturesOnFarm().contains("SeasonalQuest") && Hand::sees("BottomEdge/DailyChase/Button");
        };
        {
            RunningGame game(folder);
            visit(game, 8);
            EXPECT_TRUE(game.session.runUntil(isAllThere));
        }
        engine::files::removeFolder(folder / each.gone);
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 12));
        auto& network = platform::Services::current().reachability;
        const auto online = std::exchange(network, [] { return platform::Reachability::None; });
        visit(game, 12);
        EXPECT_FALSE(isAllThere());
        network = online;
        game.hand.wait(20);
        if (each.needsRest) game.comeBackAfter(TimeSpan::fromHours(1));
        EXPECT_TRUE(game.session.runUntil(isAllThere));
    }
}

// He takes a gift of that day and notices then.
TEST(NewDay, AClockThatWasAheadCostsNoRowOfGifts) {
    for (const int days : {1, 400}) {
        SCOPED_TRACE(days);
        const TemporaryFolder folder;
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
        ASSERT_TRUE(game.visitFarm(60));
        game.closeWindows();
        // Answers how many he has taken in a row.
        const auto takeGift = [&] {
            game.tapFeature("DailyBonusButton");
            game.hand.wait(1.5);
            if (Hand::sees("MissedDay/Decline")) game.hand.tap("MissedDay/Decline");
            game.passDailyBonus();
            game.closeWindows();
            return AM::Get<DailyBonusFeature>().TryGetCampaign()->DayIndex();
        };
        EXPECT_EQ(takeGift(), 1);
        game.comeBackAfter(TimeSpan::fromDays(1));
        EXPECT_EQ(takeGift(), 2);
        game.comeBackAfter(TimeSpan::fromDays(1 + days));
        EXPECT_EQ(takeGift(), 1) << "a day is missing";
        game.comeBackAfter(TimeSpan::fromDays(-days));
        EXPECT_EQ(takeGift(), 3);
    }
}

// A server that answers but has none for him is asked again whenever he comes back, and nothing else happens.
TEST(NewDay, NobodyBeginsAnewForEventsThatDontCome) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    auto& servers = platform::Services::current().world;
    servers.setFault(platform::WorldFault::Refusing);
    game.session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(60));
    game.closeWindows();
    // Answers whether the game has gone on. The servers have just answered something else.
    const auto comeBack = [&](platform::WorldFault fault) {
        servers.setFault(platform::WorldFault::None);
        const auto& status = AM::Get<Kestrova::Http::IHttpConnectionStatusProvider>();
        EXPECT_TRUE(game.session.runUntil([&] { return status.IsConnectionAvailable(); }));
        servers.setFault(fault);
        const std::int64_t frames = game.session.clock().frame();
        game.comeBackAfter(TimeSpan::fromMinutes(20));
        return game.session.clock().frame() > frames;
    };
    EXPECT_TRUE(comeBack(platform::WorldFault::Refusing));
    EXPECT_TRUE(comeBack(platform::WorldFault::Garbage));
    EXPECT_FALSE(FeaturesOnFarm().contains("SeasonalQuest"));
    EXPECT_FALSE(comeBack(platform::WorldFault::None)) << "they are there";
    EXPECT_TRUE(game.session.runUntil([] { return FeaturesOnFarm().contains("SeasonalQuest"); }));
}
