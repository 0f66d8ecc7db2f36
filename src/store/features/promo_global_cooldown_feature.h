/*
 * Declares one cooldown for the promotions of several features. The campaign turns its
 * configuration into two waits, one in time and one in level starts. The feature counts level
 * starts as long as it lives, and compares count and clock with what it noted at the last pass.
 */
#pragma once

#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "host/api/messages.h"
#include "store/api/promo_cooldown.h"
#include "store/features/store_config.h"

namespace Kestrova::Tillwick {

struct PromoGlobalCooldownCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(PromoGlobalCooldownCampaignState, Features::FeatureCampaignState)
};
struct PromoGlobalCooldownState {
    ENGINE_RECORD(PromoGlobalCooldownState)
};

class PromoGlobalCooldownCampaign final
    : public Features::FeatureCampaign<PromoGlobalCooldownCampaignDto, PromoGlobalCooldownCampaignState> {
public:
    // Negative values become 0, which turns that wait off: cds = 30 with cdls = -2 gives 30
    // seconds and no wait for levels.
    PromoGlobalCooldownCampaign(Features::IFeatureCampaignContext& feature,
                                const PromoGlobalCooldownCampaignDto& config)
        : FeatureCampaign(feature, config),
          TimeCooldown(engine::TimeSpan::fromSeconds(std::max(config.cds, 0))),
          LevelStartsCooldown(std::max(config.cdls, 0)) {}

    const engine::TimeSpan TimeCooldown;
    const std::int32_t LevelStartsCooldown;

protected:
    // Accepts whatever was saved, since the state adds no fields to its base.
    bool TryDeserialize(engine::DateTime, const PromoGlobalCooldownCampaignState&) override { return true; }
};

// Without a campaign there is no cooldown. What it remembers ends with the program.
class PromoGlobalCooldownFeature final
    : public Features::AbstractFeature<PromoGlobalCooldownConfig, PromoGlobalCooldownState,
                                       PromoGlobalCooldownCampaign>,
      public IPromoGlobalCooldownProvider {
public:
    explicit PromoGlobalCooldownFeature(Features::FeatureContext& context);

    bool TryUpdate(const std::string& featureTag, Features::FeatureTrigger& trigger) override;
    bool TryUpdate(const std::string& featureTag, const std::string& triggerId,
                   Filters::ImpressionFilter& filter) override;

protected:
    std::unique_ptr<PromoGlobalCooldownCampaign> CreateCampaign(
        const PromoGlobalCooldownCampaignDto& config) override {
        return std::make_unique<PromoGlobalCooldownCampaign>(*this, config);
    }
    // The first promotion of a new campaign passes at once. The level counter runs on, as only its
    // distance from the noted value matters.
    void OnCampaignStarted(PromoGlobalCooldownCampaign&) override { _lastTrigger.reset(); }

private:
    struct LastTrigger {
        engine::PastTime Time;
        // The value of _levelStartedCount at the pass, not the starts since then.
        std::int32_t LevelStartCounter = 0;
    };
    // For what would show itself now: whether it may.
    bool TryPass(const std::string& featureTag, const std::string& triggerId);

    std::int32_t _levelStartedCount = 0;
    std::optional<LastTrigger> _lastTrigger;
    // Declared last and so destroyed first, while the counter that its handler raises still
    // exists.
    engine::Subscription _levelStarted;
};

}  // namespace Kestrova::Tillwick
