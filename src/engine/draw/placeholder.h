#pragma once

#include "engine/draw/bitmap.h"

namespace engine {

// Stands for a picture that is missing or can't be read, so that nobody overlooks it: a pink and black
// chessboard.
Bitmap placeholderBitmap();

}  // namespace engine
