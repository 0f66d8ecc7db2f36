/*
 * Counts the days on which the player is active and opens chests as the count reaches their
 * targets. Check and the loading of a save both go through UpdateActiveDays, which adds at most
 * one day per calendar day. Once the count passes the campaign's duration, a new round starts.
 * Chests that were open but not taken are handed over when a campaign ends, also when that is
 * noticed only on loading. The campaign keeps the count and the highest chest taken, while the
 * feature sends the messages and analytics and converts old weekly saves.
 */
#include "rewards/timed/monthly_rewards_feature.h"

#include <algorithm>
#include <utility>

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(MonthlyRewardDto) {
    FIELD(d);
    FIELD(r);
    FIELD(burl);
}
ENGINE_DESCRIBE(MonthlyRewardsCampaignDto) {
    FIELD(dur);
    FIELD(r);
}
ENGINE_DESCRIBE(MonthlyRewardsConfig) {
    FIELD(c);
    MARK("tag", "monthly_rewards");
}
ENGINE_DESCRIBE(MonthlyRewardsCampaignState) {
    FIELD(adc);
    FIELD(lad);
    FIELD(lcr);
    // Not written by Serialize; it is read when an old weekly save is converted.
    FIELD(ad);
    FIELD(ow);
}
ENGINE_DESCRIBE(MonthlyRewardsState) {
    FIELD(c);
}

bool MonthlyReward::CanCollectReward() const {
    // The count only has to reach the target, so a chest stays open on later days until it is
    // taken or the round ends.
    return !_isCollected && _campaign.ActiveDaysCount() >= ActiveDaysTarget;
}

std::optional<SkuBundle> MonthlyReward::TryCollectReward(const FunnelPtr& funnel) {
    if (!CanCollectReward()) return std::nullopt;
    std::optional<SkuBundle> reward = _campaign.Collect(*this, funnel);
    // Set only after a successful payment, so a failed one leaves the chest open for another try.
    if (reward) _isCollected = true;
    return reward;
}

MonthlyRewardsCampaign::MonthlyRewardsCampaign(MonthlyRewardsFeature& feature,
                                               const MonthlyRewardsCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _durationInDays(config.dur) {
    for (const MonthlyRewardDto& chest : config.r) {
        // The size before the insertion is the chest's index, so the first gets 0. Saves refer to
        // chests by this index, so a changed order in the config changes which chests count as
        // taken.
        _rewards.emplace_back(*this, chest, static_cast<int>(_rewards.size()));
    }
}

std::optional<SkuBundle> MonthlyRewardsCampaign::Collect(const MonthlyReward& chest,
                                                         const FunnelPtr& funnel) {
    if (!_feature.CheckEnabled(*this, "TryCollectReward")) return std::nullopt;
    const SkuBundle reward = _feature.ApplyRewardModifiers(chest.Reward, funnel);
    // Saved below: a chest that has been paid must never be full again.
    const int before = std::exchange(_lastCollectedReward, std::max(_lastCollectedReward, chest.RewardIndex));
    if (_feature.CollectReward("monthly_rewards", reward, funnel,
                               [&] { _feature.OnCampaignRewardCollected(*this, chest, reward, funnel); })) {
        return reward;
    }
    // Undoes the step above: if chest 2 was the highest taken and the payment for chest 3 fails,
    // the value goes from 3 back to 2.
    _lastCollectedReward = before;
    return std::nullopt;
}

// Pays every open chest on its own and adds up what was paid. A chest whose payment fails is left
// out and doesn't stop the others; with none paid the result is empty rather than a bundle without
// items.
std::optional<SkuBundle> MonthlyRewardsCampaign::TryCollectReward(const FunnelPtr& funnel) {
    std::optional<SkuBundle> sum;
    for (MonthlyReward& chest : _rewards) {
        const std::optional<SkuBundle> reward = chest.TryCollectReward(funnel);
        if (!reward) continue;
        if (!sum) sum.emplace();
        sum->Add(*reward);
    }
    return sum;
}

// Covers only chests whose target has been reached; those still locked are not owed to the player.
SkuBundle MonthlyRewardsCampaign::Untaken() const {
    SkuBundle full;
    for (const MonthlyReward& chest : _rewards) {
        if (chest.CanCollectReward()) full.Add(chest.Reward);
    }
    return full;
}

void MonthlyRewardsCampaign::UpdateActiveDays(DateTime now) {
    // Another call on the same day, or a clock set back, adds nothing. A longer gap still adds
    // just one day: from the 10th to the 13th the count grows by 1, not by 3.
    if (DaysBetween(_lastActiveDay, now) < 1) return;
    ++_activeDaysCount;
    _lastActiveDay = now.date();
    const FunnelPtr funnel = _feature.CreateFunnel({}, "UpdateActiveDays");
    _feature.Tell("OnActiveDaysAdded", [&] { _feature.OnActiveDaysAdded(*this, 1, funnel); });
}

void MonthlyRewardsCampaign::Check(DateTime now) {
    UpdateActiveDays(now);
    // The round ends when the count exceeds the duration, not when it reaches it. With 30 days,
    // the chest for day 30 can still be taken until the next active day, the 31st, closes the
    // round.
    if (_activeDaysCount > _durationInDays) _feature.StartNewCampaign();
}

void MonthlyRewardsCampaign::Clear() {
    _activeDaysCount = 0;
    // Chest indexes start at 0, so -1 means that none has been taken.
    _lastCollectedReward = -1;
    for (MonthlyReward& chest : _rewards) chest.SetCollected(false);
}

void MonthlyRewardsCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    // Of a new round, also when today was counted for the one before.
    if (_activeDaysCount == 0) _lastActiveDay = DateTime::min();
    // A new round thus begins with its first day already counted. When a count is already running,
    // a day that was counted before is not added again.
    UpdateActiveDays(now);
}

