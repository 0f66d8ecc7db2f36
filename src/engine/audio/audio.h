#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {

// A sound in memory.
class AudioClip final : public Asset {
public:
    // WAV or OGG; none when the bytes can't be read.
    static AssetPtr<AudioClip> decode(std::string_view bytes, std::string name);
    float length() const;  // in seconds

    ~AudioClip() override;

private:
    friend class Audio;
    struct Samples;
    AudioClip();
    void freeContent() override;
    std::shared_ptr<Samples> samples_;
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

// Plays one clip at a time. It keeps the clip while it sounds, also when everybody else has let go of it.
class AudioSource final : public Component {
    ENGINE_TYPE(AudioSource, Component)

public:
    AudioClip* clip() const { return clip_.get(); }
    // Stops the present one.
    void setClip(AssetPtr<AudioClip> clip);
    AudioGroup* group() const { return group_.get(); }
    void setGroup(AssetPtr<AudioGroup> group);
    bool isLooping() const { return isLooping_; }
    void setLooping(bool on);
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

    void created() override;
    void disabled() override;

private:
    friend class Audio;
    AssetPtr<AudioClip> clip_;
    AssetPtr<AudioGroup> group_;
    bool isLooping_ = false, isMuted_ = false, playsAtStart_ = false;
    float volume_ = 1;
    int voice_ = -1;
};

// The sound device. Without one everything works in silence, and clips end after their length.
class Audio {
public:
    static Audio& current();
    Audio();
    Audio(const Audio&) = delete;
    ~Audio();

    // All sounds stand still; they go on from the same place.
    bool isPaused() const;
    void setPaused(bool paused);

private:
    friend class AudioSource;
    friend class AudioGroup;
    struct Device;
    std::unique_ptr<Device> device_;
};

}  // namespace engine
