#pragma once

#include <memory>
#include <vector>

#include "ads/api/no_ads.h"
#include "ads/policy/ads_config.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

// Sells freedom from ads outside of the store. Field names are keys.
struct NoAdsDirectPurchaseCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(NoAdsDirectPurchaseCampaignDto, Features::FeatureCampaignDto)
    std::int32_t ppo = 0;  // what is sold, by its group on the payment page
    std::int32_t vm = 0;   // where the button stands: 1 farm, 4 levels
    bool icb = false;      // the banner has a cross that offers the same
};
struct NoAdsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(NoAdsConfig, Features::FeatureConfig)
    std::vector<NoAdsDirectPurchaseCampaignDto> c;
};

class NoAdsDirectPurchaseCampaign final : public Features::FeatureCampaign<> {
public:
    NoAdsDirectPurchaseCampaign(Features::IFeatureCampaignContext& feature,
                                const NoAdsDirectPurchaseCampaignDto& config)
        : FeatureCampaign(feature, config), _config(config) {}

    std::int32_t PaymentPageOptionId() const { return _config.ppo; }
    bool IsVisibleInVistas() const { return _config.vm & 1; }
    bool IsVisibleInWordGame() const { return _config.vm & 4; }
    bool IsCloseBannerButtonVisible() const { return _config.icb; }

private:
    const NoAdsDirectPurchaseCampaignDto _config;
};

// Knows how long the player is free from ads, tells the game when that begins and ends, and offers him the way to it.
class NoAdsFeature final : public AbstractFeature<NoAdsConfig, NoRecord>,
                           public INoAdsStatus,
                           public IPurchaseConsumer {
public:
    NoAdsFeature(FeatureContext& context, IPurchasingApi& purchasing, IPaymentPages& pages);

    bool IsNoAdsActive() const override;
    bool HasAds() const override;
    // Of both items, the one that lasts longer.
    engine::TimeSpan NoAdsDurationLeft() const;
    // Empty unless it runs out within a month.
    std::string GetTimerText() const;

    const NoAdsDirectPurchaseCampaign* TryGetActiveDirectPurchaseCampaign() const;
    const IPaymentPageOption* GetPaymentOption(const NoAdsDirectPurchaseCampaign& campaign) const;
    void SendBuyClicked(const Tracking::FunnelPtr& funnel);
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const NoAdsConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<NoRecord>, engine::CancelToken) override;
    void OnUpdate() override;

private:
    IPurchasingApi& _store;
    IPaymentPages& _pages;
    std::vector<std::unique_ptr<NoAdsDirectPurchaseCampaign>> _dpCampaigns;
    bool _lastNoAdsStatus = false;
};

}  // namespace Kestrova::Tillwick
