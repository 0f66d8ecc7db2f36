#pragma once

#include <optional>
#include <string>
#include <string_view>

// Bytes as text.

namespace engine {

// Lower case.
std::string toHex(std::string_view bytes);
// In any letter case; none when the text isn't hexadecimal.
std::optional<std::string> fromHex(std::string_view text);

// With the standard alphabet and padding.
std::string toBase64(std::string_view data);
// None when the text isn't Base64. White space in it doesn't count.
std::optional<std::string> fromBase64(std::string_view text);

// For addresses and tokens: with "-" and "_", without padding.
std::string toBase64Url(std::string_view data);
std::optional<std::string> fromBase64Url(std::string_view text);

}  // namespace engine
