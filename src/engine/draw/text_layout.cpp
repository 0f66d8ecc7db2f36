/*
 * Turns a text with tags into glyphs that have their places in a rectangle. `make` runs three
 * steps that must keep their order: `read` applies the tags and shapes runs of characters into
 * `glyphs` and `parts`, `breakLines` groups the glyphs into `lines` and measures `size`, and
 * `place` gives each glyph its position and fills `letters`. `makeFitting` repeats all of `make`
 * at other sizes, guided by `fits` and `tearsWord`, which the steps leave behind. Glyphs stay in
 * reading order throughout; only `place` goes through them from left to right.
 */
#include "engine/draw/text_layout.h"

#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "engine/base/color_text.h"
#include "engine/base/text.h"
#include "engine/draw/font_files.h"

namespace engine {
namespace {

// Both are shares of the letter's size: at size 40 a thickened letter grows by 1.2 units on each
// side.
constexpr float boldGrowth = 0.03f, italicSlant = 0.2f;
// Sums of float advances differ in their last digits, so a text as wide as its rectangle could
// wrap without this margin.
constexpr float roundingError = 0.01f;

// The style that tags have given to the characters that follow.
struct TagState {
    // The last entry counts; an empty list means that the style's own value holds. So an end tag
    // brings back what the tag around it had set.
    std::vector<Color> colors;
    // Both are kept as finished numbers in units, with percent and em already worked out.
    std::vector<float> sizes, spacings;
    // Counts, not flags: in <b><b>x</b>y</b> the y is still bold.
    int bold = 0, italic = 0, uppercase = 0;
};

// With a usual size of 36, "40" gives 40, "-7" gives 29 and "150%" gives 54. Changes and shares go
// by the usual size, not by the size of an enclosing tag, and nothing falls below 0.
std::optional<float> sizeFrom(std::string_view value, float usual) {
    const bool isChange = value.starts_with('+') || value.starts_with('-');
    const bool isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    const std::optional<double> number = parseDouble(value);
    if (!number) return std::nullopt;
    const float size = static_cast<float>(*number);
    return std::max(0.f, isShare ? usual * size / 100 : isChange ? usual + size : size);
}

// An end tag without a beginning finds an empty list and changes nothing.
template <class T>
void drop(std::vector<T>& list) {
    if (!list.empty()) list.pop_back();
}

// Stops at 0, or a stray </b> would cancel the next <b>.
void drop(int& count) {
    count = std::max(0, count - 1);
}

// False when it is no tag: then it is text. A picture's tag gives its number.
bool applyTag(std::string_view tag, TagState& state, float usualSize, std::optional<int>& sprite) {
    const bool isEnd = tag.starts_with('/');
    if (isEnd) tag.remove_prefix(1);
    // Without '=' this is npos, and the substr below takes the whole tag as its name.
    const std::size_t equals = tag.find('=');
    const std::string name = toLowerInvariant(tag.substr(0, equals));
    std::string_view value = equals == std::string_view::npos ? std::string_view() : tag.substr(equals + 1);
    // Takes off one pair of quotes. The size is checked first because a single quote would
    // otherwise count as both front and back.
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
        value = value.substr(1, value.size() - 2);

    // An end tag goes by its name alone; a value behind '=' is ignored.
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
    // Only these three stand without a value. A bare <color> or <size> is therefore text.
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
    // The state changes only when the value can be read; otherwise the caller shows the tag as
    // written.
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
        // An em is the size in force at this tag: <size=20><cspace=0.1em> gives 2, and a later
        // <size=40> leaves it at 2.
        const float unit = !isShare ? 1 : state.sizes.empty() ? usualSize : state.sizes.back();
        if (room) state.spacings.push_back(static_cast<float>(*room) * unit);
        return room.has_value();
    }
    // Only the number is read here. Whether there is such a picture is for `addSprite` to find
    // out, so a tag with an unused number vanishes instead of showing as text.
    if (name == "sprite") {
        sprite = parseInt(value);
        return sprite.has_value();
    }
    return false;
}

// Marks that steer other programs and have no picture.
bool isInvisible(char32_t c) {
    // The first test also covers line ends and tabs, so `addLetter` checks for those itself before
    // it joins a character to the one before.
    return c < 0x20 || c == 0xad || (c >= 0x200b && c <= 0x200f) || (c >= 0x202a && c <= 0x202e) ||
           (c >= 0x2060 && c <= 0x2069) || (c >= 0xfe00 && c <= 0xfe0f) || c == 0xfeff;
}

bool isMark(char32_t c) {
    return (U_GET_GC_MASK(static_cast<UChar32>(c)) & U_GC_M_MASK) != 0;
}

// What is shown of an emoji that is newer than the fonts: as long as it in UTF-16, so that the caret finds its place.
constexpr char32_t unknownEmoji = 0x1f533;

// From Thai on there are scripts that don't part words by spaces, or break by rules of their own.
constexpr char32_t firstWithBreakRules = 0xe00;
// Hebrew is the first script from right to left.
constexpr char32_t firstRightToLeft = 0x590;

// The direction of each part of the text.
std::vector<std::uint8_t> directionsOf(const std::u16string& text, bool isRightToLeft) {
    // One level for each UTF-16 unit, even for left to right and odd for right to left. These
    // first values are also the answer if ICU fails.
    std::vector<std::uint8_t> levels(text.size(), isRightToLeft ? 1 : 0);
    const bool isMixed = std::ranges::any_of(text, [](char16_t unit) { return unit >= firstRightToLeft; });
    // Plain left to right text skips ICU. From right to left it is needed even for Latin letters,
    // which then get a level of their own.
    if (text.empty() || (!isRightToLeft && !isMixed)) return levels;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_open(), &ubidi_close);
    UErrorCode status = U_ZERO_ERROR;
    ubidi_setPara(bidi.get(), text.data(), static_cast<std::int32_t>(text.size()), isRightToLeft ? 1 : 0,
                  nullptr, &status);
    // The levels belong to `bidi`, so they are copied before it closes.
    const UBiDiLevel* found = ubidi_getLevels(bidi.get(), &status);
    if (U_SUCCESS(status)) levels.assign(found, found + text.size());
    return levels;
}

}  // namespace

