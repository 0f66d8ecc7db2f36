/*
 * Keeps decimal numbers as a 64-bit run of digits and a count of places behind the point, and
 * calculates with them in 128 bits. The constructor, the two conversions and the arithmetic hand
 * their wide results to make, which brings them into the stored form or throws Overflow.
 * Comparison and addition first scale both sides to the same number of places. Stored digits stay
 * within mostDigits on either side of zero, which is what keeps the 128-bit steps from
 * overflowing.
 */
#include "engine/base/decimal.h"

#include <cmath>
#include <cstdio>

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace engine {
namespace {

constexpr int mostPlaces = 18;
constexpr std::int64_t mostDigits = 999'999'999'999'999'999;

// An exponent of zero or less gives 1. 10^38 is the highest power that the type holds.
__int128 powerOfTen(int exponent) {
    __int128 power = 1;
    while (exponent-- > 0) power *= 10;
    return power;
}

// Halves go to the even neighbour.
__int128 divideToEven(__int128 value, __int128 divisor) {
    // Division cuts toward zero, so the rest decides about one step away from it: 25 / 10 stays 2,
    // 35 / 10 becomes 4, -35 / 10 becomes -4.
    const __int128 quotient = value / divisor;
    __int128 rest = value % divisor;
    if (rest < 0) rest = -rest;
    const __int128 size = divisor < 0 ? -divisor : divisor;
    const bool up = rest * 2 > size || (rest * 2 == size && quotient % 2 != 0);
    // The direction comes from the operands, because a quotient of 0 has no sign: -7 / 10 must
    // give -1.
    return up ? quotient + ((value < 0) == (divisor < 0) ? 1 : -1) : quotient;
}

bool fits(__int128 digits) {
    return digits <= mostDigits && digits >= -mostDigits;
}

}  // namespace

// Zeros go first, as the defaulted == compares the two fields directly: 1250 with 2 places is
// stored as 125 with 1.
Decimal Decimal::make(__int128 digits, int places) {
    while (places > 0 && digits % 10 == 0) digits /= 10, --places;
    // What is too long loses digits behind the point.
    while (places > 0 && (places > mostPlaces || !fits(digits))) digits = divideToEven(digits, 10), --places;
    if (!fits(digits)) throw Error(ErrorKind::Overflow, "The number has too many digits.");
    Decimal result;
    result.digits_ = static_cast<std::int64_t>(digits);
    // Shortening can leave 0 with places still counted, and zero needs one form.
    result.places_ = digits == 0 ? 0 : places;
    return result;
}

// Throws Overflow from 19 digits on.
Decimal::Decimal(std::int64_t whole) : Decimal(make(whole, 0)) {}

std::optional<Decimal> Decimal::fromDouble(double value) {
    if (!std::isfinite(value) || std::fabs(value) >= 1e18) return {};
    char text[64];
    std::snprintf(text, sizeof text, "%.14e", value);
    // One digit, the point, fourteen digits, the exponent.
    const bool isNegative = text[0] == '-';
    // Steps over the sign, so that the digits sit at fixed positions.
    const char* number = text + isNegative;
    __int128 digits = 0;
    for (int i = 0; i < 16; ++i) {
        if (number[i] != '.') digits = digits * 10 + (number[i] - '0');
    }
    // The exponent starts at index 17, after the "e". 12.5 prints as 1.25000000000000e+01, which
    // gives 125000000000000 with 13 places, and make trims it to 125 with 1.
    int places = 14 - std::atoi(number + 17);
    // Exponents of -17 and below give zero, not none.
    if (places > 30) return Decimal();
    if (places < 0) digits *= powerOfTen(-places), places = 0;
    return make(isNegative ? -digits : digits, places);
}

std::optional<Decimal> Decimal::parse(std::string_view text) {
    text = trim(text);
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    __int128 digits = 0;
    int places = 0, count = 0;
    bool hasPoint = false;
    for (const char c : text) {
        if (c == '.' && !hasPoint) {
            hasPoint = true;
        } else if (c < '0' || c > '9' || ++count > 36) {
            // 36 digits, leading zeros included, keep the sum within 128 bits.
            return {};
        } else {
            digits = digits * 10 + (c - '0');
            places += hasPoint;
        }
    }
    // Refuses a lone sign or point, and a whole part of more than 18 digits.
    if (count == 0 || !fits(digits / powerOfTen(places))) return {};
    return make(isNegative ? -digits : digits, places);
}

double Decimal::toDouble() const {
    return static_cast<double>(digits_) / std::pow(10.0, places_);
}

std::string Decimal::text() const {
    std::string number = std::to_string(digits_ < 0 ? -digits_ : digits_);
    const auto places = static_cast<std::size_t>(places_);
    if (places > 0) {
        // 5 with 2 places is padded to "005", so that the point has a digit before it: "0.05".
        if (number.size() <= places) number.insert(0, places + 1 - number.size(), '0');
        number.insert(number.size() - places, 1, '.');
    }
    return digits_ < 0 ? "-" + number : number;
}

Decimal Decimal::rounded(int places) const {
    if (places_ <= places) return *this;
    return make(divideToEven(digits_, powerOfTen(places_ - places)), places);
}

Decimal Decimal::operator+(Decimal other) const {
    const int places = std::max(places_, other.places_);
    // 1.5 + 0.25 becomes 150 + 25 with 2 places.
    return make(digits_ * powerOfTen(places - places_) + other.digits_ * powerOfTen(places - other.places_),
                places);
}

Decimal Decimal::operator-() const {
    Decimal result = *this;
    result.digits_ = -digits_;
    return result;
}

Decimal Decimal::operator*(Decimal other) const {
    // Without the cast the product would be calculated in 64 bits.
    return make(static_cast<__int128>(digits_) * other.digits_, places_ + other.places_);
}

Decimal Decimal::operator/(Decimal other) const {
    if (other.digits_ == 0) throw Error::invalidOperation("A decimal is divided by zero.");
    // As many digits as there is room for: 18 behind the point before the divisor's own places count.
    const __int128 digits = divideToEven(digits_ * powerOfTen(mostPlaces), other.digits_);
    const int places = places_ + mostPlaces - other.places_;
    return places >= 0 ? make(digits, places) : make(digits * powerOfTen(-places), 0);
}

std::strong_ordering Decimal::operator<=>(const Decimal& other) const {
    const int places = std::max(places_, other.places_);
    return digits_ * powerOfTen(places - places_) <=> other.digits_ * powerOfTen(places - other.places_);
}

}  // namespace engine
