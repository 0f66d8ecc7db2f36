/*
 * Fills the holes of a text pattern with values written in a given form and culture. fillHoles
 * scans the pattern, holeAt takes one hole apart, and a callback supplies its text: formatFor
 * picks the value by the number in the hole, formatNamed by the order of the holes.
 * FormatValue::text then writes the value according to the type it holds. An empty optional
 * anywhere on this path means that the hole can't be filled, and fillHoles leaves it in the text
 * as written; nothing is thrown for a bad pattern.
 */
#include "engine/base/format.h"

#include <charconv>
#include <cmath>

#include "engine/base/date_text.h"
#include "engine/base/number_text.h"
#include "engine/base/text.h"

namespace engine {
namespace {

struct Hole {
    // Views into the pattern, valid as long as its text is.
    std::string_view name, form;
    int width = 0;  // the least; negative: the text stands at the left
    // The position just after the closing brace, where scanning goes on.
    std::size_t end = 0;
};

// "{name,width:form}" at the position.
std::optional<Hole> holeAt(std::string_view pattern, std::size_t start) {
    const std::size_t end = pattern.find('}', start);
    if (end == pattern.npos) return {};
    std::string_view content = pattern.substr(start + 1, end - start - 1);
    Hole hole{.end = end + 1};
    // The form is split off before the comma is looked for, since it may contain commas itself:
    // "{0,8:#,##0}" has the width 8 and the form "#,##0".
    if (const std::size_t colon = content.find(':'); colon != content.npos) {
        hole.form = content.substr(colon + 1);
        content = content.substr(0, colon);
    }
    if (const std::size_t comma = content.find(','); comma != content.npos) {
        const std::optional<int> width = parseInt(content.substr(comma + 1));
        // The limit keeps a pattern from asking for huge padding.
        if (!width || std::abs(*width) > 1000) return {};
        hole.width = *width;
        content = content.substr(0, comma);
    }
    // A second opening brace means that the first was plain text: in "{a {b}" the first is copied
    // and the scan then finds "{b}".
    if (content.empty() || content.find('{') != content.npos) return {};
    hole.name = content;
    return hole;
}

void appendPadded(std::string& text, std::string_view value, int width) {
    // Counts characters and not bytes, so text beyond ASCII lines up too. The width is a minimum
    // and longer values aren't cut: "ab" gives "   ab" for 5 and "ab   " for -5.
    const std::size_t size = countCharacters(value), least = static_cast<std::size_t>(std::abs(width));
    const std::string room(least > size ? least - size : 0, ' ');
    text += width > 0 ? room : "";
    text += value;
    text += width < 0 ? room : "";
}

// `valueOf` gives a hole's text, or none to leave it as it is written.
template <class ValueOf>
std::string fillHoles(std::string_view pattern, ValueOf valueOf) {
    std::string text;
    text.reserve(pattern.size() + 32);
    for (std::size_t i = 0; i < pattern.size();) {
        const std::size_t brace = std::min(pattern.find_first_of("{}", i), pattern.size());
        text += pattern.substr(i, brace - i);
        i = brace;
        if (i == pattern.size()) break;
        // A doubled brace stands for one and is checked before holes, so "{{0}}" gives "{0}".
        if (i + 1 < pattern.size() && pattern[i + 1] == pattern[i]) {
            text += pattern[i];
            i += 2;
            continue;
        }
        const std::optional<Hole> hole = pattern[i] == '{' ? holeAt(pattern, i) : std::nullopt;
        const std::optional<std::string> value = hole ? valueOf(*hole) : std::nullopt;
        if (value) {
            appendPadded(text, *value, hole->width);
            i = hole->end;
        } else {
            // Copies the brace alone and goes on right behind it, so the rest of an unfilled hole
            // follows as ordinary text.
            text += pattern[i++];
        }
    }
    return text;
}

std::optional<std::string> hexText(std::uint64_t bits, std::string_view form) {
    // The form must not be empty. "X" alone asks for at least one digit; for 255, "X4" gives
    // "00FF" and "x4" gives "00ff".
    const std::optional<int> least = form.size() == 1 ? 1 : parseInt(form.substr(1));
    if (!least || *least < 0 || *least > 99) return {};
    // 64 bits never need more than 16 hex digits, so the conversion can't run out of room.
    char digits[16];
    std::string text(digits, std::to_chars(digits, digits + sizeof digits, bits, 16).ptr);
    if (form[0] == 'X') text = toUpperInvariant(text);
    if (text.size() < static_cast<std::size_t>(*least))
        text.insert(0, static_cast<std::size_t>(*least) - text.size(), '0');
    return text;
}

template <std::floating_point Number>
std::optional<std::string> numberText(Number number, std::string_view form, const Culture& culture) {
    // These have no digits to lay out, so the form is ignored for them.
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number < 0 ? "-∞" : "∞";
    return DecimalDigits::of(number).text(form, culture.numberMarks());
}

}  // namespace

std::optional<std::string> FormatValue::text(std::string_view form, const Culture& culture) const {
    struct Writer {
        std::string_view form;
        const Culture& culture;

        std::optional<std::string> operator()(std::monostate) const { return ""; }
        std::optional<std::string> operator()(bool flag) const { return flag ? "True" : "False"; }
        std::optional<std::string> operator()(const Whole& number) const {
            // Keeps the bit pattern, from which unsigned values above INT64_MAX are read back.
            const auto bits = static_cast<std::uint64_t>(number.value);
            if (form.empty()) return number.isUnsigned ? std::to_string(bits) : std::to_string(number.value);
            if (form[0] == 'X' || form[0] == 'x') {
                // Cuts the sign extension down to the number's own size: -1 in 2 bytes gives FFFF
                // and not sixteen F. Eight bytes are left out because a shift by 64 is undefined.
                return hexText(number.bytes < 8 ? bits & ((1ull << number.bytes * 8) - 1) : bits, form);
            }
            return (number.isUnsigned ? DecimalDigits::of(bits) : DecimalDigits::of(number.value))
                .text(form, culture.numberMarks());
        }
        std::optional<std::string> operator()(float number) const {
            return numberText(number, form, culture);
        }
        std::optional<std::string> operator()(double number) const {
            return numberText(number, form, culture);
        }
        std::optional<std::string> operator()(const Decimal& number) const {
            // Goes by way of text and not of a double, which would change digits.
            return DecimalDigits::of(std::string_view(number.text())).text(form, culture.numberMarks());
        }
        std::optional<std::string> operator()(TimeSpan span) const { return spanText(span, form); }
        std::optional<std::string> operator()(DateTime moment) const {
            return momentText(moment, form, culture);
        }
        std::optional<std::string> operator()(std::string_view text) const { return std::string(text); }
    };
    return std::visit(Writer{form, culture}, value_);
}

std::string formatFor(const Culture& culture, std::string_view pattern, std::span<const FormatValue> values) {
    return fillHoles(pattern, [&](const Hole& hole) -> std::optional<std::string> {
        const std::optional<int> index = parseInt(hole.name);
        // The sign is checked before the cast, which would turn -1 into a huge index. With the
        // single value 7, "{0} {5}" gives "7 {5}".
        if (!index || *index < 0 || static_cast<std::size_t>(*index) >= values.size()) return {};
        return values[static_cast<std::size_t>(*index)].text(hole.form, culture);
    });
}

// Doesn't depend on the current culture, unlike formatShown.
std::string format(std::string_view pattern, std::initializer_list<FormatValue> values) {
    return formatFor(Culture::invariant(), pattern, values);
}
std::string formatShown(std::string_view pattern, std::initializer_list<FormatValue> values) {
    return formatFor(Culture::current(), pattern, values);
}

std::string toText(const FormatValue& value, std::string_view form) {
    // A form that the value refuses gives way to its plain text, so callers get a text in any
    // case.
    if (auto text = value.text(form)) return *std::move(text);
    return value.text().value_or("");
}

std::string formatNamed(std::string_view pattern, std::span<const FormatValue> values,
                        std::vector<std::string_view>* names) {
    // Values go to holes by order, and names aren't compared: "{a} {a}" takes two values. Holes
    // left when the values run out stay as written.
    std::size_t next = 0;
    return fillHoles(pattern, [&](const Hole& hole) -> std::optional<std::string> {
        if (next == values.size()) return {};
        // Added to what `names` already holds. The views point into the pattern, which must
        // outlive them.
        if (names) names->push_back(hole.name);
        return toText(values[next++], hole.form);
    });
}

}  // namespace engine