// Takes a text with tags apart into its characters, each with the looks that the tags have given it.
struct TextLayout::Reader {
    const TextStyle& style;
    TagState tags = {};
    std::u16string plain = {};  // without tags
    // In reading order. The `place` of each is its index in `plain`, counted in UTF-16 units, so
    // it runs ahead of the index here after a character of two units.
    std::vector<Glyph> characters = {};

    void read(std::string_view text) {
        for (std::size_t i = 0; i < text.size();) {
            std::optional<int> sprite;
            // npos stands for "no tag here": tags are off, this is no '<', or no '>' follows.
            const std::size_t end = style.isRich && text[i] == '<' ? text.find('>', i) : text.npos;
            if (end != text.npos && applyTag(text.substr(i + 1, end - i - 1), tags, style.size, sprite)) {
                if (sprite) addSprite(*sprite);
                i = end + 1;
                continue;
            }
            // Of a tag that isn't known only the '<' is taken, and reading goes on right behind
            // it. So "<b <i>x" shows "<b x", with an italic x.
            const std::size_t start = i;
            nextCharacter(text, i);
            const std::string_view written = text.substr(start, i - start);
            if (tags.uppercase == 0) {
                addAll(written);
            } else {
                addAll(toUpperInvariant(written));
            }
        }
    }

private:
    Glyph looks() const {
        Glyph looks;
        looks.size = tags.sizes.empty() ? style.size : tags.sizes.back();
        looks.hasColor = !tags.colors.empty();
        if (looks.hasColor) looks.color = tags.colors.back();
        // The style's spacing is in hundredths of the letter's size, 5 at size 40 being 2 units;
        // that of the tag is in units already.
        looks.spacing =
            (tags.spacings.empty() ? 0 : tags.spacings.back()) + style.characterSpacing / 100 * looks.size;
        return looks;
    }

