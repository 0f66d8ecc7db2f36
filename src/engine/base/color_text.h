#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/geometry.h"

namespace engine {

// "#RRGGBB" or "#RRGGBBAA", with or without the "#", or a name such as "red". None when it is neither.
std::optional<Color> parseColor(std::string_view text);
// RRGGBBAA
std::string colorToHex(const Color& color);

}  // namespace engine
