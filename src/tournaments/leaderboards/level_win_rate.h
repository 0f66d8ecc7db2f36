#pragma once

#include <map>
#include <memory>
#include <string>

#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"

namespace Kestrova::LevelWinRate {

class ILevelWinRateService {
public:
    virtual ~ILevelWinRateService() = default;
    // In percent; an error when nobody knows.
    virtual engine::Task<float> GetLevelWinRateAsync(int level, std::string language,
                                                     engine::CancelToken token) = 0;
};

class LevelWinRateCampaign final
    : public Features::FeatureCampaign<Tillwick::LevelWinRateCampaignDto, Features::FeatureCampaignState> {
public:
    LevelWinRateCampaign(Features::IFeatureCampaignContext& feature,
                         const Tillwick::LevelWinRateCampaignDto& config)
        : FeatureCampaign(feature, config), Delay(config.dis), Showtime(config.sts) {}

    const int Delay, Showtime;  // seconds until the rate is shown, and how long

protected:
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return true; }
};

// How many of those who have played a level have solved it.
class LevelWinRateFeature final
    : public Features::AbstractFeature<Tillwick::LevelWinRateConfig, Features::FeatureCampaignState,
                                       LevelWinRateCampaign> {
public:
    // What nobody knows.
    static constexpr float Unknown = std::numeric_limits<float>::lowest();

    LevelWinRateFeature(Features::FeatureContext& context, ILevelWinRateService& service)
        : AbstractFeature(context, {.Tag = "LevelWinRate"}, -1), _service(service) {}

    engine::Task<float> GetLevelWinRateAsync(int level, std::string language, engine::CancelToken token);
    // Of the player's level, in his language.
    engine::Task<float> GetLevelWinRateAsync(engine::CancelToken token);

protected:
    std::unique_ptr<LevelWinRateCampaign> CreateCampaign(
        const Tillwick::LevelWinRateCampaignDto& config) override {
        return std::make_unique<LevelWinRateCampaign>(*this, config);
    }

private:
    ILevelWinRateService& _service;
    std::map<int, float> _winRates;
};

}  // namespace Kestrova::LevelWinRate
