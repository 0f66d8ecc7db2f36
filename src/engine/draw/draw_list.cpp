/*
 * Collects one picture as vertices in pixels, indices and batches, where a batch is a run of
 * indices with the same texture and level. begin() comes first and empties the list, setView()
 * sets which part of the world fills the picture, and fill() and draw() then add shapes from back
 * to front. draw() moves a mesh to its pixels, leaves it out if it can't be seen, colours it part
 * by part and cuts it where needed. An opaque shape over the whole picture removes the batches
 * before it.
 */
#include "engine/draw/draw_list.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/draw/color_filter.h"
#include "engine/draw/material.h"

namespace engine {
namespace {

std::uint32_t toByte(float channel) {
    return static_cast<std::uint32_t>(std::clamp(channel, 0.f, 1.f) * 255 + 0.5f);
}

std::uint32_t packed(const Color& color, bool isAdded) {
    // An added colour gets alpha 0: blending then takes nothing away from what lies behind. White
    // at half alpha packs to 128 in all four bytes, or in the lower three when added.
    return toByte(color.r * color.a) | toByte(color.g * color.a) << 8 | toByte(color.b * color.a) << 16 |
           (isAdded ? 0 : toByte(color.a) << 24);
}

DrawList::Vertex between(const DrawList::Vertex& a, const DrawList::Vertex& b, float t) {
    DrawList::Vertex result{lerp(a.x, b.x, t), lerp(a.y, b.y, t), 0, lerp(a.u, b.u, t), lerp(a.v, b.v, t)};
    // The four bytes are mixed one by one, as a packed number can't be interpolated as a whole.
    // They are multiplied by alpha already, so a transparent end adds no colour of its own.
    for (int shift = 0; shift < 32; shift += 8) {
        const float from = static_cast<float>(a.color >> shift & 255),
                    to = static_cast<float>(b.color >> shift & 255);
        result.color |= static_cast<std::uint32_t>(lerp(from, to, t) + 0.5f) << shift;
    }
    return result;
}

// Whether the opaque corners of a plain shape are those of the picture. Shapes have soft edges, half a pixel wide.
bool fillsPicture(std::span<const DrawList::Vertex> shape, Vec2 size) {
    constexpr float edge = 0.6f;
    int corners = 0, count = 0;
    for (const DrawList::Vertex& vertex : shape) {
        if (vertex.color >> 24 != 255) continue;
        const bool isRight = vertex.x > size.x / 2, isLow = vertex.y > size.y / 2;
        const bool isBeyond = (isRight ? vertex.x > size.x - edge : vertex.x < edge) &&
                              (isLow ? vertex.y > size.y - edge : vertex.y < edge);
        // An opaque corner anywhere else, or a fifth one, means that the shape is no plain
        // rectangle over the picture.
        if (!isBeyond || ++count > 4) return false;
        // One bit for each corner, so 15 means that all four were found. In a picture of 100 by
        // 50, a vertex at 99.5, 0.5 is the upper right one and sets bit 1.
        corners |= 1 << (isRight + 2 * isLow);
    }
    return corners == 15;
}

}  // namespace

void DrawList::begin(Vec2 size) {
    size_ = size;
    vertices_.clear();
    indices_.clear();
    batches_.clear();
    hidden_.clear();
    // Until another view is set, a unit is a pixel, counted from the lower left corner.
    setView({0, 0, size.x, size.y});
}

void DrawList::setView(const Rect& world) {
    // Pixels per unit. An empty view gives 0, which puts all points of a mesh on the picture's
    // border, where draw() takes them as unseen.
    scale_ = {world.width > 0 ? size_.x / world.width : 0, world.height > 0 ? size_.y / world.height : 0};
    origin_ = world.min();
}

void DrawList::fill(const Color& color) {
    if (color.a <= 0) return;
    if (color.a >= 1) hideAll();
    // The batch has to be chosen before the indices are added, because it starts at the present
    // end of indices_.
    use(nullptr, 0);
    const auto first = static_cast<std::uint32_t>(vertices_.size());
    const std::uint32_t pixel = packed(color, false);
    for (const Vec2 corner : {Vec2{0, 0}, Vec2{size_.x, 0}, size_, Vec2{0, size_.y}}) {
        vertices_.push_back({corner.x, corner.y, pixel, 0, 0});
    }
    for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices_.push_back(first + corner);
}

float DrawList::pixelsPerUnit(const Transform3& place) const {
    // Measured along the y axis of the place alone: an axis of length 2 at 50 pixels per unit
    // gives 100.
    return Vec2{place.axisY.x * scale_.x, place.axisY.y * scale_.y}.length();
}

Transform3 DrawList::snapped(Transform3 place) const {
    if (scale_.x == 0 || scale_.y == 0) return place;
    const float x = (place.origin.x - origin_.x) * scale_.x, y = (place.origin.y - origin_.y) * scale_.y;
    // The distance to the nearest whole pixel, turned back into units. At 50 pixels per unit, an
    // origin 1.013 from the view's edge lies at 50.65 and moves by 0.007 to reach 51.
    place.origin.x += (std::round(x) - x) / scale_.x;
    place.origin.y += (std::round(y) - y) / scale_.y;
    return place;
}

void DrawList::draw(const Mesh& mesh, const Transform3& place, const Color& color, const Material* material,
                    const Rect* clip) {
    if (mesh.isEmpty() || color.a <= 0) return;
    // The world's y points up and the picture's down, hence the minus signs here and the
    // subtraction from the height below.
    const Vec2 x{place.axisX.x * scale_.x, -place.axisX.y * scale_.y};
    const Vec2 y{place.axisY.x * scale_.x, -place.axisY.y * scale_.y};
    const Vec2 origin{(place.origin.x - origin_.x) * scale_.x,
                      size_.y - (place.origin.y - origin_.y) * scale_.y};

    // The mesh's indices count from 0, so this is added to each. All its vertices are placed
    // before any part is coloured, since the bounds decide whether it is drawn at all.
    const auto first = static_cast<std::uint32_t>(vertices_.size());
    vertices_.resize(first + mesh.vertices.size());
    Vertex* target = vertices_.data() + first;
    Area bounds{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const Mesh::Vertex& vertex : mesh.vertices) {
        Vec2 point = origin + x * vertex.position.x + y * vertex.position.y;
        if (vertex.edge != Vec2{}) {
            const Vec2 outwards = x * vertex.edge.x + y * vertex.edge.y;
            const float length = outwards.length();
            // The edge gives its direction in the mesh's units but its length in pixels: one of
            // 0.5 moves the point by half a pixel at any scale, which keeps soft edges equally
            // wide.
            if (length > 0) point += outwards * (vertex.edge.length() / length);
        }
        bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y),
                  std::max(bounds.right, point.x), std::max(bounds.bottom, point.y)};
        *target++ = {point.x, point.y, 0, vertex.uv.x, vertex.uv.y};
    }

    Area visible{0, 0, size_.x, size_.y};
    if (clip) {
        // The upper side comes from the clip's largest y, again because y is turned over.
        visible = {(clip->x - origin_.x) * scale_.x, size_.y - (clip->max().y - origin_.y) * scale_.y,
                   (clip->max().x - origin_.x) * scale_.x, size_.y - (clip->y - origin_.y) * scale_.y};
    }
    // Also false for places that aren't numbers.
    const bool isSeen =
        bounds.left < std::min(visible.right, size_.x) && bounds.right > std::max(visible.left, 0.f) &&
        bounds.top < std::min(visible.bottom, size_.y) && bounds.bottom > std::max(visible.top, 0.f);
    if (!isSeen) {
        vertices_.resize(first);
        return;
    }
    // What reaches far beyond the picture is cut too: painters count in numbers of limited size.
    constexpr float far = 10000;
    const bool isHuge = bounds.left < -far || bounds.top < -far || bounds.right > size_.x + far ||
                        bounds.bottom > size_.y + far;
    const bool isCut = isHuge || (clip && (bounds.left < visible.left || bounds.right > visible.right ||
                                           bounds.top < visible.top || bounds.bottom > visible.bottom));

    const ColorFilter filter = ColorFilter::of(material);
    // A mesh without parts goes through the loop once, with the values of a default Part.
    for (std::size_t i = 0; i < std::max<std::size_t>(1, mesh.parts.size()); ++i) {
        static const Mesh::Part plain;
        const Mesh::Part& part = mesh.parts.empty() ? plain : mesh.parts[i];
        if (part.texture.isLost()) continue;
        const bool isLast = i + 1 >= mesh.parts.size();
        // A part ends where the next one begins, so parts have to be in the order of their
        // vertices and indices.
        const std::size_t endVertex = isLast ? mesh.vertices.size() : mesh.parts[i + 1].firstVertex;
        const std::size_t endIndex = isLast ? mesh.indices.size() : mesh.parts[i + 1].firstIndex;

        // Parts with another tint keep their own colours and take only the transparency.
        const Color own = part.tint == Mesh::Tint::Color ? color : Color::white().withAlpha(color.a);
        Color last = Color::clear();
        std::uint32_t lastPacked = 0;
        for (std::size_t v = part.firstVertex; v < endVertex; ++v) {
            // Neighbouring vertices often share a colour, and this filters and packs it once for
            // the whole run.
            if (mesh.vertices[v].color != last) {
                last = mesh.vertices[v].color;
                lastPacked = packed(filter ? filter.apply(last * own) : last * own, part.isAdded);
            }
            vertices_[first + v].color = lastPacked;
        }

        const std::span indices(mesh.indices.data() + part.firstIndex, endIndex - part.firstIndex);
        const AssetPtr<Texture> texture =
            filter ? FilteredTextures::current().get(part.texture, filter) : part.texture;
        constexpr std::size_t mostVertices = 8;  // of a rectangle
        if (!texture && !isCut && mesh.vertices.size() <= mostVertices &&
            fillsPicture(std::span(vertices_).subspan(first), size_)) {
            // This has to come before use(), or the shape's own batch would be removed with the
            // others.
            hideAll();
        }
        // The level is measured on the uncut triangles, so it doesn't change when a shape slides
        // under the edge of its clip.
        use(texture, levelFor(texture.get(), indices, first));
        if (isCut) {
            for (std::size_t t = 0; t + 2 < indices.size(); t += 3) {
                addClipped(first + indices[t], first + indices[t + 1], first + indices[t + 2], visible);
            }
        } else {
            const std::size_t start = indices_.size();
            indices_.resize(start + indices.size());
            std::transform(indices.begin(), indices.end(),
                           indices_.begin() + static_cast<std::ptrdiff_t>(start),
                           [=](std::uint32_t index) { return first + index; });
        }
    }
}

