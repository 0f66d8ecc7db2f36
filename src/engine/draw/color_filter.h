#pragma once

#include "engine/base/geometry.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/texture.h"

namespace engine {

class Material;

// A change of all colours: another hue, more or less saturation and brightness. As textures have no programs
// to run, a filtered texture is a copy, which is kept for as long as it is shown.
struct ColorFilter {
    float hue = 0;  // turns of the colour wheel
    float saturation = 1, brightness = 1;

    static ColorFilter of(const Material* material);
    explicit operator bool() const { return !(*this == ColorFilter()); }
    bool operator==(const ColorFilter&) const = default;

    Color apply(const Color& color) const;
    Bitmap apply(const Bitmap& bitmap) const;
};

class FilteredTextures {
public:
    static FilteredTextures& current();
    AssetPtr<Texture> get(const AssetPtr<Texture>& texture, const ColorFilter& filter);
    // Drops what was not asked for since the last call.
    void endFrame();

private:
    struct Entry {
        Ref<Texture> source;
        std::uint32_t version;
        ColorFilter filter;
        AssetPtr<Texture> result;
        bool isUsed;
    };
    std::vector<Entry> entries_;
};

}  // namespace engine
