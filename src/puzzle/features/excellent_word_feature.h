/*
 * Holds the records and the state behind a praise for words of a set length. The config carries
 * plain campaign records, and the feature turns those with a praise into Campaign objects that can
 * be filtered. Nothing is stored for the player, so the turn starts anew with each feature object.
 */
#pragma once

#include <memory>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "puzzle/api/word_game.h"

namespace Kestrova::Tillwick {

// Praises words of one length, with each of its praises in turn.
struct ExcellentWordCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(ExcellentWordCampaignDto, Features::FeatureCampaignDto)
    int ln = 0;
    std::vector<ExcellentWordType> ct;
};

struct ExcellentWordConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(ExcellentWordConfig, Features::FeatureConfig)
    std::vector<ExcellentWordCampaignDto> c;
};

class ExcellentWordFeature final : public AbstractFeature<ExcellentWordConfig, NoRecord>,
                                   public IExcellentWordFeature {
public:
    explicit ExcellentWordFeature(FeatureContext& context);
    std::optional<ExcellentWordType> TryGetCongratulation(int wordLength) override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const ExcellentWordConfig> config,
                                       engine::CancelToken token) override;
    // There is no player record to take over, so the task is done at once.
    engine::Task<void> FetchAsync(std::optional<NoRecord>, engine::CancelToken) override {
        return engine::doneTask();
    }

private:
    // The length and the praises are copies, so they don't depend on the config record. Being
    // const they can't be changed; a new config means new campaigns.
    struct Campaign final : Features::FeatureCampaign<> {
        Campaign(Features::IFeatureCampaignContext& feature, const ExcellentWordCampaignDto& config)
            : FeatureCampaign(feature, config), LettersNumber(config.ln), CongratulationType(config.ct) {}
        const int LettersNumber;
        const std::vector<ExcellentWordType> CongratulationType;
    };

    std::vector<std::unique_ptr<Campaign>> _campaigns;
    // None until the first praise. It is kept as a value, not a position, so it can be looked up
    // in another campaign's list.
    ExcellentWordType _lastCongratulationType = ExcellentWordType::None;
};

}  // namespace Kestrova::Tillwick
