/*
 * Draws the triangles of a draw list into a bitmap on the processor. repaint readies the textures,
 * cuts the areas into bands and shares these between the workers and the calling thread. For each
 * band a BandPainter goes through the whole list in its order, so later triangles cover earlier
 * ones. A triangle becomes one run of pixels in each row, found with whole numbers from its three
 * edges, then filled plainly, from a texture or with mixed colours. A pixel must come out the same
 * however the areas are cut, and several steps below exist for that.
 */
#include "engine/draw/painter.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <condition_variable>
#include <cstring>
#include <memory>
#include <mutex>

#include "engine/base/session.h"
#include "engine/base/workers.h"

namespace engine {
namespace {

using Pixel = std::uint32_t;
using Fixed = std::int32_t;  // 16 bits behind the point

// The four channels of a pixel, or of two neighbours, each with 8 free bits above it.
using Channels = std::uint16_t __attribute__((vector_size(8)));
using TwoPixels = std::uint16_t __attribute__((vector_size(16)));

// Widened to 16 bits, a full channel times a full weight, 255 * 256 = 65280, still fits.
Channels channelsOf(Pixel pixel) {
    using Bytes = std::uint8_t __attribute__((vector_size(4)));
    return __builtin_convertvector(std::bit_cast<Bytes>(pixel), Channels);
}

// Reads 8 bytes, so the pixel after the first must exist too.
TwoPixels twoFrom(const Pixel* pixels) {
    using Bytes = std::uint8_t __attribute__((vector_size(8)));
    Bytes bytes;
    std::memcpy(&bytes, pixels, sizeof bytes);
    return __builtin_convertvector(bytes, TwoPixels);
}

// From 0 to 255 to 0 to 256, so that full stays full.
template <class Value>
Value weightOf(Value channel) {
    // 127 stays 127, 128 becomes 129 and 255 becomes 256, so a shift by 8 can stand for the
    // division.
    return static_cast<Value>(channel + (channel >> 7));
}

// The colour is multiplied by its alpha, and hides what was there by as much.
void blend(Pixel& target, Channels source) {
    using Bytes = std::uint8_t __attribute__((vector_size(4)));
    // An opaque source leaves nothing of the target, alpha 128 leaves 127 of 256, and alpha 0
    // leaves all of it: a colour with alpha 0 is purely added, as light.
    const auto rest = static_cast<std::uint16_t>(256 - weightOf(source[3]));
    Channels sum = source + (channelsOf(target) * rest >> 8);
    // Added light can pass 255, and narrowing to bytes would turn 256 into 0.
    sum = sum > 255 ? Channels{255, 255, 255, 255} : sum;
    target = std::bit_cast<Pixel>(__builtin_convertvector(sum, Bytes));
}

// Mixes the four pixels around a place by their nearness. Beyond the border the outermost pixels
// go on.
struct Sampler {
    const Bitmap& bitmap;

