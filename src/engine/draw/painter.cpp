#include "engine/draw/painter.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "engine/base/session.h"
#include "engine/base/workers.h"

namespace engine {
namespace {

using Pixel = std::uint32_t;
using Fixed = std::int32_t;  // 16 bits behind the point

// Two channels are worked on at once: each has 8 free bits above it.
constexpr Pixel even = 0x00ff00ff;

// `weight` is 0 to 256.
Pixel mixed(Pixel from, Pixel to, Pixel weight) {
    const Pixel rest = 256 - weight;
    return (((from & even) * rest + (to & even) * weight) >> 8 & even) |
           (((from >> 8 & even) * rest + (to >> 8 & even) * weight) & ~even);
}

Pixel scaled(Pixel pixel, Pixel weight) {
    return ((pixel & even) * weight >> 8 & even) | ((pixel >> 8 & even) * weight & ~even);
}

Pixel added(Pixel a, Pixel b) {
    Pixel low = (a & even) + (b & even), high = (a >> 8 & even) + (b >> 8 & even);
    low |= (low >> 8 & 0x00010001) * 255;
    high |= (high >> 8 & 0x00010001) * 255;
    return (low & even) | (high & even) << 8;
}

// From 0 to 255 to 0 to 256, so that full stays full.
Pixel weightOf(Pixel channel) {
    return channel + (channel >> 7);
}

Pixel tinted(Pixel pixel, Pixel color) {
    const Pixel red = (pixel & 255) * weightOf(color & 255) >> 8;
    const Pixel green = (pixel >> 8 & 255) * weightOf(color >> 8 & 255) >> 8;
    const Pixel blue = (pixel >> 16 & 255) * weightOf(color >> 16 & 255) >> 8;
    const Pixel alpha = (pixel >> 24) * weightOf(color >> 24) >> 8;
    return red | green << 8 | blue << 16 | alpha << 24;
}

void blend(Pixel& target, Pixel source) {
    const Pixel alpha = source >> 24;
    if (alpha == 255) {
        target = source;
    } else if (source != 0) {
        target = added(source, scaled(target, 256 - weightOf(alpha)));
    }
}

struct Sampler {
    const Bitmap& bitmap;

    // The place counts in pixels, whole numbers being the middles of pixels.
    Pixel at(Fixed u, Fixed v) const {
        const int x = u >> 16, y = v >> 16;
        const Pixel right = static_cast<Pixel>(u >> 8 & 255), down = static_cast<Pixel>(v >> 8 & 255);
        const int x0 = std::clamp(x, 0, bitmap.width - 1), y0 = std::clamp(y, 0, bitmap.height - 1);
        const Pixel* upper = bitmap.row(y0);
        if ((right | down) == 0) return upper[x0];
        const int x1 = std::clamp(x + 1, 0, bitmap.width - 1);
        const Pixel* lower = bitmap.row(std::clamp(y + 1, 0, bitmap.height - 1));
        return mixed(mixed(upper[x0], upper[x1], right), mixed(lower[x0], lower[x1], right), down);
    }
};

// A value that changes evenly over a triangle.
struct Plane {
    float origin = 0, x = 0, y = 0;
    float at(float px, float py) const { return origin + x * px + y * py; }
};

// One edge: a pixel is inside when its value is at least 0. Pixels exactly on an edge belong to one of the
// two triangles that share it.
struct Edge {
    std::int64_t x, y, origin;
    Edge(std::int64_t ax, std::int64_t ay, std::int64_t bx, std::int64_t by) : x(ay - by), y(bx - ax) {
        const bool isOwn = x > 0 || (x == 0 && y > 0);
        origin = -(x * ax + y * ay) - (isOwn ? 0 : 1);
    }
};

std::int64_t floorDivided(std::int64_t a, std::int64_t b) {
    const std::int64_t quotient = a / b;
    return quotient - (a % b != 0 && (a % b < 0) != (b < 0));
}

class BandPainter {
public:
    BandPainter(Bitmap& target, int firstRow, int endRow)
        : target_(target), firstRow_(firstRow), endRow_(endRow) {}

