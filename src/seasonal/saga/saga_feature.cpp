/*
 * Keeps the player's level on the saga, runs the trials and pays the rewards for levels.
 * SagaCampaign works out from the feature's counters whether levels are open now, and the
 * feature's OnUpdate drives the campaign's Update, which reports back through OnSagaTrialReady.
 * SetLevel moves the counters on when a level is won, and with them the next trial's countdown.
 * FetchAsync and GetSerializableState carry the same counters from one session to the next.
 * UpdateLevels runs unawaited beside all this and gets the level after the last one won.
 */
#include "seasonal/saga/saga_feature.h"

#include <algorithm>

#include "analytics/api/analytics.h"
#include "core/api/application_messages.h"
#include "data/api/url_resolver.h"
#include "engine/base/patience.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/segment_filtering.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "player/api/payout.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

// A new field needs its line here, in FetchAsync and in GetSerializableState; without one of them
// it is lost between sessions.
ENGINE_DESCRIBE(SagaState) {
    FIELD(lvl);
    FIELD(ted);
    FIELD(tsl);
    FIELD(tc);
    FIELD(ltc);
    FIELD(tpc);
    FIELD(lsto);
}
ENGINE_DESCRIBE(SagaCampaignState) {}

// Trials --------------------------------------------------------------------------------------------------------------

