/*
 * Declares the configuration, the saved state, the campaign and the feature behind the boosters of
 * a level. The configured list is copied into the campaign, and the feature answers from it. What
 * the player has activated belongs to the feature and not to the campaign, so it stays when
 * campaigns change.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "features/api/feature_campaigns.h"
#include "rewards/api/level_features.h"

namespace Kestrova::Tillwick {

// BoosterNames hands out these names as text, so renaming a value changes what its callers
// receive.
ENGINE_ENUM(InGameBoosterType, int, Hammer, BombH, BombV, Hose, Fireworks, MagicWand, InGamePecker, Bomb)

struct InGameBoosterDto {
    ENGINE_RECORD(InGameBoosterDto)
    InGameBoosterType bt = InGameBoosterType::Hammer;
    // Both ends belong to the range: 5 and 5 means level 5 alone. Left at the defaults, only level
    // 0 fits.
    std::int32_t minl = 0, maxl = 0;  // the levels in which it becomes the player's
    // Given on activation by level, not when the booster is activated because the player owns one.
    std::int32_t fra = 0;             // how many he gets then
    std::int32_t ibp = 0;             // its price in coins inside a level; 0: not for sale there
    bool itr = false;                 // it is explained at its first use
};

struct InGameBoostersCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InGameBoostersCampaignDto, Features::FeatureCampaignDto)
    std::vector<InGameBoosterDto> bs;
};

struct InGameBoostersConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InGameBoostersConfig, Features::FeatureConfig)
    std::vector<InGameBoostersCampaignDto> c;
};

struct InGameBoostersFeatureState {
    // The numbers are cast from SkuId and back, so changing the value of an item there would give
    // old saves another meaning.
    ENGINE_RECORD(InGameBoostersFeatureState)
    std::vector<std::int32_t> ab;  // item numbers
};

class InGameBoostersCampaign final
    : public Features::FeatureCampaign<InGameBoostersCampaignDto, Features::FeatureCampaignState> {
public:
    InGameBoostersCampaign(Features::IFeatureCampaignContext& feature,
                           const InGameBoostersCampaignDto& config)
        : FeatureCampaign(feature, config), Boosters(config.bs) {}

    // None for items that aren't boosters of a level.
    static std::optional<InGameBoosterType> TryGetInGameBooster(SkuId sku);
    // A copy in the order of the configuration. When a kind stands in it twice,
    // TryGetActiveBooster takes the first entry.
    const std::vector<InGameBoosterDto> Boosters;

protected:
    // Campaigns are chosen anew at each start.
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return false; }
};

class InGameBoostersFeature final
    : public Features::AbstractFeature<InGameBoostersConfig, InGameBoostersFeatureState,
                                       InGameBoostersCampaign>,
      public IInGameBoostersFeature {
public:
    explicit InGameBoostersFeature(Features::FeatureContext& context);

    // The one query here that can change the save and the inventory. Call it before
    // TryGetActiveBooster for a booster that may be new.
    bool TryActivateBooster(SkuId sku, int level) override;
    std::optional<InGameBooster> TryGetActiveBooster(SkuId sku) const override;
    bool TryInstantBuyBooster(SkuId sku) const override;
    std::optional<std::vector<std::string>> BoosterNames() override;

protected:
    std::unique_ptr<InGameBoostersCampaign> CreateCampaign(const InGameBoostersCampaignDto& config) override;
    // None while nothing has been activated.
    std::optional<InGameBoostersFeatureState> GetSerializableState() override;
    engine::Task<void> FetchAsync(std::optional<InGameBoostersFeatureState> state,
                                  engine::CancelToken token) override;

private:
    bool IsActivated(SkuId sku) const { return _activatedBoosters.contains(sku); }

    // Grows only by activation; nothing but FetchAsync empties it.
    std::set<SkuId> _activatedBoosters;
};

}  // namespace Kestrova::Tillwick
