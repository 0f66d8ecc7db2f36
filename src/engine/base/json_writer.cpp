#include "engine/base/json_writer.h"

#include <charconv>
#include <cmath>

namespace engine {
namespace {

// The length of the UTF-8 sequence at the start of `text`; 0 when it isn't one.
std::size_t sequenceLength(std::string_view text) {
    const auto byte = [&](std::size_t i) {
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    const auto follows = [&](std::size_t i) { return (byte(i) & 0xC0) == 0x80; };
    const unsigned first = byte(0);
    if (first < 0x80) return 1;
    if (first >= 0xC2 && first <= 0xDF) return follows(1) ? 2 : 0;
    if (first >= 0xE0 && first <= 0xEF) {
        const bool isShort = first == 0xE0 && byte(1) < 0xA0, isSurrogate = first == 0xED && byte(1) > 0x9F;
        return follows(1) && follows(2) && !isShort && !isSurrogate ? 3 : 0;
    }
    if (first >= 0xF0 && first <= 0xF4) {
        const bool isShort = first == 0xF0 && byte(1) < 0x90, isBeyond = first == 0xF4 && byte(1) > 0x8F;
        return follows(1) && follows(2) && follows(3) && !isShort && !isBeyond ? 4 : 0;
    }
    return 0;
}

template <class Number>
void appendNumber(std::string& out, Number value) {
    char buffer[32];
    const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
    out.append(buffer, end);
}

template <class Number>
void appendReal(std::string& out, Number value) {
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
    const bool hadItems = hasItems_.back();
    hasItems_.pop_back();
    if (hadItems) breakLine();
    out_ += bracket;
}

void JsonWriter::beforeValue() {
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
        const std::size_t length = sequenceLength(value.substr(i));
        if (length > 1) {
            i += length;
            continue;
        }
        out_.append(value, plain, i - plain);
        plain = ++i;
        if (length == 0) {
            out_ += "\xEF\xBF\xBD";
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
