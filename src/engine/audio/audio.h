#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {

// A sound, from an Ogg Vorbis file. It knows its length at once and is read when it is first played; long ones never are
// as a whole.
class AudioClip final : public Asset {
public:
    // None when there is no such file, or it is no sound.
    static AssetPtr<AudioClip> fromFile(const std::string& path, std::string name);
    float length() const { return length_; }  // in seconds

private:
    friend class Audio;
    std::shared_ptr<const std::vector<std::int16_t>> samples() const;
    void freeContent() override;

    float length_ = 0;
    std::string path_;
    mutable std::shared_ptr<const std::vector<std::int16_t>> samples_;
};

// A share of all sounds that is made louder or softer together, such as the music.
class AudioGroup final : public Asset {
public:
    static AssetPtr<AudioGroup> create(std::string name);
    // In decibels: 0 is full, -80 silent.
    float volume() const { return volume_; }
    void setVolume(float decibels);

private:
    float volume_ = 0;
};

// Plays one clip at a time, until its end or for ever. What sounds goes on when its clip is destroyed.
class AudioSource final : public Component {
    ENGINE_TYPE(AudioSource, Component)

public:
    AudioClip* clip() const { return clip_.get(); }
    // Stops the present one.
    void setClip(AssetPtr<AudioClip> clip);
    AudioGroup* group() const { return group_.get(); }
    void setGroup(AssetPtr<AudioGroup> group);
    bool isLooping() const { return isLooping_; }
    // Counts from the next `play` on.
    void setLooping(bool on) { isLooping_ = on; }
    float volume() const { return volume_; }  // 0 to 1
    void setVolume(float volume);
    bool isMuted() const { return isMuted_; }
    void setMuted(bool on);

    // From the start, or from where `setTime` has put it.
    void play();
    void stop();
    bool isPlaying() const;
    float time() const;  // in seconds
    void setTime(float seconds);

    void enabled() override;
    void disabled() override { stop(); }

private:
    friend class Audio;
    // With the group and the switch, 0 to 1.
    float loudness() const;

    AssetPtr<AudioClip> clip_;
    AssetPtr<AudioGroup> group_;
    bool isLooping_ = false, isMuted_ = false, playsAtStart_ = false;
    float volume_ = 1;
    float firstTime_ = 0;  // where the next `play` begins
    double startedAt_ = 0, length_ = 0;
    bool isStarted_ = false, repeats_ = false;
};

// The sound device. Until it is opened, or where there is none, everything works in silence: clips take their
// time all the same.
class Audio {
public:
    static Audio& current();
    Audio();
    Audio(const Audio&) = delete;
    ~Audio();

    // False without a device, which is logged. One that goes is replaced as soon as there is another.
    bool openDevice();
    // All sounds stand still; they go on from the same place.
    bool isPaused() const { return isPaused_; }
    void setPaused(bool paused);

private:
    friend class AudioSource;
    friend class AudioGroup;
    struct Device;

    // Real time, less that of the pauses.
    double now() const;
    void start(AudioSource& source, float from);
    void stop(AudioSource& source);
    void updateLoudness();
    void watchDevice();

    std::unique_ptr<Device> device_;
    Subscription watch_;
    double nextWatch_ = 0;
    int knownDevices_ = 0;
    std::vector<AudioSource*> sources_;  // that have been started
    bool isPaused_ = false;
    double pausedAt_ = 0, pausedFor_ = 0;
};

}  // namespace engine
