#pragma once

#include <map>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "player/api/late_rewards.h"
#include "promotions/offers/promotion_events.h"
#include "promotions/offers/promotion_trigger.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Teams {
class TeamsFeature;
}

namespace Kestrova::Tillwick {

// Who buys gets something on top. The kinds differ in when that can be taken:
//   Default      once both others have been bought
//   Stairs       the same, but the first thing that is bought ends the promotion
//   OnePlusOne   after each purchase
//   OnePlusTwo   after each purchase, two of them
//   TeamGift     by the player's teammates: each purchase brings them something
ENGINE_ENUM(ThreePartedPromotionType, std::int32_t, None = 0, Default = 1, Stairs = 2, OnePlusOne = 3,
            OnePlusTwo = 4, TeamGift = 5)
ENGINE_ENUM(ThreePartedPromotionOfferType, std::int32_t, Payment = 0, VideoReward = 1)

struct ThreePartedPromotionOfferDto {
    ENGINE_RECORD(ThreePartedPromotionOfferDto)
    std::int32_t id = 0;  // from 1 on, in their order
    ThreePartedPromotionOfferType t = ThreePartedPromotionOfferType::Payment;
    std::int32_t ppo = 0;  // group of the payment option, which says what is in it, also when it's free
    std::int32_t cp = 0;
    bool st = false;  // free, once others have been claimed
    std::string backUrl, biUrl;
    SkuBundle tr;  // for each of his team
};
struct ThreePartedPromotionCampaignDto : TriggeredCampaignDto {
    ENGINE_RECORD_OF(ThreePartedPromotionCampaignDto, TriggeredCampaignDto)
    ThreePartedPromotionType vt = ThreePartedPromotionType::None;
    AppModes m = AppModes::None;  // where its button shows
    std::vector<ThreePartedPromotionOfferDto> offers;
};
struct ThreePartedPromotionConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(ThreePartedPromotionConfig, Features::FeatureConfig)
    std::vector<ThreePartedPromotionCampaignDto> c;
};
std::vector<std::string> FaultsOf(const ThreePartedPromotionConfig& config);

// Field names are keys of the player's save.
struct ThreePartedPromotionOfferState {
    ENGINE_RECORD(ThreePartedPromotionOfferState)
    std::int32_t id = 0;
    std::int32_t cc = 0, scc = 0;  // claims in all, and those that count for what is free
    bool isw = false, isl = false;
};
struct ThreePartedPromotionCampaignState : TriggeredCampaignState {
    ENGINE_RECORD_OF(ThreePartedPromotionCampaignState, TriggeredCampaignState)
    std::vector<ThreePartedPromotionOfferState> o;
    SkuBundle ow;  // what is free by now, and wasn't taken
};
struct ThreePartedPromotionFeatureState {
    ENGINE_RECORD(ThreePartedPromotionFeatureState)
    std::optional<ThreePartedPromotionCampaignState> c;
};

class ThreePartedPromotionFeature;

class ThreePartedPromotionOffer final {
public:
    explicit ThreePartedPromotionOffer(const ThreePartedPromotionOfferDto& config) : _config(config) {
        Reset();
    }

    std::int32_t Id() const { return _config.id; }
    std::int32_t PaymentGroup() const { return _config.ppo; }
    bool IsStipulated() const { return _config.st; }
    bool IsForVideo() const { return _config.t == ThreePartedPromotionOfferType::VideoReward; }
    bool IsLocked() const { return _state.isl; }
    int ClaimCounter() const { return _state.cc; }
    bool IsStipulatedClaimed() const { return _state.scc > 0; }
    // What was bought has made it free, and it wasn't taken.
    bool IsWaiting() const { return IsStipulated() && !IsLocked() && !IsStipulatedClaimed(); }
    const std::string& BackgroundImageUrl() const { return _config.backUrl; }
    const std::string& BundleIconUrl() const { return _config.biUrl; }
    const SkuBundle& TeammateReward() const { return _config.tr; }  // for each of them

private:
    friend class ThreePartedPromotionCampaign;
    void Reset() {
        _state = {};
        _state.id = _config.id;
        _state.isl = _config.st;
    }

    ThreePartedPromotionOfferDto _config;
    ThreePartedPromotionOfferState _state;
};

