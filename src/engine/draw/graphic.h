#pragma once

#include <cstdint>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/scene/component.h"
#include "engine/scene/tint.h"

namespace engine {

class DrawList;

// Base of everything that is drawn on a canvas, in the order of the tree. Derive from it and override `build`
// to draw shapes of your own: it is called before drawing whenever `markChanged` was called, the rectangle
// has another size, or the material was changed.
class Graphic : public Component, public Tintable {
    ENGINE_TYPE(Graphic, Component)

public:
    Color color() const override { return color_; }
    void setColor(const Color& color) override;

    // None: drawn plainly.
    Material* material() const { return material_.get(); }
    void setMaterial(AssetPtr<Material> material);
    // A copy that no other graphic uses, made at the first call.
    Material& ownMaterial();

    // Whether a finger on it reaches its controls; otherwise it falls through to what lies behind.
    bool takesTouches() const { return takesTouches_; }
    void setTakesTouches(bool on) { takesTouches_ = on; }
    // In the node's own units. Anywhere in the rectangle unless overridden.
    virtual bool takesTouchAt(Vec2 point) const;

    void markChanged() { isChanged_ = true; }
    // As it will be drawn, built now if need be.
    const Mesh& mesh();
    // For the canvas: `alpha` is that of the groups around it, `clip` a rectangle of the world or none.
    virtual void draw(DrawList& list, float alpha, const Rect* clip);

    void enabled() override;
    void rectangleChanged() override { markChanged(); }

protected:
    // Fills the empty mesh, in the node's own units. The graphic's colour is applied afterwards.
    virtual void build(Mesh& mesh) {}
    // What it is drawn with when it was given none of its own.
    virtual Material* sharedMaterial() const { return material(); }
    // With the material's colour and the opacity of the groups around it.
    Color shownColor(float alpha) const;
    // Of its node; of no size when the node has none.
    Rect rect() const;

private:
    Color color_;
    AssetPtr<Material> material_;
    bool takesTouches_ = true, ownsMaterial_ = false, isChanged_ = true;
    std::uint32_t materialVersion_ = 0;
    Mesh mesh_;
};

}  // namespace engine
