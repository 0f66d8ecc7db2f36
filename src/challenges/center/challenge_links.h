#pragma once

#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// Leads the player to where a challenge can be met. Links stand in the configuration:
//
//     tillwick://cta_type=PlayLevel&cta_value=1
//     tillwick://cta_type=OpenPopup&cta_value=store
struct ChallengeLink {
    std::string Type, Value;
    // None when either is missing.
    static std::optional<ChallengeLink> Parse(const std::string& link);
};

// Closes `popup` where the link leads away from it. `source` is recorded with purchases. None when the link can't be
// followed.
std::optional<ChallengeLink> FollowChallengeLink(const std::string& link, const std::string& source,
                                                 Marrowtap::APopup* popup);

}  // namespace Kestrova::Tillwick::Presentation
