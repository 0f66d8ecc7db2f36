#pragma once

#include <optional>
#include <string>
#include <string_view>

// How saves and cloud payloads are packed: gzip, and Base64 of it where only text can go. Reading takes every form that
// the game has ever written.

namespace Kestrova::AppTools {

// The text as gzip bytes.
std::string Zip(std::string_view text);
// The same in Base64.
std::string ZipToStr(std::string_view text);

// The text behind any of these: plain text, gzip of it, Base64 of either, gzip of Base64. None for less than four bytes.
// An error when gzip data is damaged or unpacks to more than a save can be.
std::optional<std::string> UnzipSmart(std::string_view bytes);
// The same from Base64; an error when it isn't. None for an empty text.
std::optional<std::string> UnzipSmartStr(std::string_view base64);

}  // namespace Kestrova::AppTools
