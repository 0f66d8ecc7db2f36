/*
 * Changes the hue, saturation and brightness of single colours and of whole bitmaps, both through
 * one 3 by 3 matrix built from the filter. ColorFilter::of() reads the filter from a material.
 * FilteredTextures keeps the changed copies of textures, found by source, version and filter, and
 * makes one when none fits. Its endFrame() has to run once per frame, after the drawing, since it
 * drops the copies that were not asked for since the last call.
 */
#include "engine/draw/color_filter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/base/session.h"
#include "engine/draw/material.h"

namespace engine {
namespace {

using Matrix = std::array<std::array<float, 3>, 3>;

// Turns colours about the grey axis, then moves them to or from their grey.
Matrix matrixOf(const ColorFilter& filter) {
    const float angle = filter.hue * 2 * std::numbers::pi_v<float>;
    const float cosine = std::cos(angle), side = std::sin(angle) / std::sqrt(3.f), third = (1 - cosine) / 3;
    // Each row sums to 1, so greys stay as they are. A hue of 1/3 gives a cosine of -0.5 and 0.5
    // for both side and third: the first column becomes 0, 1, 0, and red turns into green.
    const Matrix turn = {{{cosine + third, third - side, third + side},
                          {third + side, cosine + third, third - side},
                          {third - side, third + side, cosine + third}}};
    constexpr float weight[] = {0.299f, 0.587f, 0.114f};
    Matrix result{};
    for (std::size_t column = 0; column < 3; ++column) {
        float grey = 0;
        // The brightness that this input channel has after the turn. A saturation of 0 leaves just
        // that in all three rows, 1 leaves the turned colour, and more moves it further from grey.
        for (std::size_t row = 0; row < 3; ++row) grey += weight[row] * turn[row][column];
        for (std::size_t row = 0; row < 3; ++row) {
            result[row][column] = (grey + (turn[row][column] - grey) * filter.saturation) * filter.brightness;
        }
    }
    return result;
}

// Steps that nobody sees, so that an animation finds its copies again.
float rounded(float value) {
    return std::round(value * 256) / 256;
}

}  // namespace

ColorFilter ColorFilter::of(const Material* material) {
    ColorFilter filter;
    if (!material) return filter;
    filter.hue = rounded(material->number("_Hue"));
    if (material->has("_Saturation")) filter.saturation = rounded(material->number("_Saturation"));
    if (material->has("_Brightness")) filter.brightness = rounded(material->number("_Brightness"));
    // Greying scales the saturation and doesn't replace it: 1.5 with a grayscale of 0.5 gives
    // 0.75.
    filter.saturation *= 1 - std::clamp(material->number("_Grayscale"), 0.f, 1.f);
    return filter;
}

Color ColorFilter::apply(const Color& color) const {
    const Matrix m = matrixOf(*this);
    const auto channel = [&](std::size_t row) {
        return std::clamp(m[row][0] * color.r + m[row][1] * color.g + m[row][2] * color.b, 0.f, 1.f);
    };
    return {channel(0), channel(1), channel(2), color.a};
}

Bitmap ColorFilter::apply(const Bitmap& bitmap) const {
    const Matrix m = matrixOf(*this);
    int factors[3][3];
    for (std::size_t row = 0; row < 3; ++row) {
        for (std::size_t column = 0; column < 3; ++column) {
            // Whole numbers with 4096 for 1, so that the loop over the pixels needs no floats;
            // adding 2048 before the shift by 12 rounds to the nearest.
            factors[row][column] = static_cast<int>(std::lround(m[row][column] * 4096));
        }
    }
    Bitmap result(bitmap.width, bitmap.height);
    std::transform(
        bitmap.pixels.begin(), bitmap.pixels.end(), result.pixels.begin(), [&](std::uint32_t pixel) {
            const int alpha = static_cast<int>(pixel >> 24);
            const int red = static_cast<int>(pixel & 255), green = static_cast<int>(pixel >> 8 & 255),
                      blue = static_cast<int>(pixel >> 16 & 255);
            std::uint32_t changed = pixel & 0xff000000;
            for (int row = 0; row < 3; ++row) {
                const int sum =
                    (factors[row][0] * red + factors[row][1] * green + factors[row][2] * blue + 2048) >> 12;
                // No channel may exceed the alpha that it is multiplied by. With a brightness of
                // 2, a red of 100 at alpha 128 becomes 200 and is cut to 128.
                changed |= static_cast<std::uint32_t>(std::clamp(sum, 0, alpha)) << 8 * row;
            }
            return changed;
        });
    return result;
}

FilteredTextures& FilteredTextures::current() {
    return Session::current().get<FilteredTextures>();
}

AssetPtr<Texture> FilteredTextures::get(const AssetPtr<Texture>& texture, const ColorFilter& filter) {
    if (!texture) return texture;
    for (Entry& entry : entries_) {
        // A source whose pixels have changed has another version and so gets a new copy; the old
        // one goes at the end of a frame in which nobody asks for it.
        if (entry.source == texture.get() && entry.version == texture->version() && entry.filter == filter) {
            entry.isUsed = true;
            return entry.result;
        }
    }
    entries_.push_back({texture.get(), texture->version(), filter,
                        Texture::create(filter.apply(texture->bitmap()), texture->name()), true});
    return entries_.back().result;
}

void FilteredTextures::endFrame() {
    std::erase_if(entries_, [](const Entry& entry) { return !entry.isUsed || !entry.source; });
    for (Entry& entry : entries_) entry.isUsed = false;
}

}  // namespace engine
