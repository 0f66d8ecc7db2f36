#pragma once

#include <string>

namespace Kestrova::Vistas {

// The first farm has a name of its own in each language, until the player gives it another.
std::string ShownFarmName(const std::string& name);

}  // namespace Kestrova::Vistas
