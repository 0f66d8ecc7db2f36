/*
 * Fits root canvases to the screen, converts points between screen and nodes, and works out what
 * is drawn in which order. Drawing order has two levels: inDrawingOrder sorts the canvases that
 * have their own order, and items walks the tree below one of them, leaving out nested canvases
 * that the first level already lists. Mode and camera are read from the root, so nested canvases
 * follow it. The session's CanvasList holds the enabled canvases and is what fitAll and
 * inDrawingOrder go through.
 */
#include "engine/ui/canvas.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphic.h"
#include "engine/draw/screen.h"
#include "engine/draw/sorting.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/canvas_list.h"
#include "engine/ui/layout.h"

namespace engine {
namespace {

// The overlap of two rectangles. Where they don't meet, the size is held at 0 instead of going
// negative: spans 0 to 100 and 150 to 200 give left 150 and width 0.
Rect common(const Rect& a, const Rect& b) {
    const float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    return {left, bottom, std::max(0.f, std::min(a.max().x, b.max().x) - left),
            std::max(0.f, std::min(a.max().y, b.max().y) - bottom)};
}

// The upright box around the four transformed corners, so a turned rectangle gets a box larger
// than itself.
Rect boundsIn(const Transform3& fromWorld, const RectTransform& rectangle) {
    Vec3 corners[4];
    rectangle.worldCorners(corners);
    Vec2 min = fromWorld.apply(corners[0]).xy(), max = min;
    for (const Vec3& place : corners) {
        const Vec2 corner = fromWorld.apply(place).xy();
        min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
        max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

// The way from the root down, as places among the siblings: paths compare as the tree is drawn.
std::vector<int> placeInTree(const Node& node) {
    std::vector<int> place;
    for (const Node* step = &node; step; step = step->parent()) place.push_back(step->siblingIndex());
    std::reverse(place.begin(), place.end());
    return place;
}

// Walks a canvas in drawing order.
class Walk {
public:
    explicit Walk(std::vector<CanvasItem>& items) : items_(items) {}

    // Effect and clip are passed by value: what a node changes reaches its children but not its
    // siblings.
    void visit(const Node& node, CanvasGroup::Effect effect, std::optional<Rect> clip) {
        if (!node.isActive()) return;
        // Graphics are gathered first and listed after the loop, so that a group on the same node
        // counts for them even when it comes later among the components. At most four are taken
        // from a node.
        Graphic* graphics[4];
        int count = 0;
        bool isMask = false, isElsewhere = false;
        node.forEachComponent([&](Component& component) {
            if (!component.isActive()) return;
            const TypeInfo& type = component.type();
            // Graphics come in derived classes and need is(). The other three classes are final,
            // so comparing the address of the type is enough.
            if (type.is(graphic_)) {
                if (count < 4) graphics[count++] = static_cast<Graphic*>(&component);
            } else if (&type == &group_) {
                effect = static_cast<CanvasGroup&>(component).inside(effect);
            } else if (&type == &mask_) {
                isMask = true;
            } else if (&type == &canvas_) {
                // The canvas the walk starts from usually has its own order too, and must not be
                // skipped for it.
                isElsewhere = !isFirst_ && static_cast<Canvas&>(component).hasOwnOrder();
            }
        });
        isFirst_ = false;
        if (isElsewhere) return;
        for (int i = 0; i < count; ++i) {
            items_.push_back(
                {graphics[i], effect.alpha, clip.has_value(), clip.value_or(Rect()), effect.blocksTouches});
        }
        // Narrowed only after the node's own graphics are listed, so a mask clips what is below it
        // and not itself. Masks inside masks leave their overlap.
        if (isMask && node.rectangle()) {
            const Rect bounds = boundsIn({}, *node.rectangle());
            clip = clip ? common(*clip, bounds) : bounds;
        }
        for (int i = 0; i < node.childCount(); ++i) visit(*node.child(i), effect, clip);
    }

private:
    std::vector<CanvasItem>& items_;
    bool isFirst_ = true;
    const TypeInfo &graphic_ = Graphic::staticType(), &group_ = CanvasGroup::staticType(),
                   &mask_ = RectMask::staticType(), &canvas_ = Canvas::staticType();
};

}  // namespace

ENGINE_DESCRIBE(Canvas) {
    FIELD_AS(mode_, "mode");
    OPTIONAL_AS(camera_, "camera");
    FIELD_AS(overridesSorting_, "overridesSorting");
    FIELD_AS(sortingLayer_, "sortingLayer");
    FIELD_AS(sortingOrder_, "sortingOrder");
}

CanvasList& CanvasList::current() {
    return Session::current().get<CanvasList>();
}

void CanvasList::fitAll() const {
    // Over a copy: what follows a canvas may switch others.
    const std::vector<Canvas*> canvases = canvases_;
    for (Canvas* canvas : canvases) {
        if (canvas->isActive()) canvas->fitToScreen();
    }
}

Canvas* Canvas::of(const Node& node) {
    return node.getInParents<Canvas>();
}

// Looks from the parent upwards, since a search from its own node would find this canvas itself.
bool Canvas::isRoot() const {
    return !node().parent() || !of(*node().parent());
}

Canvas& Canvas::root() const {
    const Canvas* canvas = this;
    while (const Node* parent = canvas->node().parent()) {
        const Canvas* outer = of(*parent);
        if (!outer) break;
        canvas = outer;
    }
    return const_cast<Canvas&>(*canvas);
}

// Called on a nested canvas, this changes the root and with it the whole tree. The fit is renewed
// at once because place and scale depend on whether there is a camera.
void Canvas::setMode(CanvasMode mode) {
    Canvas& root = this->root();
    root.mode_ = mode;
    if (root.isActive()) root.fitToScreen();
}

Camera* Canvas::camera() const {
    const Canvas& root = this->root();
    if (root.mode_ == CanvasMode::Overlay) return nullptr;
    return root.camera_ ? root.camera_.get() : Camera::main();
}

float Canvas::scaleFactor() const {
    const Vec2 pixels = Screen::current().size();
    return std::min(pixels.x / referenceSize.x, pixels.y / referenceSize.y);
}

// fitToScreen uses the rectangle without a check, so the node must have one from the start.
void Canvas::created() {
    if (!node().rectangle()) node().add<RectTransform>();
}

void Canvas::enabled() {
    CanvasList::current().add(*this);
    layout::start();
    fitToScreen();
}

void Canvas::disabled() {
    CanvasList::current().remove(*this);
}

// On 1536 x 2048 pixels the height keeps its 1920 units and the width becomes 1920 * 1536 / 2048 =
// 1440. Scaled by 1.0667, that is 1536 x 2048 again.
void Canvas::fitToScreen() {
    if (!isRoot()) return;
    const Vec2 pixels = Screen::current().size();
    // One side has exactly the reference size.
    const Vec2 size = pixels.x / referenceSize.x <= pixels.y / referenceSize.y
                          ? Vec2{referenceSize.x, referenceSize.x * pixels.y / pixels.x}
                          : Vec2{referenceSize.y * pixels.x / pixels.y, referenceSize.y};
    RectTransform& rectangle = *node().rectangle();
    Vec3 place = Vec3(pixels / 2, node().localPosition().z);
    float scale = scaleFactor();
    // With a camera the units are those of the world: a view 10 high and a canvas of 1920 units
    // give a scale of about 0.0052.
    if (const Camera* camera = this->camera()) {
        const Rect view = camera->view();
        place = Vec3(view.center(), place.z);
        scale = view.height / size.y;
    }
    // Each value is set only when it differs, so an unchanged screen leaves the node alone.
    if (rectangle.sizeDelta() != size) rectangle.setSizeDelta(size);
    if (node().localScale() != Vec3(scale, scale, scale)) node().setLocalScale({scale, scale, scale});
    if (node().position() != place) node().setPosition(place);
}

Rect Canvas::safeArea() const {
    const Rect& pixels = Screen::current().safeArea();
    const Node& node = root().node();
    const Vec2 min = fromScreen(node, pixels.min()), max = fromScreen(node, pixels.max());
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

// Without a camera, as in an overlay, world units are pixels already and the point passes
// unchanged. A node outside any canvas is seen by the main camera.
Vec2 Canvas::toScreen(const Node& node, Vec2 point) {
    const Canvas* canvas = of(node);
    const Camera* camera = canvas ? canvas->camera() : Camera::main();
    const Vec3 world = node.localToWorld(point);
    return (camera ? camera->worldToScreen(world) : world).xy();
}

Vec2 Canvas::fromScreen(const Node& node, Vec2 pixel) {
    const Canvas* canvas = of(node);
    const Camera* camera = canvas ? canvas->camera() : Camera::main();
    // A pixel has no depth of its own, so the node's is used.
    const Vec3 point(pixel, node.position().z);
    return node.worldToLocal(camera ? camera->screenToWorld(point) : point).xy();
}

Rect Canvas::placeIn(const Node& space, const RectTransform& rectangle) {
    return boundsIn(space.toWorld().inverse(), rectangle);
}

std::vector<Canvas*> Canvas::inDrawingOrder() {
    struct Entry {
        Canvas* canvas;
        // Compared from left to right: mode, layer, order, then the path in the tree. Camera
        // stands before Overlay in the enum, which puts camera canvases at the bottom. Paths {0,
        // 1}, {0, 1, 2}, {0, 2} sort in that order, a parent before its children.
        std::tuple<CanvasMode, int, int, std::vector<int>> key;
    };
    std::vector<Entry> entries;
    for (Canvas* canvas : CanvasList::current().all()) {
        if (!canvas->hasOwnOrder()) continue;
        entries.push_back({canvas,
                           {canvas->mode(), SortingLayers::current().indexOf(canvas->sortingLayer_),
                            canvas->sortingOrder_, placeInTree(canvas->node())}});
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.key < b.key; });
    std::vector<Canvas*> canvases;
    for (const Entry& entry : entries) canvases.push_back(entry.canvas);
    return canvases;
}

// The walk begins at this node, so the effect of groups further up is fetched beforehand. The clip
// starts empty: masks above the canvas don't cut it.
std::vector<CanvasItem> Canvas::items() const {
    std::vector<CanvasItem> items;
    CanvasGroup::Effect outer;
    if (node().parent()) outer = CanvasGroup::at(*node().parent());
    Walk(items).visit(node(), outer, {});
    return items;
}

}  // namespace engine
