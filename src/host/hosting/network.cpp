/*
 * Asks the platform for its reachability; anything but `None` counts as internet.
 */
#include "host/api/network.h"

#include "platform/services.h"

namespace Kestrova::Tillwick {

bool HasInternet() {
    return platform::Services::current().reachability() != platform::Reachability::None;
}

}  // namespace Kestrova::Tillwick
