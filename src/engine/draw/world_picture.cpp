/*
 * Collects a part of the world into a still draw list, paints it and wraps the pixels in a
 * texture.
 */
#include "engine/draw/world_picture.h"

#include "engine/draw/draw_list.h"
#include "engine/draw/painter.h"
#include "engine/draw/scene_view.h"

namespace engine {

AssetPtr<Texture> pictureOfWorld(const Rect& part, Vec2 pixels) {
    DrawList list;
    list.setStill(true);
    SceneView::current().composeWorld(list, part, pixels);
    return Texture::create(paint(list), "World");
}

}  // namespace engine
