/*
 * Walks UTF-8 text one character at a time, and builds conversion, counting, comparison without
 * case and hashing on that walk. nextCharacter is the decoder they share: it moves a position
 * forward and turns malformed bytes into U+FFFD, so a loop over it always reaches the end.
 * appendCharacter is its counterpart for output. Comparison and hashing both go through upper, and
 * must go on doing so for equal texts to have equal hashes. The parsers trim first, then want the
 * whole rest to be the value.
 */
#include "engine/base/text.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace engine {
namespace {

constexpr std::string_view whiteSpace = " \t\n\v\f\r";
constexpr char32_t replacement = 0xFFFD;

// Maps each character to exactly one other. The reserved size is only a first guess, because a
// mapped character may take more or fewer bytes than the one it replaces.
template <class Map>
std::string mapped(std::string_view text, Map map) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size();)
        appendCharacter(result, static_cast<char32_t>(map(static_cast<UChar32>(nextCharacter(text, i)))));
    return result;
}

char32_t upper(char32_t character) {
    // ASCII is answered without a look-up in ICU's tables: 'a' is 97 and becomes 65, 'A'.
    if (character < 0x80) return character >= 'a' && character <= 'z' ? character - 32 : character;
    return static_cast<char32_t>(u_toupper(static_cast<UChar32>(character)));
}

// The length in `text` of what equals `start`, or none.
std::optional<std::size_t> startIgnoringCase(std::string_view text, std::string_view start) {
    // Two positions are needed because characters that match may differ in byte length. So the
    // result is counted in bytes of `text`, and may not equal start.size().
    std::size_t i = 0, j = 0;
    while (j < start.size()) {
        if (i == text.size()) return {};
        if (upper(nextCharacter(text, i)) != upper(nextCharacter(start, j))) return {};
    }
    return i;
}

// `from_chars` takes no leading plus.
std::string_view numberIn(std::string_view text) {
    text = trim(text);
    // "+5" becomes "5". In "+-5" the plus stays, so that from_chars refuses it instead of reading
    // -5; a lone "+" is refused too.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

}  // namespace

char32_t nextCharacter(std::string_view text, std::size_t& position) {
    const char* data = text.data();
    const std::size_t length = text.size();
    UChar32 character = 0;
    // U8_NEXT moves the position even over malformed bytes and then gives a negative character.
    // The position must be less than the length.
    U8_NEXT(data, position, length, character);
    return character < 0 ? replacement : static_cast<char32_t>(character);
}

void appendCharacter(std::string& text, char32_t character) {
    char bytes[4];
    int length = 0;
    // This macro checks nothing, so the character must be a valid code point; that takes four
    // bytes at most.
    U8_APPEND_UNSAFE(bytes, length, character);
    text.append(bytes, static_cast<std::size_t>(length));
}

std::u32string toCharacters(std::string_view text) {
    std::u32string characters;
    // A character has at least one byte, so this is room enough.
    characters.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) characters += nextCharacter(text, i);
    return characters;
}

std::string toUtf8(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) appendCharacter(text, character);
    return text;
}

std::u16string toUtf16(std::string_view text) {
    std::u16string units;
    for (std::size_t i = 0; i < text.size();) {
        const char32_t character = nextCharacter(text, i);
        // Beyond U+FFFF a character is split into a surrogate pair: U+1F600 becomes D83D DE00.
        if (character > 0xFFFF) {
            units +=
                {static_cast<char16_t>(U16_LEAD(character)), static_cast<char16_t>(U16_TRAIL(character))};
        } else {
            units += static_cast<char16_t>(character);
        }
    }
    return units;
}

std::string toUtf8(std::u16string_view units) {
    std::string text;
    for (std::size_t i = 0; i < units.size();) {
        UChar32 character = 0;
        U16_NEXT(units, i, units.size(), character);
        // U16_NEXT joins a proper pair into one character, so a surrogate that is left here has no
        // partner. UTF-8 can't hold it.
        appendCharacter(text, U_IS_SURROGATE(character) ? replacement : static_cast<char32_t>(character));
    }
    return text;
}

std::size_t countCharacters(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t i = 0; i < text.size(); ++count) nextCharacter(text, i);
    return count;
}

