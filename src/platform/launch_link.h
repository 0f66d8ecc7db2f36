#pragma once

#include <string>

namespace platform {

// The link that the program was started with; empty without one.
struct LaunchLink {
    std::string address;
    bool isFollowed = false;
};

// Whether the program goes on with a new session when this one has ended.
struct NextSession {
    bool isWanted = false;
};

}  // namespace platform
