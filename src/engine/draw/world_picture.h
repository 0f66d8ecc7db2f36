#pragma once

#include "engine/draw/texture.h"

namespace engine {

// A part of the world as it stands now, as the main camera shows it, without the canvases over it.
AssetPtr<Texture> pictureOfWorld(const Rect& part, Vec2 pixels);

}  // namespace engine
