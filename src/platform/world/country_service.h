#pragma once

#include "engine/http/transports.h"

namespace platform {

// Tells in which country a player is: the one that this machine's system is set to.
engine::LocalTransport::Service makeCountryService();

}  // namespace platform
