/*
 * Keeps a number within a range and shows it as the width of a fill and the place of a handle.
 * Pointer events become a share of the track in follow() and pass through setNormalizedValue() to
 * setValue(), which raises onChanged if the value differs. Every new value goes through fitted()
 * before it is stored, and show() then draws it from value_ and the range.
 */
#include "engine/ui/slider.h"

#include <algorithm>
#include <cmath>

#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace engine {

ENGINE_DESCRIBE(Slider) {
    FIELD(onChanged);
    FIELD_AS(min_, "min");
    FIELD_AS(max_, "max");
    FIELD_AS(value_, "value");
    FIELD_AS(wholeNumbers_, "wholeNumbers");
    FIELD_AS(fill_, "fill");
    OPTIONAL_AS(handle_, "handle");
    FIELD_AS(minFill_, "minFill");
    OPERATION(setValue);
}

float Slider::fitted(float value) const {
    // A range that is upside down, or a value that is none, gives the lower end.
    value = std::isnan(value) ? min_ : std::max(min_, std::min(max_, value));
    // In the default rounding mode halves go to the even neighbour: 2.5 becomes 2, 3.5 becomes 4.
    return wholeNumbers_ ? std::nearbyint(value) : value;
}

void Slider::setRange(float min, float max) {
    min_ = min;
    max_ = max;
    // Raises onChanged if the new range forces another value: 8 becomes 5 in a range from 0 to 5.
    setValue(value_);
    show();
}

void Slider::setWholeNumbers(bool on) {
    wholeNumbers_ = on;
    setValue(value_);
}

void Slider::setValue(float value) {
    const float before = value_;
    setSilently(value);
    // Compares fitted values, so 3.2 after 3 raises nothing with whole numbers.
    if (value_ != before) onChanged.raise(value_);
}

void Slider::setSilently(float value) {
    value_ = fitted(value);
    show();
}

float Slider::normalizedValue() const {
    return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0;
}

void Slider::setNormalizedValue(float share) {
    setValue(min_ + (max_ - min_) * share);
}

void Slider::enabled() {
    Control::enabled();
    // The value from the scene data may lie outside the range; it is fitted without an event.
    value_ = fitted(value_);
    show();
}

void Slider::show() {
    const float share = normalizedValue();
    if (fill_ && fill_->node().parent() && fill_->node().parent()->rectangle()) {
        // The fill keeps its left edge and grows to the right; it never gets narrower than its round ends.
        const float room = fill_->node().parent()->rectangle()->width();
        // At 0 the fill has to be hidden, since the least width would still show. With 200 units
        // of room and a least width of 20, a share of 0.05 gives 20 and not 10.
        fill_->node().setActive(share > 0);
        const float width = std::max(minFill_, room * share);
        if (fill_->width() != width) fill_->setWidth(width);
    }
    if (handle_) {
        // Both anchors at the share tie the handle to its parent's width, so it stays in place
        // when that changes.
        handle_->setAnchorMin({share, handle_->anchorMin().y});
        handle_->setAnchorMax({share, handle_->anchorMax().y});
    }
}

void Slider::pointerDown(const PointerEvent& event) {
    Control::pointerDown(event);
    follow(event);
}

void Slider::follow(const PointerEvent& event) {
    const RectTransform* track =
        handle_ && handle_->node().parent() ? handle_->node().parent()->rectangle() : node().rectangle();
    if (!isInteractable() || !track || track->width() <= 0) return;
    const float place = track->node().worldToLocal(event.worldPosition()).x;
    // rect().x is the track's left edge in its own space. On a track of 200 that starts at -100, a
    // touch at 50 gives 150 / 200 = 0.75. Touches beyond the track are clamped in fitted().
    setNormalizedValue((place - track->rect().x) / track->width());
}

}  // namespace engine
