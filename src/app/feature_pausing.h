#pragma once

#include "core/api/key_value.h"
#include "host/api/service_provider.h"

// Features that need the network stand still without one, for players of the segments that a feature's configuration lists
// as "pause_segments". Who has bought freedom from ads isn't held up.

namespace Kestrova::Tillwick {

// Whether the feature is one that pauses for this player.
bool ShouldPauseFeature(const KeyValue::IReadOnlyKeyValueStorage& data, IServiceProvider& services);

}  // namespace Kestrova::Tillwick
