#pragma once

#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

// Reports a look that the player has chosen.
void SendChoice(const ChoiceInfo& choice, const ChoiceInfo* previous, int coinCost, bool isPaidByVideo);

}  // namespace Kestrova::Vistas
