/*
 * Turns text into placed glyphs and glyphs into pixels for one font file. HarfBuzz shapes and
 * measures, FreeType draws, and both work on the same file through the handles. Measures are
 * multiplied by the handles' unit, so shapes and boxes hold for any letter size and are cached,
 * while rasterize takes a size in pixels and caches nothing. Shaping reuses one buffer and
 * rasterizing changes the size set in the FreeType face, so two calls on one face must not run at
 * the same time.
 */
#include "engine/draw/font_face.h"

#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace engine {
namespace {

constexpr float fixedPoint = 64;  // FreeType's units in a pixel
// The number of shaped texts that a face keeps before it drops them all at once.
constexpr std::size_t mostShaped = 4096;

using GlyphHandle = std::unique_ptr<FT_GlyphRec_, void (*)(FT_Glyph)>;

// Letters of these scripts stay apart, so that effects can move each of them.
bool joinsLetters(hb_script_t script) {
    return script != HB_SCRIPT_LATIN && script != HB_SCRIPT_GREEK && script != HB_SCRIPT_CYRILLIC &&
           script != HB_SCRIPT_COMMON;
}

}  // namespace

struct FontFace::Library {
    Library() {
        if (FT_Init_FreeType(&library) != 0) throw Error("Texts can't be drawn: FreeType doesn't start.");
    }
    ~Library() { FT_Done_FreeType(library); }
    FT_Library library = nullptr;
};

// Both libraries map the file, so that only what is drawn of a font takes time and memory.
struct FontFace::Handles {
    Handles(std::shared_ptr<Library> owner, const std::string& path) : library(std::move(owner)) {
        if (FT_New_Face(library->library, path.c_str(), 0, &face) != 0) {
            // A null face marks the failure: the destructor then has nothing to free, and open
            // returns null.
            face = nullptr;
            return;
        }
        hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
        hb_face_t* source = hb_face_create(blob, 0);
        shaper = hb_font_create(source);
        hb_ot_font_set_funcs(shaper);
        // HarfBuzz measures in the font's own units unless told otherwise. With 1000 units to the
        // letter size, an advance of 500 becomes 0.5.
        unit = 1 / static_cast<float>(std::max(1u, hb_face_get_upem(source)));
        // The shaper keeps its own reference to the face, and the face one to the file, so both
        // live on after these calls.
        hb_face_destroy(source);
        hb_blob_destroy(blob);
        FT_Stroker_New(library->library, &stroker);
        buffer = hb_buffer_create();
    }
    Handles(const Handles&) = delete;
    ~Handles() {
        if (!face) return;
        hb_buffer_destroy(buffer);
        hb_font_destroy(shaper);
        FT_Stroker_Done(stroker);
        FT_Done_Face(face);
    }

    // Members go after the destructor's body has run, so FreeType is still there when the stroker
    // and the face are freed.
    std::shared_ptr<Library> library;
    FT_Face face = nullptr;
    FT_Stroker stroker = nullptr;
    hb_font_t* shaper = nullptr;
    hb_buffer_t* buffer = nullptr;
    float unit = 0;
};

std::shared_ptr<FontFace> FontFace::open(const std::string& file) {
    struct Faces {
        std::shared_ptr<Library> library = std::make_shared<Library>();
        // Weak, so that a face goes with its last user and is opened again when next asked for.
        std::unordered_map<std::string, std::weak_ptr<FontFace>> byFile;
    };
    Faces& faces = Session::current().get<Faces>();
    std::weak_ptr<FontFace>& known = faces.byFile[file];
    if (auto face = known.lock()) return face;
    const std::optional<std::string> path = Paths::current().findShipped(files::join("fonts", file));
    if (!path) return nullptr;
    auto handles = std::make_unique<Handles>(faces.library, *path);
    // Fonts with outlines or with coloured pictures can be drawn here; one that has only pictures
    // without colour is turned down.
    if (!handles->face || (!FT_IS_SCALABLE(handles->face) && !FT_HAS_COLOR(handles->face))) return nullptr;
    std::shared_ptr<FontFace> face(new FontFace(std::move(handles)));
    known = face;
    return face;
}

FontFace::FontFace(std::unique_ptr<Handles> handles) : handles_(std::move(handles)) {
    const FT_Face face = handles_->face;
    const auto share = [&](int units) { return static_cast<float>(units) * handles_->unit; };
    // Half of the room between two lines belongs to each of them.
    const float gap = std::max(0.f, share(face->height - face->ascender + face->descender));
    // With 1000 units to the size, height 1200, ascender 900 and descender -200, the gap is 0.1.
    // The line then reaches 0.95 up and 0.25 down, together the height of 1.2.
    ascent_ = share(face->ascender) + gap / 2;
    descent_ = gap / 2 - share(face->descender);
}

