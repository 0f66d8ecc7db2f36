#pragma once

#include <map>

#include "challenges/center/challenge_center_feature.h"
#include "core/api/update.h"
#include "features/api/bi_properties.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// So many minutes of play without a break.
class ReachSessionTimeChallenge final : public ChallengeCenter::ChallengeCenterChallenge {
public:
    ReachSessionTimeChallenge(const ChallengeCenter::ChallengeCenterChallengeDto& config,
                              PlayerLoop::IUpdateProvider& updates);
    int Elapsed() const;  // seconds

protected:
    void OnInitialize() override;
    void OnStart(engine::DateTime now, const Tracking::FunnelPtr& funnel) override;
    void OnCompleted(engine::DateTime now, const Tracking::FunnelPtr& funnel) override;
    void OnReset() override;

private:
    PlayerLoop::IUpdateProvider& _updates;
    engine::Subscription _update;
    double _beginning = 0;
};

// Knows all kinds of challenges: what each one counts, and whom it is for. Its services are asked for while challenges
// run, when all of them exist.
class ChallengeCenterFactory final : public ChallengeCenter::IChallengeCenterFactory {
public:
    using Dto = ChallengeCenter::ChallengeCenterChallengeDto;
    using Challenge = ChallengeCenter::ChallengeCenterChallenge;

    explicit ChallengeCenterFactory(IServiceProvider& services);
    // The goal may follow what the player is used to.
    std::unique_ptr<Challenge> CreateChallenge(const Dto& config) override;
    std::size_t Count() const { return _kinds.size(); }

private:
    void AddLevelKinds();
    void AddFarmKinds();
    void AddAccountKinds();
    void AddFeatureKinds();
    void AddPurchaseKinds();
    void AddChallengeKinds();
    // Of the number in the record, or one that is met at once.
    template <class TMessage>
    void Count(const char* id, typename ChallengeCenter::MessageChallenge<TMessage>::Count count = {},
               Challenge::Rules rules = {});
    template <class TMessage>
    void Once(const char* id, typename ChallengeCenter::MessageChallenge<TMessage>::Count count = {},
              Challenge::Rules rules = {});
    // Whether the feature of this name is there for the player, or still on its way. There may be nothing to do in it now.
    Challenge::Rules NeedsFeature(std::string tag, std::function<bool()> isRunning = {});
    Challenge::Rules NeedsTasks();

    IServiceProvider& _services;
    std::map<std::string, std::function<std::unique_ptr<Challenge>(const Dto&)>, std::less<>> _kinds;
};

}  // namespace Kestrova::Tillwick
