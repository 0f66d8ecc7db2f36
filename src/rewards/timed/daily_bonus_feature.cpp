/*
 * Runs a seven-day bonus calendar: the campaign class ties the configured days to a
 * RewardCalendar, and the feature creates campaigns, saves and restores their state and passes
 * their events on as messages. A saved state comes in through FetchAsync, which first brings old
 * saves into the present form, and reaches the calendar through TryDeserialize; Serialize goes the
 * opposite way. The cheats act on the same campaign and calendar, so their changes are announced
 * like ordinary ones.
 */
#include "rewards/timed/daily_bonus_feature.h"

#include <algorithm>

#include "data/api/url_resolver.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(DailyBonusRewardDto) {
    FIELD(r);
    FIELD(burl);
}
ENGINE_DESCRIBE(DailyBonusCampaignDto) {
    FIELD(r);
}
ENGINE_DESCRIBE(DailyBonusConfig) {
    FIELD(c);
    MARK("tag", "daily_bonus");
}
ENGINE_DESCRIBE(DailyBonusState) {
    FIELD(d);
    FIELD(ts);
    FIELD(cd);
    FIELD(id);
}

DailyBonusCampaign::DailyBonusCampaign(DailyBonusFeature& feature, const DailyBonusCampaignDto& config)
    : CalendarCampaign(feature, config, {.Days = Days, .MayMiss = 1}) {
    // A day without a picture still adds its empty string, so that an index in this list remains
    // the index of the day.
    for (const DailyBonusRewardDto& day : config.r) _imageUrls.push_back(day.burl);
}

// Days count from 0 here, and one outside the list gets the nearest picture: with seven entries,
// day 9 uses index 6 and day -1 index 0. No value means that the caller has to use a picture of
// its own.
std::optional<std::string> DailyBonusCampaign::GetRewardBundleImageUrl(int day) const {
    if (_imageUrls.empty()) return std::nullopt;
    const auto index = static_cast<std::size_t>(std::clamp(day, 0, static_cast<int>(_imageUrls.size()) - 1));
    if (_imageUrls[index].empty()) return std::nullopt;
    return UrlResolver().Resolve(_imageUrls[index]);
}

void DailyBonusCampaign::SetActiveDayIndex(int day) {
    _calendar.Open(engine::utcNow(), day);
    // Comes after the change to the calendar, because it reports the state that results from it.
    TellReadyOrCountdown();
}

void DailyBonusCampaign::SetRewardTimer(TimeSpan countdown) {
    _calendar.SetCountdown(engine::utcNow(), countdown);
    TellReadyOrCountdown();
}

void DailyBonusCampaign::Serialize(DailyBonusState& state) const {
    // The base part goes first, then the calendar writes its three fields: day, time and days
    // taken.
    FeatureCampaign::Serialize(state);
    _calendar.Save(state.d, state.ts, state.cd);
}

bool DailyBonusCampaign::TryDeserialize(DateTime now, const DailyBonusState& state) {
    return _calendar.Restore(now, state.d, state.ts, state.cd);
}

bool DailyBonusCampaign::IsGoingOn(DateTime now, const DailyBonusState& state) const {
    // Restore changes the calendar it is called on, so the question is put to a copy. The running
    // campaign keeps its own progress, whatever the saved state says.
    RewardCalendar calendar = _calendar;
    return IsItsTime(now) && calendar.Restore(now, state.d, state.ts, state.cd);
}

void DailyBonusCheats::SetActiveDay(int day) {
    if (DailyBonusCampaign* campaign = _feature.TryGetCampaign()) {
        // People count the days from 1, the calendar from 0. An input of 3 becomes index 2, while
        // 0 is raised to day 1 and 10 lowered to day 7, giving indexes 0 and 6.
        campaign->SetActiveDayIndex(std::clamp(day, 1, DailyBonusCampaign::Days) - 1);
    }
}

void DailyBonusCheats::SetNextRewardTimerMinutes(int minutes) {
    if (DailyBonusCampaign* campaign = _feature.TryGetCampaign()) {
        campaign->SetRewardTimer(TimeSpan::fromMinutes(minutes));
    }
}

DailyBonusFeature::DailyBonusFeature(Features::FeatureContext& context,
                                     std::shared_ptr<IDailyBonusAnalytics> analytics)
    : TimedRewardFeature(
          context, {.Tag = "DailyBonus", .SerializationKey = "SevenDaysBonus", .ContentKey = "DailyBonus"},
          5000),
      AnalyticsAdapter(std::move(analytics)) {}

std::unique_ptr<DailyBonusCampaign> DailyBonusFeature::CreateCampaign(const DailyBonusCampaignDto& config) {
    return std::make_unique<DailyBonusCampaign>(*this, config);
}

std::optional<DailyBonusState> DailyBonusFeature::GetSerializableState() {
    // Without an active campaign there is no state to hand out.
    if (const DailyBonusCampaign* campaign = ActiveCampaign()) return campaign->GetSerializableState();
    return std::nullopt;
}

void DailyBonusFeature::StartAnew() {
    SetPresentAside();
    StartNewCampaign();
}

// Each row of days counts as one: whoever has missed too many by a wrong clock goes on with his row afterwards.
Features::SavedCampaign DailyBonusFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<DailyBonusState>(state);
    // A save that names no campaign yields an empty answer. That includes the old saves which
    // FetchAsync converts, as the conversion isn't done here.
    if (!saved || saved->cid <= 0) return {};
    const DailyBonusCampaign* campaign = GetCampaign(saved->cid);
    // The campaign may be gone from the configuration, so the pointer is tested before IsGoingOn.
    // The last value is true when the latest reward was taken later than the present time, which
    // happens if the clock was ahead then or has been set back since.
    return {
        saved->cid, campaign && campaign->IsGoingOn(Now(), *saved), {}, saved->ts > Now().toUnixSeconds()};
}

engine::Task<void> DailyBonusFeature::FetchAsync(std::optional<DailyBonusState> state,
                                                 engine::CancelToken token) {
    // Saves from before there were campaigns name none, and count time in ticks.
    if (state && state->cid <= 0 && state->id >= 0) {
        // An old save is known by a missing cid together with an id of 0 or more. Its time must be
        // turned into seconds before the base class sees it, since the calendar compares it with
        // Unix seconds.
        state->ts = DateTime(state->ts).toUnixSeconds();
        const auto campaigns = FilterCampaigns(Now());
        // The old progress goes to the first campaign that passes the filter now. If there is
        // none, cid stays unset.
        if (!campaigns.empty()) state->cid = campaigns.front()->Id();
    }
    return TimedRewardFeature::FetchAsync(std::move(state), std::move(token));
}

void DailyBonusFeature::OnCountdownStarted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCountdownStartedMessage(campaign));
}

void DailyBonusFeature::OnReady(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusReadyMessage(campaign));
}

void DailyBonusFeature::OnCollected(DailyBonusCampaign& campaign, const SkuBundle& reward, int daysStreak,
                                    const FunnelPtr& funnel) {
    Messenger().Send(DailyBonusCollectedMessage(campaign, reward, funnel));
    // The adapter is optional, and the constructor's default leaves it empty, whereas the message
    // is sent in either case.
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignRewardCollected(campaign, reward, daysStreak, funnel);
}

void DailyBonusFeature::OnCampaignStarted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCampaignStartedMessage(campaign));
}

void DailyBonusFeature::OnCampaignCompleted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCampaignCompletedMessage(campaign));
}

}  // namespace Kestrova::Tillwick
