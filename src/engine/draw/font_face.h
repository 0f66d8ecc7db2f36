#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/geometry.h"

namespace engine {

// One font file. Texts are written in its glyphs, the pictures that it has for characters: one may stand for several
// characters, and a character may need several. All measures are shares of the letters' size, counted from the point on
// the baseline where a glyph begins, y up.
class FontFace {
public:
    struct Box {
        float left = 0, bottom = 0, right = 0, top = 0;
    };
    struct Shape {
        std::uint32_t glyph = 0;    // 0 for what the font lacks
        std::size_t character = 0;  // the first one that it stands for, as a place in the text
        float advance = 0;
        Vec2 offset;
    };
    // How much of each pixel a glyph covers, the top row first, or what it paints there. The lower left corner of `left` and
    // `bottom` counts in pixels from where the glyph begins.
    struct Coverage {
        int width = 0, height = 0, left = 0, bottom = 0;
        std::vector<std::uint8_t> values;
        std::vector<std::uint32_t> colors;  // as in a Bitmap
    };

    // A path below the fonts that ship with the game. The session has one face for each file; none when it is missing.
    static std::shared_ptr<FontFace> open(const std::string& file);
    ~FontFace();

    bool has(char32_t character) const;
    // Its glyphs are painted pictures, as those of emojis.
    bool isColored() const;
    // The glyphs of a text of one direction, from left to right. Holds until the next call.
    const std::vector<Shape>& shape(std::u16string_view text, bool isRightToLeft);
    const Box& box(std::uint32_t glyph);
    // How far a line reaches above and below its baseline.
    float ascent() const { return ascent_; }
    float descent() const { return descent_; }
    // `growth` is how far it reaches beyond its outline, in pixels.
    Coverage rasterize(std::uint32_t glyph, float size, float growth = 0) const;

private:
    struct Library;
    struct Handles;
    explicit FontFace(std::unique_ptr<Handles> handles);
    Coverage paint(std::uint32_t glyph, float size) const;

    std::unique_ptr<Handles> handles_;
    float ascent_, descent_;
    std::unordered_map<std::uint32_t, Box> boxes_;
    std::unordered_map<std::u16string, std::vector<Shape>>
        shaped_;  // with the direction as the first character
};

}  // namespace engine
