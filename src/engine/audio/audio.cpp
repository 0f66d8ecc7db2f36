/*
 * Plays clips through an SDL device, but keeps time by the session's real clock, so sources
 * advance and end with or without a device. A source notes when it started and hands itself to
 * Audio, which lists it and passes its sound to the device's mixer under the source's address.
 * Volume, mute and group changes reach sounding voices through updateLoudness. When a device is
 * opened, the listed sources that still play are started in it at their present time.
 */
#include "engine/audio/audio.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/audio/mixer.h"
#include "engine/audio/vorbis_reader.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/scene/main_loop.h"

namespace engine {
namespace {

constexpr float silent = -80;

// The file's first page tells how many samples a second has, its last one how many there are.
float lengthOf(const std::string& path) {
    File file(path, File::Mode::Read);
    // Lowest byte first, and bytes past the end count as 0: 44 AC 00 00 in hex is 0xAC44, a rate
    // of 44100.
    const auto number = [](std::string_view bytes, std::size_t place, std::size_t count) {
        std::uint64_t value = 0;
        for (std::size_t i = 0; i < count && place + i < bytes.size(); ++i)
            value |= std::uint64_t{static_cast<Uint8>(bytes[place + i])} << 8 * i;
        return value;
    };
    const std::string start = file.read(58);
    const std::size_t head = start.find("\x01vorbis");
    if (!start.starts_with("OggS") || head == std::string::npos) return 0;
    // No Ogg page is longer, so a tail of this size holds the start of the last page. Its sample
    // count stands 6 bytes in: 88200 at a rate of 44100 gives 2 seconds.
    constexpr std::int64_t longestPage = 65307;
    file.seek(std::max<std::int64_t>(0, file.size() - longestPage));
    const std::string end = file.read(longestPage);
    const std::size_t page = end.rfind("OggS");
    const std::uint64_t rate = number(start, head + 12, 4);
    if (page == std::string::npos || rate == 0) return 0;
    return static_cast<float>(static_cast<double>(number(end, page + 6, 8)) / static_cast<double>(rate));
}

}  // namespace

AssetPtr<AudioClip> AudioClip::fromFile(const std::string& path, std::string name) {
    const float length = files::exists(path) ? lengthOf(path) : 0;
    if (length <= 0) return nullptr;
    auto clip = std::make_shared<AudioClip>();
    clip->length_ = length;
    clip->path_ = path;
    clip->setName(std::move(name));
    return clip;
}

// Decoded at the first call, then shared. The buffer is sized from the length first, to give the
// reader room, and afterwards cut to what it really delivered.
std::shared_ptr<const std::vector<Sample>> AudioClip::samples() const {
    if (samples_) return samples_;
    auto samples = std::make_shared<std::vector<Sample>>();
    guarded(path_, [&] {
        samples->resize(static_cast<std::size_t>(std::lround(length_ * sampleRate)) * channelCount);
        samples->resize(VorbisReader(files::readAll(path_)).read(*samples, false));
    });
    return samples_ = std::move(samples);
}

// Drops only the clip's own share; a voice in the mixer holds another and sounds on.
void AudioClip::freeContent() {
    samples_ = nullptr;
    length_ = 0;
}

AssetPtr<AudioGroup> AudioGroup::create(std::string name) {
    auto group = std::make_shared<AudioGroup>();
    group->setName(std::move(name));
    return group;
}

void AudioGroup::setVolume(float decibels) {
    volume_ = decibels;
    Audio::current().updateLoudness();
}

struct Audio::Device {
    SDL_AudioDeviceID id = 0;
    Mixer mixer;

    Device() {
        SDL_AudioSpec form{};
        form.freq = sampleRate;
        form.format = AUDIO_S16SYS;
        form.channels = channelCount;
        form.samples = 1024;
        form.userdata = &mixer;
        form.callback = [](void* mixer, Uint8* bytes, int size) {
            static_cast<Mixer*>(mixer)->mix(
                {reinterpret_cast<Sample*>(bytes), static_cast<std::size_t>(size) / sizeof(Sample)});
        };
        // Without a place for the obtained form, SDL converts to the asked one, so the mixer can
        // rely on rate, format and channels. The device opens paused: no callback comes before
        // openDevice lets it run.
        id = SDL_OpenAudioDevice(nullptr, 0, &form, nullptr, 0);
    }
    Device(const Device&) = delete;
    // Closing comes before the mixer member is destroyed, as the callback uses it until then.
    ~Device() {
        if (id != 0) SDL_CloseAudioDevice(id);
    }

    bool isThere() const { return id != 0 && SDL_GetAudioDeviceStatus(id) != SDL_AUDIO_STOPPED; }

