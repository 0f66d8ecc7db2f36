#pragma once

#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "host/api/placements.h"

namespace Kestrova::Tillwick {

// For a button that opens something only while no placement runs. True when one does, as for a moment after the player has
// come home: `tap` then follows as soon as it has ended. It doesn't when the player has gone on by then, when something else
// has opened, or when he has tapped another such button.
bool IsTapEarly(engine::Component& button, std::function<void()> tap);
// The same for a button that opens its window by a placement.
void InvokeWhenFree(engine::Component& button, const std::string& placementId, const PlacementArgs& args);
// As long as one waits, nobody is invited to anything else.
bool IsTapWaiting();

}  // namespace Kestrova::Tillwick
