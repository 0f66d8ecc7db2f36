#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/event.h"
#include "player/api/payments.h"

namespace Kestrova::Tillwick {

// How a purchase ended.
struct PurchaseCompletedEventArgs {
    Purchasing::PurchaseResultPtr Result;  // none when it failed or was called off
    std::string Error;
    bool IsOk() const { return Result != nullptr; }
};

// Sells what the platform's store offers, one thing at a time.
class IPurchasingApi {
public:
    virtual ~IPurchasingApi() = default;
    // Where the player came from to the store; recorded with his purchases.
    virtual void SetStoreSource(const std::string& source) = 0;
    // The store's catalogue is there.
    virtual bool IsInitialized() const = 0;
    virtual bool IsBusy() const = 0;
    virtual void Purchase(std::int32_t paymentOption, Tracking::FunnelPtr funnel, std::string payload,
                          std::function<void(const PurchaseCompletedEventArgs&)> completed) = 0;
    // With true when the catalogue has come, with false when it failed to.
    virtual engine::Event<bool>& InitializeCompleted() = 0;
};

}  // namespace Kestrova::Tillwick
