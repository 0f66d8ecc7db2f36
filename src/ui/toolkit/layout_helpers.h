#pragma once

#include <string_view>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/base/type_info.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace engine {
class RectTransform;
class ScrollView;
class VerticalGroup;
}  // namespace engine

// Components that fit layouts to the shape of the screen.
namespace Kestrova::Tillwick::Presentation {

// How large something is on each shape of screen, named by height and width.
struct AdjustRectScaleObject {
    ENGINE_RECORD(AdjustRectScaleObject)
    engine::Ref<engine::RectTransform> _scaleRectObject;
    float _19x5 = 1, _16x9 = 1, _5x3 = 1, _3x2 = 1, _4x3 = 1;
};

class AdjustRectScaleByAspect final : public engine::Component {
    ENGINE_TYPE(AdjustRectScaleByAspect, engine::Component)

public:
    void created() override { Adjust(); }
    void rectangleChanged() override { Adjust(); }
    void DebugCurrentAspect() const;

private:
    void Adjust() const;

    bool _ignoreFirstElement = false;
    std::vector<AdjustRectScaleObject> _scaleObjects;
};

// Gives its parent its own size.
class FitParentToChildRectTransform final : public engine::Component {
    ENGINE_TYPE(FitParentToChildRectTransform, engine::Component)

public:
    void created() override;
    void rectangleChanged() override { ForceRebuild(); }
    void ForceRebuild() const;

private:
    engine::Ref<engine::RectTransform> _parentRectTransform, _childRectTransform;
};

// Enlarges the picture in its rectangle until it covers all of it: a background for any shape of screen.
class CoveringPicture final : public engine::Component {
    ENGINE_TYPE(CoveringPicture, engine::Component)

public:
    void created() override { rectangleChanged(); }
    void rectangleChanged() override;

private:
    engine::Ref<engine::RectTransform> _picture;
};

// Lifts a rectangle while a list is scrolled up, the more the straighter.
class ScrollToMove final : public engine::Component {
    ENGINE_TYPE(ScrollToMove, engine::Component)

public:
    void started() override;

private:
    void SetHeight();

    engine::Ref<engine::ScrollView> _scrollRect;
    engine::Ref<engine::RectTransform> _rectTransform;
    int _additionalPositionY = 100;
    float _duration = 0.5f, _mutiplier = 1;
    float _startPosY = 0;
    engine::Tween _moveTween;
};

// Keeps a rectangle at the same share of the canvas as on the one that it was laid out for.
class UIAnchorePercentage final : public engine::Component {
    ENGINE_TYPE(UIAnchorePercentage, engine::Component)

public:
    // Remembers the present canvas and place.
    void GetCurrentOffcet();
    void SetNewPositions();

private:
    engine::Ref<engine::RectTransform> _canvas, _rect;
    engine::Vec2 storedScreenParams, oldPositions{1, 1};
    bool uniform = false;  // by the width alone
};

// Spreads the rows of a list on high screens.
class UIVerticalGridSpacePercentage final : public engine::Component {
    ENGINE_TYPE(UIVerticalGridSpacePercentage, engine::Component)

public:
    void SetNew();

private:
    engine::Ref<engine::RectTransform> _canvas, _fillRect;
    engine::Ref<engine::VerticalGroup> _grid;
    float _minGridSpace = 30, _maxGridSpace = 120;
    float _minYPos = 0, _maxYPos = 100;
};

ENGINE_ENUM(AnchorPresets, int, TopLeft, TopCenter, TopRight, MiddleLeft, MiddleCenter, MiddleRight,
            BottomLeft, BottonCenter, BottomRight, BottomStretch, VertStretchLeft, VertStretchRight,
            VertStretchCenter, HorStretchTop, HorStretchMiddle, HorStretchBottom, StretchAll)

namespace RectTransformExtensions {
// The offset counts from the anchors of before.
void SetAnchor(engine::RectTransform& source, AnchorPresets allign, int offsetX = 0, int offsetY = 0);
// How far an edge is inside its anchor.
void SetLeft(engine::RectTransform& rectangle, float left);
void SetRight(engine::RectTransform& rectangle, float right);
void SetTop(engine::RectTransform& rectangle, float top);
}  // namespace RectTransformExtensions

}  // namespace Kestrova::Tillwick::Presentation
