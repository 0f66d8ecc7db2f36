#pragma once

#include <string>
#include <vector>

#include "engine/draw/sprite.h"
#include "engine/scene/scene_data.h"
#include "player/api/skus.h"

// The picture of an item.
struct SkuAsset {
    ENGINE_RECORD(SkuAsset)
    Kestrova::SkuId sku = Kestrova::SkuId::None;
    engine::AssetPtr<engine::Sprite> sprite;
    std::string description;
};

// The pictures of all items: "settings/sku_assets".
class SkuAssetData_SO final : public engine::DataAsset {
    ENGINE_TYPE(SkuAssetData_SO, engine::DataAsset)

public:
    const std::vector<SkuAsset>& Assets() const { return skuAssets; }
    // None when there is none, which is logged.
    const SkuAsset* GetAsset(Kestrova::SkuId sku) const;
    engine::Sprite* GetSprite(Kestrova::SkuId sku) const;

private:
    std::vector<SkuAsset> skuAssets;
};
