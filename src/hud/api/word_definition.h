#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Kestrova::Tillwick::Presentation {

// What the popup `word_definition` shows: words with their meanings, one a page.
struct WordDefinitionPopupInData {
    std::vector<std::pair<std::string, std::string>> Definitions;
};

}  // namespace Kestrova::Tillwick::Presentation
