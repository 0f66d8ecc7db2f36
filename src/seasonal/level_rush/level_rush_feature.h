#pragma once

#include <optional>
#include <vector>

#include "core/api/message.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"
#include "seasonal/api/level_rush.h"
#include "tournaments/api/tournament.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

// What a won level pays: items, or trophies for the tournaments that run.
ENGINE_ENUM(LevelRushTypes, int, SKU, TROPHY, GAE)

struct LevelRushStageDto {
    ENGINE_RECORD(LevelRushStageDto)
    int id = 0;
    int lc = 0;   // levels
    int lt = 0;   // minutes for each
    int etc = 0;  // coins for extra time
    int et = 0;   // seconds of it
    int ra = 0;   // how much a won level pays
    SkuBundle r;  // of the first item in here
};

struct LevelRushCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(LevelRushCampaignDto, Features::FeatureCampaignDto)
    LevelRushTypes it = LevelRushTypes::SKU;
    bool sro = false;
    std::vector<LevelRushStageDto> stages;
};

struct LevelRushConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LevelRushConfig, Features::FeatureConfig)
    std::vector<LevelRushCampaignDto> c;
};

struct LevelRushFeatureFeatureState {
    ENGINE_RECORD(LevelRushFeatureFeatureState)
    int id = 0;
    bool iss = false;    // it has begun for the player
    int p = 0, lsp = 0;  // levels won in a row, and how many the main popup has shown
    bool isef = false;   // he has lost his streak before
    std::int64_t tsa = 0;
};
// The same, as the framework's campaigns know it.
struct LevelRushCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(LevelRushCampaignState, Features::FeatureCampaignState)
    LevelRushFeatureFeatureState rush;
};

// Consecutive levels of the streak with one price, time and reward.
struct LevelRushStage {
    explicit LevelRushStage(const LevelRushStageDto& config);

    int ID, LevelsPerStage, ExtraTimeCost, RewardAmount;
    engine::TimeSpan TimeForLevel, ExtraTime;
    SkuItem Reward;
};

class LevelRushFeature;

// One rush: levels won in a row lead through its stages, and a lost one back to the first.
class LevelRushCampaign final
    : public Features::FeatureCampaign<LevelRushCampaignDto, LevelRushCampaignState> {
public:
    LevelRushCampaign(LevelRushFeature& feature, const LevelRushCampaignDto& config);

    LevelRushTypes Type() const { return _type; }
    const std::vector<LevelRushStage>& Stages() const { return _stages; }
    // None without stages.
    const LevelRushStage* CurrentStage() const {
        return _stages.empty() ? nullptr : &_stages[StageIndexAt(_progress)];
    }
    int CurrentStageIndex() const { return static_cast<int>(StageIndexAt(_progress)); }
    int Progress() const { return std::min(_progress, _maxProgress); }
    int Streak() const { return _progress; }
    int LastSeenProgress() const { return _lastSeenProgress; }
    int LastSeenStageIndex() const { return static_cast<int>(StageIndexAt(_lastSeenProgress)); }
    bool IsStarted() const { return _isStarted; }
    bool IsEverFailed() const { return _isEverFailed; }

    void Start();
    void AddProgress(int progress, const Tracking::FunnelPtr& funnel);
    void ResetProgress(const Tracking::FunnelPtr& funnel);
    void SetProgressViewed();

private:
    std::size_t StageIndexAt(int progress) const;
    void Serialize(LevelRushCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const LevelRushCampaignState& state) override;

    LevelRushFeature& _feature;
    LevelRushTypes _type;
    std::vector<LevelRushStage> _stages;
    int _maxProgress = 0, _progress = 0, _lastSeenProgress = 0;
    bool _isStarted = false, _isEverFailed = false;
};

struct LevelRushProgressChangedMessage final : Messaging::Message {
    LevelRushProgressChangedMessage(const LevelRushCampaign& campaign, int scoreAdded,
                                    Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(&campaign), ScoreAdded(scoreAdded) {}
    const LevelRushCampaign* const Campaign;
    const int ScoreAdded;  // 0 when the streak was lost
};
struct LevelRushRewardReceivedMessage final : Messaging::Message {
    LevelRushRewardReceivedMessage(const LevelRushCampaign& campaign, SkuItem reward,
                                   Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(&campaign), Reward(reward) {}
    const LevelRushCampaign* const Campaign;
    const SkuItem Reward;
};
struct LevelRushStageUnlockMessage final : Messaging::Message {
    LevelRushStageUnlockMessage(const LevelRushCampaign& campaign, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(&campaign) {}
    const LevelRushCampaign* const Campaign;
};

// Levels against the clock. While a rush runs, each level that is won in time pays, and more with each stage.
class LevelRushFeature final
    : public Features::AbstractFeature<LevelRushConfig, LevelRushFeatureFeatureState, LevelRushCampaign>,
      public ILevelRushStatus {
public:
    LevelRushFeature(Features::FeatureContext& context,
                     std::vector<Tournaments::ITrophyTournaments*> tournaments,
                     Analytics::IAnalyticsProvider* analytics);

    // The rush that the player is in. None before it has begun for him, which the first level that he wins does.
    LevelRushCampaign* TryGetCampaign();
    void TryStartCampaign();
    // For a level that was won in time.
    void RewardPlayer(const Tracking::FunnelPtr& funnel);
    bool TryBuyExtraTime(const Tracking::FunnelPtr& funnel);
    void SendIconClicked(const Tracking::FunnelPtr& funnel);
    void UpdateState() { SetChangedAndDirty(); }
    bool HasTrophyCampaign() const override;

protected:
    std::unique_ptr<LevelRushCampaign> CreateCampaign(const LevelRushCampaignDto& config) override {
        return std::make_unique<LevelRushCampaign>(*this, config);
    }
    std::optional<LevelRushFeatureFeatureState> GetSerializableState() override;
    std::optional<LevelRushCampaignState> TryDeserializeCampaign(
        const LevelRushFeatureFeatureState& state) override;
    Features::SavedCampaign CampaignIn(const std::string& state) override {
        const auto saved = ParseState<LevelRushFeatureFeatureState>(state);
        return saved ? Saved(saved->id) : Features::SavedCampaign();
    }

private:
    LevelRushCampaign* Current();

    const std::vector<Tournaments::ITrophyTournaments*> _tournaments;
    Analytics::IAnalyticsProvider* _analytics;
};

}  // namespace Kestrova::Tillwick
