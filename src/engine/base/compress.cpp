#include "engine/base/compress.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/base/error.h"

namespace engine {
namespace {

constexpr int gzipFormat = 16 + MAX_WBITS;
constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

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
        data.resize(std::clamp(done * 2, packed.size() * 4 + 256, limit + 1));
        stream.next_out = bytesOf(data) + done;
        stream.avail_out = static_cast<uInt>(data.size() - done);
        outcome = inflate(&stream, Z_NO_FLUSH);
        data.resize(data.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (data.size() > limit) throw Error(ErrorKind::InvalidData, "The compressed data unpacks to too much.");
    if (outcome != Z_STREAM_END) throw Error(ErrorKind::InvalidData, "The compressed data is damaged.");
    return data;
}

std::string toBase64(std::string_view data) {
    std::string text;
    text.reserve((data.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < data.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, data.size() - i);
        std::uint32_t bits = 0;
        for (std::size_t j = 0; j < 3; ++j) {
            bits = bits << 8 | (j < count ? static_cast<unsigned char>(data[i + j]) : 0);
        }
        for (std::size_t j = 0; j < 4; ++j) text += j <= count ? alphabet[bits >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::optional<std::string> fromBase64(std::string_view text) {
    static constexpr auto values = [] {
        std::array<std::int8_t, 256> table{};
        table.fill(-1);
        for (std::size_t i = 0; i < alphabet.size(); ++i) {
            table[static_cast<unsigned char>(alphabet[i])] = static_cast<std::int8_t>(i);
        }
        return table;
    }();
    std::string data;
    data.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    std::size_t count = 0, padding = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const int value = values[static_cast<unsigned char>(c)];
        if (c == '=') {
            ++padding;
        } else if (value < 0 || padding > 0) {
            return {};
        }
        bits = bits << 6 | static_cast<std::uint32_t>(std::max(value, 0));
        if (++count % 4 != 0) continue;
        for (std::size_t j = 0; j + padding < 3; ++j) data += static_cast<char>(bits >> (16 - 8 * j));
    }
    if (count % 4 != 0 || padding > 2) return {};
    return data;
}

}  // namespace engine
