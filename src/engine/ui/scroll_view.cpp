/*
 * Moves a content rectangle behind a window and keeps it between its ends. Dragging, the wheel and
 * callers each work out an offset and hand it to moveTo(), which writes the content's position and
 * raises onChanged. Once a frame lateUpdate() adds what happens without a finger: inertia and the
 * way back from beyond an end. How far the content is past an end comes from gap(), which measures
 * through contentInView() in the viewport's units. lastOffset_ holds the offset that listeners
 * know, so that lateUpdate() can also report movement from elsewhere.
 */
#include "engine/ui/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/smooth.h"
#include "engine/ui/layout.h"

namespace engine {
namespace {

// Slower than this, in units a second, the content stands still.
constexpr float slowest = 1;
// How long it takes back from beyond an end, in seconds.
constexpr float pullTime = 0.1f;

// How far the content follows a finger that is `beyond` units past the end: less and less, never a whole
// window.
float stretched(float beyond, float window) {
    if (window <= 0) return 0;
    // The result keeps the sign of `beyond`. With a window of 400 and a finger 100 past the end,
    // 100 * 0.55 / 400 + 1 is 1.1375, and (1 - 1 / 1.1375) * 400 gives about 48 units.
    return std::copysign((1 - 1 / (std::abs(beyond) * 0.55f / window + 1)) * window, beyond);
}

}  // namespace

ENGINE_DESCRIBE(ScrollView) {
    FIELD(onChanged);
    FIELD(onDragBegan);
    FIELD(onDragEnded);
    FIELD_AS(content_, "content");
    OPTIONAL_AS(viewport_, "viewport");
    FIELD_AS(horizontal_, "horizontal");
    FIELD_AS(vertical_, "vertical");
    FIELD_AS(isElastic_, "isElastic");
    FIELD_AS(hasInertia_, "hasInertia");
    FIELD_AS(slowdown_, "slowdown");
}

void ScrollView::setContent(RectTransform* content) {
    content_ = content;
    // Without this, lateUpdate() would report the new content's offset as a movement.
    lastOffset_ = contentOffset();
}

RectTransform& ScrollView::viewport() const {
    return viewport_ ? *viewport_ : *node().rectangle();
}

// In the viewport's units, and at least as large as the viewport: what is smaller rests at its pivot.
Rect ScrollView::contentInView() const {
    const Rect window = viewport().rect();
    if (!content_) return window;
    Vec3 corners[4];
    content_->worldCorners(corners);
    const Transform3 toView = viewport().node().toWorld().inverse();
    const Vec2 min = toView.apply(corners[0]).xy(), max = toView.apply(corners[2]).xy();
    Rect content{min.x, min.y, max.x - min.x, max.y - min.y};
    const Vec2 missing{std::max(0.f, window.width - content.width),
                       std::max(0.f, window.height - content.height)};
    // A content 300 high in a window of 400 lacks 100. With a pivot of 1 all of it is added below,
    // so the gap is 0 when the upper edges meet; with 0.5, each side gets 50.
    const Vec2 pivot = content_->pivot();
    return {content.x - missing.x * pivot.x, content.y - missing.y * pivot.y, content.width + missing.x,
            content.height + missing.y};
}

Vec2 ScrollView::gap(Vec2 moved) const {
    const Rect window = viewport().rect(), content = contentInView();
    // The content counts as no smaller than the window, so at most one end is open. In a window
    // from 0 to 400, a content from 50 to 1050 gives -50, and one from -700 to 300 gives 100.
    const auto along = [](float min, float max, float from, float to) {
        if (min > from) return from - min;
        return max < to ? to - max : 0;
    };
    const Vec2 min = content.min() + moved, max = content.max() + moved;
    Vec2 gap{along(min.x, max.x, window.x, window.max().x), along(min.y, max.y, window.y, window.max().y)};
    // Rounding isn't a gap.
    if (!horizontal_ || std::abs(gap.x) < 0.01f) gap.x = 0;
    if (!vertical_ || std::abs(gap.y) < 0.01f) gap.y = 0;
    return gap;
}

Vec2 ScrollView::normalizedPosition() const {
    const Rect window = viewport().rect(), content = contentInView();
    const auto along = [](float window, float windowSize, float content, float contentSize) {
        const float hidden = contentSize - windowSize;
        // With nothing hidden there is nothing to divide by. Otherwise, a content of 1000 that
        // starts at -150 in a window from 0 to 400 hides 600 and stands at 150 / 600 = 0.25.
        if (hidden <= 0.01f) return window > content + 0.01f ? 1.f : 0.f;
        return (window - content) / hidden;
    };
    return {along(window.x, window.width, content.x, content.width),
            along(window.y, window.height, content.y, content.height)};
}

void ScrollView::setNormalizedPosition(Vec2 position) {
    if (!content_) return;
    // The content's size decides how much is hidden, so pending layout comes first.
    layout::updateAll();
    const Rect window = viewport().rect(), content = contentInView();
    const Vec2 hidden = content.size() - window.size();
    // Where the content's lower end has to lie: with 600 hidden, 0.25 puts it 150 before the
    // window's. The position isn't clamped; past an end, lateUpdate() brings the content back on
    // an axis that is on.
    const Vec2 goal = window.min() - hidden * position;
    moveTo(contentOffset() + goal - content.min());
}

Vec2 ScrollView::contentOffset() const {
    return content_ ? content_->anchoredPosition() : Vec2();
}

void ScrollView::setContentOffset(Vec2 offset) {
    moveTo(offset);
}

void ScrollView::moveTo(Vec2 offset) {
    if (!content_ || offset == contentOffset()) return;
    content_->setAnchoredPosition(offset);
    // Set before the event, so that lateUpdate() doesn't tell of this movement again and a
    // listener that moves the content itself leaves its newer offset here.
    lastOffset_ = offset;
    onChanged.raise(normalizedPosition());
}

void ScrollView::settle() {
    velocity_ = {};
    moveTo(contentOffset() + gap());
}

void ScrollView::enabled() {
    lastOffset_ = contentOffset();
    velocity_ = {};
}

void ScrollView::disabled() {
    isDragged_ = false;
    velocity_ = {};
}

void ScrollView::lateUpdate() {
    if (!content_) return;
    // Unscaled, so that scrolling goes on while the game's time stands still.
    const float seconds = Session::current().clock().unscaledDeltaTime();
    if (!isDragged_ && seconds > 0) {
        const Vec2 gap = this->gap();
        Vec2 offset = contentOffset();
        const auto move = [&](float& place, float& speed, float missing, bool isOn) {
            if (!isOn) {
                speed = 0;
            } else if (missing != 0 && isElastic_) {
                const float end = place + missing;
                // The speed of a fling carries over into the pull, so the content may run past the
                // end before it turns back. The last half unit is a jump, which brings the speed
                // to exactly 0.
                place = smoothDamp(place, end, speed, pullTime, seconds);
                if (std::abs(missing) < 0.5f) place = end, speed = 0;
            } else if (missing != 0) {
                place += missing, speed = 0;
            } else if (hasInertia_) {
                // The power makes the loss of speed independent of the frame rate: at 0.135, a
                // speed of 1000 is 135 after a second, in however many frames.
                speed *= std::pow(slowdown_, seconds);
                if (std::abs(speed) < slowest) speed = 0;
                place += speed * seconds;
            } else {
                speed = 0;
            }
        };
        move(offset.x, velocity_.x, gap.x, horizontal_);
        move(offset.y, velocity_.y, gap.y, vertical_);
        moveTo(offset);
    } else if (isDragged_ && seconds > 0) {
        const Vec2 speed = (contentOffset() - offsetLastFrame_) / seconds;
        // The speed is smoothed over about a tenth of a second: a frame of 1/60 s takes over a
        // sixth of the new value. A finger that rests before it lifts thus lets the speed fade.
        velocity_ = hasInertia_ ? lerp(velocity_, speed, std::min(1.f, seconds * 10)) : Vec2();
    }
    // Comes after the speed was measured, and also in frames without a drag, so that a drag's
    // first measurement covers one frame only.
    offsetLastFrame_ = contentOffset();
    // Somebody else has moved the content.
    if (lastOffset_ != contentOffset()) {
        lastOffset_ = contentOffset();
        onChanged.raise(normalizedPosition());
    }
}

Vec2 ScrollView::toLocal(const PointerEvent& event) const {
    return viewport().node().worldToLocal(event.worldPosition()).xy();
}

void ScrollView::pointerDown(const PointerEvent& event) {
    // A touch halts a gliding content even if no drag follows.
    velocity_ = {};
}

void ScrollView::dragBegan(const PointerEvent& event) {
    if (!isActive() || !content_) return;
    isDragged_ = true;
    velocity_ = {};
    grabbedAt_ = toLocal(event);
    offsetAtGrab_ = contentOffset();
    onDragBegan.raise();
}

void ScrollView::dragged(const PointerEvent& event) {
    if (!isDragged_ || !content_) return;
    const Vec2 moved = toLocal(event) - grabbedAt_, now = contentOffset();
    // Counted from the place of the grab and not from the last event, so the stretching below
    // doesn't add up from one event to the next.
    Vec2 offset{horizontal_ ? offsetAtGrab_.x + moved.x : now.x,
                vertical_ ? offsetAtGrab_.y + moved.y : now.y};
    const Vec2 gap = this->gap(offset - now), window = viewport().rect().size();
    offset += gap;
    // The gap has put the content exactly at the end; this lets it out again by the stretched
    // part. The gap points back inside, hence the minus.
    if (isElastic_) offset -= Vec2{stretched(gap.x, window.x), stretched(gap.y, window.y)};
    moveTo(offset);
}

void ScrollView::dragEnded(const PointerEvent& event) {
    if (!isDragged_) return;
    isDragged_ = false;
    onDragEnded.raise();
}

void ScrollView::wheelTurned(const PointerEvent& event) {
    constexpr float step = 120;
    if (!isActive() || isDragged_) return;
    Vec2 offset = contentOffset();
    // Where both directions are on, the wheel moves only the vertical one.
    if (vertical_) {
        offset.y -= event.wheel * step;
    } else if (horizontal_) {
        offset.x += event.wheel * step;
    }
    // The wheel stops right at the end, even when the content is elastic.
    moveTo(offset + gap(offset - contentOffset()));
}

}  // namespace engine
