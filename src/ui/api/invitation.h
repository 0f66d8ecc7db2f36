#pragma once

#include <functional>

#include "host/api/placements.h"

namespace Marrowtap {

// Adds what may open by itself now and then. `ask` answers with its action, or with none, and counts the opening. At the
// start and on the way home it runs when its turn has come, and not at all after another window: what it has counted, the
// player has seen.
void Invite(Kestrova::Tillwick::IUiActionQueue& queue, Kestrova::Tillwick::PlacementArgs& args,
            std::function<Kestrova::Tillwick::ActionPtr()> ask, int priority = 0);

}  // namespace Marrowtap