    // The place counts in pixels, whole numbers being the middles of pixels.
    Channels at(Fixed u, Fixed v) const {
        // The shift rounds down for negative places too: half a pixel left of the first gives x =
        // -1 and right = 128.
        const int x = u >> 16, y = v >> 16;
        const auto right = static_cast<std::uint16_t>(u >> 8 & 255),
                   down = static_cast<std::uint16_t>(v >> 8 & 255);
        const Pixel* upper = bitmap.row(std::clamp(y, 0, bitmap.height - 1));
        // Exactly on a pixel there is nothing to mix, which spares pictures at their own size the
        // work below.
        if ((right | down) == 0) return channelsOf(upper[std::clamp(x, 0, bitmap.width - 1)]);
        const Pixel* lower = bitmap.row(std::clamp(y + 1, 0, bitmap.height - 1));
        TwoPixels above, below;
        // Two pixels are read at once only where both lie in the row; at either end the outermost
        // one serves as both.
        if (x >= 0 && x + 1 < bitmap.width) {
            above = twoFrom(upper + x);
            below = twoFrom(lower + x);
        } else {
            const int edge = x < 0 ? 0 : bitmap.width - 1;
            const Pixel first[] = {upper[edge], upper[edge]}, second[] = {lower[edge], lower[edge]};
            above = twoFrom(first);
            below = twoFrom(second);
        }
        // First between the rows, for both columns at once, then between the columns. The two
        // weights always add up to 256, so no sum passes 65280.
        const TwoPixels both = (above * static_cast<std::uint16_t>(256 - down) + below * down) >> 8;
        const Channels left = __builtin_shufflevector(both, both, 0, 1, 2, 3),
                       next = __builtin_shufflevector(both, both, 4, 5, 6, 7);
        return (left * static_cast<std::uint16_t>(256 - right) + next * right) >> 8;
    }
};

// The cast cuts towards zero, so half a step away from zero makes it round to the nearest. Values
// must stay within about 32767 either way.
Fixed fixedFrom(float value) {
    return static_cast<Fixed>(value * 65536 + (value < 0 ? -0.5f : 0.5f));
}

// A value that changes evenly over a triangle.
struct Plane {
    float origin = 0, x = 0, y = 0;
    float at(float px, float py) const { return origin + x * px + y * py; }
};

// One edge: a pixel is inside when its value is at least 0. Pixels exactly on an edge belong to one of the
// two triangles that share it.
struct Edge {
    // The value at a point is x * px + y * py + origin: 0 on the line and positive on the inner
    // side when the triangle's area is positive.
    std::int64_t x, y, origin;
    Edge(std::int64_t ax, std::int64_t ay, std::int64_t bx, std::int64_t by) : x(ay - by), y(bx - ax) {
        // The neighbour runs along a shared edge the other way, with x and y negated, so exactly
        // one of the two owns it. For the other, 1 less turns the 0 on the line into -1, outside.
        // Without this, translucent triangles would show a seam where they meet.
        const bool isOwn = x > 0 || (x == 0 && y > 0);
        origin = -(x * ax + y * ay) - (isOwn ? 0 : 1);
    }
};

// C++ divides towards zero: -7 / 2 is -3 there, but -4 here.
std::int64_t floorDivided(std::int64_t a, std::int64_t b) {
    const std::int64_t quotient = a / b;
    return quotient - (a % b != 0 && (a % b < 0) != (b < 0));
}

// Paints the whole list, cut to one band. Painters on other threads share the bitmap, so it must
// write nowhere outside its band.
class BandPainter {
public:
    BandPainter(Bitmap& target, const PixelArea& band)
        : target_(target), band_(band), firstRow_(band.top), endRow_(band.bottom) {}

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
        // Most bands meet few of the triangles, so those wholly above or below are dropped before
        // any costlier step.
        if (highest < static_cast<float>(firstRow_) || lowest > static_cast<float>(endRow_)) return;
        constexpr float limit = 30000;  // beyond it fixed numbers would overflow
        for (const Vertex* vertex : {&a, &b, &c}) {
            // Written as a negation so that NaN is refused as well. One corner too far out drops
            // the whole triangle.
            if (!(std::abs(vertex->x) < limit && std::abs(vertex->y) < limit)) return;
        }
        // Corners are rounded to 256ths of a pixel. From here on edges are whole numbers and
        // exact, so triangles that share corners leave no gaps.
        const auto fixed = [](float value) { return static_cast<std::int64_t>(std::lround(value * 256)); };
        std::int64_t ax = fixed(a.x), ay = fixed(a.y), bx = fixed(b.x), by = fixed(b.y), cx = fixed(c.x),
                     cy = fixed(c.y);
        const std::int64_t area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
        if (area == 0) return;
        if (area < 0) {
            // Either winding is painted. Only the corners for the edges are swapped; the planes
            // below still use a, b and c, as they come out the same in any order.
            std::swap(bx, cx);
            std::swap(by, cy);
        }
        const Edge edges[] = {{ax, ay, bx, by}, {bx, by, cx, cy}, {cx, cy, ax, ay}};

