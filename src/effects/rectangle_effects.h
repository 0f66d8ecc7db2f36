#pragma once

#include <string>

#include "effects/base_effect.h"

namespace engine {
class Image;
class RectTransform;
}  // namespace engine

namespace Kestrova::Tillwick {

// Changes place and size of a rectangle between two sets of values.
class RectParamsTween final : public TweenBaseEffect {
    ENGINE_TYPE(RectParamsTween, TweenBaseEffect)

public:
    // Where it begins: `ToStart` runs from the start to the end values.
    ENGINE_MEMBER_ENUM(Flow, int, ToEnd, ToStart)

    using TweenBaseEffect::Play;
    void Play() override;
    void disabled() override { Stop(); }
    void GetStartParams() { Read(_start_pos, _start_size_delta); }
    void SetStartParams() { Jump(_start_pos, _start_size_delta); }
    void GetEndParams() { Read(_end_pos, _end_size_delta); }
    void SetEndParams() { Jump(_end_pos, _end_size_delta); }

private:
    void Animate();
    void Stop();
    void Read(engine::Vec2& place, engine::Vec2& size) const;
    void Jump(engine::Vec2 place, engine::Vec2 size) const;

    engine::Ref<engine::RectTransform> _getRect;
    engine::Vec2 _start_pos{1, 1}, _start_size_delta, _end_pos{1, 1}, _end_size_delta;
    Flow CurrentFlow = Flow::ToEnd;
    engine::Tween _delayTween, _positionTween, _sizeTween;
};

// Plays another effect whenever its own rectangle has got another size.
class RectOnChangeDimantionsEffect final : public BaseEffect {
    ENGINE_TYPE(RectOnChangeDimantionsEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void rectangleChanged() override { Play(); }

private:
    engine::Ref<BaseEffect> _effect;
};

// Makes the borders of an image thinner or thicker with the width of its own rectangle.
class PixelDensityFromSizeEffect final : public BaseEffect {
    ENGINE_TYPE(PixelDensityFromSizeEffect, BaseEffect)

public:
    void started() override { _pixelMultyMain = 0.94f; }
    using BaseEffect::Play;
    void Play() override;
    void rectangleChanged() override { Calculate(); }
    bool IsValid(const std::string& sender) override;

private:
    void Calculate() const;

    engine::Ref<engine::Image> _image;
    float _coeff = 1.2f;
    float _pixelMultyMain = 1;
    float _sizeMain = 64;
};

}  // namespace Kestrova::Tillwick
