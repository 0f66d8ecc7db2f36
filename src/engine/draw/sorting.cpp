/*
 * Turns a layer's name into its place in the session's list, which SceneView sorts by first.
 */
#include "engine/draw/sorting.h"

#include <algorithm>

#include "engine/base/session.h"

namespace engine {

SortingLayers& SortingLayers::current() {
    return Session::current().get<SortingLayers>();
}

int SortingLayers::indexOf(std::string_view name) const {
    const auto found = std::find(names_.begin(), names_.end(), name);
    return found == names_.end() ? 0 : static_cast<int>(found - names_.begin());
}

}  // namespace engine
