#pragma once

#include <optional>

#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/game_save.h"
#include "seasonal/quest/seasonal_quest_feature.h"

namespace Kestrova::Tillwick {

// Lays an item of the seasonal quest on a hidden letter of some levels. After each word it jumps to another one, until it
// has jumped too often and is lost.
class WordPuzzleSeasonalQuestPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        std::optional<WordPuzzle::WordPuzzleCellPositionDto> ip;  // where it lies
        int id = 0;
        bool ic = false;  // it was found
        int sc = 0;       // jumps so far
    };

    WordPuzzleSeasonalQuestPlugin(SeasonalQuestFeature& feature, std::optional<State> restored)
        : TillwickPuzzlePlugin("SeasonalQuest"), _feature(feature), _restored(std::move(restored)) {}

    // None in a level without an item.
    std::optional<State> GetState(const WordPuzzle::WordPuzzleGame& game) const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;
    void OnShuffleItems(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;

private:
    SeasonalQuestFeature& _feature;
    std::optional<State> _restored;
    std::optional<int> _collectedId;
};

}  // namespace Kestrova::Tillwick
