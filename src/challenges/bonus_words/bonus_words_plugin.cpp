/*
 * Carries the extra words of a running level to the bonus words campaign. Setting up the board
 * restores the words found so far, so that a resumed level doesn't count them twice. After that,
 * each move that finds an extra word is either counted or reported as failed. Without a campaign
 * nothing happens.
 */
#include "challenges/bonus_words/bonus_words_plugin.h"

#include <algorithm>

#include "puzzle/api/word_puzzle_game.h"

namespace Kestrova::Tillwick {

void WordPuzzleBonusWordsPlugin::OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&) {
    auto* campaign = _bonusWordsFeature.TryGetCampaign();
    if (!campaign || !game.ActivePlayer()) return;
    std::vector<std::string> words;
    for (const auto& word : game.ActivePlayer()->ExtraWords().All()) words.push_back(word->WordStr());
    campaign->ResetBonusWords(words);
}

void WordPuzzleBonusWordsPlugin::OnMove(WordPuzzle::WordPuzzleGame& game,
                                        const WordPuzzle::WordPuzzleMove& move,
                                        WordPuzzle::WordPuzzlePlayer&) {
    auto* campaign = _bonusWordsFeature.TryGetCampaign();
    if (!campaign || move.Result().Status != WordPuzzle::WordPuzzleMoveResultStatus::ExtraWordFound) return;
    const auto funnel = _bonusWordsFeature.CreateFunnel("WordGame", "word_selected");
    // Read only after the status test above, which says that the move found an extra word.
    const WordPuzzle::WordPuzzleExtraWord& found = *move.Result().ExtraWord;
    // A found word of 4 letters counts if an unrevealed word of 4 letters is left; if just words
    // of 3 and 5 are left, it fails.
    const bool counts = std::ranges::any_of(
        game.Words().GetUnrevealedWords(),
        [&](const WordPuzzle::WordPuzzleWord* word) { return word->Length() == found.Length(); });
    if (counts) {
        campaign->AddBonusWord(found.WordStr(), funnel);
    } else {
        campaign->BonusWordFailed(found.WordStr(), funnel);
    }
}

}  // namespace Kestrova::Tillwick
