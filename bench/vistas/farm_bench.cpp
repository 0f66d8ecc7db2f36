#include "budget.h"
#include "game/running_game.h"
#include "vistas/restored_farm.h"

namespace {

using Kestrova::Tillwick::AM;
using Kestrova::Vistas::VistasSwitchController;

// The whole game, and a player who has done everything on his farm.
class RestoredFarm {
public:
    RestoredFarm() {
        if (!game.visitFarm(100)) return;
        Kestrova::Vistas::restoreTheFarm(game.player());
        forget();
        enter();
        game.closeWindows();
        isThere = true;
    }
    void enter() {
        const auto entering = VistasSwitchController::EnterFarm();
        while (!entering.isDone()) game.session.step(Hand::frame);
    }
    // As if the player hadn't been there yet.
    void forget() {
        AM::Scene<VistasSwitchController>()->node().destroy();
        game.session.step(Hand::frame);
        engine::releaseUnusedTemplates();
    }

    const TemporaryFolder folder;
    RunningGame game{folder};
    bool isThere = false;
};

// From the tap on. Scene data is read anew each time; pictures are read when they are painted.
void enteringTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(50));
    RestoredFarm farm;
    if (!farm.isThere) return state.SkipWithError("The farm doesn't appear.");
    for (auto _ : state) {
        state.PauseTiming();
        farm.forget();
        state.ResumeTiming();
        farm.enter();
    }
}
BENCHMARK(enteringTheFarm)->Unit(benchmark::kMillisecond);

// The player looks around. Nothing is painted: there is no window.
void frameOfTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(100));
    RestoredFarm farm;
    if (!farm.isThere) return state.SkipWithError("The farm doesn't appear.");
    const auto& camera = AM::Scene<Kestrova::Vistas::PinchZoom>()->node();
    const engine::Vec3 start = camera.position();
    Hand& hand = farm.game.hand;
    hand.press(engine::Vec2{0, 200});
    int step = 0;
    bool hasMoved = false;
    for (auto _ : state) {
        const float x = static_cast<float>(++step % 200 < 100 ? step % 100 : 100 - step % 100);
        hand.moveTo(engine::Vec2{x * 3, 200}, 0);
        hasMoved |= camera.position().x != start.x;
    }
    if (!hasMoved) state.SkipWithError("The camera doesn't follow.");
}
BENCHMARK(frameOfTheFarm)->Unit(benchmark::kMicrosecond);

}  // namespace
