#pragma once

#include "engine/base/scope.h"

namespace Kestrova::Tillwick {

class Player;

// Reports what the player gets and spends, and counts his coins. What a test aid gives him isn't reported.
void ReportInventory(Player& player, engine::Scope& scope);

}  // namespace Kestrova::Tillwick
