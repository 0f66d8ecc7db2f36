#pragma once

#include <functional>
#include <string>

#include "engine/http/transports.h"

namespace platform {

// Matches players for tournaments and keeps their scores, in place of a server. The rivals are people of the local world:
// how much they play follows from the player's own pace, so that he's among the better ones when he plays as usual, and
// first when he plays a lot. What he has done is kept in the folder.
//
// `scoreKey` is the secret that scores are signed with; it's asked for with each request.
engine::LocalTransport::Service makeTournamentsService(std::string folder,
                                                       std::function<std::string()> scoreKey);

}  // namespace platform
