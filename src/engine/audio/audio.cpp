#include "engine/audio/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <vorbis/vorbisfile.h>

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
constexpr std::size_t bytesPerFrame = channelCount * 2, bytesPerSecond = frequency * bytesPerFrame;
constexpr float silent = -80;

}  // namespace

// As the device plays them.
struct AudioClip::Samples {
    std::vector<Uint8> bytes;
};

namespace {

// An Ogg Vorbis file that is read piece by piece, in the device's format.
class VorbisReader {
public:
    explicit VorbisReader(std::string file) : file_(std::move(file)) {
        const ov_callbacks calls{
            [](void* target, std::size_t size, std::size_t count, void* self) {
                return static_cast<VorbisReader*>(self)->copy(target, size * count) / size;
            },
            [](void* self, ogg_int64_t offset, int from) {
                return static_cast<VorbisReader*>(self)->move(offset, from);
            },
            nullptr, [](void* self) { return static_cast<long>(static_cast<VorbisReader*>(self)->place_); }};
        isOpen_ = ov_open_callbacks(this, &vorbis_, nullptr, 0, calls) == 0;
        if (!isOpen_) return;
        const vorbis_info* info = ov_info(&vorbis_, -1);
        converter_.reset(SDL_NewAudioStream(AUDIO_S16SYS, static_cast<Uint8>(info->channels),
                                            static_cast<int>(info->rate), format, channelCount, frequency));
    }
    VorbisReader(const VorbisReader&) = delete;
    ~VorbisReader() {
        if (isOpen_) ov_clear(&vorbis_);
    }

    void seek(double seconds) {
        if (isOpen_) ov_time_seek(&vorbis_, seconds);
    }
    // Less than `size` only at the end, which a repeated sound never reaches.
    std::size_t read(Uint8* target, std::size_t size, bool repeats) {
        if (!isOpen_ || !converter_) return 0;
        bool hasRead = true;
        while (static_cast<std::size_t>(SDL_AudioStreamAvailable(converter_.get())) < size) {
            char piece[8192];
            int part = 0;
            constexpr int isBigEndian = SDL_BYTEORDER == SDL_BIG_ENDIAN, sampleSize = 2, isSigned = 1;
            const long got = ov_read(&vorbis_, piece, sizeof piece, isBigEndian, sampleSize, isSigned, &part);
            if (got > 0) {
                SDL_AudioStreamPut(converter_.get(), piece, static_cast<int>(got));
            } else if (!repeats || !std::exchange(hasRead, false) || ov_pcm_seek(&vorbis_, 0) != 0) {
                SDL_AudioStreamFlush(converter_.get());
                break;
            }
            hasRead |= got > 0;
        }
        return static_cast<std::size_t>(
            std::max(0, SDL_AudioStreamGet(converter_.get(), target, static_cast<int>(size))));
    }

private:
    std::size_t copy(void* target, std::size_t size) {
        size = std::min(size, file_.size() - place_);
        std::memcpy(target, file_.data() + place_, size);
        place_ += size;
        return size;
    }
    int move(std::int64_t offset, int from) {
        const std::size_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? place_ : file_.size();
        const std::int64_t place = static_cast<std::int64_t>(start) + offset;
        if (place < 0 || place > static_cast<std::int64_t>(file_.size())) return -1;
        place_ = static_cast<std::size_t>(place);
        return 0;
    }

