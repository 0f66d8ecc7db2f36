#pragma once

#include "analytics/api/tc_status.h"
#include "engine/base/enum.h"
#include "engine/base/task.h"
#include "host/api/service_collection.h"

namespace Kestrova::Consent {

ENGINE_ENUM(TrackingAuthorizationModes, std::int32_t, None = 0, Request = 1, RequestIfTrackingConsented = 2)

// What the player allows to be done with his data.
class IConsentInfo {
public:
    virtual ~IConsentInfo() = default;
    // Empty until the player's consent is known.
    virtual const Consent::TcStatus& TcStatus() const = 0;
    // Ends when the player's consent is settled, well or not: who waits for it ignores a failure.
    virtual engine::Task<bool> ConsentTask() const = 0;
};

// Start-up asks for consent ("RequestConsent") and waits until the player has answered.
void AddConsent(IServiceCollection& services, bool tagForUnderAgeOfConsent,
                TrackingAuthorizationModes attMode);

}  // namespace Kestrova::Consent
