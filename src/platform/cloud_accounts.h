#pragma once

#include "engine/http/transports.h"

namespace platform {

// Where the desktop's cloud keeps its databases: the folder that the environment variable TILLWICK_CLOUD names, which
// several installations can share, or else `own`.
std::string cloudFolder(const std::string& own);

// Gives a device the token to sign in with. The secret that comes with a device's first request must come with all others.
engine::LocalTransport::Service makeCredentialService(std::string folder);
// Deletes all that the cloud keeps of the user whose token comes along, and of his device if its secret does.
engine::LocalTransport::Service makeAccountDeletionService(std::string folder);

}  // namespace platform
