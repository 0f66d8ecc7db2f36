#pragma once

#include "engine/scene/component.h"

namespace Kestrova::Vistas {

// Lets scene data hide the farm's HUD for a moment.
class HideSequenceLobbyUI final : public engine::Component {
    ENGINE_TYPE(HideSequenceLobbyUI, engine::Component)

public:
    void HideSequenceLobby();
};

}  // namespace Kestrova::Vistas
