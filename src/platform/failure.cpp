#include "platform/failure.h"

#include <SDL.h>

#include <cstdio>

namespace platform {

void showFailure(const std::string& reason) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    // The game may have failed before it had a window.
    if (SDL_WasInit(SDL_INIT_VIDEO) || SDL_InitSubSystem(SDL_INIT_VIDEO) == 0)
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tillwick", reason.c_str(), SDL_GetKeyboardFocus());
}

}  // namespace platform
