#pragma once

#include <string>
#include <string_view>

// Texts of languages that run from right to left, with rich-text tags ("<b>") in them.

namespace engine {

// The first letter outside of tags decides: true when it is Hebrew or Arabic.
bool startsRightToLeft(std::string_view text);

}  // namespace engine
