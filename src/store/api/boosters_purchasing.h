#pragma once

#include <string>

#include "player/api/skus.h"

namespace Kestrova::Tillwick {

// Sells packs of a booster to the player who has run out of it.
class IBoostersPurchasingFeature {
public:
    virtual ~IBoostersPurchasingFeature() = default;
    // False when it has none of this booster; then whoever asks offers it in another way.
    virtual bool TryOffer(SkuId booster, std::string title, std::string description) = 0;
};

}  // namespace Kestrova::Tillwick
