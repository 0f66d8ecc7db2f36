#pragma once

#include "engine/scene/scene_data.h"

namespace engine {

// Reads a data asset's file again, into the same object: what it refers to may have come meanwhile.
void reread(DataAsset& asset);

}  // namespace engine
