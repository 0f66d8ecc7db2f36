#pragma once

#include "engine/base/object.h"
#include "engine/base/scope.h"
#include "host/api/service_provider.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

// What the game does around every purchase, wherever and whenever it was made: the player sees that something is going on,
// and then what he has got, or why he hasn't. Screens that sell show nothing of this themselves.
class PurchaseFollowUp final : public engine::Object {
public:
    PurchaseFollowUp(IServiceProvider& services, IPurchasingApi& purchasing);

private:
    void OnPurchaseCompleted(const PurchaseCompletedEventArgs& purchase);
    void TellAttribution(const PurchaseCompletedEventArgs& purchase);
    // When nothing else is going on. He has it already.
    void ShowReward(const PurchaseCompletedEventArgs& purchase);
    void ExplainFailure(const PurchaseCompletedEventArgs& purchase);

    IServiceProvider& _services;
    engine::Scope _scope;
};

}  // namespace Kestrova::Tillwick
