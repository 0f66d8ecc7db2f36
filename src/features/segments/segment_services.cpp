#include "features/api/segment_services.h"

#include "features/segments/bi_property_collection.h"
#include "features/segments/segment_collection.h"

namespace Kestrova::Segments {

// The collections are there, and fill when somebody adds to them: nothing reads segments from the configuration or the
// server yet.

void AddSegments(IServiceCollection& services, SegmentFactoryBuilder,
                 Collections::AsyncSegmentCollection& segments,
                 BiProperties::BiPropertyCollection& biProperties) {
    services.AddSingleton<ISegmentCollection, ISegmentQueryManager, ISegmentQueryable>(segments);
    services.AddSingleton<BiProperties::IBiPropertyCollection>(biProperties);
}

void AddServerSegments(IServiceCollection&) {}

}  // namespace Kestrova::Segments
