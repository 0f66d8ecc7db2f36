/*
 * Turns the bytes of a KTX2 file into a bitmap whose colours are multiplied by their alpha.
 * DecodeKtx2 checks the header, the sizes and the range of the data first, unpacks the data if
 * need be, and then hands a bare pointer to ReadBlocks or ReadPlain. Those two check no bounds, so
 * the comparison with the computed size must come before them.
 */
#include "data/images/ktx2.h"

#include <zlib.h>
#include <zstd.h>

#include <algorithm>

#include "data/images/pixel_blocks.h"
#include "engine/base/error.h"

namespace Kestrova::Assets {
namespace {

using engine::Bitmap;
using engine::Error;

// How a file's pixels are packed, as it names it.
enum class Packing { None = 0, BasisLz = 1, Zstandard = 2, Zlib = 3 };

// Empty when there aren't as many bytes as there should be.
std::string Unpacked(std::string_view packed, Packing packing, std::size_t size) {
    std::string pixels(size, '\0');
    std::size_t length = 0;
    if (packing == Packing::Zstandard) {
        // On failure this returns an error code near the top of size_t, which can't equal the
        // size, so the comparison below catches it too.
        length = ZSTD_decompress(pixels.data(), size, packed.data(), packed.size());
    } else {
        // Goes in as the room there is and comes out as the bytes written.
        uLongf written = size;
        const auto* source = reinterpret_cast<const Bytef*>(packed.data());
        if (uncompress(reinterpret_cast<Bytef*>(pixels.data()), &written, source, packed.size()) == Z_OK)
            length = written;
    }
    return length == size ? pixels : std::string();
}

// Adding 127 rounds to the nearest: 200 at alpha 128 gives 25727 / 255 = 100. At alpha 255 a
// channel keeps its value. Red ends up in the lowest byte, alpha in the highest.
std::uint32_t Multiplied(const std::uint8_t* color, std::uint32_t alpha) {
    const auto shaded = [alpha](std::uint32_t channel) { return (channel * alpha + 127) / 255; };
    return shaded(color[0]) | shaded(color[1]) << 8 | shaded(color[2]) << 16 | alpha << 24;
}

void ReadPlain(const std::uint8_t* source, bool hasAlpha, Bitmap& bitmap) {
    for (std::uint32_t& pixel : bitmap.pixels) {
        pixel = Multiplied(source, hasAlpha ? source[3] : 255);
        source += hasAlpha ? 4 : 3;
    }
}

// At the right and lower edge, a block may reach beyond the picture.
void ReadBlocks(const std::uint8_t* source, const BlockFormat& format, Bitmap& bitmap) {
    for (int top = 0; top < bitmap.height; top += 4) {
        for (int left = 0; left < bitmap.width; left += 4, source += format.Size) {
            PixelBlock pixels;
            // Some formats write only red, or red and green, and some never touch alpha. What they
            // leave out must be black and opaque, not left over from the block before.
            pixels.fill({0, 0, 0, 255});
            format.Unpack(source, pixels);
            for (int y = 0; y < std::min(4, bitmap.height - top); ++y) {
                for (int x = 0; x < std::min(4, bitmap.width - left); ++x) {
                    const auto& pixel = pixels[static_cast<std::size_t>(4 * y + x)];
                    bitmap.row(top + y)[left + x] = Multiplied(pixel.data(), pixel[3]);
                }
            }
        }
    }
}

}  // namespace

Bitmap DecodeKtx2(std::string_view bytes, const std::string& name) {
    constexpr std::string_view identifier("\xABKTX 20\xBB\r\n\x1A\n", 12);
    constexpr std::uint64_t largest = 4096;
    // Reads a little-endian number from its last byte to its first, so the bytes 0, 1 give 256. It
    // checks no bounds: the furthest read ends at byte 96, within the 104 demanded below.
    const auto number = [&](std::size_t offset, int size) {
        std::uint64_t value = 0;
        for (int i = size; i-- > 0;) value = value << 8 | static_cast<unsigned char>(bytes[offset + i]);
        return value;
    };
    const auto problem = [&](const char* code) {
        return Error::invalidOperation("Unable to load texture " + name + " " + code);
    };
    if (bytes.size() < 104 || !bytes.starts_with(identifier)) throw problem("UnknownFileFormat");
    const std::uint64_t format = number(12, 4), width = number(20, 4), height = number(24, 4),
                        packing = number(44, 4), start = number(80, 8), length = number(88, 8);
    const bool hasAlpha = format == 37 || format == 43;  // for linear colours and for those of screens
    const bool isPlain = hasAlpha || format == 23 || format == 29;
    const BlockFormat* blocks = FindBlockFormat(static_cast<std::uint32_t>(format));
    // The two codings that any graphics chip's blocks can be made from: no packaged library reads them.
    if (static_cast<Packing>(packing) == Packing::BasisLz) throw problem("UnsupportedFormat (ETC1S/BasisLZ)");
    // Format 0 is neither plain nor a block format, so the general check below would hide this
    // more exact message.
    if (format == 0) throw problem("UnsupportedFormat (UASTC)");
    if ((!isPlain && !blocks) || packing > 3) throw problem("UnsupportedFormat");
    if (width == 0 || height == 0 || width > largest || height > largest) throw problem("InvalidSize");
    // Compared by subtraction because start + length could overflow; the first test keeps the
    // subtraction from wrapping.
    if (start > bytes.size() || length > bytes.size() - start) throw problem("FileDataError");

    // Blocks are rounded up: 10 by 6 pixels take 3 * 2 = 6 blocks, or 48 bytes at 8 bytes each.
    const std::size_t size =
        blocks ? (width + 3) / 4 * ((height + 3) / 4) * blocks->Size : width * height * (hasAlpha ? 4 : 3);
    std::string_view pixels = bytes.substr(start, length);
    // Owns the bytes that `pixels` views after unpacking, so it must live until the bitmap is
    // filled.
    std::string unpacked;
    if (packing != 0) pixels = unpacked = Unpacked(pixels, static_cast<Packing>(packing), size);
    // The size is at least 1 here, so the empty string from a failed unpacking ends here as well.
    // Unpacked files may have bytes to spare.
    if (pixels.size() < size) throw problem("FileDataError");
    Bitmap bitmap(static_cast<int>(width), static_cast<int>(height));
    const auto* source = reinterpret_cast<const std::uint8_t*>(pixels.data());
    if (blocks) {
        ReadBlocks(source, *blocks, bitmap);
    } else {
        ReadPlain(source, hasAlpha, bitmap);
    }
    return bitmap;
}

}  // namespace Kestrova::Assets
