#pragma once

#include <string>

namespace platform {

// Tells the player in a window of its own why there can't be a game, and writes it to the terminal. Returns when it has
// been read.
void showFailure(const std::string& reason);

}  // namespace platform