    void play(const AudioSource& source, float from) {
        constexpr float longestInMemory = 6;
        const AudioClip& clip = *source.clip();
        Mixer::Sound sound;
        sound.repeats = source.isLooping();
        sound.loudness = source.loudness();
        // Long clips get a reader of their own for each play, since it keeps a position; short
        // ones share the clip's decoded samples.
        if (clip.length() > longestInMemory) {
            guarded(clip.name(),
                    [&] { sound.reader = std::make_unique<VorbisReader>(files::readAll(clip.path_)); });
            if (!sound.reader) return;
            sound.reader->seek(from);
        } else {
            sound.samples = clip.samples();
            sound.place =
                std::min(sound.samples->size(), static_cast<std::size_t>(from * sampleRate) * channelCount);
        }
        mixer.play(&source, std::move(sound));
    }
};

Audio& Audio::current() {
    return Session::current().get<Audio>();
}

Audio::Audio() = default;
Audio::~Audio() = default;

// SDL's sound stays open when there is no device, and at the end: to close it takes a tenth of a second.
bool Audio::openDevice() {
    if (device_) return true;
    if (!SDL_WasInit(SDL_INIT_AUDIO) && SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        logWarning("There is no sound: " + std::string(SDL_GetError()));
        return false;
    }
    // Subscribed before the device is tried, so that a failed attempt is followed by others. The
    // count noted next holds them back until the number of devices changes.
    if (!watch_) watch_ = MainLoop::current().beforeUpdates.subscribe([this] { watchDevice(); });
    knownDevices_ = SDL_GetNumAudioDevices(0);
    auto device = std::make_unique<Device>();
    if (!device->isThere()) {
        logWarning("The sound device can't be used: " + std::string(SDL_GetError()));
        return false;
    }
    device_ = std::move(device);
    for (AudioSource* source : sources_) {
        if (source->isPlaying() && source->clip()) device_->play(*source, source->time());
    }
    SDL_PauseAudioDevice(device_->id, isPaused_);
    return true;
}

// Headphones are pulled out, and come back.
void Audio::watchDevice() {
    constexpr double seconds = 1;
    const double time = Session::current().clock().realtime();
    if (time < nextWatch_) return;
    nextWatch_ = time + seconds;
    if (device_ && !device_->isThere()) {
        // Must be emptied first: openDevice returns at once while there is a device.
        device_ = nullptr;
        openDevice();
    } else if (!device_ && SDL_GetNumAudioDevices(0) != knownDevices_) {
        openDevice();
    }
}

// Paused at 10 and resumed at 13, it stays at 10 meanwhile, and at real time 15 gives 12.
double Audio::now() const {
    return (isPaused_ ? pausedAt_ : Session::current().clock().realtime()) - pausedFor_;
}

void Audio::setPaused(bool paused) {
    if (isPaused_ == paused) return;
    const double time = Session::current().clock().realtime();
    if (paused) {
        pausedAt_ = time;
    } else {
        pausedFor_ += time - pausedAt_;
    }
    isPaused_ = paused;
    if (device_) SDL_PauseAudioDevice(device_->id, paused);
}

void Audio::start(AudioSource& source, float from) {
    // Listed even without a device, so that openDevice can take it up later.
    if (std::find(sources_.begin(), sources_.end(), &source) == sources_.end()) sources_.push_back(&source);
    if (!device_) return;
    // A paused device mixes nothing, so a fade would only be heard after the pause; then the old
    // voice is cut at once.
    device_->mixer.stop(&source, !isPaused_);
    device_->play(source, from);
}

void Audio::stop(AudioSource& source) {
    std::erase(sources_, &source);
    if (device_) device_->mixer.stop(&source, !isPaused_);
}

void Audio::updateLoudness() {
    if (!device_) return;
    for (const AudioSource* source : sources_) device_->mixer.setLoudness(source, source->loudness());
}

ENGINE_DESCRIBE(AudioSource) {
    FIELD_AS(clip_, "clip");
    FIELD_AS(isLooping_, "loop");
    FIELD_AS(isMuted_, "muted");
    FIELD_AS(playsAtStart_, "playsAtStart");
    FIELD_AS(volume_, "volume");
}

void AudioSource::setClip(AssetPtr<AudioClip> clip) {
    stop();
    clip_ = std::move(clip);
}

void AudioSource::setGroup(AssetPtr<AudioGroup> group) {
    group_ = std::move(group);
    Audio::current().updateLoudness();
}

void AudioSource::setVolume(float volume) {
    volume_ = std::clamp(volume, 0.f, 1.f);
    Audio::current().updateLoudness();
}

void AudioSource::setMuted(bool on) {
    isMuted_ = on;
    Audio::current().updateLoudness();
}

// A group at -20 decibels gives a tenth, so a volume of 0.5 becomes 0.05. Groups above 0 make
// nothing louder.
float AudioSource::loudness() const {
    const float group = group_ ? group_->volume() : 0;
    return isMuted_ || group <= silent ? 0 : volume_ * std::min(1.f, std::pow(10.f, group / 20));
}

// Length and looping are copied, so changes to the clip or the switch don't touch the running
// sound. The start is set back by the offset: at 20, beginning from 3, it is 17, and time() gives
// 3.
void AudioSource::play() {
    if (!clip() || !isActive()) return;
    const float from = std::exchange(firstTime_, 0.f);
    length_ = clip()->length();
    repeats_ = isLooping_;
    startedAt_ = Audio::current().now() - from;
    isStarted_ = true;
    Audio::current().start(*this, from);
}

void AudioSource::stop() {
    firstTime_ = 0;
    if (!std::exchange(isStarted_, false)) return;
    Audio::current().stop(*this);
}

// The clock decides the end, not the mixer. A clip that has run out stays started and listed until
// stop().
bool AudioSource::isPlaying() const {
    return isStarted_ && (repeats_ || Audio::current().now() - startedAt_ < length_);
}

// A loop wraps: 5 seconds into a clip of 2 gives 1.
float AudioSource::time() const {
    if (!isPlaying()) return firstTime_;
    const double passed = Audio::current().now() - startedAt_;
    return static_cast<float>(length_ > 0 ? std::fmod(passed, length_) : 0);
}

// While playing it starts anew from there; otherwise the place waits for the next play().
void AudioSource::setTime(float seconds) {
    const bool wasPlaying = isPlaying();
    firstTime_ = std::clamp(seconds, 0.f, clip() ? clip()->length() : 0.f);
    if (wasPlaying) play();
}

void AudioSource::enabled() {
    if (playsAtStart_) play();
}

}  // namespace engine
