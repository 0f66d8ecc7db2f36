#pragma once

#include <string>
#include <string_view>

namespace Kestrova::Tillwick {

constexpr std::size_t LongestPlayerName = 24, LongestTeamName = 30;

// What other people have written, as a PlainText can show it: cut to its length and to so many lines, without signs that
// can't be seen.
std::string WrittenText(std::string_view text, std::size_t length = LongestPlayerName, int lines = 1);

}  // namespace Kestrova::Tillwick
