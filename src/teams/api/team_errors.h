#pragma once

#include <string>

#include "engine/base/error.h"

// Why something about teams has failed. All are errors of the type TeamsException or of one below it.

namespace Kestrova::Teams {

engine::Error TeamsException(std::string message);
bool IsTeamsException(const engine::Error& error);
// Nobody knows whether the service has done what it was asked.
bool IsUnanswered(const engine::Error& error);
// There is no such team. It is also said to players whom a team has thrown out, and may not let in again.
bool IsTeamNotFound(const engine::Error& error);
bool IsUserBlacklisted(const engine::Error& error);
bool IsTeamNameNotValid(const engine::Error& error);
bool IsTeamDescriptionNotValid(const engine::Error& error);
bool IsChatMessageNotValid(const engine::Error& error);
// What the service's code for a refusal means.
engine::Error TeamsRefusal(const std::string& code);

}  // namespace Kestrova::Teams
