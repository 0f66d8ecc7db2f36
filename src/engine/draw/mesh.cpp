/*
 * Builds the vertices and indices of shapes and lines, grouped into parts by texture and way of
 * drawing. Polygons and lines get a soft edge: two vertices share a place on it, one opaque and
 * one transparent, and carry opposite offsets in pixels between which the colour fades. `addDisc`
 * and `addRoundedRect` compute an outline and leave the rest to `addPolygon`. Shapes append to
 * what the mesh holds, so `use` goes before the shapes it is meant for.
 */
#include "engine/draw/mesh.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr int circleSteps = 48;

Vec2 normalOf(Vec2 from, Vec2 to) {
    const Vec2 along = to - from;
    const float length = along.length();
    // Points to the right of the direction: for (1, 0) it is (0, -1). Two equal points give a zero
    // normal instead of a division by 0.
    return length > 0 ? Vec2{along.y, -along.x} / length : Vec2{};
}

// Where the edges along two normals meet when both are moved outwards by 1.
Vec2 miter(Vec2 a, Vec2 b) {
    // For a right angle, (0, -1) and (1, 0), the fold is 1 and the result (1, -1), which is 1 away
    // from both edges. The limit of 0.25 keeps the result below 2.9 in length and avoids dividing
    // by 0 when the normals are opposite.
    const float fold = 1 + a.x * b.x + a.y * b.y;
    return (a + b) / std::max(fold, 0.25f);
}

