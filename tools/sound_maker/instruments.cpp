/*
 * Computes sounds sample by sample from sines that die away, from noise, or from both. made()
 * calls a function of time once for each sample, in order, and puts its value on both channels;
 * string() and glide() carry state from call to call and rely on that order. noise() and sweep()
 * fill the two channels separately instead. No state outlives a call, so the same arguments give
 * the same sound, on several threads too.
 */
#include "instruments.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

namespace {

constexpr double turn = 2 * std::numbers::pi;

// The same noise in every build.
class Noise {
public:
    // The state wraps at 32 bits. Its upper 24 bits, 0 to 16777215, are divided by 8388608 and
    // lowered by one, which gives -1 to just below 1.
    double next() {
        state_ = state_ * 1664525 + 1013904223;
        return static_cast<double>(state_ >> 8) / (1 << 23) - 1;
    }

private:
    std::uint32_t state_ = 22222;
};

template <class Sample>
Sound made(double length, Sample sample) {
    Sound sound(length);
    for (std::size_t i = 0; i < sound.left.size(); ++i) {
        sound.left[i] = sound.right[i] = static_cast<float>(sample(static_cast<double>(i) / Sound::rate));
    }
    return sound;
}

// `ratio` multiplies the pitch. In struck(), exp(-6.9) is about a thousandth, reached at length *
// decay: with a length of 0.8 and a decay of 0.5 that is after 0.4 seconds.
struct Partial {
    double ratio, loudness, decay;  // the time in which it becomes inaudible, as a share of the length
};

// Things that are struck: each partial dies away by itself.
Sound struck(double pitch, double length, const std::vector<Partial>& partials, double softness) {
    const Sound sound = made(length, [&](double time) {
        double sum = 0;
        for (const Partial& partial : partials) {
            // Partials above half the sample rate would come back as false lower tones.
            // chime(2900, 0.3) keeps 5.4 * 2900 = 15660 and drops 8.93 * 2900.
            if (pitch * partial.ratio > 16000) continue;
            sum += partial.loudness * std::exp(-6.9 * time / (length * partial.decay)) *
                   std::sin(turn * pitch * partial.ratio * time);
        }
        return sum * std::min(1.0, time / softness);
    });
    return sound.fadeOut(0.02);
}

}  // namespace

// The length asked for is scaled: by 1 at 523 Hz, by 0.71 at 1046 Hz, by at least 0.6 and at most
// 1.4.
Sound kalimba(double pitch, double length) {
    // High notes ring shorter.
    length *= std::clamp(std::sqrt(523 / pitch), 0.6, 1.4);
    const Sound tone =
        struck(pitch, length, {{1, 1, 1}, {2, 0.12, 0.5}, {5.4, 0.10, 0.12}, {6.3, 0.06, 0.08}}, 0.003);
    return tone * 0.5 + tap(pitch * 2, 0.03) * 0.08;
}

Sound marimba(double pitch, double length) {
    return struck(pitch, length, {{1, 1, 0.8}, {3.93, 0.18, 0.2}, {9.2, 0.05, 0.06}}, 0.002) * 0.5;
}

Sound chime(double pitch, double length) {
    return struck(pitch, length, {{1, 0.7, 1}, {2.76, 0.3, 0.6}, {5.4, 0.14, 0.35}, {8.93, 0.05, 0.2}},
                  0.001) *
           0.4;
}

