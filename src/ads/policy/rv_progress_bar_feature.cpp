/*
 * Counts the rewarded videos of a UTC day and pays the active campaign's reward once when its goal
 * is reached. Completed videos arrive as messages and go through OnVideoWatched, which starts a
 * new day if needed, counts, reports, saves and tells the listeners. The player collects with
 * TryGetReward; what he leaves is paid late by HandOver, either when BeginDay notices midnight in
 * a running game or when FetchAsync loads the state of an earlier day. Untaken is the one place
 * that decides whether something is owed, so collecting, saving and late payment agree.
 */
#include "ads/policy/rv_progress_bar_feature.h"

#include <algorithm>
#include <utility>

#include "ads/policy/ad_network.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "host/api/messages.h"
#include "player/api/late_rewards.h"
#include "player/api/payout.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RvProgressBarCampaignDto) {
    FIELD(rvg);
    FIELD(r);
    FIELD(wbe);
    FIELD(cdt);
}
ENGINE_DESCRIBE(RvProgressBarConfig) {
    FIELD(c);
    MARK("tag", "rvProgressBar");
}
ENGINE_DESCRIBE(RvProgressBarState) {
    FIELD(c);
    FIELD(lc);
    FIELD(rc);
    FIELD(d);
    FIELD(rvd);
    FIELD(ow);
}

RvProgressBarFeature::RvProgressBarFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("RvProgressBarFeature")) {}

engine::Task<void> RvProgressBarFeature::InitializeAsync(std::shared_ptr<const RvProgressBarConfig> config,
                                                         engine::CancelToken) {
    // Without a config there are no campaigns. Videos are counted all the same, but nothing is
    // reported or owed.
    for (const auto& record : config ? config->c : std::vector<RvProgressBarCampaignDto>())
        _campaigns.push_back(std::make_unique<RvProgressBarCampaign>(*this, record));
    _videoCompleted = Messaging::Messenger::Default().Register<RewardedVideoCompletedMessage>(
        [this](const RewardedVideoCompletedMessage& message) {
            if (message.ShouldReward) OnVideoWatched(message.Placement);
        });
    return engine::doneTask();
}

engine::Task<void> RvProgressBarFeature::FetchAsync(std::optional<RvProgressBarState> state,
                                                    engine::CancelToken) {
    const RvProgressBarState saved = state.value_or(RvProgressBarState());
    _day = engine::utcNow().date();
    // A new player's state has 0 here and so counts as another day, with an empty bundle to hand
    // over.
    const bool isToday = saved.d > 0 && engine::DateTime::fromUnixSeconds(saved.d).date() == _day;
    _rvWatchedToday = isToday ? saved.c : 0;
    _rewardClaimedToday = isToday && saved.rc;
    _rvLastShownCount = 0;
    _lastRvTime = saved.rvd > 0 ? engine::DateTime::fromUnixSeconds(saved.rvd) : engine::DateTime::min();
    // Paid from the saved bundle and not worked out anew, because the campaign that it was earned
    // in may have ended or changed since. The counters are already reset here, as HandOver saves.
    if (!isToday) HandOver(saved.ow);
    return engine::doneTask();
}

std::optional<RvProgressBarState> RvProgressBarFeature::GetFeatureState() {
    RvProgressBarState state;
    state.c = _rvWatchedToday;
    state.lc = _rvLastShownCount;
    state.rc = _rewardClaimedToday;
    state.d = _day.toUnixSeconds();
    state.rvd = _lastRvTime == engine::DateTime::min() ? 0 : _lastRvTime.toUnixSeconds();
    // Keeps the reward itself with the state, so that a later start can pay it without the
    // campaign.
    state.ow = Untaken();
    return state;
}