        const bool isFlat = a.color == b.color && a.color == c.color;
        Plane u, v, channels[4];
        if (bitmap) {
            const auto width = static_cast<float>(bitmap->width), height = static_cast<float>(bitmap->height);
            // Half a pixel less, because the sampler's whole numbers are pixel middles: in a
            // texture 64 wide, u = 0.5 / 64 gives place 0.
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

        // May take in a row too many at either end; the edges then leave it empty.
        const int top = std::max(firstRow_, static_cast<int>(std::floor(lowest - 0.5f)));
        const int bottom = std::min(endRow_ - 1, static_cast<int>(std::ceil(highest)));
        for (int row = top; row <= bottom; ++row) {
            std::int64_t from = 0, to = target_.width - 1;
            // The middle of the row, in 256ths of a pixel.
            const std::int64_t y = row * 256 + 128;
            for (const Edge& edge : edges) {
                // edge.x * (256 * column + 128) + rest >= 0
                const std::int64_t rest = edge.origin + edge.y * y + edge.x * 128, step = edge.x * 256;
                if (step > 0) {
                    // The first column whose middle is inside, rounded up: with rest -300 and step
                    // 256, column 1 gives -44 and column 2 gives 212, so the run starts at 2.
                    from = std::max(from, -floorDivided(rest, step));
                } else if (step < 0) {
                    // The last column inside, rounded down: rest 300 and step -256 give 1.
                    to = std::min(to, floorDivided(rest, -step));
                } else if (rest < 0) {
                    // A level edge doesn't depend on the column, so the whole row is outside.
                    to = -1;
                }
            }
            // The picture's places are counted from the row's first pixel, also when that isn't painted: so each
            // pixel is the same whatever is painted around it.
            const std::int64_t first = from;
            from = std::max<std::int64_t>(from, band_.left);
            to = std::min<std::int64_t>(to, band_.right - 1);
            if (from > to) continue;
            Pixel* pixels = target_.row(row) + from;
            const int count = static_cast<int>(to - from + 1), skipped = static_cast<int>(from - first);
            const float px = static_cast<float>(from) + 0.5f, py = static_cast<float>(row) + 0.5f;
            if (bitmap) {
                const float start = static_cast<float>(first) + 0.5f;
                const Fixed u0 = fixedFrom(u.at(start, py)), v0 = fixedFrom(v.at(start, py)),
                            du = fixedFrom(u.x), dv = fixedFrom(v.x);
                // du and dv are whole numbers, so jumping over the skipped pixels gives the very
                // place that stepping over them would. Snapping happens before the jump, at the
                // row's true start, or a cut row could snap differently from a whole one.
                paintTextured(pixels, count, {*bitmap}, near(u0) + du * skipped, near(v0) + dv * skipped, du,
                              dv, a.color, isFlat, channels, px, py);
            } else if (isFlat) {
                paintPlain(pixels, count, a.color);
            } else {
                for (int i = 0; i < count; ++i) {
                    blend(pixels[i], channelsOf(colorAt(channels, px + static_cast<float>(i), py)));
                }
            }
        }
    }

    // Pictures at their own size fall on whole pixels but for tiny errors.
    static Fixed near(Fixed value) {
        // The nearest whole pixel, taken when it is less than 1/128 of a pixel away: 3.004 becomes
        // 3, while 3.01 stays.
        const Fixed whole = (value + 0x8000) & ~0xffff;
        return std::abs(value - whole) < 0x200 ? whole : value;
    }

    // Finds the slopes with which the plane meets the values at all three corners. With corners
    // (0, 0), (10, 0), (0, 10) and values 0, 20, 0, x is 2 and y is 0, so the middle of the first
    // side gets 10.
    static Plane planeOf(const Vertex& a, const Vertex& b, const Vertex& c, float atA, float atB, float atC) {
        const float abx = b.x - a.x, aby = b.y - a.y, acx = c.x - a.x, acy = c.y - a.y;
        const float area = abx * acy - aby * acx;
        // Nothing to divide by; the first corner's value then holds everywhere.
        if (area == 0) return {atA, 0, 0};
        const float ab = atB - atA, ac = atC - atA;
        Plane plane{0, (ab * acy - ac * aby) / area, (ac * abx - ab * acx) / area};
        plane.origin = atA - plane.x * a.x - plane.y * a.y;
        return plane;
    }

    static Pixel colorAt(const Plane (&channels)[4], float x, float y) {
        Pixel color = 0;
        for (int i = 0; i < 4; ++i) {
            // Rounding errors can carry a plane slightly past its corner values, and a channel
            // outside 0 to 255 would spill into its neighbours.
            color |= static_cast<Pixel>(std::clamp(channels[i].at(x, y) + 0.5f, 0.f, 255.f)) << 8 * i;
        }
        return color;
    }

