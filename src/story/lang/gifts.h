#pragma once

#include "player/api/skus.h"
#include "story/lang/command.h"

// Who closes the game in the middle of a story gets at its next start what the story had still to give.

namespace Novel::NLang {

void OweGifts(const CommandList& story);
// Where a command books its gift.
void NoteGiftGiven(Kestrova::SkuItem gift);
// At the story's end.
void ForgetGifts();

}  // namespace Novel::NLang
