/*
 * Makes sprites and atlases, and works out which share of its texture a sprite shows. Without a
 * texture create() gives null instead of a sprite.
 */
#include "engine/draw/sprite.h"

namespace engine {

AssetPtr<Sprite> Sprite::create(AssetPtr<Texture> texture, const Shape& shape) {
    if (!texture) return nullptr;
    const Rect whole{0, 0, texture->size().x, texture->size().y};
    // Copied before the texture is moved away in the call below.
    std::string name = texture->name();
    return create(std::move(texture), whole, shape, std::move(name));
}

AssetPtr<Sprite> Sprite::create(AssetPtr<Texture> texture, const Rect& part, const Shape& shape,
                                std::string name) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    sprite->texture_ = std::move(texture);
    sprite->part_ = part;
    sprite->shape_ = shape;
    sprite->setName(std::move(name));
    return sprite;
}

Rect Sprite::uv() const {
    const Texture* texture = this->texture();
    // The texture is gone once freeContent() has run; this also avoids dividing by its size.
    if (!texture) return {0, 0, 1, 1};
    const Vec2 size = texture->size();
    // Turns y round: in a texture 100 high, a part from y 10 to 40 begins at 1 - 0.4 = 0.6 and is
    // 0.3 high.
    return {part_.x / size.x, 1 - part_.max().y / size.y, part_.width / size.x, part_.height / size.y};
}

AssetPtr<SpriteAtlas> SpriteAtlas::create(std::vector<AssetPtr<Sprite>> sprites, std::string name) {
    auto atlas = std::make_shared<SpriteAtlas>();
    atlas->sprites_ = std::move(sprites);
    atlas->setName(std::move(name));
    return atlas;
}

Sprite* SpriteAtlas::find(std::string_view name) const {
    for (const AssetPtr<Sprite>& sprite : sprites_) {
        // Empty entries are skipped, and of equal names the first one wins.
        if (sprite && sprite->name() == name) return sprite.get();
    }
    return nullptr;
}

}  // namespace engine
