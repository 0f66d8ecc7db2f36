#pragma once

#include <memory>
#include <optional>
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

struct WelcomeBackGiftConfigItem {
    ENGINE_RECORD(WelcomeBackGiftConfigItem)
    int segment = 0;
    SkuBundle reward;
};

struct WelcomeBackGiftConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(WelcomeBackGiftConfig, Features::FeatureConfig)
    std::vector<WelcomeBackGiftConfigItem> items;
};

// What a player gets who has been away for long, by his most important segment that has a gift.
class WelcomeBackGiftFeature final : public AbstractFeature<WelcomeBackGiftConfig, NoRecord> {
public:
    explicit WelcomeBackGiftFeature(FeatureContext& context);
    // Empty when there is none for him.
    const SkuBundle& Reward() const { return _reward; }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WelcomeBackGiftConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<NoRecord> state, engine::CancelToken token) override;

private:
    std::vector<WelcomeBackGiftConfigItem> _items;
    SkuBundle _reward;
};

}  // namespace Kestrova::Tillwick
