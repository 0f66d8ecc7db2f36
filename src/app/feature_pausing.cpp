/*
 * Looks up the player's segments in the feature's "pause_segments"; with an empty list or no
 * segment service, the feature doesn't pause.
 */
#include "app/feature_pausing.h"

#include "features/api/segments.h"

namespace Kestrova::Tillwick {

bool ShouldPauseFeature(const KeyValue::IReadOnlyKeyValueStorage& data, IServiceProvider& services) {
    const std::string segments = data.GetString("pause_segments");
    auto* queryable = segments.empty() ? nullptr : services.Find<Segments::ISegmentQueryable>();
    return queryable && queryable->Query()->ContainsCsvAny(segments);
}

}  // namespace Kestrova::Tillwick
