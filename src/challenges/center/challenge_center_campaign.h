#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "challenges/center/challenge.h"
#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"

// Hands out the challenges of a day and some longer ones.

namespace Kestrova::ChallengeCenter {

struct ChallengeCenterCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(ChallengeCenterCampaignDto, Features::FeatureCampaignDto)
    bool dc = false;                     // for a player's first day only
    std::int32_t dcaao = 0, dcmpd = 0;   // daily challenges at once, and at most in a day
    std::int32_t rgcaao = 0, gcaao = 0;  // general ones at once: drawn, and all
    std::int32_t ardchc = 0;             // daily challenges that earn the additional reward
    SkuBundle dcar;
    std::vector<ChallengeCenterChallengeDto> c;
};
struct ChallengeCenterCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(ChallengeCenterCampaignState, Features::FeatureCampaignState)
    std::int64_t ladct = 0;                   // when daily challenges were last handed out, in Unix seconds
    std::int32_t lagci = -1;                  // the last one of the rotation
    std::int32_t aac = 0, cdchc = 0, pp = 0;  // daily ones handed out, completed, and seen to be completed
    bool isarc = false;                       // the additional reward was collected
    std::vector<ChallengeCenterChallengeState> dcs, gcs, chwc;  // both lists, and what waits for its time
    std::vector<std::string> cchid;                             // general ones that won't come again
    SkuBundle ow;                                               // for those that are completed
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
    bool IsOver() const;
    void SetAdditionalRewardProgressViewed();
    void ChallengeProgressChanged(const ChallengeCenterChallenge& challenge);

    bool CanDeactivate(engine::DateTime) const override { return IsActive() && IsOver(); }
    SkuBundle Untaken() const;
    void SetReachedTaken();

protected:
    void OnActivate(engine::DateTime now) override;
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override;
    void Serialize(ChallengeCenterCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const ChallengeCenterCampaignState& state) override;

private:
    // What was earned and not taken doesn't go with its day.
    void BeginDay();
    bool IsAdditionalRewardWaiting() const;
    SkuBundle UntakenOf(const ChallengeList& challenges) const;
    SkuBundle UntakenOfDay() const;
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
    engine::PastTime _lastHandOut;  // or when the day was begun
    bool _isAdditionalRewardCollected = false;
};

}  // namespace Kestrova::ChallengeCenter
