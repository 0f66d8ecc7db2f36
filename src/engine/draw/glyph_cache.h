#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/draw/font_face.h"
#include "engine/draw/texture.h"

namespace engine {

// A drawn glyph in a texture. The box counts in pixels from the point on the baseline where it begins, y up.
struct GlyphImage {
    AssetPtr<Texture> page;
    Rect uv, box;
    bool isEmpty() const { return box.width == 0; }
};

// Glyphs as they were drawn at the sizes in use, side by side in a few large textures. Thicker ones serve
// as outlines and shadows.
class GlyphCache {
public:
    static GlyphCache& current();

    // All in pixels: the letters' size, how far the glyph grows on all sides, and how far it is blurred.
    const GlyphImage& get(const std::shared_ptr<FontFace>& face, std::uint32_t glyph, float size,
                          float growth = 0, float softness = 0) {
        return *find(face, glyph, size, growth, softness, false);
    }
    // The same for outlines and shadows, which take long to draw. None when this frame has drawn enough of them: they come
    // with the next ones.
    const GlyphImage* getSoon(const std::shared_ptr<FontFace>& face, std::uint32_t glyph, float size,
                              float growth, float softness) {
        return find(face, glyph, size, growth, softness, true);
    }
    // A picture that is kept waits for all of them.
    void beginFrame(bool isStill);

private:
    struct Key {
        const FontFace* face;
        std::uint32_t glyph;
        int size, growth, softness;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    struct Page {
        AssetPtr<Texture> texture;
        int x = 0, y = 0, rowHeight = 0;
    };

    const GlyphImage* find(const std::shared_ptr<FontFace>& face, std::uint32_t glyph, float size,
                           float growth, float softness, bool mayWait);
    static FontFace::Coverage draw(const Key& key);
    GlyphImage store(const FontFace::Coverage& drawn);

    std::unordered_map<Key, GlyphImage, Hash> images_;
    std::vector<std::shared_ptr<FontFace>> faces_;
    std::vector<Page> pages_;
    int rows_ = 0;                                // of all pages
    int room_ = std::numeric_limits<int>::max();  // for outlines in this frame
};

}  // namespace engine