const RvProgressBarCampaign* RvProgressBarFeature::TryGetActiveCampaign() const {
    if (!IsInitializedAndEnabled()) return nullptr;
    const Segments::ItemTest<RvProgressBarCampaign> isRunning = [now =
                                                                     engine::utcNow()](const auto& campaign) {
        // A campaign whose reward contains NoAds is passed over where there is no ad network,
        // since there would be no ads to remove.
        const bool givesSomething = HasAdNetwork() || !campaign.Reward().Contains(SkuId::NoAds);
        return givesSomething && campaign.Filter(now);
    };
    return Segments::FilterOne(_campaigns, *Context().SegmentQueryable.Query(), isRunning);
}

// Empty unless a campaign is active, its goal is reached and the reward wasn't collected. It reads
// the current counters, so it must be asked before they are reset.
SkuBundle RvProgressBarFeature::Untaken() const {
    const RvProgressBarCampaign* campaign = TryGetActiveCampaign();
    const bool isFull = campaign && _rvWatchedToday >= campaign->RvWatchGoal();
    return isFull && !_rewardClaimedToday ? campaign->Reward() : SkuBundle();
}

void RvProgressBarFeature::HandOver(const SkuBundle& earned) {
    if (earned.IsEmpty()) return;
    PayLate(Player(), {"rv_progress_bar.title", "Videos of the day", earned}, {Tag(), Tag()});
    SaveFeatureState();
}

void RvProgressBarFeature::BeginDay() {
    const engine::DateTime today = engine::utcNow().date();
    // `_day` moves on at once, so a second call on the same day ends here and can't pay twice.
    if (std::exchange(_day, today) == today) return;
    // The order matters: the bundle is taken from the old counters, then these are cleared, and
    // then HandOver saves. Saved before the reset, the state would still name the reward as owed
    // and it could be paid again.
    const SkuBundle untaken = Untaken();
    _rvWatchedToday = _rvLastShownCount = 0;
    _rewardClaimedToday = false;
    HandOver(untaken);
}

void RvProgressBarFeature::OnVideoWatched(const std::string& placement) {
    // Must come before the count, so that the first video after midnight is number 1 of the new
    // day and not one more of the old.
    BeginDay();
    ++_rvWatchedToday;
    const RvProgressBarCampaign* campaign = TryGetActiveCampaign();
    // With a goal of 3, videos 1 to 3 are reported and the last has `is_last_step` set. A fourth
    // still raises the count but sends no event and doesn't call Progressed.
    if (campaign && _rvWatchedToday <= campaign->RvWatchGoal()) SendProgress(*campaign, placement);
    // The time is kept for videos from the bar's own button; those from elsewhere don't touch it.
    if (placement == "RvProgressBar") _lastRvTime = engine::utcNow();
    SaveFeatureState();
    RaiseChanged();
    if (campaign && _rvWatchedToday <= campaign->RvWatchGoal() && Progressed) Progressed(placement);
}

void RvProgressBarFeature::SendProgress(const RvProgressBarCampaign& campaign, const std::string& placement) {
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "rv_progress_bar");
    AddGameFunnel(event, &Context().AppInfo)
        .AddFunnel(std::make_shared<Tracking::Funnel>())
        .AddParameter("campaign_id", campaign.Id())
        .AddParameter("goal", campaign.RvWatchGoal())
        .AddParameter("step", _rvWatchedToday)
        .AddParameter("is_last_step", _rvWatchedToday == campaign.RvWatchGoal())
        .AddParameter("placement", placement)
        .Send();
}

std::optional<SkuBundle> RvProgressBarFeature::TryGetReward(const Tracking::FunnelPtr& funnel) {
    const SkuBundle untaken = Untaken();
    if (untaken.IsEmpty()) return {};
    const SkuBundle reward = untaken.Filtered();
    // A failed payment leaves the reward unclaimed, so the player can try again. The flag is set
    // and saved after the payment went through, and the caller gets the filtered bundle that was
    // paid.
    if (Pay(Inventory(), reward, {Tag(), Tag(), funnel}) == Payout::Failed) return {};
    _rewardClaimedToday = true;
    SaveFeatureState();
    return reward;
}

void RvProgressBarFeature::CurrentProgressShown() {
    _rvLastShownCount = _rvWatchedToday;
    SaveFeatureState();
}

}  // namespace Kestrova::Tillwick
