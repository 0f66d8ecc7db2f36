#pragma once

#include <functional>
#include <type_traits>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/tween/tween.h"

// Glide makes tweens:
//
//     glide::scale(node, 1.2f, 0.15f).ease(Ease::OutBack).onComplete([=] { ... });
//     Sequence arrival = glide::sequence();
//     arrival.append(glide::move(coin, purse, 0.6f)).join(glide::fade(glow, 0, 0.6f)).append([=] { add(); });
//
// All change from the present value to the given one in the given seconds, with the ease OutQuad, in scaled
// time, and end when their target is gone. Tweens run in the order in which they were made: of two on one
// value, the newer one wins.

namespace engine {

class Fadable;
class Node;
class RectTransform;
class Referable;
class Tintable;

namespace glide {

// Places in the world
Tween move(Node& node, Vec3 to, float seconds);
Tween moveX(Node& node, float to, float seconds);
Tween moveY(Node& node, float to, float seconds);
// Straight from point to point, at an even speed.
Tween path(Node& node, std::vector<Vec3> points, float seconds);
// Places in the parent
Tween moveLocal(Node& node, Vec3 to, float seconds);
Tween moveLocalX(Node& node, float to, float seconds);
Tween moveLocalY(Node& node, float to, float seconds);

Tween moveAnchored(RectTransform& rectangle, Vec2 to, float seconds);
Tween moveAnchoredX(RectTransform& rectangle, float to, float seconds);
Tween moveAnchoredY(RectTransform& rectangle, float to, float seconds);
Tween resize(RectTransform& rectangle, Vec2 sizeDelta, float seconds);

Tween scale(Node& node, Vec3 to, float seconds);
Tween scale(Node& node, float to, float seconds);
Tween scaleX(Node& node, float to, float seconds);
Tween scaleY(Node& node, float to, float seconds);

enum class Turn {
    Shortest,  // never more than half a turn on each axis
    Full,      // as many turns as the angles say
    ByLocal,   // the angles are added, about the node's own axes
};
Tween rotate(Node& node, Vec3 degrees, float seconds, Turn turn = Turn::Shortest);
Tween rotateLocal(Node& node, Vec3 degrees, float seconds, Turn turn = Turn::Shortest);

// There and back around the present value, `vibrato` times a second, weaker and weaker. `elasticity` from 0
// to 1 says how far it swings to the other side.
Tween punchPosition(Node& node, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);
Tween punchRotation(Node& node, Vec3 degrees, float seconds, int vibrato = 10, float elasticity = 1);
Tween punchScale(Node& node, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);
// Jumps about in changing directions, each up to `randomness` degrees away from straight back, and fades out.
Tween shakePosition(Node& node, float seconds, float strength = 100, int vibrato = 10, float randomness = 90);

Tween fade(Fadable& target, float alpha, float seconds);
Tween tint(Tintable& target, const Color& to, float seconds);

// Any value of `owner`: float, double, int, std::int64_t, Vec2, Vec3 or Color. The end value is written
// exactly.
template <class T>
Tween value(const Referable& owner, std::function<std::type_identity_t<T>()> get,
            std::function<void(std::type_identity_t<T>)> set, T to, float seconds);
// Without an owner, it runs until it is stopped.
template <class T>
Tween value(std::function<std::type_identity_t<T>()> get, std::function<void(std::type_identity_t<T>)> set,
            T to, float seconds);

// Calls once after the seconds, in unscaled time, never inside this call. `complete` runs it now.
Tween call(float seconds, std::function<void()> then);
// The same, unless its owner is gone by then.
Tween call(const Referable& owner, float seconds, std::function<void()> then);
// Calls each `interval` seconds, `count` times or, with -1, until it is stopped; at 0 seconds once an update.
Tween repeat(float interval, int count, std::function<void()> each);

Sequence sequence();

// All tweens of a node's place, pose and rectangle, or of a component.
void killAll(const Referable& target, bool completeFirst = false);
void restartAll(const Referable& target);

}  // namespace glide
}  // namespace engine
