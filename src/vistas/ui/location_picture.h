#pragma once

#include "engine/scene/component.h"

namespace Kestrova::Vistas {

// Beside an image: shows the player's present location in it, as he has furnished it. The farm says what of it belongs into
// the picture, with a camera location named "<location>Picture".
class LocationPicture final : public engine::Component {
    ENGINE_TYPE(LocationPicture, engine::Component)

public:
    void enabled() override;
};

}  // namespace Kestrova::Vistas
