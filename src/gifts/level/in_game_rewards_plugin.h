#pragma once

#include <optional>
#include <vector>

#include "gifts/level/in_game_rewards_feature.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/game_save.h"

namespace Kestrova::Tillwick {

// Lays the rewards of the feature on hidden letters; who shows such a letter has the reward, and is paid when the level is
// won. Some come back to another place after that, others run to a new place after each word until they have run too often.
//
// The game changes at once, the board when it has played its own animations: what it must still show waits on the cells.
class WordPuzzleInGameRewardsPlugin final : public TillwickPuzzlePlugin {
public:
    struct RewardItemDto {
        ENGINE_RECORD(RewardItemDto)
        InGameRewardItemDto item;
        int campaignId = 0;
        std::vector<WordPuzzle::WordPuzzleCellPositionDto> cells;
    };
    struct StateDto {
        ENGINE_RECORD(StateDto)
        std::vector<RewardItemDto> items;
        SkuBundle rewards;
    };

    WordPuzzleInGameRewardsPlugin(InGameRewardsFeature& feature, std::optional<StateDto> restored)
        : TillwickPuzzlePlugin("InGameRewards"), _feature(feature), _restoredState(std::move(restored)) {}

    StateDto GetState(const WordPuzzle::WordPuzzleGame& game) const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;
    void OnShuffleItems(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                         const Tracking::FunnelPtr& funnel) override;

private:
    void SetupInGameRewards(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid);
    void Collect(WordPuzzle::WordPuzzleGame& game, WordPuzzle::WordPuzzleCell& cell);
    void Jump(WordPuzzle::WordPuzzleGame& game, const InGameRewardItemPtr& item);

    InGameRewardsFeature& _feature;
    std::optional<StateDto> _restoredState;
    SkuBundle _cachedRewards;
    bool _isReplayed = false;
};

}  // namespace Kestrova::Tillwick
