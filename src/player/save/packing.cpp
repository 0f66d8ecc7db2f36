/*
 * Packs texts with gzip, if wanted as Base64, and unpacks input whose form it recognises by its
 * first bytes. Gzip is unpacked, Base64 is decoded and then unpacked if gzip comes out, and other
 * input is returned as it is. UnzipSmartStr takes off one layer of Base64 before that.
 */
#include "player/api/packing.h"

#include "engine/base/compress.h"
#include "engine/base/encode.h"
#include "engine/base/error.h"

namespace Kestrova::AppTools {
namespace {

constexpr std::size_t LargestText = 64 << 20;
constexpr std::string_view GzipStart = "\x1F\x8B", GzipStartInBase64 = "H4s";

// A packed text may itself be Base64 of a JSON object, which begins with "e".
std::string Unzip(std::string_view bytes) {
    std::string text = engine::gunzip(bytes, LargestText);
    if (!text.starts_with('e')) return text;
    return engine::fromBase64(text).value_or(std::move(text));
}

}  // namespace

std::string Zip(std::string_view text) {
    return engine::gzip(text);
}

std::string ZipToStr(std::string_view text) {
    return engine::toBase64(Zip(text));
}

std::optional<std::string> UnzipSmart(std::string_view bytes) {
    // Input this short gives an empty optional rather than an error.
    if (bytes.size() < 4) return {};
    if (bytes.starts_with(GzipStart)) return Unzip(bytes);
    if (bytes.starts_with('e') || bytes.starts_with(GzipStartInBase64)) {
        // Plain text may begin like this too: if it can't be decoded, it is returned unchanged
        // below.
        if (std::optional<std::string> decoded = engine::fromBase64(bytes)) {
            return decoded->starts_with(GzipStart) ? Unzip(*decoded) : *decoded;
        }
    }
    return std::string(bytes);
}

std::optional<std::string> UnzipSmartStr(std::string_view base64) {
    if (base64.empty()) return {};
    const std::optional<std::string> bytes = engine::fromBase64(base64);
    if (!bytes) throw engine::Error(engine::ErrorKind::Format, "The text isn't Base64.");
    return UnzipSmart(*bytes);
}

}  // namespace Kestrova::AppTools
