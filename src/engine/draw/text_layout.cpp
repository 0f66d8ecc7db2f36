#include "engine/draw/text_layout.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/base/color_text.h"
#include "engine/base/text.h"
#include "engine/draw/font_files.h"

namespace engine {
namespace {

constexpr float boldGrowth = 0.03f, italicSlant = 0.2f;
constexpr float roundingError = 0.01f;

// The style that tags have given to the characters that follow.
struct TagState {
    std::vector<Color> colors;
    std::vector<float> sizes, spacings;
    int bold = 0, italic = 0, uppercase = 0;
};

std::optional<float> sizeFrom(std::string_view value, float usual) {
    const bool isChange = value.starts_with('+') || value.starts_with('-');
    const bool isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    const std::optional<double> number = parseDouble(value);
    if (!number) return std::nullopt;
    const float size = static_cast<float>(*number);
    return std::max(0.f, isShare ? usual * size / 100 : isChange ? usual + size : size);
}

template <class T>
void drop(std::vector<T>& list) {
    if (!list.empty()) list.pop_back();
}

void drop(int& count) {
    count = std::max(0, count - 1);
}

// False when it is no tag: then it is text. A picture's tag gives its number.
bool applyTag(std::string_view tag, TagState& state, float usualSize, std::optional<int>& sprite) {
    const bool isEnd = tag.starts_with('/');
    if (isEnd) tag.remove_prefix(1);
    const std::size_t equals = tag.find('=');
    const std::string name = toLowerInvariant(tag.substr(0, equals));
    std::string_view value = equals == std::string_view::npos ? std::string_view() : tag.substr(equals + 1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
        value = value.substr(1, value.size() - 2);

    if (isEnd) {
        if (name == "color")
            drop(state.colors);
        else if (name == "size")
            drop(state.sizes);
        else if (name == "cspace")
            drop(state.spacings);
        else if (name == "b")
            drop(state.bold);
        else if (name == "i")
            drop(state.italic);
        else if (name == "uppercase")
            drop(state.uppercase);
        else
            return false;
        return true;
    }
    if (value.empty()) {
        if (name == "b")
            ++state.bold;
        else if (name == "i")
            ++state.italic;
        else if (name == "uppercase")
            ++state.uppercase;
        else
            return false;
        return true;
    }
    if (name == "color") {
        const std::optional<Color> color = parseColor(value);
        if (color) state.colors.push_back(*color);
        return color.has_value();
    }
    if (name == "size") {
        const std::optional<float> size = sizeFrom(value, usualSize);
        if (size) state.sizes.push_back(*size);
        return size.has_value();
    }
    if (name == "cspace") {
        const bool isShare = value.ends_with("em");
        if (isShare) value.remove_suffix(2);
        const std::optional<double> room = parseDouble(value);
        const float unit = !isShare ? 1 : state.sizes.empty() ? usualSize : state.sizes.back();
        if (room) state.spacings.push_back(static_cast<float>(*room) * unit);
        return room.has_value();
    }
    if (name == "sprite") {
        sprite = parseInt(value);
        return sprite.has_value();
    }
    return false;
}

// Marks that steer other programs and have no picture.
bool isInvisible(char32_t c) {
    return c < 0x20 || c == 0xad || (c >= 0x200b && c <= 0x200f) || (c >= 0x202a && c <= 0x202e) ||
           (c >= 0x2060 && c <= 0x2069) || (c >= 0xfe00 && c <= 0xfe0f) || c == 0xfeff;
}

// Languages that write without spaces may break anywhere.
bool isBreakable(char32_t c) {
    return (c >= 0x2e80 && c <= 0x9fff) || (c >= 0xac00 && c <= 0xd7af) || (c >= 0xff00 && c <= 0xffef) ||
           c == '-';
}

}  // namespace

void TextLayout::read(std::string_view text, const TextStyle& style) {
    glyphs.clear();
    TagState tags;
    for (std::size_t i = 0; i < text.size();) {
        std::optional<int> sprite;
        if (style.isRich && text[i] == '<') {
            const std::size_t end = text.find('>', i);
            if (end != std::string_view::npos &&
                applyTag(text.substr(i + 1, end - i - 1), tags, style.size, sprite)) {
                i = end + 1;
                if (!sprite) continue;
            }
        }
        Glyph glyph;
        glyph.size = tags.sizes.empty() ? style.size : tags.sizes.back();
        if (!tags.colors.empty()) {
            glyph.hasColor = true;
            glyph.color = tags.colors.back();
        }
        const float spacing =
            (tags.spacings.empty() ? 0 : tags.spacings.back()) + style.characterSpacing / 100 * glyph.size;
        if (sprite) {
            const bool isKnown = style.sprites && *sprite >= 0 &&
                                 static_cast<std::size_t>(*sprite) < style.sprites->size() &&
                                 (*style.sprites)[static_cast<std::size_t>(*sprite)];
            if (!isKnown) continue;
            glyph.sprite = *sprite;
            glyph.character = 0xfffc;
            const Vec2 size = (*style.sprites)[static_cast<std::size_t>(*sprite)]->part().size();
            glyph.advance = glyph.size * size.x / std::max(size.y, 1.f) + spacing;
            glyph.face = style.font->files_->regular;
            glyphs.push_back(std::move(glyph));
            continue;
        }

        char32_t character = nextCharacter(text, i);
        if (tags.uppercase > 0) {
            std::string one;
            appendCharacter(one, character);
            std::size_t start = 0;
            const std::string upper = toUpperInvariant(one);
            character = nextCharacter(upper, start);
        }
        glyph.character = character;
        const bool isBold = style.isBold || tags.bold > 0, isItalic = style.isItalic || tags.italic > 0;
        const Font::Files& files = *style.font->filesFor(isInvisible(character) ? U' ' : character);
        glyph.growth = files.weight;
        if (isBold && files.bold) {
            glyph.face = files.bold;
        } else if (isItalic && files.italic) {
            glyph.face = files.italic;
            if (isBold) glyph.growth += boldGrowth;
        } else {
            glyph.face = files.regular;
            if (isBold) glyph.growth += boldGrowth;
        }
        if (isItalic && glyph.face != files.italic) glyph.slant = italicSlant;

        glyph.endsLine = character == '\n';
        glyph.isSpace = character == ' ' || character == 0x3000 || character == '\t';
        glyph.allowsBreak = glyph.isSpace || isBreakable(character);
        if (!isInvisible(character)) {
            glyph.advance =
                glyph.face->metrics(character).advance * glyph.size + 2 * glyph.growth * glyph.size + spacing;
            if (!glyphs.empty() && !style.isRightToLeft && !glyph.isSpace) {
                const Glyph& last = glyphs.back();
                if (last.face == glyph.face && last.size == glyph.size && last.sprite < 0 && !last.isSpace &&
                    !isInvisible(last.character)) {
                    glyph.kerning = glyph.face->kerning(last.character, character) * glyph.size;
                }
            }
        } else if (character == '\t') {
            glyph.advance = 4 * glyph.face->metrics(' ').advance * glyph.size;
        }
        glyphs.push_back(std::move(glyph));
    }
}

// A line ends before the character that no longer fits: behind the last space, or within a word that is
// longer than a line.
void TextLayout::breakLines(const TextStyle& style, float width) {
    lines.clear();
    // Characters of other fonts don't move the lines apart.
    const FontFace& own = *style.font->files_->regular;
    fits = true;
    size = {};
    const auto close = [&](std::size_t first, std::size_t end, bool isWrapped) {
        Line line{first, end, 0, 0, 0, isWrapped};
        float total = 0;
        for (std::size_t i = first; i < end; ++i) {
            const Glyph& glyph = glyphs[i];
            total += glyph.advance + (i > first ? glyph.kerning : 0);
            if (!glyph.isSpace && !glyph.endsLine) line.width = total;
            line.ascent = std::max(line.ascent, own.ascent() * glyph.size);
            line.descent = std::max(line.descent, own.descent() * glyph.size);
        }
        if (first == end) {
            line.ascent = own.ascent() * style.size;
            line.descent = own.descent() * style.size;
        }
        if (line.width > width + roundingError) fits = false;
        size = {std::max(size.x, line.width), size.y + line.ascent + line.descent};
        lines.push_back(line);
    };

    std::size_t first = 0, breakAt = 0;
    float total = 0;
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        const Glyph& glyph = glyphs[i];
        if (glyph.endsLine) {
            close(first, i + 1, false);
            first = breakAt = i + 1;
            total = 0;
            continue;
        }
        total += glyph.advance + (i > first ? glyph.kerning : 0);
        if (style.wraps && !glyph.isSpace && total > width + roundingError && i > first) {
            if (breakAt <= first) {
                fits = false;
                breakAt = i;
            }
            close(first, breakAt, true);
            first = breakAt;
            total = 0;
            for (std::size_t k = first; k <= i; ++k)
                total += glyphs[k].advance + (k > first ? glyphs[k].kerning : 0);
        }
        if (glyph.allowsBreak) breakAt = i + 1;
    }
    if (first < glyphs.size() || glyphs.empty() || glyphs.back().endsLine) close(first, glyphs.size(), false);
    size.y += static_cast<float>(lines.size() - 1) * style.lineSpacing / 100 * style.size;
}

void TextLayout::place(const TextStyle& style, const Rect& area) {
    letters.assign(glyphs.size(), {});
    float top = area.max().y;
    if (style.row == TextRow::Middle) top = area.center().y + size.y / 2;
    if (style.row == TextRow::Bottom) top = area.y + size.y;
    if (style.row == TextRow::Baseline) top = area.center().y + lines.front().ascent;

    for (std::size_t number = 0; number < lines.size(); ++number) {
        const Line& line = lines[number];
        const float baseline = top - line.ascent;
        top -= line.ascent + line.descent + style.lineSpacing / 100 * style.size;

        const float room = area.width - line.width;
        float stretch = 0;
        std::size_t last = line.end;
        while (last > line.first && (glyphs[last - 1].isSpace || glyphs[last - 1].endsLine)) --last;
        if (style.align == TextAlign::Justified && line.isWrapped) {
            const auto spaces = std::count_if(glyphs.begin() + static_cast<std::ptrdiff_t>(line.first),
                                              glyphs.begin() + static_cast<std::ptrdiff_t>(last),
                                              [](const Glyph& glyph) { return glyph.isSpace; });
            if (spaces > 0 && room > 0) stretch = room / static_cast<float>(spaces);
        }
        float left = area.x;
        if (style.align == TextAlign::Center) left += room / 2;
        if (style.align == TextAlign::Right) left += room;
        const bool isJustifiedEnd = style.align == TextAlign::Justified && stretch == 0;
        if (style.isRightToLeft && isJustifiedEnd) left += room;

        const float lineWidth = stretch > 0 ? area.width : line.width;
        float along = 0;
        for (std::size_t i = line.first; i < line.end; ++i) {
            Glyph& glyph = glyphs[i];
            if (i > line.first) along += glyph.kerning;
            const float advance = glyph.advance + (glyph.isSpace ? stretch : 0);
            const float x = style.isRightToLeft ? left + lineWidth - along - advance : left + along;
            along += advance;
            // A letter that has grown stands in the middle of its room.
            glyph.start = {x + glyph.growth * glyph.size, baseline};

            Letter& letter = letters[i];
            letter.character = glyph.character;
            letter.line = static_cast<int>(number);
            letter.baseline = baseline;
            if (glyph.sprite >= 0) {
                glyph.box = {x, baseline - 0.15f * glyph.size, glyph.advance, glyph.size};
            } else if (glyph.isSpace || isInvisible(glyph.character)) {
                glyph.box = {x, baseline, advance, 0};
            } else {
                const FontFace::Metrics& metrics = glyph.face->metrics(glyph.character);
                glyph.box = {
                    glyph.start.x + metrics.left * glyph.size, baseline + metrics.bottom * glyph.size,
                    (metrics.right - metrics.left) * glyph.size, (metrics.top - metrics.bottom) * glyph.size};
            }
            letter.isVisible = glyph.box.height > 0 && glyph.box.width > 0;
            const Vec2 low = glyph.box.min(), high = glyph.box.max();
            letter.corners[0] = low;
            letter.corners[1] = {low.x, high.y};
            letter.corners[2] = high;
            letter.corners[3] = {high.x, low.y};
        }
    }
}

void TextLayout::make(std::string_view text, const TextStyle& style, const Rect& area) {
    fontSize = style.size;
    isMoved = false;
    read(text, style);
    breakLines(style, area.width);
    if (size.y > area.height + roundingError) fits = false;
    place(style, area);
}

void TextLayout::makeFitting(std::string_view text, TextStyle style, const Rect& area, float smallest,
                             float largest) {
    style.size = largest;
    make(text, style, area);
    if (fits || smallest >= largest) return;
    float low = smallest, high = largest;
    // Whole and half sizes are enough: nobody sees finer steps.
    while (high - low > 0.5f) {
        style.size = std::round(low + high) / 2;
        if (style.size <= low || style.size >= high) break;
        make(text, style, area);
        (fits ? low : high) = style.size;
    }
    style.size = low;
    make(text, style, area);
}

}  // namespace engine
