#include "vistas/ui/location_picture.h"

#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/draw/world_picture.h"
#include "engine/scene/rect_transform.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(LocationPicture) {}

void LocationPicture::enabled() {
    auto* image = node().get<engine::Image>();
    const auto* farm = VistasSwitchController::ActiveFarm();
    const engine::RectTransform* frame = node().rectangle();
    CameraLocationObjectSettings place;
    if (!image || !frame || !farm ||
        !farm->TryGetCameraObject(farm->CurrentTaskGroupName() + "Picture", place)) {
        return;
    }
    const engine::Vec2 pixels{frame->width(), frame->height()};
    if (pixels.x <= 0 || pixels.y <= 0) return;
    const float height = 2 * place.Zoom(), width = height * pixels.x / pixels.y;
    const engine::Vec2 middle = place.Position();
    const engine::Rect part{middle.x - width / 2, middle.y - height / 2, width, height};
    image->setSprite(engine::Sprite::create(engine::pictureOfWorld(part, pixels)));
}

}  // namespace Kestrova::Vistas
