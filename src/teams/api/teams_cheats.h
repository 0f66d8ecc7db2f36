#pragma once

#include <string>

#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova::Teams {

class RestTeamsService;
class TeamsFeature;

// What testers do with teams; the game that players get doesn't contain it. An empty id stands for the player, for his own team or for his own request; without one,
// nothing happens. Nobody waits for the end, and what fails is logged.
class TeamsCheats final : public engine::Object {
public:
    TeamsCheats(TeamsFeature& feature, RestTeamsService& service) : _feature(feature), _service(service) {}

    void CreateHelpRequest(std::string teamId, std::string userId);
    void CompleteHelpRequest(std::string teamId, std::string helpRequestId);
    void AddMembersToTeam(std::string teamId, int amount);
    void RemoveUserFromBlacklist(std::string teamId, std::string userId);
    void DeleteTeam(std::string teamId);

private:
    engine::Task<void> CompleteOwnHelpRequest();
    engine::Task<void> AddMembersToOwnTeam(int amount);

    TeamsFeature& _feature;
    RestTeamsService& _service;
};

}  // namespace Kestrova::Teams
