#pragma once

#include "core/api/key_value.h"
#include "features/api/feature.h"
#include "host/api/service_provider.h"

// Features that need the network stand still without one, for players of the segments that a feature's configuration lists
// as "pause_segments". Who has bought freedom from ads isn't held up.

namespace Kestrova::Tillwick {

// Whether the feature is one that pauses for this player.
bool ShouldPauseFeature(const KeyValue::IReadOnlyKeyValueStorage& data, IServiceProvider& services);
// Applies the rule to the feature whenever it has been initialized, as long as the subscription is kept.
engine::Subscription PauseWhenOffline(Features::IFeature& feature, IServiceProvider& services);

}  // namespace Kestrova::Tillwick
