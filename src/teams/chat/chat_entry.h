#pragma once

#include <memory>
#include <string>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "teams/api/team.h"

namespace Kestrova::Tillwick::Presentation {

using Primitives::IntProgress;

ENGINE_ENUM(TeamsChatMessageType, int,
            MessageIn,      // of a teammate
            MessageOut,     // of the player
            MessageSystem,  // somebody has come or gone
            MessageJoin,    // somebody asks to come
            MessageHelpRequest, MessageTeamGift)

// What a row of the chat shows: exactly one of the four.
struct TeamsChatMessageContainer {
    std::string Id;
    TeamsChatMessageType MessageType = TeamsChatMessageType::MessageIn;
    Teams::TeamMessagePtr Message;
    Teams::TeamHelpRequestPtr HelpRequest;
    Teams::TeamJoinRequestPtr JoinRequest;
    Teams::TeamGiftPtr Gift;

    // Requests to join are always news, and so is help that the player can collect: he can't ask for more before.
    engine::TimeSpan GetTimeSinceUpdate() const;
};

}  // namespace Kestrova::Tillwick::Presentation
