#pragma once

#include <map>

#include "core/api/analytics_event.h"
#include "data/api/images.h"
#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

class PersonalOfferFeature;

// Field names are keys of the player's save.
struct PersonalOfferStateDto {
    ENGINE_RECORD(PersonalOfferStateDto)
    std::int32_t po = 0, ppo = 0;  // offer and payment option
    std::int64_t st = 0, nt = 0;   // when it began, and when the next one may, in Unix seconds
    bool b = false, s = false;     // bought, shown
};
struct PersonalOfferFeatureState {
    ENGINE_RECORD(PersonalOfferFeatureState)
    std::vector<PersonalOfferStateDto> pos;
};

// One configured offer. Whether it runs is known by the state of its group.
class PersonalOffer final : public Features::FeatureCampaign<> {
public:
    PersonalOffer(PersonalOfferFeature& feature, const PersonalOfferCampaignDto& config);

    std::int32_t GroupId() const { return _config.gid; }
    PersonalOfferTrigger Trigger() const { return _config.tr; }
    std::int32_t TriggerArg() const { return _config.tx; }
    std::int32_t PpoId() const { return _config.ppo; }
    PersonalOfferType VisualType() const { return _config.vt; }
    bool ShowAdsBadge() const { return _config.ads; }
    // Behind the offer; empty for none.
    const std::string& ImageUrl() const { return _imageUrl; }
    engine::TimeSpan ActiveTime() const { return engine::TimeSpan::fromMinutes(_config.tt); }
    engine::TimeSpan CooldownTime() const { return engine::TimeSpan::fromMinutes(_config.tc); }
    bool ComesOnce() const { return _config.r == PersonalOfferRepeatMode::Once; }
    const IPaymentPageOption* PpOption() const;
    engine::TimeSpan TimeLeftSmart() const;  // zero unless it's the one that runs
    bool IsActiveInGameMode(AppModes modes) const {
        return (static_cast<int>(modes) & static_cast<int>(_config.m)) != 0;
    }
    bool CanActivate(engine::DateTime now) const override;

private:
    PersonalOfferFeature& _feature;
    const PersonalOfferCampaignDto _config;
    std::string _imageUrl;
};

// Offers one option at a time for a while, after something has happened: the player ran out of coins, or left the store.
class PersonalOfferFeature final : public AbstractFeature<PersonalOfferConfig, PersonalOfferFeatureState>,
                                   public IPurchaseConsumer {
public:
    PersonalOfferFeature(FeatureContext& context, PaymentPageCollection& payments, IPurchasingApi& purchasing,
                         Analytics::IAnalyticsProvider* analytics, Assets::IImageLoader* images = nullptr,
                         std::string imagesFolder = {});

    // The offer that a moment brings up, if there is one.
    PersonalOffer* TryGetOffer(PersonalOfferTrigger trigger, const Tracking::FunnelPtr& funnel);
    PersonalOffer* TryGetActiveOffer(std::int32_t group);
    // For what leads here: the one of that id when it's for the player now, or else the one beside his farm.
    PersonalOffer* TryGetOffer(std::int32_t id);
    // None when it has none, or when that takes too long. Who shows the offer holds it as long.
    engine::Task<Assets::SpriteReferencePtr> LoadPicture(const PersonalOffer& offer);
    bool HasPicture(const PersonalOffer& offer) const;
    const IPaymentPageOption* GetPaymentOption(std::int32_t group) const {
        return _payments.Query(PaymentPageTypes::PO).TryGetOptionByGroup(group);
    }
    void SendOfferOpened(const PersonalOffer& offer, const std::string& source,
                         const Tracking::FunnelPtr& funnel);
    void SendOfferClicked(const PersonalOffer& offer, const std::string& source,
                          const Tracking::FunnelPtr& funnel);
    Tracking::FunnelPtr SendIconClicked(const PersonalOffer& offer);
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const PersonalOfferConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<PersonalOfferFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<PersonalOfferFeatureState> GetFeatureState() override;

private:
    friend class PersonalOffer;
    struct GroupState {
        PersonalOffer* Offer = nullptr;
        const IPaymentPageOption* Option = nullptr;
        engine::PastTime StartTime;
        engine::DateTime NextOfferTime;
        bool IsBought = false, IsShown = false;

        engine::DateTime NextTime() const {
            return std::min(NextOfferTime, StartTime + Offer->CooldownTime());
        }
    };
    struct TriggerState {
        std::int32_t Impressions = 0, Shown = 0;  // since its last offer, and offers so far
    };
    static engine::Task<void> Initialize(PersonalOfferFeature& self,
                                         std::shared_ptr<const PersonalOfferConfig> config,
                                         engine::CancelToken token);
    const GroupState* StateOf(const PersonalOffer& offer) const;
    bool IsActive(const GroupState& state) const {
        return !state.IsBought && state.Offer->TimeLeftSmart() > engine::TimeSpan::zero();
    }
    PersonalOffer* Select(PersonalOfferTrigger trigger);
    bool MayReplace(const GroupState& state, const PersonalOffer& candidate);
    void Activate(PersonalOffer& offer, const IPaymentPageOption& option);
    void MarkBought(GroupState& state, const PurchaseResultPtr& result);
    Analytics::AnalyticsEventBuilder Event(const char* name, const PersonalOffer& offer,
                                           const Tracking::FunnelPtr& funnel) const;

    PaymentPageCollection& _payments;
    IPurchasingApi& _purchasing;
    Analytics::IAnalyticsProvider* _analytics;
    Assets::IImageLoader* const _images;
    const std::string _imagesFolder;
    std::vector<std::unique_ptr<PersonalOffer>> _offers;  // by id
    std::map<std::int32_t, GroupState> _groups;
    std::map<PersonalOfferTrigger, TriggerState> _triggers;
};

}  // namespace Kestrova::Tillwick
