#pragma once

namespace Kestrova::Tillwick {

// False only when the device itself has no connection. Servers that don't answer are another matter.
bool HasInternet();

}  // namespace Kestrova::Tillwick
