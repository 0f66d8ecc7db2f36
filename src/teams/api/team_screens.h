#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "teams/api/team.h"
#include "ui/api/popup_action.h"

// What the windows around teams take and give back.

namespace Kestrova::Tillwick {

// `teams_choose_icon_popup`: the icon to begin with, and the one that the player has confirmed.
struct TeamsChooseIconPopupData {
    std::optional<Teams::TeamIcon> Icon;
};

// `teams_confirmation_popup`: a question. Only a yes closes it as not cancelled.
struct TeamsConfirmationPopupInData {
    std::string Text;
};
// `teams_notification_popup`
struct TeamsNotificationPopupInData {
    std::string Text;
};

// `teams_main_popup`
struct TeamsMainPopupInData : Presentation::PopupData {
    bool ForceJoin = false;  // the player is here to join a team, and for nothing else
};

// Opens one of the windows around teams.
class TeamsPopupAction final : public Marrowtap::PopupAction {
public:
    using PopupAction::PopupAction;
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