Sound string(double pitch, double length, double brightness) {
    // A short burst of noise runs round and round; each time it gets softer and darker.
    const double period = Sound::rate / pitch - 0.5;
    const auto whole = static_cast<std::size_t>(period);
    const double part = period - static_cast<double>(whole);
    std::vector<double> line(whole + 1);
    Noise noise;
    double soft = 0;
    for (double& sample : line) sample = soft += (noise.next() - soft) * (0.25 + 0.6 * brightness);
    // The noise goes round pitch * length times, and the losses must multiply to 0.001: at 200 Hz
    // and 1.5 seconds, 300 rounds that keep 0.977 each.
    const double kept = std::pow(0.001, 1 / (pitch * length));
    std::size_t place = 0;
    double last = 0;
    return made(length,
                [&](double) {
                    // The value at `place` was written whole + 1 samples ago, its neighbour whole
                    // samples ago; mixing them by `part` gives a delay of exactly `period`. The
                    // averaging below adds the half sample that `period` leaves out, so the pitch
                    // is right.
                    const double now = line[place], before = line[(place + 1) % line.size()];
                    const double heard = now * part + before * (1 - part);
                    line[place] = (heard + last) / 2 * kept;
                    last = heard;
                    place = (place + 1) % line.size();
                    return heard * 0.8;
                })
        .above(60)
        .fadeOut(0.05);
}

Sound bass(double pitch, double length) {
    return made(length,
                [=](double time) {
                    const double phase = turn * pitch * time;
                    return (std::sin(phase) + 0.25 * std::sin(2 * phase)) * std::exp(-2.2 * time / length) *
                           0.5;
                })
        .fadeIn(0.01)
        .fadeOut(0.08);
}

Sound pad(double pitch, double length) {
    // The outer voices are 0.25% off: at 400 Hz, 399 and 401 beat slowly against the middle one.
    const auto voice = [=](double detune) {
        return made(length, [=](double time) {
            double sum = 0;
            for (int partial = 1; partial <= 5; ++partial) {
                sum += std::sin(turn * pitch * detune * partial * time) / (partial * partial);
            }
            return sum * 0.2;
        });
    };
    return (voice(0.9975).from(0.15) + voice(1) * 0.7 + voice(1.0025).from(0.85))
        .below(1400)
        .fadeIn(length * 0.3)
        .fadeOut(length * 0.35);
}

Sound tap(double pitch, double length) {
    const Sound body = struck(pitch, length, {{1, 1, 0.7}, {1.83, 0.6, 0.45}, {2.9, 0.35, 0.3}}, 0.0008);
    return body * 0.5 + noise(length).below(pitch * 3).above(pitch).fadeOut(length * 0.95) * 0.25;
}

Sound noise(double length) {
    Noise left, right;
    // Both generators start alike; without this head start left and right would be equal and the
    // noise would seem to come from the middle.
    for (int i = 0; i < 999; ++i) right.next();
    Sound sound(length);
    for (float& sample : sound.left) sample = static_cast<float>(left.next());
    for (float& sample : sound.right) sample = static_cast<float>(right.next());
    return sound;
}

Sound sweep(double from, double to, double length) {
    // Two resonating filters in a row, whose pitch moves.
    const Sound source = noise(length);
    Sound result(length);
    const auto run = [&](const std::vector<float>& in, std::vector<float>& out) {
        double low = 0, band = 0;
        for (std::size_t i = 0; i < in.size(); ++i) {
            const double share = static_cast<double>(i) / static_cast<double>(in.size());
            const double frequency = from * std::pow(to / from, share);
            // The cap limits the step, as this kind of filter grows without end when its step is
            // too large.
            const double step = 2 * std::sin(turn / 2 * std::min(frequency, 9000.0) / Sound::rate);
            low += step * band;
            band += step * (in[i] - low - 0.7 * band);
            const double swell = std::sin(turn / 2 * share);
            out[i] = static_cast<float>(band * swell * swell);
        }
    };
    run(source.left, result.left);
    run(source.right, result.right);
    return result * 0.6;
}

Sound glide(double from, double to, double length, double roughness) {
    double phase = 0;
    return made(length,
                [&](double time) {
                    // Adds up the turns made so far. A sine of frequency * time would miss the
                    // wanted pitch while the frequency changes.
                    phase += from * std::pow(to / from, time / length) / Sound::rate;
                    double sum = 0, weight = 1;
                    for (int partial = 1; partial <= 12; ++partial, weight *= roughness) {
                        sum += weight * std::sin(turn * phase * partial);
                    }
                    return sum * 0.4;
                })
        .fadeIn(0.008)
        .fadeOut(std::min(0.06, length / 2));
}
