#pragma once

#include "engine/base/scope.h"

namespace Kestrova::Tillwick {

// Makes all points of the game's flow known, and lets those register at them that wait for the player's attention.
// Actions of one point run in the order of their registration here. All of it ends with the scope.
void InitPlacements(engine::Scope& scope);

}  // namespace Kestrova::Tillwick
