/*
 * Declares the daily chase: its saved state, the message about progress, the milestones, the
 * campaign and the feature. The feature owns the loader of levels and creates campaigns; a
 * campaign owns its milestones, which refer back to it for the maximum they are measured against.
 * The campaign in turn calls the feature to load its level, to pay and to record the tutorial.
 * Collected items and unlocked coins live in memory only, while completion is saved.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/message.h"
#include "core/api/primitives.h"
#include "data/api/url_resolver.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"
#include "player/api/payout.h"
#include "rewards/api/level_features.h"
#include "rewards/chase/daily_chase_level_loader.h"

namespace Kestrova::Tillwick {

struct DailyChaseOptions : Features::FeatureOptions {
    std::string LevelsUrl = "/DailyChase/{lang}";
    // Used in place of the configured level until a chase has been paid.
    std::string TutorialLevelName = "1";
};

struct DailyChaseCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(DailyChaseCampaignState, Features::FeatureCampaignState)
    bool isc = false;  // completed and paid
};
struct DailyChaseFeatureState {
    // The campaign's part may be missing while the flag is set, as the flag outlasts campaigns.
    ENGINE_RECORD(DailyChaseFeatureState)
    std::optional<DailyChaseCampaignState> c;
    bool itc = false;  // the first chase was won, the one that explains it
};

struct DailyChaseProgressChangedMessage final : Messaging::Message {
    // The current progress is derived: 4 before and 1 added give 5. It isn't limited to the
    // maximum.
    DailyChaseProgressChangedMessage(int previous, int added, int maximum)
        : PreviousProgress(previous),
          AddedProgress(added),
          CurrentProgress(previous + added),
          MaxProgress(maximum) {}

    const int PreviousProgress, AddedProgress, CurrentProgress, MaxProgress;
};

class DailyChaseFeature;
class DailyChaseCampaign;

// So many bees pay a reward, and more once the player has watched a video for further bees.
class DailyChaseMilestone final {
public:
    // Copies the rewards from the configuration but keeps a reference to the campaign, which must
    // outlive the milestone.
    DailyChaseMilestone(const DailyChaseCampaign& campaign, const DailyChaseMilestoneDto& config);

    const SkuBundle& Reward() const { return _reward; }
    const SkuBundle& FullReward() const { return _isAdditionalCoinsUnlocked ? _extendedReward : _reward; }
    std::int32_t AdditionalCoins() const { return _additionalCoins; }
    // Set it before the reward is collected. It isn't saved, and a successful payment takes it
    // back.
    void SetAdditionalCoinsUnlock(bool isUnlocked) { _isAdditionalCoinsUnlocked = isUnlocked; }
    // Worked out anew at each call, so it follows a changed maximum.
    int GetItemsCountToCollect() const;
    bool IsCompleted(int collectedItemsCount) const {
        return collectedItemsCount >= GetItemsCountToCollect();
    }

    // Fixed by the configuration. What the player has collected isn't in it.
    const Primitives::IntProgress Progress;  // its place on the way, in percent

private:
    const DailyChaseCampaign& _campaign;
    SkuBundle _reward, _extendedReward;
    std::int32_t _additionalCoins;
    bool _isAdditionalCoinsUnlocked = false;
};

// One day's level, in which bees sit on the letters. It pays once.
class DailyChaseCampaign final
    : public Features::FeatureCampaign<DailyChaseCampaignDto, DailyChaseCampaignState>,
      public IDailyChaseCampaign {
public:
    DailyChaseCampaign(DailyChaseFeature& feature, const DailyChaseCampaignDto& config);

    const std::vector<std::unique_ptr<DailyChaseMilestone>>& Milestones() const { return _milestones; }
    const std::string& LevelFileName() const override { return _levelFileName; }
    bool IsLevelDataLoaded() const override;
    std::string LobbyButtonIconUrl() const { return UrlResolver().Resolve(_config.iimg); }
    std::string ItemImageUrl() const { return UrlResolver().Resolve(_config.ciiu); }
    // The button on the farm stays when the chase is over.
    bool LobbyButtonVisible() const { return _config.lbv; }
    bool NeedToShowTooltip() const { return _config.sted; }
    bool IsFreeBeesAvailable() const { return _config.fbe; }
    int FreeBeesAmount() const { return _config.fba; }

    bool IsCompleted() const { return _isCompleted; }
    int CollectedItemsCount() const { return _collectedItemsCount; }
    int MaxItemsToCollect() const { return _maxItemsToCollect; }
    // Starts the count for a level, and sets the maximum from which the milestones derive how many
    // items they ask for.
    void ResetCollectedItems(int count, int max);
    void CollectItem();
    // Pays for the bees of the level that was won.
    std::optional<SkuBundle> TryCollectReward() override;

    // Completion plays no part: a chase that was paid stays until its time is up.
    bool CanDeactivate(engine::DateTime now) const override { return IsActive() && IsExpired(); }

protected:
    void OnActivate(engine::DateTime now) override;
    // The counts are left as they are; ResetCollectedItems sets them.
    void OnReset() override { _isCompleted = false; }
    void Serialize(DailyChaseCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const DailyChaseCampaignState& state) override;

private:
    DailyChaseFeature& _feature;
    // A copy of its own, so the campaign doesn't depend on how long the configuration it was given
    // lives.
    const DailyChaseCampaignDto _config;
    std::vector<std::unique_ptr<DailyChaseMilestone>> _milestones;
    // Empty until OnActivate has chosen the level.
    std::string _levelFileName;
    // Not part of the saved state, so a restored campaign begins with zeros.
    int _collectedItemsCount = 0, _maxItemsToCollect = 0;
    bool _isCompleted = false;
};

// Each day there is a special level on which bees can be caught. The first one that a player meets explains it.
class DailyChaseFeature final
    : public Features::AbstractFeature<DailyChaseConfig, DailyChaseFeatureState, DailyChaseCampaign>,
      public IDailyChaseFeature {
public:
    using Base = Features::AbstractFeature<DailyChaseConfig, DailyChaseFeatureState, DailyChaseCampaign>;

    // Takes the options by value, because their strings are moved into the members.
    DailyChaseFeature(Features::FeatureContext& context, Http::IHttpClientFactory& httpClientFactory,
                      DailyChaseOptions options);

    DailyChaseLevelLoader& LevelLoader() { return *_levelLoader; }
    const std::string& TutorialLevelName() const { return _tutorialLevelName; }
    bool IsTutorialLevelCompleted() const override { return _isTutorialLevelCompleted; }
    void SetTutorialLevelCompleted();
    // Only pays and marks the feature as changed. That a chase pays once is guarded by the
    // campaign.
    Payout CollectReward(const SkuBundle& reward);

    IDailyChaseCampaign* CurrentCampaign() override { return TryGetCampaign(); }
    std::optional<int> CollectedItemsCount() const override {
        const DailyChaseCampaign* campaign = ActiveCampaign();
        // A campaign in which nothing was collected gives 0, which is not the same as none.
        return campaign ? std::optional(campaign->CollectedItemsCount()) : std::nullopt;
    }
    std::shared_ptr<const WordPuzzle::WordPuzzleChunkLevelDto> TryGetLevel(
        const std::string& levelFileName) const override {
        // Null until the loader has the level; IsLevelDataLoaded rests on this.
        return _levelLoader->TryGetDailyChaseLevel(levelFileName);
    }

protected:
    std::unique_ptr<DailyChaseCampaign> CreateCampaign(const DailyChaseCampaignDto& config) override;
    engine::Task<void> FetchAsync(std::optional<DailyChaseFeatureState> state,
                                  engine::CancelToken token) override;
    // Takes only the campaign's part. FetchAsync has read the tutorial flag by itself.
    std::optional<DailyChaseCampaignState> TryDeserializeCampaign(
        const DailyChaseFeatureState& state) override {
        return state.c;
    }
    std::optional<DailyChaseFeatureState> GetSerializableState() override;

private:
    // Must stay declared before the subscription below, which is made on this loader in the
    // constructor.
    std::unique_ptr<DailyChaseLevelLoader> _levelLoader;
    const std::string _tutorialLevelName;
    // Set from the save and by a paid chase; no campaign resets it.
    bool _isTutorialLevelCompleted = false;
    // Its callback uses this feature. As the last member it is destroyed first, while the loader
    // still exists.
    engine::Subscription _levelLoaded;
};

}  // namespace Kestrova::Tillwick
