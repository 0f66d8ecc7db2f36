/*
 * Makes the errors of the teams and recognizes them again. The kind of an error lies in its type
 * name, not in a C++ class: TeamsRefusal turns a code from the table into such a name, and the
 * predicates compare names.
 */
#include "teams/api/team_errors.h"

#include <array>

namespace Kestrova::Teams {
namespace {

struct Refusal {
    const char *code, *typeName, *message;
};
// The predicates below repeat these type names, so a name changed here must be changed there too.
constexpr std::array refusals = {
    Refusal{"TEAM_NOT_FOUND", "TeamNotFoundException", "Team not found"},
    Refusal{"USER_IS_BLACK_LISTED", "UserBlacklistedException", "User is blacklisted"},
    Refusal{"TEAM_NAME_INVALID", "TeamNameNotValidException", "Team name not valid"},
    Refusal{"TEAM_DESCRIPTION_INVALID", "TeamDescriptionNotValidException", "Team description not valid"},
    Refusal{"MSG_NOT_VALID", "ChatMessageNotValidException", "Chat message not valid"}};

}  // namespace

engine::Error TeamsException(std::string message) {
    return engine::Error(engine::ErrorKind::InvalidOperation, std::move(message))
        .withTypeName("TeamsException");
}

engine::Error TeamsRefusal(const std::string& code) {
    for (const Refusal& refusal : refusals) {
        if (code == refusal.code) return TeamsException(refusal.message).withTypeName(refusal.typeName);
    }
    // An unknown code becomes the message of a plain TeamsException, so it still counts as an
    // answer.
    return TeamsException(code);
}

bool IsTeamsException(const engine::Error& error) {
    if (error.typeName() == "TeamsException") return true;
    for (const Refusal& refusal : refusals) {
        if (error.typeName() == refusal.typeName) return true;
    }
    return false;
}

// A teams error that wraps another one counts as unanswered, since the outcome then rests on the
// error inside.
bool IsUnanswered(const engine::Error& error) {
    return !IsTeamsException(error) || !error.inner().empty();
}
bool IsUserBlacklisted(const engine::Error& error) {
    return error.typeName() == "UserBlacklistedException";
}
// Includes the blacklisted player; whoever must tell the two apart asks IsUserBlacklisted as well.
bool IsTeamNotFound(const engine::Error& error) {
    return error.typeName() == "TeamNotFoundException" || IsUserBlacklisted(error);
}
bool IsTeamNameNotValid(const engine::Error& error) {
    return error.typeName() == "TeamNameNotValidException";
}
bool IsTeamDescriptionNotValid(const engine::Error& error) {
    return error.typeName() == "TeamDescriptionNotValidException";
}
bool IsChatMessageNotValid(const engine::Error& error) {
    return error.typeName() == "ChatMessageNotValidException";
}

}  // namespace Kestrova::Teams
