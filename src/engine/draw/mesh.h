#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/draw/texture.h"

namespace engine {

// Coloured triangles, filled with textures or plain, in the units of the node that shows them. Shapes drawn
// with the operations at the end have soft edges, which are one pixel wide at any scale.
class Mesh {
public:
    struct Vertex {
        Vec2 position;
        Vec2 uv;  // 0 to 1, from the texture's upper left corner
        Color color;
        Vec2 edge;  // moves the vertex by so many pixels of the screen
    };
    // What of a graphic's own colour counts for a part of its mesh.
    enum class Tint { Color, Alpha };
    struct Part {
        AssetPtr<Texture> texture;  // none: plain colours
        Tint tint = Tint::Color;
        bool isAdded = false;  // to what lies behind, as light
        std::uint32_t firstVertex = 0, firstIndex = 0;
    };

    void clear();
    bool isEmpty() const { return indices.empty(); }
    Rect bounds() const;

    // For the triangles that follow.
    void use(AssetPtr<Texture> texture, Tint tint = Tint::Color, bool isAdded = false);

    std::uint32_t add(const Vertex& vertex) {
        vertices.push_back(vertex);
        return static_cast<std::uint32_t>(vertices.size() - 1);
    }
    void addTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        indices.insert(indices.end(), {a, b, c});
    }
    // Lower left, upper left, upper right, lower right.
    void addQuad(const Vec2 (&corners)[4], const Rect& uv, const Color& color);
    void addRect(const Rect& rect, const Rect& uv, const Color& color);

    void addDisc(Vec2 center, float radius, const Color& color);
    void addRoundedRect(const Rect& rect, float radius, const Color& color);
    // A convex outline.
    void addPolygon(std::span<const Vec2> points, const Color& color);
    // With round joints, and round ends unless it is closed.
    void addLine(std::span<const Vec2> points, float width, const Color& color, bool closed = false);

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Part> parts;
};

}  // namespace engine
