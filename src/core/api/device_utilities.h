#pragma once

#include <string>
#include <string_view>

// What the system tells of the device and its user.

namespace Kestrova {

namespace AppUtility {

// Who plays before anybody has signed in: the device's id as it was at the first start.
std::string GetDefaultUserId();

}  // namespace AppUtility

namespace LanguageUtility {

// The two letters by which texts and servers know a language of the system. Some keep their old code: Indonesian is
// "in". Languages that the game doesn't know are "en".
std::string GetIsoCode(std::string_view systemLanguage);
// Of this device.
std::string GetIsoCode();

}  // namespace LanguageUtility
}  // namespace Kestrova
