/*
 * Fits rectangles to the present screen, canvas or neighbouring rectangle by setting their scale,
 * size, position or anchors. Some components react to their own rectangle's changes, one listens
 * to a scroll view, and others wait for their operation to be called. Where a starting value
 * matters, it is remembered first and later results are computed from it, so that repeated calls
 * don't add up. Free functions at the end set anchors and edge offsets.
 */
#include "ui/toolkit/layout_helpers.h"

#include <algorithm>
#include <string>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AdjustRectScaleObject) {
    FIELD(_scaleRectObject);
    FIELD(_19x5);
    FIELD(_16x9);
    FIELD(_5x3);
    FIELD(_3x2);
    FIELD(_4x3);
}

namespace {

struct Aspect {
    double lowest;  // height by width
    // A pointer to the member that holds the scale for this shape, so that one table lookup serves
    // every object in the list.
    float AdjustRectScaleObject::*scale;
    const char* name;
};

const Aspect& PresentAspect() {
    // Ordered from the highest screen to the lowest, since the first match wins: 1920 by 1080
    // gives 1.78, which misses 1.87 and takes 16:9. The last bound of 0 catches what the others
    // leave, such as 1024 by 768 with 1.33.
    static constexpr Aspect aspects[] = {{1.87, &AdjustRectScaleObject::_19x5, "19.5:9 - iPhone X "},
                                         {1.74, &AdjustRectScaleObject::_16x9, "16:9"},
                                         {1.6, &AdjustRectScaleObject::_5x3, "5:3"},
                                         {1.5, &AdjustRectScaleObject::_3x2, "3:2"},
                                         {0, &AdjustRectScaleObject::_4x3, "4:3"}};
    const engine::Vec2 screen = engine::Screen::current().size();
    return *std::ranges::find_if(aspects, [&](const Aspect& a) { return screen.y / screen.x >= a.lowest; });
}

}  // namespace

ENGINE_DESCRIBE(AdjustRectScaleByAspect) {
    FIELD(_ignoreFirstElement);
    FIELD(_scaleObjects);
    OPERATION(DebugCurrentAspect);
}

void AdjustRectScaleByAspect::Adjust() const {
    const Aspect& aspect = PresentAspect();
    for (std::size_t i = _ignoreFirstElement ? 1 : 0; i < _scaleObjects.size(); ++i) {
        const AdjustRectScaleObject& object = _scaleObjects[i];
        const float scale = object.*aspect.scale;
        // Replaces the former scale rather than multiplying it, so adjusting again on a later
        // change is harmless. Entries without a rectangle are skipped.
        if (object._scaleRectObject) object._scaleRectObject->node().setLocalScale({scale, scale, scale});
    }
}

void AdjustRectScaleByAspect::DebugCurrentAspect() const {
    engine::logInfo(PresentAspect().name);
}

ENGINE_DESCRIBE(FitParentToChildRectTransform) {
    OPERATION(ForceRebuild);
}

void FitParentToChildRectTransform::created() {
    _childRectTransform = node().rectangle();
    // The parent is looked up once, here. A node without one leaves the reference empty, and
    // ForceRebuild then does nothing.
    if (node().parent()) _parentRectTransform = node().parent()->rectangle();
}

void FitParentToChildRectTransform::ForceRebuild() const {
    if (!_parentRectTransform || !_childRectTransform) return;
    _parentRectTransform->setSizeDelta(_childRectTransform->sizeDelta());
    engine::layout::mark(_parentRectTransform->node());
}

ENGINE_DESCRIBE(CoveringPicture) {
    FIELD(_picture);
}

void CoveringPicture::rectangleChanged() {
    const engine::RectTransform* room = node().rectangle();
    if (!room || _picture->width() <= 0 || _picture->height() <= 0) return;
    // The larger ratio covers both directions, and the 1 keeps the picture from shrinking: a room
    // of 1000 by 2000 and a picture of 800 by 1000 give 1.25 and 2, so the scale is 2.
    const float scale =
        std::max({1.0f, room->width() / _picture->width(), room->height() / _picture->height()});
    _picture->node().setLocalScale({scale, scale, 1});
}

ENGINE_DESCRIBE(ScrollToMove) {
    FIELD(_scrollRect);
    FIELD(_rectTransform);
    FIELD(_additionalPositionY);
    FIELD(_duration);
    FIELD(_mutiplier);
}

void ScrollToMove::started() {
    // The resting height, from which SetHeight measures each move; read before subscribing, so
    // that no scroll event finds it unset.
    _startPosY = _rectTransform->anchoredPosition().y;
    _scrollRect->onChanged.subscribe(life(), [this](engine::Vec2) { SetHeight(); });
}

void ScrollToMove::SetHeight() {
    const engine::Vec2 velocity = _scrollRect->velocity();
    const float speed = velocity.length();
    // The upward part of the direction, whatever the speed: velocity (3, 4) gives 4 / 5 = 0.8,
    // which lifts by 80 with the default settings. A negative y is clamped to 0, and so is
    // standing still, where the division would fail; both lead back to the start.
    const float share = speed > 1e-5f ? std::clamp(velocity.y / speed * _mutiplier, 0.0f, 1.0f) : 0;
    _moveTween = engine::glide::moveAnchoredY(
        *_rectTransform, _startPosY + share * static_cast<float>(_additionalPositionY), _duration);
    _moveTween.boundTo(*this);
}

