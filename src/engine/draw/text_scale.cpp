/*
 * Decides when a text's stretched letters give way to newly drawn ones, and when the text may be
 * moved onto whole pixels; the second answer rests on the scale that the last `follow` saw.
 */
#include "engine/draw/text_scale.h"

#include <cmath>

#include "engine/draw/draw_list.h"

namespace engine {
namespace {

bool isNear(float a, float b) {
    return std::abs(a - b) <= 0.002f * b;
}

}  // namespace

bool TextScale::follow(const DrawList& list, const Transform3& place) {
    const float scale = list.pixelsPerUnit(place);
    const bool rests = list.isStill() || isNear(scale, last_);
    last_ = scale;
    if (scale <= 0 || (wasDrawn_ && isNear(scale, drawn_))) return false;
    // Letters drawn for a scale of 1 are stretched up to 1.4 or down to 0.5 before a moving text
    // gets new ones.
    const bool isFar = scale > drawn_ * 1.4f || scale < drawn_ * 0.5f;
    if (wasDrawn_ && !rests && !isFar) return false;
    wasDrawn_ = true;
    drawn_ = scale;
    return true;
}

Transform3 TextScale::settled(const DrawList& list, const Transform3& place) const {
    const bool isUpright = place.axisX.y == 0 && place.axisY.x == 0 && place.axisX.x > 0 && place.axisY.y > 0;
    return isUpright && isNear(last_, drawn_) ? list.snapped(place) : place;
}

}  // namespace engine
