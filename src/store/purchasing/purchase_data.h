#pragma once

#include <any>
#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel_dto.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"
#include "player/api/sku_bundle.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

class PaymentPageOption;

// What is remembered of a purchase until the store has delivered it. Without it nobody would know what a delivery was
// paid for, so it's kept on the disk too.
struct PurchaseData {
    std::string ProductId;
    std::optional<engine::CompletionSource<PurchaseResultPtr>> Tcs;  // none after a restart
    const PaymentPageOption* Ppo = nullptr;                          // none when it's no longer configured
    std::int32_t PpId = 0;
    SkuBundle Reward;  // as it was promised
    Tracking::FunnelPtr Funnel;
    engine::DateTime Timestamp;  // of the request
    std::any Payload;
    bool IsAwaited = false;     // the player has ordered it and pays later
    std::string TransactionId;  // the store's; empty until it has told

    std::string ToString() const;
};

// The same on the disk. Field names are keys of files.
struct PurchaseDataDto {
    ENGINE_RECORD(PurchaseDataDto)
    std::string p;                 // product
    std::int64_t ts = 0;           // of the request, in Unix seconds
    std::int32_t ppo = 0, pp = 0;  // option and page
    SkuBundle b;                   // what was promised
    std::string d;                 // a payload that is a text
    bool w = false;                // paid later
    std::string t;                 // transaction
    Tracking::Serialization::FunnelDto f;
};
struct PurchaseDataArrayDto {
    ENGINE_RECORD(PurchaseDataArrayDto)
    std::vector<PurchaseDataDto> data;
};

PurchaseDataDto ToDto(const PurchaseData& purchase);

}  // namespace Kestrova::Tillwick
