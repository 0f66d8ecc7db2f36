#pragma once

#include <string>

#include "engine/scene/component.h"

namespace Kestrova::Vistas {

// Beside an image: shows a location in it, as the player has furnished it. The farm says what of it belongs into the picture,
// with a camera location named "<location>Picture".
class LocationPicture final : public engine::Component {
    ENGINE_TYPE(LocationPicture, engine::Component)

public:
    // The player's present one when it is empty. To be set before the picture appears.
    std::string Location;

    void enabled() override;
};

}  // namespace Kestrova::Vistas
