#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/draw/bitmap.h"

namespace engine {

// A picture that triangles can be filled with. Textures from files know their size at once and are decoded on
// worker threads until somebody needs their pixels.
class Texture final : public Asset {
public:
    // PNG or JPEG bytes; none when they can't be read.
    static AssetPtr<Texture> decode(std::string_view bytes, std::string name = {});
    static AssetPtr<Texture> create(Bitmap bitmap, std::string name = {});
    // None when there is no such file, or it is no picture.
    static AssetPtr<Texture> fromFile(const std::string& path, std::string name = {});

    int width() const { return width_; }
    int height() const { return height_; }
    Vec2 size() const { return {static_cast<float>(width_), static_cast<float>(height_)}; }

    const Bitmap& bitmap() const { return bitmap(0); }
    // Each level has half the width and height of the one before: for pictures that are shown small.
    const Bitmap& bitmap(int level) const;
    // Draws into the texture: it is shown anew afterwards.
    Bitmap& edit();
    // Changes with every edit.
    std::uint32_t version() const { return version_; }

private:
    struct Source;
    void freeContent() override;

    int width_ = 0, height_ = 0;
    mutable std::vector<Bitmap> levels_;
    mutable std::shared_ptr<Source> source_;
    std::uint32_t version_ = 0;
};

}  // namespace engine
