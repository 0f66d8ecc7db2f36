#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/draw/material.h"

namespace engine {
class Image;
class SpriteRenderer;
class Text;
}  // namespace engine

namespace Kestrova::Tillwick {

// Shifts the hue, saturation and brightness of one sprite.
class HSBColorShaderEffect final : public BaseEffect {
    ENGINE_TYPE(HSBColorShaderEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    // Takes the final colours at once.
    void Refresh() { SetHSB(Target()); }
    engine::SpriteRenderer* Renderer() const { return _renderer.get(); }
    int ToHue() const { return _toHue; }
    void SetToHue(int degrees) { _toHue = degrees; }
    int ToSaturation() const { return _toSaturation; }
    void SetToSaturation(int percent) { _toSaturation = percent; }
    int ToBrightness() const { return _toBrightness; }
    void SetToBrightness(int percent) { _toBrightness = percent; }

private:
    // Hue in turns of the colour wheel, then saturation and brightness, for which 1 changes nothing.
    engine::Vec3 Target() const;
    engine::Vec3 Present() const;
    void SetHSB(engine::Vec3 values) const;

    engine::Ref<engine::SpriteRenderer> _renderer;
    int _toHue = 0;                            // degrees
    int _toSaturation = 0, _toBrightness = 0;  // percent more or less
    engine::Tween _animTween;
};

class ImageColorTweenEffect final : public TweenBaseEffect {
    ENGINE_TYPE(ImageColorTweenEffect, TweenBaseEffect)

public:
    using TweenBaseEffect::Play;
    void Play() override;

private:
    engine::Ref<engine::Image> m_Image;
    engine::Color End{0.5f, 0.5f, 0.5f, 1};
    engine::Tween _tweenColor;
};

// Changes one number of an image's material, for all that share it.
class ShaderFloatEffect final : public TweenBaseEffect {
    ENGINE_TYPE(ShaderFloatEffect, TweenBaseEffect)

public:
    void started() override;
    using TweenBaseEffect::Play;
    void Play() override;

private:
    void SetProgress(float value);

    engine::Ref<engine::Image> _image;
    engine::AssetPtr<engine::Material> _material;  // taken when the component starts
    std::string _floatName;
    float progress = 0, _startValue = 0, _endValue = 1;
    engine::Tween _flowTween;
};

// Gives a label its own colour back each time it is shown.
class InklineStoreColor final : public engine::Component {
    ENGINE_TYPE(InklineStoreColor, engine::Component)

public:
    void enabled() override;
    // Remembers the present colour of the label on its node.
    void StoreColor();

private:
    engine::Color _storedColor;
    engine::Ref<engine::Text> _textmesh;
};

// The two colours of an image that is pressed and let go.
class Set2ColorImage final : public engine::Component {
    ENGINE_TYPE(Set2ColorImage, engine::Component)

public:
    void started() override { SetNormalColor(); }
    void destroyed() override { SetNormalColor(); }
    void SetNormalColor() { SetColor(_normalColor); }
    void SetClickedColor() { SetColor(_clickedColor); }

private:
    void SetColor(const engine::Color& color) const;

    engine::Color _clickedColor{0.5f, 0.5f, 0.5f, 1}, _normalColor;
    engine::Ref<engine::Image> _image;
};

}  // namespace Kestrova::Tillwick
