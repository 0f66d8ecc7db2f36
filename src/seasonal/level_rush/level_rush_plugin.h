#pragma once

#include <optional>

#include "level/api/tillwick_puzzle_plugin.h"
#include "seasonal/level_rush/level_rush_feature.h"

namespace Kestrova::Tillwick {

// How a level went for the rush. Save: extra time was bought.
ENGINE_ENUM(LevelRushLevelState, int, Started, Pass, Fail, Save)

struct LevelRushLevelDataDto {
    ENGINE_RECORD(LevelRushLevelDataDto)
    LevelRushLevelState s = LevelRushLevelState::Started;
    int sc = 0, cs = 0;  // times that time was bought, and coins spent on it
    int te = 0;          // trophies earned meanwhile
    int sid = 0;         // the stage it was played in
    int rwa = 0;         // what it has paid
};

// The clock of a level in the rush. A level that is won in time pays and leads on; one that isn't ends the streak.
class WordPuzzleLevelRushPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int sl = 0;  // seconds that are left
        std::optional<LevelRushLevelDataDto> ld;
    };
    struct Shown {
        int StageId;
        bool IsPaused, NeedsTutorial;
        engine::TimeSpan TimeLeft;
    };

    WordPuzzleLevelRushPlugin(LevelRushFeature& feature, std::optional<State> restored)
        : TillwickPuzzlePlugin("LevelRush"), _feature(feature), _restored(std::move(restored)) {}

    // None outside a rush.
    std::optional<State> GetState() const;
    const LevelRushLevelDataDto* TryGetLevelData() const { return _record ? &*_record : nullptr; }
    // None when this level doesn't count, or no longer.
    std::optional<Shown> TryGetState() const;
    // A second has passed. None while the clock stands still.
    std::optional<engine::TimeSpan> TickTime();
    void AddExtraTime();
    // Won in a tournament meanwhile.
    void AddTrophies(int count);
    void ResetProgress();
    void OnUserWatchedTutorial();
    const LevelRushCampaign& Campaign() const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                     const Tracking::FunnelPtr& funnel) override;
    void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                         const Tracking::FunnelPtr& funnel) override;

private:
    LevelRushFeature& _feature;
    std::optional<State> _restored;
    LevelRushCampaign* _campaign = nullptr;
    std::optional<LevelRushLevelDataDto> _record;
    engine::TimeSpan _timeLeft;
    engine::DateTime _begun;  // when the rush that the level counts for began
    bool _isRunning = false;
    const WordPuzzle::WordPuzzleGame* _played = nullptr;  // while it can be saved

    // Levels are saved with their words, but the clock runs on between these: closing the game gives no time back.
    void SaveClock();
    // It may end while the level is played, and the next one is another.
    bool IsRushOver() const {
        return !_campaign || !_record || _campaign->IsExpired() || _campaign->ActivateTime() != _begun;
    }
};

}  // namespace Kestrova::Tillwick
