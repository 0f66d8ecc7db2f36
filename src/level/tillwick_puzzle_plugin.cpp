/*
 * Runs an action on the game's Tillwick plug-ins; an engine::Error from the run ends here, with
 * its inner errors logged one by one.
 */
#include "level/api/tillwick_puzzle_plugin.h"

#include "engine/base/log.h"

namespace Kestrova::Tillwick {

void ForEachTillwickPlugin(WordPuzzle::WordPuzzleGame& game,
                           const std::function<void(TillwickPuzzlePlugin&)>& action) {
    try {
        game.Plugins().ForEach<TillwickPuzzlePlugin>(action);
    } catch (const engine::Error& failures) {
        for (const engine::Error& failure : failures.inner()) engine::logException(failure, "Puzzle plug-in");
    }
}

}  // namespace Kestrova::Tillwick
