#include "budget.h"
#include "vistas/farm_world.h"
#include "vistas/restored_farm.h"

namespace {

using Kestrova::Vistas::FarmWorld;
using Kestrova::Vistas::restoreTheFarm;

// From the tap on. Scene data is read anew each time; pictures are read when they are painted.
void enteringTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(50));
    const TemporaryFolder folder;
    for (auto _ : state) {
        state.PauseTiming();
        {
            FarmWorld world(folder);
            world.game.player.SetLastLevelWon(3);
            restoreTheFarm(world.game.player);
            state.ResumeTiming();
            const auto entering = Kestrova::Vistas::VistasSwitchController::EnterFarm();
            while (!entering.isDone()) world.session.step(Hand::frame);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK(enteringTheFarm)->Unit(benchmark::kMillisecond);

// The player looks around. Nothing is painted: there is no window.
void frameOfTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(100));
    const TemporaryFolder folder;
    FarmWorld world(folder);
    world.game.player.SetLastLevelWon(3);
    restoreTheFarm(world.game.player);
    world.open();
    const auto& camera = Kestrova::Tillwick::AM::Scene<Kestrova::Vistas::PinchZoom>()->node();
    const engine::Vec3 start = camera.position();
    world.hand.press(engine::Vec2{0, 200});
    int step = 0;
    bool hasMoved = false;
    for (auto _ : state) {
        const float x = static_cast<float>(++step % 200 < 100 ? step % 100 : 100 - step % 100);
        world.hand.moveTo(engine::Vec2{x * 3, 200}, 0);
        hasMoved |= camera.position().x != start.x;
    }
    if (!hasMoved) state.SkipWithError("The camera doesn't follow.");
}
BENCHMARK(frameOfTheFarm)->Unit(benchmark::kMicrosecond);

}  // namespace
