#include "budget.h"
#include "game/running_game.h"

namespace {

// The finger moves over the wheel of a large level and the line follows it. Nothing is painted: there is no window.
void frameOfALevel(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(100));
    constexpr int level = 200;
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.waitForLevel(1);
        game.player().SetLastLevelWon(level - 1);
        game.hand.wait(2);
    }
    RunningGame game(folder);
    if (!game.waitForLevel(level)) return state.SkipWithError("The level doesn't start.");

    const auto letters = game.level()->Wheel().LetterUIs();
    std::vector<Hand::Place> way;
    for (std::size_t i = 0; i + 1 < letters.size(); ++i) {
        const engine::Vec2 from = RunningGame::placeOf(letters[i]->node()).point;
        const engine::Vec2 to = RunningGame::placeOf(letters[i + 1]->node()).point;
        for (int step = 0; step < 10; ++step) way.push_back(lerp(from, to, static_cast<float>(step) / 10));
    }
    // Back again, which gives up one letter after the other.
    way.insert(way.end(), way.rbegin(), way.rend());
    int changes = 0;
    const auto subscription =
        game.level()->Wheel().SelectedLettersChanged.subscribe([&](const std::string&) { ++changes; });
    game.hand.press(way.front());
    std::size_t step = 0;
    for (auto _ : state) game.hand.moveTo(way[++step % way.size()], 0);
    if (changes < state.iterations() / 20) state.SkipWithError("The finger selects nothing.");
}
BENCHMARK(frameOfALevel)->Unit(benchmark::kMicrosecond);

}  // namespace
