/*
 * Decodes PNG, JPEG and packed pixels into bitmaps, writes bitmaps as PNG, and halves them. A
 * pixel is 32 bits with red in the lowest byte and alpha in the highest, its colors already
 * multiplied by alpha; multiplied and divided convert at the borders, where PNG and Color want
 * plain colors. decode first asks sizeOf, which reads only headers, then makes a bitmap of that
 * size and lets the format's reader fill it. Data that can't be read gives none, while a failure
 * to write throws.
 */
#include "engine/draw/bitmap.h"

#include <stdio.h>
// The next one needs it.
#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <memory>

#include "engine/base/error.h"
#include "engine/draw/packed_pixels.h"

namespace engine {
namespace {

std::uint32_t byteAt(std::string_view bytes, std::size_t place) {
    // Without the cast, a byte such as 0xff would become a negative char and fill the upper bits.
    // The caller checks the range.
    return static_cast<unsigned char>(bytes[place]);
}

int bigEndian(std::string_view bytes, std::size_t place, int count) {
    std::uint32_t number = 0;
    for (int i = 0; i < count; ++i) number = number << 8 | byteAt(bytes, place + static_cast<std::size_t>(i));
    // Four bytes can hold more than an int, and the limit keeps such a size from turning negative.
    // The bytes 00 00 01 2C give 300.
    return static_cast<int>(std::min<std::uint32_t>(number, INT32_MAX));
}

bool isPng(std::string_view bytes) {
    // The first 24 bytes are the signature, the head of the first chunk, and then width and height
    // at 16 and 20, which sizeOf reads without another check.
    return bytes.starts_with("\x89PNG\r\n\x1a\n") && bytes.size() >= 24;
}

// A JPEG file is a row of marked pieces; one of them tells the size.
std::optional<std::pair<int, int>> jpegSize(std::string_view bytes) {
    if (!bytes.starts_with("\xff\xd8")) return std::nullopt;
    std::size_t place = 2;
    // The size needs nine bytes from the mark on: two for the mark, two for the length, one for
    // the precision, two for the height and two for the width.
    while (place + 9 <= bytes.size()) {
        if (byteAt(bytes, place) != 0xff) return std::nullopt;
        const std::uint32_t mark = byteAt(bytes, place + 1);
        // A mark may be preceded by any number of 0xff bytes as filling.
        if (mark == 0xff) {
            ++place;
            continue;
        }
        // These marks begin a frame, except the three left out, which lie in the same range but
        // carry other data. Height comes before width in the file, so the two are swapped.
        if (mark >= 0xc0 && mark <= 0xcf && mark != 0xc4 && mark != 0xc8 && mark != 0xcc) {
            return std::pair(bigEndian(bytes, place + 7, 2), bigEndian(bytes, place + 5, 2));
        }
        // The length counts its own two bytes but not the mark: a piece of length 16 at place 2
        // leads to 20. Even a length of 0 moves on, so the loop ends.
        place += 2 + static_cast<std::size_t>(bigEndian(bytes, place + 2, 2));
    }
    return std::nullopt;
}

std::uint32_t multiplied(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    if (alpha == 255) return pixel;
    std::uint32_t result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        // Divides by 255 with rounding, but without a division: 200 at alpha 128 gives 25728, then
        // (25728 + 100) >> 8 = 100.
        const std::uint32_t product = (pixel >> shift & 255) * alpha + 128;
        result |= (product + (product >> 8)) >> 8 << shift;
    }
    return result;
}

std::uint32_t divided(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    // Alpha 0 would divide by zero, and its color is lost anyway.
    if (alpha == 255 || alpha == 0) return pixel;
    std::uint32_t result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        // Rounding loses a little: the 100 that came from 200 at alpha 128 returns as 199. The
        // limit keeps a color greater than its alpha from spilling into the next byte.
        result |= std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha) << shift;
    }
    return result;
}

std::optional<Bitmap> decodePng(std::string_view bytes, int width, int height) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    // Frees what libpng holds on every way out.
    const std::unique_ptr<png_image, decltype(&png_image_free)> owner(&png, png_image_free);
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    // Width and height come from the same header that libpng reads, so the rows it writes fit. A
    // stride of 0 below means rows without gaps.
    Bitmap bitmap(width, height);
    if (!png_image_finish_read(&png, nullptr, bitmap.pixels.data(), 0, nullptr)) return std::nullopt;
    std::transform(bitmap.pixels.begin(), bitmap.pixels.end(), bitmap.pixels.begin(), multiplied);
    return bitmap;
}

std::optional<Bitmap> unpack(std::string_view bytes, int width, int height) {
    Bitmap bitmap(width, height);
    // The pixels stay as unpackPixels leaves them; nothing is multiplied here.
    if (!unpackPixels(bytes, bitmap.pixels.data(), bitmap.pixels.size())) return std::nullopt;
    return bitmap;
}

// For print, a picture may have four inks instead of three lights. Files with Adobe's mark count what is left of the paper.
std::uint32_t fromInks(std::uint32_t inks, bool isPaperCounted) {
    // From here on, 255 means no ink. Each light is then what its ink leaves, dimmed by black: 200
    // and 128 give 200 * 128 / 255 = 100.
    if (!isPaperCounted) inks = ~inks;
    std::uint32_t result = 0xff000000;
    for (int shift = 0; shift < 24; shift += 8) result |= (inks >> shift & 255) * (inks >> 24) / 255 << shift;
    return result;
}

struct JpegErrors {
    // Must stay the first member: error_exit gets a pointer to it and casts that to the whole
    // struct.
    jpeg_error_mgr calls;  // what libjpeg knows of it
    std::jmp_buf end;
};

