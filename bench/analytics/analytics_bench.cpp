#include "analytics/analytics_world.h"
#include "budget.h"

namespace Kestrova::Analytics {
namespace {

// What reporting an event costs in the frame: building it, and writing the line for the back end with the
// player's whole state. Files and network are the workers' matter.
void loggingAnEvent(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(50));
    Testing::AnalyticsWorld world;
    for (int sku = 1; sku < static_cast<int>(SkuId::Max); ++sku) {
        world.player.Inventory().Add(SkuItem(static_cast<SkuId>(sku), 3), {.BonusType = "bench"});
    }
    const auto analytics = world.MakeBackEnd();
    world.Settle();
    for (auto _ : state) {
        GetEventBuilder(analytics.get(), "wrong_word")
            .AddParameter("word", "harvest")
            .AddParameter("level_id", 1234)
            .AddParameter("time", 12.5)
            .Send();
    }
}
BENCHMARK(loggingAnEvent)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kestrova::Analytics