    void paint(const DrawList& list) {
        for (std::size_t i = 0; i < list.batches().size(); ++i) {
            const DrawList::Batch& batch = list.batches()[i];
            if (batch.texture.isLost()) continue;
            const Bitmap* bitmap = batch.texture ? &batch.texture->bitmap(batch.level) : nullptr;
            const std::span indices = list.indicesOf(i);
            for (std::size_t t = 0; t + 2 < indices.size(); t += 3) {
                paint(list.vertices()[indices[t]], list.vertices()[indices[t + 1]],
                      list.vertices()[indices[t + 2]], bitmap);
            }
        }
    }

private:
    using Vertex = DrawList::Vertex;

    void paint(const Vertex& a, const Vertex& b, const Vertex& c, const Bitmap* bitmap) {
        const float lowest = std::min({a.y, b.y, c.y}), highest = std::max({a.y, b.y, c.y});
        if (highest < static_cast<float>(firstRow_) || lowest > static_cast<float>(endRow_)) return;
        constexpr float limit = 30000;  // beyond it fixed numbers would overflow
        for (const Vertex* vertex : {&a, &b, &c}) {
            if (!(std::abs(vertex->x) < limit && std::abs(vertex->y) < limit)) return;
        }
        const auto fixed = [](float value) { return static_cast<std::int64_t>(std::lround(value * 256)); };
        std::int64_t ax = fixed(a.x), ay = fixed(a.y), bx = fixed(b.x), by = fixed(b.y), cx = fixed(c.x),
                     cy = fixed(c.y);
        const std::int64_t area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
        if (area == 0) return;
        if (area < 0) {
            std::swap(bx, cx);
            std::swap(by, cy);
        }
        const Edge edges[] = {{ax, ay, bx, by}, {bx, by, cx, cy}, {cx, cy, ax, ay}};

        const bool isFlat = a.color == b.color && a.color == c.color;
        Plane u, v, channels[4];
        if (bitmap) {
            const auto width = static_cast<float>(bitmap->width), height = static_cast<float>(bitmap->height);
            u = planeOf(a, b, c, a.u * width - 0.5f, b.u * width - 0.5f, c.u * width - 0.5f);
            v = planeOf(a, b, c, a.v * height - 0.5f, b.v * height - 0.5f, c.v * height - 0.5f);
        }
        if (!isFlat) {
            for (int i = 0; i < 4; ++i) {
                const auto channel = [i](const Vertex& vertex) {
                    return static_cast<float>(vertex.color >> 8 * i & 255);
                };
                channels[i] = planeOf(a, b, c, channel(a), channel(b), channel(c));
            }
        }

        const int top = std::max(firstRow_, static_cast<int>(std::floor(lowest - 0.5f)));
        const int bottom = std::min(endRow_ - 1, static_cast<int>(std::ceil(highest)));
        for (int row = top; row <= bottom; ++row) {
            std::int64_t from = 0, to = target_.width - 1;
            const std::int64_t y = row * 256 + 128;
            for (const Edge& edge : edges) {
                // edge.x * (256 * column + 128) + rest >= 0
                const std::int64_t rest = edge.origin + edge.y * y + edge.x * 128, step = edge.x * 256;
                if (step > 0) {
                    from = std::max(from, -floorDivided(rest, step));
                } else if (step < 0) {
                    to = std::min(to, floorDivided(rest, -step));
                } else if (rest < 0) {
                    to = -1;
                }
            }
            if (from > to) continue;
            Pixel* pixels = target_.row(row) + from;
            const int count = static_cast<int>(to - from + 1);
            const float px = static_cast<float>(from) + 0.5f, py = static_cast<float>(row) + 0.5f;
            if (bitmap) {
                const Fixed u0 = static_cast<Fixed>(std::lround(u.at(px, py) * 65536)),
                            v0 = static_cast<Fixed>(std::lround(v.at(px, py) * 65536)),
                            du = static_cast<Fixed>(std::lround(u.x * 65536)),
                            dv = static_cast<Fixed>(std::lround(v.x * 65536));
                paintTextured(pixels, count, {*bitmap}, near(u0), near(v0), du, dv, a.color, isFlat, channels,
                              px, py);
            } else if (isFlat) {
                paintPlain(pixels, count, a.color);
            } else {
                for (int i = 0; i < count; ++i) {
                    blend(pixels[i], colorAt(channels, px + static_cast<float>(i), py));
                }
            }
        }
    }

