#pragma once

#include <memory>
#include <vector>

#include "data/api/data_provider.h"
#include "features/api/feature_config.h"
#include "features/api/product_feature.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

struct WelcomeBonusConfig : Data::StructuredData {
    ENGINE_RECORD_OF(WelcomeBonusConfig, Data::StructuredData)
    SkuBundle bonus;
};

// What a player owns when he starts the game for the first time.
class WelcomeBonusFeature final : public AbstractFeature<WelcomeBonusConfig, NoRecord> {
public:
    explicit WelcomeBonusFeature(FeatureContext& context);
    // Empty in later runs.
    const SkuBundle& Bonus() const { return _bonus; }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WelcomeBonusConfig> config,
                                       engine::CancelToken token) override;

private:
    SkuBundle _bonus;
};

}  // namespace Kestrova::Tillwick
