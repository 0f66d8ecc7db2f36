/*
 * Prices skus in coins. The provider fills its list from a loaded SkuCostConfig, one SkuCost per
 * sku id, and its GetCost overloads look the sku up there before doing the arithmetic. An unknown
 * sku costs 0, just like a free one; TryGetCostInfo tells the two apart.
 */
#include "player/api/sku_costs.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SkuCost) {
    FIELD(skuStr);
    FIELD(skuId);
    FIELD(coinCost);
    FIELD(bundleAmount);
    FIELD(bundleCoinCost);
    FIELD(bundleAmount2);
    FIELD(bundleCoinCost2);
    FIELD(bundleAmount3);
    FIELD(bundleCoinCost3);
}

ENGINE_DESCRIBE(SkuCostConfig) {
    MARK("tag", "costs");
    FIELD(costsArray);
}

std::int64_t SkuCost::GetCost(std::int64_t amount, int bundleIndex) const {
    const std::pair<std::int32_t, std::int32_t> bundles[] = {
        {bundleAmount, bundleCoinCost}, {bundleAmount2, bundleCoinCost2}, {bundleAmount3, bundleCoinCost3}};
    if (bundleIndex < 0 || bundleIndex >= 3) return amount * coinCost;
    if (amount < 1) return 0;
    const auto [size, price] = bundles[bundleIndex];
    // A size of 0 marks an unused bundle and must be tested before the modulo. With size 5, price
    // 40 and coinCost 10, amount 10 costs 10 / 5 * 40 = 80, but 7 is no multiple and costs 7 * 10
    // = 70.
    const bool isMultiple = size != 0 && amount % size == 0;
    return std::max<std::int64_t>(isMultiple ? amount / size * price : amount * coinCost, 0);
}

engine::Task<void> SkuCostProvider::InitializeAsync(engine::CancelToken token) {
    const auto config = co_await _configAccess.GetDataAsync<SkuCostConfig>(token);
    // Tested after the await, so costs that Reset put in meanwhile stay.
    if (_skuCosts.empty()) Reset(config.get());
}

void SkuCostProvider::Reset(const SkuCostConfig* config) {
    _skuCosts.clear();
    if (!config) return;
    for (const SkuCost& cost : config->costsArray) {
        // Searches the entries kept so far, so the first cost of a sku wins.
        if (TryGetCostInfo(cost.skuId)) {
            engine::logWarning("[SkuCosts] Duplicate sku cost for " + engine::enumName(cost.skuId));
        } else {
            _skuCosts.push_back(cost);
        }
    }
}

const SkuCost* SkuCostProvider::TryGetCostInfo(SkuId sku) const {
    const auto found = std::ranges::find(_skuCosts, sku, &SkuCost::skuId);
    // Points into _skuCosts, so it holds until the next Reset.
    return found == _skuCosts.end() ? nullptr : &*found;
}

std::int64_t SkuCostProvider::GetCost(SkuId sku, std::int64_t amount, int bundleIndex) const {
    const SkuCost* cost = TryGetCostInfo(sku);
    return cost ? cost->GetCost(amount, bundleIndex) : 0;
}

std::int64_t SkuCostProvider::GetCost(SkuItem item) const {
    const SkuCost* cost = TryGetCostInfo(item.Sku);
    return cost && item.Amount >= 1 ? std::max<std::int64_t>(item.Amount * cost->coinCost, 0) : 0;
}

}  // namespace Kestrova::Tillwick
