#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "ads/policy/ads_config.h"
#include "engine/base/past_time.h"
#include "features/api/segment_filtering.h"

namespace Kestrova::Tillwick {

struct AdWatchCounterState {
    ENGINE_RECORD(AdWatchCounterState)
    std::string P;  // the placement
    std::int32_t C = 0;
};
struct AdCapsState {
    ENGINE_RECORD(AdCapsState)
    std::int64_t Ts = 0;  // the day that is counted, by its local midnight in Unix seconds
    std::vector<AdWatchCounterState> Counters;
};

// Whether the entry is for the player. Simple ones are for whoever is in one of their segments.
template <class T>
bool IsForPlayer(const T& entry, const Segments::SegmentQuery& query,
                 const Segments::Segment** top = nullptr) {
    if constexpr (requires { entry.sg; }) {
        return query.Contains(entry.s, entry.sg, top);
    } else {
        return query.ContainsAny(entry.s, top);
    }
}

// The first of the entries that is for the player, through his most important segment.
template <class T>
const T* PickForPlayer(const std::vector<T>& entries, const Segments::SegmentQuery& query) {
    const T* best = nullptr;
    const Segments::Segment* bestTop = nullptr;
    for (const T& entry : entries) {
        const Segments::Segment* top = nullptr;
        if (!IsForPlayer(entry, query, &top)) continue;
        if (best && Segments::CompareSegments(top, bestTop) >= 0) continue;
        best = &entry;
        bestTop = top;
    }
    return best;
}

// How many ads a placement may show on one day of the player's calendar.
class AdCaps final {
public:
    AdCaps(std::vector<AdCapsDto> caps, Segments::ISegmentQueryable& segments, const AdCapsState& state);

    bool IsAllow(const std::string& placement) const;
    void AddWatched(const std::string& placement);
    // The largest number when there is no limit.
    std::int32_t GetAdsLeftUntilCap(const std::string& placement) const;
    AdCapsState GetSerializableState();

private:
    std::optional<std::int32_t> FindCap(const std::string& placement) const;
    void CleanOutdatedHistory();
    std::int32_t WatchedToday(const std::string& placement) const;

    Segments::ISegmentQueryable& _segments;
    std::map<std::string, std::vector<AdCapsDto>> _adCaps;
    std::map<std::string, std::int32_t> _watchHistory;
    engine::DateTime _date;
};

// How many ads there are on one day wherever they are shown, and the time between two of them, which grows in three steps.
class AdImpressionCounter final {
public:
    AdImpressionCounter(const AdsCampaignDto& config, bool isRewarded);

    std::int32_t Cap() const { return _caps[0] + _caps[1] + _caps[2]; }
    // Today, by UTC.
    std::int32_t Impressions() const;
    void SetImpressions(std::int32_t value);
    std::int32_t ImpressionsLeft() const { return Cap() - Impressions(); }
    void SetImpressionTime(engine::DateTime time) { _impressionTime = time; }
    engine::TimeSpan CooldownLeft() const;
    engine::TimeSpan GetCooldown(std::int32_t impressions) const;
    // Whether the next ad may be shown now.
    bool Next() const { return Impressions() < Cap() && CooldownLeft() <= engine::TimeSpan::zero(); }
    // Counts it unless it has to wait; false when there are no more today.
    bool MoveNext(bool ignoreCooldown = false);

private:
    std::int32_t _caps[3], _cooldowns[3], _impressions = 0;
    engine::DateTime _date;  // on which they were
    engine::PastTime _impressionTime;
};

}  // namespace Kestrova::Tillwick
