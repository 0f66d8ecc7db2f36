/*
 * Passes an operation that scene data can call on to the HUD's own sequence; without a HUD,
 * nothing happens.
 */
#include "vistas/ui/hide_sequence_lobby_ui.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(HideSequenceLobbyUI) {
    OPERATION(HideSequenceLobby);
}

void HideSequenceLobbyUI::HideSequenceLobby() {
    if (auto* hud = Tillwick::AM::Scene<UIVistasHUD>()) hud->HideSequence();
}

}  // namespace Kestrova::Vistas
