/*
 * Turns store configuration into campaigns, each of which keeps the item types of its rows in
 * configured order, and answers which payment options the store has. CreateCampaign makes a
 * campaign from its record, and TryDeserializeCampaign hands back the optional state saved for
 * one. Payments and purchasing are held by reference and must outlive the feature.
 */
#pragma once

#include "features/api/feature_campaigns.h"
#include "store/features/store_config.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

class IPurchasingApi;

struct StoreCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(StoreCampaignState, Features::FeatureCampaignState)
};
struct StoreFeatureState {
    ENGINE_RECORD(StoreFeatureState)
    std::optional<StoreCampaignState> c;
};

// An arrangement of the store's rows.
class StoreCampaign final : public Features::FeatureCampaign<StoreCampaignDto, StoreCampaignState> {
public:
    StoreCampaign(Features::IFeatureCampaignContext& feature, const StoreCampaignDto& config)
        : FeatureCampaign(feature, config) {
        // Duplicates in the configuration stay, since callers get the rows as listed.
        for (const StoreItemDto& item : config.b) _bundles.push_back(item.t);
    }
    const std::vector<StoreItemType>& Bundles() const { return _bundles; }

protected:
    // The end itself is too late: saved state is accepted while now is before EndTime(), and
    // nothing in it is read.
    bool TryDeserialize(engine::DateTime now, const StoreCampaignState&) override { return now < EndTime(); }

private:
    std::vector<StoreItemType> _bundles;
};

// What the store shows, and in which order. It saves nothing.
class StoreFeature final : public Features::AbstractFeature<StoreConfig, StoreFeatureState, StoreCampaign> {
public:
    StoreFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                 const IPurchasingApi& purchasing);

    bool IsStoreAvailable() const;
    PaymentPageQuery GetPaymentOptions() const { return _payments.Query(PaymentPageTypes::Store); }

protected:
    std::unique_ptr<StoreCampaign> CreateCampaign(const StoreCampaignDto& config) override {
        return std::make_unique<StoreCampaign>(*this, config);
    }
    std::optional<StoreCampaignState> TryDeserializeCampaign(const StoreFeatureState& state) override {
        return state.c;
    }

private:
    PaymentPageCollection& _payments;
    const IPurchasingApi& _purchasing;
};

}  // namespace Kestrova::Tillwick
