/*
 * Builds sounds as two rows of samples, one for each ear, filters and mixes them, and turns the
 * result into 16-bit WAV data. Operations give back a changed copy, except `+=`, which adds in
 * place, so calls can be chained without spoiling their source. Both ears must stay equally long,
 * since trimming, mixing and writing use one length for the two. Samples may go beyond -1 to 1 on
 * the way; `toWav` clips what is still outside.
 */
#include "sound.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <stdexcept>

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;

std::size_t samplesOf(double seconds) {
    return static_cast<std::size_t>(std::lround(std::max(0.0, seconds) * Sound::rate));
}

// An echo that feeds itself, losing its brightness on the way.
void addEchoes(const std::vector<float>& dry, std::vector<float>& wet, int delay, double feedback) {
    // A ring of `delay` samples: each place is read before it is overwritten, so what is heard
    // went in `delay` samples ago. The delay must be above 0, because an empty ring has no place
    // to read.
    std::vector<float> line(static_cast<std::size_t>(delay));
    float soft = 0;
    std::size_t place = 0;
    for (std::size_t i = 0; i < wet.size(); ++i) {
        const float heard = line[place];
        soft += (heard - soft) * 0.55f;
        line[place] = (i < dry.size() ? dry[i] : 0) + soft * static_cast<float>(feedback);
        place = (place + 1) % line.size();
        wet[i] += heard;
    }
}

// Smears echoes until single ones can't be told apart.
void diffuse(std::vector<float>& sound, int delay) {
    // A lone sample of 1 comes out as -0.5 at once, as 1 after `delay` samples, as 0.5 after twice
    // that, and then halved each time.
    std::vector<float> line(static_cast<std::size_t>(delay));
    std::size_t place = 0;
    for (float& sample : sound) {
        const float heard = line[place];
        line[place] = sample + heard * 0.5f;
        sample = heard - sample * 0.5f;
        place = (place + 1) % line.size();
    }
}

}  // namespace

Sound::Sound(double seconds) : left(samplesOf(seconds)), right(left.size()) {}

template <class Change>
Sound Sound::changed(Change change) const {
    Sound result = *this;
    change(result.left);
    change(result.right);
    return result;
}

Sound Sound::at(double seconds) const {
    return changed([=](std::vector<float>& ear) { ear.insert(ear.begin(), samplesOf(seconds), 0.f); });
}

Sound Sound::from(double place) const {
    Sound result = *this;
    // The squares of the two gains add up to 2, so the power is the same at every place: 0.5 gives
    // 1 and 1, 0 gives about 1.41 and 0.
    const auto toLeft = static_cast<float>(std::cos(place * fullTurn / 4) * std::numbers::sqrt2),
               toRight = static_cast<float>(std::sin(place * fullTurn / 4) * std::numbers::sqrt2);
    for (float& sample : result.left) sample *= toLeft;
    for (float& sample : result.right) sample *= toRight;
    return result;
}

Sound Sound::below(double frequency) const {
    // How far the output moves towards the input with each sample, about 0.061 at 441 Hz. Two such
    // steps in a row cut more steeply than one.
    const auto share = static_cast<float>(1 - std::exp(-fullTurn * frequency / rate));
    return changed([=](std::vector<float>& ear) {
        float first = 0, second = 0;
        for (float& sample : ear) {
            first += (sample - first) * share;
            second += (first - second) * share;
            sample = second;
        }
    });
}

Sound Sound::above(double frequency) const {
    return *this + below(frequency) * -1;
}

Sound Sound::fadeIn(double seconds) const {
    const std::size_t count = samplesOf(seconds);
    return changed([=](std::vector<float>& ear) {
        for (std::size_t i = 0; i < std::min(count, ear.size()); ++i) {
            ear[i] *= static_cast<float>(i) / static_cast<float>(count);
        }
    });
}

