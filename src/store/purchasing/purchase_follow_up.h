#pragma once

#include "engine/base/object.h"
#include "engine/base/scope.h"
#include "host/api/service_provider.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

// What the game does around every purchase, wherever it was made: the player sees that something is going on, and what he
// has got is saved before the store closes the transaction.
class PurchaseFollowUp final : public engine::Object {
public:
    PurchaseFollowUp(IServiceProvider& services, IPurchasingApi& purchasing);

private:
    void OnPurchaseDeferred();
    void OnPurchaseCompleted(const PurchaseCompletedEventArgs& purchase);
    void TellAttribution(const PurchaseCompletedEventArgs& purchase);
    void Record(const PurchaseCompletedEventArgs& purchase);

    IServiceProvider& _services;
    engine::Scope _scope;
};

}  // namespace Kestrova::Tillwick
