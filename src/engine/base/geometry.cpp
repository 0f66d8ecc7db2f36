/*
 * Converts between angles in degrees, quaternions and affine maps. Euler angles become quaternions
 * through aboutAxis() and the product, toEuler() reads them back from three turned axes, and
 * Transform3::of() turns scaled axes into the columns of a map. Turning a vector relies on
 * quaternions of length 1, which the product keeps up.
 */
#include "engine/base/geometry.h"

#include <numbers>

namespace engine {
namespace {

constexpr float radians = std::numbers::pi_v<float> / 180;

float positiveAngle(float radian) {
    const float degrees = radian / radians;
    // asin and atan2 give at most half a turn either way, so adding 360 once is enough: -30
    // becomes 330.
    const float positive = degrees < 0 ? degrees + 360 : degrees;
    // A tiny negative angle plus 360 rounds to 360 itself, which is outside the range, so it
    // becomes 0.
    return positive < 360 ? positive : 0;
}

Vec3 withLength1(Vec3 v) {
    const float length = v.length();
    return length > 0 ? v / length : Vec3{};
}

}  // namespace

Quaternion Quaternion::aboutAxis(Vec3 axis, float degrees) {
    // A quaternion holds half the angle: 90 degrees about z give z and w of about 0.707.
    const Vec3 part = withLength1(axis) * std::sin(degrees * radians / 2);
    return {part.x, part.y, part.z, std::cos(degrees * radians / 2)};
}

Quaternion Quaternion::fromEuler(Vec3 degrees) {
    const Quaternion turn = aboutAxis({0, 0, 1}, degrees.z);
    if (degrees.x == 0 && degrees.y == 0) return turn;
    return aboutAxis({0, 1, 0}, degrees.y) * aboutAxis({1, 0, 0}, degrees.x) * turn;
}

Vec3 Quaternion::toEuler() const {
    const Vec3 right = *this * Vec3{1, 0, 0}, up = *this * Vec3{0, 1, 0}, forward = *this * Vec3{0, 0, 1};
    // With this order of turns, forward.y is -sin(x). Rounding can push it just past 1, where asin
    // would give NaN.
    const float sinX = std::clamp(-forward.y, -1.f, 1.f);
    const float x = positiveAngle(std::asin(sinX));
    // Looking straight up or down, turns about y and z are the same.
    if (std::abs(sinX) > 0.99999f) return {x, 0, positiveAngle(std::atan2(-up.x, right.x))};
    // Both arguments of each atan2 carry the factor cos(x), which is positive here and so doesn't
    // change the angle.
    return {x, positiveAngle(std::atan2(forward.x, forward.z)), positiveAngle(std::atan2(right.y, up.y))};
}

Quaternion Quaternion::operator*(const Quaternion& o) const {
    const Quaternion product{w * o.x + x * o.w + y * o.z - z * o.y, w * o.y - x * o.z + y * o.w + z * o.x,
                             w * o.z + x * o.y - y * o.x + z * o.w, w * o.w - x * o.x - y * o.y - z * o.z};
    // Its length stays 1. Otherwise, what turns a little in each frame would have another size after some days.
    const float square =
        product.x * product.x + product.y * product.y + product.z * product.z + product.w * product.w;
    // One Newton step towards 1 / sqrt(square), without a root: 1.0002 gives 0.9999. It is
    // accurate only near 1.
    const float scale = (3 - square) / 2;
    return {product.x * scale, product.y * scale, product.z * scale, product.w * scale};
}

Vec3 Quaternion::operator*(Vec3 v) const {
    const Vec3 axis{x, y, z};
    const Vec3 side = cross(axis, v) * 2;
    return v + side * w + cross(axis, side);
}

Transform3 Transform3::of(Vec3 position, const Quaternion& rotation, Vec3 scale) {
    if (rotation == Quaternion{}) {
        return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    }
    return {rotation * Vec3{scale.x, 0, 0}, rotation * Vec3{0, scale.y, 0}, rotation * Vec3{0, 0, scale.z},
            position};
}

Transform3 Transform3::operator*(const Transform3& inner) const {
    return {applyDirection(inner.axisX), applyDirection(inner.axisY), applyDirection(inner.axisZ),
            apply(inner.origin)};
}

Transform3 Transform3::inverse() const {
    Vec3 axes[] = {axisX, axisY, axisZ};
    bool flat[3];
    for (int i = 0; i < 3; ++i) flat[i] = dot(axes[i], axes[i]) == 0;
    // Flat axes are replaced by upright ones for the calculation, and their results by 0.
    for (int i = 0; i < 3; ++i) {
        if (!flat[i]) continue;
        Vec3& axis = axes[i];
        const Vec3 &next = axes[(i + 1) % 3], &last = axes[(i + 2) % 3];
        // For a scale of (2, 0, 4), y is flat and becomes (0, 1, 0). The volume is then 8, and the
        // rows give 0.5, 0 and 0.25.
        axis = withLength1(cross(next, last));
        if (dot(axis, axis) > 0) continue;
        const Vec3 other = dot(next, next) > 0 ? next : last;
        // With a second flat axis the cross product is 0, so any direction upright to the
        // remaining axis will do. The helper axis is chosen so that it can't be parallel to it.
        axis =
            withLength1(cross(other, std::abs(other.x) > std::abs(other.y) ? Vec3{0, 1, 0} : Vec3{1, 0, 0}));
        if (dot(axis, axis) == 0) axis = {i == 0 ? 1.f : 0.f, i == 1 ? 1.f : 0.f, i == 2 ? 1.f : 0.f};
    }
    const float volume = dot(axes[0], cross(axes[1], axes[2]));
    Vec3 rows[3];
    // Axes that lie in one plane without being flat leave a volume of 0; the rows then stay 0
    // instead of being divided by it.
    for (int i = 0; i < 3 && volume != 0; ++i) {
        if (!flat[i]) rows[i] = cross(axes[(i + 1) % 3], axes[(i + 2) % 3]) / volume;
    }
    Transform3 result{{rows[0].x, rows[1].x, rows[2].x},
                      {rows[0].y, rows[1].y, rows[2].y},
                      {rows[0].z, rows[1].z, rows[2].z},
                      {}};
    // Undoes the move last, in the inverted axes, so it needs the finished columns.
    result.origin = -result.applyDirection(origin);
    return result;
}

}  // namespace engine
