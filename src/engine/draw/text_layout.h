#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/draw/font_face.h"
#include "engine/draw/text_block.h"

namespace engine {

// What the layout of a text depends on beside its rectangle.
struct TextStyle {
    const Font* font = nullptr;
    float size = 36;
    bool isBold = false, isItalic = false, isRich = true, wraps = true, isRightToLeft = false;
    float characterSpacing = 0, lineSpacing = 0;
    TextAlign align = TextAlign::Left;
    TextRow row = TextRow::Top;
    const std::vector<AssetPtr<Sprite>>* sprites = nullptr;
};

// A text with a place for each of its characters.
struct TextLayout {
    // What drawing needs to know beside the letter of the same index.
    struct Glyph {
        std::shared_ptr<FontFace> face;
        char32_t character = 0;
        float size = 0, advance = 0, kerning = 0;
        float growth = 0,
              slant = 0;  // shares of the size; the slant is for styles without a file of their own
        Color color;
        bool hasColor = false;  // of its own, from a tag
        int sprite = -1;
        bool endsLine = false, isSpace = false, allowsBreak = false;
        Vec2 start;  // on the baseline
        Rect box;    // the corners that the letter was given
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0, ascent = 0, descent = 0;
        bool isWrapped = false;
    };

    void make(std::string_view text, const TextStyle& style, const Rect& area);
    // The largest size up to `largest` at which everything fits the area.
    void makeFitting(std::string_view text, TextStyle style, const Rect& area, float smallest, float largest);

    std::vector<Letter> letters;
    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    Vec2 size;  // of all lines
    float fontSize = 0;
    bool fits = true;
    bool isMoved = false;  // letters no longer stand where they were put

private:
    void read(std::string_view text, const TextStyle& style);
    void breakLines(const TextStyle& style, float width);
    void place(const TextStyle& style, const Rect& area);
};

}  // namespace engine
