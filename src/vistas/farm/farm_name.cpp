/*
 * Gives the localized text for "TheFarm" instead of the default farm name; other names pass
 * unchanged.
 */
#include "vistas/api/farm_name.h"

#include "player/api/player.h"
#include "ui/api/localization.h"

namespace Kestrova::Vistas {

std::string ShownFarmName(const std::string& name) {
    return name == Tillwick::Player::DefaultFarmName ? Localized("TheFarm", name) : name;
}

}  // namespace Kestrova::Vistas