FontFace::~FontFace() = default;

bool FontFace::has(char32_t character) const {
    // Glyph 0 is the one that fonts show for characters they lack.
    return FT_Get_Char_Index(handles_->face, character) != 0;
}

bool FontFace::isColored() const {
    return !FT_IS_SCALABLE(handles_->face);
}

const std::vector<FontFace::Shape>& FontFace::shape(std::u16string_view text, bool isRightToLeft) {
    // The same text gives other glyphs in the other direction, so the direction is part of the
    // key.
    std::u16string key(1, isRightToLeft ? u'<' : u'>');
    key += text;
    if (const auto found = shaped_.find(key); found != shaped_.end()) return found->second;
    // This ends the life of the shapes returned earlier, which is why callers may hold them only
    // until the next call.
    if (shaped_.size() >= mostShaped) shaped_.clear();

    hb_buffer_t* buffer = handles_->buffer;
    hb_buffer_clear_contents(buffer);
    const auto length = static_cast<int>(text.size());
    hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(text.data()), length, 0, length);
    hb_buffer_guess_segment_properties(buffer);
    // Must come after the guess, which sets script and language but also a direction of its own;
    // the caller knows the right one.
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // Turns off the usual ligatures over the whole text, so that "fi" in Latin stays two glyphs.
    // Scripts that join their letters get zero of these features and keep the font's defaults.
    const hb_feature_t apart[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, UINT_MAX},
                                  {HB_TAG('c', 'l', 'i', 'g'), 0, 0, UINT_MAX}};
    hb_shape(handles_->shaper, buffer, apart, joinsLetters(hb_buffer_get_script(buffer)) ? 0 : 2);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    const auto share = [&](hb_position_t units) { return static_cast<float>(units) * handles_->unit; };
    std::vector<Shape> shapes;
    for (unsigned i = 0; i < count; ++i) {
        // The cluster is a place in UTF-16 units. In text from right to left the glyphs still come
        // from left to right, so these places count down.
        shapes.push_back({infos[i].codepoint,
                          infos[i].cluster,
                          share(places[i].x_advance),
                          {share(places[i].x_offset), share(places[i].y_offset)}});
    }
    return shaped_[std::move(key)] = std::move(shapes);
}

const FontFace::Box& FontFace::box(std::uint32_t glyph) {
    const auto [place, isNew] = boxes_.try_emplace(glyph);
    hb_glyph_extents_t extents;
    // A bearing of 700 and a height of -900 give a top of 0.7 and a bottom of -0.2 at 1000 units.
    // A glyph without extents keeps the empty box, which is remembered as well.
    if (isNew && hb_font_get_glyph_extents(handles_->shaper, glyph, &extents)) {
        const auto share = [&](hb_position_t units) { return static_cast<float>(units) * handles_->unit; };
        // Their height counts downwards.
        place->second = {share(extents.x_bearing), share(extents.y_bearing + extents.height),
                         share(extents.x_bearing + extents.width), share(extents.y_bearing)};
    }
    return place->second;
}

