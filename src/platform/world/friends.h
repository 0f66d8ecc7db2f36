#pragma once

#include <string>

#include "engine/base/task.h"
#include "platform/cloud.h"

namespace platform {

// The player has sent a text to his friends. An invitation to the game that leads to a host below ".invalid" can't be
// followed by anybody outside, so one of the world's people does, a day later: the player's gift for him waits in the
// database of gifts. One comes in a week.
engine::Task<void> answerInvitation(std::string text, std::string gifts);

// Those that are there already, of all that the database keeps for a player.
engine::Json arrivedGifts(const engine::Json& all);

}  // namespace platform
