#pragma once

#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/word_game.h"

namespace Kestrova::Tillwick {

// Keeps the unfinished game: after moves, as the level's settings want it, and when the player leaves. The end of the
// level removes it. It also counts how often the game was taken up again.
class WordPuzzleGameSavePlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int c = 0;  // restorations
    };

    WordPuzzleGameSavePlugin(IWordGameFeature& feature, std::optional<State> restored);

    int SaveGeneration() const { return _state.c; }
    State GetState() const { return _state; }
    // For those who change what lies on the board outside a move.
    void Save(const WordPuzzle::WordPuzzleGame& game);

    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                     const Tracking::FunnelPtr& funnel) override;
    void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                         const Tracking::FunnelPtr& funnel) override;

private:
    IWordGameFeature& _wordGameFeature;
    State _state;
};

// -1 for a game that isn't saved.
int GetSaveGeneration(const WordPuzzle::WordPuzzleGame& game);
inline bool IsSavingEnabled(const WordPuzzle::WordPuzzleGame& game) {
    return GetSaveGeneration(game) >= 0;
}
inline bool IsGameRestored(const WordPuzzle::WordPuzzleGame& game) {
    return GetSaveGeneration(game) > 0;
}

}  // namespace Kestrova::Tillwick
