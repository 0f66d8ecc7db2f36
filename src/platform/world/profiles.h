#pragma once

#include <string>

#include "engine/base/json.h"

namespace platform {

// What the game's servers write into the public profile of a player. `known` is what stands there already; it is none for
// people of the world, who need no storage.
engine::Json publicProfileOf(const std::string& userId, const engine::Json* known);

}  // namespace platform
