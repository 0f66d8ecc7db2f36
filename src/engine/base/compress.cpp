/*
 * Packs and unpacks whole buffers in the gzip format with zlib. gzip reserves the largest size the
 * result can have, so one deflate call finishes the work, while gunzip can't know its size and
 * grows the output in a loop until the stream ends or the limit is passed. Both end their zlib
 * stream before they judge the outcome, so the errors thrown there leave no zlib state behind.
 */
#include "engine/base/compress.h"

#include <zlib.h>

#include <algorithm>

#include "engine/base/error.h"

namespace engine {
namespace {

// Adding 16 to the window bits makes zlib use a gzip header and trailer instead of its own.
constexpr int gzipFormat = 16 + MAX_WBITS;

Bytef* bytesOf(std::string_view data) {
    return reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
}

}  // namespace

std::string gzip(std::string_view data) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw Error("The compression can't start.");
    }
    std::string packed(deflateBound(&stream, data.size()), '\0');
    stream.next_in = bytesOf(data);
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = bytesOf(packed);
    stream.avail_out = static_cast<uInt>(packed.size());
    const int outcome = deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    if (outcome != Z_STREAM_END) throw Error("The data can't be compressed.");
    return packed;
}

std::string gunzip(std::string_view packed, std::size_t limit) {
    z_stream stream{};
    if (inflateInit2(&stream, gzipFormat) != Z_OK) throw Error("The decompression can't start.");
    stream.next_in = bytesOf(packed);
    stream.avail_in = static_cast<uInt>(packed.size());
    std::string data;
    int outcome = Z_OK;
    while (outcome == Z_OK && data.size() <= limit) {
        const std::size_t done = data.size();
        // One byte above the limit is enough to tell "too much" from "exactly the limit". With 100
        // packed bytes and a large limit the buffer is 656 bytes, then 1312.
        data.resize(std::clamp(done * 2, packed.size() * 4 + 256, limit + 1));
        stream.next_out = bytesOf(data) + done;
        stream.avail_out = static_cast<uInt>(data.size() - done);
        outcome = inflate(&stream, Z_NO_FLUSH);
        // Drops what inflate left unfilled, so the size is again the count of unpacked bytes.
        data.resize(data.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (data.size() > limit) throw Error(ErrorKind::InvalidData, "The compressed data unpacks to too much.");
    // Input that is cut off ends up here too: inflate makes no more progress and answers
    // Z_BUF_ERROR, which ends the loop.
    if (outcome != Z_STREAM_END) throw Error(ErrorKind::InvalidData, "The compressed data is damaged.");
    return data;
}

}  // namespace engine
