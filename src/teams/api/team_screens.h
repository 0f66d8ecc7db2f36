#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "teams/api/team.h"
#include "ui/api/popup_data.h"
#include "ui/api/popups.h"

// What the windows around teams take and give back.

namespace Kestrova::Tillwick {

// `teams_choose_icon_popup`: the icon to begin with, and the one that the player has confirmed.
struct TeamsChooseIconPopupData {
    std::optional<Teams::TeamIcon> Icon;
};

// `teams_info_popup`: any team, to look at and to join.
struct TeamInfoPopupInData : Presentation::PopupData {
    explicit TeamInfoPopupInData(std::shared_ptr<Teams::Team> team, Tracking::FunnelPtr funnel = {},
                                 std::optional<Marrowtap::PopupEventData> eventData = {})
        : PopupData{std::move(funnel)}, Team(std::move(team)), EventData(std::move(eventData)) {}

    std::shared_ptr<Teams::Team> Team;
    std::optional<Marrowtap::PopupEventData> EventData;
};

}  // namespace Kestrova::Tillwick
