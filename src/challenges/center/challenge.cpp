/*
 * Links one configured challenge to the campaign that lists it and the feature that hears of its
 * events. The constructor takes the goal and the time rules; Initialize must follow before a
 * start, progress or a collected reward, since those steps use the feature and campaign pointers
 * without a test. Starts, progress and completion arrive through the overridden hooks and are
 * passed on. ResetState and GetSerializableState carry progress, times and marks between the
 * challenge and its saved record.
 */
#include "challenges/center/challenge.h"

#include <algorithm>

#include "challenges/center/challenge_center_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"

namespace Kestrova::ChallengeCenter {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(ChallengeCenterChallengeDto) {
    FIELD(id);
    FIELD(gId);
    FIELD(w);
    FIELD(c);
    FIELD(x);
    FIELD(minx);
    FIELD(maxx);
    FIELD(y);
    FIELD(buhpm);
    FIELD(bup);
    FIELD(ttc);
    FIELD(ctaurl);
    FIELD(isskip);
    FIELD(ld);
    FIELD(ci);
    FIELD(bid);
    FIELD(r);
}
ENGINE_DESCRIBE(ChallengeCenterChallengeState) {
    FIELD(n);
    FIELD(p);
    FIELD(pp);
    FIELD(st);
    FIELD(et);
    FIELD(rc);
    FIELD(ccs);
    FIELD(d);
}

namespace {

DateTime TimeOf(std::int64_t unixSeconds) {
    return unixSeconds > 0 ? DateTime::fromUnixSeconds(unixSeconds) : DateTime::min();
}

// The inverse of TimeOf: DateTime::min(), which stands for no time, is written as 0, and so is
// anything before 1970.
std::int64_t SecondsOf(DateTime time) {
    return time == DateTime::min() ? 0 : std::max<std::int64_t>(0, time.toUnixSeconds());
}

}  // namespace

ChallengeCenterChallenge::ChallengeCenterChallenge(const ChallengeCenterChallengeDto& config,
                                                   std::int32_t maxProgress, Rules rules)
    : FeatureChallenge(config.id), _config(config), _rules(std::move(rules)) {
    constexpr int day = 86400;
    // A daily challenge without a cool-down waits a day: c = 0 gives 86400. A general one with c =
    // 0 stays at 0, so once collected it counts as over.
    const int cooldown = IsDaily() && config.c < 1 ? day : config.c;
    SetRepeatable(cooldown > 0 || _rules.IsRepeatable);
    SetCooldown(TimeSpan::fromSeconds(std::max(0, cooldown)));
    SetTimeout(TimeSpan::fromSeconds(config.ttc));
    SetMaxProgress(maxProgress);
    SetCtaDeeplink(config.ctaurl);
    SetCtaImagePath(config.ci);
    SetDescription(config.ld.sl, config.ld.s);
}

void ChallengeCenterChallenge::Initialize(ChallengeCenterFeature& feature, ChallengeCenterCampaign& campaign,
                                          int index) {
    _feature = &feature;
    _campaign = &campaign;
    _index = index;
    // Record 3 with id WinXLevels in the Daily group becomes 3WinXLevelsDaily. Saved states are
    // found by this text, so moving records about in the config parts them from their saves.
    _uniqueId = std::to_string(index) + _config.id + engine::enumName(_config.gId);
    SetContext(&feature.Owner());
}

std::string ChallengeCenterChallenge::GetDescription(const std::string& key, const std::string& text) const {
    return key.empty() ? text : Localized(key, text);
}

// Fills in the goal in force, which may differ from x in the config when it follows a habit.
std::string ChallengeCenterChallenge::Text() const {
    return engine::formatShown(Description(), {MaxProgress()});
}

void ChallengeCenterChallenge::SetProgressViewed() {
    if (_lastSeenProgress == Progress()) return;
    _lastSeenProgress = Progress();
    _feature->NoteSeen();
}

std::optional<SkuBundle> ChallengeCenterChallenge::TryCollectReward(const FunnelPtr& funnel) {
    return _campaign->TryCollectChallengeReward(*this, funnel);
}

bool ChallengeCenterChallenge::CheckValid() const {
    return FeatureChallenge::CheckValid() && (!_rules.IsValid || _rules.IsValid(*this));
}

bool ChallengeCenterChallenge::CanStart(DateTime now) const {
    // A reward that waits isn't given up for another round.
    return !CanCollectReward() && CanBeMet() && (!_rules.MayStart || _rules.MayStart(*this)) &&
           FeatureChallenge::CanStart(now);
}

void ChallengeCenterChallenge::OnStart(DateTime, const FunnelPtr& funnel) {
    // Cleared before the feature is told, so that it sees a fresh round. IsAppearAfterSkip is left
    // alone, as the campaign sets it just before the start.
    _collected = IsSkipped = false;
    _lastSeenProgress = 0;
    _feature->ChallengeActivated(*this, funnel);
}

void ChallengeCenterChallenge::OnProgressChanged(DateTime, const FunnelPtr& funnel) {
    // The campaign goes first, so that its count of completed daily challenges is up to date when
    // the feature hears of the progress.
    _campaign->ChallengeProgressChanged(*this);
    _feature->ChallengeProgressChanged(*this, funnel);
}

void ChallengeCenterChallenge::OnCompleted(DateTime, const FunnelPtr& funnel) {
    _feature->ChallengeCompleted(*this, funnel);
}

void ChallengeCenterChallenge::OnReset() {
    _lastSeenProgress = 0;
    _collected = false;
}

void ChallengeCenterChallenge::Advance(std::int32_t amount, const FunnelPtr& funnel) {
    if (TryAddProgress(amount, funnel)) return;
    Logging::Log(_feature->Logger(), Logging::LogLevel::Warning, {},
                 "Failed to update progress of the challenge '{Challenge}'", Id());
}

void ChallengeCenterChallenge::ResetState(const ChallengeCenterChallengeState& state) {
    // The goal may have shrunk since the save: 12 saved steps under a goal of 10 become 10.
    SetState(std::clamp(state.p, 0, MaxProgress()), TimeOf(state.st), TimeOf(state.et));
    _lastSeenProgress = state.pp;
    _collected = state.rc;
    // One that was skipped waits although its kind doesn't.
    if (Cooldown() <= TimeSpan::zero() && state.ccs > 0)
        SetCooldown(TimeSpan::fromSeconds(static_cast<double>(state.ccs)));
    _data = state.d;
}

ChallengeCenterChallengeState ChallengeCenterChallenge::GetSerializableState() const {
    ChallengeCenterChallengeState state;
    state.n = _uniqueId;
    state.p = Progress();
    state.pp = _lastSeenProgress;
    state.st = SecondsOf(StartTime());
    state.et = SecondsOf(EndTime());
    state.rc = _collected;
    // Fractions are dropped: a cool-down of 90.7 seconds is saved as 90.
    state.ccs = Cooldown().ticks() / TimeSpan::ticksPerSecond;
    state.d = _data;
    return state;
}

}  // namespace Kestrova::ChallengeCenter
