#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/draw/texture.h"

namespace engine {

// Widths of the edges that keep their size when a sprite is stretched, in pixels.
struct Border {
    float left = 0, bottom = 0, right = 0, top = 0;
    bool operator==(const Border&) const = default;
    explicit operator bool() const { return *this != Border(); }
};

// A part of a texture, ready to be shown: with a size in units, a point that sits at its place, and edges for
// stretching.
class Sprite final : public Asset {
public:
    struct Shape {
        Vec2 pivot{0.5f, 0.5f};  // 0 to 1, from the lower left corner
        float pixelsPerUnit = 100;
        Border border;
    };

    // The whole texture, with its name.
    static AssetPtr<Sprite> create(AssetPtr<Texture> texture, const Shape& shape);
    static AssetPtr<Sprite> create(AssetPtr<Texture> texture) { return create(std::move(texture), Shape()); }
    // A part of it, in pixels from the lower left corner.
    static AssetPtr<Sprite> create(AssetPtr<Texture> texture, const Rect& part, const Shape& shape,
                                   std::string name);

    Texture* texture() const { return texture_.get(); }
    const Rect& part() const { return part_; }
    Vec2 pivot() const { return shape_.pivot; }
    float pixelsPerUnit() const { return shape_.pixelsPerUnit; }
    const Border& border() const { return shape_.border; }
    // In units of the world; on a canvas a sprite is 100 times as large.
    Vec2 size() const { return part_.size() / shape_.pixelsPerUnit; }
    // Where the part lies in the texture, from 0 to 1, y down as textures have it.
    Rect uv() const;

private:
    void freeContent() override { texture_ = nullptr; }

    AssetPtr<Texture> texture_;
    Rect part_;
    Shape shape_;
};

// Sprites that are known by name.
class SpriteAtlas final : public Asset {
public:
    static AssetPtr<SpriteAtlas> create(std::vector<AssetPtr<Sprite>> sprites, std::string name = {});
    // None when there is none of that name.
    Sprite* find(std::string_view name) const;
    const std::vector<AssetPtr<Sprite>>& sprites() const { return sprites_; }

private:
    std::vector<AssetPtr<Sprite>> sprites_;
};

}  // namespace engine
