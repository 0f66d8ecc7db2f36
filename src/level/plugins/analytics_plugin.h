#pragma once

#include <optional>

#include "engine/base/datetime.h"
#include "engine/base/record.h"
#include "features/api/game_manager.h"
#include "level/api/tillwick_puzzle_plugin.h"

namespace Kestrova::Tillwick {

// Reports one level: its start, each word, pauses, and how it ended. The time of play adds up over all of them; while the
// application has no focus, nobody plays.
class WordGameAnalyticsPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int cgm = static_cast<int>(GameMode::Vistas);  // where the player came from
        int ssp = 0;                                   // seconds of play
    };

    explicit WordGameAnalyticsPlugin(State state);

    State GetState() const;
    engine::TimeSpan TotalElapsedTime() const;

    void OnGameStarted(WordPuzzle::WordPuzzleGame& game) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                     const Tracking::FunnelPtr& funnel) override;
    void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                         const Tracking::FunnelPtr& funnel) override;

private:
    void StartWatch();
    void StopWatch();
    // None unless the player came from one.
    std::optional<std::string> SeasonalRoom() const;

    const int _gameMode;
    double _played;  // seconds
    std::optional<double> _startedAt;
};

}  // namespace Kestrova::Tillwick
