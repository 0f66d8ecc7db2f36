#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Pictures whose pixels are packed for graphics chips: 4 by 4 of them in a block of 8 or 16 bytes.

namespace Kestrova::Assets {

// Red, green, blue and alpha, not multiplied; the top row first.
using PixelBlock = std::array<std::array<std::uint8_t, 4>, 16>;

struct BlockFormat {
    // As files number it. Where `HasSrgb` is set, the next number is the same with colours for screens.
    std::uint32_t Number;
    bool HasSrgb;
    std::size_t Size;
    void (*Unpack)(const std::uint8_t* bytes, PixelBlock& pixels);
};

// None for a format that isn't read here: signed and floating-point colours, BC7 and ASTC.
const BlockFormat* FindBlockFormat(std::uint32_t number);

}  // namespace Kestrova::Assets
