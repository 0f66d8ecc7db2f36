#include "effects/color_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(HSBColorShaderEffect) {
    FIELD(_renderer);
    FIELD(_toHue);
    FIELD(_toSaturation);
    FIELD(_toBrightness);
    OPERATION(Refresh);
}

engine::Vec3 HSBColorShaderEffect::Target() const {
    return {static_cast<float>(_toHue) / 360, static_cast<float>(_toSaturation + 100) / 100,
            static_cast<float>(_toBrightness + 100) / 100};
}

engine::Vec3 HSBColorShaderEffect::Present() const {
    if (!_renderer) return Target();
    const engine::Material& material = _renderer->ownMaterial();
    const auto number = [&](std::string_view property, float unchanged) {
        return material.has(property) ? material.number(property) : unchanged;
    };
    return {number("_Hue", 0), number("_Saturation", 1), number("_Brightness", 1)};
}

void HSBColorShaderEffect::SetHSB(engine::Vec3 values) const {
    if (!_renderer) return;
    engine::Material& material = _renderer->ownMaterial();
    material.setNumber("_Hue", values.x);
    material.setNumber("_Saturation", values.y);
    material.setNumber("_Brightness", values.z);
}

void HSBColorShaderEffect::Play() {
    BaseEffect::Play();
    if (Duration() <= 0) {
        Refresh();
        return Complete();
    }
    _animTween = engine::glide::value<engine::Vec3>(
        *this, [this] { return Present(); }, [this](engine::Vec3 values) { SetHSB(values); }, Target(),
        Duration());
    _animTween.delay(Delay()).onComplete([this] { Complete(); });
}

ENGINE_DESCRIBE(ImageColorTweenEffect) {
    FIELD(m_Image);
    FIELD(End);
}

void ImageColorTweenEffect::Play() {
    BaseEffect::Play();
    if (!m_Image) return;
    if (duration <= 0) return m_Image->setColor(End);
    _tweenColor = engine::glide::tint(*m_Image, End, Duration()).ease(EaseType).delay(Delay()).boundTo(*this);
}

ENGINE_DESCRIBE(ShaderFloatEffect) {
    FIELD(_image);
    FIELD(_floatName);
    FIELD(_startValue);
    FIELD(_endValue);
}

void ShaderFloatEffect::started() {
    BaseEffect::started();
    if (_image) _material = _image->material();
    SetProgress(_startValue);
}

void ShaderFloatEffect::SetProgress(float value) {
    progress = value;
    if (_material) _material->setNumber(_floatName, value);
}

void ShaderFloatEffect::Play() {
    BaseEffect::Play();
    SetProgress(_startValue);
    if (!_material) return;
    _flowTween = engine::glide::value<float>(
        *this, [this] { return _startValue; }, [this](float value) { SetProgress(value); }, _endValue,
        Duration());
    _flowTween.delay(Delay()).onComplete([this] { Complete(); });
}

ENGINE_DESCRIBE(InklineStoreColor) {
    FIELD(_storedColor);
    FIELD(_textmesh);
    OPERATION(StoreColor);
}

void InklineStoreColor::enabled() {
    if (_textmesh) _textmesh->setColor(_storedColor);
}

void InklineStoreColor::StoreColor() {
    _textmesh = node().get<engine::Text>();
    if (!_textmesh) return;
    // Kept as it is stored in data: with 8 bits for each channel.
    const auto stored = [](float channel) { return std::round(std::clamp(channel, 0.0f, 1.0f) * 255) / 255; };
    const engine::Color color = _textmesh->color();
    _storedColor = {stored(color.r), stored(color.g), stored(color.b), stored(color.a)};
}

ENGINE_DESCRIBE(Set2ColorImage) {
    FIELD(_clickedColor);
    FIELD(_normalColor);
    FIELD(_image);
    OPERATION(SetNormalColor);
    OPERATION(SetClickedColor);
}

void Set2ColorImage::SetColor(const engine::Color& color) const {
    if (_image) _image->setColor(color);
}

}  // namespace Kestrova::Tillwick
