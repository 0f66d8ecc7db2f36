/*
 * Checks what a player's purchases, inventory and finished farms say in segment terms, with the
 * session clock set to a chosen moment. The product properties are added to a factory, which turns
 * text terms into expressions that are then evaluated. A separate test fixes the limits below
 * which a device counts as weak.
 */
#include "app/segment_properties.h"

#include <gtest/gtest.h>

#include "app/game_session.h"
#include "app/player_data.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "support/temporary_folder.h"

using namespace Kestrova;

// What the game alone can tell of its player decides who is in a segment. A service that isn't there says nothing.
TEST(SegmentProperties, TellWhatThePlayerHasDoneAndOwns) {
    const TemporaryFolder folder;
    engine::Session session;
    folder.useForSession();
    session.clock().setUtcNow(engine::DateTime(2026, 5, 10, 12));
    PlayerData data("1.0");
    Player2& core = *data.Core();
    core.Payments().Add(
        {session.clock().utcNow() - engine::TimeSpan::fromDays(2), "pass", "1", {}, 4, 1, "", 3});
    core.Payments().Add(
        {session.clock().utcNow() - engine::TimeSpan::fromDays(2), "piggy", "2", {}, 1, 1, "", 3});
    core.Inventory().Add(SkuItem{SkuId::NoAds, 120}, {"Test", "Test"});
    data.Player()->SetFarmCompleted("farm_a");

    Hosting::SynchronizedServiceCollection services;
    const auto provider = DependencyInjection::BuildServiceProvider(services);
    Segments::PropertyExpressions::SegmentPropertyExpressionFactory factory;
    Tillwick::AddProductProperties(factory, *provider, core, *data.Player());
    // The purchases are two days old, so 0-3 holds and 3 doesn't. With farm_a completed, farm_a
    // before the slash and farm_b after it match, while farm_a behind the slash doesn't.
    const std::pair<const char*, bool> cases[] = {
        {"DaysSinceLastPiggy:0-3", true},       {"DaysSinceLastPiggy:3", false},
        {"PipkinsPassPurchaseRange:1-1", true}, {"PipkinsPassPurchaseRange:2", false},
        {"NoAdsEndTimeRange:1-3", true},        {"NoAdsEndTimeRange:3-9", false},
        {"SeasonalList:farm_a/farm_b", true},   {"SeasonalList:farm_a,farm_b", false},
        {"SeasonalList:/farm_a", false},        {"SeasonCompleted:FALSE", true},
        {"VipSubscriber:true", false},          {"AvgEcpm:0-10", false}};
    for (const auto& [term, isIn] : cases) {
        EXPECT_EQ(factory.CreateExpression(std::string("pe$and|") + term)->Evaluate(), isIn) << term;
    }
    // This range needs both bounds, and a single number is refused already when the expression is
    // created.
    EXPECT_THROW(factory.CreateExpression("pe$and|NoAdsEndTimeRange:5"), engine::Error);
}

// One value under its limit is enough. The limits themselves, 2500 and 1024, still pass.
TEST(GameSession, AWeakDeviceHasLittleMemory) {
    EXPECT_FALSE(IsWeakDevice(2500, 1024));
    EXPECT_TRUE(IsWeakDevice(2499, 1024));
    EXPECT_TRUE(IsWeakDevice(2500, 1023));
    EXPECT_FALSE(IsWeakDevice(2500, 0)) << "not known";
}
