/*
 * Packs 32-bit pixels with Zstandard behind a 16-byte head and reads them back in two steps.
 * sizeOfPackedPixels checks the mark and tells how much room is needed, then unpackPixels fills
 * that room. unpackPixels doesn't look at the head itself, so it needs bytes that
 * sizeOfPackedPixels has accepted.
 */
#include "engine/draw/packed_pixels.h"

#include <zstd.h>

#include <stdexcept>

namespace engine {
namespace {

// Then width, height, and the packed bytes; all numbers are little-endian.
constexpr std::string_view mark("\x89PIXELS\n", 8);
constexpr std::size_t headSize = 16;

}  // namespace

std::string packPixels(int width, int height, const std::uint32_t* pixels) {
    // The next levels take six times as long for a thirtieth of the size.
    constexpr int level = 9;
    const std::size_t size = static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4;
    std::string file(mark);
    for (const int side : {width, height}) {
        for (int shift = 0; shift < 32; shift += 8) file += static_cast<char>(side >> shift);
    }
    // Zstandard needs room for its worst case, as the packed size is known only afterwards; the
    // surplus is cut off below.
    file.resize(headSize + ZSTD_compressBound(size));
    const std::size_t packed =
        ZSTD_compress(file.data() + headSize, file.size() - headSize, pixels, size, level);
    if (ZSTD_isError(packed)) throw std::runtime_error(ZSTD_getErrorName(packed));
    file.resize(headSize + packed);
    return file;
}

std::optional<std::pair<int, int>> sizeOfPackedPixels(std::string_view bytes) {
    if (bytes.size() < headSize || !bytes.starts_with(mark)) return std::nullopt;
    const auto number = [&](std::size_t place) {
        std::uint32_t value = 0;
        // From the last byte to the first: 2c 01 00 00 gives 300.
        for (std::size_t i = 4; i-- > 0;) value = value << 8 | static_cast<unsigned char>(bytes[place + i]);
        // Without the top bit no side can come out negative.
        return static_cast<int>(value & INT32_MAX);
    };
    return std::pair(number(8), number(12));
}

bool unpackPixels(std::string_view bytes, std::uint32_t* pixels, std::size_t count) {
    return ZSTD_decompress(pixels, count * 4, bytes.data() + headSize, bytes.size() - headSize) == count * 4;
}

}  // namespace engine
