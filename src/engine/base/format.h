#pragma once

#include <concepts>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/culture.h"
#include "engine/base/datetime.h"
#include "engine/base/decimal.h"

// Texts with holes.
//
//     format("{0}/{1}", {value, most})            "3/10"; the same in every language: for logs, saves, requests
//     formatShown("{0:n0} coins", {coins})        "12,500 coins", or "12.500 coins": for players
//     format("{0:mm}:{0:ss}", {timeLeft})         "04:09"
//
// Formats come from translations and settings, so nothing here is an error: a hole without a value, one whose
// form doesn't suit the value, and stray braces stay as they are written. "{{" and "}}" are single braces.
//
// Forms of numbers: N (thousands separated, two decimals), F (without separators), D (whole), X and x
// (hexadecimal), P (per cent), each with a number of digits if need be: N0, F8, D4; or a picture of the digits:
// "0.00", "0.##", "#,##0", with other forms for negative numbers and zero behind ";". Halves go away from zero.
// Forms of spans: "c" ([-][d.]hh:mm:ss[.fffffff]), "g" (shorter), or made of d, h, m, s, f.
// Forms of moments: "o", "s", "u", or made of d, M, y, H, h, m, s, f, t, z.

namespace engine {

// What fills a hole. It only points to texts, so it is made where it is used.
class FormatValue {
public:
    FormatValue() = default;
    FormatValue(bool flag) : value_(flag) {}
    template <std::integral T>
    requires(!std::same_as<T, char> && !std::same_as<T, char32_t>) FormatValue(T number)
        : value_(Whole{static_cast<std::int64_t>(number), sizeof(T), std::unsigned_integral<T>}) {}
    FormatValue(float number) : value_(number) {}
    FormatValue(double number) : value_(number) {}
    FormatValue(Decimal number) : value_(number) {}
    FormatValue(TimeSpan span) : value_(span) {}
    FormatValue(DateTime moment) : value_(moment) {}
    FormatValue(std::string_view text) : value_(text) {}
    FormatValue(const std::string& text) : value_(std::string_view(text)) {}
    FormatValue(const char* text) : value_(std::string_view(text ? text : "")) {}
    template <class T>
    FormatValue(const std::optional<T>& value) {
        if (value) *this = FormatValue(*value);
    }

    // None when the form doesn't suit the value. Nothing and flags have no forms: "", "True", "False".
    std::optional<std::string> text(std::string_view form = {},
                                    const Culture& culture = Culture::invariant()) const;

private:
    struct Whole {
        std::int64_t value;
        std::size_t bytes;
        bool isUnsigned;
    };
    std::variant<std::monostate, bool, Whole, float, double, Decimal, TimeSpan, DateTime, std::string_view>
        value_;
};

std::string format(std::string_view pattern, std::initializer_list<FormatValue> values);
// As the session's language writes numbers and dates. Main thread only.
std::string formatShown(std::string_view pattern, std::initializer_list<FormatValue> values);
std::string formatFor(const Culture& culture, std::string_view pattern, std::span<const FormatValue> values);

// One value; a form that doesn't suit it is left out.
std::string toText(const FormatValue& value, std::string_view form = {});

// The holes have names in place of numbers and are filled in the order in which they stand: "{Name} failed: {Reason:N}".
// `names` gets those of the holes that were filled.
std::string formatNamed(std::string_view pattern, std::span<const FormatValue> values,
                        std::vector<std::string_view>* names = nullptr);

// Reads what the forms "o", "s" and "u" write, with a zone or without (then it is UTC); also a date alone.
std::optional<DateTime> parseDateTime(std::string_view text);

}  // namespace engine
