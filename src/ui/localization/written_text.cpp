/*
 * Cuts a text down to a number of characters and lines, leaving out direction signs and merging
 * runs of control characters.
 */
#include "ui/api/written_text.h"

#include "engine/base/text.h"

namespace Kestrova::Tillwick {

std::string WrittenText(std::string_view text, std::size_t length, int lines) {
    // These turn the direction of what follows.
    const auto turns = [](char32_t sign) {
        return (sign >= 0x202A && sign <= 0x202E) || (sign >= 0x2066 && sign <= 0x2069) || sign == 0x200E ||
               sign == 0x200F;
    };
    std::string shown;
    bool isGap = true;
    std::size_t at = 0;
    for (std::size_t count = 0; at < text.size() && count < length;) {
        const char32_t sign = engine::nextCharacter(text, at);
        const bool isBreak = engine::isControl(sign);
        if (turns(sign) || (isBreak && isGap)) continue;
        isGap = isBreak;
        // Line breaks beyond the allowed lines become spaces: with lines at 2, "a\nb\nc" gives
        // "a\nb c".
        engine::appendCharacter(shown, !isBreak ? sign : sign == U'\n' && --lines > 0 ? U'\n' : U' ');
        ++count;
    }
    // The mark comes on top of length.
    return at < text.size() ? shown + "…" : shown;
}

}  // namespace Kestrova::Tillwick
