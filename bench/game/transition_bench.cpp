/*
 * Finds the longest frame while the game changes between the farm, a level and the windows of its
 * features. FrameWatch listens to the main loop and keeps the longest span from input to the end
 * of composing. After each way, note takes that value, prints it and keeps the overall maximum,
 * which becomes the time of the benchmark.
 */
#include <cstdio>
#include <ctime>

#include "budget.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/scene_view.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"

namespace {

// The longest frame since it was asked: what the main thread works in it, with everything but painting.
class FrameWatch {
public:
    FrameWatch() {
        engine::MainLoop& loop = engine::MainLoop::current();
        input_ = loop.input.subscribe([this] { start_ = worked(); });
        draw_ = loop.draw.subscribe([this] {
            // Composing is done here so that it counts as part of the frame.
            engine::SceneView::current().compose(list_, engine::Screen::current().size());
            longest_ = std::max(longest_, worked() - start_);
        });
    }
    // Starts again from 0, so a way isn't charged with frames of the one before.
    double take() { return std::exchange(longest_, 0); }

private:
    // In milliseconds. Other programs don't count.
    static double worked() {
        // Processor time of the calling thread, so waiting doesn't count either. 2 s and
        // 500,000,000 ns give 2500.
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }

    engine::DrawList list_;
    double start_ = worked(), longest_ = 0;
    // Declared last and so destroyed first, while the list that the draw handler fills still
    // exists.
    engine::Subscription input_, draw_;
};

// From the farm to a level and to what its buttons open, and back, each for the first and for the second time.
void longestFrameBetweenTwoScreens(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(33));
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    if (!game.visitFarm(90)) return state.SkipWithError("The farm doesn't appear.");
    // Comes before the watch is created, so neither the start nor these windows count.
    game.closeWindows();
    FrameWatch watch;
    double longest = 0;  // of all ways
    const auto note = [&](const std::string& way) {
        const double frame = watch.take();
        std::printf("%6.1f ms  %s\n", frame, way.c_str());
        longest = std::max(longest, frame);
    };
    const auto visit = [&] {
        game.enterLevel(91);
        game.hand.wait(2);
        note("to a level");
        game.hand.tap("LevelView/TopPanel/Back");
        game.session.runUntil([&] { return game.isOnFarm(); });
        game.hand.wait(2);
        note("back to the farm");
        game.closeWindows();
        for (const std::string feature : {"Wordle", "Saga", "ChallengeCenter", "Teams", "Collections",
                                          "TlqTournaments", "SeasonalQuest", "WeeklyBonus", "Leaderboard"}) {
            const std::string button = game.unfoldFeature(feature);
            if (!Hand::sees(button)) continue;
            // Throws away the frames that unfolding the button took.
            watch.take();
            game.hand.tap(button);
            game.hand.wait(3);
            note(feature);
            game.closeWindows();
            note(feature + ", and back");
        }
    };
    for (auto _ : state) {
        // The first round meets screens that haven't been opened yet, the second finds what the
        // first has left loaded.
        visit();
        visit();
        // The library wants seconds: 40 ms become 0.04.
        state.SetIterationTime(longest / 1e3);
    }
}
BENCHMARK(longestFrameBetweenTwoScreens)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(1)
    ->Repetitions(1);

}  // namespace
