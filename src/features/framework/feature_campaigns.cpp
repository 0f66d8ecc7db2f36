/*
 * Runs timed campaigns and picks which of them are active. A campaign builds its schedule,
 * segments and triggers from its config, and one time field serves both as activation time and,
 * once it is inactive, as the start of its cooldown. The selection part filters candidates by
 * segment and time, then ends and begins campaigns in one of three ways: SelectAnew and
 * SelectBetter hold a single current campaign, SelectAll holds a list. Each returns whether
 * anything changed, and hooks run guarded so that one failure does not stop the selection.
 */
#include "features/api/feature_campaigns.h"

#include "core/api/utilities.h"
#include "engine/base/past_time.h"
#include "engine/base/session.h"
#include "features/api/segment_filtering.h"

namespace Kestrova::Features {

using engine::DateTime;
using engine::TimeSpan;
using Logging::LogLevel;

DateTime CampaignSelection::Now() {
    return engine::utcNow();
}

FeatureCampaign<>::FeatureCampaign(IFeatureCampaignContext& feature, std::int32_t id)
    : _context(feature), _id(id) {}

FeatureCampaign<>::FeatureCampaign(IFeatureCampaignContext& feature, const FeatureCampaignDto& config)
    : _context(feature), _id(config.id), _name(config.n), _segments(config.s), _segmentsGate(config.sg) {
    _startTime = DateTimeUtility::FromUnixTimestamp(config.st, _startTime);
    _endTime = DateTimeUtility::FromUnixTimestamp(config.et, _endTime);
    // A reversed schedule collapses to the minimum date, so while the campaign is inactive
    // EndOfActivation lies in the past and IsExpired is true.
    if (_startTime > _endTime) {
        _startTime = _endTime = DateTime::min();
        Logging::Log(Logger(), LogLevel::Warning, {},
                     "Incorrect start/end time specified for campaign {CampaignId}", _id);
    }
    // The cooldown is read only along with a duration: d = 0 with cd = 60 leaves the cooldown at
    // its default.
    if (config.d != 0) {
        _duration = TimeSpan::fromSeconds(config.d);
        _cooldown = TimeSpan::fromSeconds(config.cd);
    }
    _data.AddKeyValueRange(config.dx);
    CreateTriggers(config.t);
}

void FeatureCampaign<>::CreateTriggers(const std::vector<FeatureTriggerDto>& triggers) {
    for (const FeatureTriggerDto& config : triggers) {
        if (config.id.empty()) continue;
        // A trigger that fails to build is logged and left out, and the rest are still created. A
        // null from the factory is skipped silently.
        try {
            if (auto trigger = _context.TriggerFactory().CreateTrigger(config))
                _triggers.Add(std::move(trigger));
        } catch (...) {
            Logging::UnhandledException(Logger(), engine::Error::current(), "CreateTrigger");
        }
    }
}

void FeatureCampaign<>::SetSegments(std::vector<std::int32_t> segments, Segments::SegmentLogicGate gate) {
    _segments = std::move(segments);
    _segmentsGate = gate;
}

// For an inactive campaign _activateTime holds the moment it was deactivated, so the cooldown runs
// from the end of the last activation. Deactivated at 12:00 with a cooldown of 3600 seconds, it
// passes again from 13:00.
bool FeatureCampaign<>::Filter(DateTime now) const {
    return IsItsTime(now) && now >= engine::PastTime(_activateTime) + _cooldown;
}

// An active campaign with a duration ends by its own clock, whatever _endTime says: activated at
// 10:00 with 1800 seconds, it ends at 10:30. Without a duration, or while inactive, the scheduled
// end applies.
DateTime FeatureCampaign<>::EndOfActivation() const {
    return _isActive && _duration != TimeSpan::zero() ? engine::PastTime(_activateTime) + _duration
                                                      : _endTime;
}

bool FeatureCampaign<>::IsExpired() const {
    return EndOfActivation() <= engine::utcNow();
}

TimeSpan FeatureCampaign<>::TimeLeft() const {
    return _isActive && !IsExpired() ? EndOfActivation() - engine::utcNow() : TimeSpan::zero();
}

bool FeatureCampaign<>::CheckExpired(const char* methodName) const {
    if (!IsExpired()) return false;
    Logging::Log(Logger(), LogLevel::Warning, {},
                 "{MethodName} called on an expired campaign: '{CampaignName}' ({CampaignId})", methodName,
                 _name, _id);
    return true;
}

void FeatureCampaign<>::MarkActive(DateTime now) {
    _isActive = true;
    _activateTime = now;
    Logging::Log(Logger(), LogLevel::Information, {}, "Campaign '{CampaignName}' ({CampaignId}) activated",
                 _name, _id);
}

void FeatureCampaign<>::MarkInactive(DateTime now) {
    Logging::Log(Logger(), LogLevel::Information, {}, "Campaign '{CampaignName}' ({CampaignId}) deactivated",
                 _name, _id);
    // Overwrites the activation time with the end time, which is what Filter measures the cooldown
    // from.
    _activateTime = now;
    _isActive = false;
}

bool FeatureCampaign<>::TryActivate(DateTime now) {
    if (!CanActivate(now)) return false;
    SetActive(now);
    return true;
}

bool FeatureCampaign<>::TryDeactivate(DateTime now) {
    if (!CanDeactivate(now)) return false;
    ResetActive(now);
    return true;
}

void FeatureCampaign<>::SetActive(DateTime now) {
    MarkActive(now);
    OnActivate(now);
}

// Resumes a campaign saved as active. It passes the saved activation time to SetActive, so a
// duration goes on from where it began instead of starting over. CanActivate is not asked, and a
// start time in the future only logs a warning.
void FeatureCampaign<>::GoOnActive(DateTime now, std::int64_t activatedAt) {
    if (now < _startTime) {
        Logging::Log(
            Logger(), LogLevel::Warning, {},
            "Campaign '{CampaignName}' ({CampaignId}) is saved as active, but it is scheduled to start in "
            "future ({StartTime})",
            _name, _id, _startTime.toUnixSeconds());
    }
    SetActive(DateTimeUtility::FromUnixTimestamp(activatedAt, now));
}

// OnDeactivate runs first, so the hook still sees the campaign as active with its activation time
// intact.
void FeatureCampaign<>::ResetActive(DateTime now) {
    OnDeactivate(now);
    MarkInactive(now);
}

void FeatureCampaign<>::Reset() {
    _isActive = false;
    _activateTime = DateTime::min();
    _triggers.Reset();
    OnReset();
}

void FeatureCampaign<>::OnActivate(DateTime) {
    for (const auto& trigger : _triggers) {
        try {
            trigger->Activate(_context);
        } catch (...) {
            Logging::UnhandledException(Logger(), engine::Error::current(), "Activate");
        }
    }
}

void FeatureCampaign<>::OnDeactivate(DateTime) {
    _triggers.Reset();
}

std::string FeatureCampaign<>::ToString() const {
    return "{" + (_name.empty() ? "Noname" : _name) + " (" + std::to_string(_id) + "), " +
           (_isActive ? "Active" : "Inactive") + "}";
}

// Returns false when the call threw. The error is logged here and goes no further, so callers can
// carry on with their remaining steps.
template <class Call>
bool CampaignSelection::Guarded(const char* name, Call call) {
    try {
        call();
        return true;
    } catch (...) {
        Logging::UnhandledException(CampaignLogger(), engine::Error::current(), name);
        return false;
    }
}

void CampaignSelection::ResetCampaigns() {
    for (const auto& campaign : _campaigns) Guarded("Reset", [&] { campaign->Reset(); });
}

std::vector<AnyCampaign*> CampaignSelection::CandidatesAt(DateTime now) const {
    return Segments::FilterMany(
        AllCampaigns(), *PlayerSegments(),
        Segments::ItemTest<AnyCampaign>([now](const AnyCampaign& c) { return c.Filter(now); }));
}

// The campaign is marked active before either hook, so both see it active, and it stays active
// even if they throw. Started comes before OnActivate, which by default activates the triggers.
void CampaignSelection::Begin(AnyCampaign& campaign, DateTime now) {
    campaign.MarkActive(now);
    Guarded("OnCampaignStarted", [&] { Started(campaign); });
    Guarded("OnActivate", [&] { campaign.OnActivate(now); });
}

// Mirrors Begin: both hooks run while the campaign still counts as active, and MarkInactive comes
// last to stamp the end time.
void CampaignSelection::End(AnyCampaign& campaign, DateTime now) {
    Guarded("OnDeactivate", [&] { campaign.OnDeactivate(now); });
    Guarded("OnCampaignCompleted", [&] { Completed(campaign); });
    campaign.MarkInactive(now);
}

bool CampaignSelection::SelectAnew(DateTime now, AnyCampaign*& current) {
    bool changed = false;
    if (current && current->CanDeactivate(now)) {
        // The pointer is cleared before End runs, so hooks that look at the current campaign find
        // none. Ending before Candidates is called also means the cooldown of this campaign
        // already counts from now.
        End(*std::exchange(current, nullptr), now);
        changed = true;
    }
    for (AnyCampaign* candidate : Candidates(now)) {
        if (!candidate->CanActivate(now)) continue;
        current = candidate;
        Begin(*candidate, now);
        return true;
    }
    return changed;
}

// Treats the order of the candidates as their rank. With A, B, C and B current, only A can take
// over; if A cannot activate, the loop reaches B and nothing changes. A current campaign that is
// no longer among the candidates gives way to the first that can activate, or ends with no
// successor.
bool CampaignSelection::SelectBetter(DateTime now, AnyCampaign*& current) {
    if (!current) return SelectAnew(now, current);
    if (!current->CanDeactivate(now)) return false;
    for (AnyCampaign* candidate : Candidates(now)) {
        if (candidate == current) return false;
        if (!candidate->CanActivate(now)) continue;
        End(*std::exchange(current, candidate), now);
        Begin(*candidate, now);
        return true;
    }
    End(*std::exchange(current, nullptr), now);
    return true;
}

bool CampaignSelection::SelectAll(DateTime now, std::vector<AnyCampaign*>& current) {
    bool changed = false;
    std::erase_if(current, [&](AnyCampaign* campaign) {
        bool ended = false;
        // If TryDeactivate throws, ended stays false and the campaign keeps its place in the list.
        Guarded("TryDeactivate", [&] { ended = campaign->TryDeactivate(now); });
        if (ended) Guarded("OnCampaignCompleted", [&] { Completed(*campaign); });
        changed |= ended;
        return ended;
    });
    for (AnyCampaign* candidate : Candidates(now)) {
        bool began = false;
        Guarded("TryActivate", [&] { began = candidate->TryActivate(now); });
        if (!began) continue;
        Guarded("OnCampaignStarted", [&] { Started(*candidate); });
        current.push_back(candidate);
        changed = true;
    }
    return changed;
}

}  // namespace Kestrova::Features
