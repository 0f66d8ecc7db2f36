#pragma once

#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick {

// Dresses the lower edge of the farm's screen with a picture that the configuration names. Without one it stays as it is.
class LobbyDecoratorView final : public engine::Component {
    ENGINE_TYPE(LobbyDecoratorView, engine::Component)

public:
    void created() override;

private:
    engine::Ref<Presentation::ImageLoader> _bottomTabDecor;
};

}  // namespace Kestrova::Tillwick
