#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

std::string gzip(std::string_view data);
// An error of the kind InvalidData when the data is damaged, cut off, or unpacks to more than `limit` bytes.
std::string gunzip(std::string_view packed, std::size_t limit);

}  // namespace engine
