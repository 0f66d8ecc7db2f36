/*
 * Compares the batches of two frames by hash and collects the areas that need painting again.
 * compare reads the new list into hashes and areas, walks through both frames in painting order,
 * and passes the area of each batch without a partner to add, which merges areas. The batches of
 * the latest frame stay for areaOf and for the next comparison, so a frame that isn't passed in
 * goes unnoticed.
 */
#include "engine/draw/frame_changes.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

namespace engine {
namespace {

std::uint64_t mixed(std::uint64_t hash, std::uint64_t value) {
    // Multiplying after the exclusive or makes the order of values count; the shift below brings
    // high bits down to the low ones.
    hash = (hash ^ value) * 0x9e3779b97f4a7c15;
    return hash ^ hash >> 29;
}

}  // namespace

PixelArea PixelArea::with(const PixelArea& other) const {
    return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
}

FrameChanges::Batch FrameChanges::read(const DrawList& list, std::size_t batch, std::uint64_t shown) const {
    std::uint64_t hash = mixed(1, shown);
    float left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;
    for (const std::uint32_t index : list.indicesOf(batch)) {
        const DrawList::Vertex& vertex = list.vertices()[index];
        left = std::min(left, vertex.x), right = std::max(right, vertex.x);
        top = std::min(top, vertex.y), bottom = std::max(bottom, vertex.y);
        std::uint64_t place, source;
        // Five fields of four bytes without padding: eight bytes from x take in y, and eight from
        // u take in v. A new field has to be hashed too, or its changes go unseen.
        static_assert(sizeof(DrawList::Vertex) == 20);
        std::memcpy(&place, &vertex.x, sizeof place);
        std::memcpy(&source, &vertex.u, sizeof source);
        hash = mixed(mixed(mixed(hash, place), source), vertex.color);
    }
    // A batch without indices still has its infinite bounds, which can't be turned into whole
    // pixels.
    if (!(left <= right && top <= bottom)) return {hash, {}};
    // A pixel more around: soft edges.
    const auto pixel = [](float value, int most) {
        return static_cast<int>(std::clamp(value, 0.f, static_cast<float>(most)));
    };
    // From 10.4 to 20.2 becomes 9 to 22. What lies wholly outside the picture is clamped to an
    // empty area, which add ignores.
    return {hash,
            {pixel(std::floor(left) - 1, whole_.right), pixel(std::floor(top) - 1, whole_.bottom),
             pixel(std::ceil(right) + 1, whole_.right), pixel(std::ceil(bottom) + 1, whole_.bottom)}};
}

const std::vector<PixelArea>& FrameChanges::compare(const DrawList& list,
                                                    std::span<const std::uint64_t> shown) {
    const PixelArea whole{0, 0, static_cast<int>(list.size().x), static_cast<int>(list.size().y)};
    isKnown_ &= whole.right == whole_.right && whole.bottom == whole_.bottom;
    // Has to be set before the batches are read, since read clamps to it.
    whole_ = whole;
    std::swap(last_, batches_);
    batches_.clear();
    // Needs an entry in shown for each batch of the list.
    for (std::size_t i = 0; i < list.batches().size(); ++i) batches_.push_back(read(list, i, shown[i]));
    areas_.clear();
    // The batches are stored by now, so the next frame can be compared even though this one is all
    // new.
    if (!std::exchange(isKnown_, true)) {
        areas_.push_back(whole);
        return areas_;
    }

    const auto isSame = [](const Batch& a, const Batch& b) { return a.hash == b.hash; };
    const auto [newStart, oldStart] =
        std::mismatch(batches_.begin(), batches_.end(), last_.begin(), last_.end(), isSame);
    std::unordered_multimap<std::uint64_t, std::size_t> places;
    const auto first = static_cast<std::size_t>(oldStart - last_.begin());
    for (std::size_t i = first; i < last_.size(); ++i) places.emplace(last_[i].hash, i);
    // Old batches before this place are matched or given up, so partners are found only further on
    // and the order stays the same in both frames.
    std::size_t next = first;
    for (auto batch = newStart; batch != batches_.end(); ++batch) {
        const auto [begin, end] = places.equal_range(batch->hash);
        std::size_t found = last_.size();
        for (auto place = begin; place != end; ++place) {
            if (place->second >= next) found = std::min(found, place->second);
        }
        // With A B C D before and A C E D now, C finds its partner behind B, so B's area is added
        // as gone. E has none and is added as new, and D matches again.
        if (found == last_.size()) {
            add(batch->area);
            continue;
        }
        for (; next < found; ++next) add(last_[next].area);
        ++next;
    }
    for (; next < last_.size(); ++next) add(last_[next].area);
    return areas_;
}

// Areas that overlap, or of which there are too many, become one.
void FrameChanges::add(PixelArea area) {
    constexpr std::size_t most = 8;
    if (area.isEmpty()) return;
    for (;;) {
        std::size_t best = areas_.size();
        // Below eight areas, only those that overlap or join without waste are merged. At eight,
        // the pair that wastes least is merged whatever it costs.
        std::int64_t least = areas_.size() < most ? 1 : INT64_MAX;
        for (std::size_t i = 0; i < areas_.size(); ++i) {
            const std::int64_t waste =
                areas_[i].overlaps(area) ? -1 : areas_[i].with(area).size() - areas_[i].size() - area.size();
            if (waste < least) best = i, least = waste;
        }
        if (best == areas_.size()) break;
        // The larger area may now touch others, so the search starts again; each round removes one
        // area, so it ends.
        area = area.with(areas_[best]);
        areas_.erase(areas_.begin() + static_cast<std::ptrdiff_t>(best));
    }
    areas_.push_back(area);
}

double FrameChanges::share() const {
    std::int64_t changed = 0;
    for (const PixelArea& area : areas_) changed += area.size();
    // The areas don't overlap after add, so no pixel counts twice. An empty picture counts as all
    // changed.
    return whole_.isEmpty() ? 1 : static_cast<double>(changed) / static_cast<double>(whole_.size());
}

}  // namespace engine