void DrawList::hideAll() {
    // Textured batches move to hidden_, so that their textures and levels stay known until the
    // next begin(). The vertices stay as well: draw() has placed those of the present shape
    // already and counts on their positions in the list.
    std::copy_if(batches_.begin(), batches_.end(), std::back_inserter(hidden_),
                 [](const Batch& batch) { return static_cast<bool>(batch.texture); });
    batches_.clear();
    indices_.clear();
}

void DrawList::use(const AssetPtr<Texture>& texture, int level) {
    if (!batches_.empty()) {
        Batch& last = batches_.back();
        if (last.texture == texture && last.level == level) return;
        // The last batch got no indices, for instance because all its triangles were cut away. It
        // is taken over, so that no empty one is left between others.
        if (last.firstIndex == indices_.size()) {
            last = {texture, level, last.firstIndex};
            return;
        }
    }
    batches_.push_back({texture, level, static_cast<std::uint32_t>(indices_.size())});
}

// The smallest bitmap that still has about a pixel for each one of the screen.
int DrawList::levelFor(const Texture* texture, std::span<const std::uint32_t> indices,
                       std::uint32_t firstVertex) const {
    if (!texture) return 0;
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vertex &a = vertices_[firstVertex + indices[i]], &b = vertices_[firstVertex + indices[i + 1]],
                     &c = vertices_[firstVertex + indices[i + 2]];
        // Twice the triangle's area on the screen; the next value is twice its area in pixels of
        // the texture, so the factor cancels out in the quotient.
        const float shown = std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
        const float source = std::abs((b.u - a.u) * (c.v - a.v) - (b.v - a.v) * (c.u - a.u)) *
                             texture->size().x * texture->size().y;
        // Triangles without area, on the screen or in the texture, say nothing about the scale.
        // The first one that has both decides for all.
        if (shown < 0.01f || source < 0.01f) continue;
        // Each level quarters the area, hence the half of the logarithm. A texture of 256 by 256
        // shown at 64 by 64 has a quotient of 16, which gives 2.35 and so level 2. The 0.35 makes
        // level 1 begin at about 1.57 texture pixels per screen pixel along a side.
        return std::clamp(static_cast<int>(std::log2(source / shown) / 2 + 0.35f), 0, 6);
    }
    return 0;
}

