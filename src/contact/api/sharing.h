#pragma once

#include <string>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "player/api/player_info.h"

namespace Kestrova::Tillwick {

ENGINE_ENUM(ShareWay, int, Email, Messenger, Sms, WhatsApp, Twitter)

// What friends read, above and below the link by which they come to the game. Not every way has room for all of it.
struct Invitation {
    std::string Title, Text, PostText;
};

// Opens the app of that way with the invitation; where there is none, it is shared as on any other way. When it was done
// is noted, and challenges hear of it.
void ShareGame(ShareWay way, const Invitation& invitation);
// When the player has done so last; none where nobody counts it.
engine::DateTime* LastShare(PlayerInfo& info, ShareWay way);

}  // namespace Kestrova::Tillwick
