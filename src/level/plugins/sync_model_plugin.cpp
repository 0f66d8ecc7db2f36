/*
 * Turns the words revealed by a move into messages on the bus. Each word sends two, first its
 * completion and then the same word with the player's streak. A move that reveals nothing sends
 * nothing.
 */
#include "level/plugins/sync_model_plugin.h"

#include "core/api/messenger.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/word_puzzle_game.h"

namespace Kestrova::TillwickShared::Game {

void OldModelSynchronizationSystemPlugin::OnMove(WordPuzzle::WordPuzzleGame&,
                                                 const WordPuzzle::WordPuzzleMove& move,
                                                 WordPuzzle::WordPuzzlePlayer& player) {
    for (const WordPuzzle::WordPuzzleWord* word : move.Result().WordsRevealed) {
        Messaging::Messenger::Send(Tillwick::WordCompleteMessage(word->WordStr()));
        Messaging::Messenger::Send(Tillwick::WordsCompletedInRowMessage(word->WordStr(), player.Streak));
    }
}

}  // namespace Kestrova::TillwickShared::Game
