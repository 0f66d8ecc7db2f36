#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// An exact number for money: 18 digits, of which any may stand behind the point. Sums and products are exact, or an
// error of the kind Overflow; quotients and conversions round halves to even.
class Decimal {
public:
    constexpr Decimal() = default;
    Decimal(std::int64_t whole);
    // The number that a person would write for the double: 15 digits. None for what can't be held.
    static std::optional<Decimal> fromDouble(double value);
    // "-12.50", with white space around it allowed.
    static std::optional<Decimal> parse(std::string_view text);

    double toDouble() const;
    // With a point, whatever the language, and without zeros at the end: "12.5".
    std::string text() const;
    Decimal rounded(int places = 0) const;

    Decimal operator+(Decimal other) const;
    Decimal operator-(Decimal other) const { return *this + -other; }
    Decimal operator-() const;
    Decimal operator*(Decimal other) const;
    Decimal operator/(Decimal other) const;
    Decimal& operator+=(Decimal other) { return *this = *this + other; }
    bool operator==(const Decimal&) const = default;
    std::strong_ordering operator<=>(const Decimal& other) const;

private:
    // The value is digits_ / 10^places_, without zeros at the end.
    static Decimal make(__int128 digits, int places);

    std::int64_t digits_ = 0;
    int places_ = 0;
};

}  // namespace engine
