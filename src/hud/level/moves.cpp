/*
 * Shows how many moves are left, and passes moves that reach the player's inventory on to the
 * level being played.
 */
#include "hud/level/moves.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "player/api/player.h"

namespace Crossloom {

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;

ENGINE_DESCRIBE(MovesController) {
    FIELD(ExtraMovesToCoinsAnimationStarted);
    FIELD(movesCounterSceneNode);
    FIELD(_moveBalance);
    FIELD(movesToHideCounter);
}

void MovesController::created() {
    AM::Get<Kestrova::Tillwick::Player>().UserInventory().ItemChanged.subscribe(
        life(), [](const Kestrova::SkuItemChangedEventArgs& change) {
            auto* level = CurrentLevel();
            // Without a running game the level is left alone. The cap comes before the cast, so a
            // 64-bit amount fits an int: a change of 5000 adds 1000 moves.
            if (change.Sku == SkuId::Moves && level && level->Game()) {
                level->AddMoves(
                    static_cast<int>(std::min<std::int64_t>(std::abs(change.SkuAmountDelta), 1000)));
            }
        });
}

// The limit itself already hides the counter: at 200, 199 moves are shown and 200 aren't. The text
// is set either way.
void MovesController::SetMovesText(int moves) {
    movesCounterSceneNode->setActive(moves < movesToHideCounter);
    _moveBalance->setText(std::to_string(moves));
}

void MovesController::DisableMoves() {
    movesCounterSceneNode->setActive(false);
}

}  // namespace Crossloom
