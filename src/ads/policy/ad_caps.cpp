/*
 * Keeps two separate limits on ads. AdCaps counts by placement and local day, and takes the limit
 * from the entry that suits the player's segments; AdImpressionCounter keeps a single count by UTC
 * day and adds a wait between ads. Nothing happens at midnight itself: reading treats an outdated
 * count as zero, and the next write starts a new one.
 */
#include "ads/policy/ad_caps.h"

#include <limits>
#include <utility>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AdWatchCounterState) {
    FIELD(P);
    FIELD(C);
}
ENGINE_DESCRIBE(AdCapsState) {
    FIELD(Ts);
    FIELD(Counters);
}

namespace {

engine::DateTime LocalToday() {
    return engine::Session::current().clock().localNow().date();
}
engine::TimeSpan LocalOffset() {
    const engine::Clock& clock = engine::Session::current().clock();
    return clock.localNow() - clock.utcNow();
}

}  // namespace

AdCaps::AdCaps(std::vector<AdCapsDto> caps, Segments::ISegmentQueryable& segments, const AdCapsState& state)
    : _segments(segments), _date(LocalToday()) {
    // Entries of one placement keep their order, which decides in PickForPlayer between segments
    // of equal rank.
    for (AdCapsDto& cap : caps) _adCaps[cap.ap].push_back(std::move(cap));
    // Counts of another local day are dropped, as are those without a positive time.
    if (state.Ts <= 0 || (engine::DateTime::fromUnixSeconds(state.Ts) + LocalOffset()).date() != _date)
        return;
    for (const AdWatchCounterState& counter : state.Counters) _watchHistory[counter.P] = counter.C;
}

// Empty when the placement has no entries and also when none is for this player; both mean no
// limit.
std::optional<std::int32_t> AdCaps::FindCap(const std::string& placement) const {
    const auto caps = _adCaps.find(placement);
    if (caps == _adCaps.end()) return {};
    const AdCapsDto* cap = PickForPlayer(caps->second, *_segments.Query());
    return cap ? std::optional(cap->c) : std::nullopt;
}

bool AdCaps::IsAllow(const std::string& placement) const {
    return GetAdsLeftUntilCap(placement) > 0;
}

std::int32_t AdCaps::GetAdsLeftUntilCap(const std::string& placement) const {
    const std::optional<std::int32_t> cap = FindCap(placement);
    if (!cap) return std::numeric_limits<std::int32_t>::max();
    // Can fall below zero: 5 watched against a cap of 3 gives -2. Callers should test for more
    // than zero, as IsAllow does.
    return *cap - WatchedToday(placement);
}

std::int32_t AdCaps::WatchedToday(const std::string& placement) const {
    const auto watched = _watchHistory.find(placement);
    return watched == _watchHistory.end() || _date != LocalToday() ? 0 : watched->second;
}

void AdCaps::AddWatched(const std::string& placement) {
    // Has to come first, or the first ad of a new day would be added to the old count.
    CleanOutdatedHistory();
    ++_watchHistory[placement];
}

void AdCaps::CleanOutdatedHistory() {
    // Stores the new date and compares the old one in one step. A date set back clears the counts
    // too.
    if (const engine::DateTime today = LocalToday(); std::exchange(_date, today) != today)
        _watchHistory.clear();
}

AdCapsState AdCaps::GetSerializableState() {
    CleanOutdatedHistory();
    AdCapsState state;
    state.Ts = (_date - LocalOffset()).toUnixSeconds();
    for (const auto& [placement, count] : _watchHistory) {
        AdWatchCounterState& counter = state.Counters.emplace_back();
        counter.P = placement;
        counter.C = count;
    }
    return state;
}

AdImpressionCounter::AdImpressionCounter(const AdsCampaignDto& config, bool isRewarded)
    : _caps{isRewarded ? config.rvcap : config.iscap, isRewarded ? config.rvcap2 : config.iscap2,
            isRewarded ? config.rvcap3 : config.iscap3},
      _cooldowns{config.cd1, config.cd2, config.cd3} {}

std::int32_t AdImpressionCounter::Impressions() const {
    return _date == engine::utcNow().date() ? _impressions : 0;
}

void AdImpressionCounter::SetImpressions(std::int32_t value) {
    _date = engine::utcNow().date();
    _impressions = value;
}

engine::TimeSpan AdImpressionCounter::GetCooldown(std::int32_t impressions) const {
    // The caps are lengths of steps, not running totals: with 5, 3 and 2, counts 0 to 4 take the
    // first cooldown, 5 to 7 the second, and 8 or more the third.
    const int step = impressions < _caps[0] ? 0 : impressions - _caps[0] < _caps[1] ? 1 : 2;
    return engine::TimeSpan::fromSeconds(_cooldowns[step]);
}

engine::TimeSpan AdImpressionCounter::CooldownLeft() const {
    if (_impressionTime == engine::DateTime::min()) return {};
    return std::max(engine::TimeSpan(), GetCooldown(Impressions()) - _impressionTime.ago());
}

bool AdImpressionCounter::MoveNext(bool ignoreCooldown) {
    if (Impressions() >= Cap()) return false;
    // During a cooldown the result is true although nothing is counted, so true alone does not
    // mean that an ad may be shown. Ignoring the cooldown does not lift the cap checked above.
    if (ignoreCooldown || Next()) {
        // Impressions() is 0 on a new day, so yesterday's 6 becomes 1, not 7.
        SetImpressions(Impressions() + 1);
        _impressionTime = engine::utcNow();
    }
    return true;
}

}  // namespace Kestrova::Tillwick
