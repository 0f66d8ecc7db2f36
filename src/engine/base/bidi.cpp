#include "engine/base/bidi.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/ushape.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace engine {
namespace {

// The end of the tag that starts here, or none.
std::optional<std::size_t> tagEnd(std::string_view text, std::size_t start) {
    const std::size_t end = text[start] == '<' ? text.find_first_of("<>\n", start + 1) : text.npos;
    if (end == text.npos || text[end] != '>' || end == start + 1) return {};
    return end + 1;
}

std::string_view nameOf(std::string_view tag) {
    tag.remove_prefix(tag.starts_with("</") ? 2 : 1);
    return tag.substr(0, tag.find_first_of("=> /"));
}

// A tag that encloses characters from `first` on, up to `last`; a picture or the like stands in place of one.
struct Span {
    std::string_view open, close;
    std::size_t first = 0, last = 0;
};

struct Tagged {
    std::u16string text;
    std::vector<Span> spans;                                         // the outer ones first
    std::vector<std::pair<std::size_t, std::string_view>> standing;  // tags without an end, by place
};

Tagged withoutTags(std::string_view text) {
    constexpr char16_t placeholder = 0xFFFC;
    Tagged result;
    std::vector<std::size_t> open;
    std::vector<std::string_view> tags;
    for (std::size_t i = 0; i < text.size();) {
        const std::optional<std::size_t> end = tagEnd(text, i);
        if (!end) {
            const std::size_t start = i;
            nextCharacter(text, i);
            result.text += toUtf16(text.substr(start, i - start));
            continue;
        }
        const std::string_view tag = text.substr(i, *end - i);
        i = *end;
        if (!tag.starts_with("</")) {
            const std::string closing = "</" + std::string(nameOf(tag)) + ">";
            if (text.find(closing, i) == text.npos) {
                result.standing.emplace_back(result.text.size(), tag);
                result.text += placeholder;
            } else {
                open.push_back(result.spans.size());
                result.spans.push_back({tag, {}, result.text.size(), 0});
            }
            continue;
        }
        const auto opened = std::find_if(open.rbegin(), open.rend(), [&](std::size_t span) {
            return nameOf(result.spans[span].open) == nameOf(tag);
        });
        if (opened == open.rend()) continue;
        result.spans[*opened].close = tag;
        result.spans[*opened].last = result.text.size();
        open.erase(std::next(opened).base());
    }
    for (const std::size_t span : open) result.spans[span].last = result.text.size();
    std::erase_if(result.spans, [](const Span& span) { return span.first == span.last; });
    return result;
}

// Gives Arabic letters the forms of their places. A ligature leaves a blank where its second letter was: those are
// marked in `gone`.
void shape(std::u16string& text, std::vector<bool>& gone) {
    std::u16string shaped(text.size(), u' ');
    UErrorCode status = U_ZERO_ERROR;
    const auto size = static_cast<std::int32_t>(text.size());
    u_shapeArabic(text.data(), size, shaped.data(), size,
                  U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_FIXED_SPACES_NEAR | U_SHAPE_TEXT_DIRECTION_LOGICAL,
                  &status);
    if (U_FAILURE(status)) return;
    for (std::size_t i = 0; i < text.size(); ++i) gone[i] = shaped[i] == u' ' && text[i] != u' ';
    text = std::move(shaped);
}

// The places of the characters, from the right end of the line to the left.
std::vector<std::size_t> rightToLeftOrder(std::u16string& text) {
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_open(), &ubidi_close);
    UErrorCode status = U_ZERO_ERROR;
    ubidi_setPara(bidi.get(), text.data(), static_cast<std::int32_t>(text.size()), 1, nullptr, &status);
    const std::int32_t runs = ubidi_countRuns(bidi.get(), &status);
    if (U_FAILURE(status)) throw Error("The order of a text can't be found.");

    std::vector<std::size_t> order;
    const auto isMark = [&](std::size_t i) {
        return U16_IS_TRAIL(text[i]) || (u_getCombiningClass(text[i]) != 0);
    };
    for (std::int32_t run = runs - 1; run >= 0; --run) {
        std::int32_t start = 0, length = 0;
        const UBiDiDirection direction = ubidi_getVisualRun(bidi.get(), run, &start, &length);
        const auto first = static_cast<std::size_t>(start), end = first + static_cast<std::size_t>(length);
        if (direction == UBIDI_RTL) {
            for (std::size_t i = first; i < end; ++i) {
                text[i] = static_cast<char16_t>(u_charMirror(text[i]));
                order.push_back(i);
            }
            continue;
        }
        // Backwards, but marks and the second halves of characters stay behind what they belong to.
        for (std::size_t last = end; last > first;) {
            std::size_t i = last - 1;
            while (i > first && isMark(i)) --i;
            for (std::size_t part = i; part < last; ++part) order.push_back(part);
            last = i;
        }
    }
    return order;
}

}  // namespace

bool startsRightToLeft(std::string_view text) {
    for (std::size_t i = 0; i < text.size();) {
        if (const std::optional<std::size_t> end = tagEnd(text, i)) {
            i = *end;
            continue;
        }
        const char32_t character = nextCharacter(text, i);
        if (!isLetter(character)) continue;
        UErrorCode status = U_ZERO_ERROR;
        const UScriptCode script = uscript_getScript(static_cast<UChar32>(character), &status);
        return script == USCRIPT_HEBREW || script == USCRIPT_ARABIC;
    }
    return false;
}

std::string toRightToLeftOrder(std::string_view text) {
    Tagged tagged = withoutTags(text);
    std::vector<bool> gone(tagged.text.size());
    shape(tagged.text, gone);
    const std::vector<std::size_t> order = rightToLeftOrder(tagged.text);

    // Where each span begins and ends in the new order.
    std::vector<std::size_t> places(order.size());
    for (std::size_t i = 0; i < order.size(); ++i) places[order[i]] = i;
    std::vector<std::string> before(order.size()), behind(order.size());
    for (const Span& span : tagged.spans) {
        const auto [first, last] =
            std::minmax_element(places.begin() + static_cast<std::ptrdiff_t>(span.first),
                                places.begin() + static_cast<std::ptrdiff_t>(span.last));
        before[*first] += span.open;
        behind[*last].insert(0, span.close);
    }

    std::string result;
    std::u16string pending;
    const auto flush = [&] { result += toUtf8(std::exchange(pending, {})); };
    for (std::size_t i = 0; i < order.size(); ++i) {
        if (!before[i].empty()) flush(), result += before[i];
        const auto standing = std::find_if(tagged.standing.begin(), tagged.standing.end(),
                                           [&](const auto& tag) { return tag.first == order[i]; });
        if (standing != tagged.standing.end()) {
            flush();
            result += standing->second;
        } else if (!gone[order[i]]) {
            pending += tagged.text[order[i]];
        }
        if (!behind[i].empty()) flush(), result += behind[i];
    }
    flush();
    return result;
}

}  // namespace engine