    void addAll(std::string_view written) {
        for (std::size_t position = 0; position < written.size();)
            addLetter(nextCharacter(written, position));
    }

    void addLetter(char32_t character) {
        if (character > 0xffff &&
            u_hasBinaryProperty(static_cast<UChar32>(character), UCHAR_EXTENDED_PICTOGRAPHIC) &&
            !style.font->filesFor(character)->regular->has(character))
            character = unknownEmoji;
        Glyph letter = looks();
        // Marks stay with what they belong to, if its font has them.
        const Glyph* last = characters.empty() ? nullptr : &characters.back();
        // Sharing the face keeps a mark in the run of its letter, where both can be shaped
        // together. Line ends and tabs are kept out, as is anything at the start or behind a
        // picture.
        if (last && last->sprite < 0 && character >= 0x20 &&
            (isInvisible(character) || (isMark(character) && last->face->has(character)))) {
            letter.face = last->face, letter.growth = last->growth, letter.slant = last->slant;
        } else {
            // An invisible character asks for the font of a space, so it doesn't bring in another
            // font for something that isn't seen.
            chooseFace(letter, *style.font->filesFor(isInvisible(character) ? U' ' : character));
        }
        letter.endsLine = character == '\n';
        letter.isSpace = character == ' ' || character == 0x3000 || character == '\t';
        add(std::move(letter), character);
    }

    // A bold file goes before an italic one. With both styles wanted, a bold file is slanted, an
    // italic file without a bold one is thickened, and with neither the regular file gets both.
    void chooseFace(Glyph& letter, const Font::Files& files) const {
        const bool isBold = style.isBold || tags.bold > 0, isItalic = style.isItalic || tags.italic > 0;
        const bool hasBold = isBold && files.bold, hasItalic = isItalic && !hasBold && files.italic;
        letter.face = hasBold ? files.bold : hasItalic ? files.italic : files.regular;
        letter.growth = files.weight + (isBold && !hasBold ? boldGrowth : 0);
        letter.slant = isItalic && !hasItalic ? italicSlant : 0;
    }

    void addSprite(int number) {
        const auto index = static_cast<std::size_t>(number);
        // A number without a picture adds nothing, not even room.
        if (!style.sprites || number < 0 || index >= style.sprites->size() || !(*style.sprites)[index])
            return;
        Glyph picture = looks();
        picture.sprite = number;
        const Vec2 size = (*style.sprites)[index]->part().size();
        // As high as the letters' size and in its own proportions: 64 by 32 at size 20 is 40 wide,
        // plus spacing. The lower limit of 1 keeps a height of 0 out of the division.
        picture.advance = picture.size * size.x / std::max(size.y, 1.f) + picture.spacing;
        picture.face = style.font->files_->regular;
        // The object replacement character holds the picture's place in `plain`, so that
        // directions and line breaks count it as one unit.
        add(std::move(picture), 0xfffc);
    }

    void add(Glyph glyph, char32_t character) {
        glyph.character = character;
        // Must be taken before `plain` grows, as it is where this character begins.
        glyph.place = plain.size();
        characters.push_back(std::move(glyph));
        if (character > 0xffff) {
            // Two surrogates, with the offset of 0x10000 already in the first constant: 0x1f533
            // becomes 0xd83d and 0xdd33.
            plain += static_cast<char16_t>(0xd7c0 + (character >> 10));
            plain += static_cast<char16_t>(0xdc00 + (character & 0x3ff));
        } else {
            plain += static_cast<char16_t>(character);
        }
    }
};

