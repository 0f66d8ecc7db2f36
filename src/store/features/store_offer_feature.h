#pragma once

#include "core/api/analytics_event.h"
#include "data/api/images.h"
#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "player/api/payments.h"
#include "store/api/promo_cooldown.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova {
class Player2;
}

namespace Kestrova::Tillwick {

class StoreOfferFeature;

struct StoreOfferState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(StoreOfferState, Features::FeatureCampaignState)
    std::int32_t d = 0;  // seconds that it lasts
    bool sis = false;
    std::int32_t ppo = 0;
};
struct StoreOfferFeatureState {
    ENGINE_RECORD(StoreOfferFeatureState)
    std::int64_t lat = 0;             // when the last offer appeared, in Unix seconds
    std::vector<StoreOfferState> ao;  // active ones
    std::vector<std::int32_t> oao;    // those that come once and have come
    std::vector<std::int32_t> bo;     // bought
    std::vector<std::int32_t> lo;     // in the lobby, the latest at the end
};

// Something at a special price, for a while. It can be bought once.
class StoreOffer final : public Features::FeatureCampaign<StorePersonalOfferCampaignDto, StoreOfferState> {
public:
    StoreOffer(StoreOfferFeature& feature, const StorePersonalOfferCampaignDto& config);

    bool ShowInStore() const { return _config.sis; }
    bool ShowInLobby() const { return _config.sil; }
    const PaymentPageOption* PaymentPage() const { return _paymentPage; }
    std::int32_t OptionGroup() const { return _config.ppo; }
    bool ComesOnce() const { return _config.r == PersonalOfferRepeatMode::Once; }
    std::string TriggerName() const { return _config.t.empty() ? std::string() : _config.t.front().id; }
    std::int32_t Argument() const { return _config.t.empty() ? 0 : _config.t.front().xi; }
    std::string SkuName() const;

    bool CanActivate(engine::DateTime now) const override;
    bool CanDeactivate(engine::DateTime) const override { return IsActive() && IsExpired(); }
    void MarkAsShown() { _hasBeenActivated = true; }
    void MarkAsBought() { _isBought = true; }

protected:
    void OnActivate(engine::DateTime now) override;
    void OnReset() override { _hasBeenActivated = _isBought = false; }
    void Serialize(StoreOfferState& state) const override;
    bool TryDeserialize(engine::DateTime, const StoreOfferState&) override { return true; }

private:
    const StorePersonalOfferCampaignDto _config;
    const PaymentPageOption* _paymentPage;
    bool _hasBeenActivated = false, _isBought = false;
};

// Offers that appear when they are of use: after a level, when an item runs low, when the store was left without a
// purchase. Whoever shows one asks for it by the moment's name, and activates it when the player sees it.
class StoreOfferFeature final
    : public Features::CampaignFeature<StorePersonalOfferConfig, StoreOfferFeatureState, StoreOffer>,
      private Features::IFeatureTriggerFactory {
public:
    StoreOfferFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                      IPurchasingApi& purchasing, IPromoGlobalCooldownProvider& globalCooldown,
                      Player2& player, Analytics::IAnalyticsProvider* analytics, std::string cooldown,
                      Assets::IImageLoader* images = nullptr);

    const PaymentPageOption* GetPaymentOption(std::int32_t group) const {
        return _payments.Query(PaymentPageTypes::StorePO).TryGetOptionByGroup(group);
    }
    StoreOffer* TryGetOfferByTrigger(const std::string& trigger);
    bool TryActivateOffer(StoreOffer& offer, const Tracking::FunnelPtr& funnel);
    // For the store: at most three, the most urgent first.
    std::vector<StoreOffer*> GetStoreOffers(const Tracking::FunnelPtr& funnel);
    StoreOffer* TryGetLastLobbyOffer() const { return _lobbyOffers.empty() ? nullptr : _lobbyOffers.back(); }
    engine::Task<PurchaseResultPtr> PurchaseAsync(const StoreOffer& offer, Tracking::FunnelPtr funnel) {
        return _purchasing.PurchaseAsync(*offer.PaymentPage(), std::move(funnel));
    }

    // Minutes by segment, such as "[12,30][0,5]": those of the first segment that the player is in, else 5.
    static engine::TimeSpan ParseTriggerCooldown(const std::string& text,
                                                 const Segments::SegmentQuery& player);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const StorePersonalOfferConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<StoreOfferFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<StoreOfferFeatureState> GetSerializableState() override;
    std::unique_ptr<StoreOffer> CreateCampaign(const StorePersonalOfferCampaignDto& config) override;
    void OnUpdate() override;
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;

private:
    static engine::Task<void> Initialize(StoreOfferFeature& self,
                                         std::shared_ptr<const StorePersonalOfferConfig> config,
                                         engine::CancelToken token);
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;
    void RestoreOffer(const StoreOfferState& state);
    // So that an offer needn't wait for them.
    void FetchPictures();
    void SortActive();
    void Remove(StoreOffer& offer);
    Analytics::AnalyticsEventBuilder Describe(Analytics::AnalyticsEventBuilder event, const StoreOffer& offer,
                                              bool isPopup) const;
    void SendOfferShown(const StoreOffer& offer, bool isPopup) const;

    PaymentPageCollection& _payments;
    IPurchasingApi& _purchasing;
    IPromoGlobalCooldownProvider& _globalCooldown;
    Player2& _player;
    Analytics::IAnalyticsProvider* _analytics;
    const std::string _cooldownString;
    Assets::IImageLoader* _images;
    engine::PastTime _lastActivationTime;
    engine::TimeSpan _triggerCooldown;
    std::vector<StoreOffer*> _activeOffers, _lobbyOffers;
    std::vector<std::int32_t> _onceActiveOffers, _boughtOffers;
};

}  // namespace Kestrova::Tillwick
