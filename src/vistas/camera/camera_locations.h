#pragma once

#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/maps.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::Vistas {

// A zoom for each screen between tablets and tall phones.
class AspectRatioMapper {
public:
    static float AspectRatioValue();  // width by height, of the screen
    // 0 on screens of 9:21 and taller ones, 1 on 3:4 and wider ones.
    static float MappedAspectRatio();
    static float MapZoom(float zoom3by4, float zoom9by21);
};

// A place that the camera can look at. A zoom is half of the height that it shows.
struct CameraLocationObjectSettings {
    static constexpr float DEFAULT_MIN_ZOOM = 1.5f, DEFAULT_MAX_ZOOM = 1.0f;
    static CameraLocationObjectSettings Default() { return {"", nullptr, 4, 4, {}}; }

    engine::Vec2 Position() const { return transform ? transform->position().xy() : position; }
    float Zoom() const { return AspectRatioMapper::MapZoom(MinZoom, MaxZoom); }
    CameraLocationObjectSettings CopyWithNewZoom(float minZoom, float maxZoom) const {
        return {ID, transform, minZoom, maxZoom, position};
    }
    CameraLocationObjectSettings CopyWithNewZoom(float zoom) const { return CopyWithNewZoom(zoom, zoom); }

    std::string ID;
    engine::Ref<engine::Node> transform;  // where there is one, it says the place
    float MinZoom = 0, MaxZoom = 0;       // on a screen of 3:4, and of 9:21
    engine::Vec2 position;
};

class CameraLocationObject final : public engine::Component {
    ENGINE_TYPE(CameraLocationObject, engine::Component)

public:
    // Its node's name unless the data gives another one.
    const std::string& ID() const { return _id.empty() ? node().name() : _id; }
    CameraLocationObjectSettings ToSettings() const { return {ID(), &node(), MinZoom, MaxZoom, {}}; }

    float MinZoom = CameraLocationObjectSettings::DEFAULT_MIN_ZOOM;
    float MaxZoom = CameraLocationObjectSettings::DEFAULT_MAX_ZOOM;

private:
    std::string _id;
};

// A box around something: its node's scale is its size, and the zoom is such that all of it can be seen above the
// choices at the lower edge.
class CameraLocationWithBounds final : public engine::Component {
    ENGINE_TYPE(CameraLocationWithBounds, engine::Component)

public:
    static float CalculateCameraZoom(engine::Vec2 boxSize, float targetAspectRatio);
    static float CalculateCameraOrthographicSize(engine::Vec2 boxSize, float targetAspectRatio);
    CameraLocationObjectSettings ToSettings() const;

private:
    std::string id;
};

// The camera locations of a farm: all below its node.
class CamLocationHolder final : public engine::Component {
    ENGINE_TYPE(CamLocationHolder, engine::Component)

public:
    void Init();
    // All zero when there is none.
    bool TryGetCamPosition(const std::string& camID, CameraLocationObjectSettings& settings);

private:
    engine::OrderedMap<CameraLocationObjectSettings> _locations;
};

}  // namespace Kestrova::Vistas
