/*
 * Decodes an Ogg Vorbis file that is held in memory and hands it out in the mixer's form. The
 * decoder fetches bytes through callbacks that end in `copy` and `move`, which share `place_` as
 * the position in `file_`. `read` pushes decoded pieces into the SDL converter until that holds
 * enough, then takes the converted samples out.
 */
#include "engine/audio/vorbis_reader.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace engine {

VorbisReader::VorbisReader(std::string file) : file_(std::move(file)) {
    // The decoder keeps `this` for its later calls. There is no close callback, as `file_` owns
    // the bytes.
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
                                        static_cast<int>(info->rate), AUDIO_S16SYS, channelCount,
                                        sampleRate));
}

VorbisReader::~VorbisReader() {
    if (isOpen_) ov_clear(&vorbis_);
}

void VorbisReader::seek(double seconds) {
    if (isOpen_) ov_time_seek(&vorbis_, seconds);
}

std::size_t VorbisReader::read(std::span<Sample> target, bool repeats) {
    if (!isOpen_ || !converter_) return 0;
    // Lets the loop rewind only when something was decoded since the last rewind. With an empty
    // sound that repeats, the first pass rewinds, the second finds `hasRead` false and leaves;
    // otherwise it would spin for ever.
    bool hasRead = true;
    while (static_cast<std::size_t>(SDL_AudioStreamAvailable(converter_.get())) < target.size_bytes()) {
        char piece[8192];
        int part = 0;
        constexpr int isBigEndian = SDL_BYTEORDER == SDL_BIG_ENDIAN, sampleSize = sizeof(Sample),
                      isSigned = 1;
        const long got = ov_read(&vorbis_, piece, sizeof piece, isBigEndian, sampleSize, isSigned, &part);
        if (got > 0) {
            SDL_AudioStreamPut(converter_.get(), piece, static_cast<int>(got));
        } else if (!repeats || !std::exchange(hasRead, false) || ov_pcm_seek(&vorbis_, 0) != 0) {
            // The converter holds back some input while it waits for more; flushing makes the tail
            // available.
            SDL_AudioStreamFlush(converter_.get());
            break;
        }
        hasRead |= got > 0;
    }
    const int bytes =
        SDL_AudioStreamGet(converter_.get(), target.data(), static_cast<int>(target.size_bytes()));
    // Counts single samples, not pairs: 4096 bytes are 2048 samples. A negative result, an error,
    // becomes 0.
    return static_cast<std::size_t>(std::max(0, bytes)) / sizeof(Sample);
}

std::size_t VorbisReader::copy(void* target, std::size_t size) {
    // `move` keeps `place_` within the file, so the difference can't wrap. At the end it is 0,
    // which the decoder takes as the end of the file.
    size = std::min(size, file_.size() - place_);
    std::memcpy(target, file_.data() + place_, size);
    place_ += size;
    return size;
}

int VorbisReader::move(std::int64_t offset, int from) {
    const std::size_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? place_ : file_.size();
    const std::int64_t place = static_cast<std::int64_t>(start) + offset;
    // The place just behind the last byte is allowed, as the decoder seeks there to learn the
    // length. A refused move leaves `place_` as it was.
    if (place < 0 || place > static_cast<std::int64_t>(file_.size())) return -1;
    place_ = static_cast<std::size_t>(place);
    return 0;
}

}  // namespace engine
