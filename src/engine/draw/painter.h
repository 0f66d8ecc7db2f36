#pragma once

#include "engine/draw/bitmap.h"
#include "engine/draw/draw_list.h"

namespace engine {

// Paints a frame into a bitmap, without a graphics card: for machines that have none, and wherever the same
// frame must give the same pixels. Several threads share the rows.
Bitmap paint(const DrawList& list);

}  // namespace engine
