#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/scene_data.h"

namespace Kestrova::Novel {

struct Location {
    ENGINE_RECORD(Location)
    std::string name;
    float camX = 0, camY = 0, camZ = 0;
};

// Named places of the farm at which stories put things: content/story/locations.json.
class LocationCollection final : public engine::DataAsset {
    ENGINE_TYPE(LocationCollection, engine::DataAsset)

public:
    std::vector<Location> locations;
};

std::optional<engine::Vec2> GetStoryLocation(const std::string& name);

}  // namespace Kestrova::Novel
