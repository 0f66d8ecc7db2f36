#pragma once

#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// A picture that isn't seen until it's there.
class ArrivingPicture final : public ImageLoader {
    ENGINE_TYPE(ArrivingPicture, ImageLoader)

protected:
    void OnImageLoaded(engine::Sprite& sprite) override;
};

}  // namespace Kestrova::Tillwick::Presentation
