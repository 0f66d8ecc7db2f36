/*
 * Supplies a lasting default user id and a supported language code, both taken from the device.
 */
#include "core/api/device_utilities.h"

#include "engine/prefs/preferences.h"
#include "platform/services.h"

namespace Kestrova {

std::string AppUtility::GetDefaultUserId() {
    engine::Preferences& preferences = engine::Preferences::current();
    // The stored id wins, so the user keeps it even if the device later reports another.
    std::string id = preferences.getText("udid");
    if (id.empty()) {
        id = platform::Services::current().device.deviceId;
        preferences.setText("udid", id);
    }
    return id;
}

std::string LanguageUtility::GetIsoCode(std::string_view systemLanguage) {
    // Each code takes three characters with its space, including the one where the two literals
    // join.
    constexpr std::string_view known =
        "af ar eu be bg ca zh cs da nl en et fo fi fr de el he hu is it ja ko lv lt no pl pt ro ru sk sl es "
        "sv th tr uk vi";
    struct Renamed {
        std::string_view code, kept;
    };
    constexpr Renamed renamed[] = {{"id", "in"}, {"in", "in"}, {"iw", "he"}, {"nb", "no"}, {"nn", "no"},
                                   {"sh", "sh"}, {"sr", "sh"}, {"hr", "sh"}, {"bs", "sh"}};
    // Renames come first, since results such as "in" and "sh" are not in the list above.
    for (const Renamed& language : renamed) {
        if (systemLanguage == language.code) return std::string(language.kept);
    }
    // The match must start at a multiple of three: "fr" is at 42, while "f " is found at 1 and
    // gives "en".
    const std::size_t at = systemLanguage.size() == 2 ? known.find(systemLanguage) : known.npos;
    return at != known.npos && at % 3 == 0 ? std::string(systemLanguage) : "en";
}

std::string LanguageUtility::GetIsoCode() {
    return GetIsoCode(platform::Services::current().device.languageCode);
}

}  // namespace Kestrova
