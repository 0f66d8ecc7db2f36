/*
 * Shows or hides a lobby button's content by the game mode found when the component is enabled.
 * Three modes have a flag of their own; enabled() looks up the flag for the current mode and hands
 * it to EnableContent.
 */
#include "ui/api/base_lobby_button_controller.h"

#include "engine/base/type_builder.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"

namespace Kestrova::TillwickShared::Modules::UI {

using Tillwick::AM;
using Tillwick::GameMode;

ENGINE_DESCRIBE(BaseLobbyButtonController) {
    OPTIONAL(content);
    FIELD(_isEnabledInVistasMode);
    FIELD(_isEnabledInSeasonRooms);
    FIELD(_isEnabledInWordGame);
}

void BaseLobbyButtonController::enabled() {
    EnableContent(IsEnabledInCurrentGameMode());
}

bool BaseLobbyButtonController::IsEnabledInCurrentGameMode() const {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    // Without a game manager the mode counts as None, which falls to the default and hides the
    // content.
    switch (manager ? manager->CurrentGameMode() : GameMode::None) {
        case GameMode::Vistas:
            return _isEnabledInVistasMode;
        case GameMode::Word:
            return _isEnabledInWordGame;
        case GameMode::SeasonRoom:
            return _isEnabledInSeasonRooms;
        default:
            return false;
    }
}

void BaseLobbyButtonController::EnableContent(bool on) {
    if (content) content->setActive(on);
}

}  // namespace Kestrova::TillwickShared::Modules::UI