void MonthlyRewardsCampaign::HandOver(const SkuBundle& full) {
    _feature.HandOver({"monthly_rewards.title", "Chests of the month", full});
}

void MonthlyRewardsCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    // Must come before Clear, which resets the count and would leave no chest open to hand over.
    HandOver(Untaken());
    Clear();
}

void MonthlyRewardsCampaign::Serialize(MonthlyRewardsCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.lcr = _lastCollectedReward;
    state.adc = _activeDaysCount;
    state.lad = _lastActiveDay.toUnixSeconds();
    // The open rewards themselves are saved too, so that TryDeserialize can hand them over when
    // the round has ended, without restoring the chests first.
    state.ow = Untaken();
}

bool MonthlyRewardsCampaign::TryDeserialize(DateTime now, const MonthlyRewardsCampaignState& state) {
    const engine::PastTime lastActiveDay = DateTime::fromUnixSeconds(state.lad);
    // Looks ahead to the day that UpdateActiveDays would add, to apply the same limit as Check.
    // With a duration of 30 and 30 days saved, loading on the same day goes on, but on a later day
    // 31 exceeds 30: the saved rewards are handed over and the state is refused.
    const int today = DaysBetween(lastActiveDay, now) > 0 ? 1 : 0;
    if (state.adc + today > _durationInDays) {
        HandOver(state.ow);
        return false;
    }
    _lastActiveDay = lastActiveDay;
    _activeDaysCount = state.adc;
    _lastCollectedReward = state.lcr;
    // Only the highest index is saved, so all chests up to it count as taken: an lcr of 2 marks
    // chests 0, 1 and 2.
    for (MonthlyReward& chest : _rewards) chest.SetCollected(chest.RewardIndex <= state.lcr);
    // Comes last, so that today is added to the restored count and the messages show a fully
    // restored campaign.
    UpdateActiveDays(now);
    return true;
}

std::string MonthlyRewardsCampaignActiveDaysAddedMessage::ToString() const {
    return ClassName() + "(Campaign=" + Campaign.ToString() + ", DaysCount=" + std::to_string(DaysCount) +
           ")";
}

std::string MonthlyRewardsCampaignRewardCollectedMessage::ToString() const {
    return ClassName() + "(Campaign=" + Campaign.ToString() + ", Reward=" + Reward.ToString() +
           ", Day=" + std::to_string(Day) + ")";
}

