/*
 * Runs a row of timed gifts: one cube counts down, waits to be collected, and then the next one
 * starts. The campaign owns the cubes and picks the active one in BeginNextCube, while each cube
 * compares its own end with the clock. No timer fires here: a cube is completed by the first
 * CountdownTimer call after its end, which may come from Check, Serialize or a view. A save keeps
 * the seconds left, so TryDeserialize has to run before OnActivate, which starts the clock again
 * from them.
 */
#include "rewards/festival/playtime_festival_feature.h"

#include <algorithm>
#include <cmath>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"

namespace Kestrova::PlaytimeFestival {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(PlaytimeFestivalCubeDto) {
    FIELD(dt);
    FIELD(mint);
    FIELD(maxt);
    FIELD(bupft);
    FIELD(stba);
    FIELD(stbv);
    FIELD(stbc);
    FIELD(stcp);
    FIELD(rvstecpm);
    FIELD(cdurl);
    FIELD(r);
}
ENGINE_DESCRIBE(PlaytimeFestivalCampaignDto) {
    FIELD(liurl);
    FIELD(hurl);
    FIELD(biup);
    FIELD(cubes);
}
ENGINE_DESCRIBE(PlaytimeFestivalConfig) {
    FIELD(c);
    MARK("tag", "playtime_festival");
}
ENGINE_DESCRIBE(PlaytimeFestivalCampaignState) {
    FIELD(acid);
    FIELD(ts);
    // Here the moment when the cooldown ends, in Unix seconds, 0 for none; in the cube config the
    // same name is its length.
    FIELD(stbc);
    FIELD(lccid);
    FIELD(colc);
    FIELD(ow);
}
ENGINE_DESCRIBE(PlaytimeFestivalState) {
    FIELD(c);
}

// The cubes -------------------------------------------------------------------------------------------------------------

PlaytimeFestivalCube::PlaytimeFestivalCube(PlaytimeFestivalCampaign& campaign, int ordinal,
                                           const PlaytimeFestivalCubeDto& config, double habit)
    : OrdinalId(ordinal), _campaign(campaign), _config(config), _habit(habit), _cubeTime(DefaultCubeTime()) {
    // With a known habit the cube takes a share of the playing time expected until the end: 10
    // days, 30 minutes a day and 20 percent give 10 * 30 * 20 / 100 * 60 = 3600 seconds. Otherwise
    // the default time stays.
    if (habit > 0) {
        const double daysLeft = (campaign.EndTime() - engine::utcNow()).totalDays();
        const double seconds = daysLeft * habit * config.bupft / 100 * 60;
        const double least = config.mint, most = config.maxt;
        // With bounds of 600 and 1800 those 3600 seconds become 1800. A negative result, when the
        // end has passed, becomes the least time.
        _cubeTime = TimeSpan::fromSeconds(std::floor(seconds < least ? least : std::min(seconds, most)));
    }
    _remaining = _cubeTime;
}

std::string PlaytimeFestivalCube::DesignUrl() const {
    return _campaign.UrlResolver().Resolve(_config.cdurl);
}

// _remaining keeps the value it has here and is not counted down; the time left follows from
// _nextCollect and the clock.
void PlaytimeFestivalCube::Activate(DateTime now) {
    _isActive = true;
    _nextCollect = now + _remaining;
}

// Expects a cube that was activated, since _nextCollect gets its value there. With 600 seconds
// from 12:00 the end is 12:10; if the clock goes back to 11:00, the minimum moves the end to 11:10
// instead of leaving 70 minutes.
TimeSpan PlaytimeFestivalCube::CountdownTimer() {
    const DateTime now = engine::utcNow();
    if (_isCompleted) return TimeSpan::zero();
    // Not longer than at its start, also when the clock has been put back.
    _nextCollect = std::min(_nextCollect, now + _remaining);
    if (_nextCollect > now) return _nextCollect - now;
    // Set before the message goes out, like _lastCompletedCube, so that a listener who asks for
    // the time or the reward finds the cube finished. The exchange below keeps the end from being
    // told twice.
    _isCompleted = true;
    if (std::exchange(_isActive, false)) {
        _campaign._lastCompletedCube = this;
        _campaign._feature.OnCubeTimeEnded(_campaign, *this);
    }
    return TimeSpan::zero();
}

// An end further off than one whole cooldown does not count, so a clock put back cannot lock the
// button for long: with 60 seconds and an end at 12:01, the button is free at 11:00.
bool PlaytimeFestivalCube::IsSkipTimeButtonOnCooldown() const {
    const DateTime now = engine::utcNow();
    return _skipCooldownEnd > now && _skipCooldownEnd <= now + TimeSpan::fromSeconds(_config.stbc);
}

// CountdownTimer is asked first because it also completes a cube whose time has just run out. The
// cooldown is not tested here; the popup does that before it calls.
bool PlaytimeFestivalCube::SkipTime(bool isByVideo) {
    const DateTime now = engine::utcNow();
    if (CountdownTimer() <= TimeSpan::zero()) return false;
    // May fall below zero: 50 seconds left and a cut of 60 give -10, and the next CountdownTimer
    // completes the cube. _remaining has to shrink too, or a clock put back would return the time
    // that was cut.
    _remaining = _nextCollect - now - SkipTimeValue();
    _nextCollect = now + _remaining;
    if (_config.stbc > 0) _skipCooldownEnd = now + TimeSpan::fromSeconds(_config.stbc);
    auto& feature = _campaign._feature;
    feature.Tell("SendCubeTimeSkipped", [&] {
        feature.AnalyticsAdapter.SendCubeTimeSkipped(_campaign, *this, static_cast<int>(_config.stbv),
                                                     isByVideo, std::make_shared<Tracking::Funnel>());
    });
    return true;
}

// The campaign ----------------------------------------------------------------------------------------------------------

static LateReward OfFestival(const SkuBundle& gift) {
    return {"play_time_info.header", "Playtime Festival", gift};
}

PlaytimeFestivalCampaign::PlaytimeFestivalCampaign(PlaytimeFestivalFeature& feature,
                                                   const PlaytimeFestivalCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    const double habit = config.biup.empty() ? 0 : feature.HabitOf(config.biup);
    // The ordinal is the index in _cubes, and Find relies on that. Each cube has its own
    // allocation, so pointers and references to it stay valid while the vector grows.
    for (const PlaytimeFestivalCubeDto& cube : config.cubes) {
        _cubes.push_back(
            std::make_unique<PlaytimeFestivalCube>(*this, static_cast<int>(_cubes.size()), cube, habit));
    }
}

// The ordinals come from a save, and the config may hold fewer cubes by now: one that is missing
// or out of range gives null.
PlaytimeFestivalCube* PlaytimeFestivalCampaign::Find(std::optional<std::int32_t> ordinal) const {
    return ordinal && *ordinal >= 0 && *ordinal < static_cast<int>(_cubes.size())
               ? _cubes[static_cast<std::size_t>(*ordinal)].get()
               : nullptr;
}

std::optional<SkuBundle> PlaytimeFestivalCampaign::TryGetRewardToCollect() const {
    if (!_lastCompletedCube || !_lastCompletedCube->CanCollectReward()) return std::nullopt;
    return _lastCompletedCube->Reward();
}

// Also true for a campaign without cubes.
bool PlaytimeFestivalCampaign::IsCompleted() const {
    return std::ranges::all_of(_cubes, [](const auto& cube) { return cube->IsCollected(); });
}

// Takes the first cube that is not collected. The test for a completed one comes before the test
// for the end, so a gift that is already open can still be collected after EndTime, while no new
// countdown starts then.
void PlaytimeFestivalCampaign::BeginNextCube(DateTime now) {
    const auto next = std::ranges::find_if(_cubes, [](const auto& cube) { return !cube->IsCollected(); });
    _activeCube = next == _cubes.end() ? nullptr : next->get();
    // One that was completed before a restart waits for the player.
    if (!_activeCube || _activeCube->IsCompleted()) return;
    if (now >= EndTime()) {
        _activeCube = nullptr;
        return;
    }
    _activeCube->Activate(now);
    _feature.OnCubeActivated(*this, *_activeCube, _activeCube->_isRestored);
}

std::optional<SkuBundle> PlaytimeFestivalCampaign::TryCollectReward(PlaytimeFestivalCube& cube,
                                                                    const FunnelPtr& funnel) {
    // A second tap may come in the same frame.
    if (!_feature.CheckEnabled(*this, "TryCollectReward") || !cube.CanCollectReward()) return std::nullopt;
    const SkuBundle reward = _feature.ApplyRewardModifiers(cube.Reward(), funnel).Filtered();
    // Marked before the payment, so that a second call during it is refused by CanCollectReward.
    // If the payment fails, the mark is taken back and the gift can be collected later.
    cube._isCollected = true;
    if (!_feature.CollectReward("playtime_festival", reward, funnel, [&] {
            _feature.AnalyticsAdapter.SendCubeRewardCollected(*this, cube, funnel);
        })) {
        cube._isCollected = false;
        return std::nullopt;
    }
    BeginNextCube(engine::utcNow());
    return reward;
}

// Marks the waiting gift as collected without paying for it here, and goes on to the next cube.
void PlaytimeFestivalCampaign::SetReachedTaken() {
    if (!TryGetRewardToCollect()) return;
    _lastCompletedCube->_isCollected = true;
    BeginNextCube(engine::utcNow());
}

void PlaytimeFestivalCampaign::Check(DateTime) {
    if (IsExpired()) return _feature.StartNewCampaign();
    if (IsCompleted()) return;
    // Called for its effect, not its result: this is how a cube ends while no view is reading its
    // time.
    if (_activeCube) _activeCube->CountdownTimer();
    _feature.NoteTime();
}

// The current time is passed on instead of the argument. With an old activation time _nextCollect
// would lie in the past, and a restored cube would complete at the first look.
void PlaytimeFestivalCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    // A restored campaign was activated long ago.
    BeginNextCube(engine::utcNow());
}