    // Pictures at their own size fall on whole pixels but for tiny errors.
    static Fixed near(Fixed value) {
        const Fixed whole = (value + 0x8000) & ~0xffff;
        return std::abs(value - whole) < 0x200 ? whole : value;
    }

    static Plane planeOf(const Vertex& a, const Vertex& b, const Vertex& c, float atA, float atB, float atC) {
        const float abx = b.x - a.x, aby = b.y - a.y, acx = c.x - a.x, acy = c.y - a.y;
        const float area = abx * acy - aby * acx;
        if (area == 0) return {atA, 0, 0};
        const float ab = atB - atA, ac = atC - atA;
        Plane plane{0, (ab * acy - ac * aby) / area, (ac * abx - ab * acx) / area};
        plane.origin = atA - plane.x * a.x - plane.y * a.y;
        return plane;
    }

    static Pixel colorAt(const Plane (&channels)[4], float x, float y) {
        Pixel color = 0;
        for (int i = 0; i < 4; ++i) {
            color |= static_cast<Pixel>(std::clamp(channels[i].at(x, y) + 0.5f, 0.f, 255.f)) << 8 * i;
        }
        return color;
    }

    static void paintPlain(Pixel* pixels, int count, Pixel color) {
        if (color >> 24 == 255) {
            std::fill_n(pixels, count, color);
        } else {
            for (int i = 0; i < count; ++i) blend(pixels[i], color);
        }
    }

    static void paintTextured(Pixel* pixels, int count, Sampler sampler, Fixed u, Fixed v, Fixed du, Fixed dv,
                              Pixel color, bool isFlat, const Plane (&channels)[4], float x, float y) {
        const Pixel alpha = color >> 24;
        if (!isFlat) {
            for (int i = 0; i < count; ++i, u += du, v += dv) {
                blend(pixels[i], tinted(sampler.at(u, v), colorAt(channels, x + static_cast<float>(i), y)));
            }
        } else if (color == 0xffffffff) {
            for (int i = 0; i < count; ++i, u += du, v += dv) blend(pixels[i], sampler.at(u, v));
        } else if (color == alpha * 0x01010101) {
            const Pixel weight = weightOf(alpha);
            for (int i = 0; i < count; ++i, u += du, v += dv)
                blend(pixels[i], scaled(sampler.at(u, v), weight));
        } else {
            for (int i = 0; i < count; ++i, u += du, v += dv)
                blend(pixels[i], tinted(sampler.at(u, v), color));
        }
    }

    Bitmap& target_;
    int firstRow_, endRow_;
};

}  // namespace

Bitmap paint(const DrawList& list) {
    Bitmap target(static_cast<int>(list.size().x), static_cast<int>(list.size().y));
    // Decoding and halving happen here, not on several threads at once.
    for (const DrawList::Batch& batch : list.batches()) {
        if (batch.texture) batch.texture->bitmap(batch.level);
    }

    struct Bands {
        std::atomic<int> next = 0;
        std::mutex mutex;
        std::condition_variable changed;
        int open;
    };
    constexpr int height = 120;
    const int count = (target.height + height - 1) / height;
    const auto bands = std::make_shared<Bands>();
    bands->open = count;
    // Whoever comes after the last band is taken touches nothing else: the picture may be gone by then.
    const auto work = [bands, count, &target, &list] {
        for (int band = bands->next++; band < count; band = bands->next++) {
            BandPainter(target, band * height, std::min(target.height, (band + 1) * height)).paint(list);
            const std::lock_guard lock(bands->mutex);
            if (--bands->open == 0) bands->changed.notify_all();
        }
    };
    WorkerPool& workers = Session::current().workers();
    for (int i = 0; i < std::min(workers.threadCount(), count - 1); ++i) workers.run(work);
    work();
    std::unique_lock lock(bands->mutex);
    bands->changed.wait(lock, [&] { return bands->open == 0; });
    return target;
}

}  // namespace engine
