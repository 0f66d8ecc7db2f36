#pragma once

#include <string>

namespace platform {

// The link that the program was started with; empty without one.
struct LaunchLink {
    std::string address;
    bool isFollowed = false;
};

// A second start of the program hands its link to the game that runs, which looks for one from time to time.
void passLink(const std::string& address);
std::string takePassedLink();

// Whether the program goes on with a new session when this one has ended.
struct NextSession {
    bool isWanted = false;
};

}  // namespace platform