// A gift that is open but not taken is handed over when the campaign ends; with none waiting the
// bundle is empty.
void PlaytimeFestivalCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    _feature.HandOver(OfFestival(Untaken()));
}

void PlaytimeFestivalCampaign::OnReset() {
    _activeCube = _lastCompletedCube = nullptr;
    for (const auto& cube : _cubes) {
        cube->_isActive = cube->_isCompleted = cube->_isCollected = cube->_isViewed = cube->_isRestored =
            false;
        cube->_remaining = cube->_cubeTime;
        cube->_skipCooldownEnd = DateTime();
    }
}

void PlaytimeFestivalCampaign::Serialize(PlaytimeFestivalCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    // The active cube has to come first. CountdownTimer can complete it right here, and then the
    // last completed cube and the untaken gift written below already include it.
    if (_activeCube) {
        state.acid = _activeCube->OrdinalId;
        state.ts = static_cast<std::int32_t>(std::nearbyint(_activeCube->CountdownTimer().totalSeconds()));
        const DateTime end = _activeCube->_skipCooldownEnd;
        state.stbc = end == DateTime::min() ? 0 : end.toUnixSeconds();
    }
    if (_lastCompletedCube) state.lccid = _lastCompletedCube->OrdinalId;
    for (const auto& cube : _cubes) {
        if (cube->IsCollected()) state.colc.push_back(cube->OrdinalId);
    }
    state.ow = Untaken();
}

