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

}  // namespace
}  // namespace Kestrova::Tillwick
