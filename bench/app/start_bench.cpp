/*
 * Measures how long a start takes up to the first picture of the farm, and how much memory it
 * needs. One child process first brings the game in a temporary folder to a restored farm. Each
 * iteration then forks another child that starts from this folder and writes the moment of its
 * picture into shared memory, from which the parent subtracts its own starting moment.
 */
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "budget.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "vistas/restored_farm.h"

namespace {

// Runs `work` in a process of its own and tells how much memory that took. Below 0: it failed.
template <class Work>
std::int64_t megabytesOf(Work work) {
    // The child gets a copy of whatever stdio still buffers. Emptied here, it can't be written a
    // second time by the child.
    std::fflush(nullptr);
    const pid_t child = fork();
    // _exit skips the exit handlers and static destructors that the child inherited. A false
    // result becomes status 1, and so -1 for the caller.
    if (child == 0) _exit(work() ? 0 : 1);
    int status = 0;
    rusage usage{};
    if (child < 0 || wait4(child, &status, 0, &usage) != child || status != 0) return -1;
    // Linux counts ru_maxrss in kilobytes: 153600 gives 150.
    return usage.ru_maxrss / 1024;
}

using Moment = std::chrono::steady_clock::time_point;

// As the program does it, up to the first picture that shows the farm.
bool showFarm(const TemporaryFolder& folder, Moment& seen) {
    using Kestrova::Tillwick::AM;
    using Kestrova::Tillwick::GameMode;
    using Kestrova::Tillwick::IGameManager;

    engine::Session session;
    session.clock().setSources(engine::Clock::systemSources());
    folder.useForSession();
    registerGameTypes(session.get<engine::TypeRegistry>());
    engine::Scene::current().load("start");
    const auto isThere = [] {
        const auto* manager = AM::Find<IGameManager>();
        return manager && manager->CurrentGameMode() == GameMode::Vistas &&
               Kestrova::Vistas::VistasSwitchController::ActiveFarm();
    };
    while (!isThere()) {
        // Gives up after 30 seconds on the session's clock, so a start that hangs ends as a
        // failure.
        if (session.clock().realtime() > 30) return false;
        session.clock().advance();
        engine::MainLoop::current().frame();
        session.queue().waitForWork(1);
    }
    engine::Screen::current().picture();
    seen = std::chrono::steady_clock::now();
    return true;
}

// What the game does after its first picture doesn't count.
void startToTheFirstPictureOfTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(500));
    // After a fork, writes to ordinary memory stay in the child. Only a shared mapping brings the
    // moment back to the parent.
    auto* seen = static_cast<Moment*>(
        mmap(nullptr, sizeof(Moment), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    if (seen == MAP_FAILED) return state.SkipWithError("The processes can't share their times.");
    const TemporaryFolder folder;
    const auto restoreEverything = [&] {
        // The game is destroyed when the lambda returns, before _exit, which wouldn't run its
        // destructor.
        RunningGame game(folder);
        if (!game.waitForLevel(1)) return false;
        game.player().SetLastLevelWon(100);
        Kestrova::Vistas::restoreTheFarm(game.player());
        game.hand.wait(2);
        return true;
    };
    if (megabytesOf(restoreEverything) < 0) return state.SkipWithError("The game can't be played.");
    std::int64_t megabytes = 0;
    for (auto _ : state) {
        const Moment start = std::chrono::steady_clock::now();
        megabytes = megabytesOf([&] { return showFarm(folder, *seen); });
        if (megabytes < 0) return state.SkipWithError("The farm doesn't appear.");
        // Both processes read the same steady clock, so their moments can be subtracted. The fork
        // counts, the child's end doesn't.
        state.SetIterationTime(std::chrono::duration<double>(*seen - start).count());
    }
    munmap(seen, sizeof(Moment));
    setMemory(state, megabytes, 150);
}
BENCHMARK(startToTheFirstPictureOfTheFarm)->Unit(benchmark::kMillisecond)->UseManualTime();

}  // namespace
