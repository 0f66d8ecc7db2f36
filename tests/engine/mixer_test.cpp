/*
 * Mixes sounds into blocks of 16-bit samples and compares these with sums worked out by hand, then
 * repeats encoded tones and looks for gaps. Each sound is played under a key, the address of some
 * object, by which it is later changed or stopped. Every mix goes on where the last one ended, so
 * the order of calls matters.
 */
#include "engine/audio/mixer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <numbers>

#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

using Samples = Mixer::Samples;

std::shared_ptr<const Samples> counted(Sample from, Sample to) {
    Samples samples;
    for (Sample i = from; i < to; ++i) samples.push_back(i);
    return std::make_shared<const Samples>(std::move(samples));
}

Samples mixed(Mixer& mixer, std::size_t count) {
    Samples target(count);
    mixer.mix(target);
    return target;
}

TEST(Mixer, AddsUpWhatPlays) {
    Mixer mixer;
    // Just their addresses count, as keys; the values are never read.
    const int once = 0, forEver = 0, loud = 0;
    mixer.play(&once, {.samples = counted(100, 106), .place = 2});
    mixer.play(&forEver, {.samples = counted(0, 4), .repeats = true, .loudness = 0.5f});
    // The second sample is 103 + 1 * 0.5 = 103.5, rounded to 104. After four samples the first
    // sound has run out and the other starts again.
    EXPECT_EQ(mixed(mixer, 6), (Samples{102, 104, 105, 107, 0, 1}));
    EXPECT_EQ(mixed(mixer, 4), (Samples{1, 2, 0, 1}));
    // Never from one loudness to another at once.
    mixer.setLoudness(&forEver, 1);
    // The louder setting is reached in the course of this block; the next one has it in full.
    EXPECT_EQ(mixed(mixer, 4), (Samples{1, 2, 0, 1}));
    EXPECT_EQ(mixed(mixer, 4), (Samples{2, 3, 0, 1}));
    mixer.stop(&forEver);
    // Stopping fades out too: 2, 3 would be next, but the 3 is already lowered to 2.
    EXPECT_EQ(mixed(mixer, 2), (Samples{2, 2}));
    EXPECT_EQ(mixed(mixer, 2), (Samples{0, 0}));

    // More than the device can play is cut off, and doesn't turn around.
    for (int i = 0; i < 40; ++i) mixer.play(&loud, {.samples = counted(32000, 32002), .repeats = true});
    EXPECT_EQ(mixed(mixer, 2), (Samples{32767, 32767}));
    // With false there is no fade, so the very next block is silent.
    mixer.stop(&loud, false);
    EXPECT_EQ(mixed(mixer, 2), (Samples{0, 0}));
}

// A tone of 441 waves a second, in files of different kinds.
TEST(Mixer, SoundsOfAnyRateRepeatWithoutAGap) {
    const TemporaryFolder folder;
    for (const int rate : {44100, 22050, 48000}) {
        for (const int channels : {1, 2}) {
            const std::string name = folder / std::to_string(rate * 10 + channels);
            std::ofstream raw(name + ".raw", std::ios::binary);
            for (int i = 0; i < rate * channels; ++i) {
                // Samples of the channels alternate; the whole-number division gives both channels
                // of a frame the same time.
                const double time = static_cast<double>(i / channels) / rate;
                const auto sample = static_cast<Sample>(std::sin(2 * std::numbers::pi * 441 * time) * 10000);
                raw.write(reinterpret_cast<const char*>(&sample), sizeof sample);
            }
            // Closing writes out what is still buffered, before the encoder reads the file.
            raw.close();
            const std::string command = "oggenc --quiet --raw --raw-rate " + std::to_string(rate) +
                                        " --raw-chan " + std::to_string(channels) + " --output " + name +
                                        ".ogg " + name + ".raw";
            ASSERT_EQ(std::system(command.c_str()), 0);

            Mixer mixer;
            mixer.play(&mixer, {.reader = std::make_unique<VorbisReader>(files::readAll(name + ".ogg")),
                                .repeats = true});
            // Two and a half seconds of a one-second sound pass its seam twice. It holds 441 whole
            // waves, so its end fits its beginning.
            const Samples heard = mixed(mixer, sampleRate * channelCount * 5 / 2);
            // No step is larger than those of the tone, and each wave reaches its height.
            int largestStep = 0, lowestWave = INT_MAX;
            // At 44100 frames a second one wave takes 100 frames. The first 20 waves are skipped,
            // which also keeps k - channelCount in range.
            constexpr std::size_t wave = 100 * channelCount, start = 20 * wave;
            for (std::size_t i = start; i + wave < heard.size(); i += wave) {
                for (std::size_t k = i; k < i + wave; ++k)
                    largestStep = std::max(largestStep, std::abs(heard[k] - heard[k - channelCount]));
                lowestWave =
                    std::min<int>(lowestWave, *std::max_element(heard.begin() + i, heard.begin() + i + wave));
            }
            // The tone's own largest step is about 10000 * 2 * pi / 100 = 628; a jump at the seam
            // would be larger, and a gap would leave a low wave.
            EXPECT_LT(largestStep, 1500) << rate << " " << channels;
            EXPECT_GT(lowestWave, 9000) << rate << " " << channels;
        }
    }
    Mixer mixer;
    // Data that can't be decoded gives silence, and repeating it must not loop without end.
    mixer.play(&mixer, {.reader = std::make_unique<VorbisReader>("no sound"), .repeats = true});
    EXPECT_EQ(mixed(mixer, 2), (Samples{0, 0}));
}

}  // namespace
}  // namespace engine
