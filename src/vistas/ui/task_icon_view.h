#pragma once

#include "engine/draw/image.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

// Shows the picture of a task or of a look.
class VistasTaskOrChoiceIconView final : public engine::Component {
    ENGINE_TYPE(VistasTaskOrChoiceIconView, engine::Component)

public:
    // A colour of all zeros means white.
    void SetIcon(const VistasTaskOrChoiceIcon& icon, const engine::Color& color = {});

private:
    engine::Ref<engine::Image> _image;
};

}  // namespace Kestrova::Vistas
