#pragma once

#include "engine/draw/image.h"

namespace engine {
class RectTransform;
}

namespace Kestrova::Tillwick::Presentation {

// Shows a disc cut out of its picture.
class CircularMask final : public engine::Image {
    ENGINE_TYPE(CircularMask, engine::Image)

protected:
    void build(engine::Mesh& mesh) override;

private:
    float Radius = 100;
    engine::Vec2 CirclePivot{0.5f, 0.5f};  // the middle, as a share of the rectangle
};

// Takes a share of a canvas's height as its native size, in the picture's own proportions.
class ImageClampView final : public engine::Image {
    ENGINE_TYPE(ImageClampView, engine::Image)

public:
    void setNativeSize() override;

private:
    engine::Ref<engine::RectTransform> _canvas;
    float _maxSize = 0.7f;
};

}  // namespace Kestrova::Tillwick::Presentation
