/*
 * Offers a player packs of a booster he lacks, for coins, for a watched video or through a payment
 * option. The feature owns the campaigns, each wrapping one configuration record; a caller finds a
 * campaign by booster, reads its items and passes the chosen one to Trade.
 */
#pragma once

#include <memory>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "store/api/boosters_purchasing.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

// Three packs of one booster.
class BoostersPurchasingCampaign final : public Features::FeatureCampaign<> {
public:
    BoostersPurchasingCampaign(Features::IFeatureCampaignContext& feature,
                               const BoostersPurchasingCampaignDto& config)
        : FeatureCampaign(feature, config), _config(config) {}

    // Reads the first pack only, so all packs of a record should hold the same booster. The list
    // must not be empty, which InitializeAsync ensures by skipping records without exactly three
    // packs.
    SkuId BoosterType() const { return static_cast<SkuId>(_config.pi.front().r.s); }
    bool IsInstantUseAfterAds() const { return _config.iuads; }
    const std::vector<BoostersPurchasingItemDto>& Items() const { return _config.pi; }

private:
    // A copy, so the campaign doesn't depend on the configuration object after initialization.
    const BoostersPurchasingCampaignDto _config;
};

class BoostersPurchasingFeature final : public AbstractFeature<BoostersPurchasingConfig, NoRecord>,
                                        public IBoostersPurchasingFeature {
public:
    BoostersPurchasingFeature(FeatureContext& context, PaymentPageCollection& payments);

    // Null when the feature is off or no campaign fits. The feature keeps ownership of the result.
    const BoostersPurchasingCampaign* TryGetCampaign(SkuId booster) const;
    bool TryOffer(SkuId booster, std::string title, std::string description) override;
    const IPaymentPageOption* GetPaymentOption(std::int32_t group) const {
        return _payments.Query(PaymentPageTypes::BoosterPromotion).TryGetOptionByGroup(group);
    }
    // For coins, or for nothing when a video has been watched. Empty when the player hasn't enough of them.
    SkuBundle Trade(const BoostersPurchasingItemDto& item, const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const BoostersPurchasingConfig> config,
                                       engine::CancelToken token) override;

private:
    PaymentPageCollection& _payments;
    // Held by pointer, so inserting at the front moves the pointers and leaves each campaign at
    // its address.
    std::vector<std::unique_ptr<BoostersPurchasingCampaign>> _campaigns;  // the latest first
};

}  // namespace Kestrova::Tillwick
