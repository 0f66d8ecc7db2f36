/*
 * Changes teams, members and help requests for testing, and builds the service requests that do
 * so. The cheats start their calls and return at once, so a caller learns nothing of the result.
 * Where an id is left empty, most of them fall back to the player's own team. Only the two
 * coroutines for the own team read the answer back into the objects the game holds.
 */
#include "teams/api/teams_cheats.h"

#include "teams/api/teams_feature.h"
#include "teams/service/teams_service.h"

namespace Kestrova::Teams {

using engine::CancelToken;
using engine::Json;
using engine::Task;

// One empty id is enough for both to be replaced, so a team that was given isn't combined with a
// player from another.
void TeamsCheats::CreateHelpRequest(std::string teamId, std::string userId) {
    if (teamId.empty() || userId.empty()) {
        const TeamPtr team = _feature.TryGetTeam();
        if (!team || !team->Player()) return;
        teamId = team->Id();
        userId = team->Player()->Id();
    }
    _service.CreateHelpRequestAsync(std::move(teamId), std::move(userId), {}).forget();
}

void TeamsCheats::CompleteHelpRequest(std::string teamId, std::string helpRequestId) {
    // A single missing id also leads to the player's own request, and the other id is then
    // ignored.
    if (teamId.empty() || helpRequestId.empty()) return CompleteOwnHelpRequest().forget();
    _service.CompleteHelpRequestAsync(std::move(teamId), std::move(helpRequestId), {}).forget();
}

Task<void> TeamsCheats::CompleteOwnHelpRequest() {
    const TeamPtr team = _feature.TryGetTeam();
    const TeamHelpRequestPtr request = team && team->Player() ? team->Player()->HelpRequest() : nullptr;
    // The answer goes into the request found before the wait, even if the team holds another by
    // then.
    if (request) request->FromDto(co_await _service.CompleteHelpRequestAsync(team->Id(), request->Id(), {}));
}

// For a team named by its id the answer is dropped, even if it is the player's own; an empty id
// takes the path that updates the team.
void TeamsCheats::AddMembersToTeam(std::string teamId, int amount) {
    if (teamId.empty()) return AddMembersToOwnTeam(amount).forget();
    _service.AddMembersAsync(std::move(teamId), amount, {}).forget();
}

Task<void> TeamsCheats::AddMembersToOwnTeam(int amount) {
    const TeamPtr team = _feature.TryGetTeam();
    if (team) team->FromDto(co_await _service.AddMembersAsync(team->Id(), amount, {}));
}

void TeamsCheats::RemoveUserFromBlacklist(std::string teamId, std::string userId) {
    _service.RemoveUserFromBlacklistAsync(std::move(teamId), std::move(userId), {}).forget();
}

void TeamsCheats::DeleteTeam(std::string teamId) {
    const TeamPtr team = _feature.TryGetTeam();
    // A given id wins over the own team. With neither, nothing is sent.
    if (teamId.empty() && team) teamId = team->Id();
    if (!teamId.empty()) _service.DeleteAsync(std::move(teamId), {}).forget();
}

Task<TeamHelpRequestDto> RestTeamsService::CreateHelpRequestAsync(std::string teamId, std::string memberId,
                                                                  CancelToken token) {
    return AskForHelp({"/teams/cheats/create-help-for-another-user", "CreateHelpRequestAsync",
                       Json::object().set("teamId", teamId).set("userId", memberId)},
                      std::move(token));
}

Task<TeamHelpRequestDto> RestTeamsService::CompleteHelpRequestAsync(std::string teamId,
                                                                    std::string helpRequestId,
                                                                    CancelToken token) {
    return AskForHelp({"/teams/cheats/finish-help", "CompleteHelpRequestAsync",
                       Json::object().set("teamId", teamId).set("helpId", helpRequestId)},
                      std::move(token));
}

// The id travels among the parameters here, not in a Json object as in the neighbouring requests.
Task<void> RestTeamsService::DeleteAsync(std::string teamId, CancelToken token) {
    return Tell({.path = "/teams/remove", .tag = "DeleteAsync", .parameters = {{"teamId", teamId}}},
                std::move(token));
}

Task<void> RestTeamsService::RemoveUserFromBlacklistAsync(std::string, std::string userId,
                                                          CancelToken token) {
    return Tell({"/teams/cheats/remove-from-blacklist", "RemoveUserFromBlacklistAsync",
                 Json::object().set("userId", userId)},
                std::move(token));
}

// As a coroutine it holds its parameters by value in its own frame, so they outlive a caller that
// has already returned.
Task<TeamDto> RestTeamsService::AddMembersAsync(std::string teamId, int amount, CancelToken token) {
    // The outer parentheses make .team apply to the awaited state; without them it would be looked
    // up on the task.
    co_return (co_await AskForState({"/teams/cheats/add-members", "AddMembersAsync",
                                     Json::object().set("teamId", teamId).set("amount", amount)},
                                    std::move(token)))
        .team;
}

}  // namespace Kestrova::Teams
