#pragma once

#include <memory>
#include <string>
#include <utility>

#include "features/api/feature_campaigns.h"
#include "player/api/late_rewards.h"

// The features that reward coming back: bonus calendars, chests for active days, the hourly bonus. All of them wait for a
// time, tell that a reward is ready, and pay it in the same way.

namespace Kestrova::Tillwick {

// The base of their messages, each of which tells of a campaign: "HourlyBonusReadyMessage(Campaign={Spring (7), Active})".
template <class TCampaign>
struct CampaignMessage : Messaging::Message {
    explicit CampaignMessage(TCampaign& campaign, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Campaign(campaign) {}
    std::string ToString() const override { return ClassName() + "(Campaign=" + Campaign.ToString() + ")"; }

    TCampaign& Campaign;
};

template <class TCampaign>
struct RewardCollectedMessage : CampaignMessage<TCampaign> {
    RewardCollectedMessage(TCampaign& campaign, SkuBundle reward, Tracking::FunnelPtr funnel)
        : CampaignMessage<TCampaign>(campaign, std::move(funnel)), Reward(std::move(reward)) {}

    SkuBundle Reward;
};

// `TCampaign` has an operation `Check`, which gets the time at every update of the feature.
template <class TConfig, class TState, class TCampaign>
class TimedRewardFeature : public Features::AbstractFeature<TConfig, TState, TCampaign> {
public:
    using Base = Features::AbstractFeature<TConfig, TState, TCampaign>;
    using Base::Base;

    // May raise rewards before they are paid.
    std::shared_ptr<Features::IFeatureRewardModifier> RewardModifier;

    // What the player really gets: without what he can't use at the moment, and raised.
    SkuBundle ApplyRewardModifiers(SkuBundle reward, const Tracking::FunnelPtr& funnel) {
        Guarded("Filtered", [&] { reward = reward.Filtered(); });
        if (RewardModifier) {
            Guarded("RewardModifier", [&] {
                SkuBundle modified = reward;
                RewardModifier->Apply(modified, funnel);
                reward = std::move(modified);
            });
        }
        return reward;
    }
    // Puts the reward into the inventory, and calls `collected` when it has arrived there. False when it was refused: it
    // can still be collected.
    template <class Collected>
    bool CollectReward(const std::string& bonusType, const SkuBundle& reward,
                       const Tracking::FunnelPtr& funnel, Collected collected) {
        const Payout payout = Pay(this->Inventory(), reward, {bonusType, this->Tag(), funnel});
        if (payout == Payout::Paid) Guarded("OnBonusCollected", collected);
        this->SetChangedAndDirty();
        return payout != Payout::Failed;
    }
    // Its campaigns do it themselves.
    using Base::HandOver;
    // For what has changed with a campaign: tells the others by `call`, and saves it.
    template <class Call>
    void Tell(const char* name, Call call) {
        Guarded(name, call);
        this->SetChangedAndDirty();
    }
    // Those who hear of it can't disturb the campaign.
    template <class Call>
    void Guarded(const char* name, Call call) {
        try {
            call();
        } catch (...) {
            this->LogFailure(name, engine::Error::current());
        }
    }

protected:
    void OnUpdate() override {
        if (TCampaign* campaign = this->ActiveCampaign()) campaign->Check(this->Now());
    }
};

// When the next reward can be taken. The times are DateTime::min() as long as there are none.
struct RewardWindow {
    engine::DateTime Last, Next;
    bool IsReady = false;  // it has been told

    bool IsOpen(engine::DateTime now) const { return Next > Last && Next <= now; }
    engine::TimeSpan Countdown(engine::DateTime now) const {
        return Next > Last && Next > now ? Next - now : engine::TimeSpan::zero();
    }
};

}  // namespace Kestrova::Tillwick
