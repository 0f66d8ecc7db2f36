/*
 * Keeps a player's streak and derives from it the stage, the price of extra time and the reward.
 * The feature chooses the campaign that counts now and pays or charges by its current stage, while
 * the campaign moves the streak and sends messages about it. Changes to the streak end in
 * UpdateState, which marks the feature as changed and dirty. For saving, the campaign's values
 * travel in one flat record that is wrapped again on loading.
 */
#include "seasonal/level_rush/level_rush_feature.h"

#include <algorithm>
#include <numeric>

#include "analytics/api/analytics.h"
#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LevelRushStageDto) {
    FIELD(id);
    FIELD(lc);
    FIELD(lt);
    FIELD(etc);
    FIELD(et);
    FIELD(ra);
    FIELD(r);
}
ENGINE_DESCRIBE(LevelRushCampaignDto) {
    FIELD(it);
    FIELD(sro);
    FIELD(stages);
}
ENGINE_DESCRIBE(LevelRushConfig) {
    FIELD(c);
    MARK("tag", "levelRush");
}
ENGINE_DESCRIBE(LevelRushFeatureFeatureState) {
    FIELD(id);
    FIELD(iss);
    FIELD(p);
    FIELD(lsp);
    FIELD(isef);
    FIELD(tsa);
}
ENGINE_DESCRIBE(LevelRushCampaignState) {
    FIELD(rush);
}

// Only the Sku of the bundle's first item is used, and its amount comes from `ra`: a first item of
// 1 with `ra` 5 pays 5. `lt` is in minutes but `et` in seconds.
LevelRushStage::LevelRushStage(const LevelRushStageDto& config)
    : ID(config.id),
      LevelsPerStage(config.lc),
      ExtraTimeCost(config.etc),
      RewardAmount(config.ra),
      TimeForLevel(engine::TimeSpan::fromMinutes(config.lt)),
      ExtraTime(engine::TimeSpan::fromSeconds(config.et)),
      Reward(config.r.FirstOrDefault().Sku, config.ra) {}

