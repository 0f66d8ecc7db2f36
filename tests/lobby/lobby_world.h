/*
 * Extends the farm world for tests with the types of the HUD and the level and with the lobby's
 * placements, and offers shortcuts to popups and to waiting.
 */
#pragma once

#include "hud/types.h"
#include "level/types.h"
#include "lobby/api/lobby.h"
#include "vistas/farm_world.h"

namespace Kestrova::Tillwick {

// The farm with everything that the lobby shows over it.
struct LobbyWorld : Vistas::FarmWorld {
    explicit LobbyWorld(const TemporaryFolder& folder) : FarmWorld(folder) {
        auto& types = session.get<engine::TypeRegistry>();
        registerHudTypes(types);
        registerLevelTypes(types);
        RegisterLobbyPlacements(placements);
    }
    Marrowtap::IPopupManager& popups() { return AM::Get<Marrowtap::IPopupManager>(); }
    bool isOpen(PopupID id) { return popups().HasActivePopup(id); }
    // Runs the session until no placement is busy, so it suits only flows that end without another
    // tap.
    void settle() {
        session.runUntil([this] { return !placements.IsBusy(); });
    }
};

}  // namespace Kestrova::Tillwick
