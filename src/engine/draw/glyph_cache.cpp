/*
 * Keeps drawn glyphs on shared texture pages, so that each is drawn once for a given face, size,
 * growth and softness. find rounds these to steps and looks the key up; on a miss, draw makes the
 * pixels, with a blur if asked, and store puts them in the next free place on the last page.
 * beginFrame sets how many new glyphs may be drawn for callers that can wait, so it belongs before
 * a frame's first find. When the pages reach their limit, pages and images are dropped together.
 */
#include "engine/draw/glyph_cache.h"

#include <algorithm>
#include <cmath>

#include "engine/base/session.h"

namespace engine {
namespace {

// A page is filled with empty pixels in the frame that needs it: a large one would take several milliseconds.
constexpr int pageWidth = 1024, pageHeight = 256, mostRows = 10 * 1024;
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
        // The pass writes over its own input, so it reads from a copy.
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
    constexpr int most = 12;
    // A still picture has no next frame to wait for, so its room is practically endless.
    room_ = isStill ? std::numeric_limits<int>::max() : most;
}

const GlyphImage* GlyphCache::find(const std::shared_ptr<FontFace>& face, std::uint32_t glyph, float size,
                                   float growth, float softness, bool mayWait) {
    const auto steps = [](float value, int count) {
        return static_cast<int>(std::lround(value * static_cast<float>(count)));
    };
    // A size of 20.1 rounds to 80 steps and is drawn at 20; 20.2 rounds to 81 and is drawn at
    // 20.25. Nearby sizes share one image this way.
    const Key key{face.get(), glyph, steps(size, sizeSteps), steps(growth, growthSteps),
                  steps(softness, growthSteps)};
    if (const auto found = images_.find(key); found != images_.end()) return &found->second;
    // Null means that the glyph isn't ready yet and has to be asked for again in a later frame.
    // Callers that can't wait use up no room.
    if (mayWait && room_-- <= 0) return nullptr;
    // The key holds only the face's address. Keeping the face alive stops a new one from getting
    // the same address and finding the old one's letters.
    if (std::find(faces_.begin(), faces_.end(), face) == faces_.end()) faces_.push_back(face);
    // Stored before the map is touched, because store may empty the map. Glyphs without pixels are
    // remembered too, as empty images.
    GlyphImage image = store(draw(key));
    return &(images_[key] = std::move(image));
}

FontFace::Coverage GlyphCache::draw(const Key& key) {
    FontFace::Coverage drawn = key.face->rasterize(key.glyph, static_cast<float>(key.size) / sizeSteps,
                                                   static_cast<float>(key.growth) / growthSteps);
    // Two small blurs look softer than a large one.
    const int radius = (key.softness + growthSteps) / (2 * growthSteps);
    // A softness of 2 pixels is 16 steps and gives a radius of (16 + 8) / 16 = 1; below one pixel
    // it gives 0. Each blur spreads by the radius, so two need twice that as margin. Painted
    // glyphs have no values and stay sharp.
    if (radius > 0 && !drawn.values.empty()) {
        drawn = widened(drawn, 2 * radius);
        blur(drawn, radius);
        blur(drawn, radius);
    }
    return drawn;
}

GlyphImage GlyphCache::store(const FontFace::Coverage& drawn) {
    const auto& [width, height, left, bottom, values, colors] = drawn;
    constexpr int gap = 2;  // so that neighbours don't show when letters are drawn between pixels
    constexpr int largest = 1024 - 2 * gap;
    // What doesn't fit into a page's width with its gaps, or is as tall, gets an empty image.
    if ((values.empty() && colors.empty()) || width > largest || height > largest) return {};
    const auto fits = [&](Page& page) {
        // Starts a new row when the letter would pass the right edge: 30 pixels at x 1000 need
        // 1032. This moves the page's place even if the height then turns out too small.
        if (page.x + width + gap > pageWidth) {
            page.x = gap;
            page.y += page.rowHeight + gap;
            page.rowHeight = 0;
        }
        return page.y + height + gap <= page.texture->height();
    };
    if (pages_.empty() || !fits(pages_.back())) {
        // What is drawn keeps its old pages; the letters in use come back on new ones.
        const int rows = std::max(pageHeight, height + 2 * gap);
        // Forty pages of 256 rows reach the limit. Images refer to places on the pages, so both go
        // at once, and pointers that find returned before are no longer valid.
        if (rows_ + rows > mostRows) {
            pages_.clear();
            images_.clear();
            rows_ = 0;
        }
        rows_ += rows;
        pages_.push_back({Texture::create(Bitmap(pageWidth, rows), "Letters"), gap, gap, 0});
    }
    Page& page = pages_.back();
    Bitmap& bitmap = page.texture->editRows(page.y, height);
    for (int y = 0; y < height; ++y) {
        std::uint32_t* row = bitmap.row(page.y + y) + page.x;
        for (int x = 0; x < width; ++x) {
            const auto place = static_cast<std::size_t>(y * width + x);
            // Coverage goes into all four channels, which is white multiplied by its alpha: 0x80
            // becomes 0x80808080. Painted pixels are copied as they are.
            row[x] = colors.empty() ? values[place] * 0x01010101u : colors[place];
        }
    }
    // One empty pixel around belongs to the picture: its edge fades into it.
    const auto number = [](int value) { return static_cast<float>(value); };
    // A letter 10 wide at x 2 shows columns 1 to 12. The next one starts at 14 and shows from 13
    // on, so the two borders don't overlap.
    const float rows = number(page.texture->height());
    const GlyphImage image{page.texture,
                           {number(page.x - 1) / pageWidth, number(page.y - 1) / rows,
                            number(width + 2) / pageWidth, number(height + 2) / rows},
                           {number(left - 1), number(bottom - 1), number(width + 2), number(height + 2)}};
    page.x += width + gap;
    // The tallest letter sets where the next row begins.
    page.rowHeight = std::max(page.rowHeight, height);
    return image;
}

}  // namespace engine
