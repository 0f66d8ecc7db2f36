/*
 * Covers a rectangle with a sprite by cutting both into columns and rows. cut() does this along
 * one axis: the low border, the middle, stretched or repeated, and the high border. addSliced()
 * calls it once for each axis and adds a rectangle wherever a row crosses a column, so a stretched
 * sprite with all four borders gives up to 3 x 3 = 9.
 */
#include "engine/draw/slices.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

// A stretch of the rectangle and what it shows of the picture.
struct Piece {
    float from, size, uv, uvSize;
};

// `low`, `middle` and `high` are the picture's parts in pixels; `total` is the room.
std::vector<Piece> cut(float start, float total, float low, float middle, float high, float scale, float uv,
                       float uvSize, bool tiles) {
    const float pixels = low + middle + high;
    if (pixels <= 0) return {};
    const float uvPerPixel = uvSize / pixels;
    // Borders of 20 and 30 pixels at scale 1 need 50; in a room of 25 the scale becomes 0.5, they
    // take 10 and 15, and no middle is left.
    if ((low + high) * scale > total && low + high > 0) scale = total / (low + high);
    std::vector<Piece> pieces;
    if (low > 0) pieces.push_back({start, low * scale, uv, low * uvPerPixel});
    const float inner = total - (low + high) * scale, uvInner = uv + low * uvPerPixel;
    // The lower limit keeps the loop below moving forward when the scale is tiny or zero.
    const float tile = tiles ? std::max(middle * scale, 1e-3f) : inner;
    constexpr int mostTiles = 200;
    int count = 0;
    for (float done = 0; done < inner - 1e-3f && middle > 0; done += tile) {
        // The last tile allowed takes all the room that is left, which limits the size of the mesh
        // without leaving a gap.
        const float size = ++count == mostTiles ? inner - done : std::min(tile, inner - done);
        // A tile that doesn't fit is cut, not squeezed: a room of 25 with tiles of 10 gives 10, 10
        // and 5, and the last shows half of the middle.
        pieces.push_back({start + low * scale + done, size, uvInner,
                          middle * uvPerPixel * (tiles ? std::min(1.f, size / tile) : 1)});
        if (count == mostTiles) break;
    }
    if (high > 0) {
        pieces.push_back(
            {start + total - high * scale, high * scale, uv + uvSize - high * uvPerPixel, high * uvPerPixel});
    }
    return pieces;
}

}  // namespace

void addSliced(Mesh& mesh, const Sprite& sprite, const Rect& rect, float unitsPerPixel, const Color& color,
               bool tiles) {
    const Border& border = sprite.border();
    const Vec2 size = sprite.part().size();
    const Rect uv = sprite.uv();
    const std::vector<Piece> columns =
        cut(rect.x, rect.width, border.left, size.x - border.left - border.right, border.right, unitsPerPixel,
            uv.x, uv.width, tiles);
    // Textures count from above, rectangles from below.
    const std::vector<Piece> rows = cut(0, rect.height, border.top, size.y - border.top - border.bottom,
                                        border.bottom, unitsPerPixel, uv.y, uv.height, tiles);
    for (const Piece& row : rows) {
        for (const Piece& column : columns) {
            // Rows are measured downwards from the top edge: in a rectangle from 0 to 100, a top
            // row of 10 lies from 90 to 100.
            mesh.addRect({column.from, rect.max().y - row.from - row.size, column.size, row.size},
                         {column.uv, row.uv, column.uvSize, row.uvSize}, color);
        }
    }
}

}  // namespace engine
