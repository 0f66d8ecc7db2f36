#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/api/analytics_event.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

// Field names are keys of the player's save.
struct StorePromotionTriggerState {
    ENGINE_RECORD(StorePromotionTriggerState)
    StorePromotionTrigger _trigger = StorePromotionTrigger::Store;
    std::int32_t _counter = 0;
};
struct StorePromotionFeatureState {
    ENGINE_RECORD(StorePromotionFeatureState)
    // Of both places: the promotion that runs, purchases of each of its offers, and promotions that are over.
    std::int32_t IdStore = 0, IdEndLevel = 0;
    std::vector<std::int32_t> AvailableStore, AvailableEndLevel, CmpStore, CmpEndLevel;
    std::vector<StorePromotionTriggerState> TriggersCounters;
};

class StorePromotion final : public Features::FeatureCampaign<> {
public:
    StorePromotion(Features::IFeatureCampaignContext& feature, const StorePromotionCampaignDto& config)
        : FeatureCampaign(feature, config), _config(config) {}

    StorePromotionTrigger Trigger() const { return _config.spt; }
    std::int32_t TriggerArgument() const { return _config.tx; }
    std::int32_t Delay() const { return _config.swd; }  // seconds
    const std::vector<StorePromotionOfferDto>& Offers() const { return _config.p; }

private:
    const StorePromotionCampaignDto _config;
};

// A few offers at a time, each with something on top. Once they are sold out the next promotion has its turn.
class StorePromotionFeature final : public AbstractFeature<StorePromotionConfig, StorePromotionFeatureState>,
                                    public IPurchaseConsumer {
public:
    struct OfferOnSale {
        const StorePromotion* Promotion = nullptr;
        const StorePromotionOfferDto* Offer = nullptr;
        const IPaymentPageOption* Option = nullptr;
        std::int32_t Left = 0;   // so often it can still be bought
        std::string Background;  // address of the picture behind it; empty for none

        // All that the player gets.
        SkuBundle Bundle() const;
    };

    StorePromotionFeature(FeatureContext& context, PaymentPageCollection& payments,
                          IPurchasingApi& purchasing, Analytics::IAnalyticsProvider* analytics);

    const StorePromotion* TryGetPromotion(StorePromotionTrigger trigger);
    // Whether it has its turn this time. Each call counts.
    bool CanShowCurrentCampaign(StorePromotionTrigger trigger);
    // The cheapest first.
    std::vector<OfferOnSale> GetOffers(StorePromotionTrigger trigger);
    // `ordinal` is its place among those that are shown, from 1 on.
    engine::Task<PurchaseResultPtr> PurchaseAsync(const OfferOnSale& offer, std::int32_t ordinal,
                                                  const Tracking::FunnelPtr& funnel);
    // Also for a promotion that is over by then.
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const StorePromotionConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<StorePromotionFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<StorePromotionFeatureState> GetFeatureState() override;

private:
    struct Place {
        StorePromotionTrigger Trigger;
        StorePromotion* Current = nullptr;
        std::vector<std::int32_t> Bought, Completed;
        std::int32_t Counter = 0;
    };
    static engine::Task<void> Initialize(StorePromotionFeature& self,
                                         std::shared_ptr<const StorePromotionConfig> config,
                                         engine::CancelToken token);
    Place* PlaceOf(StorePromotionTrigger trigger);
    void Restore(Place& place, std::int32_t id, std::vector<std::int32_t> bought,
                 std::vector<std::int32_t> completed);
    // Chooses the next one when there is none, or when this one is sold out.
    void MoveOn(Place& place);

    PaymentPageCollection& _payments;
    IPurchasingApi& _purchasing;
    Analytics::IAnalyticsProvider* _analytics;
    std::vector<std::unique_ptr<StorePromotion>> _promotions;
    std::array<Place, 2> _places{{{StorePromotionTrigger::Store}, {StorePromotionTrigger::LevelCompleted}}};
};

}  // namespace Kestrova::Tillwick
