#pragma once

namespace Kestrova::Tillwick {

// Whether there is a market behind the ads. Without one, the player sees only what he asks for. Testers see all that a
// network brings with "house_ads_as_network" among the device's preferences.
bool HasAdNetwork();

}  // namespace Kestrova::Tillwick
