#pragma once

#include "puzzle/api/word_puzzle_plugin.h"

namespace Kestrova::TillwickShared::Game {

// Tells the message bus of each word that a move has revealed. It is the last plug-in, so all others know the move by
// then.
class OldModelSynchronizationSystemPlugin final : public WordPuzzle::WordPuzzlePlugin {
public:
    OldModelSynchronizationSystemPlugin() : WordPuzzlePlugin("SyncModel") {}
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
};

}  // namespace Kestrova::TillwickShared::Game