// Collected and completed cubes are marked before the active one is looked at: if that one is
// completed, it waits for the player and gets no countdown. _activeCube is not set here, as
// BeginNextCube finds it again from these marks.
bool PlaytimeFestivalCampaign::TryDeserialize(DateTime now, const PlaytimeFestivalCampaignState& state) {
    if (now >= EndTime()) return false;
    for (const std::int32_t ordinal : state.colc) {
        if (PlaytimeFestivalCube* cube = Find(ordinal)) cube->_isCollected = true;
    }
    if ((_lastCompletedCube = Find(state.lccid))) _lastCompletedCube->_isCompleted = true;
    if (PlaytimeFestivalCube* cube = Find(state.acid); cube && !cube->IsCompleted()) {
        cube->_remaining = TimeSpan::fromSeconds(state.ts.value_or(0));
        cube->_isRestored = true;
        const std::int64_t cooldownEnd = state.stbc.value_or(0);
        cube->_skipCooldownEnd = cooldownEnd > 0 ? DateTime::fromUnixSeconds(cooldownEnd) : DateTime();
    }
    return true;
}

// The feature -----------------------------------------------------------------------------------------------------------

std::string PlaytimeFestivalCubeMessage::ToString() const {
    return ClassName() + "(Campaign=" + Campaign.ToString() + ", Cube=" + std::to_string(Cube.OrdinalId) +
           ")";
}

PlaytimeFestivalFeature::PlaytimeFestivalFeature(Features::FeatureContext& context, Habit habit,
                                                 Analytics::IAnalyticsEventLogger* analytics)
    : TimedRewardFeature(context, {.Tag = "PlaytimeFestival", .ContentKey = "PlaytimeFestival"}, 10000),
      AnalyticsAdapter(analytics),
      _habit(std::move(habit)) {}

// A cube that goes on after a restart is not reported as started again, but listeners still get
// the message.
void PlaytimeFestivalFeature::OnCubeActivated(PlaytimeFestivalCampaign& campaign, PlaytimeFestivalCube& cube,
                                              bool isRestored) {
    Tell("OnCubeActivated", [&] {
        if (!isRestored)
            AnalyticsAdapter.SendCubeStarted(campaign, cube, std::make_shared<Tracking::Funnel>());
        Messenger().Send(PlaytimeFestivalCubeActivatedMessage(campaign, cube));
    });
}

