/*
 * Holds the saga's saved state, its campaigns, its messages and the feature that ties them
 * together. The feature creates a SagaCampaign from config, and the campaign keeps a reference
 * back to read the levels and trial counters from it. Rewards for levels are campaigns too, but
 * they live in a list of their own and never become the active one. Other code learns of a
 * campaign's start, a ready trial or a collected reward through the messages.
 */
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/api/messenger.h"
#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"
#include "puzzle/api/level_bank.h"
#include "seasonal/api/level_features.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

// The defaults are those of a new player; FetchAsync uses them when nothing was saved.
struct SagaState {
    ENGINE_RECORD(SagaState)
    int lvl = 0;
    // 0 stands for nothing saved, and FetchAsync then puts the present time in its place.
    std::int64_t ted = 0;  // when the last trial ended, in Unix seconds
    int tsl = 0;           // the level at which the running trial began; 0 for none
    // Whether the lessons on playing a saga level (tc) and on the letter wheel (ltc) are
    // completed.
    bool tc = false, ltc = false;
    int tpc = 0;    // trials played to their end
    // Counted like tpc, so 0 is the first trial; -1 therefore means that none was reported.
    int lsto = -1;  // the one whose start was reported last
};
struct SagaCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(SagaCampaignState, Features::FeatureCampaignState)
};

class SagaFeature;

// How much of the saga a player gets: all of it, or a few levels now and then, as a trial.
class SagaCampaign final : public Features::FeatureCampaign<SagaCampaignDto, SagaCampaignState> {
public:
    SagaCampaign(SagaFeature& feature, const SagaCampaignDto& config);

    bool IsTrial() const { return _config.tr; }
    // A level of the main game, compared with PlayerLevel(), whereas MaxLevel counts levels of the
    // saga.
    int UnlockLevel() const { return _config.ul; }
    int MaxLevel() const { return _config.ml; }
    int TrialLevelsCount() const;
    bool IsSagaLevelsAccessible() const;
    // The longest span when it never opens.
    engine::TimeSpan TimeUntilTrialUnlock() const;
    // Called by SagaFeature::OnUpdate while this is the active campaign.
    void Update();
    bool CanActivate(engine::DateTime now) const override;

private:
    const SagaCampaignTrialAccessDto* TrialAccess() const;
    // Chosen anew at each start.
    bool TryDeserialize(engine::DateTime, const SagaCampaignState&) override { return false; }

    // Not owned: the feature has to outlive its campaigns.
    SagaFeature& _feature;
    // A copy, so the campaign doesn't depend on how long the config it was made from lives.
    const SagaCampaignDto _config;
    // Set when the trial was reported to the feature, and never cleared in this object.
    bool _trialReady = false;
};

// What a player gets for winning one particular saga level, if the campaign's own conditions and
// the segments allow it.
class SagaLevelRewardCampaign final : public Features::FeatureCampaign<> {
public:
    SagaLevelRewardCampaign(Features::IFeatureCampaignContext& feature, const SagaLevelRewardDto& config)
        : FeatureCampaign(feature, config), Level(config.lvl), Reward(config.r), BundleImageUrl(config.img) {}
    const int Level;
    const SkuBundle Reward;
    const std::string BundleImageUrl;  // empty for none
};

