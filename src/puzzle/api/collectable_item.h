#pragma once

#include <string>

#include "engine/base/record.h"

namespace Kestrova::Tillwick {

// Something that a seasonal quest lets the player look for in levels.
struct CollectableItem {
    ENGINE_RECORD(CollectableItem)
    int id = -1;
    std::string item_name, image_url, lobby_image_url;  // the pictures on the board and on the farm
};

}  // namespace Kestrova::Tillwick
