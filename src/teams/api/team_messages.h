#pragma once

#include <string>
#include <utility>

#include "core/api/message.h"
#include "teams/api/team.h"

// What happens in teams. Members and requests of foreign teams are announced, too, when these are read.

namespace Kestrova::Teams {

struct TeamJoinedMessage final : Messaging::Message {
    explicit TeamJoinedMessage(TeamPtr team) : Team(std::move(team)) {}
    std::string ToString() const override { return ClassName() + "(Team=" + Team->ToString() + ")"; }
    const TeamPtr Team;
};

struct TeamMemberMessage : Messaging::Message {
    TeamMemberMessage(TeamPtr team, TeamMemberPtr member)
        : Team(std::move(team)), Member(std::move(member)) {}
    std::string ToString() const override {
        return ClassName() + "(Team=" + Team->ToString() + ", Member=" + Member->Id() + ")";
    }
    const TeamPtr Team;
    const TeamMemberPtr Member;
};
struct TeamMemberJoinedMessage final : TeamMemberMessage {
    using TeamMemberMessage::TeamMemberMessage;
};
// Only for the player himself.
struct TeamMemberLeftMessage final : TeamMemberMessage {
    using TeamMemberMessage::TeamMemberMessage;
};

// Whatever has become of his last one. It may be said again and again.
struct PlayerHasNoTeamMessage final : Messaging::Message {};

// The player's inbox says that his team has thrown him out.
struct TeamsUserKickedMessage final : Messaging::Message {};

struct TeamHelpMessage : Messaging::Message {
    TeamHelpMessage(TeamPtr team, TeamHelpRequestPtr request)
        : Team(std::move(team)), HelpRequest(std::move(request)) {}
    std::string ToString() const override { return ClassName() + "(HelpRequest=" + HelpRequest->Id() + ")"; }
    const TeamPtr Team;
    const TeamHelpRequestPtr HelpRequest;
};
struct TeamHelpRequestedMessage final : TeamHelpMessage {
    using TeamHelpMessage::TeamHelpMessage;
};
// By the player.
struct TeamHelpProvidedMessage final : TeamHelpMessage {
    using TeamHelpMessage::TeamHelpMessage;
};

}  // namespace Kestrova::Teams
