#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/json.h"
#include "engine/http/transports.h"
#include "platform/world/people.h"

namespace platform {

// Answers below ".../teams/": some hundred teams of the world's people, who chat, ask for help, give it, and buy gifts. A team
// that the player has founded fills by itself, and lets in whom he lets in. What he has done is kept in the folder.
engine::LocalTransport::Service makeTeamsService(std::string folder);

// What the service keeps of a user goes on under another id of his.
void renameMember(engine::Json& record, const std::string& from, const std::string& to);

// The people in the team of a user; none without one.
std::vector<Person> teammatesOf(const std::string& folder, const std::string& user, engine::DateTime now);

// A team as other services know it, without the player.
struct TeamCard {
    std::string id, name;
    int icon = 0;
    std::vector<Person> members;
};
// The user's, none without one; or with its id one in which he has been.
std::optional<TeamCard> teamOf(const std::string& folder, const std::string& user,
                               const std::string& id = {});
// Any of the world's.
TeamCard worldTeam(int number);
// Of one of the world's people; empty without a team.
std::string teamNameOf(const Person& person);

}  // namespace platform
