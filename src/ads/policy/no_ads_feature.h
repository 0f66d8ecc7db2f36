#pragma once

#include "ads/api/no_ads.h"
#include "features/api/product_feature.h"

namespace Kestrova::Tillwick {

// Knows whether the player has bought freedom from ads, and tells the game when that changes.
class NoAdsFeature final : public AbstractFeature<NoRecord, NoRecord>, public INoAdsStatus {
public:
    explicit NoAdsFeature(FeatureContext& context);

    bool IsNoAdsActive() const override;
    // Of both items, the one that lasts longer.
    engine::TimeSpan NoAdsDurationLeft() const;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const NoRecord>, engine::CancelToken) override {
        return engine::doneTask();
    }
    engine::Task<void> FetchAsync(std::optional<NoRecord>, engine::CancelToken) override;
    void OnUpdate(double elapsed) override;

private:
    bool _lastNoAdsStatus = false;
};

}  // namespace Kestrova::Tillwick
