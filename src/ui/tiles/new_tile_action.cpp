/*
 * Runs the popup action only for a positive tile id that isn't the selected one, and only when the
 * tile feature exists; otherwise it finishes at once.
 */
#include "ui/tiles/new_tile_action.h"

#include "engine/base/async.h"
#include "host/api/am.h"
#include "puzzle/api/tiles.h"

namespace Kestrova::Tillwick::Presentation {

engine::Task<void> NewTileAction::InvokeAsync(engine::CancelToken token) {
    const auto* tiles = AM::Find<ITileFeature>();
    if (_tileId <= 0 || !tiles || tiles->SelectedTile().Id() == _tileId) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

}  // namespace Kestrova::Tillwick::Presentation
