#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/base/enum.h"

// What the player has consented to, by the rules of the IAB's Transparency and Consent Framework, version 2,
// whose numbers of purposes stand here.

namespace Kestrova::Consent {

ENGINE_ENUM(ConsentStatus, std::int32_t, Unknown = 0, NotRequired = 1, Required = 2, Obtained = 3)
ENGINE_ENUM(PrivacyOptionsRequirementStatus, std::int32_t, Unknown = 0, NotRequired = 1, Required = 2)
ENGINE_ENUM(ConsentFormStatus, std::int32_t, Unknown = 0, Available = 1, Unavailable = 2)
ENGINE_ENUM(AdServingModes, std::int32_t, Unknown = 0, TechnicalAdDelivery = 1, LimitedAds = 2,
            NonPersonalizedAds = 3, PersonalizedAds = 4)
ENGINE_ENUM(TrackingAuthorizationStatus, std::int32_t, NotDetermined = 0, NotRequired = 1, Restricted = 2,
            Denied = 3, Authorized = 4)

// One character for each purpose, from purpose 1 on: '1' where it is granted.
class TcBinaryString {
public:
    TcBinaryString() = default;
    explicit TcBinaryString(std::string features) : _features(std::move(features)) {}
    // 1 when granted. 0 behind the end. An error below 1.
    std::int32_t operator[](std::int32_t featureId) const;
    const std::string& ToString() const { return _features; }

private:
    std::string _features;
};

struct TcStatus {
    Consent::ConsentStatus ConsentStatus = Consent::ConsentStatus::Unknown;
    PrivacyOptionsRequirementStatus PrivacyOptionsStatus = PrivacyOptionsRequirementStatus::Unknown;
    Consent::ConsentFormStatus ConsentFormStatus = Consent::ConsentFormStatus::Unknown;
    bool CanRequestAds = false;  // the platform's own verdict
    TcBinaryString PurposeConsents, PurposeLegitimateInterests;
    std::string TcString;  // as the form has left it; nobody here reads it

    // The player has answered, or needn't.
    bool IsSettled() const {
        return ConsentStatus == Consent::ConsentStatus::NotRequired ||
               ConsentStatus == Consent::ConsentStatus::Obtained;
    }
    AdServingModes AdServingMode() const;
    bool CanRequestPersonalizedAds() const;
    std::string ToString() const;
};

namespace TcUtility {

bool HasConsentOrLegitimateInterest(const TcBinaryString& consents, const TcBinaryString& interests,
                                    std::int32_t purposeId);
AdServingModes GetAdServingMode(const TcBinaryString& consents, const TcBinaryString& interests);
bool CanRequestPersonalizedAds(const TcBinaryString& consents, const TcBinaryString& interests);
// What the cloud's analytics may store and use.
bool GetAdStorageAllowed(const TcBinaryString& consents);
bool GetAnalyticsStorageAllowed(const TcBinaryString& consents);
bool GetAdUserDataAllowed(const TcBinaryString& consents, const TcBinaryString& interests);
bool GetAdPersonalizationAllowed(const TcBinaryString& consents);

}  // namespace TcUtility
}  // namespace Kestrova::Consent