ENGINE_DESCRIBE(UIAnchorePercentage) {
    FIELD(_canvas);
    FIELD(_rect);
    FIELD(storedScreenParams);
    FIELD(oldPositions);
    FIELD(uniform);
    OPERATION(GetCurrentOffcet);
    OPERATION(SetNewPositions);
}

// Has to run on the canvas that the layout was made for, before SetNewPositions, which scales from
// these two values.
void UIAnchorePercentage::GetCurrentOffcet() {
    oldPositions = _rect->anchoredPosition();
    storedScreenParams = _canvas->rect().size();
}

void UIAnchorePercentage::SetNewPositions() {
    // Nothing was remembered yet.
    if (storedScreenParams.x <= 0 || storedScreenParams.y <= 0) return;
    // From a stored canvas of 1000 by 2000 to one of 1500 by 2000 the share is (1.5, 1): position
    // (100, 50) becomes (150, 50), and the scale becomes 1.5 by 1, or 1.5 by 1.5 if uniform.
    const engine::Vec2 share{_canvas->width() / storedScreenParams.x,
                             _canvas->height() / storedScreenParams.y};
    _rect->setAnchoredPosition(share * oldPositions);
    _rect->node().setLocalScale({share.x, uniform ? share.x : share.y, 1});
}

ENGINE_DESCRIBE(UIVerticalGridSpacePercentage) {
    FIELD(_canvas);
    FIELD(_fillRect);
    FIELD(_grid);
    FIELD(_minGridSpace);
    FIELD(_maxGridSpace);
    FIELD(_minYPos);
    FIELD(_maxYPos);
    OPERATION(SetNew);
}

void UIVerticalGridSpacePercentage::SetNew() {
    // Counts the height beyond 1440. At 1600 that is 160, so by the default limits the spacing is
    // 80 and y about 53; at 1500 it is 60, so the spacing is 30.
    const float more = _fillRect->height() - 1440;
    _grid->setSpacing(std::clamp(more / 2, _minGridSpace, _maxGridSpace));
    const float y = std::clamp(more / 3, _minYPos, _maxYPos);
    engine::RectTransform& grid = *_grid->node().rectangle();
    // Shifts below 35 are dropped altogether: a height of 1500 gives y = 20, which becomes 0.
    grid.setAnchoredPosition({0, y < 35 ? 0 : y});
    // Spacing and position are already set here; an inactive component just goes without the
    // delayed layout pass.
    if (!isActive()) return;
    delayedCall(0.15, [this] {
        engine::layout::updateAll();
        engine::layout::mark(_canvas->node());
        engine::layout::mark(_grid->node());
    });
}

void RectTransformExtensions::SetAnchor(engine::RectTransform& source, AnchorPresets allign, int offsetX,
                                        int offsetY) {
    using engine::Vec2;
    // Lowest and highest anchor for each preset, indexed by the enum's value. The order must stay
    // that of AnchorPresets, and a new preset needs its row at the same place.
    static constexpr Vec2 anchors[][2] = {
        {{0, 1}, {0, 1}},       {{0.5f, 1}, {0.5f, 1}},
        {{1, 1}, {1, 1}},  // at the top
        {{0, 0.5f}, {0, 0.5f}}, {{0.5f, 0.5f}, {0.5f, 0.5f}},
        {{1, 0.5f}, {1, 0.5f}}, {{0, 0}, {0, 0}},
        {{0.5f, 0}, {0.5f, 0}}, {{1, 0}, {1, 0}},  // at the bottom
        {{0, 0}, {1, 0}},       {{0, 0}, {0, 1}},
        {{1, 0}, {1, 1}},       {{0.5f, 0}, {0.5f, 1}},
        {{0, 1}, {1, 1}},       {{0, 0.5f}, {1, 0.5f}},
        {{0, 0}, {1, 0}},       {{0, 0}, {1, 1}},
    };
    // Swapping this with setAnchors would make the offset count from the new anchors.
    source.setAnchoredPosition({static_cast<float>(offsetX), static_cast<float>(offsetY)});
    const auto& [min, max] = anchors[static_cast<int>(allign)];
    source.setAnchors(min, max);
}

void RectTransformExtensions::SetLeft(engine::RectTransform& rectangle, float left) {
    rectangle.setOffsetMin({left, rectangle.offsetMin().y});
}
void RectTransformExtensions::SetRight(engine::RectTransform& rectangle, float right) {
    // The upper offset grows outwards, so a distance to the inside is stored negative: 20 becomes
    // -20. SetTop does the same, while the lower offset in SetLeft already grows inwards.
    rectangle.setOffsetMax({-right, rectangle.offsetMax().y});
}
void RectTransformExtensions::SetTop(engine::RectTransform& rectangle, float top) {
    rectangle.setOffsetMax({rectangle.offsetMax().x, -top});
}

}  // namespace Kestrova::Tillwick::Presentation