    static void paintPlain(Pixel* pixels, int count, Pixel color) {
        // Blending would give the same pixels, since nothing of the target remains, only more
        // slowly.
        if (color >> 24 == 255) {
            std::fill_n(pixels, count, color);
        } else {
            const Channels source = channelsOf(color);
            for (int i = 0; i < count; ++i) blend(pixels[i], source);
        }
    }

    static void paintTextured(Pixel* pixels, int count, Sampler sampler, Fixed u, Fixed v, Fixed du, Fixed dv,
                              Pixel color, bool isFlat, const Plane (&channels)[4], float x, float y) {
        // Three loops with one meaning: a tint mixed for each pixel, none for opaque white, whose
        // weights of 256 change nothing, and a single tint for the whole run.
        if (!isFlat) {
            for (int i = 0; i < count; ++i, u += du, v += dv) {
                const Channels tint = weightOf(channelsOf(colorAt(channels, x + static_cast<float>(i), y)));
                blend(pixels[i], sampler.at(u, v) * tint >> 8);
            }
        } else if (color == 0xffffffff) {
            for (int i = 0; i < count; ++i, u += du, v += dv) blend(pixels[i], sampler.at(u, v));
        } else {
            const Channels tint = weightOf(channelsOf(color));
            for (int i = 0; i < count; ++i, u += du, v += dv) blend(pixels[i], sampler.at(u, v) * tint >> 8);
        }
    }

    Bitmap& target_;
    const PixelArea band_;
    const int firstRow_, endRow_;
};

}  // namespace

Bitmap paint(const DrawList& list) {
    Bitmap picture(static_cast<int>(list.size().x), static_cast<int>(list.size().y));
    const PixelArea whole{0, 0, picture.width, picture.height};
    // Passes through the same code as partial painting, which also clears the pixels first.
    repaint(picture, list, {&whole, 1});
    return picture;
}

// The areas must lie inside the picture and mustn't overlap, since bands are cleared and painted
// without a lock on the pixels. Returns when all of them are done.
void repaint(Bitmap& picture, const DrawList& list, std::span<const PixelArea> areas) {
    // Reading and halving happen here, not on several threads at once.
    for (const DrawList::Batch& batch : list.batches()) {
        if (batch.texture) batch.texture->prepare(batch.level);
    }
    for (const DrawList::Batch& batch : list.batches()) {
        if (batch.texture) batch.texture->bitmap(batch.level);
    }

    // Shared by all threads and kept alive by each copy of the work, so a worker that starts late
    // still finds it. next needs no lock; open is guarded by the mutex.
    struct Bands {
        std::atomic<int> next = 0;
        std::mutex mutex;
        std::condition_variable changed;
        std::vector<PixelArea> areas;
        int open = 0;
    };
    constexpr int height = 120;
    const auto bands = std::make_shared<Bands>();
    for (const PixelArea& area : areas) {
        // An area of 300 rows gives bands of 120, 120 and 60.
        for (int top = area.top; top < area.bottom; top += height) {
            bands->areas.push_back({area.left, top, area.right, std::min(area.bottom, top + height)});
        }
    }
    const int count = static_cast<int>(bands->areas.size());
    bands->open = count;
    // Whoever comes after the last band is taken touches nothing else: the picture may be gone by then.
    const auto work = [bands, count, &picture, &list] {
        // Each fetch gives a different number, so no band is painted twice, and quick threads
        // simply take more.
        for (int band = bands->next++; band < count; band = bands->next++) {
            const PixelArea& area = bands->areas[static_cast<std::size_t>(band)];
            for (int y = area.top; y < area.bottom; ++y)
                std::fill(picture.row(y) + area.left, picture.row(y) + area.right, 0);
            BandPainter(picture, area).paint(list);
            const std::lock_guard lock(bands->mutex);
            if (--bands->open == 0) bands->changed.notify_all();
        }
    };
    WorkerPool& workers = Session::current().workers();
    // One fewer than the bands, as this thread works too. A single band, or none, wakes no worker.
    for (int i = 0; i < std::min(workers.threadCount(), count - 1); ++i) workers.run(work);
    work();
    std::unique_lock lock(bands->mutex);
    // The workers hold references to the picture and the list, so returning earlier would leave
    // them with dangling ones. The lock also makes their pixels visible here.
    bands->changed.wait(lock, [&] { return bands->open == 0; });
}

}  // namespace engine
