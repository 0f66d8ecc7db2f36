#pragma once

#include <cstdint>
#include <optional>

#include "engine/assets/asset.h"
#include "engine/draw/sprite.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// Sets of items that the configuration knows by a number: rewards and gifts of several features name them.
class IBundlesFeature {
public:
    virtual ~IBundlesFeature() = default;
    // None when nothing has the number.
    virtual std::optional<SkuBundle> GetBundle(std::int32_t id) const = 0;
    // None while it isn't there, and for a bundle without one.
    virtual engine::AssetPtr<engine::Sprite> GetSpriteForBundleId(std::int32_t id) const = 0;
};

}  // namespace Kestrova::Tillwick
