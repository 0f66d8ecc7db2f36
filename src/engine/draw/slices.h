#pragma once

#include "engine/draw/mesh.h"
#include "engine/draw/sprite.h"

namespace engine {

// Fills a rectangle with a sprite whose borders keep their size: `unitsPerPixel` tells how large they are.
// They shrink together where there is no room for them.
void addSliced(Mesh& mesh, const Sprite& sprite, const Rect& rect, float unitsPerPixel, const Color& color,
               bool tiles = false);

}  // namespace engine
