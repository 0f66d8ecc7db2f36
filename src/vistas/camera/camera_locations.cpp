/*
 * Works out where the farm camera looks and how much of the farm it shows. A place has two zooms,
 * one for a 3:4 and one for a 9:21 screen, and the mapper blends them by the shape of the present
 * screen. Such a place is either a node whose zooms come from the data, or a box from whose size
 * both are calculated. The holder gathers places of the first kind by ID and hands out copies.
 */
#include "vistas/camera/camera_locations.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"

namespace Kestrova::Vistas {
namespace {

constexpr float tallest = 0.43f, widest = 0.75f;

}  // namespace

float AspectRatioMapper::AspectRatioValue() {
    const engine::Vec2 size = engine::Screen::current().size();
    return size.y > 0 ? size.x / size.y : widest;
}

float AspectRatioMapper::MappedAspectRatio() {
    const float ratio = AspectRatioValue();
    // A ratio of 0.59 gives 1 - 0.16 / 0.32 = 0.5, halfway between both zooms.
    return ratio < tallest ? 0 : 1 + (std::min(ratio, widest) - widest) / (widest - tallest);
}

float AspectRatioMapper::MapZoom(float zoom3by4, float zoom9by21) {
    return zoom9by21 + (zoom3by4 - zoom9by21) * MappedAspectRatio();
}

ENGINE_DESCRIBE(CameraLocationObject) {
    FIELD(MinZoom);
    FIELD(MaxZoom);
    FIELD_AS(_id, "ID");
}

ENGINE_DESCRIBE(CameraLocationWithBounds) {
    FIELD(id);
}

float CameraLocationWithBounds::CalculateCameraOrthographicSize(engine::Vec2 boxSize,
                                                                float targetAspectRatio) {
    const float aspect = boxSize.x / boxSize.y;
    const float zoom = aspect <= targetAspectRatio ? boxSize.y / 2 * (targetAspectRatio / aspect)
                                                   : boxSize.x / 2 / targetAspectRatio;
    return std::trunc(zoom * 10) / 10;
}

float CameraLocationWithBounds::CalculateCameraZoom(engine::Vec2 boxSize, float targetAspectRatio) {
    constexpr float margin = 1.3f, lowest = 0.8f, highest = 4;
    if (boxSize.y == 0) return lowest;
    // The margin comes before the rounding, the limits after it. On 3:4, a box of 2 by 2 grows to
    // 2.6 by 2.6 and gets 2.6 / 2 / 0.75 = 1.73, cut to 1.7.
    return std::clamp(CalculateCameraOrthographicSize(boxSize * margin, targetAspectRatio), lowest, highest);
}

CameraLocationObjectSettings CameraLocationWithBounds::ToSettings() const {
    constexpr float popupHeight = 0.35f;
    const engine::Vec2 size = node().worldScale().xy();
    const float zoom34 = CalculateCameraZoom(size, widest), zoom921 = CalculateCameraZoom(size, tallest);
    const engine::Vec2 middle = node().position().xy();
    // Looking lower lifts the box above the middle. The shift fits the screen of this moment, so
    // the settings must be made anew when its shape changes.
    const float down = popupHeight * AspectRatioMapper::MapZoom(zoom34, zoom921);
    return {id, nullptr, zoom34, zoom921, {middle.x, middle.y - down}};
}

ENGINE_DESCRIBE(CamLocationHolder) {}

void CamLocationHolder::Init() {
    _locations.clear();
    for (const auto* location : node().getAllInChildren<CameraLocationObject>(true)) {
        if (!_locations.add(location->ID(), location->ToSettings())) {
            engine::logWarning("Cam Locations has a duplicate of " + location->ID() + " camlocation ");
        }
    }
}

bool CamLocationHolder::TryGetCamPosition(const std::string& camID, CameraLocationObjectSettings& settings) {
    // Once the map has entries, a location added later is found only after another Init.
    if (_locations.empty()) Init();
    settings = {};
    const CameraLocationObjectSettings* found = _locations.find(camID);
    if (!found) {
        engine::logInfo("There is no " + camID + " camera location!");
        return false;
    }
    settings = *found;
    return true;
}

}  // namespace Kestrova::Vistas
