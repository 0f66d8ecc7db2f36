#pragma once

#include <string>

#include "engine/http/transports.h"

namespace platform {

// Answers below ".../leaderboard/": "list/" with a board of the world's people and the player among them, "level-winrate" with
// how many have solved a level. What a player had won when a week or month began is kept in the folder.
engine::LocalTransport::Service makeLeaderboardsService(std::string folder);

}  // namespace platform
