/*
 * Turns the name of a story place into the x and y stored for it in the shared location list.
 */
#include "story/stage/locations.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Kestrova::Novel {

ENGINE_DESCRIBE(Location) {
    FIELD(name);
    FIELD(camX);
    FIELD(camY);
    FIELD(camZ);
}

ENGINE_DESCRIBE(LocationCollection) {
    FIELD(locations);
}

// Names must match exactly, and the first of several equal ones wins. A missing list and an
// unknown name both give nullopt.
std::optional<engine::Vec2> GetStoryLocation(const std::string& name) {
    const auto* collection = engine::findDataAsset<LocationCollection>("story/locations");
    if (!collection) return std::nullopt;
    const auto found = std::ranges::find(collection->locations, name, &Location::name);
    if (found == collection->locations.end()) return std::nullopt;
    return engine::Vec2{found->camX, found->camY};
}

}  // namespace Kestrova::Novel
