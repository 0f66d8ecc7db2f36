#pragma once

#include <functional>

namespace Kestrova::Tillwick {

// Ends the running game and begins it anew in a session of its own, with whatever save is there then. `between` runs when the
// old one has gone.
void RestartGame(std::function<void()> between = {});

}  // namespace Kestrova::Tillwick
