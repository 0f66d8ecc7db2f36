/*
 * Tints a newly loaded picture to white over 0.3 seconds, and starts that before the base loader
 * handles the sprite.
 */
#include "promotions/offers/arriving_picture.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ArrivingPicture) {}

void ArrivingPicture::OnImageLoaded(engine::Sprite& sprite) {
    engine::glide::tint(*Image(), engine::Color::white(), 0.3f);
    ImageLoader::OnImageLoaded(sprite);
}

}  // namespace Kestrova::Tillwick::Presentation
