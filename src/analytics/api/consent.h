#pragma once

#include "engine/base/enum.h"
#include "engine/base/task.h"
#include "host/api/service_collection.h"

namespace Kestrova::Consent {

ENGINE_ENUM(TrackingAuthorizationModes, std::int32_t, None, Request, RequestIfTrackingConsented)

class IConsentInfo {
public:
    virtual ~IConsentInfo() = default;
    // Ends when the player's consent is settled, well or not: who waits for it ignores a failure.
    virtual engine::Task<bool> ConsentTask() const = 0;
};

// Start-up asks for consent ("RequestConsent") and waits until the player has answered.
void AddConsent(IServiceCollection& services, bool tagForUnderAgeOfConsent,
                TrackingAuthorizationModes attMode);

}  // namespace Kestrova::Consent
