/*
 * Adds up the voices for the sound device. The device's callback runs mix on SDL's own thread
 * while the game calls the other public methods, so the mutex guards the voices. Loudness changes
 * are spread over one buffer to avoid clicks.
 */
#include "engine/audio/mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

void Mixer::play(const void* owner, Sound sound) {
    // Freed after the lock: the device never waits for that.
    std::vector<Sound> ended;
    const std::lock_guard lock(mutex_);
    // mix only marks voices as ended; their sounds are cleared out here, which keeps that work off
    // the device's thread.
    for (Voice& voice : voices_) {
        if (!voice.isPlaying) ended.push_back(std::exchange(voice, {}).sound);
    }
    const auto free =
        std::find_if(voices_.begin(), voices_.end(), [](const Voice& voice) { return !voice.isPlaying; });
    // With all voices busy the new sound is dropped.
    if (free == voices_.end()) return;
    const float loudness = sound.loudness;
    *free = {owner, std::move(sound), loudness, true};
}

// Without an owner the voice is out of reach of later calls, so the same owner can play anew while
// mix fades this one to 0 and then ends it.
void Mixer::stop(const void* owner, bool fades) {
    const std::lock_guard lock(mutex_);
    for (Voice& voice : voices_) {
        if (voice.owner != owner) continue;
        voice.owner = nullptr;
        voice.sound.loudness = 0;
        voice.isPlaying &= fades;
    }
}

void Mixer::setLoudness(const void* owner, float loudness) {
    const std::lock_guard lock(mutex_);
    for (Voice& voice : voices_) {
        if (voice.owner == owner) voice.sound.loudness = loudness;
    }
}

// Gives fewer samples than asked only at the end. Repeating 5 samples from place 3 into a target
// of 6 copies 2, then 4, and leaves place at 4.
std::size_t Mixer::read(Sound& sound, std::span<Sample> target) const {
    if (sound.reader) return sound.reader->read(target, sound.repeats);
    std::size_t count = 0;
    while (count < target.size()) {
        const std::size_t size = std::min(target.size() - count, sound.samples->size() - sound.place);
        std::copy_n(sound.samples->begin() + static_cast<std::ptrdiff_t>(sound.place), size,
                    target.begin() + static_cast<std::ptrdiff_t>(count));
        count += size;
        sound.place += size;
        if (sound.place < sound.samples->size()) continue;
        if (!sound.repeats || sound.samples->empty()) break;
        sound.place = 0;
    }
    return count;
}

void Mixer::mix(std::span<Sample> target) {
    const std::lock_guard lock(mutex_);
    piece_.resize(target.size());
    sum_.assign(target.size(), 0);
    for (Voice& voice : voices_) {
        if (!voice.isPlaying) continue;
        const std::size_t count = read(voice.sound, piece_);
        const float step = (voice.sound.loudness - voice.loudness) / static_cast<float>(target.size());
        for (std::size_t i = 0; i < count; ++i)
            sum_[i] += static_cast<float>(piece_[i]) * (voice.loudness + step * static_cast<float>(i));
        voice.loudness = voice.sound.loudness;
        voice.isPlaying = count == target.size() && voice.owner;
    }
    // Clamped only after summing: 30000 and 30000 give 32767 instead of wrapping round.
    std::transform(sum_.begin(), sum_.end(), target.begin(), [](float sample) {
        return static_cast<Sample>(std::lround(std::clamp(sample, -32768.f, 32767.f)));
    });
}

}  // namespace engine
