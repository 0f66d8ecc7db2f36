/*
 * Opens the pages with the privacy policy and the terms of use, at addresses that the
 * configuration holds under a setting for each.
 */
#include "contact/api/legal.h"

#include "analytics/api/analytics_event.h"
#include "app/api/am.h"
#include "features/api/app_info.h"
#include "features/api/config_accessors.h"
#include "platform/services.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {
namespace {

constexpr int termsVersion = 1;

void OpenPage(const char* setting) {
    const auto* configuration = AM::Find<IConfiguration>();
    // No configuration or an empty setting both give an empty address, and then nothing is opened.
    const std::string address = configuration ? configuration->GetString(setting) : std::string();
    if (!address.empty()) platform::Services::current().desktop->openAddress(address);
}

}  // namespace

void OpenPrivacyPolicy() {
    OpenPage("privacy_policy_url");
}
void OpenTermsOfUse() {
    OpenPage("terms_of_use_url");
}

}  // namespace Kestrova::Tillwick
