/*
 * Signs a player in with Google or Play Games and reports how it went.
 * AuthProvider::AuthenticateAsync is the frame around an attempt: it holds the busy flag, writes
 * the log and the tracing activity, tells the plugins, and awaits the Authenticate of the derived
 * class for the answer of the platform. The error helpers give a failure its kind and type name,
 * and the frame decides by these how loudly to log it and whether to wrap it. NullAuthProvider
 * stands outside this frame and just throws.
 */
#include "cloud/sign_in/auth_providers.h"

#include "core/api/activity.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "platform/services.h"

namespace Kestrova::SignIn {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::LogLevel;

// This text goes to the log, so the token and the code appear only as yes or no, and name and
// email are left out: "AuthResult(Provider=Google, UserId=42, IdToken=yes, AuthCode=no)".
std::string AuthResult::ToString() const {
    const auto has = [](const std::string& secret) { return secret.empty() ? "no" : "yes"; };
    return "AuthResult(Provider=" + ProviderId + ", UserId=" + UserId + ", IdToken=" + has(IdToken) +
           ", AuthCode=" + has(AuthCode) + ")";
}

// The kind UnauthorizedAccess is what lets AuthenticateAsync pass the error on without wrapping
// it.
Error AuthenticateError(const std::string& providerId, std::string message) {
    return Error(engine::ErrorKind::UnauthorizedAccess, std::move(message), providerId)
        .withTypeName("AuthenticateException");
}
// The code is put behind the message and also handed on by itself: "Denied" with 7 becomes "Denied
// (7)", an empty message "Unknown error (7)".
Error AuthenticateError(const std::string& providerId, std::string message, int code) {
    if (message.empty()) message = "Unknown error";
    return Error(engine::ErrorKind::UnauthorizedAccess, message + " (" + std::to_string(code) + ")",
                 providerId, code)
        .withTypeName("AuthenticateException");
}
// AuthenticateAsync compares this type name as text to log the case at Debug, so both places have
// to change together.
Error NotAuthenticatedError(const std::string& providerId) {
    return Error(engine::ErrorKind::UnauthorizedAccess, "Not authenticated", providerId)
        .withTypeName("NotAuthenticatedException");
}

// The logger is made from the field, as the parameter has been moved from by then. This needs
// _providerId to stay declared before _logger in the class.
AuthProvider::AuthProvider(std::string providerId, Logging::ILoggerFactory& loggers)
    : _providerId(std::move(providerId)), _logger(loggers.CreateLogger(_providerId)) {
    if (_providerId.empty()) throw Error::argument("providerId");
}

template <class Call>
void AuthProvider::Tell(const char* hook, Call call) {
    // Goes through a copy, because a hook can reach Plugins() and change the list during the loop.
    // An exception from one plugin is logged and the next is still told.
    for (const auto& plugin : std::vector(_plugins)) {
        try {
            call(*plugin);
        } catch (...) {
            Logging::Log(*_logger, LogLevel::Error, Error::current(), "Unexpected exception at {MethodName}",
                         hook);
        }
    }
}

Task<AuthResult> AuthProvider::AuthenticateAsync(AuthFlags flags, Tracking::FunnelPtr funnel,
                                                 CancelToken token) {
    static const Diagnostics::ActivitySource source("Kestrova.SignIn");
    // A token cancelled beforehand ends the call here, before the busy flag is set and before the
    // plugins hear of a start.
    token.throwIfCancelled();
    if (!funnel) {
        funnel = std::make_shared<Tracking::Funnel>();
        funnel->Source = "AuthenticateAsync";
        funnel->Type = _providerId;
    }
    // This has to stay outside the try below: a refused second call must not clear the flag that
    // belongs to the attempt in progress.
    if (_isBusy) throw Error::invalidOperation("The service is busy");
    _isBusy = true;
    const auto activity = source.StartActivity("Authenticate with " + _providerId);
    Logging::Log(*_logger, LogLevel::Information, {},
                 "Authenticate(RequireOAuthTokens={RequireOAuthTokens}, Forced={ForceSignIn})",
                 HasFlag(flags, AuthFlags::RequireOAuthTokens), HasFlag(flags, AuthFlags::ForceSignIn));
    Tell("OnAuthenticateStarted", [&](auto& plugin) { plugin.OnAuthenticateStarted(_providerId, funnel); });
    Error error("");
    try {
        const AuthResult result = co_await Authenticate(flags, token);
        // Cleared before the plugins are told, so that a hook can start the next attempt without
        // being refused as busy. The failure path below keeps the same order.
        _isBusy = false;
        Logging::Log(*_logger, LogLevel::Debug, {}, "Authenticate completed: {Result}", result.ToString());
        Tell("OnAuthenticateCompleted",
             [&](auto& plugin) { plugin.OnAuthenticateCompleted(result, funnel); });
        if (activity) activity->SetStatus(Diagnostics::ActivityStatus::Ok);
        co_return result;
    } catch (...) {
        error = Error::current();
    }
    _isBusy = false;
    // Success has returned above, so from here on there is only failure. A Google error code gives
    // a Warning, a missing Play Games player or a cancellation only Debug, and errors of other
    // kinds are logged as Error.
    const bool isKnown = error.isCancelled() || error.kind() == engine::ErrorKind::UnauthorizedAccess;
    // At each start most players turn out to have no such account.
    const bool isUsual = error.isCancelled() || error.typeName() == "NotAuthenticatedException";
    Logging::Log(*_logger,
                 isUsual   ? LogLevel::Debug
                 : isKnown ? LogLevel::Warning
                           : LogLevel::Error,
                 error, error.isCancelled() ? "Authenticate cancelled" : "Authenticate failed");
    Tell("OnAuthenticateFailed",
         [&](auto& plugin) { plugin.OnAuthenticateFailed(_providerId, error, funnel); });
    if (activity) activity->SetStatus(Diagnostics::ActivityStatus::Error, error.message());
    if (isKnown) throw error;
    // Callers thus have to expect only cancellation or UnauthorizedAccess from a failed attempt;
    // the real cause is kept as the inner error.
    throw AuthenticateError(_providerId, "Authenticate failed").withInner(error);
}

GoogleAuthProvider::GoogleAuthProvider(Logging::ILoggerFactory& loggers, std::string serverClientId)
    : AuthProvider("Google", loggers), _serverClientId(std::move(serverClientId)) {}

Task<AuthResult> GoogleAuthProvider::Authenticate(AuthFlags flags, CancelToken) {
    const platform::GoogleAnswer answer = co_await platform::Services::current().signIn->google(
        _serverClientId, HasFlag(flags, AuthFlags::ForceSignIn));
    // Looked at before the code, so that a cancelled dialog isn't reported as a failure even if a
    // code comes with it.
    if (answer.isCancelled) throw Error::cancelled();
    if (answer.code != 0) {
        // Its shortest messages say nothing.
        constexpr std::size_t empty = 4;
        // A message of four characters or fewer gives way to the code in hex: code 10 then reads
        // "0x0000000A (10)", as AuthenticateError adds the decimal number.
        throw AuthenticateError(
            ProviderId(),
            answer.message.size() > empty ? answer.message : engine::format("0x{0:X8}", {answer.code}),
            answer.code);
    }
    co_return AuthResult{.ProviderId = ProviderId(),
                         .UserId = answer.userId,
                         .IdToken = answer.idToken,
                         .AuthCode = answer.authCode,
                         .DisplayName = answer.displayName,
                         .Email = answer.email};
}

PlayGamesAuthProvider::PlayGamesAuthProvider(Logging::ILoggerFactory& loggers, std::string webClientId)
    : AuthProvider("PlayGames", loggers), _webClientId(std::move(webClientId)) {}

Task<AuthResult> PlayGamesAuthProvider::Authenticate(AuthFlags flags, CancelToken token) {
    // Checked first, so that the player isn't asked to sign in for a code that can't be requested.
    if (HasFlag(flags, AuthFlags::RequireOAuthTokens) && _webClientId.empty())
        throw Error::invalidOperation("Web Client ID is required to get OAuth tokens.");
    platform::ISignIn& platform = *platform::Services::current().signIn;
    const auto player =
        co_await engine::withCancellation(platform.playGames(HasFlag(flags, AuthFlags::ForceSignIn)), token);
    if (!player) throw NotAuthenticatedError(ProviderId());
    AuthResult result{.ProviderId = ProviderId(), .UserId = player->id, .DisplayName = player->displayName};
    // The client id alone decides this, not the flag: with an id the code is fetched also when
    // nobody required it, without one AuthCode stays empty.
    if (!_webClientId.empty())
        result.AuthCode = co_await engine::withCancellation(platform.playGamesCode(_webClientId), token);
    co_return result;
}

// There is no co_await or co_return here, so this is no coroutine: the error is thrown by the call
// itself, not when the task is awaited.
Task<AuthResult> NullAuthProvider::AuthenticateAsync(AuthFlags, Tracking::FunnelPtr, CancelToken) {
    throw Error(engine::ErrorKind::NotImplemented, "There is no such sign-in on this platform.");
}

}  // namespace Kestrova::SignIn