// Characters become letters run by run, where a run has one font, size and direction.
void TextLayout::read(std::string_view text, const TextStyle& style) {
    glyphs.clear();
    parts.clear();
    Reader reader{style};
    reader.read(text);
    const std::u16string& plain = reader.plain;
    std::vector<Glyph>& characters = reader.characters;
    const std::vector<std::uint8_t> levels = directionsOf(plain, style.isRightToLeft);
    for (Glyph& character : characters) character.level = levels[character.place];
    // Pictures and control characters aren't shaped; each becomes one glyph as it is.
    const auto standsAlone = [](const Glyph& glyph) { return glyph.sprite >= 0 || glyph.character < 0x20; };
    // Colour, spacing, growth and slant don't part a run, so a colour tag inside a word leaves its
    // shaping alone. `addRun` takes those looks from each character.
    const auto goesOn = [&](const Glyph& a, const Glyph& b) {
        return a.face == b.face && a.size == b.size && a.level == b.level && !standsAlone(a) &&
               !standsAlone(b);
    };
    for (std::size_t first = 0, end; first < characters.size(); first = end) {
        // Starts behind `first`, so that a run has at least one character and the outer loop moves
        // on.
        for (end = first + 1; end < characters.size() && goesOn(characters[end - 1], characters[end]);) {
            ++end;
        }
        const Glyph& looks = characters[first];
        if (standsAlone(looks)) {
            glyphs.push_back(looks);
            if (looks.character == '\t') {
                const auto& space = looks.face->shape(u" ", false);
                // A tab is as wide as four spaces wherever it stands. Shapes are measured in
                // shares of the size: a space of 0.25 at size 40 makes a tab of 40.
                glyphs.back().advance = space.empty() ? 0 : 4 * space.front().advance * looks.size;
            }
        } else {
            // Cut by places, not by indices, since a character may take two units.
            const std::size_t from = characters[first].place,
                              to = end < characters.size() ? characters[end].place : plain.size();
            addRun(std::u16string_view(plain).substr(from, to - from), &characters[first],
                   &characters[first] + (end - first));
        }
    }
    findBreaks(plain);
}

void TextLayout::addRun(std::u16string_view text, const Glyph* first, const Glyph* end) {
    const bool isRightToLeft = first->level % 2 != 0;
    const std::vector<FontFace::Shape>& shapes = first->face->shape(text, isRightToLeft);
    const std::size_t before = glyphs.size();
    for (std::size_t i = 0; i < shapes.size();) {
        const std::size_t place = shapes[i].character + first->place;
        // Finds the first character that begins behind `place` and steps back to the one that
        // holds it. With characters at 4, 6 and 7, place 6 finds the one at 7 and returns that at
        // 6.
        const Glyph* character =
            std::upper_bound(first, end, place, [](std::size_t at, const Glyph& c) { return at < c.place; }) -
            1;
        Glyph glyph = *character;
        glyph.firstPart = parts.size();
        float along = 0;
        // Shapes of one cluster, such as a letter with its marks, become one glyph. `along` is the
        // pen inside it, in shares of the size, so parts are placed from the glyph's own start.
        for (const std::size_t cluster = shapes[i].character;
             i < shapes.size() && shapes[i].character == cluster; ++i) {
            // What no font has is left out: a box would say nothing.
            if (shapes[i].glyph == 0) continue;
            parts.push_back({shapes[i].glyph, Vec2{along, 0} + shapes[i].offset});
            along += shapes[i].advance;
        }
        glyph.endPart = parts.size();
        // Growth needs room on both sides: 0.5 along, growth 0.03, size 40 and spacing 2 give
        // 24.4. A glyph without parts gets neither room nor spacing here.
        if (glyph.endPart > glyph.firstPart && !isInvisible(glyph.character)) {
            glyph.advance = (along + 2 * glyph.growth) * glyph.size + glyph.spacing;
        }
        glyphs.push_back(std::move(glyph));
    }
    // Shapes of such a run come from left to right. Turned round, they stand in reading order,
    // which `findBreaks` and `breakLines` count on.
    if (isRightToLeft) std::reverse(glyphs.begin() + static_cast<std::ptrdiff_t>(before), glyphs.end());
}