// The serialization key differs from the tag and must stay as it is, since saved progress is kept
// under it, including the old weekly form that TryDeserializeCampaign converts.
MonthlyRewardsFeature::MonthlyRewardsFeature(Features::FeatureContext& context, DailyBonusFeature& dailyBonus,
                                             std::shared_ptr<IMonthlyRewardsAnalytics> analytics)
    : TimedRewardFeature(
          context, &dailyBonus,
          {.Tag = "MonthlyRewards", .SerializationKey = "WeeklyRewards", .ContentKey = "DailyBonus"}, 5000),
      AnalyticsAdapter(std::move(analytics)) {}

std::unique_ptr<MonthlyRewardsCampaign> MonthlyRewardsFeature::CreateCampaign(
    const MonthlyRewardsCampaignDto& config) {
    return std::make_unique<MonthlyRewardsCampaign>(*this, config);
}

std::optional<MonthlyRewardsCampaignState> MonthlyRewardsFeature::TryDeserializeCampaign(
    const MonthlyRewardsState& state) {
    const MonthlyRewardsCampaignState& saved = state.c;
    // A state with a campaign and at least one active day is already in the present form and needs
    // no conversion.
    if (saved.cid > 0 && saved.adc > 0) return saved;

    // Once there was a week instead, of which the active days were saved.
    constexpr int weekEnd = 6;
    const DateTime now = Now(), activated = DateTime::fromUnixSeconds(saved.tsa);
    const auto campaigns = FilterCampaigns(now);
    const int day = DaysBetween(activated, now);
    // Nothing is converted without saved days, without a campaign to move them to, with a start
    // that isn't in the past, or once the week is over. Days count from 0, so day 6 is the last
    // one that passes.
    if (saved.ad.empty() || campaigns.empty() || activated >= now || day > weekEnd) return std::nullopt;
    MonthlyRewardsCampaignState converted;
    converted.cid = campaigns.front()->Id();
    converted.tsa = saved.tsa;
    converted.adc = static_cast<std::int32_t>(saved.ad.size());
    // Three days after the start, saved days 0, 1 and 3 give a count of 3 with today as the last
    // active day. Saved days 0 and 1 give a count of 2 with yesterday as the last, so that
    // TryDeserialize still adds today.
    const bool isTodayCounted = std::ranges::find(saved.ad, day) != saved.ad.end();
    converted.lad = now.date().addDays(isTodayCounted ? 0 : -1).toUnixSeconds();
    return converted;
}

std::optional<MonthlyRewardsState> MonthlyRewardsFeature::GetSerializableState() {
    if (const MonthlyRewardsCampaign* campaign = ActiveCampaign())
        return MonthlyRewardsState{campaign->GetSerializableState()};
    return std::nullopt;
}

void MonthlyRewardsFeature::OnActiveDaysAdded(MonthlyRewardsCampaign& campaign, int days,
                                              const FunnelPtr& funnel) {
    Messenger().Send(MonthlyRewardsCampaignActiveDaysAddedMessage(campaign, days, funnel));
    if (AnalyticsAdapter) AnalyticsAdapter->SendActiveDayAdded(campaign, days, funnel);
}

void MonthlyRewardsFeature::OnCampaignRewardCollected(MonthlyRewardsCampaign& campaign,
                                                      const MonthlyReward& chest, const SkuBundle& reward,
                                                      const FunnelPtr& funnel) {
    // Reports the chest's target rather than the present count: a chest for day 5 that is opened
    // on day 9 is reported as day 5.
    const int day = chest.ActiveDaysTarget;
    Messenger().Send(MonthlyRewardsCampaignRewardCollectedMessage(campaign, reward, day, funnel));
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignRewardCollected(campaign, chest, reward, day, funnel);
}

void MonthlyRewardsFeature::OnCampaignStarted(MonthlyRewardsCampaign& campaign) {
    Messenger().Send(MonthlyRewardsCampaignStartedMessage(campaign));
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignStarted(campaign);
}

void MonthlyRewardsFeature::OnCampaignCompleted(MonthlyRewardsCampaign& campaign) {
    Messenger().Send(MonthlyRewardsCampaignCompletedMessage(campaign));
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignCompleted(campaign);
}

}  // namespace Kestrova::Tillwick
