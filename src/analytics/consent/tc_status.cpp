/*
 * Turns the consent state and two strings of per-purpose digits into a decision on how ads may be
 * served. When consent is not required the answer is personalized ads and the strings are not
 * read. When it was obtained, both strings go to TcUtility, which tests from the strictest outcome
 * to the loosest. In other states the mode is Unknown. The mode is worked out anew on each call.
 */
#include "analytics/api/tc_status.h"

#include <algorithm>
#include <array>

#include "engine/base/error.h"

namespace Kestrova::Consent {
namespace {

// What ads can't do without: choosing, measuring, learning from audiences, and improving.
constexpr std::array<std::int32_t, 4> basicAdPurposes = {2, 7, 9, 10};

// Each purpose may rest on a different ground, such as consent for 2 and legitimate interest for
// the rest. One purpose with neither fails the whole check.
bool HasBasicAdPurposes(const TcBinaryString& consents, const TcBinaryString& interests) {
    return std::ranges::all_of(basicAdPurposes, [&](std::int32_t purpose) {
        return TcUtility::HasConsentOrLegitimateInterest(consents, interests, purpose);
    });
}

}  // namespace

// Ids count from 1, so id 1 reads the first character. An id past the end reads as 0, so a short
// or empty string means not granted, while an id below 1 throws.
std::int32_t TcBinaryString::operator[](std::int32_t featureId) const {
    if (featureId < 1) throw engine::Error::outOfRange("featureId");
    const std::size_t index = static_cast<std::size_t>(featureId) - 1;
    return index < _features.size() ? _features[index] - '0' : 0;
}

AdServingModes TcStatus::AdServingMode() const {
    if (ConsentStatus == Consent::ConsentStatus::NotRequired) return AdServingModes::PersonalizedAds;
    if (ConsentStatus != Consent::ConsentStatus::Obtained) return AdServingModes::Unknown;
    return TcUtility::GetAdServingMode(PurposeConsents, PurposeLegitimateInterests);
}

bool TcStatus::CanRequestPersonalizedAds() const {
    return ConsentStatus == Consent::ConsentStatus::Obtained
               ? TcUtility::CanRequestPersonalizedAds(PurposeConsents, PurposeLegitimateInterests)
               : ConsentStatus == Consent::ConsentStatus::NotRequired;
}

std::string TcStatus::ToString() const {
    return "ConsentStatus=" + engine::enumName(ConsentStatus) +
           ", PrivacyOptionsStatus=" + engine::enumName(PrivacyOptionsStatus) +
           ", ConsentFormStatus=" + engine::enumName(ConsentFormStatus) +
           ", CanRequestAds=" + (CanRequestAds ? "True" : "False") +
           ", AdServingMode=" + engine::enumName(AdServingMode());
}

bool TcUtility::HasConsentOrLegitimateInterest(const TcBinaryString& consents,
                                               const TcBinaryString& interests, std::int32_t purposeId) {
    return consents[purposeId] == 1 || interests[purposeId] == 1;
}

AdServingModes TcUtility::GetAdServingMode(const TcBinaryString& consents, const TcBinaryString& interests) {
    // The order of the tests decides the result. Consents "1111000000" with interests "0100001011"
    // pass all three and give PersonalizedAds. Clear the fourth consent and it is
    // NonPersonalizedAds, clear the first and it is LimitedAds.
    if (!HasBasicAdPurposes(consents, interests)) return AdServingModes::TechnicalAdDelivery;
    if (!GetAdStorageAllowed(consents)) return AdServingModes::LimitedAds;
    return GetAdPersonalizationAllowed(consents) ? AdServingModes::PersonalizedAds
                                                 : AdServingModes::NonPersonalizedAds;
}

bool TcUtility::CanRequestPersonalizedAds(const TcBinaryString& consents, const TcBinaryString& interests) {
    return GetAdServingMode(consents, interests) == AdServingModes::PersonalizedAds;
}
bool TcUtility::GetAdStorageAllowed(const TcBinaryString& consents) {
    return consents[1] == 1;
}
bool TcUtility::GetAnalyticsStorageAllowed(const TcBinaryString& consents) {
    return consents[1] == 1;
}
bool TcUtility::GetAdUserDataAllowed(const TcBinaryString& consents, const TcBinaryString& interests) {
    return consents[1] == 1 && HasConsentOrLegitimateInterest(consents, interests, 7);
}
bool TcUtility::GetAdPersonalizationAllowed(const TcBinaryString& consents) {
    // Both purposes need consent itself. The interests are not even passed in, so a legitimate
    // interest cannot stand in for it.
    return consents[3] == 1 && consents[4] == 1;
}

}  // namespace Kestrova::Consent
