/*
 * Times two parts of the word puzzle: playing a word on a large level, and getting from a level's
 * number to the built level. The first reads its level from the list in the source tree. The
 * second asks the shipped bank, whose answers arrive as tasks, so the session has to be run until
 * each is done before its result is read.
 */
#include <algorithm>

#include "budget.h"
#include "data/api/http_factory.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/http/transports.h"
#include "puzzle/api/level_bank.h"
#include "puzzle/api/level_reading.h"
#include "puzzle/api/level_rules.h"
#include "puzzle/api/word_puzzle_game.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"
#include "tools/levels/level_list.h"

namespace Kestrova::WordPuzzle {
namespace {

// The size is the number of entries in the record's ws; among equals the first level wins. The
// list must not be empty, because the result of max_element is dereferenced at once.
WordPuzzleLevelPtr LargestLevel() {
    const auto levels =
        Levels::ReadLevelList(engine::files::readAll(engine::inSource("content/levels/main/en.txt")));
    const auto size = [](const Levels::ListedLevel& level) { return Levels::ToRecord(level).ws->size(); };
    return BuildLevel(Levels::ToRecord(*std::ranges::max_element(levels, {}, size)),
                      engine::Culture::get("en"));
}

// One word after the other, until the board is full.
void playingAWord(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(20));
    engine::Session session;
    const WordPuzzleLevelPtr level = LargestLevel();
    WordPuzzleGamePtr game;
    std::size_t next = 0;
    for (auto _ : state) {
        // A full board takes no more words, so a new game begins and next returns to the first
        // word with it. The pause keeps making the game out of the figure.
        if (!game || game->IsCompleted()) {
            state.PauseTiming();
            game = WordPuzzleGame::Create(level);
            game->Start(0);
            next = 0;
            state.ResumeTiming();
        }
        benchmark::DoNotOptimize(game->PlayWord(level->Words().All()[next++]->WordStr()));
    }
}
BENCHMARK(playingAWord)->Unit(benchmark::kMicrosecond);

struct GroupA final : LevelBank::ILevelDiffConfig {
    LevelBank::LevelDiffGroup GetDiffGroup() const override { return LevelBank::LevelDiffGroup::A; }
};

// From its number to the level that a game is made from, out of the chunks that ship.
void loadingALevel(benchmark::State& state) {
    setLimit(state, std::chrono::milliseconds(20));
    // Declared before the session, so the folder is removed only after the session is gone.
    TemporaryFolder folder;
    engine::Session session;
    folder.useForSession();
    Testing::LogRecorder log;
    Http::HttpClientFactoryBuilder builder(log);
    builder.UseMessageHandler(std::make_shared<engine::LocalTransport>());
    const auto factory = builder.Build();
    const auto bank =
        LevelBank::CreateShippedLevelBank("banks/main.json", "https://content.example/", log, *factory);
    int number = 0;
    for (auto _ : state) {
        // Goes through the levels 1 to 820 and starts again: 0 gives 1, 819 gives 820, and 820
        // gives 1.
        number = number % 820 + 1;
        const auto rules = LevelBank::ReadDiffConfig(*bank, "en", number, GroupA());
        session.runUntil([&] { return rules.isDone(); });
        const auto record = LevelBank::GetEncryptedLevelDto(*bank, "en", number, GroupA());
        session.runUntil([&] { return record.isDone(); });
        benchmark::DoNotOptimize(BuildLevel(record.result(), engine::Culture::get("en")));
    }
}
BENCHMARK(loadingALevel)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Kestrova::WordPuzzle
