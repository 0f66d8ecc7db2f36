#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/api/analytics_event.h"
#include "features/api/feature_campaigns.h"
#include "features/api/feature_transactions.h"
#include "player/api/sku_bundle.h"
#include "rewards/api/level_features.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick {

// Points, each with a default where it isn't above 0.
struct BrilliancePointsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(BrilliancePointsCampaignDto, Features::FeatureCampaignDto)
    int ppw = 0, si = 0;              // for a word, and more for each one before it without a mistake
    int ppt = 0, ppcc = 0, ppec = 0;  // for a task, and for a cheap and an expensive choice
};
struct BrilliancePointsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(BrilliancePointsConfig, Features::FeatureConfig)
    std::vector<BrilliancePointsCampaignDto> c;
};
struct BrilliancePointsState {
    ENGINE_RECORD(BrilliancePointsState)
    bool ba = false;  // the player was given points for the levels that he had won before
};
struct BrilliancePointsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(BrilliancePointsCampaignState, Features::FeatureCampaignState)
};

class BrilliancePointsFeature;

// Counts the points of the running level, which are paid when it is won.
class BrilliancePointsCampaign final
    : public Features::FeatureCampaign<BrilliancePointsCampaignDto, BrilliancePointsCampaignState>,
      public IBrilliancePointsCampaign,
      private Features::IFeatureTransactionCallbacks {
public:
    BrilliancePointsCampaign(BrilliancePointsFeature& feature, const BrilliancePointsCampaignDto& config);

    // Of the running level.
    int LevelBalance() const { return _transactions.GetTransactionItems(levelTag); }
    // `streakIndex` is the number of words in a row before this one. These answer how many points it was.
    int AddPointsForWord(int streakIndex, const Tracking::FunnelPtr& funnel);
    int AddPointsForTask(const Tracking::FunnelPtr& funnel) {
        return AddAtOnce("task", _pointsPerTask, funnel);
    }
    int AddPointsForChoice(bool isExpensive, const Tracking::FunnelPtr& funnel) {
        return AddAtOnce("choice", isExpensive ? _pointsPerChoice1 : _pointsPerChoice0, funnel);
    }
    void BeginLevel(const Tracking::FunnelPtr& funnel) override;
    void EndLevel(bool won, const Tracking::FunnelPtr& funnel) override;

protected:
    bool TryDeserialize(engine::DateTime, const BrilliancePointsCampaignState&) override { return false; }
    void OnDeactivate(engine::DateTime now) override;

private:
    static constexpr const char* levelTag = "level";
    struct Level {
        int basePoints = 0, extraPoints = 0, words = 0, highestStreak = 0;
    };
    int AddAtOnce(const char* source, int points, const Tracking::FunnelPtr& funnel);
    void OnTransactionStart(const std::string&, const Tracking::FunnelPtr&) override {}
    void OnTransactionCommit(const std::string& tag, std::int32_t points,
                             const Tracking::FunnelPtr& funnel) override;
    void OnTransactionRollback(const std::string&, std::int32_t, const Tracking::FunnelPtr&) override {}

    BrilliancePointsFeature& _feature;
    const int _pointsPerWord, _streakBonus, _pointsPerTask, _pointsPerChoice0, _pointsPerChoice1;
    Level _level;
    Features::FeatureTransactionManager _transactions;
    Features::FeatureTransactionPtr _transaction;
};

// A score for life: words, tasks and choices earn points, more of them for words without a mistake between.
class BrilliancePointsFeature final
    : public Features::AbstractFeature<BrilliancePointsConfig, BrilliancePointsState,
                                       BrilliancePointsCampaign>,
      public IBrilliancePointsFeature {
public:
    explicit BrilliancePointsFeature(Features::FeatureContext& context)
        : AbstractFeature(context, Features::FeatureOptions{}, -1) {}

    bool AddPoints(const SkuBundle& points, const Tracking::FunnelPtr& funnel);
    // The event of points that were earned, to be sent by the caller.
    Analytics::AnalyticsEventBuilder PointsAwardedEvent(const std::string& source, int points) const;
    // More for subscribers.
    SkuBundle ApplyRewardModifiers(const SkuBundle& points) const;

    IBrilliancePointsCampaign* CurrentCampaign() override { return TryGetCampaign(); }
    void DisableLobbyUpdates() override { _isLobbyHeldBack = true; }
    Unseen TakeUnseen() override;

protected:
    std::unique_ptr<BrilliancePointsCampaign> CreateCampaign(
        const BrilliancePointsCampaignDto& config) override {
        return std::make_unique<BrilliancePointsCampaign>(*this, config);
    }
    engine::Task<void> FetchAsync(std::optional<BrilliancePointsState> state,
                                  engine::CancelToken token) override;
    std::optional<BrilliancePointsState> GetSerializableState() override;

private:
    bool _isLobbyHeldBack = false, _balanceAdjusted = false;
    std::int64_t _unseen = 0;
    std::shared_ptr<RewardOnItsWay> _onItsWay;
};

}  // namespace Kestrova::Tillwick
