#pragma once

#include <string>
#include <string_view>
#include <vector>

// A sound that is being made: samples of the left and right ear. Sounds are put together like numbers: `a +
// b` plays both at once, `b.at(0.2)` begins later, `a * 0.5` is softer.
class Sound {
public:
    static constexpr int rate = 44100;

    Sound() = default;
    explicit Sound(double seconds);
    double seconds() const { return static_cast<double>(left.size()) / rate; }

    Sound at(double seconds) const;
    // From 0, the left ear, to 1, the right one.
    Sound from(double place) const;
    // Without what is higher, or lower, than so many hertz.
    Sound below(double frequency) const;
    Sound above(double frequency) const;
    Sound fadeIn(double seconds) const;
    Sound fadeOut(double seconds) const;
    // As in a small wooden room; `amount` is 0 to 1.
    Sound inRoom(double amount, double length = 0.5) const;
    // What rings on after the end is heard at the beginning, so that the sound can be repeated without a gap.
    Sound looped(double seconds) const;
    // As loud as it can be without a break, times `peak`.
    Sound leveled(double peak) const;
    // The same, without the end that nobody hears.
    Sound finished(double peak) const;

    Sound operator*(double gain) const;
    Sound operator+(const Sound& other) const;
    Sound& operator+=(const Sound& other);

    // As a WAV file.
    std::string toWav() const;

    std::vector<float> left, right;

private:
    template <class Change>
    Sound changed(Change change) const;
};

// "A4" is 440 Hz; "F#3" and "Bb3" are half tones.
double pitch(std::string_view note);
