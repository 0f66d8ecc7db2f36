#pragma once

#include <string>

#include "engine/base/task.h"

namespace platform {

// Who the player is to an identity provider.
struct Account {
    std::string id;
    std::string token;  // proves it to the cloud
};

// The window in which a player chooses his account; without it, the account that he chose last. On a desktop the
// environment variable TILLWICK_SIGN_IN answers: "cancel", "fail", or the name of the account ("player" without one).
// An error of the kind UnauthorizedAccess when there is no account, and a cancelled task when the player gives up.
engine::Task<Account> chooseAccount(bool mayAsk);

}  // namespace platform
