#pragma once

#include <SDL2/SDL_audio.h>
#include <vorbis/vorbisfile.h>

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace engine {

// All sounds are mixed in this form, left and right in turn.
using Sample = std::int16_t;
constexpr int sampleRate = 44100, channelCount = 2;

// An Ogg Vorbis file that is read piece by piece, whatever its rate and its channels.
class VorbisReader {
public:
    // The file's content. Of a damaged one nothing can be read.
    explicit VorbisReader(std::string file);
    VorbisReader(const VorbisReader&) = delete;
    ~VorbisReader();

    void seek(double seconds);
    // Returns less than there is room for only at the end, which a repeated sound never reaches.
    std::size_t read(std::span<Sample> target, bool repeats);

private:
    std::size_t copy(void* target, std::size_t size);
    int move(std::int64_t offset, int from);

    const std::string file_;
    std::size_t place_ = 0;
    OggVorbis_File vorbis_{};
    std::unique_ptr<SDL_AudioStream, decltype(&SDL_FreeAudioStream)> converter_{nullptr, SDL_FreeAudioStream};
    bool isOpen_ = false;
};

}  // namespace engine