class ThreePartedPromotionCampaign final
    : public Features::FeatureCampaign<ThreePartedPromotionCampaignDto, ThreePartedPromotionCampaignState> {
public:
    ThreePartedPromotionCampaign(ThreePartedPromotionFeature& feature,
                                 const ThreePartedPromotionCampaignDto& config, const IPlayer& player);

    ThreePartedPromotionType Type() const { return _type; }
    PromotionTrigger& Trigger() { return _trigger; }
    const PromotionTrigger& Trigger() const { return _trigger; }
    const std::string& HeaderUrl() const { return _headerUrl; }
    const std::vector<ThreePartedPromotionOffer>& Offers() const { return _offers; }
    bool ShouldShowForMode(AppModes mode) const {
        return (static_cast<int>(_modes) & static_cast<int>(mode)) != 0;
    }
    int GetOffersClaimCounter() const;
    // The player has had what it had to offer.
    bool IsOver() const;
    void SetReachedTaken();

protected:
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override;
    void Serialize(ThreePartedPromotionCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const ThreePartedPromotionCampaignState& state) override;

private:
    friend class ThreePartedPromotionFeature;
    void Restore(const ThreePartedPromotionCampaignState& state);
    void Claim(std::int32_t offer, bool isForVideo);
    void UpdateLockedOffers();

    ThreePartedPromotionFeature& _feature;
    const ThreePartedPromotionType _type;
    const AppModes _modes;
    const std::string _headerUrl;
    PromotionTrigger _trigger;
    std::vector<ThreePartedPromotionOffer> _offers;
    SkuBundle _owed;
    std::map<std::int32_t, std::string> _sources;  // what had opened the window when an offer was last bought
};

class ThreePartedPromotionFeature final
    : public Features::AbstractFeature<ThreePartedPromotionConfig, ThreePartedPromotionFeatureState,
                                       ThreePartedPromotionCampaign> {
public:
    static constexpr const char* VideoPlacement = "InApp";

    ThreePartedPromotionFeature(Features::FeatureContext& context, IPurchasingApi& purchasing,
                                IPaymentPages& payments, IPromoGlobalCooldownProvider& cooldown,
                                Teams::TeamsFeature& teams);

    // For what leads here: the one of that id, or any that runs on the farm.
    bool IsOfferAvailable(std::int32_t id);
    // The campaign of that id, or the running one for 0; none when it has nothing more to offer.
    ThreePartedPromotionCampaign* TryGetPromotion(std::int32_t id = 0);
    bool TryTrigger(ThreePartedPromotionTrigger moment, const std::string* text);

    OfferTerms TermsOf(const ThreePartedPromotionOffer& offer) const;
    using AbstractFeature::HandOver;
    static LateReward OfPromotion(const SkuBundle& reward) {
        return {"three_parted_promo.x_title", "Something on top", reward};
    }
    engine::Task<SkuBundle> BuyAsync(const ThreePartedPromotionCampaign& campaign,
                                     const ThreePartedPromotionOffer& offer, OfferTerms terms,
                                     Tracking::FunnelPtr funnel, std::string source);

    PromotionFacts Facts(const ThreePartedPromotionCampaign& campaign, Tracking::FunnelPtr funnel,
                         std::string source = {}) const;
    OfferFacts Facts(const ThreePartedPromotionOffer& offer, const OfferTerms& terms) const;

protected:
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;
    engine::Task<void> FetchAsync(std::optional<ThreePartedPromotionFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<ThreePartedPromotionFeatureState> GetSerializableState() override;
    std::optional<ThreePartedPromotionCampaignState> TryDeserializeCampaign(
        const ThreePartedPromotionFeatureState& state) override {
        return state.c;
    }
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override {
        if (ActiveCampaign()) ActiveCampaign()->SetReachedTaken();
    }
    std::unique_ptr<ThreePartedPromotionCampaign> CreateCampaign(
        const ThreePartedPromotionCampaignDto& config) override;

private:
    void ClaimLate(ThreePartedPromotionCampaign& campaign, std::int32_t offer);
    void SendClaimed(const ThreePartedPromotionCampaign& campaign, std::int32_t offer,
                     const OfferTerms& terms, const Tracking::FunnelPtr& funnel) const;

    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
    IPromoGlobalCooldownProvider& _cooldown;
    Teams::TeamsFeature& _teams;
};

}  // namespace Kestrova::Tillwick