// Into a bitmap of the right size. After an error, libjpeg mustn't go on: it leaves the function by a jump, so nothing in
// here has a destructor.
bool readJpeg(std::string_view bytes, Bitmap& bitmap) {
    jpeg_decompress_struct jpeg{};
    JpegErrors errors{};
    jpeg.err = jpeg_std_error(&errors.calls);
    errors.calls.output_message = [](j_common_ptr) {};
    // libjpeg's own handler would end the program.
    errors.calls.error_exit = [](j_common_ptr failed) {
        std::longjmp(reinterpret_cast<JpegErrors*>(failed->err)->end, 1);
    };
    // Has to be set before the first call that can fail. Since `jpeg` starts zeroed, destroying it
    // is allowed even if its creation failed.
    if (setjmp(errors.end) != 0) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    const bool hasInks = jpeg.num_components == 4, isPaperCounted = jpeg.saw_Adobe_marker;
    // Both formats take four bytes for a pixel, so rows go straight into the bitmap; inks are
    // turned into lights afterwards. The other case is opaque, so it needs no multiplying.
    jpeg.out_color_space = hasInks ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    // The bitmap's size came from jpegSize, not from libjpeg. If they differ, no row is read,
    // because it could reach beyond the bitmap.
    const bool fits = static_cast<int>(jpeg.output_width) == bitmap.width &&
                      static_cast<int>(jpeg.output_height) == bitmap.height;
    while (fits && jpeg.output_scanline < jpeg.output_height) {
        auto* row = reinterpret_cast<JSAMPROW>(bitmap.row(static_cast<int>(jpeg.output_scanline)));
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    // Also allowed before all rows are read, so it serves when the size doesn't fit.
    jpeg_destroy_decompress(&jpeg);
    if (hasInks) {
        for (std::uint32_t& pixel : bitmap.pixels) pixel = fromInks(pixel, isPaperCounted);
    }
    return fits;
}

std::optional<Bitmap> decodeJpeg(std::string_view bytes, int width, int height) {
    Bitmap bitmap(width, height);
    if (!readJpeg(bytes, bitmap)) return std::nullopt;
    return bitmap;
}

}  // namespace

std::optional<std::pair<int, int>> Bitmap::sizeOf(std::string_view bytes) {
    if (isPng(bytes)) return std::pair(bigEndian(bytes, 16, 4), bigEndian(bytes, 20, 4));
    if (const auto size = sizeOfPackedPixels(bytes)) return size;
    return jpegSize(bytes);
}

std::optional<Bitmap> Bitmap::decode(std::string_view bytes, int largest) {
    const auto size = sizeOf(bytes);
    // Checked before any pixel memory is taken, so a small file that claims a huge size costs
    // nothing. The limit is for the longer side.
    if (!size || size->first <= 0 || size->second <= 0 || std::max(size->first, size->second) > largest) {
        return std::nullopt;
    }
    if (isPng(bytes)) return decodePng(bytes, size->first, size->second);
    if (sizeOfPackedPixels(bytes)) return unpack(bytes, size->first, size->second);
    // sizeOf found a size and the other two formats are ruled out, so this is a JPEG.
    return decodeJpeg(bytes, size->first, size->second);
}

std::string Bitmap::toPng() const {
    std::vector<std::uint32_t> plain(pixels.size());
    std::transform(pixels.begin(), pixels.end(), plain.begin(), divided);
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(width);
    png.height = static_cast<png_uint_32>(height);
    png.format = PNG_FORMAT_RGBA;
    // An upper bound for the file. Writing puts the true length into `size`, and the string is
    // then cut to it.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, plain.data(), 0, nullptr))
        throw Error("A picture could not be written as PNG: " + std::string(png.message));
    file.resize(size);
    return file;
}

Color Bitmap::color(int x, int y) const {
    const std::uint32_t pixel = divided(row(y)[x]);
    return Color::fromBytes(static_cast<int>(pixel & 255), static_cast<int>(pixel >> 8 & 255),
                            static_cast<int>(pixel >> 16 & 255), static_cast<int>(pixel >> 24));
}

Bitmap Bitmap::halved() const {
    // An odd last row or column is dropped: a width of 5 gives 2. A side of 1 stays 1, and the
    // limits below then read its only row or column twice.
    Bitmap half(std::max(1, width / 2), std::max(1, height / 2));
    // Picks every other byte, so two channels are summed in one number. Four times 255 plus 2 is
    // 1022, which fits in the 16 bits each has, so nothing carries over.
    constexpr std::uint32_t even = 0x00ff00ff;
    for (int y = 0; y < half.height; ++y) {
        const std::uint32_t* first = row(std::min(2 * y, height - 1));
        const std::uint32_t* second = row(std::min(2 * y + 1, height - 1));
        std::uint32_t* target = half.row(y);
        for (int x = 0; x < half.width; ++x) {
            const int left = std::min(2 * x, width - 1), right = std::min(2 * x + 1, width - 1);
            const std::uint32_t four[] = {first[left], first[right], second[left], second[right]};
            // The 2 in each half rounds the division by four: 10, 20, 30 and 41 give 103 >> 2 =
            // 25. Since colors are multiplied by alpha, transparent pixels don't tint the average.
            std::uint32_t low = 0x00020002, high = 0x00020002;
            for (const std::uint32_t pixel : four) {
                low += pixel & even;
                high += pixel >> 8 & even;
            }
            target[x] = (low >> 2 & even) | (high >> 2 & even) << 8;
        }
    }
    return half;
}

}  // namespace engine
