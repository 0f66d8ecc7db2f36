/*
 * Answers true without reading the preference when no DesktopAds exists; otherwise only 1 does.
 */
#include "ads/policy/ad_network.h"

#include "engine/prefs/preferences.h"
#include "platform/ads.h"

namespace Kestrova::Tillwick {

bool HasAdNetwork() {
    return !platform::DesktopAds::current() ||
           engine::Preferences::current().getInt("house_ads_as_network") == 1;
}

}  // namespace Kestrova::Tillwick
