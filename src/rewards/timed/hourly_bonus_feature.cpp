/*
 * Runs a bonus that can be taken once per wait, an hour unless the campaign has a duration of its
 * own. The whole progress lies in the campaign's reward window: OnActivate sets its deadline,
 * Check announces when it is reached, and TryCollectReward clears it, pays and starts the next
 * campaign. Only the deadline is saved, and loading rebuilds the window from it. The feature turns
 * these steps into messages and analytics, and a separate modifier can double the coins in
 * exchange for an item.
 */
#include "rewards/timed/hourly_bonus_feature.h"

#include <algorithm>
#include <utility>

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(HourlyBonusCampaignDto) {
    FIELD(r);
}
ENGINE_DESCRIBE(HourlyBonusConfig) {
    FIELD(c);
    MARK("tag", "hourly_bonus");
}
ENGINE_DESCRIBE(HourlyBonusState) {
    FIELD(ts);
    FIELD(cts);
}

HourlyBonusCampaign::HourlyBonusCampaign(HourlyBonusFeature& feature, const HourlyBonusCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _reward(config.r) {}

TimeSpan HourlyBonusCampaign::ConfiguredPeriod() const {
    return Duration() > TimeSpan::zero() ? Duration() : TimeSpan::fromHours(1);
}

TimeSpan HourlyBonusCampaign::Period() const {
    // Both ends are needed for a length. After a reset, or just after a reward was taken, one is
    // missing and the configured period stands in.
    const bool isKnown = _window.Last != DateTime::min() && _window.Next > _window.Last;
    return isKnown ? _window.Next - _window.Last : ConfiguredPeriod();
}

std::optional<SkuBundle> HourlyBonusCampaign::TryCollectReward(FunnelPtr funnel) {
    if (!_feature.CheckEnabled(*this, "TryCollectReward") || !CanCollectReward()) return std::nullopt;
    if (!funnel) funnel = _feature.CreateFunnel({}, "TryCollectReward");
    // The deadline is cleared before the payment, so IsWaiting is already false while the reward
    // is paid and a state written then has a cts of 0. It also has to be false for
    // StartNewCampaign below, as CanDeactivate refuses while a deadline is set.
    const RewardWindow open = std::exchange(_window, {engine::utcNow(), DateTime::min(), false});
    const SkuBundle reward = _feature.ApplyRewardModifiers(_reward, funnel);
    if (!_feature.CollectReward("HourlyBonus", reward, funnel,
                                [&] { _feature.OnBonusCollected(*this, reward, funnel); })) {
        // The payment failed, so the old window comes back and the reward can be tried for again.
        _window = open;
        return std::nullopt;
    }
    _feature.StartNewCampaign();
    return reward;
}

void HourlyBonusCampaign::Check(DateTime now) {
    // The clock was ahead: nobody waits longer than the whole wait.
    if (IsWaiting() && _window.Next > now + ConfiguredPeriod()) {
        // With a period of one hour, a deadline of 15:00 seen at 12:00 becomes 13:00. The
        // countdown is announced again because its end has moved.
        _window = {now, now + ConfiguredPeriod(), false};
        _feature.Tell("OnBonusCountdownStarted", [this] { _feature.OnBonusCountdownStarted(*this); });
    }
    // IsReady makes sure that later checks don't announce the same reward again.
    if (_window.IsReady || !_window.IsOpen(now)) return;
    _window.IsReady = true;
    _feature.Tell("OnBonusReady", [this] { _feature.OnBonusReady(*this); });
}

void HourlyBonusCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    // A deadline that is already set, such as one from a save, is kept; only a fresh campaign
    // begins a full wait.
    if (!IsWaiting()) {
        _window.IsReady = false;
        _window.Next = now + ConfiguredPeriod();
    }
    if (_window.Next > now) {
        _feature.Tell("OnBonusCountdownStarted", [this] { _feature.OnBonusCountdownStarted(*this); });
    } else {
        _feature.Tell("OnBonusReady", [this] { _feature.OnBonusReady(*this); });
    }
}

