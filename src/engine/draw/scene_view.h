#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/ref.h"

namespace engine {

class Camera;
class Canvas;
class DrawList;
class Node;
class ParticleSystem;
class Renderer;

// Knows all that the running scene shows, and puts a frame together from it: the cameras one over the other,
// each with its renderers and canvases in their order, and the overlays last.
class SceneView {
public:
    static SceneView& current();

    void add(Camera& camera) { cameras_.push_back(&camera); }
    void remove(Camera& camera) { std::erase(cameras_, &camera); }
    void add(Renderer& renderer) { renderers_.push_back(&renderer); }
    void remove(Renderer& renderer) { std::erase(renderers_, &renderer); }
    void add(ParticleSystem& system) { systems_.push_back(&system); }
    void remove(ParticleSystem& system) { std::erase(systems_, &system); }

    std::uint64_t nextSeed() { return ++lastSeed_; }
    // The active ones, in the order in which they appeared.
    const std::vector<Camera*>& cameras() const { return cameras_; }
    // Tells the renderers which of them are seen.
    void updateVisibility();
    // What lies below the awaited nodes isn't seen, but gets ready.
    void compose(DrawList& list, Vec2 size, std::span<const Ref<Node>> awaited = {}) const;
    // A part of the world as the main camera shows it, without what lies over it.
    void composeWorld(DrawList& list, const Rect& part, Vec2 size) const;

private:
    struct Item;
    // What is seen, or what lies in a part of the world.
    std::vector<Item> itemsOf(const Camera* camera, const std::vector<Canvas*>& canvases,
                              const Rect* part = nullptr) const;
    static void drawCanvas(DrawList& list, const Canvas& canvas);

    std::vector<Camera*> cameras_;
    std::vector<Renderer*> renderers_;
    std::vector<ParticleSystem*> systems_;
    std::uint64_t lastSeed_ = 0;
};

}  // namespace engine
