#pragma once

#include <string>
#include <string_view>

// Texts of languages that run from right to left, with rich-text tags ("<b>") in them.

namespace engine {

// The first letter outside of tags decides: true when it is Hebrew or Arabic.
bool startsRightToLeft(std::string_view text);

// The text for labels that put the first character of each line at its right end: letters have the forms that their
// neighbours ask for, brackets are mirrored, and what runs from left to right, numbers too, stands backwards. Tags stay
// readable and keep what they enclose.
std::string toRightToLeftOrder(std::string_view text);

}  // namespace engine
