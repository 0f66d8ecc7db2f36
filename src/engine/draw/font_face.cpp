#include "engine/draw/font_face.h"

#include <SDL2/SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace engine {
namespace {

// Measures come in whole pixels, so they are taken from very large letters.
constexpr int measureSize = 1000;

struct Faces {
    std::unordered_map<std::string, std::weak_ptr<FontFace>> byFile;
};

}  // namespace

// The file stays in memory: each new character is read from it.
struct FontFace::Library {
    explicit Library(std::string file) : bytes(std::move(file)) {
        if (TTF_Init() != 0) throw Error("Texts can't be drawn: " + std::string(TTF_GetError()));
    }
    ~Library() { TTF_Quit(); }
    const std::string bytes;
};

std::shared_ptr<FontFace> FontFace::open(const std::string& file) {
    std::weak_ptr<FontFace>& known = Session::current().get<Faces>().byFile[file];
    if (auto face = known.lock()) return face;
    std::optional<std::string> bytes = files::tryReadAll(files::join("/usr/share/fonts", file));
    if (!bytes) return nullptr;
    auto library = std::make_shared<Library>(std::move(*bytes));
    const auto read = [&] {
        SDL_RWops* data = SDL_RWFromConstMem(library->bytes.data(), static_cast<int>(library->bytes.size()));
        Handle handle(TTF_OpenFontRW(data, 1, measureSize), TTF_CloseFont);
        if (handle) TTF_SetFontHinting(handle.get(), TTF_HINTING_NONE);
        return handle;
    };
    Handle measures = read(), pixels = read();
    if (!measures || !pixels) return nullptr;
    std::shared_ptr<FontFace> face(new FontFace(library, std::move(measures), std::move(pixels)));
    known = face;
    return face;
}

FontFace::FontFace(std::shared_ptr<Library> library, Handle measures, Handle pixels)
    : library_(std::move(library)), measures_(std::move(measures)), pixels_(std::move(pixels)) {
    const TTF_Font* font = measures_.get();
    // Half of the room between two lines belongs to each of them.
    const int gap = std::max(0, TTF_FontLineSkip(font) - TTF_FontAscent(font) + TTF_FontDescent(font));
    ascent_ = static_cast<float>(TTF_FontAscent(font) + gap / 2) / measureSize;
    descent_ = static_cast<float>(gap / 2 - TTF_FontDescent(font)) / measureSize;
}

bool FontFace::has(char32_t character) const {
    return TTF_GlyphIsProvided32(measures_.get(), character) != 0;
}

const FontFace::Metrics& FontFace::metrics(char32_t character) {
    const auto [place, isNew] = metrics_.try_emplace(character);
    if (isNew) {
        int left = 0, right = 0, bottom = 0, top = 0, advance = 0;
        TTF_GlyphMetrics32(measures_.get(), character, &left, &right, &bottom, &top, &advance);
        const auto share = [](int pixels) { return static_cast<float>(pixels) / measureSize; };
        place->second = {share(advance), share(left), share(bottom), share(right), share(top)};
    }
    return place->second;
}

float FontFace::widthOf(const std::string& text) const {
    int width = 0;
    TTF_SizeUTF8(measures_.get(), text.c_str(), &width, nullptr);
    return static_cast<float>(width) / measureSize;
}

float FontFace::kerning(char32_t left, char32_t right) {
    const auto [place, isNew] = kerning_.try_emplace(std::uint64_t{left} << 32 | right);
    if (isNew) {
        std::string first, second;
        appendCharacter(first, left);
        appendCharacter(second, right);
        const float difference = widthOf(first + second) - widthOf(first) - widthOf(second);
        // Less than that is rounding, or what sticks out of a letter's own room.
        place->second = std::abs(difference) > 0.004f ? difference : 0;
    }
    return place->second;
}

FontFace::Coverage FontFace::rasterize(char32_t character, float size, int pen) const {
    // At 18 dots per inch a point is a quarter of a pixel.
    TTF_SetFontSizeDPI(pixels_.get(), std::max(1, static_cast<int>(std::lround(size * 4))), 18, 18);
    TTF_SetFontOutline(pixels_.get(), pen);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        TTF_RenderGlyph32_Blended(pixels_.get(), character, {255, 255, 255, 255}), SDL_FreeSurface);
    Coverage result;
    if (!surface) return result;
    const auto alpha = [&](int x, int y) {
        const char* row =
            static_cast<const char*>(surface->pixels) + static_cast<std::ptrdiff_t>(y) * surface->pitch;
        return static_cast<std::uint8_t>(reinterpret_cast<const std::uint32_t*>(row)[x] >> 24);
    };
    int left = surface->w, right = -1, top = surface->h, bottom = -1;
    for (int y = 0; y < surface->h; ++y) {
        for (int x = 0; x < surface->w; ++x) {
            if (alpha(x, y) == 0) continue;
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
    if (right < 0) return result;
    TTF_SetFontOutline(pixels_.get(), 0);
    int bearing = 0;
    TTF_GlyphMetrics32(pixels_.get(), character, &bearing, nullptr, nullptr, nullptr, nullptr);
    result.width = right - left + 1;
    result.height = bottom - top + 1;
    // What lies before the character's beginning has moved everything to the right, and so has the pen.
    result.left = left + std::min(0, bearing) - pen;
    result.bottom = TTF_FontAscent(pixels_.get()) - bottom - 1 + pen;
    for (int y = top; y <= bottom; ++y) {
        for (int x = left; x <= right; ++x) result.values.push_back(alpha(x, y));
    }
    return result;
}

}  // namespace engine
