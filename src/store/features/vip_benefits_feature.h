/*
 * Describes what a VIP subscription is worth and keeps track of it. The campaign answers from its
 * configuration alone, while the feature finds out whether the player subscribes, chooses when the
 * offer may open and stores its own small state. Other features ask it for benefits through
 * IVipBenefitsFeature and get neutral values when there is no campaign. It is also the factory for
 * its campaigns' triggers, which share its time of the last offer.
 */
#pragma once

#include "core/api/analytics_event.h"
#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "player/api/payments.h"
#include "store/api/promo_cooldown.h"
#include "store/api/vip_benefits.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova {
class Player2;
}

namespace Kestrova::Tillwick {

class IPurchasingApi;
class VipBenefitsFeature;

struct VipBenefitsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(VipBenefitsCampaignState, Features::FeatureCampaignState)
};
// GetSerializableState fills this and FetchAsync reads it back; zeros mean that nothing was bought
// or offered yet.
struct VipBenefitsState {
    ENGINE_RECORD(VipBenefitsState)
    std::int32_t sc = 0;  // subscriptions bought so far
    std::int64_t lo = 0;  // when the offer last opened by itself, in Unix seconds
};

// What subscribers get, and the plans that are offered.
class VipBenefitsCampaign final
    : public Features::FeatureCampaign<VipBenefitsCampaignDto, VipBenefitsCampaignState> {
public:
    VipBenefitsCampaign(Features::IFeatureCampaignContext& feature, const VipBenefitsCampaignDto& config)
        : FeatureCampaign(feature, config), _config(config) {}

    float WordGameRewardMultiplier() const { return _config.wgm; }
    float BrilliancePointsMultiplier() const { return _config.bm; }
    bool NoAdsEnabled() const { return _config.na; }
    const std::vector<std::int32_t>& PaymentOptions() const { return _config.po; }  // groups
    // `plan` is a place in the list, from 0 on. With two savings configured, SavingOf(2) is
    // already past the end and gives 0.
    std::int32_t SavingOf(std::size_t plan) const { return plan < _config.sp.size() ? _config.sp[plan] : 0; }
    // Only the exact text "1" turns it on; "true" doesn't.
    bool ShowsStoreOffer() { return Data().GetString("show_store_offer") == "1"; }

protected:
    // The campaign has nothing of its own to restore, so any saved state will do.
    bool TryDeserialize(engine::DateTime, const VipBenefitsCampaignState&) override { return true; }

private:
    // A copy, so the list that PaymentOptions returns lives as long as the campaign.
    const VipBenefitsCampaignDto _config;
};

// The VIP subscription: whether the player has one, and what it is good for.
class VipBenefitsFeature final
    : public Features::AbstractFeature<VipBenefitsConfig, VipBenefitsState, VipBenefitsCampaign>,
      public IVipBenefitsFeature,
      private Features::IFeatureTriggerFactory {
public:
    // `payments`, `globalCooldown` and `player` are kept by reference and must outlive the
    // feature. `segments` may be null; it is tested before each use.
    VipBenefitsFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                       IPurchasingApi& purchasing, IPromoGlobalCooldownProvider& globalCooldown,
                       Player2& player, Segments::ISegmentQueryManager* segments,
                       Analytics::IAnalyticsProvider* analytics);

    // The plan that the player has subscribed to.
    const PaymentPageOption* TryGetActiveVipSubscription() const;
    // Only the testers' console has this: as if he had subscribed to the first one.
    void SetVipCheatActive(bool isActive);
    bool IsVipCheatActive() const { return _isVipCheatActive; }
    // Worked out anew on each call. The answer can change just because time passes, with no event
    // to tell of it, which is why OnUpdate compares it with the last one.
    bool IsVipSubscriptionActive() const override { return TryGetActiveVipSubscription() != nullptr; }
    // This and the two multipliers below ask the campaign, not the subscription. They follow a
    // change of the subscription only because that starts a new campaign.
    bool HasNoAds() override {
        const VipBenefitsCampaign* campaign = TryGetCampaign();
        return campaign && campaign->NoAdsEnabled();
    }
    float WordGameRewardMultiplier() override {
        const VipBenefitsCampaign* campaign = TryGetCampaign();
        // 1 leaves a reward as it is, and TryCollectWordGameExtraReward adds nothing for it.
        return campaign ? campaign->WordGameRewardMultiplier() : 1;
    }
    float BrilliancePointsMultiplier() override {
        const VipBenefitsCampaign* campaign = TryGetCampaign();
        return campaign ? campaign->BrilliancePointsMultiplier() : 1;
    }
    // Whether the offer may open by itself at a moment of this name.
    bool TryTriggerOffer(const std::string& trigger);
    std::optional<SkuBundle> TryCollectWordGameExtraReward(const SkuBundle& levelReward,
                                                           const Tracking::FunnelPtr& funnel) override;

protected:
    void OnUpdate() override;
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;
    engine::Task<void> FetchAsync(std::optional<VipBenefitsState> state, engine::CancelToken token) override;
    std::optional<VipBenefitsState> GetSerializableState() override {
        VipBenefitsState state;
        state.sc = _subscriptionCount;
        // Whole seconds, the same unit that FetchAsync expects.
        state.lo = _lastOffer.toUnixSeconds();
        return state;
    }
    std::unique_ptr<VipBenefitsCampaign> CreateCampaign(const VipBenefitsCampaignDto& config) override {
        return std::make_unique<VipBenefitsCampaign>(*this, config);
    }

private:
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;

    PaymentPageCollection& _payments;
    IPromoGlobalCooldownProvider& _globalCooldown;
    Player2& _player;
    Segments::ISegmentQueryManager* _segments;
    Analytics::IAnalyticsProvider* _analytics;
    std::int32_t _subscriptionCount = 0;
    // The offer's triggers hold a reference to this field: assign to it, but don't replace it by
    // another object.
    engine::PastTime _lastOffer = engine::DateTime::fromUnixSeconds(0);
    // `_wasSubscribed` is the status at the last update. It isn't saved and starts as false, so
    // for a player who subscribes already the first update that sees it starts a new campaign.
    bool _isVipCheatActive = false, _wasSubscribed = false;
    engine::Subscription _storeReady;
    // Its number is never read. Only its lifetime counts: work that is posted for later holds a
    // weak pointer to it and sees by that whether the feature still exists.
    std::shared_ptr<int> _alive = std::make_shared<int>(0);
};

}  // namespace Kestrova::Tillwick