LevelRushCampaign::LevelRushCampaign(LevelRushFeature& feature, const LevelRushCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _type(config.it) {
    // The stages are filled only here. CurrentStage() hands out pointers into this vector and
    // AddProgress compares them, so it must not change later. Stages of 3, 4 and 5 levels give a
    // _maxProgress of 12.
    for (const LevelRushStageDto& stage : config.stages) {
        _stages.emplace_back(stage);
        _maxProgress += stage.lc;
    }
}

// Takes the length of each stage off until the rest is negative. With stages of 3, 4 and 5 levels,
// progress 2 gives index 0, 3 gives 1 and 7 gives 2. From 12 on it stays at the last stage. The 0
// for an empty list is no valid index, so callers have to check for that first.
std::size_t LevelRushCampaign::StageIndexAt(int progress) const {
    for (std::size_t i = 0; i < _stages.size(); ++i) {
        progress -= _stages[i].LevelsPerStage;
        if (progress < 0) return i;
    }
    return _stages.empty() ? 0 : _stages.size() - 1;
}

void LevelRushCampaign::Start() {
    _isStarted = true;
    _feature.UpdateState();
}

// The first message goes out before the streak moves, so its listeners still see the old progress;
// the unlock follows after the move. Expired campaigns and those without stages ignore the call.
void LevelRushCampaign::AddProgress(int progress, const Tracking::FunnelPtr& funnel) {
    const LevelRushStage* before = CurrentStage();
    if (IsExpired() || !before) return;
    // Of the stage in which the level was won.
    Messenger().Send(LevelRushProgressChangedMessage(*this, before->RewardAmount, funnel));
    _progress += progress;
    // With a first stage of 3 levels, the step from 2 to 3 changes the pointer and sends the
    // message. Finishing the last stage doesn't, since the stage stays the same.
    if (CurrentStage() != before) {
        Messenger().Send(LevelRushStageUnlockMessage(
            *this, _feature.CreateFunnel(_feature.Tag(), "LevelRushStageUnlock")));
    }
    _feature.UpdateState();
}

// Here the message comes after the change, and its score of 0 tells listeners of the loss. Even a
// loss at streak 0 sets _isEverFailed.
void LevelRushCampaign::ResetProgress(const Tracking::FunnelPtr& funnel) {
    _isEverFailed = true;
    // Both go back together, or the last seen progress would stay ahead of the real one.
    _progress = _lastSeenProgress = 0;
    Messenger().Send(LevelRushProgressChangedMessage(*this, 0, funnel));
    _feature.UpdateState();
}

void LevelRushCampaign::SetProgressViewed() {
    _lastSeenProgress = Progress();
    _feature.UpdateState();
}

void LevelRushCampaign::Serialize(LevelRushCampaignState& state) const {
    // The base goes first, because `tsa` is copied below from the outer state that it fills.
    FeatureCampaign::Serialize(state);
    state.rush = {};
    state.rush.id = Id();
    state.rush.iss = _isStarted;
    // Saves the capped value: a streak of 14 in a rush of 12 levels comes back as 12.
    state.rush.p = Progress();
    state.rush.lsp = _lastSeenProgress;
    state.rush.isef = _isEverFailed;
    state.rush.tsa = state.tsa;
}

bool LevelRushCampaign::TryDeserialize(engine::DateTime, const LevelRushCampaignState& state) {
    _isStarted = state.rush.iss;
    // Negative values become 0. Values beyond the configured levels are kept, as Progress() and
    // StageIndexAt cope with them.
    _progress = std::max(state.rush.p, 0);
    _lastSeenProgress = std::max(state.rush.lsp, 0);
    _isEverFailed = state.rush.isef;
    return true;
}

LevelRushFeature::LevelRushFeature(Features::FeatureContext& context,
                                   std::vector<Tournaments::ITrophyTournaments*> tournaments,
                                   Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, {.Tag = "LevelRush"}, -1),
      _tournaments(std::move(tournaments)),
      _analytics(analytics) {}

std::optional<LevelRushFeatureFeatureState> LevelRushFeature::GetSerializableState() {
    const LevelRushCampaign* campaign = ActiveCampaign();
    if (!campaign) return std::nullopt;
    return campaign->GetSerializableState().rush;
}

// Reverses the flattening: `id` and `tsa` go back to the framework's fields, and the whole record
// goes along for TryDeserialize.
std::optional<LevelRushCampaignState> LevelRushFeature::TryDeserializeCampaign(
    const LevelRushFeatureFeatureState& state) {
    LevelRushCampaignState campaign;
    campaign.cid = state.id;
    campaign.tsa = state.tsa;
    campaign.rush = state;
    return campaign;
}

// Asking can change state, since an expired campaign is deactivated here. It tries just once more,
// and gives none if the next one has expired too.
LevelRushCampaign* LevelRushFeature::Current() {
    LevelRushCampaign* campaign = AbstractFeature::TryGetCampaign();
    // Over: the next one takes its place.
    if (campaign && campaign->IsExpired()) {
        campaign->TryDeactivate(Now());
        campaign = AbstractFeature::TryGetCampaign();
    }
    return campaign && !campaign->IsExpired() ? campaign : nullptr;
}

LevelRushCampaign* LevelRushFeature::TryGetCampaign() {
    LevelRushCampaign* campaign = Current();
    if (!campaign || !campaign->IsStarted()) return nullptr;
    // Trophies count only in a tournament.
    const bool isInTournament = std::ranges::any_of(_tournaments, [](const auto* tournaments) {
        const auto current = tournaments->Current();
        return current && current->IsActive();
    });
    // Item rushes pay at any time, trophy rushes only during an active tournament, and a GAE rush
    // never passes.
    const bool isPaid = campaign->Type() == LevelRushTypes::SKU ||
                        (campaign->Type() == LevelRushTypes::TROPHY && isInTournament);
    return isPaid ? campaign : nullptr;
}

bool LevelRushFeature::HasTrophyCampaign() const {
    return ActiveCampaign() && ActiveCampaign()->Type() == LevelRushTypes::TROPHY;
}

void LevelRushFeature::TryStartCampaign() {
    // Uses Current(), because TryGetCampaign hides the very campaigns that haven't started.
    LevelRushCampaign* campaign = Current();
    if (campaign && !campaign->IsStarted()) campaign->Start();
}

// Pays by the current stage, so it has to run before AddProgress: after a step from 2 to 3 in a
// first stage of 3 levels, it would pay the second stage's reward.
void LevelRushFeature::RewardPlayer(const Tracking::FunnelPtr& funnel) {
    const LevelRushCampaign* campaign = TryGetCampaign();
    if (!campaign || !campaign->CurrentStage()) return;
    if (campaign->Type() == LevelRushTypes::TROPHY) {
        for (const auto* tournaments : _tournaments)
            tournaments->Give(campaign->CurrentStage()->RewardAmount, funnel);
        return;
    }
    const SkuItem reward = campaign->CurrentStage()->Reward;
    // The item is in the inventory before the message goes out, so listeners only have to show it.
    Inventory().Add(reward, {"LevelRushCampaignReward", Tag(), funnel});
    Messenger().Send(LevelRushRewardReceivedMessage(*campaign, reward, funnel));
}

bool LevelRushFeature::TryBuyExtraTime(const Tracking::FunnelPtr& funnel) {
    const LevelRushCampaign* campaign = TryGetCampaign();
    const LevelRushStage* stage = campaign ? campaign->CurrentStage() : nullptr;
    // Without a stage no coins are touched. The result is that of the payment; adding the time is
    // left to the caller.
    return stage && Inventory().Consume({SkuId::Coins, stage->ExtraTimeCost},
                                        {"LevelRushCampaignReward", Tag(), funnel});
}

void LevelRushFeature::SendIconClicked(const Tracking::FunnelPtr& funnel) {
    GetEventBuilder(_analytics, "icon_clicked").AddFunnel(funnel).Send();
}

}  // namespace Kestrova::Tillwick
