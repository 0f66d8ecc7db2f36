#pragma once

#include "features/api/game_manager.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

// None on the farm.
inline TillwickShared::Game::WordGame* CurrentLevel() {
    const auto* manager = AM::Find<IGameManager>();
    return manager ? manager->WordGame() : nullptr;
}

// Where the player is or is about to be. His level's screen comes a little later, and goes a little later.
inline bool IsInLevel() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && HasMode(manager->CurrentGameMode(), GameMode::Level);
}
inline bool IsOnFarm() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && manager->CurrentGameMode() == GameMode::Vistas;
}

}  // namespace Kestrova::Tillwick
