#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "engine/audio/vorbis_reader.h"

namespace engine {

// Adds up all that sounds at the same time. `mix` is called by the sound device's own thread, everything else by the main
// one.
class Mixer {
public:
    using Samples = std::vector<Sample>;

    struct Sound {
        // One of the two: short sounds are in memory as a whole, long ones are read while they play.
        std::shared_ptr<const Samples> samples;
        std::unique_ptr<VorbisReader> reader;
        std::size_t place = 0;  // in the samples
        bool repeats = false;
        float loudness = 1;  // 0 to 1
    };

    // `owner` names the sound. Unheard while too many others play.
    void play(const void* owner, Sound sound);
    // A sound that ends at once would click, unless nothing is heard now.
    void stop(const void* owner, bool fades = true);
    void setLoudness(const void* owner, float loudness);
    void mix(std::span<Sample> target);

private:
    // A change of loudness takes one call of `mix`: a jump would be heard.
    struct Voice {
        const void* owner = nullptr;
        Sound sound;
        float loudness = 0;  // now
        bool isPlaying = false;
    };
    std::size_t read(Sound& sound, std::span<Sample> target) const;

    std::mutex mutex_;
    std::array<Voice, 32> voices_;
    std::vector<Sample> piece_;
    std::vector<float> sum_;
};

}  // namespace engine
