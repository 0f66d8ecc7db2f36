#pragma once

#include "features/api/game_manager.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

// None on the farm.
inline TillwickShared::Game::WordGame* CurrentLevel() {
    const auto* manager = AM::Find<IGameManager>();
    return manager ? manager->WordGame() : nullptr;
}

}  // namespace Kestrova::Tillwick
