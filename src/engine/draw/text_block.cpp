/*
 * Holds a text with its settings, lays it out when needed, and turns the layout into a mesh. Most
 * setters go through change(), which drops the layout; layout() makes a new one at the next
 * request and tells the listeners of anyChanged(), who may move letters or change the text.
 * buildText() then stacks shadow, outline and face, each through addLayer(). Letters and glyphs of
 * a layout run side by side: the same index means the same letter in both.
 */
#include "engine/draw/text_block.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/glyph_cache.h"
#include "engine/draw/mesh.h"
#include "engine/draw/text_layout.h"

namespace engine {
namespace {

// A type of its own, as the session finds its objects by type.
struct TextEvents {
    Event<TextBlock&> anyChanged;
};

// Material values count in tenths of the letters' size.
constexpr float materialUnit = 0.1f;

}  // namespace

ENGINE_DESCRIBE(TextBlock::Corners) {
    FIELD(upperLeft);
    FIELD(upperRight);
    FIELD(lowerLeft);
    FIELD(lowerRight);
}

TextBlock::TextBlock() = default;
TextBlock::~TextBlock() = default;

Event<TextBlock&>& TextBlock::anyChanged() {
    return Session::current().get<TextEvents>().anyChanged;
}

std::string TextBlock::withoutTags(std::string_view text) {
    // A mark without a width behind each bracket: no tag begins with it.
    std::string result;
    // Going by bytes is enough: in UTF-8 the byte of '<' never occurs inside a longer character.
    for (const char byte : text) {
        result += byte;
        if (byte == '<') result += "\u2060";
    }
    return result;
}

template <class T>
void TextBlock::change(T& member, T value) {
    // Setting an equal value costs nothing: the layout stays, with any letters that were moved,
    // and no listener is told.
    if (member == value) return;
    member = std::move(value);
    markLayout();
}

void TextBlock::setText(std::string text) {
    change(text_, std::move(text));
}
void TextBlock::setFont(AssetPtr<Font> font) {
    change(font_, std::move(font));
}
void TextBlock::setFontSize(float size) {
    change(fontSize_, size);
}
void TextBlock::setFontStyle(FontStyle style) {
    change(fontStyle_, style);
}
void TextBlock::setAutoSized(bool on) {
    change(isAutoSized_, on);
}
void TextBlock::setMaxFontSize(float size) {
    change(maxFontSize_, size);
}
void TextBlock::setAlign(TextAlign align) {
    change(align_, align);
}
void TextBlock::setRow(TextRow row) {
    change(row_, row);
}
void TextBlock::setWraps(bool on) {
    change(wraps_, on);
}
void TextBlock::setRightToLeft(bool on) {
    change(isRightToLeft_, on);
}

// Colours don't change where letters stand, so the layout is kept and just the looks are marked.
void TextBlock::setCornerColors(const Corners& colors) {
    cornerColors_ = colors;
    textLooksChanged();
}

Font* TextBlock::font() const {
    // The default font is looked up at the first need and then kept. As long as it isn't found,
    // each call looks again.
    if (!font_) font_ = Assets::current().find<Font>("text");
    return font_.get();
}

// Tells nobody, unlike markLayout(), which also calls layoutChanged().
void TextBlock::dropLayout() {
    layout_ = nullptr;
}

void TextBlock::markLayout() {
    dropLayout();
    layoutChanged();
}

TextStyle TextBlock::style() const {
    // The style points to this block's font and sprites, so it must not outlive the block. With
    // automatic size it names the largest size, which is therefore what sizeOf() measures with.
    return {.font = font(),
            .size = isAutoSized_ ? maxFontSize_ : fontSize_,
            .isBold = fontStyle_ == FontStyle::Bold || fontStyle_ == FontStyle::BoldAndItalic,
            .isItalic = fontStyle_ == FontStyle::Italic || fontStyle_ == FontStyle::BoldAndItalic,
            .isRich = isRich_,
            .wraps = wraps_,
            .isRightToLeft = isRightToLeft_,
            .characterSpacing = characterSpacing_,
            .lineSpacing = lineSpacing_,
            .align = align_,
            .row = row_,
            .sprites = &sprites_};
}

TextLayout& TextBlock::layout() {
    if (!layout_) {
        layout_ = std::make_unique<TextLayout>();
        const TextStyle style = this->style();
        // Without a font the empty layout is kept and no event is raised, so callers must cope
        // with no letters and no lines.
        if (!style.font) return *layout_;
        if (isAutoSized_) {
            layout_->makeFitting(text_, style, textArea(), minFontSize_, maxFontSize_);
        } else {
            layout_->make(text_, style, textArea());
        }
        // Raised when layout_ is already set, so a listener that asks for letters() gets this
        // layout instead of starting another.
        anyChanged().raise(*this);
        if (!layout_) return layout();  // a listener has changed the text
    }
    return *layout_;
}

// The reference belongs to the present layout and ends with it, for instance at the next setter
// that changes something.
std::vector<Letter>& TextBlock::letters() {
    return layout().letters;
}

// To be called after corners in letters() were changed. From then on addLayer() bends each glyph
// to its corners and no longer rounds to whole pixels, which would make slow movements jerk.
void TextBlock::lettersMoved() {
    layout().isMoved = true;
    textLooksChanged();
}

// Lays out at once instead of at the next request; corners that were moved are back in their
// places, unless a listener moves them again.
void TextBlock::rebuild() {
    markLayout();
    layout();
}

Rect TextBlock::textBounds() {
    // Starting from infinities, the first corner replaces both. With no visible letter, low stays
    // above high, and the result is an empty rectangle.
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (const Letter& letter : letters()) {
        if (!letter.isVisible) continue;
        for (const Vec2 corner : letter.corners) {
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
        }
    }
    return low.x <= high.x ? Rect{low.x, low.y, high.x - low.x, high.y - low.y} : Rect{};
}

int TextBlock::lineCount() {
    return static_cast<int>(layout().lines.size());
}

Vec2 TextBlock::caretPlace(std::size_t characters) {
    const TextLayout& layout = this->layout();
    // An empty text has no glyph to stand at, so the caret goes to the start of the first line.
    if (layout.glyphs.empty()) return layout.lines.empty() ? Vec2() : layout.lines.front().start;
    std::size_t place = 0;
    for (std::size_t at = 0; at < text_.size() && characters > 0; --characters) {
        // Glyph places count in UTF-16 units, where a character above 0xffff takes two: behind
        // U+1F600 and "a" the place is 3, not 2.
        place += nextCharacter(text_, at) > 0xffff ? 2 : 1;
    }
    // The caret belongs to the glyph before it; just at the very start it belongs to the first
    // one. The search needs the glyphs sorted by place.
    const auto next = std::ranges::lower_bound(layout.glyphs, place, {}, &TextLayout::Glyph::place);
    const bool isFirst = next == layout.glyphs.begin();
    const TextLayout::Glyph& glyph = isFirst ? *next : *(next - 1);
    // Odd levels run from right to left. Behind a glyph means its right side at an even level and
    // its left side at an odd one; before the first glyph it is the other way round.
    const bool isAtItsRight = isFirst == (glyph.level % 2 != 0);
    const float left = glyph.start.x - glyph.growth * glyph.size;
    return {isAtItsRight ? left + glyph.advance : left, glyph.start.y};
}

float TextBlock::shownFontSize() {
    return layout().fontSize;
}

Vec2 TextBlock::sizeOf(const std::string& text, float width) const {
    const TextStyle style = this->style();
    if (!style.font) return {};
    // Measures in a layout of its own, so the shown one stays and no listener is told. The height
    // is unlimited; the width counts for wrapping.
    TextLayout layout;
    layout.make(text, style, {0, 0, width, INFINITY});
    return layout.size;
}

// Layers lie over each other for the whole text, so that no letter's outline covers its neighbour.
bool TextBlock::buildText(Mesh& mesh, float pixelsPerUnit) {
    const TextLayout& layout = this->layout();
    const Material* material = textMaterial();
    // Stands in when there is no material, so that the values below can be read all the same. It
    // is made once and shared by all texts.
    static const AssetPtr<Material> plain = Material::create();
    if (!material) material = plain.get();
    const auto tenths = [&](std::string_view name) { return material->number(name) * materialUnit; };
    // A width of 0.3 is 0.03 of the letter's size, which makes 1.2 pixels for a letter of 40.
    // Negative widths count as none.
    const float outline = std::max(0.f, tenths("_OutlineWidth"));
    bool isWhole = true;
    if (material->isKeywordOn("UNDERLAY_ON")) {
        // The shadow grows by the outline too, so that it fits the outlined letter. `&=` still
        // calls addLayer() when something was missing before, so all layers ask for their images
        // in the same frame.
        isWhole &= addLayer(mesh, layout, pixelsPerUnit,
                            {.growth = outline + tenths("_UnderlayDilate"),
                             .softness = std::max(0.f, tenths("_UnderlaySoftness")),
                             .offset = {tenths("_UnderlayOffsetX"), tenths("_UnderlayOffsetY")},
                             .color = material->color("_UnderlayColor")});
    }
    if (outline > 0) {
        isWhole &= addLayer(mesh, layout, pixelsPerUnit,
                            {.growth = outline, .color = material->color("_OutlineColor")});
    }
    // The result isn't needed: the face takes its images with get(), which gives one at once, so
    // nothing can be missing.
    addLayer(mesh, layout, pixelsPerUnit, {.color = material->color("_FaceColor"), .isFace = true});
    return isWhole;
}

bool TextBlock::addLayer(Mesh& mesh, const TextLayout& layout, float pixelsPerUnit,
                         const Layer& layer) const {
    // A layer that can't be seen asks for no images and counts as complete.
    if (layer.color.a <= 0) return true;
    bool isWhole = true;
    GlyphCache& cache = GlyphCache::current();
    // Rounds to whole pixels: at 2 pixels per unit, 1.3 becomes 2.6, then 3, then 1.5.
    const auto snapped = [=](float value) { return std::round(value * pixelsPerUnit) / pixelsPerUnit; };
    for (std::size_t i = 0; i < layout.letters.size(); ++i) {
        const Letter& letter = layout.letters[i];
        const TextLayout::Glyph& glyph = layout.glyphs[i];
        if (!letter.isVisible) continue;
        if (glyph.sprite >= 0) {
            // Sprites within the text appear once, in the face layer, and without the text's
            // colour.
            if (!layer.isFace) continue;
            const Sprite* sprite = sprites_[static_cast<std::size_t>(glyph.sprite)].get();
            if (!sprite) continue;
            mesh.use(sprite->texture(), Mesh::Tint::Alpha);
            mesh.addQuad(letter.corners, sprite->uv(), Color::white());
            continue;
        }
        // Painted pictures keep their colours, and need neither outline nor shadow.
        const bool isPainted = glyph.face->isColored();
        if (isPainted && !layer.isFace) continue;
        const float pixels = glyph.size * pixelsPerUnit;
        // Letters coloured by the text itself are kept apart from those with a colour of their
        // own, painted ones and the other layers, which are tinted by alpha alone.
        const bool usesOwnColor = layer.isFace && !glyph.hasColor && !isPainted;
        Color color = layer.isFace && glyph.hasColor ? layer.color * glyph.color : layer.color;
        // Of the layer's colour just the alpha is left, so painted glyphs still fade with it.
        if (isPainted) color = Color(1, 1, 1, color.a);
        Vec2 offset = layer.offset * glyph.size;
        if (!layout.isMoved) offset = {snapped(offset.x), snapped(offset.y)};
        for (std::size_t part = glyph.firstPart; part < glyph.endPart; ++part) {
            const std::uint32_t number = layout.parts[part].glyph;
            const float growth = (layer.growth + glyph.growth) * pixels, softness = layer.softness * pixels;
            // The face must be there at once. Shadow and outline may come later: getSoon() can
            // give null, the glyph is left out for now, and the false result leads to another
            // build.
            const GlyphImage* found = layer.isFace
                                          ? &cache.get(glyph.face, number, pixels, growth, softness)
                                          : cache.getSoon(glyph.face, number, pixels, growth, softness);
            isWhole &= found != nullptr;
            if (!found || found->isEmpty()) continue;
            const GlyphImage& image = *found;
            Vec2 start = glyph.start + layout.parts[part].place * glyph.size;
            if (!layout.isMoved) start = {snapped(start.x), snapped(start.y)};
            // The image's box is in pixels and is brought back to the text's units.
            const Vec2 low = start + offset + image.box.min() / pixelsPerUnit,
                       high = low + image.box.size() / pixelsPerUnit;
            // Lower left, upper left, upper right, lower right: moved() and the tints below count
            // on this order.
            Vec2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
            for (Vec2& corner : corners) {
                // Slants around the line the glyph stands on: with a slant of 0.2, a corner 10
                // above it moves 2 to the right, and one on it stays.
                corner.x += (corner.y - glyph.start.y) * glyph.slant;
                if (layout.isMoved) corner = moved(corner, glyph.box, letter.corners);
            }

            mesh.use(image.page, usesOwnColor ? Mesh::Tint::Color : Mesh::Tint::Alpha);
            // Remembered before the quad is added, to find its four vertices again for the corner
            // colours.
            const std::size_t first = mesh.vertices.size();
            mesh.addQuad(corners, image.uv, color);
            if (!layer.isFace || isPainted || cornerColors_ == Corners()) continue;
            const Color* const tints[] = {&cornerColors_.lowerLeft, &cornerColors_.upperLeft,
                                          &cornerColors_.upperRight, &cornerColors_.lowerRight};
            for (std::size_t k = 0; k < 4; ++k) mesh.vertices[first + k].color = color * *tints[k];
        }
    }
    return isWhole;
}

// Where a point goes when the corners of the box around it are moved.
Vec2 TextBlock::moved(Vec2 point, const Rect& box, const Vec2 (&corners)[4]) {
    // From 0 to 1 inside the box. Outlines and shadows reach beyond it and give values such as
    // -0.1 or 1.1, which carry them along with the letter.
    const float x = (point.x - box.x) / box.width, y = (point.y - box.y) / box.height;
    // First along the lower and upper edges, then between the two: the middle of the box, at 0.5
    // and 0.5, lands on the average of the four corners.
    const Vec2 low = corners[0] + (corners[3] - corners[0]) * x,
               high = corners[1] + (corners[2] - corners[1]) * x;
    return low + (high - low) * y;
}

}  // namespace engine