// Equals toUtf16(text).size(), without building the string.
std::size_t countUtf16(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t i = 0; i < text.size();) count += nextCharacter(text, i) > 0xFFFF ? 2 : 1;
    return count;
}

bool isLetter(char32_t character) {
    return u_isalpha(static_cast<UChar32>(character));
}

bool isLetterOrDigit(char32_t character) {
    // Digits are the decimal digits of all scripts; a superscript two isn't one.
    return u_isalpha(static_cast<UChar32>(character)) || u_isdigit(static_cast<UChar32>(character));
}

bool isWhiteSpace(char32_t character) {
    // Wider than what trim removes: a no-break space counts here, but trim leaves it.
    return u_isUWhiteSpace(static_cast<UChar32>(character));
}
bool isControl(char32_t character) {
    return u_charType(static_cast<UChar32>(character)) == U_CONTROL_CHAR;
}

std::string_view trim(std::string_view text) {
    const std::size_t first = text.find_first_not_of(whiteSpace);
    if (first == text.npos) return {};
    // The bounds are inclusive, hence the 1: in "  ab " they are 2 and 3, which gives a length of
    // 2.
    return text.substr(first, text.find_last_not_of(whiteSpace) - first + 1);
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end = text.find(separator); end != text.npos; end = text.find(separator)) {
        pieces.push_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    // What follows the last separator, or the whole text if there was none: "a,,b" gives "a", ""
    // and "b", and an empty text gives one empty piece.
    pieces.push_back(text);
    return pieces;
}

std::string replaceAll(std::string text, std::string_view part, std::string_view replacement) {
    // An empty part would be found at every place, and the loop might never end.
    if (part.empty()) return text;
    // The search goes on behind what was put in, so replacing "a" by "aa" ends. The parameter
    // hides the constant of the same name.
    for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; at += replacement.size()) {
        text.replace(at, part.size(), replacement);
    }
    return text;
}

bool equalsIgnoreCase(std::string_view a, std::string_view b) {
    // The match must also use up all of `a`; otherwise "abc" would equal "ab".
    return a == b || startIgnoringCase(a, b) == a.size();
}

bool startsWithIgnoreCase(std::string_view text, std::string_view start) {
    return startIgnoringCase(text, start).has_value();
}

bool containsIgnoreCase(std::string_view text, std::string_view part) {
    // Steps by whole characters, so that no comparison begins in the middle of one.
    for (std::size_t i = 0; i < text.size(); nextCharacter(text, i)) {
        if (startIgnoringCase(text.substr(i), part)) return true;
    }
    // Reached with an empty part only if the text is empty as well; otherwise the first round has
    // already found it.
    return part.empty();
}

std::size_t hashIgnoreCase(std::string_view text) {
    std::uint64_t hash = 14695981039346656037u;
    for (std::size_t i = 0; i < text.size();) hash = (hash ^ upper(nextCharacter(text, i))) * 1099511628211u;
    // Folds the upper half into the lower, so that a 32-bit size_t keeps something of both.
    return static_cast<std::size_t>(hash ^ hash >> 32);
}

std::uint32_t stableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    // FNV-1a over the bytes, so letter case counts. The cast matters because char is signed on
    // some platforms, where bytes above 127 would give another hash. Changing a constant would
    // invalidate stored hashes.
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash;
}

std::string toUpperInvariant(std::string_view text) {
    return mapped(text, u_toupper);
}
std::string toLowerInvariant(std::string_view text) {
    return mapped(text, u_tolower);
}

std::optional<std::int64_t> parseInt64(std::string_view text) {
    text = numberIn(text);
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Both conditions are needed: from_chars is content with the 12 of "12x", and only the end
    // pointer shows that something is left over.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

std::optional<double> parseDouble(std::string_view text) {
    text = numberIn(text);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    const bool isWhole = error == std::errc() && end == text.data() + text.size();
    // from_chars also reads "inf" and "nan", which are dropped here.
    return isWhole && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

std::optional<bool> parseBool(std::string_view text) {
    text = trim(text);
    if (equalsIgnoreCase(text, "true")) return true;
    if (equalsIgnoreCase(text, "false")) return false;
    return {};
}

}  // namespace engine
