#pragma once

namespace Kestrova::Tillwick {

// Pages of the game's site, in the browser.
void OpenPrivacyPolicy();
void OpenTermsOfUse();
// The player agrees to the terms.
void AcceptPrivacyPolicy();

}  // namespace Kestrova::Tillwick
