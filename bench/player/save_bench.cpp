#include "budget.h"
#include "engine/base/json_writer.h"
#include "player/support.h"

// The save of a player with 300 finished tasks and 60 feature states.

namespace Kestrova::Tillwick {
namespace {

struct LargeSave {
    LargeSave() : game(folder) { PlayForLong(game); }

    TemporaryFolder folder;
    engine::Session session;
    LogLines log;
    Game game;
};

// From the record in memory to the file on the disk.
void writingTheSave(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(10));
    LargeSave save;
    for (auto _ : state) save.game.saves.SaveNow();
}
BENCHMARK(writingTheSave)->Unit(benchmark::kMillisecond)->UseRealTime();

// What of it happens in the frame.
void takingTheSnapshot(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(500));
    LargeSave save;
    for (auto _ : state) {
        engine::JsonWriter writer;
        save.game.player.Save(writer);
        benchmark::DoNotOptimize(writer.take());
    }
}
BENCHMARK(takingTheSnapshot)->Unit(benchmark::kMicrosecond);

// The same after years: 2,000 tasks, 5,000 payments. Between two saves, one thing has changed.
void takingTheSnapshotOfYears(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(300));
    LargeSave save;
    for (int i = 300; i < 2000; ++i) {
        const std::string task = "task" + std::to_string(i), group = "location" + std::to_string(i / 20);
        save.game.player.SetTaskDone(group, task, "Orchard");
        save.game.player.AddVistasSafe({task, i % 4});
    }
    std::vector<PlayerPayment> payments;
    for (int i = 0; i < 5000; ++i) {
        payments.push_back({Noon() + engine::TimeSpan(i), "gold" + std::to_string(i % 9),
                            "GPA.3321-4471-" + std::to_string(i), engine::Decimal(i % 7), 12});
    }
    save.game.core.Payments().Load(std::move(payments));
    int look = 0;
    for (auto _ : state) {
        save.game.player.AddVistasSafe({"task700", ++look});
        engine::JsonWriter writer;
        save.game.player.Save(writer);
        benchmark::DoNotOptimize(writer.take());
    }
}
BENCHMARK(takingTheSnapshotOfYears)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kestrova::Tillwick
