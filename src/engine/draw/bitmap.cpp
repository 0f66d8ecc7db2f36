#include "engine/draw/bitmap.h"

#include <SDL2/SDL_image.h>
#include <png.h>
#include <sys/mman.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/base/error.h"
#include "engine/draw/packed_pixels.h"

namespace engine {
namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

std::uint32_t byteAt(std::string_view bytes, std::size_t place) {
    return static_cast<unsigned char>(bytes[place]);
}

int bigEndian(std::string_view bytes, std::size_t place, int count) {
    std::uint32_t number = 0;
    for (int i = 0; i < count; ++i) number = number << 8 | byteAt(bytes, place + static_cast<std::size_t>(i));
    return static_cast<int>(std::min<std::uint32_t>(number, INT32_MAX));
}

bool isPng(std::string_view bytes) {
    return bytes.starts_with("\x89PNG\r\n\x1a\n") && bytes.size() >= 24;
}

// A JPEG file is a row of marked pieces; one of them tells the size.
std::optional<std::pair<int, int>> jpegSize(std::string_view bytes) {
    if (!bytes.starts_with("\xff\xd8")) return std::nullopt;
    std::size_t place = 2;
    while (place + 9 <= bytes.size()) {
        if (byteAt(bytes, place) != 0xff) return std::nullopt;
        const std::uint32_t mark = byteAt(bytes, place + 1);
        if (mark == 0xff) {
            ++place;
            continue;
        }
        if (mark >= 0xc0 && mark <= 0xcf && mark != 0xc4 && mark != 0xc8 && mark != 0xcc) {
            return std::pair(bigEndian(bytes, place + 7, 2), bigEndian(bytes, place + 5, 2));
        }
        place += 2 + static_cast<std::size_t>(bigEndian(bytes, place + 2, 2));
    }
    return std::nullopt;
}

std::uint32_t multiplied(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    if (alpha == 255) return pixel;
    std::uint32_t result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        const std::uint32_t product = (pixel >> shift & 255) * alpha + 128;
        result |= (product + (product >> 8)) >> 8 << shift;
    }
    return result;
}

std::uint32_t divided(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    if (alpha == 255 || alpha == 0) return pixel;
    std::uint32_t result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        result |= std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha) << shift;
    }
    return result;
}

// Straight into its place: the largest pictures are most of the time until the first one of the game.
// The memory of a large picture comes in large pages, where the system has them: thousands of small ones take longer
// than the decoding.
Bitmap inLargePages(int width, int height) {
    Bitmap bitmap;
    const std::size_t count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    bitmap.pixels.reserve(count);
#ifdef MADV_HUGEPAGE
    constexpr std::uintptr_t page = 2 << 20;
    const auto start = reinterpret_cast<std::uintptr_t>(bitmap.pixels.data());
    const std::uintptr_t first = (start + page - 1) / page * page, end = (start + count * 4) / page * page;
    if (first < end) madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
#endif
    bitmap.pixels.resize(count);
    bitmap.width = width;
    bitmap.height = height;
    return bitmap;
}

std::optional<Bitmap> decodePng(std::string_view bytes, int width, int height) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> owner(&png, png_image_free);
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    Bitmap bitmap = inLargePages(width, height);
    if (!png_image_finish_read(&png, nullptr, bitmap.pixels.data(), 0, nullptr)) return std::nullopt;
    std::transform(bitmap.pixels.begin(), bitmap.pixels.end(), bitmap.pixels.begin(), multiplied);
    return bitmap;
}

std::optional<Bitmap> unpack(std::string_view bytes, int width, int height) {
    Bitmap bitmap = inLargePages(width, height);
    if (!unpackPixels(bytes, bitmap.pixels.data(), bitmap.pixels.size())) return std::nullopt;
    return bitmap;
}

std::optional<Bitmap> decodeJpeg(std::string_view bytes) {
    SDL_RWops* data = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    const Surface read(IMG_LoadJPG_RW(data), SDL_FreeSurface);
    SDL_RWclose(data);
    if (!read) return std::nullopt;
    const Surface pixels(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!pixels) return std::nullopt;
    Bitmap bitmap(pixels->w, pixels->h);
    for (int y = 0; y < bitmap.height; ++y) {
        const auto* row = reinterpret_cast<const std::uint32_t*>(
            static_cast<const char*>(pixels->pixels) + static_cast<std::ptrdiff_t>(y) * pixels->pitch);
        std::copy(row, row + bitmap.width, bitmap.row(y));
    }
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
    if (!size || size->first <= 0 || size->second <= 0 || std::max(size->first, size->second) > largest) {
        return std::nullopt;
    }
    if (isPng(bytes)) return decodePng(bytes, size->first, size->second);
    if (sizeOfPackedPixels(bytes)) return unpack(bytes, size->first, size->second);
    return decodeJpeg(bytes);
}

std::string Bitmap::toPng() const {
    std::vector<std::uint32_t> plain(pixels.size());
    std::transform(pixels.begin(), pixels.end(), plain.begin(), divided);
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(plain.data(), width, height, 32, width * 4,
                                                             SDL_PIXELFORMAT_RGBA32),
                          SDL_FreeSurface);
    // What is written is at most a little larger than the pixels.
    std::string file(plain.size() * 4 + plain.size() / 2 + 65536, '\0');
    SDL_RWops* target = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    if (!surface || IMG_SavePNG_RW(surface.get(), target, 0) != 0) {
        SDL_RWclose(target);
        throw Error("A picture could not be written as PNG: " + std::string(SDL_GetError()));
    }
    file.resize(static_cast<std::size_t>(SDL_RWtell(target)));
    SDL_RWclose(target);
    return file;
}

Color Bitmap::color(int x, int y) const {
    const std::uint32_t pixel = divided(row(y)[x]);
    return Color::fromBytes(static_cast<int>(pixel & 255), static_cast<int>(pixel >> 8 & 255),
                            static_cast<int>(pixel >> 16 & 255), static_cast<int>(pixel >> 24));
}

Bitmap Bitmap::halved() const {
    Bitmap half(std::max(1, width / 2), std::max(1, height / 2));
    constexpr std::uint32_t even = 0x00ff00ff;
    for (int y = 0; y < half.height; ++y) {
        const std::uint32_t* first = row(std::min(2 * y, height - 1));
        const std::uint32_t* second = row(std::min(2 * y + 1, height - 1));
        std::uint32_t* target = half.row(y);
        for (int x = 0; x < half.width; ++x) {
            const int left = std::min(2 * x, width - 1), right = std::min(2 * x + 1, width - 1);
            const std::uint32_t four[] = {first[left], first[right], second[left], second[right]};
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