SagaCampaign::SagaCampaign(SagaFeature& feature, const SagaCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {}

// Finds the terms of the trial that comes next or is running. Both ends of a range belong to it:
// with two trials completed the ordinal is 3, and an entry with nf = 2 and nt = 4 fits. Where
// ranges overlap the first wins, and null means that no further trial is planned.
const SagaCampaignTrialAccessDto* SagaCampaign::TrialAccess() const {
    const int ordinal = _feature.CompletedTrialsCount() + 1;
    const auto found = std::ranges::find_if(_config.ta, [&](const SagaCampaignTrialAccessDto& access) {
        return access.nf <= ordinal && ordinal <= access.nt;
    });
    return found == _config.ta.end() ? nullptr : &*found;
}

// 0 when the campaign isn't a trial or no entry covers the next one.
int SagaCampaign::TrialLevelsCount() const {
    const auto* access = IsTrial() ? TrialAccess() : nullptr;
    return access ? access->ul : 0;
}

TimeSpan SagaCampaign::TimeUntilTrialUnlock() const {
    if (!IsTrial()) return TimeSpan::zero();
    const auto* access = TrialAccess();
    if (!access) return TimeSpan::max();
    // Zero or negative once the wait is over. If the last trial ended at 12:00 and ud is 3600,
    // this gives 15 minutes at 12:45 and minus 10 minutes at 13:10.
    return _feature.LastTrialEndTime() + TimeSpan::fromSeconds(access->ud) - engine::utcNow();
}

// A trial needs both the countdown to be over and the player to have reached the unlock level in
// the game itself. Any other campaign is open at once.
bool SagaCampaign::IsSagaLevelsAccessible() const {
    return !IsTrial() ||
           (TimeUntilTrialUnlock() <= TimeSpan::zero() && _feature.PlayerLevel() >= UnlockLevel());
}

bool SagaCampaign::CanActivate(DateTime now) const {
    // A MaxLevel of 0 sets no limit here. With 50, a player at level 49 can still get the
    // campaign, one at level 50 can't.
    return (MaxLevel() == 0 || _feature.Level() < MaxLevel()) && FeatureCampaign::CanActivate(now);
}

void SagaCampaign::Update() {
    // The flag lets one campaign object report a single time, although this runs at every update
    // of the feature.
    if (!IsTrial() || _trialReady || !IsSagaLevelsAccessible()) return;
    _trialReady = true;
    _feature.OnSagaTrialReady(*this);
}

// The saga ------------------------------------------------------------------------------------------------------------

SagaFeature::SagaFeature(Features::FeatureContext& context, std::shared_ptr<LevelBank::ILevelBank> levels,
                         Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, {.Tag = "Saga", .ContentKey = "Saga"}, 10000),
      _levels(std::move(levels)),
      _analytics(analytics) {
    // Levels belong to a language, so a change calls for new ones. A feature that isn't enabled
    // can skip this, as OnEnable asks for them anyway.
    _languageChanged = Messaging::Messenger::Default().Register<LanguageChangedMessage>(
        [this](const LanguageChangedMessage&) {
            if (IsInitializedAndEnabled()) UpdateLevels(this).forget();
        });
}

// The rewards must be built first, since the config is moved into the base call at the end.
engine::Task<void> SagaFeature::InitializeAsync(std::shared_ptr<const SagaConfig> config,
                                                engine::CancelToken token) {
    for (const SagaLevelRewardDto& reward : config->lr)
        _rewards.push_back(std::make_unique<SagaLevelRewardCampaign>(*this, reward));
    // Which knows the subscribers: theirs is another campaign.
    constexpr double longestWait = 10;
    // The wait is bounded, so a slow store can't hold the feature back for long; with no store
    // registered there is none.
    if (const auto* store = AM::Find<IPurchasingApi>())
        co_await engine::waitAtMost(TimeSpan::fromSeconds(longestWait), store->InitTask(), token);
    co_await AbstractFeature::InitializeAsync(std::move(config), std::move(token));
}

engine::Task<void> SagaFeature::FetchAsync(std::optional<SagaState> state, engine::CancelToken token) {
    // A copy, because state itself is moved on to the base class below.
    const SagaState saved = state.value_or(SagaState());
    _level = saved.lvl;
    _trialStartLevel = saved.tsl;
    _playSagaLevelTutorialCompleted = saved.tc;
    _letterWheelTutorialCompleted = saved.ltc;
    _completedTrialsCount = saved.tpc;
    _lastSentTrialStartOrdinal = saved.lsto;
    // With nothing saved the first countdown starts now: if ud is 3600, a new player's first trial
    // opens an hour after the first start and not immediately.
    _lastTrialEndTime = saved.ted > 0 ? DateTime::fromUnixSeconds(saved.ted) : engine::utcNow();
    // Or the first countdown would begin anew at each start.
    if (saved.ted <= 0) SetChangedAndDirty();
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<SagaState> SagaFeature::GetSerializableState() {
    SagaState state;
    state.lvl = _level;
    state.ted = _lastTrialEndTime.toUnixSeconds();
    state.tsl = _trialStartLevel;
    state.tc = _playSagaLevelTutorialCompleted;
    state.ltc = _letterWheelTutorialCompleted;
    state.tpc = _completedTrialsCount;
    state.lsto = _lastSentTrialStartOrdinal;
    return state;
}

void SagaFeature::OnEnable() {
    AbstractFeature::OnEnable();
    UpdateLevels(this).forget();
}

void SagaFeature::OnUpdate() {
    if (ActiveCampaign()) ActiveCampaign()->Update();
}

void SagaFeature::OnSagaTrialReady(const SagaCampaign& campaign) {
    Messenger().Send(SagaTrialReadyMessage(campaign));
    // The message above goes out for every new campaign object, the analytics event once per
    // trial. At first 0 is compared with -1 and the event is sent; after a restart 0 meets 0 and
    // it isn't; once a trial has ended 1 meets 0 and it is sent again.
    if (_lastSentTrialStartOrdinal == _completedTrialsCount) return;
    const int count = campaign.TrialLevelsCount();
    GetEventBuilder(_analytics, "vip_trial_started")
        .AddParameter("duration", count)
        .AddParameter("trial_end_level", _level + count)
        .AddParameter("is_firt_trial", _completedTrialsCount == 0)  // reports know it by this name
        .Send();
    _lastSentTrialStartOrdinal = _completedTrialsCount;
    SetChangedAndDirty();
}

// Negative levels count as 0, and setting the same level again does nothing.
void SagaFeature::SetLevel(int level) {
    level = std::max(level, 0);
    if (level == _level) return;
    // Must precede UpdateLevels, which reads _level to know which level to get.
    _level = level;
    UpdateLevels(this).forget();
    const SagaCampaign* campaign = ActiveCampaign();
    if (campaign && campaign->IsTrial()) {
        // The first level won in a trial marks its start, and 0 means none is running. With three
        // levels and wins of 6, 7 and 8: 6 is stored as the start, 7 gives 8 >= 9 and goes on, 8
        // gives 9 >= 9 and ends the trial.
        if (_trialStartLevel <= 0) {
            _trialStartLevel = _level;
        } else if (_level + 1 >= _trialStartLevel + campaign->TrialLevelsCount()) {
            _trialStartLevel = 0;
            // Starts the next countdown, while the count below moves TrialAccess on to the next
            // trial's terms.
            _lastTrialEndTime = engine::utcNow();
            ++_completedTrialsCount;
            Messenger().Send(SagaTrialReadyMessage(*campaign));
        }
    }
    SetChangedAndDirty();
}

void SagaFeature::SetLetterWheelTutorialCompleted() {
    // Marks the state as changed only the first time, so repeated calls cause no needless saving.
    if (!std::exchange(_letterWheelTutorialCompleted, true)) SetChangedAndDirty();
}

void SagaFeature::SetPlaySagaLevelTutorialCompleted() {
    if (!std::exchange(_playSagaLevelTutorialCompleted, true)) SetChangedAndDirty();
}

std::string SagaFeature::BackgroundUrl() const {
    // An empty path is returned as it is, so the caller can tell that there is no background.
    const std::string path = const_cast<SagaFeature*>(this)->Data().GetString("saga_bg");
    return path.empty() ? path : ContentUrlResolver().Resolve(path);
}

// Static, with the token copied before the wait, because the feature may be destroyed in the
// meantime. Its destructor cancels the token, so the handler must look at life before it touches
// self again.
engine::Task<void> SagaFeature::UpdateLevels(SagaFeature* self) {
    const engine::CancelToken life = self->_life.token();
    try {
        co_await self->_levels->EnsureLevelIsUpToDate(self->Player().Language(), self->_level + 1, life);
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (!life.isCancelled() && !error.isCancelled())
            Logging::Warning(self->Logger(), "Unable to update levels. " + error.message());
    }
}

// Rewards -------------------------------------------------------------------------------------------------------------

const SagaLevelRewardCampaign* SagaFeature::TryGetLevelReward(int level) const {
    // Taken once, so that every reward is judged at the same moment.
    const DateTime now = engine::utcNow();
    const Segments::ItemTest<SagaLevelRewardCampaign> isMeant = [&](const SagaLevelRewardCampaign& reward) {
        return reward.Level == level && reward.Filter(now);
    };
    return Segments::FilterOne(_rewards, *SegmentQueryable().Query(), isMeant);
}

std::optional<SkuBundle> SagaFeature::TryCollectLevelReward(int level, const Tracking::FunnelPtr& funnel) {
    // Only the level won last can be collected, not an earlier one.
    const SagaLevelRewardCampaign* campaign = level == _level ? TryGetLevelReward(level) : nullptr;
    // Payment comes first: unless it ends as Paid, no message is sent and the caller gets nothing.
    if (!campaign || Pay(Inventory(), campaign->Reward, {"saga_level_reward", Tag(), funnel}) != Payout::Paid)
        return std::nullopt;
    const SkuBundle reward = campaign->Reward.Filtered();
    Messenger().Send(SagaLevelRewardCollectedMessage(*campaign, reward, funnel));
    return reward;
}

void SagaFeature::SendIconClicked(const Tracking::FunnelPtr& funnel) {
    GetEventBuilder(_analytics, "icon_clicked").AddParameter("type", "saga").AddFunnel(funnel).Send();
}

}  // namespace Kestrova::Tillwick
