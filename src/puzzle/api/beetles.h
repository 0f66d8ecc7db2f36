#pragma once

#include "player/api/sku_bundle.h"
#include "puzzle/api/product_triggers.h"

// Beetles land on words at the start of a level: each uncovers a word's first letter.

namespace Kestrova::Tillwick {

// What the running campaign says of them.
struct BeetleCampaign {
    int BeetlesInLevelCount = 0;  // at most
    SkuBundle Reward;             // lies on each letter of a beetle's word that is still hidden
};

// Reveals the first letters of up to `maxWordCount` words, chosen at random among those of which nothing is shown and on
// which nothing lies. Without such a word the answer is `InvalidInput`, and nothing is recorded.
WordPuzzle::WordPuzzleMoveResult PlayBeetle(WordPuzzle::IWordPuzzleInputController& controller,
                                            int maxWordCount);
// The word that a beetle on this cell belongs to.
WordPuzzle::WordPuzzleWord& GetBeetleWord(const WordPuzzle::WordPuzzleCell& cell);
int GetBeetlesUsedCount(const WordPuzzle::WordPuzzleGame& game);

}  // namespace Kestrova::Tillwick
