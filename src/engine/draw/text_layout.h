#pragma once

#include <cstdint>
#include <memory>
#include <string>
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

// A text with a place for each of its letters. A letter is what readers take for one: a character with its marks, or
// several characters that are written as one. Letters stand in the order of reading, whatever their places.
struct TextLayout {
    // What drawing needs to know beside the letter of the same index.
    struct Glyph {
        std::shared_ptr<FontFace> face;
        char32_t character = 0;
        float size = 0, advance = 0;
        float growth = 0,
              slant = 0;  // shares of the size; the slant is for styles without a file of their own
        float spacing = 0;
        Color color;
        bool hasColor = false;  // of its own, from a tag
        int sprite = -1;
        bool endsLine = false, isSpace = false, allowsBreak = false;
        std::uint8_t level = 0;  // odd ones run from right to left
        std::size_t place = 0;   // of its first character in the text, in UTF-16 units
        std::size_t firstPart = 0, endPart = 0;
        Vec2 start;  // on the baseline
        Rect box;    // the corners that the letter was given
    };
    // A picture of the font. Its place counts from the start of its letter, in shares of the size.
    struct Part {
        std::uint32_t glyph = 0;
        Vec2 place;
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0, ascent = 0, descent = 0;
        bool isWrapped = false;
        Vec2 start;  // left on the baseline
    };

    void make(std::string_view text, const TextStyle& style, const Rect& area);
    // The largest size up to `largest` at which everything fits the area. Below the smallest one it goes a little,
    // where that keeps a word from being torn apart.
    void makeFitting(std::string_view text, TextStyle style, const Rect& area, float smallest, float largest);

    std::vector<Letter> letters;
    std::vector<Glyph> glyphs;
    std::vector<Part> parts;
    std::vector<Line> lines;
    Vec2 size;  // of all lines
    float fontSize = 0;
    bool fits = true, tearsWord = false;
    bool isMoved = false;  // letters no longer stand where they were put

private:
    struct Reader;
    void read(std::string_view text, const TextStyle& style);
    // Characters of one font, size and direction, with the looks that tags gave them; a letter has those of its first one.
    void addRun(std::u16string_view text, const Glyph* first, const Glyph* end);
    void findBreaks(const std::u16string& text);
    Rect boxOf(const Glyph& glyph) const;
    // The letters of a line, from left to right.
    std::vector<std::size_t> visualOrder(std::size_t first, std::size_t end) const;
    void breakLines(const TextStyle& style, float width);
    void place(const TextStyle& style, const Rect& area);
};

}  // namespace engine
