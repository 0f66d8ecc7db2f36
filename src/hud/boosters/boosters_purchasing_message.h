#pragma once

#include "core/api/message.h"
#include "player/api/skus.h"

namespace Kestrova::Tillwick {

// A popup that sells boosters has given the player some, for use at once.
struct BoostersPurchasingReceivedMessage final : Messaging::Message {
    explicit BoostersPurchasingReceivedMessage(SkuId boosterType) : BoosterType(boosterType) {}
    const SkuId BoosterType;
};

}  // namespace Kestrova::Tillwick
