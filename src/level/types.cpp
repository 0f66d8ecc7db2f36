/*
 * Hands the level's component types to the engine's type registry, one call for each type. The
 * types come from several namespaces, and the function keeps no state of its own.
 */
#include "level/types.h"

#include "level/new_tile_popup.h"
#include "level/tile_image_view.h"
#include "level/word_game.h"
#include "ui/popups/ui_animation.h"

namespace Kestrova::Tillwick {

void registerLevelTypes(engine::TypeRegistry& types) {
    // A new component that scene data is to name needs a line here as well as the ENGINE_TYPE in
    // its class, as UILine and TileImageView have.
    types.add<Crossloom::UILine>();
    types.add<Crossloom::WordBoardCell>();
    types.add<Crossloom::WordBoardGrid>();
    types.add<Presentation::InGameRewardItemController>();
    types.add<Presentation::UICollectableItemView>();
    types.add<Presentation::UICollectableItemController>();
    types.add<Presentation::CellFigureController>();
    types.add<Presentation::DailyChaseItemController>();
    types.add<Presentation::BubbleGiftItemController>();
    types.add<Presentation::LetterUI>();
    types.add<Presentation::LetterWheel>();
    types.add<Presentation::SelectedLetterUI>();
    types.add<Presentation::SelectedLetters>();
    types.add<Presentation::NewTilePopup>();
    types.add<Presentation::TileImageView>();
    types.add<Presentation::TileImageController>();
    types.add<TillwickShared::Game::TouchTimeTracker>();
    types.add<TillwickShared::Game::WordGame>();
}

}  // namespace Kestrova::Tillwick
