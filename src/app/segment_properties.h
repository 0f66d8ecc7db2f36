#pragma once

#include "features/api/segment_properties.h"
#include "host/api/service_provider.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Tillwick {

class Player;

// The properties that conditions of segments can ask of this game only. What isn't there yet has no value. `player` is
// asked for at each evaluation, since the game's side of the player may come later than the segments.
void AddProductProperties(Segments::PropertyExpressions::SegmentPropertyExpressionFactory& factory,
                          IServiceProvider& services, IPlayer& core, const Player& player);

}  // namespace Kestrova::Tillwick
