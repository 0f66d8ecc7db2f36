#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/api/data_provider.h"
#include "features/api/feature_triggers.h"
#include "features/api/segments.h"

namespace Kestrova::Features {

enum class FeatureFlags : std::int32_t { None = 0, Disabled = 1 };

// The section of a feature in the remote configuration; each feature derives its own. One that runs campaigns adds an
// array `c` of records derived from FeatureCampaignDto.
struct FeatureConfig : Kestrova::Data::StructuredData {
    ENGINE_RECORD_OF(FeatureConfig, Kestrova::Data::StructuredData)
    FeatureFlags f = FeatureFlags::None;
    Segments::SegmentLogicGate sg = Segments::SegmentLogicGate::Nop;
    std::vector<std::int32_t> s;  // the segments that it's for
    std::vector<std::string> dx;  // extra settings: names and values in turn

    bool FeatureEnabled() const { return f != FeatureFlags::Disabled; }
};

// One campaign of a feature.
struct FeatureCampaignDto {
    ENGINE_RECORD(FeatureCampaignDto)
    std::int32_t id = 0;
    Segments::SegmentLogicGate sg = Segments::SegmentLogicGate::Nop;
    std::vector<std::int32_t> s;
    std::string n;
    std::vector<FeatureTriggerDto> t;
    std::int64_t st = 0, et = 0;  // start and end in Unix seconds; 0 for open
    std::uint32_t d = 0;          // seconds that one activation lasts; 0 for until the end
    std::uint32_t cd = 0;         // seconds between two activations
    std::vector<std::string> dx;
};

// What is saved of an active campaign. Features derive their own to add their progress.
struct FeatureCampaignState {
    ENGINE_RECORD(FeatureCampaignState)
    std::int32_t cid = 0;
    std::int64_t tsa = 0;  // when it was activated, in Unix seconds
};

}  // namespace Kestrova::Features
