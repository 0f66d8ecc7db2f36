#include "engine/audio/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"

namespace engine {
namespace {

constexpr int frequency = 44100, channelCount = 2, voiceCount = 32;
constexpr SDL_AudioFormat format = AUDIO_S16SYS;
constexpr std::size_t bytesPerSecond = frequency * channelCount * 2;
constexpr float silence = -80;

}  // namespace

// As the device plays them.
struct AudioClip::Samples {
    std::vector<Uint8> bytes;

    // None when the bytes are no WAV file.
    static std::shared_ptr<const Samples> decode(std::string_view file) {
        SDL_AudioSpec spec;
        Uint8* data = nullptr;
        Uint32 size = 0;
        SDL_RWops* bytes = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
        if (!bytes || !SDL_LoadWAV_RW(bytes, 1, &spec, &data, &size)) return nullptr;
        const std::unique_ptr<Uint8, decltype(&SDL_FreeWAV)> read(data, SDL_FreeWAV);
        auto samples = std::make_shared<Samples>();
        if (spec.format == format && spec.channels == channelCount && spec.freq == frequency) {
            samples->bytes.assign(data, data + size);
            return samples;
        }
        const std::unique_ptr<SDL_AudioStream, decltype(&SDL_FreeAudioStream)> converter(
            SDL_NewAudioStream(spec.format, spec.channels, spec.freq, format, channelCount, frequency),
            SDL_FreeAudioStream);
        const int frameSize = SDL_AUDIO_BITSIZE(spec.format) / 8 * spec.channels;
        // The converter swallows the last moment; so it gets some silence behind the sound.
        const std::string silence(static_cast<std::size_t>(spec.freq * frameSize),
                                  static_cast<char>(spec.silence));
        if (!converter || SDL_AudioStreamPut(converter.get(), data, static_cast<int>(size)) != 0 ||
            SDL_AudioStreamPut(converter.get(), silence.data(), static_cast<int>(silence.size())) != 0) {
            return nullptr;
        }
        SDL_AudioStreamFlush(converter.get());
        const double seconds = static_cast<double>(size) / frameSize / spec.freq;
        samples->bytes.resize(static_cast<std::size_t>(std::lround(seconds * frequency)) * channelCount * 2);
        SDL_AudioStreamGet(converter.get(), samples->bytes.data(), static_cast<int>(samples->bytes.size()));
        return samples;
    }
};

namespace {

// From the pieces at the file's start: how many bytes a second takes, and how many there are.
float lengthOf(const std::string& path) {
    File file(path, File::Mode::Read);
    const std::string start = file.read(12);
    if (!start.starts_with("RIFF") || !start.ends_with("WAVE")) return 0;
    const auto number = [](std::string_view bytes) {
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < 4; ++i) value |= std::uint32_t{static_cast<Uint8>(bytes[i])} << 8 * i;
        return value;
    };
    std::uint32_t rate = 0;
    std::int64_t place = 12;
    for (std::string piece = file.read(8); piece.size() == 8; piece = file.read(8)) {
        const std::uint32_t size = number(std::string_view(piece).substr(4));
        if (piece.starts_with("fmt ") && size >= 16) rate = number(std::string_view(file.read(16)).substr(8));
        if (piece.starts_with("data"))
            return rate > 0 ? static_cast<float>(size) / static_cast<float>(rate) : 0;
        place += 8 + size + (size & 1);
        file.seek(place);
    }
    return 0;
}

}  // namespace

AssetPtr<AudioClip> AudioClip::decode(std::string_view bytes, std::string name) {
    auto samples = Samples::decode(bytes);
    if (!samples) return nullptr;
    auto clip = std::make_shared<AudioClip>();
    clip->length_ = static_cast<float>(samples->bytes.size()) / bytesPerSecond;
    clip->samples_ = std::move(samples);
    clip->setName(std::move(name));
    return clip;
}

AssetPtr<AudioClip> AudioClip::fromFile(const std::string& path, std::string name) {
    const float length = files::exists(path) ? lengthOf(path) : 0;
    if (length <= 0) return nullptr;
    auto clip = std::make_shared<AudioClip>();
    clip->length_ = length;
    clip->path_ = path;
    clip->setName(std::move(name));
    return clip;
}

std::shared_ptr<const AudioClip::Samples> AudioClip::samples() const {
    if (samples_) return samples_;
    if (auto playing = playing_.lock()) return playing;
    std::shared_ptr<const Samples> samples;
    guarded(path_, [&] { samples = Samples::decode(files::readAll(path_)); });
    if (!samples) samples = std::make_shared<Samples>();
    constexpr float longest = 10;
    if (length_ <= longest) samples_ = samples;
    playing_ = samples;
    return samples;
}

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

