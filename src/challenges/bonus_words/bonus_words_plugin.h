/*
 * Connects the events of a puzzle level to the bonus words feature. Setting up the board fills the
 * campaign's set of found words, moves add to it, and both ways out of a level empty it.
 */
#pragma once

#include "challenges/bonus_words/bonus_words_feature.h"
#include "level/api/tillwick_puzzle_plugin.h"

namespace Kestrova::Tillwick {

// Tells the feature of a level's extra words. One counts while the board still hides a word of its length.
class WordPuzzleBonusWordsPlugin final : public TillwickPuzzlePlugin {
public:
    explicit WordPuzzleBonusWordsPlugin(BonusWord::BonusWordsFeature& feature)
        : TillwickPuzzlePlugin("BonusWords"), _bonusWordsFeature(feature) {}

    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnLevelQuit(WordPuzzle::WordPuzzleGame&, Crossloom::WordBoardGrid&,
                     const Tracking::FunnelPtr&) override {
        Forget();
    }
    void OnLevelComplete(WordPuzzle::WordPuzzleGame&, Crossloom::WordBoardGrid&,
                         const Tracking::FunnelPtr&) override {
        Forget();
    }

private:
    // A word may count again in another level, so the set must not outlive this one. The bar's
    // progress is kept. The campaign is looked up on each call, as there may be none or a new one.
    void Forget() {
        if (auto* campaign = _bonusWordsFeature.TryGetCampaign()) campaign->ClearFoundBonusWords();
    }

    BonusWord::BonusWordsFeature& _bonusWordsFeature;
};

}  // namespace Kestrova::Tillwick
