#pragma once

#include <functional>

#include "platform/device.h"

namespace platform {

// Asks the system, at most once a second, whether one of its networks is up with an address. The computer's own doesn't
// count.
std::function<Reachability()> askForNetworks();

}  // namespace platform
