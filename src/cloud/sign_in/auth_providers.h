#pragma once

#include "cloud/api/auth_provider.h"
#include "core/api/logging.h"
#include "engine/base/object.h"
#include "platform/sign_in.h"

namespace Kestrova::SignIn {

// What all providers have in common: one attempt at a time, the log, and who wants to hear of it.
class AuthProvider : public engine::Object, public IAuthProvider {
public:
    AuthProvider(std::string providerId, Logging::ILoggerFactory& loggers);

    std::vector<std::shared_ptr<AuthProviderPlugin>>& Plugins() override { return _plugins; }
    engine::Task<AuthResult> AuthenticateAsync(AuthFlags flags, Tracking::FunnelPtr funnel,
                                               engine::CancelToken token) override;

protected:
    virtual engine::Task<AuthResult> Authenticate(AuthFlags flags, engine::CancelToken token) = 0;
    const std::string& ProviderId() const { return _providerId; }

private:
    template <class Call>
    void Tell(const char* hook, Call call);

    const std::string _providerId;
    std::unique_ptr<Logging::ILogger> _logger;
    std::vector<std::shared_ptr<AuthProviderPlugin>> _plugins;
    bool _isBusy = false;
};

class GoogleAuthProvider final : public AuthProvider {
public:
    // The servers' id at Google.
    GoogleAuthProvider(Logging::ILoggerFactory& loggers, std::string serverClientId);

protected:
    engine::Task<AuthResult> Authenticate(AuthFlags flags, engine::CancelToken token) override;

private:
    const std::string _serverClientId;
};

class PlayGamesAuthProvider final : public AuthProvider {
public:
    // Without a client id there is no code for the servers.
    PlayGamesAuthProvider(Logging::ILoggerFactory& loggers, std::string webClientId);

protected:
    engine::Task<AuthResult> Authenticate(AuthFlags flags, engine::CancelToken token) override;

private:
    const std::string _webClientId;
};

// In the place of one that the platform doesn't have. Asking it is an error of the call.
class NullAuthProvider final : public engine::Object, public IAuthProvider {
public:
    std::vector<std::shared_ptr<AuthProviderPlugin>>& Plugins() override { return _plugins; }
    engine::Task<AuthResult> AuthenticateAsync(AuthFlags, Tracking::FunnelPtr, engine::CancelToken) override;

private:
    std::vector<std::shared_ptr<AuthProviderPlugin>> _plugins;
};

}  // namespace Kestrova::SignIn
