/*
 * Reverses Segment::CompareTo: higher-ranked segments sort first, nulls last.
 */
#include "features/api/segment_filtering.h"

namespace Kestrova::Segments {

int CompareSegments(const Segment* a, const Segment* b) {
    return b ? b->CompareTo(a) : a ? -1 : 0;
}

}  // namespace Kestrova::Segments
