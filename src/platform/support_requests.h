#pragma once

#include "engine/http/transports.h"

namespace platform {

// The folder in which a desktop without a server keeps what players send to support, each request in one of its own.
std::string supportFolder();
// As players write it: "~/..." for what lies in their own folder.
std::string shownPath(const std::string& path);
// Takes the logs and facts of a request, and keeps each part as a file.
engine::LocalTransport::Service makeSupportService(std::string folder);

}  // namespace platform