// The messages carry a bare pointer to a campaign that the feature owns. A receiver that wants to
// keep something for later should copy the values.
struct SagaCampaignStartedMessage final : Messaging::Message {
    explicit SagaCampaignStartedMessage(const SagaCampaign& campaign) : Campaign(&campaign) {}
    const SagaCampaign* const Campaign;
};
struct SagaTrialReadyMessage final : Messaging::Message {
    explicit SagaTrialReadyMessage(const SagaCampaign& campaign) : Campaign(&campaign) {}
    const SagaCampaign* const Campaign;
};
struct SagaLevelRewardCollectedMessage final : Messaging::Message {
    SagaLevelRewardCollectedMessage(const SagaLevelRewardCampaign& campaign, SkuBundle reward,
                                    Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(&campaign), Reward(std::move(reward)) {}
    const SagaLevelRewardCampaign* const Campaign;
    // What was announced as paid, after Filtered(); it may hold less than Campaign->Reward.
    const SkuBundle Reward;
};

// A second way of levels beside the game's own, on a map. Subscribers may walk it to its end, others for a few levels at
// a time.
class SagaFeature final : public Features::AbstractFeature<SagaConfig, SagaState, SagaCampaign>,
                          public ISagaFeature {
public:
    SagaFeature(Features::FeatureContext& context, std::shared_ptr<LevelBank::ILevelBank> levels,
                Analytics::IAnalyticsProvider* analytics);
    // Tells a running UpdateLevels that the feature is gone.
    ~SagaFeature() override { _life.cancel(); }

    // The last level won.
    int Level() const override { return _level; }
    void SetLevel(int level) override;
    int SelectedLevel() const override { return _selectedLevel; }
    // 0 also when there is no active campaign, so it doesn't by itself mean that there is no
    // limit.
    int MaxLevel() const override { return ActiveCampaign() ? ActiveCampaign()->MaxLevel() : 0; }
    // Kept for this session only: it isn't part of SagaState.
    void SetSelectedLevel(int level) { _selectedLevel = level; }
    std::string BackgroundUrl() const override;
    LevelBank::ILevelBank* Levels() const override { return _levels.get(); }
    bool LetterWheelTutorialCompleted() const override { return _letterWheelTutorialCompleted; }
    void SetLetterWheelTutorialCompleted() override;
    bool PlaySagaLevelTutorialCompleted() const { return _playSagaLevelTutorialCompleted; }
    void SetPlaySagaLevelTutorialCompleted();
    engine::DateTime LastTrialEndTime() const { return _lastTrialEndTime; }
    int CompletedTrialsCount() const { return _completedTrialsCount; }
    int PlayerLevel() const { return Player().Level(); }
    const SagaLevelRewardCampaign* TryGetLevelReward(int level) const;
    std::optional<SkuBundle> TryCollectLevelReward(int level, const Tracking::FunnelPtr& funnel) override;
    void SendIconClicked(const Tracking::FunnelPtr& funnel);
    void OnSagaTrialReady(const SagaCampaign& campaign);

protected:
    std::unique_ptr<SagaCampaign> CreateCampaign(const SagaCampaignDto& config) override {
        return std::make_unique<SagaCampaign>(*this, config);
    }
    engine::Task<void> InitializeAsync(std::shared_ptr<const SagaConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<SagaState> state, engine::CancelToken token) override;
    std::optional<SagaState> GetSerializableState() override;
    // Passes the start on to whoever listens; the campaign needs no further setup here.
    void OnCampaignStarted(SagaCampaign& campaign) override {
        Messenger().Send(SagaCampaignStartedMessage(campaign));
    }
    void OnEnable() override;
    void OnUpdate() override;

private:
    // Takes a pointer and not this, as it can still be waiting when the feature is destroyed.
    static engine::Task<void> UpdateLevels(SagaFeature* self);

    std::shared_ptr<LevelBank::ILevelBank> _levels;
    // Not owned.
    Analytics::IAnalyticsProvider* _analytics;
    // Filled once from the config in InitializeAsync; the messages about rewards point into it.
    std::vector<std::unique_ptr<SagaLevelRewardCampaign>> _rewards;
    engine::CancelSource _life;
    engine::Subscription _languageChanged;
    // Except for _selectedLevel these are saved, and a change to them must be followed by
    // SetChangedAndDirty().
    int _level = 0, _selectedLevel = 0, _trialStartLevel = 0, _completedTrialsCount = 0,
        _lastSentTrialStartOrdinal = -1;
    bool _playSagaLevelTutorialCompleted = false, _letterWheelTutorialCompleted = false;
    engine::PastTime _lastTrialEndTime;
};

}  // namespace Kestrova::Tillwick
