/*
 * Finds the direction of a text from its first letter, stepping over rich-text tags so that their
 * Latin names don't count.
 */
#include "engine/base/bidi.h"

#include <unicode/uscript.h>

#include <optional>

#include "engine/base/text.h"

namespace engine {
namespace {

// The end of the tag that starts here, or none.
std::optional<std::size_t> tagEnd(std::string_view text, std::size_t start) {
    const std::size_t end = text[start] == '<' ? text.find_first_of("<>\n", start + 1) : text.npos;
    // "<b>x" gives 3, the index of the "x". "<>", or a "<" that meets another "<" or a line break
    // first, is plain text.
    if (end == text.npos || text[end] != '>' || end == start + 1) return {};
    return end + 1;
}

}  // namespace

bool startsRightToLeft(std::string_view text) {
    for (std::size_t i = 0; i < text.size();) {
        if (const std::optional<std::size_t> end = tagEnd(text, i)) {
            i = *end;
            continue;
        }
        const char32_t character = nextCharacter(text, i);
        // Digits, spaces and punctuation don't decide.
        if (!isLetter(character)) continue;
        UErrorCode status = U_ZERO_ERROR;
        const UScriptCode script = uscript_getScript(static_cast<UChar32>(character), &status);
        return script == USCRIPT_HEBREW || script == USCRIPT_ARABIC;
    }
    return false;
}

}  // namespace engine