void HourlyBonusCampaign::Serialize(HourlyBonusState& state) const {
    FeatureCampaign::Serialize(state);
    state.cts = IsWaiting() ? _window.Next.toUnixSeconds() : 0;
}

bool HourlyBonusCampaign::TryDeserialize(DateTime now, const HourlyBonusState& state) {
    // The deadline comes from cts or, in an old save, from ts plus the period; with neither there
    // is nothing to restore.
    const TimeSpan period = ConfiguredPeriod();
    DateTime next;
    if (state.cts > 0) {
        next = DateTime::fromUnixSeconds(state.cts);
    } else if (state.ts > 0) {
        next = DateTime::fromUnixSeconds(state.ts) + period;
    } else {
        return false;
    }
    // Caps the wait at one period: at 12:00, with a period of one hour, a saved 14:00 becomes
    // 13:00. The last time is then set one period before the deadline, so Period() gives the
    // configured length. A deadline already past is marked as ready, which keeps Check silent
    // about it.
    next = std::min(next, now + period);
    _window = {next - period, next, next <= now};
    return true;
}

HourlyBonusFeature::HourlyBonusFeature(Features::FeatureContext& context,
                                       std::shared_ptr<IHourlyBonusAnalytics> analytics)
    : TimedRewardFeature(context, {.Tag = "HourlyBonus", .AnalyticsTag = "hourly_bonus"}, 1000),
      AnalyticsAdapter(std::move(analytics)) {}

std::unique_ptr<HourlyBonusCampaign> HourlyBonusFeature::CreateCampaign(
    const HourlyBonusCampaignDto& config) {
    return std::make_unique<HourlyBonusCampaign>(*this, config);
}

std::optional<HourlyBonusState> HourlyBonusFeature::TryDeserializeCampaign(const HourlyBonusState& state) {
    HourlyBonusState named = state;
    if (named.cid == 0) named.cid = 1;  // saves from before there were campaigns
    return named;
}

// Without an active campaign there is no deadline to keep, so no state is given.
std::optional<HourlyBonusState> HourlyBonusFeature::GetSerializableState() {
    if (const HourlyBonusCampaign* campaign = ActiveCampaign()) return campaign->GetSerializableState();
    return std::nullopt;
}

void HourlyBonusFeature::OnBonusCountdownStarted(HourlyBonusCampaign& campaign) {
    Messenger().Send(HourlyBonusCountdownStartedMessage(campaign));
}

void HourlyBonusFeature::OnBonusReady(HourlyBonusCampaign& campaign) {
    Messenger().Send(HourlyBonusReadyMessage(campaign));
}

void HourlyBonusFeature::OnBonusCollected(HourlyBonusCampaign& campaign, const SkuBundle& reward,
                                          const FunnelPtr& funnel) {
    Messenger().Send(HourlyBonusCollectedMessage(campaign, reward, funnel));
    if (AnalyticsAdapter) AnalyticsAdapter->SendRewardCollected(campaign, reward, funnel);
}

void HourlyBonusRewardModifier::Apply(SkuBundle& reward, const FunnelPtr& funnel) {
    // The amount is tested first, and a refused Consume also leaves the reward as it was, so
    // nothing is doubled without an item being used up.
    if (_inventory.GetAmount(SkuId::DoubleHourlyBonus) < 1 ||
        !_inventory.Consume({SkuId::DoubleHourlyBonus, 1}, {"HourlyBonus", "HourlyBonus", funnel}))
        return;
    // Adds the bundle's own coin entry to it once more, so 50 coins become 100; other items stay
    // as they are.
    if (reward.Contains(SkuId::Coins)) reward.Add(reward.GetSkuItem(SkuId::Coins));
}

}  // namespace Kestrova::Tillwick
