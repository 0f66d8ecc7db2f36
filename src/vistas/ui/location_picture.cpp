/*
 * Takes a picture of a part of the world whenever the component is enabled and puts it into the
 * image beside it. If the image, its frame, the farm or the camera location is lacking, the image
 * stays as it was.
 */
#include "vistas/ui/location_picture.h"

#include <algorithm>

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
    if (!image || !frame || !farm) return;
    const std::string location = Location.empty() ? farm->CurrentTaskGroupName() : Location;
    if (!farm->TryGetCameraObject(location + "Picture", place)) return;
    const engine::Vec2 pixels{frame->width(), frame->height()};
    if (pixels.x <= 0 || pixels.y <= 0) return;
    // The zoom is half the height: 5 in a frame of 400 by 200 gives a part 10 high and 20 wide.
    const float height = 2 * place.Zoom(), width = height * pixels.x / pixels.y;
    engine::Vec2 middle = place.Position();
    if (const FarmCameraSettings* borders = farm->CameraSettings()) {
        const float left = borders->MaxLeftBorderPos + width / 2,
                    bottom = borders->MaxBottomBorderPos + height / 2;
        // If the picture is wider than the borders, max keeps the upper limit from falling below
        // the lower one, which clamp demands.
        middle = {std::clamp(middle.x, left, std::max(left, borders->MaxRightBorderPos - width / 2)),
                  std::clamp(middle.y, bottom, std::max(bottom, borders->MaxTopBorderPos - height / 2))};
    }
    const engine::Rect part{middle.x - width / 2, middle.y - height / 2, width, height};
    image->setSprite(engine::Sprite::create(engine::pictureOfWorld(part, pixels)));
}

}  // namespace Kestrova::Vistas
