#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/draw/sprite.h"
#include "engine/scene/component.h"
#include "engine/scene/tint.h"

namespace engine {

class DrawList;

// Base of what stands in the world by itself. Renderers and canvases are drawn by sorting layer, then by
// order, then by distance from the camera, then as they appeared.
class Renderer : public Component, public Tintable {
    ENGINE_TYPE(Renderer, Component)

public:
    Color color() const override { return color_; }
    void setColor(const Color& color) override { color_ = color; }

    const std::string& sortingLayer() const { return sortingLayer_; }
    void setSortingLayer(std::string layer) { sortingLayer_ = std::move(layer); }
    int sortingOrder() const { return sortingOrder_; }
    void setSortingOrder(int order) { sortingOrder_ = order; }

    Material* material() const { return material_.get(); }
    void setMaterial(AssetPtr<Material> material);
    // A copy that no other renderer uses, made at the first call.
    Material& ownMaterial();

    // Whether its camera saw any of it in the last frame, also without a display. Each change raises the
    // event, after the late updates.
    bool isVisible() const { return isVisible_; }
    Event<bool> visibilityChanged;

    // In the world.
    Rect bounds() const;
    virtual void draw(DrawList& list);

    void enabled() override;
    void disabled() override;

protected:
    // What it shows, in the node's own units.
    virtual const Mesh& mesh() const = 0;
    // With the material's colour.
    virtual Color shownColor() const;
    // Where its mesh lies in the world.
    virtual Transform3 place() const;

private:
    friend class SceneView;
    Color color_;
    std::string sortingLayer_ = "Default";
    int sortingOrder_ = 0;
    AssetPtr<Material> material_;
    bool ownsMaterial_ = false, isVisible_ = false;
};

// Shows a sprite, with its pivot at the node's place.
class SpriteRenderer final : public Renderer {
    ENGINE_TYPE(SpriteRenderer, Renderer)

public:
    Sprite* sprite() const { return sprite_.get(); }
    void setSprite(AssetPtr<Sprite> sprite);
    bool isFlippedX() const { return flipX_; }
    // Above 0: the sprite is stretched to this size, with its borders kept.
    Vec2 size() const { return size_; }
    void setSize(Vec2 size);

protected:
    const Mesh& mesh() const override;

private:
    AssetPtr<Sprite> sprite_;
    bool flipX_ = false;
    Vec2 size_;
    mutable Mesh mesh_;
    mutable bool isBuilt_ = false;
};

// What one renderer shows in place of its material's own values.
struct PropertyBlock {
    Color color;  // for "_Color"
};

// The triangles that its node shows.
class MeshFilter final : public Component {
    ENGINE_TYPE(MeshFilter, Component)

public:
    Mesh mesh;
};

// Draws the mesh of the filter on its node.
class MeshRenderer final : public Renderer {
    ENGINE_TYPE(MeshRenderer, Renderer)

public:
    const std::optional<PropertyBlock>& propertyBlock() const { return block_; }
    void setPropertyBlock(std::optional<PropertyBlock> block) { block_ = block; }

protected:
    const Mesh& mesh() const override;
    Color shownColor() const override;

private:
    std::optional<PropertyBlock> block_;
};

// A line through points of the world, or of its node.
class LineRenderer final : public Renderer {
    ENGINE_TYPE(LineRenderer, Renderer)

public:
    const std::vector<Vec3>& points() const { return points_; }
    void setPoints(std::vector<Vec3> points);
    bool isLoop() const { return isLoop_; }
    void setLoop(bool on);
    float width() const { return width_; }
    void setWidth(float width);
    bool usesWorldSpace() const { return usesWorldSpace_; }

protected:
    const Mesh& mesh() const override;
    Transform3 place() const override;

private:
    std::vector<Vec3> points_;
    bool isLoop_ = false, usesWorldSpace_ = true;
    float width_ = 0.1f;
    mutable Mesh mesh_;
    mutable bool isBuilt_ = false;
};

}  // namespace engine
