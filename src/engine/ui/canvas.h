#pragma once

#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class Graphic;
class RectTransform;

ENGINE_ENUM(CanvasMode, int,
            Camera,   // in front of a camera: the screen's centre is where the camera is
            Overlay)  // over everything: world units are pixels, from the lower left corner

// A graphic in its place of the drawing order.
struct CanvasItem {
    Graphic* graphic;
    float alpha;         // of all canvas groups around it
    bool isClipped;      // by scroll views and masks
    Rect clip;           // in the world; meaningful when clipped
    bool blocksTouches;  // as those groups have it
};

// The surface that the rectangles below its node are drawn on. A root canvas takes the screen's shape, in
// units that keep at least 1080 x 1920 of them visible, and places and scales its node so that they fill the
// screen. A nested one only serves to draw its part of the tree at a place of its own: with
// `overridesSorting` it leaves the order of the tree and stands in that of all canvases and sprites, for the
// eye and for the finger alike.
class Canvas final : public Component {
    ENGINE_TYPE(Canvas, Component)

public:
    static constexpr Vec2 referenceSize{1080, 1920};

    // The nearest one at the node or above it.
    static Canvas* of(const Node& node);
    bool isRoot() const;
    Canvas& root() const;

    // Mode and camera are those of the root. A camera canvas without a camera takes the main one.
    CanvasMode mode() const { return root().mode_; }
    void setMode(CanvasMode mode);
    // None for an overlay.
    Camera* camera() const;
    // Pixels in a unit.
    float scaleFactor() const;

    // Layer and order are kept while the override is off, and count only while it is on. A root always has
    // its own.
    bool overridesSorting() const { return overridesSorting_; }
    void setOverridesSorting(bool on) { overridesSorting_ = on; }
    const std::string& sortingLayer() const { return sortingLayer_; }
    void setSortingLayer(std::string layer) { sortingLayer_ = std::move(layer); }
    int sortingOrder() const { return sortingOrder_; }
    void setSortingOrder(int order) { sortingOrder_ = order; }
    bool hasOwnOrder() const { return overridesSorting_ || isRoot(); }

    // The active canvases with an order of their own, bottom to top: those of cameras first, then the
    // overlays.
    static std::vector<Canvas*> inDrawingOrder();
    // What it draws, bottom to top: all graphics below its node but those of nested canvases with their own
    // order.
    std::vector<CanvasItem> items() const;

    // The part of the screen that no notch covers, in the units of the root.
    Rect safeArea() const;
    // Between points of the screen, in pixels, and those of a node, by the camera that sees it.
    static Vec2 toScreen(const Node& node, Vec2 point);
    static Vec2 fromScreen(const Node& node, Vec2 pixel);
    // Where a rectangle lies in the units of another node.
    static Rect placeIn(const Node& space, const RectTransform& rectangle);

    // Takes the screen's present size. Happens by itself in each frame's layout.
    void fitToScreen();

    void created() override;
    void enabled() override;
    void disabled() override;

private:
    CanvasMode mode_ = CanvasMode::Camera;
    Ref<Camera> camera_;
    bool overridesSorting_ = false;
    std::string sortingLayer_ = "Default";
    int sortingOrder_ = 0;
};

}  // namespace engine