// Where a line may end. Most languages break behind spaces and hyphens; the others know better rules.
void TextLayout::findBreaks(const std::u16string& text) {
    for (Glyph& glyph : glyphs) glyph.allowsBreak = glyph.isSpace || glyph.character == '-';
    // The upper limit leaves out the character that stands for pictures, so a picture alone
    // doesn't call for ICU.
    if (std::ranges::none_of(text,
                             [](char16_t unit) { return unit >= firstWithBreakRules && unit < 0xfffc; }))
        return;
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<UBreakIterator, decltype(&ubrk_close)> breaks(
        ubrk_open(UBRK_LINE, "", text.data(), static_cast<std::int32_t>(text.size()), &status), &ubrk_close);
    if (U_FAILURE(status)) return;
    // A line may end behind a glyph if the next one begins at a boundary. This replaces the simple
    // rule above for all but the last glyph, which has no next one.
    for (std::size_t i = 0; i + 1 < glyphs.size(); ++i) {
        glyphs[i].allowsBreak =
            ubrk_isBoundary(breaks.get(), static_cast<std::int32_t>(glyphs[i + 1].place)) != 0;
    }
}

// A line ends before the character that no longer fits: behind the last space, or within a word that is
// longer than a line.
void TextLayout::breakLines(const TextStyle& style, float width) {
    lines.clear();
    // Characters of other fonts don't move the lines apart.
    const FontFace& own = *style.font->files_->regular;
    // Set anew each time, since `makeFitting` lays the same text out repeatedly.
    fits = true;
    tearsWord = false;
    size = {};
    const auto close = [&](std::size_t first, std::size_t end, bool isWrapped) {
        Line line{first, end, 0, 0, 0, isWrapped};
        float total = 0;
        for (std::size_t i = first; i < end; ++i) {
            const Glyph& glyph = glyphs[i];
            total += glyph.advance;
            // Width reaches to the last glyph that isn't a space: advances of 10, 10 and a space
            // of 5 give 20, not 25.
            if (!glyph.isSpace && !glyph.endsLine) line.width = total;
            // The largest glyph decides the height, so one word at double size makes its whole
            // line higher.
            line.ascent = std::max(line.ascent, own.ascent() * glyph.size);
            line.descent = std::max(line.descent, own.descent() * glyph.size);
        }
        // A line without glyphs has nothing to measure and takes the height of the style's size.
        if (first == end) {
            line.ascent = own.ascent() * style.size;
            line.descent = own.descent() * style.size;
        }
        if (line.width > width + roundingError) fits = false;
        size = {std::max(size.x, line.width), size.y + line.ascent + line.descent};
        lines.push_back(line);
    };

    // `breakAt` is the index behind the last glyph where this line may end. At or before `first`
    // there is no such place yet.
    std::size_t first = 0, breakAt = 0;
    float total = 0;
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        const Glyph& glyph = glyphs[i];
        if (glyph.endsLine) {
            // The line end itself belongs to the line that it closes.
            close(first, i + 1, false);
            first = breakAt = i + 1;
            total = 0;
            continue;
        }
        total += glyph.advance;
        // Spaces don't start a new line, they hang over. `i > first` leaves at least one glyph on
        // each line, even when the width is 0.
        if (style.wraps && !glyph.isSpace && total > width + roundingError && i > first) {
            if (breakAt <= first) {
                fits = false;
                tearsWord = true;
                breakAt = i;
            }
            close(first, breakAt, true);
            first = breakAt;
            total = 0;
            // What stood behind the break moves down and is counted again. At width 50, with 10
            // for each character, "aa bbb" overflows at the last b with 60; "aa " is closed and
            // the new line begins with 30.
            for (std::size_t k = first; k <= i; ++k) total += glyphs[k].advance;
        }
        if (glyph.allowsBreak) breakAt = i + 1;
    }
    // An empty text still gets one line, and "a" with a line end gets two. So `lines` isn't empty
    // afterwards, which the count below and `lines.front()` in `place` need.
    if (first < glyphs.size() || glyphs.empty() || glyphs.back().endsLine) close(first, glyphs.size(), false);
    // Room lies only between lines: three lines with a spacing of 10 at size 40 add 8.
    size.y += static_cast<float>(lines.size() - 1) * style.lineSpacing / 100 * style.size;
}

