#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace Kestrova::Primitives {

// A count out of a maximum. Two progresses are ordered by how far they are, but equal only when both numbers are.
struct IntProgress {
    std::int32_t Value = 0, MaxValue = 0;

    float Normalized() const {
        return MaxValue == 0 ? 0 : static_cast<float>(Value) / static_cast<float>(MaxValue);
    }
    std::partial_ordering CompareTo(const IntProgress& other) const {
        return Normalized() <=> other.Normalized();
    }
    operator std::int32_t() const { return Value; }
    bool operator==(const IntProgress&) const = default;
    std::string ToString() const { return std::to_string(Value) + "/" + std::to_string(MaxValue); }
};

// A column and a row, or any other pair of whole numbers. Sums wrap.
struct IntVector2 {
    std::int32_t X = 0, Y = 0;

    IntVector2 operator+(IntVector2 other) const {
        const auto sum = [](std::int32_t a, std::int32_t b) {
            return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) + static_cast<std::uint32_t>(b));
        };
        return {sum(X, other.X), sum(Y, other.Y)};
    }
    bool operator==(const IntVector2&) const = default;
    std::string ToString() const { return "{" + std::to_string(X) + ", " + std::to_string(Y) + "}"; }
};

}  // namespace Kestrova::Primitives
