#pragma once

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// Puts the testers' console over the game that is about to start: a small button at the edge, or F1, opens it.
void AddDebugConsole();

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
