#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/api/data_provider.h"

namespace Kestrova::Segments::Infrastructure {

// One segment of the configuration.
struct SegmentDto {
    ENGINE_RECORD(SegmentDto)
    std::int32_t id = 0;
    std::string n;
    std::int32_t p = 0;
    std::int32_t vmin = 0, vmax = 0;  // version codes of the application; vmax 0 for any later one
    std::string e;
};
struct SegmentConfigDto : Data::StructuredData {
    ENGINE_RECORD_OF(SegmentConfigDto, Data::StructuredData)
    std::vector<SegmentDto> segments;
};

// What the segment service knows of the player. Expiries are Unix seconds, 0 for never.
struct PredefinedSegmentDto {
    ENGINE_RECORD(PredefinedSegmentDto)
    std::int32_t id = 0, p = 0;
    std::int64_t ex = 0;
};
struct BiPropertyDto {
    ENGINE_RECORD(BiPropertyDto)
    std::string n, v;
    std::int64_t ex = 0;
    std::string bp;
};
struct SegmentRequestResultDto {
    ENGINE_RECORD(SegmentRequestResultDto)
    std::vector<PredefinedSegmentDto> segments;
    std::vector<BiPropertyDto> properties;
    std::string aq_source;
};

}  // namespace Kestrova::Segments::Infrastructure
