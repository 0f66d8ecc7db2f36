/*
 * Turns written notes into sound by adding up instrument calls, each moved to its time. Both
 * functions walk through the text with a clock in seconds, which advances by the written lengths
 * in play() and by half beats in pick(). human() gives fixed shifts, so that every run sounds the
 * same.
 */
#include "music.h"

#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

namespace {

std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
    return parts;
}

// A note that is a little late and a little softer sounds like a hand, not like a clock.
double human(std::size_t number) {
    constexpr double shifts[] = {0.1, 0.7, 0.35, 0.9, 0, 0.5, 0.8, 0.2, 0.6};
    return shifts[number % std::size(shifts)];
}

}  // namespace

Sound play(std::string_view notes, double beat, const Instrument& instrument, double hold) {
    Sound result;
    double time = 0;
    std::size_t number = 0;
    std::istringstream words{std::string(notes)};
    for (std::string word; words >> word;) {
        if (word == "|") continue;
        const std::vector<std::string> parts = split(word, ':');
        // Without a colon a note lasts one beat; "B4:2" with a beat of 0.5 lasts a second.
        const double length = (parts.size() > 1 ? std::atof(parts[1].c_str()) : 1) * beat;
        if (parts[0] != "-") {
            for (const std::string& note : split(parts[0], '+')) {
                const double shift = human(number++);
                // A shift of 0.9 means 10.8 ms late and 18% softer. `time` stays exact, so delays
                // don't add up.
                result += instrument(pitch(note), length * hold).at(time + shift * 0.012) * (1 - 0.2 * shift);
            }
        }
        time += length;
    }
    return result;
}

Sound pick(std::string_view chords, double beat, double beatsInBar, const Instrument& instrument) {
    constexpr std::size_t pattern[] = {0, 2, 3, 4, 1, 3, 4, 3};
    Sound result;
    double time = 0;
    for (const std::string& chord : split(std::string(chords), '|')) {
        std::istringstream stream(chord);
        std::vector<std::string> notes;
        for (std::string note; stream >> note;) notes.push_back(note);
        // The pattern reaches index 4. A bar with fewer notes is left out and takes no time.
        if (notes.size() < 5) continue;
        for (std::size_t i = 0; static_cast<double>(i) < beatsInBar * 2; ++i) {
            const std::size_t chosen = pattern[i % std::size(pattern)];
            const double loudness = (i == 0 ? 1 : 0.7) - 0.15 * human(i + chosen);
            result += instrument(pitch(notes[chosen]), beat * 2.5).at(time + 0.01 * human(i * 3)) * loudness;
            time += beat / 2;
        }
    }
    return result;
}
