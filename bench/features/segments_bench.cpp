/*
 * Times how a collection of segments is evaluated anew for one player. A factory that knows the
 * properties of player, settings and device turns condition strings into segments before the loop.
 * Each turn then invalidates the collection and queries it.
 */
#include "budget.h"
#include "core/api/key_value.h"
#include "engine/base/session.h"
#include "features/api/segment_catalogue.h"
#include "features/segments/segment_collection.h"
#include "player/api/player2.h"

namespace Kestrova::Segments {
namespace {

// A thousand conditions of the kinds that a configuration has, all of them evaluated for one player.
void evaluatingAThousandSegments(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(5));
    engine::Session session;
    // A fixed date, 129 days after the one in the record, keeps conditions on time from changing
    // their result between runs.
    session.clock().setUtcNow(engine::DateTime(2026, 5, 10));
    Player2 player("device-1", "2.0");
    PlayerDto record;
    record.l = 250;
    record.cc = "DE";
    record.tsi = engine::DateTime(2026, 1, 1);
    player.Initialize(&record);
    KeyValue::DictionaryKeyValueStorage settings;
    PropertyExpressions::SegmentPropertyExpressionFactory factory;
    PropertyExpressions::AddCommonAppProperties(factory, player, settings, {"Android", "13", "Pixel 8"});

    Collections::AsyncSegmentCollection segments;
    for (int id = 1; id <= 1000; ++id) {
        // Never above the id, so the level range isn't reversed: 404 gives LevelRange:4-404 and
        // SessionCount:0-4.
        const std::string from = std::to_string(id % 400);
        // The remainder by 4 picks one of these, so each kind is used 250 times.
        const std::string conditions[] = {
            "pe$and|LevelRange:" + from + "-" + std::to_string(id) + "|Payer:false|SessionCount:0-" + from,
            "pe$or|CountryCode:US,GB,CA,AU,FR,AT,DE|LanguageList:fr,de,es|UserList:a,b,c,d",
            "pe$and|TimeSinceInstall:0-" + from + "000|Ltv:0-20|MedianPurchase:0-9.99|NumberOfDeposits:0-" +
                from,
            "pe$nor|install_campaigns:summer_promo|install_networks:organic|AdBlock:true|TimeSinceLogin:" +
                from,
        };
        segments.TryAdd(factory.CreateSegment(id, "", id % 7, conditions[id % 4]));
    }
    for (auto _ : state) {
        // Without this, a query could hand back the result of the turn before.
        segments.Invalidate();
        benchmark::DoNotOptimize(segments.Query());
    }
}
BENCHMARK(evaluatingAThousandSegments)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kestrova::Segments