void TextLayout::place(const TextStyle& style, const Rect& area) {
    // Letters share their indices with `glyphs`; places that an effect had given them are lost
    // here.
    letters.assign(glyphs.size(), {});
    // y grows upwards: `top` starts at the upper edge of the first line and sinks line by line.
    float top = area.max().y;
    if (style.row == TextRow::Middle) top = area.center().y + size.y / 2;
    if (style.row == TextRow::Bottom) top = area.y + size.y;
    // The loop takes the ascent off again, which puts the first baseline on the middle.
    if (style.row == TextRow::Baseline) top = area.center().y + lines.front().ascent;

    for (std::size_t number = 0; number < lines.size(); ++number) {
        Line& line = lines[number];
        const float baseline = top - line.ascent;
        top -= line.ascent + line.descent + style.lineSpacing / 100 * style.size;

        // Negative for a line that is too wide: centred it then sticks out on both sides, and
        // aligned right it sticks out on the left.
        const float room = area.width - line.width;
        float stretch = 0;
        std::size_t last = line.end;
        while (last > line.first && (glyphs[last - 1].isSpace || glyphs[last - 1].endsLine)) --last;
        // Only wrapped lines are stretched, so the end of a paragraph keeps its usual spaces. A
        // room of 30 over 3 spaces widens each by 10.
        if (style.align == TextAlign::Justified && line.isWrapped) {
            const auto spaces = std::count_if(glyphs.begin() + static_cast<std::ptrdiff_t>(line.first),
                                              glyphs.begin() + static_cast<std::ptrdiff_t>(last),
                                              [](const Glyph& glyph) { return glyph.isSpace; });
            if (spaces > 0 && room > 0) stretch = room / static_cast<float>(spaces);
        }
        float left = area.x;
        if (style.align == TextAlign::Center) left += room / 2;
        if (style.align == TextAlign::Right) left += room;
        // A justified line that isn't stretched stands where reading begins, which is on the right
        // for right to left.
        const bool isJustifiedEnd = style.align == TextAlign::Justified && stretch == 0;
        if (style.isRightToLeft && isJustifiedEnd) left += room;
        line.start = {left, baseline};

        // Spaces at the end of a line hang over it, on the side where the line ends.
        float x = left;
        // Here the spaces at the end come first from the left. Starting earlier by their width
        // puts the letters at `left`: with 10 of spaces and `left` at 100, x begins at 90.
        if (style.isRightToLeft) {
            for (std::size_t i = last; i < line.end; ++i) x -= glyphs[i].advance;
        }
        // `i` still counts in reading order while x moves to the right, so `letters` keeps the
        // order of the text.
        for (const std::size_t i : visualOrder(line.first, line.end)) {
            Glyph& glyph = glyphs[i];
            const float advance = glyph.advance + (glyph.isSpace && i < last ? stretch : 0);
            // A letter that has grown stands in the middle of its room.
            glyph.start = {x + glyph.growth * glyph.size, baseline};

            Letter& letter = letters[i];
            letter.character = glyph.character;
            letter.line = static_cast<int>(number);
            letter.baseline = baseline;
            if (glyph.sprite >= 0) {
                // A picture reaches a little below the baseline, at size 40 by 6 units.
                glyph.box = {x, baseline - 0.15f * glyph.size, glyph.advance, glyph.size};
            } else {
                // `boxOf` reads `glyph.start`, so that has to be set first. The height of 0 makes
                // a space count as not visible below.
                glyph.box = glyph.isSpace ? Rect{x, baseline, advance, 0} : boxOf(glyph);
            }
            x += advance;
            letter.isVisible = glyph.box.height > 0 && glyph.box.width > 0;
            const Vec2 low = glyph.box.min(), high = glyph.box.max();
            letter.corners[0] = low;
            letter.corners[1] = {low.x, high.y};
            letter.corners[2] = high;
            letter.corners[3] = {high.x, low.y};
        }
    }
}

