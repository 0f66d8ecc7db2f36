/*
 * Links a word puzzle with the bubble feature through the puzzle's hooks. A saved place comes in
 * through the constructor and goes out again through GetState; in between, the bubble lives on the
 * cells of the game and not in this class.
 */
#pragma once

#include <optional>

#include "gifts/bubble/bubble_gift_feature.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/game_save.h"

namespace Kestrova::Tillwick {

// Hides the feature's bubble on a letter of the board. Who uncovers the letter has caught it.
class WordPuzzleBubbleGiftPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        std::optional<WordPuzzle::WordPuzzleCellPositionDto> ip;
    };

    WordPuzzleBubbleGiftPlugin(BubbleGiftFeature& feature, std::optional<State> restored)
        : TillwickPuzzlePlugin("BubbleGift"), _feature(feature), _restored(std::move(restored)) {}

    // None while no cell holds a bubble, as after a catch.
    std::optional<State> GetState(const WordPuzzle::WordPuzzleGame& game) const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnGameStarted(WordPuzzle::WordPuzzleGame& game) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;
    void OnShuffleItems(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;

private:
    void SendCollectEvent(const WordPuzzle::WordPuzzleMove& move, const BubbleGiftItem& gift) const;

    // Held by reference, so the feature must outlive the plugin.
    BubbleGiftFeature& _feature;
    // Read in OnGameCreated only, and not kept up to date as the bubble moves.
    std::optional<State> _restored;
};

}  // namespace Kestrova::Tillwick
