#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "features/api/segments.h"

// Picks from items with an audience those that apply to the player. An item that applies through a more important
// segment comes first, one that applies without naming a segment last. Ties are broken by `less`, when given.

namespace Kestrova::Segments {

// Negative when what applies through segment `a` goes before what applies through `b`; either may be none.
int CompareSegments(const Segment* a, const Segment* b);

template <class T>
using ItemTest = std::function<bool(const T&)>;
template <class T>
using ItemOrder = std::function<bool(const T&, const T&)>;

// `items` is a range of pointers of any kind to ISegmentFilterable things.
template <class Range, class T = std::remove_cvref_t<decltype(**std::begin(std::declval<const Range&>()))>>
std::vector<T*> FilterMany(const Range& items, const SegmentQuery& query, const ItemTest<T>& test = {},
                           const ItemOrder<T>& less = {}) {
    struct Match {
        T* item;
        const Segment* top;
        std::size_t place;
    };
    std::vector<Match> matches;
    for (const auto& item : items) {
        const Segment* top = nullptr;
        if (test && !test(*item)) continue;
        if (query.ContainsExcept(item->Segments(), item->SegmentsGate(), item->ExcludeSegments(), &top)) {
            matches.push_back({&*item, top, matches.size()});
        }
    }
    std::ranges::sort(matches, [&](const Match& a, const Match& b) {
        if (const int order = CompareSegments(a.top, b.top)) return order < 0;
        if (less && less(*a.item, *b.item)) return true;
        return !(less && less(*b.item, *a.item)) && a.place < b.place;
    });
    std::vector<T*> found;
    for (const Match& match : matches) found.push_back(match.item);
    return found;
}

// The first of `FilterMany`, or none.
template <class Range, class T = std::remove_cvref_t<decltype(**std::begin(std::declval<const Range&>()))>>
T* FilterOne(const Range& items, const SegmentQuery& query, const ItemTest<T>& test = {},
             const ItemOrder<T>& less = {}) {
    const std::vector<T*> found = FilterMany<Range, T>(items, query, test, less);
    return found.empty() ? nullptr : found.front();
}

// For older records: the player must be in all segments that `segmentsOf` gives, and one without segments is for nobody.
// Returns an iterator.
template <class Range, class SegmentsOf, class Test>
auto FindForAllSegments(Range& items, const SegmentQuery& query, SegmentsOf segmentsOf, Test test) {
    auto best = std::end(items);
    const Segment* bestTop = nullptr;
    for (auto item = std::begin(items); item != std::end(items); ++item) {
        const Segment* top = nullptr;
        const SegmentQuery::Ids segments = std::invoke(segmentsOf, *item);
        if (segments.empty() || !query.ContainsAll(segments, &top) || !test(*item)) continue;
        if (bestTop && CompareSegments(top, bestTop) >= 0) continue;
        best = item;
        bestTop = top;
    }
    return best;
}

}  // namespace Kestrova::Segments
