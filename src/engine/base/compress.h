#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string gzip(std::string_view data);
// An error of the kind InvalidData when the data is damaged, cut off, or unpacks to more than `limit` bytes.
std::string gunzip(std::string_view packed, std::size_t limit);

// With the standard alphabet and padding.
std::string toBase64(std::string_view data);
// None when the text isn't Base64. White space in it doesn't count.
std::optional<std::string> fromBase64(std::string_view text);

}  // namespace engine
