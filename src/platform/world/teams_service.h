#pragma once

#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/http/transports.h"
#include "platform/world/people.h"

namespace platform {

// Answers below ".../teams/": some hundred teams of the world's people, who chat, ask for help, give it, and buy gifts. A team
// that the player has founded fills by itself, and lets in whom he lets in. What he has done is kept in the folder.
engine::LocalTransport::Service makeTeamsService(std::string folder);

// The people in the team of a user; none without one.
std::vector<Person> teammatesOf(const std::string& folder, const std::string& user, engine::DateTime now);

}  // namespace platform