// Around all pictures of a letter.
Rect TextLayout::boxOf(const Glyph& glyph) const {
    // Turned inside out, so that the first real box sets all four sides.
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (std::size_t i = glyph.firstPart; i < glyph.endPart; ++i) {
        const FontFace::Box& box = glyph.face->box(parts[i].glyph);
        if (box.right <= box.left) continue;
        low = {std::min(low.x, parts[i].place.x + box.left), std::min(low.y, parts[i].place.y + box.bottom)};
        high = {std::max(high.x, parts[i].place.x + box.right), std::max(high.y, parts[i].place.y + box.top)};
    }
    // Nothing was drawn: an empty box at the start keeps the infinities out of the corners.
    if (low.x > high.x) return {glyph.start.x, glyph.start.y, 0, 0};
    return {glyph.start.x + low.x * glyph.size, glyph.start.y + low.y * glyph.size,
            (high.x - low.x) * glyph.size, (high.y - low.y) * glyph.size};
}

// Needs finished lines, because the order depends on which glyphs share one.
std::vector<std::size_t> TextLayout::visualOrder(std::size_t first, std::size_t end) const {
    std::vector<std::size_t> order(end - first);
    std::iota(order.begin(), order.end(), first);
    const auto level = [&](std::size_t i) { return glyphs[i].level; };
    if (std::ranges::all_of(order, [&](std::size_t i) { return level(i) == 0; })) return order;
    std::vector<UBiDiLevel> levels;
    for (const std::size_t i : order) levels.push_back(level(i));
    std::vector<std::int32_t> places(order.size());
    ubidi_reorderVisual(levels.data(), static_cast<std::int32_t>(levels.size()), places.data());
    // ICU counts from the start of the line. Levels 0 0 1 1 1 0 give 0 1 4 3 2 5, and with `first`
    // at 10 that is 10 11 14 13 12 15.
    for (std::size_t i = 0; i < order.size(); ++i) order[i] = first + static_cast<std::size_t>(places[i]);
    return order;
}

void TextLayout::make(std::string_view text, const TextStyle& style, const Rect& area) {
    fontSize = style.size;
    isMoved = false;
    read(text, style);
    breakLines(style, area.width);
    // Has to follow `breakLines`, which sets `fits` anew and looks only at the width.
    if (size.y > area.height + roundingError) fits = false;
    place(style, area);
}

void TextLayout::makeFitting(std::string_view text, TextStyle style, const Rect& area, float smallest,
                             float largest) {
    style.size = largest;
    make(text, style, area);
    // Often the largest size will do. If the limits leave no range, the text stays at `largest`
    // even when it doesn't fit.
    if (fits || smallest >= largest) return;
    float low = smallest, high = largest;
    // Whole and half sizes are enough: nobody sees finer steps.
    while (high - low > 0.5f) {
        // Halves the range in steps of 0.5: between 10 and 72 it tries 41, and if that is too
        // large, 25.5.
        style.size = std::round(low + high) / 2;
        if (style.size <= low || style.size >= high) break;
        // Laid out in full each time, as sizes given by tags in percent or as a change follow the
        // style's size, and lines break elsewhere.
        make(text, style, area);
        (fits ? low : high) = style.size;
    }
    // The last size tried may have been too large, so the text is laid out again at `low`. That
    // can be `smallest` without fitting.
    style.size = low;
    make(text, style, area);
    constexpr float leastShare = 0.7f;
    // A word still torn here may push the size below the smallest, by up to 30 percent: from 10 it
    // tries 9, 8 and 7, and stops at the first that keeps words whole.
    while (tearsWord && style.size - 1 >= smallest * leastShare) {
        style.size -= 1;
        make(text, style, area);
    }
    if (!tearsWord) return;
    // What is longer than any line, such as an address, doesn't make all the rest small.
    style.size = low;
    make(text, style, area);
}

}  // namespace engine
