#pragma once

#include <vector>

#include "features/api/feature_config.h"
#include "features/api/product_feature.h"

namespace Kestrova::Tillwick {

struct PregameBoostersCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(PregameBoostersCampaignDto, Features::FeatureCampaignDto)
};

struct PregameBoostersConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(PregameBoostersConfig, Features::FeatureConfig)
    std::vector<PregameBoostersCampaignDto> c;
};

// The boosters that are chosen before a level, as a feature that the configuration can switch off. Who may choose is said
// by a list of segments of its own.
class PregameBoostersFeature final : public AbstractFeature<PregameBoostersConfig, NoRecord> {
public:
    explicit PregameBoostersFeature(FeatureContext& context);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const PregameBoostersConfig>,
                                       engine::CancelToken) override {
        return engine::doneTask();
    }
};

}  // namespace Kestrova::Tillwick
