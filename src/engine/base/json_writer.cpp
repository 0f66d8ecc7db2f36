/*
 * Each value goes through beforeValue(), which settles the comma and line break in front of it,
 * and then adds its own text to out_. hasItems_ holds one flag per open bracket, so its size is
 * the depth and its last entry tells whether a comma is due. Inside an object, name() must come
 * before each value, and each begin needs its end.
 */
#include "engine/base/json_writer.h"

#include <charconv>
#include <cmath>

#include "engine/base/text.h"

namespace engine {
namespace {

template <class Number>
void appendNumber(std::string& out, Number value) {
    // The longest results, 20 characters for an integer and 24 for a double, fit in here, so the
    // error needs no look.
    char buffer[32];
    const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
    out.append(buffer, end);
}

template <class Number>
void appendReal(std::string& out, Number value) {
    // Only the text from here on is searched, since earlier numbers in `out` may hold a point. 5
    // gives "5" and then "5.0", while 1e+30 stays as it is.
    const std::size_t start = out.size();
    appendNumber(out, std::isfinite(value) ? value : Number(0));
    // A whole one stays recognisable as a real number.
    if (out.find_first_of(".e", start) == std::string::npos) out += ".0";
}

}  // namespace

void JsonWriter::name(std::string_view name) {
    beforeValue();
    quote(name);
    out_ += indent_ < 0 ? ":" : ": ";
    afterName_ = true;
}

void JsonWriter::integer(std::int64_t value) {
    beforeValue();
    appendNumber(out_, value);
}

void JsonWriter::unsignedInteger(std::uint64_t value) {
    beforeValue();
    appendNumber(out_, value);
}

void JsonWriter::number(double value) {
    beforeValue();
    appendReal(out_, value);
}

void JsonWriter::number(float value) {
    beforeValue();
    appendReal(out_, value);
}

void JsonWriter::text(std::string_view value) {
    beforeValue();
    quote(value);
}

void JsonWriter::raw(std::string_view json) {
    beforeValue();
    out_ += json;
}

void JsonWriter::begin(char bracket) {
    beforeValue();
    out_ += bracket;
    hasItems_.push_back(false);
}

void JsonWriter::end(char bracket) {
    // Popped before the line break, so that the closing bracket stands one level further out than
    // the items. An empty pair stays together.
    const bool hadItems = hasItems_.back();
    hasItems_.pop_back();
    if (hadItems) breakLine();
    out_ += bracket;
}

void JsonWriter::beforeValue() {
    // After a name the comma and break are already written, and at the top level there is nothing
    // to separate.
    if (!afterName_ && !hasItems_.empty()) {
        if (hasItems_.back()) out_ += ',';
        hasItems_.back() = true;
        breakLine();
    }
    afterName_ = false;
}

void JsonWriter::breakLine() {
    if (indent_ < 0) return;
    out_ += '\n';
    out_.append(hasItems_.size() * static_cast<std::size_t>(indent_), ' ');
}

void JsonWriter::quote(std::string_view value) {
    out_ += '"';
    std::size_t plain = 0;  // start of the stretch that needs no change
    for (std::size_t i = 0; i < value.size();) {
        const auto c = static_cast<unsigned char>(value[i]);
        if (c >= 0x20 && c < 0x80 && c != '"' && c != '\\') {
            ++i;
            continue;
        }
        std::size_t next = i;
        // A character that reads well stays in the stretch. U+FFFD itself counts as broken here,
        // but is replaced by itself.
        const bool isWhole = c >= 0x80 && nextCharacter(value, next) != 0xFFFD;
        if (isWhole) {
            i = next;
            continue;
        }
        out_.append(value, plain, i - plain);
        plain = i = c < 0x80 ? i + 1 : next;
        if (c >= 0x80) {
            appendCharacter(out_, 0xFFFD);
            continue;
        }
        switch (c) {
            case '"':
                out_ += "\\\"";
                break;
            case '\\':
                out_ += "\\\\";
                break;
            case '\b':
                out_ += "\\b";
                break;
            case '\f':
                out_ += "\\f";
                break;
            case '\n':
                out_ += "\\n";
                break;
            case '\r':
                out_ += "\\r";
                break;
            case '\t':
                out_ += "\\t";
                break;
            default: {
                constexpr std::string_view digits = "0123456789abcdef";
                out_ += "\\u00";
                out_ += digits[c >> 4];
                out_ += digits[c & 15];
            }
        }
    }
    out_.append(value, plain);
    out_ += '"';
}

}  // namespace engine
