/*
 * Turns bytes into hexadecimal or Base64 text and back. Decoders return none at the first letter
 * that they can't read, and an empty string for empty text. The URL forms only swap two letters
 * and the padding, and leave the real work to the standard Base64 functions.
 */
#include "engine/base/encode.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace engine {
namespace {

constexpr std::string_view hexDigits = "0123456789abcdef";
constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string toHex(std::string_view bytes) {
    std::string text;
    for (const char c : bytes) {
        // A char may be signed; without the cast a byte from 0x80 on would give a negative index.
        const auto byte = static_cast<unsigned char>(c);
        text += hexDigits[byte >> 4];
        text += hexDigits[byte & 15];
    }
    return text;
}

std::optional<std::string> fromHex(std::string_view text) {
    if (text.size() % 2 != 0) return {};
    std::string bytes;
    int byte = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i] >= 'A' && text[i] <= 'F' ? static_cast<char>(text[i] + 32) : text[i];
        const std::size_t value = hexDigits.find(letter);
        if (value == hexDigits.npos) return {};
        // Earlier digits move up and out of the low eight bits, which are all that the cast to
        // char keeps. "4F" gives 4, then 0x4F.
        byte = byte << 4 | static_cast<int>(value);
        if (i % 2 == 1) bytes += static_cast<char>(byte);
    }
    return bytes;
}

std::string toBase64(std::string_view data) {
    std::string text;
    // Four letters for every started group of three bytes.
    text.reserve((data.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < data.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, data.size() - i);
        std::uint32_t bits = 0;
        for (std::size_t j = 0; j < 3; ++j) {
            bits = bits << 8 | (j < count ? static_cast<unsigned char>(data[i + j]) : 0);
        }
        // A group of n bytes fills n + 1 letters. "M" is 0x4D0000 in 24 bits, whose first two
        // sixes are 19 and 16: "TQ==".
        for (std::size_t j = 0; j < 4; ++j) text += j <= count ? alphabet[bits >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::optional<std::string> fromBase64(std::string_view text) {
    // Built at compile time from the alphabet, so both directions share one source; -1 marks what
    // isn't in it.
    static constexpr auto values = [] {
        std::array<std::int8_t, 256> table{};
        table.fill(-1);
        for (std::size_t i = 0; i < alphabet.size(); ++i) {
            table[static_cast<unsigned char>(alphabet[i])] = static_cast<std::int8_t>(i);
        }
        return table;
    }();
    std::string data;
    data.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    std::size_t count = 0, padding = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const int value = values[static_cast<unsigned char>(c)];
        if (c == '=') {
            // Padding counts as a letter with the value 0, and no other letter may follow it.
            ++padding;
        } else if (value < 0 || padding > 0) {
            return {};
        }
        bits = bits << 6 | static_cast<std::uint32_t>(std::max(value, 0));
        if (++count % 4 != 0) continue;
        // Each padding sign takes one byte off the group: "TQ==" gives only 0x4D. Bits of older
        // groups remain above the 24 in use, and the cast drops them.
        for (std::size_t j = 0; j + padding < 3; ++j) data += static_cast<char>(bits >> (16 - 8 * j));
    }
    // Catches an unfinished group, and groups such as "A===" that hold no whole byte.
    if (count % 4 != 0 || padding > 2) return {};
    return data;
}

std::string toBase64Url(std::string_view data) {
    std::string text = toBase64(data);
    while (text.ends_with('=')) text.pop_back();
    std::replace(text.begin(), text.end(), '+', '-');
    std::replace(text.begin(), text.end(), '/', '_');
    return text;
}

std::optional<std::string> fromBase64Url(std::string_view text) {
    std::string standard(text);
    std::replace(standard.begin(), standard.end(), '-', '+');
    std::replace(standard.begin(), standard.end(), '_', '/');
    // Two letters get "==", three get "=". A remainder of one gets three signs, which fromBase64
    // refuses.
    standard.append((4 - standard.size() % 4) % 4, '=');
    return fromBase64(standard);
}

}  // namespace engine
