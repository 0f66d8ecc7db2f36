#pragma once

#include <string>

#include "engine/http/transports.h"

namespace platform {

// Where the desktop's cloud keeps its databases: the folder that the environment variable TILLWICK_CLOUD names, which
// several installations can share, or else `own`.
std::string cloudFolder(const std::string& own);

// The secret that belongs to the device's id, and is kept beside it, so that neither is lost without the other. `known` is
// what the game remembers of it.
std::string deviceSecret(const std::string& known);

// Gives a device the token to sign in with. The secret that comes with a device's first request must come with all others.
// With the token of an account, what the services keep of the device's player becomes the account's.
engine::LocalTransport::Service makeCredentialService(std::string folder);
// Deletes all that the cloud keeps of the user whose token comes along, and of his device if its secret does, once he has
// confirmed it.
engine::LocalTransport::Service makeAccountDeletionService(std::string folder);

}  // namespace platform
