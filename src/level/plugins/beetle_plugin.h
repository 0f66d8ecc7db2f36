#pragma once

#include <optional>
#include <vector>

#include "level/api/tillwick_puzzle_plugin.h"
#include "player/api/sku_bundle.h"
#include "puzzle/api/beetles.h"
#include "puzzle/api/game_save.h"

namespace Kestrova::TillwickShared::Game {
class WordGame;
}

namespace Kestrova::Tillwick {

// On a cell that holds a beetle's reward, beside the mark that an item lies there.
struct BeetleRewardComponent {
    SkuBundle Reward;
};

// Sends the player's beetles out when a new level begins: each uncovers a word's first letter and leaves a reward on the
// other letters, which the player gets with them.
class WordPuzzleGameBeetlePlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int bu = 0;  // beetles used
        std::vector<WordPuzzle::WordPuzzleCellPositionDto> cc;
        std::optional<SkuBundle> r;  // on each of these cells
    };

    explicit WordPuzzleGameBeetlePlugin(std::optional<State> restored)
        : TillwickPuzzlePlugin("Beetle"), _state(restored.value_or(State())) {}

    // None for a game without beetles.
    std::optional<State> GetState(const WordPuzzle::WordPuzzleGame& game) const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;

private:
    void PlayBeetles(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid);
    void Fly(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
             const WordPuzzle::WordPuzzleMoveResult& result, const SkuBundle& reward, int balance);

    State _state;
};

}  // namespace Kestrova::Tillwick
