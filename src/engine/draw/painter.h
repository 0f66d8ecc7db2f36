#pragma once

#include <span>

#include "engine/draw/bitmap.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/frame_changes.h"

namespace engine {

// Paints a frame into a bitmap, without a graphics card: for machines that have none, and wherever the same
// frame must give the same pixels. Several threads share the rows.
Bitmap paint(const DrawList& list);
// Paints only these parts of it anew, each with the same pixels as before if nothing has changed there.
void repaint(Bitmap& picture, const DrawList& list, std::span<const PixelArea> areas);

}  // namespace engine
