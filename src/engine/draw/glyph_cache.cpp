#include "engine/draw/glyph_cache.h"

#include <algorithm>
#include <cmath>

#include "engine/base/session.h"

namespace engine {
namespace {

constexpr int pageSize = 1024;
constexpr std::size_t mostPages = 10;
constexpr int sizeSteps = 4, growthSteps = 8;  // in a pixel

// The same with empty pixels around.
FontFace::Coverage widened(const FontFace::Coverage& drawn, int margin) {
    FontFace::Coverage result{drawn.width + 2 * margin,
                              drawn.height + 2 * margin,
                              drawn.left - margin,
                              drawn.bottom - margin,
                              {},
                              {}};
    result.values.resize(static_cast<std::size_t>(result.width) * static_cast<std::size_t>(result.height));
    for (int y = 0; y < drawn.height; ++y) {
        std::copy_n(drawn.values.data() + y * drawn.width, drawn.width,
                    result.values.data() + (y + margin) * result.width + margin);
    }
    return result;
}

// Each pixel becomes the mean of those around it, first along the rows, then along the columns.
void blur(FontFace::Coverage& picture, int radius) {
    const auto pass = [=](std::uint8_t* values, int count, int stride, std::vector<std::uint8_t>& line) {
        for (int i = 0; i < count; ++i) line[static_cast<std::size_t>(i)] = values[i * stride];
        int sum = 0;
        for (int i = 0; i < std::min(radius, count); ++i) sum += line[static_cast<std::size_t>(i)];
        for (int i = 0; i < count; ++i) {
            if (i + radius < count) sum += line[static_cast<std::size_t>(i + radius)];
            values[i * stride] = static_cast<std::uint8_t>(sum / (2 * radius + 1));
            if (i >= radius) sum -= line[static_cast<std::size_t>(i - radius)];
        }
    };
    std::vector<std::uint8_t> line(static_cast<std::size_t>(std::max(picture.width, picture.height)));
    for (int y = 0; y < picture.height; ++y)
        pass(picture.values.data() + y * picture.width, picture.width, 1, line);
    for (int x = 0; x < picture.width; ++x)
        pass(picture.values.data() + x, picture.height, picture.width, line);
}

}  // namespace

std::size_t GlyphCache::Hash::operator()(const Key& key) const {
    std::size_t hash = std::hash<const void*>()(key.face);
    for (const int part : {static_cast<int>(key.glyph), key.size, key.growth, key.softness}) {
        hash = hash * 1000003 + static_cast<std::size_t>(part);
    }
    return hash;
}

GlyphCache& GlyphCache::current() {
    return Session::current().get<GlyphCache>();
}

void GlyphCache::beginFrame(bool isStill) {
    constexpr int most = 40;
    room_ = isStill ? std::numeric_limits<int>::max() : most;
}

const GlyphImage* GlyphCache::find(const std::shared_ptr<FontFace>& face, std::uint32_t glyph, float size,
                                   float growth, float softness, bool mayWait) {
    const auto steps = [](float value, int count) {
        return static_cast<int>(std::lround(value * static_cast<float>(count)));
    };
    const Key key{face.get(), glyph, steps(size, sizeSteps), steps(growth, growthSteps),
                  steps(softness, growthSteps)};
    if (const auto found = images_.find(key); found != images_.end()) return &found->second;
    if (mayWait && room_-- <= 0) return nullptr;
    if (std::find(faces_.begin(), faces_.end(), face) == faces_.end()) faces_.push_back(face);
    GlyphImage image = store(draw(key));
    return &(images_[key] = std::move(image));
}

FontFace::Coverage GlyphCache::draw(const Key& key) {
    FontFace::Coverage drawn = key.face->rasterize(key.glyph, static_cast<float>(key.size) / sizeSteps,
                                                   static_cast<float>(key.growth) / growthSteps);
    // Two small blurs look softer than a large one.
    const int radius = (key.softness + growthSteps) / (2 * growthSteps);
    if (radius > 0 && !drawn.values.empty()) {
        drawn = widened(drawn, 2 * radius);
        blur(drawn, radius);
        blur(drawn, radius);
    }
    return drawn;
}

GlyphImage GlyphCache::store(const FontFace::Coverage& drawn) {
    const auto& [width, height, left, bottom, values, colors] = drawn;
    if ((values.empty() && colors.empty()) || width > pageSize - 2 || height > pageSize - 2) return {};
    constexpr int gap = 2;  // so that neighbours don't show when letters are drawn between pixels
    const auto fits = [&](Page& page) {
        if (page.x + width + gap > pageSize) {
            page.x = gap;
            page.y += page.rowHeight + gap;
            page.rowHeight = 0;
        }
        return page.y + height + gap <= pageSize;
    };
    if (pages_.empty() || !fits(pages_.back())) {
        // What is drawn keeps its old pages; the letters in use come back on new ones.
        if (pages_.size() == mostPages) {
            pages_.clear();
            images_.clear();
        }
        pages_.push_back({Texture::create(Bitmap(pageSize, pageSize), "Letters"), gap, gap, 0});
    }
    Page& page = pages_.back();
    Bitmap& bitmap = page.texture->editRows(page.y, height);
    for (int y = 0; y < height; ++y) {
        std::uint32_t* row = bitmap.row(page.y + y) + page.x;
        for (int x = 0; x < width; ++x) {
            const auto place = static_cast<std::size_t>(y * width + x);
            row[x] = colors.empty() ? values[place] * 0x01010101u : colors[place];
        }
    }
    // One empty pixel around belongs to the picture: its edge fades into it.
    const auto number = [](int value) { return static_cast<float>(value); };
    const GlyphImage image{page.texture,
                           {number(page.x - 1) / pageSize, number(page.y - 1) / pageSize,
                            number(width + 2) / pageSize, number(height + 2) / pageSize},
                           {number(left - 1), number(bottom - 1), number(width + 2), number(height + 2)}};
    page.x += width + gap;
    page.rowHeight = std::max(page.rowHeight, height);
    return image;
}

}  // namespace engine
