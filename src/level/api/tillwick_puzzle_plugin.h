#pragma once

#include "core/api/funnel.h"
#include "puzzle/api/word_puzzle_game.h"

namespace Crossloom {
class WordBoardCell;
class WordBoardGrid;
}  // namespace Crossloom

namespace Kestrova::Tillwick {

// The base of the product's plug-ins. Beside the game itself they follow its board: they put items on cells, collect them
// when the board shows the letter, and settle with their feature at the end of the level.
class TillwickPuzzlePlugin : public WordPuzzle::WordPuzzlePlugin {
public:
    using WordPuzzlePlugin::WordPuzzlePlugin;

    // The board has been laid out, for a new game or a restored one.
    virtual void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {}
    // The board shows a cell's letter. The same cell may be reported again.
    virtual void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                              Crossloom::WordBoardGrid& grid) {}
    virtual void OnShuffleItems(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) {}
    virtual void OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                             const Tracking::FunnelPtr& funnel) {}
    virtual void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                                 const Tracking::FunnelPtr& funnel) {}
};

// Calls for each of the product's plug-ins; one that fails is logged and stops neither the others nor the caller.
void ForEachTillwickPlugin(WordPuzzle::WordPuzzleGame& game,
                           const std::function<void(TillwickPuzzlePlugin&)>& action);

}  // namespace Kestrova::Tillwick