FontFace::Coverage FontFace::rasterize(std::uint32_t glyph, float size, float growth) const {
    // Growth has no effect on painted glyphs, as they have no outline to widen.
    if (isColored()) return paint(glyph, size);
    const FT_Face face = handles_->face;
    Coverage result;
    // At 72 dots per inch a point is a pixel, so a size of 20.25 is passed as 1296 units.
    FT_Set_Char_Size(face, 0, std::max(1l, std::lround(size * fixedPoint)), 72, 72);
    // Hinting would bend the outline towards whole pixels, and an embedded bitmap would leave
    // nothing to stroke.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return result;

    std::vector<GlyphHandle> layers;
    const auto draw = [&](bool isOutline) {
        FT_Glyph drawn = nullptr;
        if (FT_Get_Glyph(face->glyph, &drawn) != 0) return;
        if (isOutline) FT_Glyph_Stroke(&drawn, handles_->stroker, 1);
        const bool isDone = FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, 1) == 0;
        // Stroking and rendering each replace the glyph and free the old one when they succeed.
        // After a failure the pointer still holds the old one, so the handle is made only now and
        // frees whichever is left.
        GlyphHandle handle(drawn, FT_Done_Glyph);
        const FT_Bitmap& bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn)->bitmap;
        if (isDone && bitmap.width > 0 && bitmap.rows > 0) layers.push_back(std::move(handle));
    };
    draw(false);
    if (growth > 0) {
        // The radius is in the same fine units: a growth of 1.5 pixels becomes 96. The stroke
        // covers a band on both sides of the outline, and the filled letter closes the middle.
        FT_Stroker_Set(handles_->stroker, std::lround(growth * fixedPoint), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        draw(true);
    }
    // A space ends here, with a width and height of 0.
    if (layers.empty()) return result;

    // The box around both layers. A letter of 8 by 10 pixels at left 1, top 10 and its outline of
    // 12 by 14 at left -1, top 12 give 12 by 14 with left -1 and bottom -2.
    int left = INT_MAX, bottom = INT_MAX, right = INT_MIN, top = INT_MIN;
    for (const GlyphHandle& layer : layers) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(layer.get());
        left = std::min(left, drawn->left),
        right = std::max(right, drawn->left + static_cast<int>(drawn->bitmap.width));
        top = std::max(top, drawn->top),
        bottom = std::min(bottom, drawn->top - static_cast<int>(drawn->bitmap.rows));
    }
    result = {right - left, top - bottom, left, bottom, {}};
    result.values.resize(static_cast<std::size_t>(result.width) * static_cast<std::size_t>(result.height));
    for (const GlyphHandle& layer : layers) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(layer.get());
        for (unsigned y = 0; y < drawn->bitmap.rows; ++y) {
            const std::uint8_t* source =
                drawn->bitmap.buffer + static_cast<std::ptrdiff_t>(y) * drawn->bitmap.pitch;
            // In that example the letter's first row starts at (12 - 10) * 12 + 1 + 1 = 26, which
            // is the third pixel of the third row.
            std::uint8_t* target = result.values.data() +
                                   (top - drawn->top + static_cast<int>(y)) * result.width + drawn->left -
                                   left;
            // The larger value wins where the layers overlap; a sum could pass 255 and wrap
            // around.
            for (unsigned x = 0; x < drawn->bitmap.width; ++x) target[x] = std::max(target[x], source[x]);
        }
    }
    return result;
}

// These fonts have each picture in one size. Every pixel becomes the mean of those that it covers.
FontFace::Coverage FontFace::paint(std::uint32_t glyph, float size) const {
    const FT_Face face = handles_->face;
    if (FT_Select_Size(face, 0) != 0 || FT_Load_Glyph(face, glyph, FT_LOAD_COLOR) != 0) return {};
    const FT_Bitmap& picture = face->glyph->bitmap;
    if (picture.pixel_mode != FT_PIXEL_MODE_BGRA || picture.width == 0 || picture.rows == 0) return {};
    // A picture made for 100 pixels and asked for at 25 shrinks to a quarter, so 136 columns
    // become 34.
    const float scale = size / static_cast<float>(face->size->metrics.y_ppem);
    const auto scaled = [=](auto pixels) {
        return static_cast<int>(std::lround(static_cast<float>(pixels) * scale));
    };
    Coverage result{std::max(1, scaled(picture.width)),
                    std::max(1, scaled(picture.rows)),
                    scaled(face->glyph->bitmap_left),
                    0,
                    {},
                    {}};
    // Taken from the rounded height, so that top and bottom stay exactly that many rows apart.
    result.bottom = scaled(face->glyph->bitmap_top) - result.height;
    // The source pixels under one target pixel. Ten pixels in four steps split into 0-2, 2-5, 5-7
    // and 7-10, without gaps. When a picture is enlarged a step could be empty, so it takes at
    // least one pixel, and the mean below never divides by zero.
    const auto part = [](unsigned length, int steps, int step) {
        const unsigned from = length * static_cast<unsigned>(step) / static_cast<unsigned>(steps),
                       to = length * static_cast<unsigned>(step + 1) / static_cast<unsigned>(steps);
        return std::pair(from, std::max(to, from + 1));
    };
    for (int y = 0; y < result.height; ++y) {
        const auto [top, bottom] = part(picture.rows, result.height, y);
        for (int x = 0; x < result.width; ++x) {
            const auto [left, right] = part(picture.width, result.width, x);
            // FreeType's colours are already multiplied by their alpha, so a plain mean is right
            // at soft edges too. The result has alpha in the highest byte, then blue, green and
            // red: blue 10, green 20, red 30 and alpha 255 give 0xFF0A141E.
            std::uint32_t sums[4] = {}, mean = 0;
            for (unsigned row = top; row < bottom; ++row) {
                const std::uint8_t* pixel =
                    picture.buffer + static_cast<std::ptrdiff_t>(row) * picture.pitch + 4 * left;
                for (unsigned i = 0; i < 4 * (right - left); ++i) sums[i % 4] += pixel[i];
            }
            // Theirs begin with blue.
            for (const int channel : {3, 0, 1, 2})
                mean = mean << 8 | sums[channel] / ((bottom - top) * (right - left));
            result.colors.push_back(mean);
        }
    }
    return result;
}

}  // namespace engine
