/*
 * Turns colour names and hex digits into colours, and colours back into hex digits. Both ways put
 * red first and alpha last, so the result of `colorToHex` can be parsed again, within the
 * precision of a byte.
 */
#include "engine/base/color_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>

#include "engine/base/text.h"

namespace engine {
namespace {

struct NamedColor {
    std::string_view name;
    std::uint32_t value;
};

constexpr NamedColor names[] = {
    {"black", 0x000000ff},     {"blue", 0x0000ffff},   {"brown", 0xa52a2aff},   {"cyan", 0x00ffffff},
    {"darkblue", 0x0000a0ff},  {"gray", 0x808080ff},   {"green", 0x008000ff},   {"grey", 0x808080ff},
    {"lightblue", 0xadd8e6ff}, {"lime", 0x00ff00ff},   {"magenta", 0xff00ffff}, {"maroon", 0x800000ff},
    {"navy", 0x000080ff},      {"olive", 0x808000ff},  {"orange", 0xffa500ff},  {"purple", 0x800080ff},
    {"red", 0xff0000ff},       {"silver", 0xc0c0c0ff}, {"teal", 0x008080ff},    {"white", 0xffffffff},
    {"yellow", 0xffff00ff},    {"clear", 0x00000000}};

// The highest byte is red: 0xffa500ff gives 255, 165, 0, 255.
Color fromNumber(std::uint32_t value) {
    return Color::fromBytes(static_cast<int>(value >> 24), static_cast<int>(value >> 16 & 255),
                            static_cast<int>(value >> 8 & 255), static_cast<int>(value & 255));
}

}  // namespace

std::optional<Color> parseColor(std::string_view text) {
    text = trim(text);
    for (const NamedColor& named : names) {
        if (equalsIgnoreCase(named.name, text)) return fromNumber(named.value);
    }
    if (text.starts_with('#')) text.remove_prefix(1);
    std::uint32_t value = 0;
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    // The whole text must be digits: "12g456" stops at the "g" and is refused. So are an empty
    // text and a number too large for 32 bits.
    if (problem != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if (text.size() == 8) return fromNumber(value);
    // Six digits have no alpha and become opaque: ff8000 turns into ff8000ff.
    if (text.size() == 6) return fromNumber(value << 8 | 255);
    return std::nullopt;
}

std::string colorToHex(const Color& color) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        // Clamped first, so that each channel fits two digits. 0.5 is 127.5, rounded to 128 and
        // written as "80".
        const auto byte = static_cast<unsigned>(std::lround(std::clamp(channel, 0.f, 1.f) * 255));
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

}  // namespace engine
