#include "data/images/pixel_blocks.h"

#include <algorithm>

namespace Kestrova::Assets {
namespace {

enum Channel { Red, Green, Blue, Alpha };
using Rgb = std::array<int, 3>;

std::uint8_t Clamped(int value) {
    return static_cast<std::uint8_t>(std::clamp(value, 0, 255));
}

void Set(std::array<std::uint8_t, 4>& pixel, const Rgb& color) {
    for (std::size_t i = 0; i < 3; ++i) pixel[i] = Clamped(color[i]);
}

// A value of few bits, stretched to 8 by repeating its upper bits.
int Widened(std::uint64_t value, int bits) {
    return static_cast<int>((value << (8 - bits) | value >> (2 * bits - 8)) & 255);
}

// BC blocks count from the lowest byte up, ETC and EAC blocks from the highest down.
std::uint64_t LittleEndian(const std::uint8_t* bytes, int count) {
    std::uint64_t value = 0;
    for (int i = count; i-- > 0;) value = value << 8 | bytes[i];
    return value;
}

std::uint64_t BigEndian(const std::uint8_t* bytes) {
    std::uint64_t value = 0;
    for (int i = 0; i < 8; ++i) value = value << 8 | bytes[i];
    return value;
}

// ---- BC1 to BC5: two end points, and for each pixel how far it is between them.

// Where the first colour isn't the greater one, a block has three colours, and black in place of the fourth.
enum class FourthColor { Black, Transparent, Always };

void UnpackBcColors(const std::uint8_t* bytes, FourthColor fourth, PixelBlock& pixels) {
    const std::uint64_t ends[] = {LittleEndian(bytes, 2), LittleEndian(bytes + 2, 2)};
    std::array<Rgb, 4> colors{};
    for (std::size_t i = 0; i < 2; ++i) {
        colors[i] = {Widened(ends[i] >> 11, 5), Widened(ends[i] >> 5 & 63, 6), Widened(ends[i] & 31, 5)};
    }
    const bool hasFour = fourth == FourthColor::Always || ends[0] > ends[1];
    for (std::size_t i = 0; i < 3; ++i) {
        const int first = colors[0][i], second = colors[1][i];
        colors[2][i] = hasFour ? (2 * first + second + 1) / 3 : (first + second + 1) / 2;
        colors[3][i] = hasFour ? (first + 2 * second + 1) / 3 : 0;
    }
    const std::uint64_t choices = LittleEndian(bytes + 4, 4);
    for (std::size_t i = 0; i < 16; ++i) {
        const std::size_t choice = choices >> 2 * i & 3;
        Set(pixels[i], colors[choice]);
        if (choice == 3 && !hasFour && fourth == FourthColor::Transparent) pixels[i][Alpha] = 0;
    }
}

void UnpackBcChannel(const std::uint8_t* bytes, Channel channel, PixelBlock& pixels) {
    const int first = bytes[0], second = bytes[1], steps = first > second ? 7 : 5;
    std::array<int, 8> values{first, second};
    for (int i = 1; i < steps; ++i) {
        values[static_cast<std::size_t>(i) + 1] = ((steps - i) * first + i * second + steps / 2) / steps;
    }
    if (steps == 5) values[7] = 255;  // and the sixth is 0
    const std::uint64_t choices = LittleEndian(bytes + 2, 6);
    for (std::size_t i = 0; i < 16; ++i) pixels[i][channel] = Clamped(values[choices >> 3 * i & 7]);
}

void UnpackBc2(const std::uint8_t* bytes, PixelBlock& pixels) {
    UnpackBcColors(bytes + 8, FourthColor::Always, pixels);
    const std::uint64_t alphas = LittleEndian(bytes, 8);
    for (std::size_t i = 0; i < 16; ++i) pixels[i][Alpha] = Clamped(Widened(alphas >> 4 * i & 15, 4));
}

void UnpackBc3(const std::uint8_t* bytes, PixelBlock& pixels) {
    UnpackBcColors(bytes + 8, FourthColor::Always, pixels);
    UnpackBcChannel(bytes, Alpha, pixels);
}

// ---- ETC: colours with small steps around them. Its pixels go down the columns.

std::size_t PlaceInColumns(std::size_t index) {
    return index % 4 * 4 + index / 4;
}

// The colour that a pixel of an ETC block chooses out of four, if it isn't transparent.
void SetEtcColors(std::uint64_t block, bool isOpaque, PixelBlock& pixels, auto&& colorAt) {
    for (std::size_t i = 0; i < 16; ++i) {
        const std::size_t choice = (block >> (16 + i) & 1) << 1 | (block >> i & 1), place = PlaceInColumns(i);
        if (choice == 2 && !isOpaque) {
            pixels[place] = {};
        } else {
            Set(pixels[place], colorAt(place % 4, place / 4, choice));
        }
    }
}

Rgb Moved(const Rgb& color, int distance) {
    return {color[0] + distance, color[1] + distance, color[2] + distance};
}

Rgb FromFourBits(std::uint64_t red, std::uint64_t green, std::uint64_t blue) {
    return {Widened(red & 15, 4), Widened(green & 15, 4), Widened(blue & 15, 4)};
}

constexpr int distances[] = {3, 6, 11, 16, 23, 32, 41, 64};

// One colour alone, and one with a darker and a lighter neighbour.
void UnpackEtcT(std::uint64_t block, bool isOpaque, PixelBlock& pixels) {
    const Rgb first = FromFourBits((block >> 59 & 3) << 2 | (block >> 56 & 3), block >> 52, block >> 48),
              second = FromFourBits(block >> 44, block >> 40, block >> 36);
    const int distance = distances[(block >> 34 & 3) << 1 | (block >> 32 & 1)];
    const Rgb colors[] = {first, Moved(second, distance), second, Moved(second, -distance)};
    SetEtcColors(block, isOpaque, pixels, [&](auto, auto, std::size_t choice) { return colors[choice]; });
}

// Two colours, each a bit lighter and a bit darker. Which of them is the greater one is a bit of the distance.
void UnpackEtcH(std::uint64_t block, bool isOpaque, PixelBlock& pixels) {
    const Rgb first = FromFourBits(block >> 59, (block >> 56 & 7) << 1 | (block >> 52 & 1),
                                   (block >> 51 & 1) << 3 | (block >> 47 & 7)),
              second = FromFourBits(block >> 43, block >> 39, block >> 35);
    const int distance =
        distances[(block >> 34 & 1) << 2 | (block >> 32 & 1) << 1 | (first >= second ? 1u : 0u)];
    const Rgb colors[] = {Moved(first, distance), Moved(first, -distance), Moved(second, distance),
                          Moved(second, -distance)};
    SetEtcColors(block, isOpaque, pixels, [&](auto, auto, std::size_t choice) { return colors[choice]; });
}

// A slope from the upper left corner to the right and down.
void UnpackEtcPlane(std::uint64_t block, PixelBlock& pixels) {
    const Rgb corner{Widened(block >> 57 & 63, 6), Widened((block >> 56 & 1) << 6 | (block >> 49 & 63), 7),
                     Widened((block >> 48 & 1) << 5 | (block >> 43 & 3) << 3 | (block >> 39 & 7), 6)},
        right{Widened((block >> 34 & 31) << 1 | (block >> 32 & 1), 6), Widened(block >> 25 & 127, 7),
              Widened(block >> 19 & 63, 6)},
        below{Widened(block >> 13 & 63, 6), Widened(block >> 6 & 127, 7), Widened(block & 63, 6)};
    for (std::size_t place = 0; place < 16; ++place) {
        const int x = static_cast<int>(place % 4), y = static_cast<int>(place / 4);
        Rgb color{};
        for (std::size_t i = 0; i < 3; ++i) {
            color[i] = (x * (right[i] - corner[i]) + y * (below[i] - corner[i]) + 4 * corner[i] + 2) >> 2;
        }
        Set(pixels[place], color);
    }
}

// Two halves, each with a colour and a table of steps in brightness.
void UnpackEtcHalves(std::uint64_t block, const std::array<Rgb, 2>& halves, bool isOpaque,
                     PixelBlock& pixels) {
    constexpr int steps[8][2] = {{2, 8},   {5, 17},  {9, 29},   {13, 42},
                                 {18, 60}, {24, 80}, {33, 106}, {47, 183}};
    const bool isUpperAndLower = block >> 32 & 1;
    SetEtcColors(block, isOpaque, pixels, [&](std::size_t x, std::size_t y, std::size_t choice) {
        const std::size_t half = (isUpperAndLower ? y : x) / 2;
        const auto& table = steps[block >> (half == 0 ? 37 : 34) & 7];
        const int step = choice % 2 == 0 && !isOpaque ? 0 : table[choice % 2];
        return Moved(halves[half], choice < 2 ? step : -step);
    });
}

// In blocks with transparent pixels, the bit that tells two full colours from one with a difference says whether
// any pixel is transparent; there is always a difference then.
void UnpackEtc(const std::uint8_t* bytes, bool canBeTransparent, PixelBlock& pixels) {
    const std::uint64_t block = BigEndian(bytes);
    const bool bit = block >> 33 & 1, isOpaque = bit || !canBeTransparent;
    std::array<Rgb, 2> halves{};
    if (!bit && !canBeTransparent) {
        halves = {FromFourBits(block >> 60, block >> 52, block >> 44),
                  FromFourBits(block >> 56, block >> 48, block >> 40)};
        return UnpackEtcHalves(block, halves, isOpaque, pixels);
    }
    // A sum that 5 bits can't hold names one of the other ways to read the block.
    for (std::size_t i = 0; i < 3; ++i) {
        const std::uint64_t channel = block >> (56 - 8 * i) & 255;
        const int first = static_cast<int>(channel >> 3),
                  second = first + static_cast<int>(channel & 3) - static_cast<int>(channel & 4);
        if (second < 0 || second > 31) {
            if (i == 0) return UnpackEtcT(block, isOpaque, pixels);
            if (i == 1) return UnpackEtcH(block, isOpaque, pixels);
            return UnpackEtcPlane(block, pixels);
        }
        halves[0][i] = Widened(static_cast<std::uint64_t>(first), 5);
        halves[1][i] = Widened(static_cast<std::uint64_t>(second), 5);
    }
    UnpackEtcHalves(block, halves, isOpaque, pixels);
}

// ---- EAC: one channel, as a value and steps around it.

// How far a pixel is below the value; those above it are one less.
constexpr int eacSteps[16][4] = {{3, 6, 9, 15}, {3, 7, 10, 13}, {2, 5, 8, 13}, {2, 4, 6, 13},
                                 {3, 6, 8, 12}, {3, 7, 9, 11},  {4, 7, 8, 11}, {3, 5, 8, 11},
                                 {2, 6, 8, 10}, {2, 5, 8, 10},  {2, 4, 8, 10}, {2, 5, 7, 10},
                                 {3, 4, 7, 10}, {1, 2, 3, 10},  {4, 6, 8, 9},  {3, 5, 7, 9}};

void UnpackEac(const std::uint8_t* bytes, Channel channel, PixelBlock& pixels) {
    const std::uint64_t block = BigEndian(bytes);
    const int base = bytes[0], factor = bytes[1] >> 4;
    for (std::size_t i = 0; i < 16; ++i) {
        const std::size_t choice = block >> (45 - 3 * i) & 7;
        const int below = eacSteps[bytes[1] & 15][choice % 4], step = choice < 4 ? -below : below - 1;
        std::uint8_t& value = pixels[PlaceInColumns(i)][channel];
        if (channel == Alpha) {
            value = Clamped(base + step * factor);
        } else {  // these have 11 bits
            const int fine = std::clamp(base * 8 + 4 + step * (factor == 0 ? 1 : factor * 8), 0, 2047);
            value = Clamped((fine * 255 + 1023) / 2047);
        }
    }
}

constexpr BlockFormat formats[] = {
    {131, true, 8, [](auto* bytes, auto& pixels) { UnpackBcColors(bytes, FourthColor::Black, pixels); }},
    {133, true, 8,
     [](auto* bytes, auto& pixels) { UnpackBcColors(bytes, FourthColor::Transparent, pixels); }},
    {135, true, 16, UnpackBc2},
    {137, true, 16, UnpackBc3},
    {139, false, 8, [](auto* bytes, auto& pixels) { UnpackBcChannel(bytes, Red, pixels); }},
    {141, false, 16,
     [](auto* bytes, auto& pixels) {
         UnpackBcChannel(bytes, Red, pixels);
         UnpackBcChannel(bytes + 8, Green, pixels);
     }},
    {147, true, 8, [](auto* bytes, auto& pixels) { UnpackEtc(bytes, false, pixels); }},
    {149, true, 8, [](auto* bytes, auto& pixels) { UnpackEtc(bytes, true, pixels); }},
    {151, true, 16,
     [](auto* bytes, auto& pixels) {
         UnpackEac(bytes, Alpha, pixels);
         UnpackEtc(bytes + 8, false, pixels);
     }},
    {153, false, 8, [](auto* bytes, auto& pixels) { UnpackEac(bytes, Red, pixels); }},
    {155, false, 16,
     [](auto* bytes, auto& pixels) {
         UnpackEac(bytes, Red, pixels);
         UnpackEac(bytes + 8, Green, pixels);
     }},
};

}  // namespace

const BlockFormat* FindBlockFormat(std::uint32_t number) {
    const auto* format = std::ranges::find_if(formats, [number](const BlockFormat& one) {
        return one.Number == number || (one.HasSrgb && one.Number + 1 == number);
    });
    return format == std::end(formats) ? nullptr : format;
}

}  // namespace Kestrova::Assets
