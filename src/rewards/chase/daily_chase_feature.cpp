/*
 * Runs the daily chase from the choice of its level to the payment. On activation the campaign
 * picks a level file and has it preloaded, and the loader's signal marks the feature as changed.
 * While the level is played the campaign counts what is collected; TryCollectReward then turns the
 * count into milestones and pays through the feature. Completion and the tutorial flag go into the
 * save, the count doesn't.
 */
#include "rewards/chase/daily_chase_feature.h"

#include <cmath>

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "host/api/player_deeds.h"

namespace Kestrova::Tillwick {

using engine::DateTime;

ENGINE_DESCRIBE(DailyChaseCampaignState) {
    FIELD(isc);
}
ENGINE_DESCRIBE(DailyChaseFeatureState) {
    FIELD(c);
    FIELD(itc);
}

DailyChaseMilestone::DailyChaseMilestone(const DailyChaseCampaign& campaign,
                                         const DailyChaseMilestoneDto& config)
    : Progress{config.itcp, 100},
      _campaign(campaign),
      _reward(config.rw),
      _extendedReward(config.rw),
      _additionalCoins(config.fbca) {
    // Both rewards are ready from the start, and the unlock only chooses between them. With 100
    // coins in rw and 50 in fbca, the extended one holds 150.
    _extendedReward.Add(SkuId::Coins, config.fbca);
}

int DailyChaseMilestone::GetItemsCountToCollect() const {
    // Rounds up, so that a part of an item counts as a whole one: 25 percent of 30 is 7.5 and asks
    // for 8. The maximum must have been set by ResetCollectedItems, since with 0 the result is 0,
    // which a count of 0 already reaches.
    const float onePercent = static_cast<float>(_campaign.MaxItemsToCollect()) / 100;
    return static_cast<int>(std::ceil(onePercent * static_cast<float>(Progress.Value)));
}

DailyChaseCampaign::DailyChaseCampaign(DailyChaseFeature& feature, const DailyChaseCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    for (const DailyChaseMilestoneDto& milestone : config.m)
        _milestones.push_back(std::make_unique<DailyChaseMilestone>(*this, milestone));
}

bool DailyChaseCampaign::IsLevelDataLoaded() const {
    return _feature.TryGetLevel(_levelFileName) != nullptr;
}

// Call it before items are collected. It sends no message, unlike CollectItem.
void DailyChaseCampaign::ResetCollectedItems(int count, int max) {
    _collectedItemsCount = count;
    _maxItemsToCollect = max;
}

void DailyChaseCampaign::CollectItem() {
    // The message takes the count before this item and adds the 1 itself, so the increment has to
    // come after it.
    Messenger().Send(DailyChaseProgressChangedMessage(_collectedItemsCount, 1, _maxItemsToCollect));
    Messenger().Send(PlayerDeedMessage(PlayerDeed::DailyChaseCollected));
    ++_collectedItemsCount;
}

std::optional<SkuBundle> DailyChaseCampaign::TryCollectReward() {
    if (_isCompleted) return std::nullopt;
    SkuBundle reward;
    for (const auto& milestone : _milestones) {
        // Milestones add up. With a maximum of 20, milestones at 50 and 100 percent and 12
        // collected, the first (10) pays and the second (20) doesn't.
        if (milestone->IsCompleted(_collectedItemsCount)) reward.Add(milestone->FullReward());
    }
    // Paid even when no milestone was reached.
    reward.Add(_config.drw);
    reward = reward.Filtered();
    // Otherwise the chase can be played again.
    if (_feature.CollectReward(reward) == Payout::Failed) return std::nullopt;
    // Has to follow the sum above, because FullReward depends on the unlock.
    for (const auto& milestone : _milestones) milestone->SetAdditionalCoinsUnlock(false);
    _isCompleted = true;
    // CollectReward marked the feature as dirty before the completion was set; this marks it again
    // with the flag in place. It runs for each paid chase, not just the first.
    _feature.SetTutorialLevelCompleted();
    return reward;
}

void DailyChaseCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    // Until the first chase is won, the tutorial's level takes the place of the configured one.
    // After that an empty name falls back to "1".
    _levelFileName = !_feature.IsTutorialLevelCompleted() ? _feature.TutorialLevelName()
                     : _config.lfn.empty()                ? "1"
                                                          : _config.lfn;
    _feature.LevelLoader().PreloadDailyChaseLevel(_levelFileName);
}

void DailyChaseCampaign::Serialize(DailyChaseCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.isc = _isCompleted;
}

bool DailyChaseCampaign::TryDeserialize(DateTime now, const DailyChaseCampaignState& state) {
    // Both ends of the campaign's time still count. A state from outside it is refused, and the
    // completion in it is not taken over.
    if (now > EndTime() || now < StartTime()) return false;
    _isCompleted = state.isc;
    return true;
}

DailyChaseFeature::DailyChaseFeature(Features::FeatureContext& context,
                                     Http::IHttpClientFactory& httpClientFactory, DailyChaseOptions options)
    : AbstractFeature(context, options, -1),
      _levelLoader(std::make_unique<DailyChaseLevelLoader>(ContentUrlResolver(), httpClientFactory,
                                                           std::move(options.LevelsUrl), Logger())),
      _tutorialLevelName(std::move(options.TutorialLevelName)),
      _levelLoaded(_levelLoader->Loaded.subscribe([this] { SetChanged(); })) {}

std::unique_ptr<DailyChaseCampaign> DailyChaseFeature::CreateCampaign(const DailyChaseCampaignDto& config) {
    return std::make_unique<DailyChaseCampaign>(*this, config);
}

// Without a save the tutorial counts as not completed. The flag is read before the state is moved
// on.
engine::Task<void> DailyChaseFeature::FetchAsync(std::optional<DailyChaseFeatureState> state,
                                                 engine::CancelToken token) {
    // The restored campaign chooses its level by it.
    _isTutorialLevelCompleted = state && state->itc;
    return Base::FetchAsync(std::move(state), std::move(token));
}

std::optional<DailyChaseFeatureState> DailyChaseFeature::GetSerializableState() {
    const DailyChaseCampaign* campaign = ActiveCampaign();
    // The tutorial flag alone is worth a save, or it would be lost between campaigns.
    if (!campaign && !_isTutorialLevelCompleted) return std::nullopt;
    DailyChaseFeatureState state;
    if (campaign) state.c = campaign->GetSerializableState();
    state.itc = _isTutorialLevelCompleted;
    return state;
}

void DailyChaseFeature::SetTutorialLevelCompleted() {
    _isTutorialLevelCompleted = true;
    SetChangedAndDirty();
}

Payout DailyChaseFeature::CollectReward(const SkuBundle& reward) {
    const Payout payout = Pay(Inventory(), reward, {Tag(), Tag(), CreateFunnel(Tag(), Tag())});
    // Marked whatever the payout was; the caller has to look at the result.
    SetChangedAndDirty();
    return payout;
}

}  // namespace Kestrova::Tillwick
