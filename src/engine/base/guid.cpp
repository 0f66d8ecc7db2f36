/*
 * Makes, reads and writes 128-bit identifiers. Text passes through plain hexadecimal digits in
 * both directions: parse() strips the enclosure and hyphens before decoding, and text() encodes
 * first and adds them after.
 */
#include "engine/base/guid.h"

#include <algorithm>

#include "engine/base/encode.h"
#include "engine/base/random.h"
#include "engine/base/text.h"

namespace engine {

Guid Guid::random() {
    Guid guid;
    strongRandom(guid.bytes_.data(), guid.bytes_.size());
    // What marks a random one.
    guid.bytes_[6] = static_cast<std::uint8_t>((guid.bytes_[6] & 0x0F) | 0x40);
    // The top two bits become 10, so 0xFF turns into 0xBF. The seventeenth digit is therefore 8,
    // 9, a or b.
    guid.bytes_[8] = static_cast<std::uint8_t>((guid.bytes_[8] & 0x3F) | 0x80);
    return guid;
}

std::optional<Guid> Guid::parse(std::string_view text) {
    text = trim(text);
    const bool isEnclosed = text.size() == 38 && ((text.front() == '{' && text.back() == '}') ||
                                                  (text.front() == '(' && text.back() == ')'));
    if (isEnclosed) text = text.substr(1, 36);
    std::string digits(text);
    if (text.size() == 36) {
        // Goes from back to front, so that erasing a hyphen doesn't shift the places still to be
        // checked.
        for (const std::size_t place : {23, 18, 13, 8}) {
            if (digits[place] != '-') return {};
            digits.erase(place, 1);
        }
    }
    const std::optional<std::string> bytes = digits.size() == 32 ? fromHex(digits) : std::nullopt;
    if (!bytes) return {};
    Guid guid;
    std::copy(bytes->begin(), bytes->end(), guid.bytes_.begin());
    return guid;
}

std::optional<Guid::Form> Guid::formOf(std::string_view letter) {
    constexpr std::string_view letters = "NDBP";
    // The position in `letters` is the value of the enum, so both must keep the same order: "d" is
    // found at 1, which is Hyphens.
    const std::size_t at = letter.size() == 1 ? letters.find(toUpperInvariant(letter)) : letters.npos;
    return at == letters.npos ? std::nullopt : std::optional(static_cast<Form>(at));
}

std::string Guid::text(Form form) const {
    std::string text = toHex({reinterpret_cast<const char*>(bytes_.data()), bytes_.size()});
    if (form == Form::Digits) return text;
    // Goes from front to back: these are places in the finished text, which already count the
    // hyphens inserted before.
    for (const std::size_t place : {8, 13, 18, 23}) text.insert(place, 1, '-');
    if (form == Form::Braces) return "{" + text + "}";
    if (form == Form::Parentheses) return "(" + text + ")";
    return text;
}

}  // namespace engine
