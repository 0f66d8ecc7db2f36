#pragma once

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// Opens the farms as far as a tester has asked for by "@@setvistas"; otherwise as far as players may go.
void OpenContentAsAsked();

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
