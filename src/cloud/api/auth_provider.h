#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/cancel.h"
#include "engine/base/error.h"
#include "engine/base/task.h"

// Who the player is, by the word of somebody else: Google, Play Games, Apple. All of them look the same to the game, and
// are services under the keys "Google", "Default" (the platform's own games service) and "Apple".

namespace Kestrova::SignIn {

enum class AuthFlags : int {
    None = 0,                // only as he has signed in before, without a window
    RequireOAuthTokens = 1,  // an error when there are none for the servers
    ForceSignIn = 2          // he may be asked
};
constexpr AuthFlags operator|(AuthFlags a, AuthFlags b) {
    return static_cast<AuthFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool HasFlag(AuthFlags flags, AuthFlags flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

struct AuthResult {
    std::string ProviderId;  // "Google", "PlayGames", "Apple", "GameCenter"
    std::string UserId, IdToken, AuthCode, DisplayName, Email;

    // Says of secrets only whether they are there.
    std::string ToString() const;
};

// Of the type "AuthenticateException", with the provider as its subject.
engine::Error AuthenticateError(const std::string& providerId, std::string message);
// With a number of the provider's, which its message shows.
engine::Error AuthenticateError(const std::string& providerId, std::string message, int code);
engine::Error NotAuthenticatedError(const std::string& providerId);

// Hears of every attempt.
class AuthProviderPlugin {
public:
    virtual ~AuthProviderPlugin() = default;
    virtual void OnAuthenticateStarted(const std::string& providerId, const Tracking::FunnelPtr& funnel) {}
    virtual void OnAuthenticateCompleted(const AuthResult& result, const Tracking::FunnelPtr& funnel) {}
    virtual void OnAuthenticateFailed(const std::string& providerId, const engine::Error& error,
                                      const Tracking::FunnelPtr& funnel) {}
};

class IAuthProvider {
public:
    virtual ~IAuthProvider() = default;
    virtual std::vector<std::shared_ptr<AuthProviderPlugin>>& Plugins() = 0;
    // Ends as cancelled when the player doesn't want to. One at a time.
    virtual engine::Task<AuthResult> AuthenticateAsync(AuthFlags flags, Tracking::FunnelPtr funnel,
                                                       engine::CancelToken token) = 0;
};

}  // namespace Kestrova::SignIn
