#pragma once

#include "engine/draw/bitmap.h"

namespace engine {

// An empty picture whose memory comes in large pages, where the system has them: thousands of small ones take longer than
// what is done with the pixels.
Bitmap makeLargeBitmap(int width, int height);

}  // namespace engine
