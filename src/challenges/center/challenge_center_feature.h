#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "analytics/api/analytics_event.h"
#include "challenges/center/challenge.h"
#include "features/api/app_info.h"
#include "features/api/feature_campaigns.h"

// The challenge center: a few challenges of the day and some longer ones, which the player meets while he plays.

namespace Kestrova::ChallengeCenter {

struct ChallengeCenterCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(ChallengeCenterCampaignDto, Features::FeatureCampaignDto)
    bool dc = false;                       // for a player's first day only
    std::int32_t dcaao = 0, dcmpd = 0;     // daily challenges at once, and at most in a day
    std::int32_t rgcaao = 0, gcaao = 0;    // general ones at once: drawn, and all
    std::int32_t ardchc = 0;               // daily challenges that earn the additional reward
    SkuBundle dcar;
    std::vector<ChallengeCenterChallengeDto> c;
};
struct ChallengeCenterConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(ChallengeCenterConfig, Features::FeatureConfig)
    std::vector<ChallengeCenterCampaignDto> c;
};
struct ChallengeCenterCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(ChallengeCenterCampaignState, Features::FeatureCampaignState)
    std::int64_t ladct = 0;    // when daily challenges were last handed out, in Unix seconds
    std::int32_t lagci = -1;   // the last one of the rotation
    std::int32_t aac = 0, cdchc = 0, pp = 0;  // daily ones handed out, completed, and seen to be completed
    bool isarc = false;        // the additional reward was collected
    std::vector<ChallengeCenterChallengeState> dcs, gcs, chwc;  // both lists, and what waits for its time
    std::vector<std::string> cchid;                             // general ones that won't come again
};
struct ChallengeCenterState {
    ENGINE_RECORD(ChallengeCenterState)
    std::optional<ChallengeCenterCampaignState> c;
};

class ChallengeCenterFeature;
using ChallengeList = std::vector<ChallengeCenterChallenge*>;

