/*
 * Provides the small value types for positions, areas, colours, turns and affine maps. Vectors are
 * the common currency: quaternions turn them, and Transform3 keeps its axes and origin as four of
 * them. Products of turns and of maps apply the right operand first. Nothing here clamps or checks
 * its input, so ranges and lengths are up to the caller.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

struct Vec2 {
    float x = 0, y = 0;
    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
    // Multiplies component by component; this isn't the dot product.
    constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
    constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    constexpr bool operator==(const Vec2&) const = default;
    float length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;
    constexpr Vec3() = default;
    constexpr Vec3(float x_, float y_, float z_ = 0) : x(x_), y(y_), z(z_) {}
    // Not explicit, so a Vec2 can be passed wherever a Vec3 is expected and lies at z = 0.
    constexpr Vec3(Vec2 v, float z_ = 0) : x(v.x), y(v.y), z(z_) {}
    constexpr Vec2 xy() const { return {x, y}; }
    constexpr Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr Vec3 operator*(Vec3 o) const { return {x * o.x, y * o.y, z * o.z}; }
    // A divisor of 0 gives infinities or NaN, so a length has to be tested before dividing by it.
    constexpr Vec3 operator/(float f) const { return {x / f, y / f, z / f}; }
    constexpr Vec3& operator+=(Vec3 o) { return *this = *this + o; }
    constexpr Vec3& operator-=(Vec3 o) { return *this = *this - o; }
    constexpr bool operator==(const Vec3&) const = default;
    float length() const { return std::sqrt(x * x + y * y + z * z); }
};

constexpr float dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// Upright to both arguments, and 0 when they are parallel. The order matters: x with y gives z, y
// with x gives -z.
constexpr Vec3 cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <class T>
constexpr T lerp(const T& from, const T& to, float t) {
    // `t` isn't clamped: from 0 to 10, a `t` of 1.5 gives 15. T needs +, - and a product with a
    // float, which Vec2, Vec3 and Color have.
    return from + (to - from) * t;
}

// Lower left corner and size, y up.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    constexpr Vec2 min() const { return {x, y}; }
    constexpr Vec2 max() const { return {x + width, y + height}; }
    constexpr Vec2 size() const { return {width, height}; }
    constexpr Vec2 center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to the rectangle, the right and upper ones don't. Of two
    // neighbours 10 wide at x = 0 and x = 10, only the second contains a point at x = 10.
    constexpr bool contains(Vec2 p) const {
        return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height;
    }
    // Rectangles that merely touch along an edge don't overlap.
    constexpr bool overlaps(const Rect& o) const {
        return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
    }
    constexpr bool operator==(const Rect&) const = default;
};

// Channels from 0 to 1, not premultiplied.
struct Color {
    // The default is opaque white, which leaves a colour unchanged when multiplied with it.
    float r = 1, g = 1, b = 1, a = 1;
    static constexpr Color fromBytes(int r, int g, int b, int a = 255) {
        return {r / 255.f, g / 255.f, b / 255.f, a / 255.f};
    }
    static constexpr Color white() { return {}; }
    static constexpr Color black() { return {0, 0, 0, 1}; }
    static constexpr Color clear() { return {0, 0, 0, 0}; }
    constexpr Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    // Scales alpha too; to fade a colour without darkening it, change only its alpha.
    constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    // Sums may go beyond 1 and differences below 0; they are kept as they are, so that lerp can
    // work with them.
    constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    constexpr bool operator==(const Color&) const = default;
};

// A turn, expected to have length 1. Negating all four numbers gives the same turn, yet == tells
// the two apart.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    // Degrees; applied about z, then x, then y.
    static Quaternion fromEuler(Vec3 degrees);
    // The axis may have any length except 0. A positive angle about z turns x towards y.
    static Quaternion aboutAxis(Vec3 axis, float degrees);
    // Each angle from 0 up to 360.
    Vec3 toEuler() const;
    // (a * b) * v equals a * (b * v), apart from rounding.
    Quaternion operator*(const Quaternion& o) const;
    Vec3 operator*(Vec3 v) const;
    // Flipping the vector part is the inverse only at length 1; otherwise a division by the
    // squared length would be needed.
    Quaternion inverse() const { return {-x, -y, -z, w}; }
    constexpr bool operator==(const Quaternion&) const = default;
};

// An affine map of space: three columns for the axes and one for the origin.
struct Transform3 {
    Vec3 axisX{1, 0, 0}, axisY{0, 1, 0}, axisZ{0, 0, 1}, origin;
    // Scales first, then turns, then moves.
    static Transform3 of(Vec3 position, const Quaternion& rotation, Vec3 scale);
    constexpr Vec3 apply(Vec3 p) const { return axisX * p.x + axisY * p.y + axisZ * p.z + origin; }
    // Leaves out the origin, because moving a map doesn't change directions or distances between
    // points.
    constexpr Vec3 applyDirection(Vec3 d) const { return axisX * d.x + axisY * d.y + axisZ * d.z; }
    // Applies `inner` first, so a parent's map stands on the left and its child's on the right.
    Transform3 operator*(const Transform3& inner) const;
    // An axis of length 0 maps to 0 instead of infinity.
    Transform3 inverse() const;
};

}  // namespace engine
