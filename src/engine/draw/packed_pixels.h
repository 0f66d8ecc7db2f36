#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

// Pictures as the build packs them: pixels just as a Bitmap holds them, by Zstandard. They are read fifteen times as
// fast as PNG files. The program that draws the pictures compiles this file, too.

namespace engine {

std::string packPixels(int width, int height, const std::uint32_t* pixels);
// Width and height, from the first 16 bytes. None when these are no packed pixels.
std::optional<std::pair<int, int>> sizeOfPackedPixels(std::string_view bytes);
// To where all of them have room. False when the file is damaged.
bool unpackPixels(std::string_view bytes, std::uint32_t* pixels, std::size_t count);

}  // namespace engine
