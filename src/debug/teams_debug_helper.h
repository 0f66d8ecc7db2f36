#pragma once

#include <optional>
#include <vector>

#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/text_input.h"
#include "teams/api/team.h"
#include "teams/api/teams_cheats.h"
#include "teams/chat/chat_main_view.h"

namespace Kestrova::Tillwick {

// Has the teams service do to the player's team what would take days otherwise. It shows the team as it was when the page
// was opened.
class TeamsDebugHelper final : public engine::Component {
    ENGINE_TYPE(TeamsDebugHelper, engine::Component)

public:
    void created() override;
    void enabled() override;

private:
    Teams::TeamPtr Team() const;
    std::optional<Teams::TeamsCheats> Cheats() const;
    void SetInteractable(bool state);
    void InitCreateHelpMemberOptions(const Teams::Team& team);
    void InitCompleteHelpMemberOptions(const Teams::Team& team);
    static bool NeedToDisplay(const Teams::TeamHelpRequest& request);

    void SendDeleteTeam();
    void SendAddMembersRequest();
    void SendCreateHelpRequest();
    void SendCreateHelpAllRequest();
    void SendCompleteHelpRequest();
    void SendRemoveUserFromBlacklistRequest();
    // To the chat that is open behind the console, with the entry that is typed: 0 is the oldest one.
    using ChatOperation = void (Presentation::TeamsChatScrollView::*)(int entry);
    void WithChat(ChatOperation operation);

    engine::Ref<engine::Node> _noTeamMessage;
    engine::Ref<engine::Button> _sendDeleteCurrentTeamButton, _createHelpRequestButton,
        _createHelpRequestForAllButton, _completeHelpRequestButton, _addMembersButton,
        _removeUserFromBlacklistButton, _showMessageButton, _removeMessageButton, _lastMessageButton,
        _chatTopButton;
    engine::Ref<engine::DropDown> _createHelpMembersDropdown, _completeHelpMembersDropdown;
    engine::Ref<engine::TextInput> _addMembersAmount, _removeUserFromBlacklistUserId, _messagePlace;
    std::vector<Teams::TeamMemberPtr> _teamMembers;
    std::vector<Teams::TeamHelpRequestPtr> _needToDisplayHelpRequests;
};

}  // namespace Kestrova::Tillwick
