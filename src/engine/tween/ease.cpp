/*
 * Turns the progress of a tween into the share of the way that it has covered. easeAt sends the
 * flashing eases to flash and splits the others by their number into a shape and a direction. Only
 * the In form of a shape is computed, by `in`; Out and InOut are mirrored from it. This rests on
 * the order of Ease: from InSine on, In, Out and InOut for each Shape in turn, with the flashing
 * ones last.
 */
#include "engine/tween/ease.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

// Each shape is given by its In form, from 0 to 1; the others mirror it.
enum class Shape { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };

// Four pieces of one parabola. As 7.5625 is 2.75 squared, the first reaches 1 at `part`; the
// others start and end at 1 and dip to 0.75, 0.9375 and 0.984375.
float bounceOut(float t) {
    constexpr float steep = 7.5625f, part = 1 / 2.75f;
    if (t < part) return steep * t * t;
    if (t < 2 * part) return steep * (t - 1.5f * part) * (t - 1.5f * part) + 0.75f;
    if (t < 2.5f * part) return steep * (t - 2.25f * part) * (t - 2.25f * part) + 0.9375f;
    return steep * (t - 2.625f * part) * (t - 2.625f * part) + 0.984375f;
}

float in(Shape shape, float t, float overshoot) {
    switch (shape) {
        case Shape::Sine:
            return 1 - std::cos(t * pi / 2);
        case Shape::Quad:
            return t * t;
        case Shape::Cubic:
            return t * t * t;
        case Shape::Quart:
            return t * t * t * t;
        case Shape::Quint:
            return t * t * t * t * t;
        case Shape::Expo:
            // Gives about 0.001 rather than 0 at the start; easeAt answers for both ends itself.
            return std::exp2(10 * (t - 1));
        case Shape::Circ:
            return 1 - std::sqrt(1 - t * t);
        case Shape::Elastic: {
            constexpr float period = 0.3f;
            // Below 1, asin would have no result. The shift makes the wave arrive at exactly 1
            // when t is 1.
            const float height = std::max(overshoot, 1.f);
            const float shift = period / (2 * pi) * std::asin(1 / height);
            return -height * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * pi / period);
        }
        case Shape::Back:
            // Goes below 0 first: with an overshoot of 1.7, t = 0.5 gives 0.25 * (1.35 - 1.7),
            // about -0.09.
            return t * t * ((overshoot + 1) * t - overshoot);
        case Shape::Bounce:
            return 1 - bounceOut(1 - t);
    }
    return t;
}

// Up and down `flashes` times.
float flash(Ease ease, float t, float flashes) {
    const float phase = t * std::max(std::round(flashes), 1.f);
    // A zigzag between 0 and 1: phases 0, 1, 1.5 and 2 give 0, 1, 0.5 and 0. An even number of
    // flashes therefore ends at 0, an odd one at 1.
    const float wave = std::abs(std::remainder(phase, 2.f));
    switch (ease) {
        case Ease::InFlash:
            return wave * t;
        case Ease::OutFlash:
            return wave * (1 - t);
        case Ease::InOutFlash:
            return wave * (1 - std::abs(2 * t - 1));
        default:
            return wave;
    }
}

}  // namespace

float easeAt(Ease ease, float progress, float overshoot) {
    // Comes before the test of the ends, because a flash need not end at 1. The overshoot is the
    // number of flashes here.
    if (ease >= Ease::Flash) return flash(ease, progress, overshoot);
    if (progress <= 0 || progress >= 1) return progress <= 0 ? 0.f : 1.f;
    if (ease == Ease::Linear) return progress;
    if (ease == Ease::Unset) ease = Ease::OutQuad;
    const int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    const Shape shape = static_cast<Shape>(index / 3);
    // Index 4 is shape 1, Quad, with remainder 1, Out: at 0.25 that gives 1 - 0.75 * 0.75 =
    // 0.4375.
    switch (index % 3) {
        case 0:
            return in(shape, progress, overshoot);
        case 1:
            return 1 - in(shape, 1 - progress, overshoot);
        default:
            // Each half runs the In form at double speed and half height: Quad gives 0.125 at 0.25
            // and 0.875 at 0.75.
            return progress < 0.5f ? in(shape, 2 * progress, overshoot) / 2
                                   : 1 - in(shape, 2 - 2 * progress, overshoot) / 2;
    }
}

}  // namespace engine
