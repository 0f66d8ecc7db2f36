/*
 * Pays a reward at levels whose number is a multiple of the configured step. The campaign decides
 * whether it is the level's turn and keeps the level it last paid at, while the feature books the
 * bundle and sends the message about it. For the video kind, Watch checks the offer and ShowVideo
 * plays the ad, then collects through the campaign's TryCollectReward, so the same checks apply
 * again after the ad.
 */
#include "rewards/level_reward/level_reward_feature.h"

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "player/api/payout.h"
#include "puzzle/api/level_messages.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick {

namespace {

constexpr const char* LevelRewardVideo = "LevelRewardRv";

}  // namespace

LevelRewardCampaign::LevelRewardCampaign(LevelRewardFeature& feature, const LevelRewardCampaignDto& config,
                                         const IPlayer& player)
    : FeatureCampaign(feature, config), _feature(feature), _config(config), _player(player) {}

bool LevelRewardCampaign::CanCollect() const {
    const int level = _player.Level();
    // The separate case for 0 keeps the remainder from dividing by zero. With f = 5, level 10 has
    // its turn (10 % 5 is 0) and level 11 has not; once 10 is collected, _lastCollectLevel is 10
    // and the answer is false.
    const bool isItsTurn = _config.f == 0 ? level == 0 : level % _config.f == 0;
    return isItsTurn && level != _lastCollectLevel;
}

std::optional<SkuBundle> LevelRewardCampaign::TryCollectReward(Tracking::FunnelPtr funnel) {
    if (!_feature.CheckEnabled(*this, "TryCollectReward") || !CanCollect()) return std::nullopt;
    if (!funnel) funnel = _feature.CreateFunnel({}, "TryCollectReward");
    const SkuBundle reward = Reward().Filtered();
    if (!_feature.OnRewardCollected(*this, reward, funnel)) return std::nullopt;
    // Marked only after the booking went through, so a failed one can be tried again at the same
    // level.
    _lastCollectLevel = _player.Level();
    return reward;
}

LevelRewardFeature::LevelRewardFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "LevelReward"}, -1),
      _levelStarted(Messaging::Messenger::Default().Register<LevelStartedMessage>(
          [this](const LevelStartedMessage&) { StartNewCampaign(); })) {}

bool LevelRewardFeature::IsOfferAvailable(std::int32_t) {
    const LevelRewardCampaign* campaign = TryGetCampaign();
    const auto* ads = AM::Find<IAdsFeature>();
    return campaign && campaign->Type() == LevelRewardType::RV && campaign->CanCollect() && ads &&
           ads->CanShowRewardedVideo(LevelRewardVideo);
}

void LevelRewardFeature::Watch(const Tracking::FunnelPtr& funnel, std::function<void()> rewarded) {
    if (IsOfferAvailable(0)) ShowVideo(*this, funnel, std::move(rewarded)).forget();
}

engine::Task<void> LevelRewardFeature::ShowVideo(LevelRewardFeature& self, Tracking::FunnelPtr funnel,
                                                 std::function<void()> rewarded) {
    LevelRewardCampaign* campaign = self.TryGetCampaign();
    const SkuBundle promised = campaign ? campaign->Reward().Filtered() : SkuBundle();
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(LevelRewardVideo, "RollingBanner", promised))
        co_return;
    // Asked for again, because the campaign may have been replaced or ended while the video
    // played; the earlier pointer must not be used past the wait.
    campaign = self.TryGetCampaign();
    const auto reward = campaign ? campaign->TryCollectReward(funnel) : std::nullopt;
    if (!reward) co_return;
    FlyReward(*reward, {.Funnel = funnel});
    rewarded();
}

bool LevelRewardFeature::OnRewardCollected(const LevelRewardCampaign& campaign, const SkuBundle& reward,
                                           const Tracking::FunnelPtr& funnel) {
    const Payout payout = Pay(Inventory(), reward, {"LevelReward", Tag(), funnel});
    // A payout that is neither Paid nor Failed counts as collected but sends no message.
    if (payout == Payout::Paid) Messenger().Send(OnLevelRewardCollectedMessage(campaign, funnel));
    return payout != Payout::Failed;
}

}  // namespace Kestrova::Tillwick