class ChallengeCenterCampaign final
    : public Features::FeatureCampaign<ChallengeCenterCampaignDto, ChallengeCenterCampaignState> {
public:
    ChallengeCenterCampaign(ChallengeCenterFeature& feature, const ChallengeCenterCampaignDto& config);

    bool IsDefault() const { return _config.dc; }
    int MaxAvailableDailyChallengesPerDay() const { return _config.dcmpd; }
    int AmountOfDailyChallengesForReward() const { return _config.ardchc; }
    const SkuBundle& AdditionalReward() const { return _config.dcar; }
    int CompletedDailyChallengesCount() const { return _completedDaily; }
    int LastSeenAdditionalRewardProgress() const { return _lastSeenCompletedDaily; }
    bool IsAdditionalRewardCollected() const { return _isAdditionalRewardCollected; }
    // Those that are on offer.
    const ChallengeList& DailyChallenges() const { return _daily; }
    const ChallengeList& GeneralChallenges() const { return _general; }
    int RewardsToCollect() const;
    // Whether the game leads on from a challenge while a level is played.
    bool MayLeaveLevels() { return Data().GetBool("isctainw"); }

    // Whether the challenges of the day are those of a day before.
    bool IsNewDay() const;
    // Take away what is out of date and hand out what is missing. Completed ones come first.
    const ChallengeList& RefreshDailyChallenges();
    const ChallengeList& RefreshGeneralChallenges();
    // Lets those that run go on after a restart.
    void ContinueChallenges();

    // Whether there is another one in its place.
    bool IsNextChallengeAvailable(const ChallengeCenterChallenge& challenge) const;
    void SkipChallenge(ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    // What the player got; a reward that couldn't be booked can be taken again.
    std::optional<SkuBundle> TryCollectChallengeReward(ChallengeCenterChallenge& challenge,
                                                       const Tracking::FunnelPtr& funnel);
    std::optional<SkuBundle> TryCollectAdditionalDailyChallengesReward(const Tracking::FunnelPtr& funnel);
    // Everything that was earned and not taken. For a campaign that is over.
    SkuBundle CollectWaitingRewards(const Tracking::FunnelPtr& funnel);
    bool IsOver() const;
    void SetAdditionalRewardProgressViewed();
    void ChallengeProgressChanged(const ChallengeCenterChallenge& challenge);

    bool CanDeactivate(engine::DateTime) const override { return IsActive() && IsOver(); }

protected:
    void OnActivate(engine::DateTime now) override;
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override;
    void Serialize(ChallengeCenterCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const ChallengeCenterCampaignState& state) override;

private:
    void BeginDay();
    // Rewards that were earned and not taken don't go with their day.
    void PayWaiting(ChallengeCenterChallenge& challenge);
    void Sweep(ChallengeList& list);
    void HandOut(ChallengeList& list, ChallengeCenterChallenge& challenge, bool afterSkip);
    ChallengeList Draw(const ChallengeList& candidates, const ChallengeList& listed, int count) const;
    void SelectNextDailyChallenges(bool afterSkip);
    void Replace(ChallengeCenterChallenge& challenge, bool afterSkip);
    void SelectRandomGeneral(bool afterSkip);
    void SelectRotation(bool afterSkip);
    bool IsFree(const ChallengeCenterChallenge& challenge, const ChallengeList& listed) const;
    ChallengeCenterChallenge* Find(const std::string& uniqueId, bool isDaily) const;

    ChallengeCenterFeature& _feature;
    const ChallengeCenterCampaignDto _config;
    std::vector<std::unique_ptr<ChallengeCenterChallenge>> _challenges;
    ChallengeList _allDaily, _allGeneral;  // in the order of their records
    ChallengeList _daily, _general;        // on offer
    int _handedOutDaily = 0, _completedDaily = 0, _lastSeenCompletedDaily = 0, _lastOfRotation = -1;
    engine::DateTime _lastHandOut;  // or when the day was begun
    bool _isAdditionalRewardCollected = false;
};

struct ChallengeCenterCampaignMessage : Messaging::Message {
    explicit ChallengeCenterCampaignMessage(ChallengeCenterCampaign& campaign, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Campaign(campaign) {}
    std::string ToString() const override { return ClassName() + "(Campaign=" + Campaign.ToString() + ")"; }
    ChallengeCenterCampaign& Campaign;
};
struct ChallengeCenterCampaignStartedMessage final : ChallengeCenterCampaignMessage {
    using ChallengeCenterCampaignMessage::ChallengeCenterCampaignMessage;
};
struct ChallengeCenterCampaignCompletedMessage final : ChallengeCenterCampaignMessage {
    using ChallengeCenterCampaignMessage::ChallengeCenterCampaignMessage;
};
struct ChallengeCenterDailyChallengesResetMessage final : ChallengeCenterCampaignMessage {
    using ChallengeCenterCampaignMessage::ChallengeCenterCampaignMessage;
};
struct ChallengeMessage : ChallengeCenterCampaignMessage {
    explicit ChallengeMessage(ChallengeCenterChallenge& challenge, Tracking::FunnelPtr funnel = {})
        : ChallengeCenterCampaignMessage(*challenge.Campaign(), std::move(funnel)), Challenge(challenge) {}
    std::string ToString() const override {
        return ClassName() + "(Campaign=" + Campaign.ToString() + ", Challenge=" + Challenge.ToString() + ")";
    }
    ChallengeCenterChallenge& Challenge;
};
struct ChallengeCenterChallengeActivatedMessage final : ChallengeMessage {
    using ChallengeMessage::ChallengeMessage;
};
struct ChallengeCenterProgressChangedMessage final : ChallengeMessage {
    using ChallengeMessage::ChallengeMessage;
};
struct ChallengeCenterRewardCollectedMessage final : ChallengeMessage {
    ChallengeCenterRewardCollectedMessage(ChallengeCenterChallenge& challenge, SkuBundle reward)
        : ChallengeMessage(challenge), Reward(std::move(reward)) {}
    const SkuBundle Reward;
};

// Makes a challenge of the kind that its record names; none for kinds that it doesn't know.
class IChallengeCenterFactory {
public:
    virtual ~IChallengeCenterFactory() = default;
    virtual std::unique_ptr<ChallengeCenterChallenge> CreateChallenge(const ChallengeCenterChallengeDto& config) = 0;
};

class ChallengeCenterAnalytics final {
public:
    ChallengeCenterAnalytics(Analytics::IAnalyticsProvider* analytics, const Tillwick::IAppInfo& appInfo)
        : _analytics(analytics), _appInfo(appInfo) {}
    void SendIconClicked(const Tracking::FunnelPtr& funnel);
    void SendChallengeStarted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeCompleted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeProgressed(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeActionClicked(const ChallengeCenterChallenge& challenge, const std::string& linkType,
                                    const std::string& linkValue, const Tracking::FunnelPtr& funnel);
    void SendChallengeRewardCollected(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeSkipped(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);

private:
    Analytics::AnalyticsEventBuilder Event(const char* name, const ChallengeCenterChallenge* challenge = nullptr);

    Analytics::IAnalyticsProvider* _analytics;
    const Tillwick::IAppInfo& _appInfo;
};

class ChallengeCenterFeature final
    : public Features::AbstractFeature<ChallengeCenterConfig, ChallengeCenterState, ChallengeCenterCampaign> {
public:
    ChallengeCenterFeature(Features::FeatureContext& context, std::unique_ptr<IChallengeCenterFactory> factory,
                           Analytics::IAnalyticsProvider* analytics);

    ChallengeCenterAnalytics AnalyticsAdapter;

    // For the campaign and its challenges.
    IChallengeCenterFactory& ChallengeFactory() { return *_factory; }
    Features::IFeatureChallengeContext& Owner() { return _owner; }
    bool IsFirstDay() const;
    // Whether there are campaigns for players after their first day.
    bool HasNonDefaultCampaigns();
    // Books the usable part of a reward, and leaves only that in it. False when that has failed.
    bool Pay(SkuBundle& reward, const char* sender, const Tracking::FunnelPtr& funnel);
    void ChallengeActivated(ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeProgressChanged(ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeCompleted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeRewardCollected(ChallengeCenterChallenge& challenge, const SkuBundle& reward,
                                  const Tracking::FunnelPtr& funnel);
    void ChallengeSkipped(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void DailyChallengesReset(ChallengeCenterCampaign& campaign);
    // What was paid without a tap of the player, because its day or its campaign was over. He is told of it once.
    void NotePaidLate(const SkuBundle& reward) { _paidLate.Add(reward); }
    SkuBundle TakePaidLate() { return std::exchange(_paidLate, {}); }
    // Something is to be saved that no screen needs to show.
    void NoteSeen() { SetDirty(); }

protected:
    std::unique_ptr<ChallengeCenterCampaign> CreateCampaign(const ChallengeCenterCampaignDto& config) override;
    std::vector<ChallengeCenterCampaign*> FilterCampaigns(engine::DateTime now) override;
    std::optional<ChallengeCenterCampaignState> TryDeserializeCampaign(const ChallengeCenterState& state) override;
    std::optional<ChallengeCenterState> GetSerializableState() override;
    void OnCampaignStarted(ChallengeCenterCampaign& campaign) override;
    void OnCampaignCompleted(ChallengeCenterCampaign& campaign) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    // What the challenges ask of this feature.
    struct ChallengeOwner final : Features::IFeatureChallengeContext {
        explicit ChallengeOwner(ChallengeCenterFeature& feature) : _feature(feature) {}
        Logging::ILogger& Logger() override { return _feature.Logger(); }
        Messaging::IMessenger& Messenger() override { return _feature.Messenger(); }
        const IUrlResolver& UrlResolver() const override { return _feature.ContentUrlResolver(); }
        bool IsEnabled() const override { return _feature.IsInitializedAndEnabled(); }
        bool IsPaused() const override { return _feature.IsPaused(); }
        Tracking::FunnelPtr CreateFunnel(const std::string&) override { return std::make_shared<Tracking::Funnel>(); }

    private:
        ChallengeCenterFeature& _feature;
    };

    template <class Call>
    void Tell(const char* name, Call call);

    ChallengeOwner _owner{*this};
    const std::unique_ptr<IChallengeCenterFactory> _factory;
    SkuBundle _paidLate;
    bool _isRefreshDue = false;
};

}  // namespace Kestrova::ChallengeCenter