Vec2 onCircle(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

void Mesh::clear() {
    vertices.clear();
    indices.clear();
    parts.clear();
}

Rect Mesh::bounds() const {
    if (vertices.empty()) return {};
    // Starts at a vertex and not at 0, which would pull the origin into the bounds. The pixel
    // offsets of soft edges aren't counted.
    Vec2 low = vertices.front().position, high = low;
    for (const Vertex& vertex : vertices) {
        low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
        high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Mesh::use(AssetPtr<Texture> texture, Tint tint, bool isAdded) {
    if (!parts.empty()) {
        const Part& last = parts.back();
        // Only the last part can be continued, since new indices are appended at the end.
        if (last.texture == texture && last.tint == tint && last.isAdded == isAdded) return;
    }
    parts.push_back({std::move(texture), tint, isAdded, static_cast<std::uint32_t>(vertices.size()),
                     static_cast<std::uint32_t>(indices.size())});
}

void Mesh::addQuad(const Vec2 (&corners)[4], const Rect& uv, const Color& color) {
    // Corners are taken from the lower left over the upper left and upper right to the lower
    // right. The upper ones get uv.y, as texture coordinates grow downwards.
    const float right = uv.x + uv.width, below = uv.y + uv.height;
    const std::uint32_t first = add({corners[0], {uv.x, below}, color, {}});
    add({corners[1], {uv.x, uv.y}, color, {}});
    add({corners[2], {right, uv.y}, color, {}});
    add({corners[3], {right, below}, color, {}});
    addTriangle(first, first + 1, first + 2);
    addTriangle(first, first + 2, first + 3);
}

void Mesh::addRect(const Rect& rect, const Rect& uv, const Color& color) {
    const Vec2 low = rect.min(), high = rect.max();
    addQuad({low, {low.x, high.y}, high, {high.x, low.y}}, uv, color);
}

void Mesh::addPolygon(std::span<const Vec2> points, const Color& color) {
    const std::size_t count = points.size();
    if (count < 3) return;
    float area = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 a = points[i], b = points[(i + 1) % count];
        // Adds up to twice the area, positive when the points run counterclockwise. The normals
        // then face outwards; for the other direction the negative factor below turns them round.
        area += a.x * b.y - b.x * a.y;
    }
    const float outwards = area < 0 ? -0.5f : 0.5f;  // half a pixel to each side of the edge
    const auto first = static_cast<std::uint32_t>(vertices.size());
    Vec2 before = normalOf(points[count - 1], points[0]);
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 next = normalOf(points[i], points[(i + 1) % count]);
        const Vec2 edge = miter(before, next) * outwards;
        // Point i owns two vertices: the opaque inner one at first + 2 * i and the transparent
        // outer one right after it.
        add({points[i], {}, color, -edge});
        add({points[i], {}, color.withAlpha(0), edge});
        before = next;
    }
    const auto total = static_cast<std::uint32_t>(count);
    for (std::uint32_t i = 0; i < total; ++i) {
        const std::uint32_t a = first + 2 * i, b = first + 2 * ((i + 1) % total);
        // The inside is a fan: four points give (0, 2, 4) and (0, 4, 6), counted from `first`. It
        // needs an outline that its first point sees in full, such as a convex one. The two
        // triangles below are the soft edge along one side.
        if (i >= 1 && i + 1 < total) addTriangle(first, a, b);
        addTriangle(a, a + 1, b + 1);
        addTriangle(a, b + 1, b);
    }
}

void Mesh::addDisc(Vec2 center, float radius, const Color& color) {
    Vec2 points[circleSteps];
    for (int i = 0; i < circleSteps; ++i) {
        points[i] = center + onCircle(2 * pi * static_cast<float>(i) / circleSteps) * radius;
    }
    addPolygon(points, color);
}

void Mesh::addRoundedRect(const Rect& rect, float radius, const Color& color) {
    constexpr int steps = circleSteps / 4;
    // Two radii have to fit into the shorter side: 30 in a 100 x 40 rectangle becomes 20.
    radius = std::clamp(radius, 0.f, std::min(rect.width, rect.height) / 2);
    if (radius == 0) {
        const Vec2 low = rect.min(), high = rect.max();
        return addPolygon(std::array{low, Vec2{high.x, low.y}, high, Vec2{low.x, high.y}}, color);
    }
    std::vector<Vec2> points;
    const Vec2 inner = rect.size() / 2 - Vec2{radius, radius};
    for (int corner = 0; corner < 4; ++corner) {
        const Vec2 side{corner == 0 || corner == 3 ? 1.f : -1.f, corner < 2 ? 1.f : -1.f};
        // Both ends of the quarter circle are included, 13 points for a corner. The straight sides
        // arise between the last point of one corner and the first of the next, counterclockwise
        // from the upper right.
        for (int i = 0; i <= steps; ++i) {
            const float angle = pi / 2 * (static_cast<float>(corner) + static_cast<float>(i) / steps);
            points.push_back(rect.center() + inner * side + onCircle(angle) * radius);
        }
    }
    addPolygon(points, color);
}

// A line is a row of ribs across it, each with a soft edge at both ends. A sharp bend gets several ribs that
// share their inner end.
void Mesh::addLine(std::span<const Vec2> points, float width, const Color& color, bool closed) {
    std::vector<Vec2> path;
    for (const Vec2 point : points) {
        // Points within a thousandth of the width of the one before are dropped, as a normal needs
        // two distinct points.
        if (path.empty() || (point - path.back()).length() > width * 1e-3f) path.push_back(point);
    }
    // A closed line returns to its start by itself, so a last point that repeats the first is
    // dropped.
    if (closed && path.size() > 1 && (path.back() - path.front()).length() <= width * 1e-3f) path.pop_back();
    const std::size_t count = path.size();
    const float half = width / 2;
    if (count < 2) {
        if (count == 1) addDisc(path[0], half, color);
        return;
    }

    const auto first = static_cast<std::uint32_t>(vertices.size());
    // `left` and `right` count from the middle, in halves of the width.
    const auto addRib = [&](Vec2 middle, Vec2 left, Vec2 right) {
        // The order of these four must stay: the triangles at the end join vertices by their place
        // in the rib.
        add({middle + left * half, {}, color.withAlpha(0), left * 0.5f});
        add({middle + left * half, {}, color, left * -0.5f});
        add({middle + right * half, {}, color, right * -0.5f});
        add({middle + right * half, {}, color.withAlpha(0), right * 0.5f});
    };
    const auto addCap = [&](Vec2 end, Vec2 normal, bool isStart) {
        // Ribs that close like a fan: from the tip to the full width, or back.
        constexpr int steps = 8;
        const Vec2 outwards = isStart ? Vec2{normal.y, -normal.x} : Vec2{-normal.y, normal.x};
        for (int i = 0; i < steps; ++i) {
            // Eight angles from 0, the tip, to 78.75 degrees, and in reverse at the other end. The
            // rib at 90 degrees, of full width, is the one the loop below adds for the end point.
            const float angle = pi / 2 * static_cast<float>(isStart ? i : steps - 1 - i) / steps;
            const Vec2 forward = outwards * std::cos(angle), aside = normal * std::sin(angle);
            addRib(end, forward - aside, forward + aside);
        }
    };

    if (!closed) addCap(path[0], normalOf(path[0], path[1]), true);
    // A closed line visits its first point once more, so that the strip comes back to where it
    // began.
    for (std::size_t i = 0; i < count + (closed ? 1 : 0); ++i) {
        const Vec2 point = path[i % count];
        const bool isEnd = !closed && (i == 0 || i + 1 == count);
        const Vec2 last = path[(i + count - 1) % count], next = path[(i + 1) % count];
        const Vec2 in = i == 0 && !closed ? normalOf(point, next) : normalOf(last, point);
        const Vec2 out = isEnd && i > 0 ? in : normalOf(point, next);
        const float cosine = in.x * out.x + in.y * out.y, turn = in.x * out.y - in.y * out.x;
        const Vec2 middle = miter(in, out);
        // Up to about 26 degrees, a cosine of 0.9, one slanted rib is enough for the bend.
        if (isEnd || cosine > 0.9f) {
            addRib(point, -middle, middle);
            continue;
        }
        // Turning left, the right side is the outer one.
        const float from = std::atan2(in.y, in.x);
        const float angle = std::atan2(turn, cosine);
        // Keeps the steps to about 18 degrees at most: a bend of 60 degrees gives 3 + 1 = 4 steps
        // of 15 degrees, and so 5 ribs.
        const int steps = std::max(2, static_cast<int>(std::abs(angle) / (pi / 10)) + 1);
        const float outer = turn > 0 ? 1.f : -1.f;
        // Not beyond the shorter neighbour, or the line would fold.
        const float reach = std::min((point - last).length(), (next - point).length()) / half;
        // With a width of 10 and a neighbour 3 away, `reach` is 3 / 5 = 0.6. In a right-angled
        // bend `middle` is 1.41 long and is cut to 0.6, so the inner end stays 3 away from the
        // point.
        const Vec2 inner = middle * (-outer * std::min(1.f, reach / std::max(middle.length(), 0.01f)));
        for (int step = 0; step <= steps; ++step) {
            const Vec2 spoke =
                onCircle(from + angle * static_cast<float>(step) / static_cast<float>(steps)) * outer;
            if (outer > 0) {
                addRib(point, inner, spoke);
            } else {
                addRib(point, spoke, inner);
            }
        }
    }
    if (!closed) addCap(path[count - 1], normalOf(path[count - 2], path[count - 1]), false);

    const auto end = static_cast<std::uint32_t>(vertices.size());
    // Three bands of two triangles, soft, full and soft, join a rib to the next one. The last rib
    // has no next one, so the loop ends before it.
    for (std::uint32_t rib = first; rib + 4 < end; rib += 4) {
        for (std::uint32_t side = rib; side < rib + 3; ++side) {
            addTriangle(side, side + 1, side + 5);
            addTriangle(side, side + 5, side + 4);
        }
    }
}

}  // namespace engine
