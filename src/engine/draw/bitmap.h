#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/geometry.h"

namespace engine {

// Pixels in memory, the top row first: red, green, blue and alpha from the lowest byte up. The colours are
// multiplied by the alpha, so that soft edges stay clean when a picture is scaled or drawn over another.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;

    Bitmap() = default;
    Bitmap(int w, int h)
        : width(w), height(h), pixels(static_cast<std::size_t>(w) * static_cast<std::size_t>(h)) {}

    bool isEmpty() const { return pixels.empty(); }
    std::uint32_t* row(int y) {
        return pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
    }
    const std::uint32_t* row(int y) const { return const_cast<Bitmap*>(this)->row(y); }
    // Counted from the upper left corner; not multiplied.
    Color color(int x, int y) const;

    // Width and height as the file states them; the first 24 bytes are enough but for JPEG.
    static std::optional<std::pair<int, int>> sizeOf(std::string_view bytes);
    // Packed pixels, PNG or JPEG. None when the bytes are none of them, or the picture is larger than `largest` on a side.
    static std::optional<Bitmap> decode(std::string_view bytes, int largest = 4096);
    std::string toPng() const;
    // Half as wide and high, for pictures that are shown small.
    Bitmap halved() const;
};

}  // namespace engine
