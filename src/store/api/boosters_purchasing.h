#pragma once

#include <string>

#include "core/api/message.h"
#include "player/api/skus.h"

namespace Kestrova::Tillwick {

// Sells packs of a booster to the player who has run out of it.
class IBoostersPurchasingFeature {
public:
    virtual ~IBoostersPurchasingFeature() = default;
    // False when it has none of this booster; then whoever asks offers it in another way.
    virtual bool TryOffer(SkuId booster, std::string title, std::string description) = 0;
};

// A popup that sells boosters has given the player some, for use at once.
struct BoostersPurchasingReceivedMessage final : Messaging::Message {
    explicit BoostersPurchasingReceivedMessage(SkuId boosterType) : BoosterType(boosterType) {}
    const SkuId BoosterType;
};

}  // namespace Kestrova::Tillwick
