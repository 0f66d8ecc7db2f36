#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/culture.h"

namespace engine {

// A number as its decimal digits, from which all forms of numbers are written: what is shown is what a person would
// round, not what binary fractions hold (2.675 is 2.68).
class DecimalDigits {
public:
    static DecimalDigits of(float number);
    static DecimalDigits of(double number);
    static DecimalDigits of(std::int64_t number);
    static DecimalDigits of(std::uint64_t number);
    // "-12.5"
    static DecimalDigits of(std::string_view number);

    // Without a form: the shortest text that gives the number back, with an exponent where it would be long.
    std::string text(const NumberMarks& marks) const;
    // Forms with a letter (all but X) or a picture; none when there is no such form.
    std::optional<std::string> text(std::string_view form, const NumberMarks& marks) const;

private:
    friend class DigitPicture;

    char at(int place) const;  // 0: ones, 1: tens, -1: tenths
    void roundTo(int places);
    std::string fixed(int places, int leastWhole, bool separated, const NumberMarks& marks) const;

    bool isNegative_ = false;
    std::string digits_;  // without zeros at either end; empty: 0
    int point_ = 0;       // how many of them stand before the decimal point
};

}  // namespace engine
