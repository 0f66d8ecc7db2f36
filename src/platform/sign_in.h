#pragma once

#include <optional>
#include <string>

#include "engine/base/task.h"

namespace platform {

// What the player's Google account answers. A code other than 0 is a failure of the service's.
struct GoogleAnswer {
    std::string userId, displayName, email;
    std::string idToken, authCode;  // prove it to servers
    bool isCancelled = false;
    int code = 0;
    std::string message;
};

struct PlayGamesPlayer {
    std::string id, displayName;
};

// Accounts that the player has on his device.
class ISignIn {
public:
    virtual ~ISignIn() = default;
    // The player chooses; or, when he may not be asked, the account that he has chosen last.
    virtual engine::Task<GoogleAnswer> google(std::string serverClientId, bool mayAsk) = 0;
    // None when he has no such account, or doesn't want to use it.
    virtual engine::Task<std::optional<PlayGamesPlayer>> playGames(bool mayAsk) = 0;
    // Proves that account to the server with this id.
    virtual engine::Task<std::string> playGamesCode(std::string webClientId) = 0;
};

// The environment answers: TILLWICK_SIGN_IN is "cancel", "fail", or the name of the Google account ("player" without one),
// TILLWICK_PLAY_GAMES the name of the one at Play Games, of which there is none without it.
class DesktopSignIn final : public ISignIn {
public:
    engine::Task<GoogleAnswer> google(std::string serverClientId, bool mayAsk) override;
    engine::Task<std::optional<PlayGamesPlayer>> playGames(bool mayAsk) override;
    engine::Task<std::string> playGamesCode(std::string webClientId) override;
};

}  // namespace platform
