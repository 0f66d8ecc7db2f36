/*
 * Finds the asset or the sprite of a sku by searching a list from front to back.
 */
#include "ui/api/sku_assets.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"

ENGINE_DESCRIBE(SkuAsset) {
    FIELD(sku);
    FIELD(sprite);
    FIELD(description);
}

ENGINE_DESCRIBE(SkuAssetData_SO) {
    FIELD(skuAssets);
}

// The first match wins. The pointer leads into skuAssets itself, so it holds only while that list
// stays unchanged.
const SkuAsset* SkuAssetData_SO::GetAsset(Kestrova::SkuId sku) const {
    const auto found = std::ranges::find(skuAssets, sku, &SkuAsset::sku);
    if (found != skuAssets.end()) return &*found;
    engine::logError("SkuAssetData_SO.GetAsset: Asset doesn't exist: [" + engine::enumName(sku) + "]");
    return nullptr;
}

engine::Sprite* SkuAssetData_SO::GetSprite(Kestrova::SkuId sku) const {
    const SkuAsset* asset = GetAsset(sku);
    // GetAsset has already logged a missing asset.
    return asset ? asset->sprite.get() : nullptr;
}