void PlaytimeFestivalFeature::OnCubeTimeEnded(PlaytimeFestivalCampaign& campaign,
                                              PlaytimeFestivalCube& cube) {
    Tell("OnCubeTimeEnded", [&] { Messenger().Send(PlaytimeFestivalCubeTimeEndMessage(campaign, cube)); });
}

// Reads the campaign's id and the gift still owed from the saved text alone, without building a
// campaign. That is why Serialize stores the gift itself and not just the cube's ordinal.
Features::SavedCampaign PlaytimeFestivalFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<PlaytimeFestivalState>(state);
    return saved && saved->c ? Saved(saved->c->cid, OfFestival(saved->c->ow)) : Features::SavedCampaign();
}

std::optional<PlaytimeFestivalState> PlaytimeFestivalFeature::GetSerializableState() {
    if (!ActiveCampaign()) return std::nullopt;
    PlaytimeFestivalState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

// What is reported ------------------------------------------------------------------------------------------------------

namespace {

Analytics::AnalyticsEventBuilder FestivalEvent(Analytics::IAnalyticsEventLogger* analytics, const char* name,
                                               const PlaytimeFestivalCampaign& campaign,
                                               const PlaytimeFestivalCube& cube) {
    // Ordinals are reported from 1 and grouped by seven, like the pages of the popup: ordinal 9 is
    // stage 10 in calendar 2.
    constexpr int week = 7;
    auto event = Analytics::GetEventBuilder(analytics, name);
    event.AddParameter("campaign_id", campaign.Id())
        .AddParameter("stage_ordinal", cube.OrdinalId + 1)
        .AddParameter("calendar_ordinal", cube.OrdinalId / week + 1)
        .AddParameter("stage_value", cube.CubeTimeValue().totalSeconds());
    return event;
}

// The order of the tests decides when limits coincide. With a least and a default time of 600, a
// cube of 600 is "bi_min"; with a least time of 300 it is "bi_default". A default equal to the
// greatest time is also "bi_default", as that test comes before "bi_max".
const char* CalculationType(const PlaytimeFestivalCampaign& campaign, const PlaytimeFestivalCube& cube) {
    const TimeSpan time = cube.CubeTimeValue();
    if (campaign.BiUserParam().empty()) return "no_bi_default";
    if (cube.MinCubeTime() == cube.DefaultCubeTime() && time == cube.DefaultCubeTime()) return "bi_min";
    if (time == cube.DefaultCubeTime()) return "bi_default";
    if (time >= cube.MaxCubeTime()) return "bi_max";
    return time <= cube.MinCubeTime() ? "bi_min" : "bi_calculated";
}

}  // namespace

void PlaytimeFestivalAnalytics::SendIconClicked(const FunnelPtr& funnel) {
    Analytics::GetEventBuilder(_analytics, "icon_clicked")
        .AddParameter("type", "playtime_festival")
        .AddFunnel(funnel)
        .Send();
}

void PlaytimeFestivalAnalytics::SendCubeStarted(const PlaytimeFestivalCampaign& campaign,
                                                const PlaytimeFestivalCube& cube, const FunnelPtr& funnel) {
    FestivalEvent(_analytics, "playtime_festival_started", campaign, cube)
        .AddParameter("cdl", (campaign.EndTime() - engine::utcNow()).totalDays())
        .AddParameter("user_habit", cube.UserBiHabitValue())
        .AddParameter("pct_from_habit", cube.PercentFromTotalHabit())
        .AddParameter("x_param_calculation_type", CalculationType(campaign, cube))
        .AddFunnel(funnel)
        .Send();
}

void PlaytimeFestivalAnalytics::SendCubeRewardCollected(const PlaytimeFestivalCampaign& campaign,
                                                        const PlaytimeFestivalCube& cube,
                                                        const FunnelPtr& funnel) {
    FestivalEvent(_analytics, "playtime_festival_progression", campaign, cube).AddFunnel(funnel).Send();
}

void PlaytimeFestivalAnalytics::SendCubeTimeSkipped(const PlaytimeFestivalCampaign& campaign,
                                                    const PlaytimeFestivalCube& cube, int seconds,
                                                    bool isByVideo, const FunnelPtr& funnel) {
    FestivalEvent(_analytics, "playtime_festival_shortcut", campaign, cube)
        .AddParameter("time_skipped", seconds)
        .AddParameter("skip_type", isByVideo ? "rv" : "coins")
        .AddFunnel(funnel)
        .Send();
}

}  // namespace Kestrova::PlaytimeFestival