// Cuts a triangle at the four sides, one after the other.
void DrawList::addClipped(std::uint32_t a, std::uint32_t b, std::uint32_t c, const Area& clip) {
    // Each of the four cuts adds at most one corner to the triangle's three, so 7 are the most.
    constexpr std::size_t most = 8;
    Vertex polygon[most] = {vertices_[a], vertices_[b], vertices_[c]}, kept[most];
    std::size_t count = 3;
    bool isWhole = true;
    for (int side = 0; side < 4 && count > 0; ++side) {
        // The distance to the present side, negative beyond it.
        const auto inside = [&](const Vertex& vertex) {
            switch (side) {
                case 0:
                    return vertex.x - clip.left;
                case 1:
                    return clip.right - vertex.x;
                case 2:
                    return vertex.y - clip.top;
                default:
                    return clip.bottom - vertex.y;
            }
        };
        std::size_t left = 0;
        for (std::size_t i = 0; i < count; ++i) {
            const Vertex &from = polygon[i], &to = polygon[(i + 1) % count];
            const float before = inside(from), after = inside(to);
            if (before >= 0) kept[left++] = from;
            if ((before >= 0) != (after >= 0)) {
                // The signs differ here, so the divisor is never 0. From 3 inside to 1 beyond, the
                // cut lies at 3 / 4 of the way.
                kept[left++] = between(from, to, before / (before - after));
                isWhole = false;
            }
        }
        std::copy(kept, kept + left, polygon);
        count = left;
    }
    if (count < 3) return;
    // No side was crossed, so the triangle can use the vertices that it has and needs no new ones.
    if (isWhole) {
        indices_.insert(indices_.end(), {a, b, c});
        return;
    }
    const auto first = static_cast<std::uint32_t>(vertices_.size());
    vertices_.insert(vertices_.end(), polygon, polygon + count);
    // A fan around the first corner, which works because a cut triangle stays convex: 5 corners
    // give the triangles 0 1 2, 0 2 3 and 0 3 4.
    for (std::uint32_t i = 1; i + 1 < count; ++i)
        indices_.insert(indices_.end(), {first, first + i, first + i + 1});
}

std::span<const std::uint32_t> DrawList::indicesOf(std::size_t batch) const {
    const std::size_t first = batches_[batch].firstIndex;
    // Batches store only their start. With starts at 0 and 6 and 18 indices in all, the second one
    // has 12. The span points into indices_, so it holds only until the list is changed.
    const std::size_t end = batch + 1 < batches_.size() ? batches_[batch + 1].firstIndex : indices_.size();
    return {indices_.data() + first, end - first};
}

}  // namespace engine
