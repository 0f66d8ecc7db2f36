/*
 * Ties the challenge campaigns to the rest of the game. It holds the records for configuration and
 * saved state, the messages that tell of campaigns and challenges, the analytics adapter and the
 * feature itself. The feature makes campaigns, which get their challenges from the factory it
 * owns, and both report back through its public methods. Challenges see the feature through a
 * small context object that forwards to it. Messages refer to live campaigns and challenges, so
 * they are meant for use while they are delivered.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "challenges/center/challenge_center_campaign.h"
#include "core/api/analytics_event.h"
#include "features/api/app_info.h"
#include "features/api/feature_campaigns.h"

// The challenge center: a few challenges of the day and some longer ones, which the player meets while he plays.

namespace Kestrova::ChallengeCenter {

struct ChallengeCenterConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(ChallengeCenterConfig, Features::FeatureConfig)
    std::vector<ChallengeCenterCampaignDto> c;
};
// The campaign is optional, and a state without one is read as nothing to restore.
struct ChallengeCenterState {
    ENGINE_RECORD(ChallengeCenterState)
    std::optional<ChallengeCenterCampaignState> c;
};

// Holds a reference and not a copy. A listener that wants to keep the message has to make sure
// that the campaign lives longer.
struct ChallengeCenterCampaignMessage : Messaging::Message {
    explicit ChallengeCenterCampaignMessage(ChallengeCenterCampaign& campaign,
                                            Tracking::FunnelPtr funnel = {})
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
// Adds the challenge to the campaign message, so that a listener gets both from one object.
struct ChallengeMessage : ChallengeCenterCampaignMessage {
    // The campaign is taken from the challenge and dereferenced at once, so a challenge must
    // belong to a campaign before a message about it is made.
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
// Owns its reward, unlike the campaign and the challenge, which are references. What the caller
// does with his bundle afterwards doesn't change the message.
struct ChallengeCenterRewardCollectedMessage final : ChallengeMessage {
    ChallengeCenterRewardCollectedMessage(ChallengeCenterChallenge& challenge, SkuBundle reward)
        : ChallengeMessage(challenge), Reward(std::move(reward)) {}
    const SkuBundle Reward;
};

// Makes a challenge of the kind that its record names; none for kinds that it doesn't know.
class IChallengeCenterFactory {
public:
    // The feature deletes its factory through this interface, so the destructor has to be virtual.
    virtual ~IChallengeCenterFactory() = default;
    virtual std::unique_ptr<ChallengeCenterChallenge> CreateChallenge(
        const ChallengeCenterChallengeDto& config) = 0;
};

// Owns neither the provider nor the app info; both have to live as long as the adapter does.
class ChallengeCenterAnalytics final {
public:
    ChallengeCenterAnalytics(Analytics::IAnalyticsProvider* analytics, const Tillwick::IAppInfo& appInfo)
        : _analytics(analytics), _appInfo(appInfo) {}
    void SendIconClicked(const Tracking::FunnelPtr& funnel);
    void SendChallengeStarted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeCompleted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void SendChallengeProgressed(const ChallengeCenterChallenge& challenge,
                                 const Tracking::FunnelPtr& funnel);
    void SendChallengeActionClicked(const ChallengeCenterChallenge& challenge, const std::string& linkType,
                                    const std::string& linkValue, const Tracking::FunnelPtr& funnel);
    void SendChallengeRewardCollected(const ChallengeCenterChallenge& challenge,
                                      const Tracking::FunnelPtr& funnel);
    void SendChallengeSkipped(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);

private:
    Analytics::AnalyticsEventBuilder Event(const char* name,
                                           const ChallengeCenterChallenge* challenge = nullptr);

    Analytics::IAnalyticsProvider* _analytics;
    const Tillwick::IAppInfo& _appInfo;
};

// Handles one active campaign at a time, which is why the saved state has room for one while the
// configuration lists several.
class ChallengeCenterFeature final
    : public Features::AbstractFeature<ChallengeCenterConfig, ChallengeCenterState, ChallengeCenterCampaign> {
public:
    ChallengeCenterFeature(Features::FeatureContext& context,
                           std::unique_ptr<IChallengeCenterFactory> factory,
                           Analytics::IAnalyticsProvider* analytics);

    ChallengeCenterAnalytics AnalyticsAdapter;

    // For the campaign and its challenges.
    IChallengeCenterFactory& ChallengeFactory() { return *_factory; }
    // The reference points into the feature itself and stays good as long as the feature lives.
    Features::IFeatureChallengeContext& Owner() { return _owner; }
    bool IsFirstDay() const;
    // Whether there are campaigns for players after their first day.
    bool HasNonDefaultCampaigns();
    // Books the usable part of a reward, and leaves only that in it. False when that has failed.
    bool Pay(SkuBundle& reward, const char* sender, const Tracking::FunnelPtr& funnel);
    // This report and the others down to DailyChallengesReset go through Tell. An exception thrown
    // by a listener is logged there and doesn't come back to the campaign or challenge that
    // reported.
    void ChallengeActivated(ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeProgressChanged(ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeCompleted(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void ChallengeRewardCollected(ChallengeCenterChallenge& challenge, const SkuBundle& reward,
                                  const Tracking::FunnelPtr& funnel);
    void ChallengeSkipped(const ChallengeCenterChallenge& challenge, const Tracking::FunnelPtr& funnel);
    void DailyChallengesReset(ChallengeCenterCampaign& campaign);
    // For what was earned on a day or in a campaign that is over, and not taken.
    void HandOver(const SkuBundle& earned);
    // Something is to be saved that no screen needs to show.
    void NoteSeen() { SetDirty(); }

protected:
    std::unique_ptr<ChallengeCenterCampaign> CreateCampaign(
        const ChallengeCenterCampaignDto& config) override;
    std::vector<ChallengeCenterCampaign*> FilterCampaigns(engine::DateTime now) override;
    // Gives the base class the part of the saved state that belongs to the campaign.
    std::optional<ChallengeCenterCampaignState> TryDeserializeCampaign(
        const ChallengeCenterState& state) override {
        // An id of zero or less counts as no campaign, just like a missing record.
        return state.c && state.c->cid > 0 ? state.c : std::nullopt;
    }
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    // May be called while no campaign is active, and then does nothing.
    void SetReachedTaken() override {
        if (ActiveCampaign()) ActiveCampaign()->SetReachedTaken();
    }
    std::optional<ChallengeCenterState> GetSerializableState() override;
    void OnCampaignStarted(ChallengeCenterCampaign& campaign) override;
    void OnCampaignCompleted(ChallengeCenterCampaign& campaign) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    // What the challenges ask of this feature.
    struct ChallengeOwner final : Features::IFeatureChallengeContext {
        // Stores the reference and calls nothing, so it can be built while the feature is still
        // under construction.
        explicit ChallengeOwner(ChallengeCenterFeature& feature) : _feature(feature) {}
        Logging::ILogger& Logger() override { return _feature.Logger(); }
        Messaging::IMessenger& Messenger() override { return _feature.Messenger(); }
        const IUrlResolver& UrlResolver() const override { return _feature.ContentUrlResolver(); }
        bool IsEnabled() const override { return _feature.IsInitializedAndEnabled(); }
        bool IsPaused() const override { return _feature.IsPaused(); }
        // Ignores the name and makes a new, empty funnel for each call, so two calls don't share
        // one.
        Tracking::FunnelPtr CreateFunnel(const std::string&) override {
            return std::make_shared<Tracking::Funnel>();
        }

    private:
        ChallengeCenterFeature& _feature;
    };

    // Its body is in the .cpp file, so it can only be used from there. Moving a caller into this
    // header would mean moving the body as well.
    template <class Call>
    void Tell(const char* name, Call call);

    // Refers back to this very object; a copied or moved feature would leave it pointing at the
    // old one.
    ChallengeOwner _owner{*this};
    const std::unique_ptr<IChallengeCenterFactory> _factory;
    // Raised by OnEnable and OnCampaignStarted, and taken down by the next OnUpdate, whether or
    // not there is a campaign to refresh.
    bool _isRefreshDue = false;
};

}  // namespace Kestrova::ChallengeCenter