// Each voice plays the clip of one source and keeps its samples meanwhile.
struct Audio::Device {
    struct Voice {
        const AudioSource* source = nullptr;
        std::shared_ptr<const AudioClip::Samples> samples;
        // The rest of the clip, when it doesn't begin at its start; then all of it, for those that repeat.
        Mix_Chunk chunk{};
    };

    Device() { Mix_AllocateChannels(voiceCount); }
    ~Device() {
        Mix_HaltChannel(-1);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    void play(const AudioSource& source, const std::shared_ptr<const AudioClip::Samples>& samples,
              float from) {
        for (int i = 0; i < voiceCount; ++i) {
            if (Mix_Playing(i)) continue;
            Voice& voice = voices[i];
            constexpr std::size_t frame = channelCount * 2;
            const std::size_t size = samples->bytes.size();
            const std::size_t start =
                std::min(size, static_cast<std::size_t>(from * bytesPerSecond) / frame * frame);
            voice.source = &source;
            voice.samples = samples;
            voice.chunk.abuf = const_cast<Uint8*>(samples->bytes.data()) + start;
            voice.chunk.alen = static_cast<Uint32>(size - start);
            voice.chunk.volume = MIX_MAX_VOLUME;
            Mix_Volume(i, volumeOf(source));
            Mix_PlayChannel(i, &voice.chunk, source.isLooping() ? -1 : 0);
            return;
        }
    }
    void stop(const AudioSource& source) {
        for (int i = 0; i < voiceCount; ++i) {
            if (voices[i].source != &source) continue;
            Mix_HaltChannel(i);
            voices[i] = {};
        }
    }
    // What has ended by itself needs no samples any more.
    void tidy() {
        for (int i = 0; i < voiceCount; ++i) {
            if (voices[i].source && !Mix_Playing(i)) voices[i] = {};
        }
    }
    void updateLoudness() {
        for (int i = 0; i < voiceCount; ++i) {
            if (voices[i].source) Mix_Volume(i, volumeOf(*voices[i].source));
        }
    }
    static int volumeOf(const AudioSource& source) {
        return static_cast<int>(std::lround(source.loudness() * MIX_MAX_VOLUME));
    }

    Voice voices[voiceCount];
};

Audio& Audio::current() {
    return Session::current().get<Audio>();
}

Audio::Audio() = default;
Audio::~Audio() = default;

bool Audio::openDevice() {
    if (device_) return true;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        logWarning("There is no sound: " + std::string(SDL_GetError()));
        return false;
    }
    if (Mix_OpenAudioDevice(frequency, format, channelCount, 1024, nullptr, 0) != 0) {
        logWarning("The sound device can't be used: " + std::string(SDL_GetError()));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    device_ = std::make_unique<Device>();
    for (AudioSource* source : sources_) {
        if (source->isPlaying() && source->clip()) {
            device_->play(*source, source->clip()->samples(), source->time());
        }
    }
    if (isPaused_) Mix_Pause(-1);
    return true;
}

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
    if (device_) paused ? Mix_Pause(-1) : Mix_Resume(-1);
}

void Audio::start(AudioSource& source, float from) {
    if (std::find(sources_.begin(), sources_.end(), &source) == sources_.end()) sources_.push_back(&source);
    if (!device_) return;
    device_->stop(source);
    device_->tidy();
    device_->play(source, source.clip()->samples(), from);
    if (isPaused_) Mix_Pause(-1);
}

void Audio::stop(AudioSource& source) {
    std::erase(sources_, &source);
    if (device_) device_->stop(source);
}

void Audio::updateLoudness() {
    if (device_) device_->updateLoudness();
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

float AudioSource::loudness() const {
    const float group = group_ ? group_->volume() : 0;
    return isMuted_ || group <= silence ? 0 : volume_ * std::min(1.f, std::pow(10.f, group / 20));
}

void AudioSource::play() {
    if (!clip() || !isActive()) return;
    const float from = std::exchange(firstTime_, 0.f);
    length_ = clip()->length();
    repeats_ = isLooping_;
    startedAt_ = Audio::current().now() - from;
    Audio::current().start(*this, from);
}

void AudioSource::stop() {
    firstTime_ = 0;
    if (startedAt_ < 0) return;
    startedAt_ = -1;
    Audio::current().stop(*this);
}

bool AudioSource::isPlaying() const {
    return startedAt_ >= 0 && (repeats_ || Audio::current().now() - startedAt_ < length_);
}

float AudioSource::time() const {
    if (!isPlaying()) return firstTime_;
    const double passed = Audio::current().now() - startedAt_;
    return static_cast<float>(length_ > 0 ? std::fmod(passed, length_) : 0);
}

void AudioSource::setTime(float seconds) {
    const bool wasPlaying = isPlaying();
    firstTime_ = std::clamp(seconds, 0.f, clip() ? clip()->length() : 0.f);
    if (wasPlaying) play();
}

void AudioSource::enabled() {
    if (playsAtStart_) play();
}

}  // namespace engine