Sound Sound::fadeOut(double seconds) const {
    // Without this limit, the index below would run past the beginning of a sound that is shorter
    // than the fade.
    const std::size_t count = std::min(samplesOf(seconds), left.size());
    return changed([=](std::vector<float>& ear) {
        for (std::size_t i = 0; i < count; ++i) {
            ear[ear.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(count);
        }
    });
}

Sound Sound::inRoom(double amount, double length) const {
    // Lengths without a common measure, a little different for each ear.
    constexpr int delays[] = {1557, 1617, 1491, 1422, 1277, 1356}, spread = 23;
    Sound wet(seconds() + length * 2);
    for (const int delay : delays) {
        // Whatever the delay, this gain alone brings an echo down to a thousandth in `length * 2`
        // seconds, the time added to `wet`: 1557 samples and a length of 0.5 give about 0.78 per
        // round.
        const double feedback = std::pow(0.001, static_cast<double>(delay) / rate / (length * 2));
        addEchoes(left, wet.left, delay, feedback);
        addEchoes(right, wet.right, delay + spread, feedback);
    }
    for (const int delay : {225, 556, 441}) {
        diffuse(wet.left, delay);
        diffuse(wet.right, delay + spread);
    }
    return *this * (1 - amount * 0.3) + wet.above(180) * (amount * 0.16);
}

Sound Sound::looped(double seconds) const {
    const std::size_t length = samplesOf(seconds);
    return changed([=](std::vector<float>& ear) {
        // Long tails wrap more than once: with a length of 100, sample 250 is added to 50.
        for (std::size_t i = length; i < ear.size(); ++i) ear[i % length] += ear[i];
        ear.resize(length);
    });
}

Sound Sound::leveled(double peak) const {
    // Starts above 0, so that silence doesn't lead to a division by 0. One peak for both ears
    // keeps their balance.
    float highest = 1e-6f;
    for (const auto* ear : {&left, &right}) {
        for (const float sample : *ear) highest = std::max(highest, std::abs(sample));
    }
    return *this * (peak / highest);
}

Sound Sound::finished(double peak) const {
    // Leveling comes first, so that the limit for what is heard applies to the final loudness.
    Sound result = leveled(peak);
    constexpr float heard = 0.0015f;
    std::size_t end = result.left.size();
    while (end > 0 && std::abs(result.left[end - 1]) < heard && std::abs(result.right[end - 1]) < heard)
        --end;
    result.left.resize(end);
    result.right.resize(end);
    return result.fadeOut(0.03);
}

Sound Sound::operator*(double gain) const {
    return changed([=](std::vector<float>& ear) {
        for (float& sample : ear) sample *= static_cast<float>(gain);
    });
}

Sound Sound::operator+(const Sound& other) const {
    Sound result = *this;
    return result += other;
}

Sound& Sound::operator+=(const Sound& other) {
    left.resize(std::max(left.size(), other.left.size()));
    right.resize(left.size());
    for (std::size_t i = 0; i < other.left.size(); ++i) {
        left[i] += other.left[i];
        right[i] += other.right[i];
    }
    return *this;
}

std::string Sound::toWav() const {
    std::string file;
    const auto number = [&](std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file += static_cast<char>(value >> 8 * i & 255);
    };
    const auto dataSize = static_cast<std::uint32_t>(left.size() * 4);
    file += "RIFF";
    number(36 + dataSize, 4);
    file += "WAVEfmt ";
    number(16, 4);
    number(1, 2);  // plain samples
    number(2, 2);  // ears
    number(rate, 4);
    number(rate * 4, 4);
    number(4, 2);
    number(16, 2);
    file += "data";
    number(dataSize, 4);
    const auto sample = [&](float value) {
        // -1 becomes -32767, whose low two bytes, 01 80, are its signed 16-bit form. Without the
        // clamp, samples that are too loud would wrap round to the other sign.
        number(static_cast<std::uint32_t>(std::lround(std::clamp(value, -1.f, 1.f) * 32767)), 2);
    };
    for (std::size_t i = 0; i < left.size(); ++i) {
        sample(left[i]);
        sample(right[i]);
    }
    return file;
}

double pitch(std::string_view note) {
    constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};  // from A to G, above C
    if (note.size() < 2 || note[0] < 'A' || note[0] > 'G') throw std::invalid_argument(std::string(note));
    // Half tones above C0, with the octave as the last character: F#3 is 5 + 36 + 1 = 42, which is
    // 15 below A4 at 57, so about 185 Hz.
    int key = steps[note[0] - 'A'] + 12 * (note.back() - '0');
    if (note[1] == '#') ++key;
    if (note[1] == 'b') --key;
    constexpr int a4 = 9 + 12 * 4;
    return 440 * std::pow(2, (key - a4) / 12.0);
}
