/*
 * Moves and resizes a rectangle between two stored sets of values, and lets other things follow a
 * change of size. The tween jumps to one set and then runs to the other, with place and size as
 * two tweens side by side. The other two effects react to `rectangleChanged`, one by playing a
 * further effect, the other by working out the pixel density of an image again.
 */
#include "effects/rectangle_effects.h"

#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(RectParamsTween) {
    FIELD(_getRect);
    FIELD(_start_pos);
    FIELD(_start_size_delta);
    FIELD(_end_pos);
    FIELD(_end_size_delta);
    FIELD(CurrentFlow);
    OPERATION(GetStartParams);
    OPERATION(SetStartParams);
    OPERATION(GetEndParams);
    OPERATION(SetEndParams);
}

void RectParamsTween::Play() {
    BaseEffect::Play();
    After(Delay(), _delayTween, [this] { Animate(); });
}

// Earlier tweens are stopped first, or they would go on writing to the same rectangle. With the
// initial `ToEnd`, the rectangle jumps to the end values and runs to the start values.
void RectParamsTween::Animate() {
    Stop();
    if (!_getRect) return;
    const bool isToEnd = CurrentFlow == Flow::ToStart;
    isToEnd ? SetStartParams() : SetEndParams();
    const engine::Vec2 place = isToEnd ? _end_pos : _start_pos;
    const engine::Vec2 size = isToEnd ? _end_size_delta : _start_size_delta;
    _positionTween = glide::moveLocal(_getRect->node(), place, Duration()).ease(EaseType).boundTo(*this);
    _sizeTween = glide::resize(*_getRect, size, Duration()).ease(EaseType).boundTo(*this);
}

void RectParamsTween::Stop() {
    for (engine::Tween* tween : {&_delayTween, &_positionTween, &_sizeTween}) tween->kill();
}

// Without a rectangle the stored values stay as they were.
void RectParamsTween::Read(engine::Vec2& place, engine::Vec2& size) const {
    if (!_getRect) return;
    place = _getRect->node().localPosition().xy();
    size = _getRect->sizeDelta();
}

void RectParamsTween::Jump(engine::Vec2 place, engine::Vec2 size) const {
    if (!_getRect) return;
    _getRect->node().setLocalPosition(place);
    _getRect->setSizeDelta(size);
}

ENGINE_DESCRIBE(RectOnChangeDimantionsEffect) {
    FIELD(_effect);
}

void RectOnChangeDimantionsEffect::Play() {
    BaseEffect::Play();
    PlayIfSet(_effect);
}

ENGINE_DESCRIBE(PixelDensityFromSizeEffect) {
    FIELD(_image);
    FIELD(_coeff);
    FIELD(_sizeMain);
}

void PixelDensityFromSizeEffect::Play() {
    BaseEffect::Play();
    Calculate();
}

void PixelDensityFromSizeEffect::Calculate() const {
    const engine::RectTransform* rectangle = node().rectangle();
    // Without a width there is nothing to see.
    if (!_image || !rectangle || rectangle->width() <= 0) return;
    // The value falls as the width grows: with 0.94, 64 and 1.2, a width of 64 gives 1.128 and a
    // width of 128 gives 0.564. Until `started` has run, the first factor is 1 instead of 0.94.
    _image->setPixelsPerUnitMultiplier(_pixelMultyMain * _sizeMain / rectangle->width() * _coeff);
}

bool PixelDensityFromSizeEffect::IsValid(const std::string&) {
    return _image || Reject(" Image is empty");
}

}  // namespace Kestrova::Tillwick
