#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/draw/draw_list.h"

namespace engine {

// Whole pixels, counted from the upper left corner.
struct PixelArea {
    int left = 0, top = 0, right = 0, bottom = 0;

    std::int64_t size() const { return std::int64_t{right - left} * (bottom - top); }
    bool isEmpty() const { return left >= right || top >= bottom; }
    bool overlaps(const PixelArea& other) const {
        return left < other.right && other.left < right && top < other.bottom && other.top < bottom;
    }
    PixelArea with(const PixelArea& other) const;
};

// Finds where a frame differs from the one before, so that nobody paints the rest. Two frames show the same
// wherever only batches lie that both of them have, in the same order.
class FrameChanges {
public:
    // `shown` names the picture that fills each batch; it is another one when its pixels have changed.
    // The areas are few, and hold more than what has changed.
    const std::vector<PixelArea>& compare(const DrawList& list, std::span<const std::uint64_t> shown);
    // The next frame is all new.
    void forget() { isKnown_ = false; }
    // Of the latest frame.
    const PixelArea& areaOf(std::size_t batch) const { return batches_[batch].area; }
    // The share of the picture that has changed, from 0 to 1.
    double share() const;

private:
    struct Batch {
        std::uint64_t hash;
        PixelArea area;
    };

    Batch read(const DrawList& list, std::size_t batch, std::uint64_t shown) const;
    void add(PixelArea area);

    std::vector<Batch> batches_, last_;
    std::vector<PixelArea> areas_;
    PixelArea whole_;
    bool isKnown_ = false;
};

}  // namespace engine
