/*
 * Opens the legal pages in the browser, with their addresses taken from the configuration.
 */
#include "contact/api/legal.h"

#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {
namespace {

void OpenPage(const char* setting) {
    const auto* configuration = AM::Find<IConfiguration>();
    const std::string address = configuration ? configuration->GetString(setting) : std::string();
    // Without a configuration, or with an empty setting, the click has no effect rather than
    // opening an empty address.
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
