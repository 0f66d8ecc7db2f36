/*
 * Gives the play button time to show its change of level after the return to the lobby.
 */
#include "lobby/actions/lobby_play_button_action.h"

#include "engine/base/async.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick {

void LobbyPlayButtonAction::RegisterPlacements(PlacementCollection& placements) {
    placements["BackToLobby"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        queue.Add(std::make_shared<LobbyPlayButtonAction>(args.Placement(), args.Funnel()));
    });
}

// Without a button in the scene, or when it starts no animation, the action is done at once;
// otherwise it lasts 250 ms, unless cancelled.
engine::Task<void> LobbyPlayButtonAction::InvokeAsync(engine::CancelToken token) {
    auto* playButton = AM::Scene<Vistas::PlayButtonUI>();
    if (!playButton || !playButton->TryShowSwitchLevelAnimation()) return engine::doneTask();
    return engine::delay(engine::TimeSpan::fromMilliseconds(250), std::move(token));
}

}  // namespace Kestrova::Tillwick
