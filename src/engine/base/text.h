#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Small operations on UTF-8 text, by rules that are the same in every language: for data, names and keys, not for what
// a player reads.

namespace engine {

// Characters are code points; what isn't UTF-8 reads as U+FFFD. Some rules count UTF-16 units instead, of which a
// character beyond U+FFFF has two.

// The character at the position, which moves behind it.
char32_t nextCharacter(std::string_view text, std::size_t& position);
void appendCharacter(std::string& text, char32_t character);
std::u32string toCharacters(std::string_view text);
std::string toUtf8(std::u32string_view characters);
std::u16string toUtf16(std::string_view text);
std::string toUtf8(std::u16string_view units);
std::size_t countCharacters(std::string_view text);
std::size_t countUtf16(std::string_view text);

// Of all scripts.
bool isLetter(char32_t character);
bool isLetterOrDigit(char32_t character);
bool isWhiteSpace(char32_t character);
bool isControl(char32_t character);

// White space is what ASCII calls so.
std::string_view trim(std::string_view text);
// The pieces between the separators, empty ones too; at least one. They point into the text.
std::vector<std::string_view> split(std::string_view text, char separator);
template <class Pieces>
std::string join(const Pieces& pieces, std::string_view separator) {
    std::string text;
    for (bool isFirst = true; const auto& piece : pieces) {
        if (!std::exchange(isFirst, false)) text += separator;
        text += piece;
    }
    return text;
}

std::string replaceAll(std::string text, std::string_view part, std::string_view replacement);

// Letters of all scripts; character by character, so "ß" isn't "SS".
bool equalsIgnoreCase(std::string_view a, std::string_view b);
bool startsWithIgnoreCase(std::string_view text, std::string_view start);
bool containsIgnoreCase(std::string_view text, std::string_view part);
// Texts that are equal so have one hash. It may differ from run to run.
std::size_t hashIgnoreCase(std::string_view text);
// The same in each run and build, so that it may be stored.
std::uint32_t stableHash(std::string_view text);
std::string toUpperInvariant(std::string_view text);
std::string toLowerInvariant(std::string_view text);

// White space around the value and a leading sign are allowed, nothing else; a value out of range is none.
std::optional<std::int64_t> parseInt64(std::string_view text);
template <std::integral T = std::int32_t>
std::optional<T> parseInt(std::string_view text) {
    const std::optional<std::int64_t> value = parseInt64(text);
    return value && std::in_range<T>(*value) ? std::optional(static_cast<T>(*value)) : std::nullopt;
}
// Also a decimal point and an exponent. Finite numbers only.
std::optional<double> parseDouble(std::string_view text);
// "true" or "false" in any letter case.
std::optional<bool> parseBool(std::string_view text);

}  // namespace engine