    const std::string file_;
    std::size_t place_ = 0;
    OggVorbis_File vorbis_{};
    std::unique_ptr<SDL_AudioStream, decltype(&SDL_FreeAudioStream)> converter_{nullptr, SDL_FreeAudioStream};
    bool isOpen_ = false;
};

// The file's first page tells how many samples a second has, its last one how many there are.
float lengthOf(const std::string& path) {
    File file(path, File::Mode::Read);
    const auto number = [](std::string_view bytes, std::size_t place, std::size_t count) {
        std::uint64_t value = 0;
        for (std::size_t i = 0; i < count && place + i < bytes.size(); ++i)
            value |= std::uint64_t{static_cast<Uint8>(bytes[place + i])} << 8 * i;
        return value;
    };
    const std::string start = file.read(58);
    const std::size_t head = start.find("\x01vorbis");
    if (!start.starts_with("OggS") || head == std::string::npos) return 0;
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

std::shared_ptr<const AudioClip::Samples> AudioClip::samples() const {
    if (samples_) return samples_;
    auto samples = std::make_shared<Samples>();
    guarded(path_, [&] {
        samples->bytes.resize(static_cast<std::size_t>(std::lround(length_ * frequency)) * bytesPerFrame);
        samples->bytes.resize(
            VorbisReader(files::readAll(path_)).read(samples->bytes.data(), samples->bytes.size(), false));
    });
    return samples_ = std::move(samples);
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

// Each voice plays the clip of one source. Short ones are in memory as a whole; long ones are read while they play, by the
// device's own thread.
struct Audio::Device {
    struct Voice {
        const AudioSource* source = nullptr;
        std::shared_ptr<const AudioClip::Samples> samples;
        std::unique_ptr<VorbisReader> reader;
        // The rest of the clip, when it doesn't begin at its start.
        Mix_Chunk chunk{};
        bool repeats = false;
    };

    Device() { Mix_AllocateChannels(voiceCount); }
    ~Device() {
        Mix_HaltChannel(-1);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    void play(const AudioSource& source, float from) {
        constexpr float longestInMemory = 6;
        for (int i = 0; i < voiceCount; ++i) {
            if (Mix_Playing(i)) continue;
            Voice& voice = voices[i];
            const AudioClip& clip = *source.clip();
            voice.source = &source;
            voice.repeats = source.isLooping();
            voice.chunk.volume = MIX_MAX_VOLUME;
            int repeats = voice.repeats ? -1 : 0;
            // Also what repeats but begins in its middle.
            if (clip.length() > longestInMemory || (voice.repeats && from > 0)) {
                guarded(clip.name(),
                        [&] { voice.reader = std::make_unique<VorbisReader>(files::readAll(clip.path_)); });
                if (!voice.reader) return;
                voice.reader->seek(from);
                voice.chunk.abuf = silence.data();
                voice.chunk.alen = static_cast<Uint32>(silence.size());
                const double pieces =
                    (clip.length() - from) * bytesPerSecond / static_cast<double>(silence.size());
                if (!voice.repeats) repeats = static_cast<int>(pieces);
                Mix_RegisterEffect(i, readOn, nullptr, &voice);
            } else {
                voice.samples = clip.samples();
                const std::size_t size = voice.samples->bytes.size();
                const std::size_t start =
                    std::min(size, static_cast<std::size_t>(from * frequency) * bytesPerFrame);
                voice.chunk.abuf = const_cast<Uint8*>(voice.samples->bytes.data()) + start;
                voice.chunk.alen = static_cast<Uint32>(size - start);
            }
            Mix_Volume(i, volumeOf(source));
            Mix_PlayChannel(i, &voice.chunk, repeats);
            return;
        }
    }
    // Puts the sound in the place of the silence that the voice plays.
    static void readOn(int, void* stream, int length, void* data) {
        auto& voice = *static_cast<Voice*>(data);
        auto* target = static_cast<Uint8*>(stream);
        const auto size = static_cast<std::size_t>(length);
        const std::size_t got = voice.reader->read(target, size, voice.repeats);
        std::fill(target + got, target + size, Uint8{0});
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
            if (!voices[i].source || Mix_Playing(i)) continue;
            Mix_HaltChannel(i);
            voices[i] = {};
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
    std::vector<Uint8> silence = std::vector<Uint8>(bytesPerSecond / 10);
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
            device_->play(*source, source->time());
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
    device_->play(source, from);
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
    return isMuted_ || group <= silent ? 0 : volume_ * std::min(1.f, std::pow(10.f, group / 20));
}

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

bool AudioSource::isPlaying() const {
    return isStarted_ && (repeats_ || Audio::current().now() - startedAt_ < length_);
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
