#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/api/data_provider.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "player/api/skus.h"

namespace Kestrova {

// What items cost in coins.
class ISkuCostProvider {
public:
    virtual ~ISkuCostProvider() = default;
    // 0 when the item can't be bought.
    virtual std::int64_t GetCost(SkuItem item) const = 0;
};

}  // namespace Kestrova

namespace Kestrova::Tillwick {

// The price of an item: for one, and for up to three amounts that are sold at a price of their own.
struct SkuCost {
    ENGINE_RECORD(SkuCost)
    std::string skuStr;
    SkuId skuId = SkuId::None;
    std::int32_t coinCost = 0;
    std::int32_t bundleAmount = 0, bundleCoinCost = 0;
    std::int32_t bundleAmount2 = 0, bundleCoinCost2 = 0;
    std::int32_t bundleAmount3 = 0, bundleCoinCost3 = 0;

    // With a bundle index of 0 to 2, multiples of that bundle's amount cost its price; otherwise each piece counts.
    std::int64_t GetCost(std::int64_t amount, int bundleIndex = -1) const;
};

struct SkuCostConfig : Data::StructuredData {
    ENGINE_RECORD_OF(SkuCostConfig, Data::StructuredData)
    std::vector<SkuCost> costsArray;
};

// The price list of the configuration's section "costs". It's empty until it has been initialized.
class SkuCostProvider final : public engine::Object, public ISkuCostProvider {
public:
    explicit SkuCostProvider(Data::IDataProvider& configAccess) : _configAccess(configAccess) {}

    engine::Task<void> InitializeAsync(engine::CancelToken token);
    // Of two rows for an item the first one counts.
    void Reset(const SkuCostConfig* config);

    std::int64_t GetCost(SkuItem item) const override;
    std::int64_t GetCost(SkuId sku, std::int64_t amount, int bundleIndex) const;
    const SkuCost* TryGetCostInfo(SkuId sku) const;

private:
    Data::IDataProvider& _configAccess;
    std::vector<SkuCost> _skuCosts;
};

}  // namespace Kestrova::Tillwick
