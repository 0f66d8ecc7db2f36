#pragma once

#include <functional>
#include <memory>

#include "data/api/configuration.h"
#include "host/api/hosting.h"

namespace Kestrova {
class IPlayer;
}
namespace Kestrova::Segments::PropertyExpressions {
class SegmentPropertyExpressionFactory;
}
namespace Kestrova::Segments::Collections {
class AsyncSegmentCollection;
}
namespace Kestrova::Segments::BiProperties {
class BiPropertyCollection;
}

namespace Kestrova::Segments {

using SegmentFactoryPtr = std::shared_ptr<PropertyExpressions::SegmentPropertyExpressionFactory>;
// Called once configuration, settings and player are there.
using SegmentFactoryBuilder =
    std::function<SegmentFactoryPtr(const Hosting::IHostEnvironment& environment,
                                    IConfiguration& configuration, ISettings& settings, IPlayer& player)>;

// Registers the collections, which stay with the caller, and the start-up initializer "InitializeSegments", which fills
// them from the configuration and, when those are asked for, from the server. `configurationFetched` ends when a newer
// configuration has come or can't: what is aimed at a segment and the segment itself must be read from the same one.
void AddSegments(IServiceCollection& services, SegmentFactoryBuilder segmentFactoryBuilder,
                 Collections::AsyncSegmentCollection& segments,
                 BiProperties::BiPropertyCollection& biProperties,
                 engine::Task<void> configurationFetched = engine::doneTask());
// Registers the request for the server's segments, "RequestSegments".
void AddServerSegments(IServiceCollection& services);

}  // namespace Kestrova::Segments
