#pragma once

namespace platform {

// All that the game keeps of its player on this device goes at the next start, also when the program is killed before.
void forgetPlayer();
// First thing in a session, before anything is read.
void finishForgetting();

}  // namespace platform
