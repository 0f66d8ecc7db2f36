/*
 * Translates the game manager's current mode into the AppModes flag that feature settings use, and
 * tests whether a flag is in a set.
 */
#pragma once

#include "features/api/game_manager.h"
#include "features/api/product_records.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

// Where the player is, as settings of features name it.
inline AppModes CurrentAppMode() {
    const auto* game = AM::Find<IGameManager>();
    switch (game ? game->CurrentGameMode() : GameMode::None) {
        case GameMode::Vistas:
            return AppModes::Vistas;
        case GameMode::Word:
        case GameMode::Word_Bonus:
            return AppModes::WordGame;
        case GameMode::Pvp:
            return AppModes::PvpGame;
        case GameMode::SeasonRoom:
            return AppModes::SeasonalRoom;
        default:
            return AppModes::None;
    }
}

// The modes are bits: in a set of 6, mode 2 is found and mode 1 isn't.
constexpr bool IsAmong(AppModes modes, AppModes mode) {
    return (static_cast<int>(modes) & static_cast<int>(mode)) != 0;
}

}  // namespace Kestrova::Tillwick
