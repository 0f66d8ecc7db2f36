#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/draw/mesh.h"

namespace engine {

class Material;

// One frame as triangles in pixels, in the order in which they are painted. Neighbours with the same texture
// are one batch.
class DrawList {
public:
    // From the upper left corner. The colour is multiplied by its alpha; light that is only added has none.
    struct Vertex {
        float x = 0, y = 0;
        std::uint32_t color = 0;  // as in a bitmap
        float u = 0, v = 0;
    };
    struct Batch {
        AssetPtr<Texture> texture;
        int level = 0;  // of the texture's bitmaps
        std::uint32_t firstIndex = 0;
    };

    // Empties the list, for a picture of this size.
    void begin(Vec2 size);
    // The part of the world that fills the picture from now on.
    void setView(const Rect& world);
    void fill(const Color& color);
    // As if the picture were filled.
    void hideAll();
    // At a place in the world. The material changes hue, saturation and brightness; only what lies in the
    // clip rectangle of the world is drawn.
    void draw(const Mesh& mesh, const Transform3& place, const Color& color,
              const Material* material = nullptr, const Rect* clip = nullptr);

    // A picture that is kept, not one frame of many: what is drawn takes its time to be sharp.
    bool isStill() const { return isStill_; }
    void setStill(bool on) { isStill_ = on; }
    float pixelsPerUnit(const Transform3& place) const;
    // Moves a place by less than a pixel, so that its origin falls between two pixels: texts look crisp
    // there.
    Transform3 snapped(Transform3 place) const;

    Vec2 size() const { return size_; }
    const std::vector<Vertex>& vertices() const { return vertices_; }
    const std::vector<std::uint32_t>& indices() const { return indices_; }
    const std::vector<Batch>& batches() const { return batches_; }
    // What lies behind a plain rectangle that fills the picture isn't drawn. Its textures stand here, for those who get them
    // ready meanwhile.
    const std::vector<Batch>& hidden() const { return hidden_; }
    // The indices of one batch.
    std::span<const std::uint32_t> indicesOf(std::size_t batch) const;

private:
    struct Area {
        float left, top, right, bottom;
    };
    void addPart(const Mesh& mesh, std::size_t part, const Color& color, std::uint32_t firstVertex,
                 const Area* clip);
    void use(const AssetPtr<Texture>& texture, int level);
    void addClipped(std::uint32_t a, std::uint32_t b, std::uint32_t c, const Area& clip);
    int levelFor(const Texture* texture, std::span<const std::uint32_t> indices,
                 std::uint32_t firstVertex) const;

    Vec2 size_, origin_, scale_{1, 1};
    bool isStill_ = false;
    std::vector<Vertex> vertices_;
    std::vector<std::uint32_t> indices_;
    std::vector<Batch> batches_, hidden_;
};

}  // namespace engine
