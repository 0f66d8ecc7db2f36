/*
 * Puts a picture together from the cameras, renderers and particle systems that have been added.
 * updateVisibility() marks the renderers their camera sees; compose() relies on those marks, so it
 * shows what was visible at the last update. For each camera, itemsOf() merges renderers, particle
 * systems and camera canvases into one sorted list, which is then drawn from back to front.
 * composeWorld() goes the same way for a rectangle of the world, but tests the bounds directly
 * instead of the marks.
 */
#include "engine/draw/scene_view.h"

#include <algorithm>
#include <tuple>

#include "engine/base/session.h"
#include "engine/draw/camera.h"
#include "engine/draw/color_filter.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/glyph_cache.h"
#include "engine/draw/graphic.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sorting.h"
#include "engine/scene/node.h"
#include "engine/ui/canvas.h"

namespace engine {
namespace {

// Who sees what stands at a node: the camera of the canvas around it, or the main one.
const Camera* cameraOf(const Node& node) {
    // The canvas decides even when it has no camera: the result is then null, and
    // updateVisibility() counts the renderer as unseen.
    const Canvas* canvas = Canvas::of(node);
    return canvas ? canvas->camera() : Camera::main();
}

}  // namespace

// One of the three, in its place.
struct SceneView::Item {
    int layer, order;
    // The negated z of the node: z 5 gives -5 and z 2 gives -2, so the farther one is drawn first
    // and the nearer one covers it.
    float nearness;  // canvases lie in front of renderers of the same order
    // How many items were listed before this one. It makes each key different, so equal items keep
    // their order although std::sort doesn't promise that.
    std::size_t number;
    Renderer* renderer = nullptr;
    ParticleSystem* system = nullptr;
    const Canvas* canvas = nullptr;

    bool operator<(const Item& other) const {
        return std::tie(layer, order, nearness, number) <
               std::tie(other.layer, other.order, other.nearness, other.number);
    }
};

SceneView& SceneView::current() {
    return Session::current().get<SceneView>();
}

void SceneView::updateVisibility() {
    // Changes are collected first and told after the loop, because a listener may add or remove
    // renderers, which would upset a walk over renderers_. The Ref turns empty when an earlier
    // listener destroys a renderer that is still to be told.
    std::vector<std::pair<Ref<Renderer>, bool>> changed;
    for (Renderer* renderer : renderers_) {
        const Camera* camera = cameraOf(renderer->node());
        const bool isVisible = camera && renderer->bounds().overlaps(camera->view());
        if (isVisible != renderer->isVisible_) changed.emplace_back(renderer, isVisible);
        renderer->isVisible_ = isVisible;
    }
    for (const auto& [renderer, isVisible] : changed) {
        if (renderer) renderer->visibilityChanged.raise(isVisible);
    }
}

std::vector<SceneView::Item> SceneView::itemsOf(const Camera* camera, const std::vector<Canvas*>& canvases,
                                                const Rect* part) const {
    const SortingLayers& layers = SortingLayers::current();
    std::vector<Item> items;
    for (Renderer* renderer : renderers_) {
        // The mark was made against the renderer's own camera, so it holds here only together with
        // the camera test that follows.
        const bool isSeen = part ? renderer->bounds().overlaps(*part) : renderer->isVisible_;
        if (!isSeen || cameraOf(renderer->node()) != camera) continue;
        items.push_back({layers.indexOf(renderer->sortingLayer()), renderer->sortingOrder(),
                         -renderer->node().position().z, items.size(), renderer});
    }
    // Particle systems aren't tested for being in view, neither against the camera nor against
    // `part`.
    for (ParticleSystem* system : systems_) {
        // Those on a canvas are drawn with it.
        if (Canvas::of(system->node()) || camera != Camera::main()) continue;
        items.push_back({layers.indexOf(system->sortingLayer()), system->sortingOrder(),
                         -system->node().position().z, items.size(), nullptr, system});
    }
    for (const Canvas* canvas : canvases) {
        if (canvas->mode() != CanvasMode::Camera || canvas->camera() != camera) continue;
        // INFINITY is greater than any negated z, which puts a canvas behind no renderer of its
        // layer and order.
        items.push_back({layers.indexOf(canvas->sortingLayer()), canvas->sortingOrder(), INFINITY,
                         items.size(), nullptr, nullptr, canvas});
    }
    std::sort(items.begin(), items.end());
    return items;
}

void SceneView::drawCanvas(DrawList& list, const Canvas& canvas) {
    for (const CanvasItem& item : canvas.items()) {
        // A null clip means that the graphic is drawn whole.
        item.graphic->draw(list, item.alpha, item.isClipped ? &item.clip : nullptr);
    }
}

void SceneView::composeWorld(DrawList& list, const Rect& part, Vec2 size) const {
    list.begin(size);
    GlyphCache::current().beginFrame(true);
    const Camera* camera = Camera::main();
    // Without a main camera the list stays begun but empty.
    if (!camera) return;
    list.setView(part);
    list.fill(camera->background());
    // No canvases are handed over, so no item has one and the loop needn't ask.
    for (const Item& item : itemsOf(camera, {}, &part)) {
        if (item.renderer) item.renderer->draw(list);
        if (item.system) item.system->draw(list, 1, nullptr);
    }
}

void SceneView::compose(DrawList& list, Vec2 size, std::span<const Ref<Node>> awaited) const {
    list.begin(size);
    GlyphCache::current().beginFrame(list.isStill());
    // Awaited branches are drawn before any camera, and hideAll() follows each of them. A node
    // that has gone leaves an empty reference, which is skipped.
    for (const Ref<Node>& branch : awaited) {
        if (!branch) continue;
        for (Graphic* graphic : branch->getAllInChildren<Graphic>()) graphic->draw(list, 1, nullptr);
        list.hideAll();
    }
    const std::vector<Canvas*> canvases = Canvas::inDrawingOrder();
    std::vector<const Camera*> cameras;
    for (const Camera* camera : cameras_) {
        // Inserts each camera before the first one of a higher order, so cameras of equal order
        // stay as they were added: orders 0, 5, 0 become 0, 0, 5, with the third camera behind the
        // first in the list.
        const auto above = std::find_if(cameras.begin(), cameras.end(), [=](const Camera* other) {
            return other->order() > camera->order();
        });
        cameras.insert(above, camera);
    }
    for (const Camera* camera : cameras) {
        list.setView(camera->view());
        list.fill(camera->background());
        for (const Item& item : itemsOf(camera, canvases)) {
            if (item.renderer) item.renderer->draw(list);
            if (item.system) item.system->draw(list, 1, nullptr);
            if (item.canvas) drawCanvas(list, *item.canvas);
        }
    }
    // Overlays are measured in pixels of the picture, not in units of the world. They come after
    // the last camera, so that no camera's background covers them.
    list.setView({0, 0, size.x, size.y});
    for (const Canvas* canvas : canvases) {
        if (canvas->mode() == CanvasMode::Overlay) drawCanvas(list, *canvas);
    }
    FilteredTextures::current().endFrame();
}

}  // namespace engine
