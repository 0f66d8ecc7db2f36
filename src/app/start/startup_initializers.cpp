/*
 * Holds two initializers that run during start-up: one requests the current configuration archive,
 * the other registers the identifiers of device and install. The first completes a shared source
 * when its request is over, so that others can wait for the end of the request. The second waits
 * for consent first, if there is a consent service.
 */
#include "app/start/startup_initializers.h"

#include "analytics/api/consent.h"
#include "core/api/activity.h"
#include "core/api/sem_version.h"
#include "engine/base/async.h"
#include "engine/base/session.h"
#include "host/api/app_config.h"
#include "host/api/app_identifiers.h"

namespace Kestrova::App {

using engine::CancelToken;
using engine::Error;
using engine::Task;

Task<Data::Remote::FetchRequestResult> FetchConfigurationAsync(
    IConfiguration& configuration, Data::Remote::RemoteZipArchiveDataProvider& dataProvider,
    const Hosting::IHostEnvironment& environment, CancelToken token) {
    // The time in milliseconds makes the address differ from one request to the next, so a cache
    // that goes by address has no old answer for it.
    const std::string address = GetConfigsUrl(configuration, ConfigurationInitializer::ConfigurationFileName,
                                              GetApplicationVersionTag(environment)) +
                                "?ts=" + std::to_string(engine::utcNow().toUnixMilliseconds()) +
                                "&v=" + environment.ApplicationVersion().ToString() +
                                "&p=" + environment.PlatformName();
    return dataProvider.FetchAsync(engine::Uri::parse(address), std::move(token));
}

Task<void> ConfigurationInitializer::InitializeAsync(Hosting::StartupContext context, CancelToken token) {
    std::optional<Error> failure;
    try {
        co_await FetchConfigurationAsync(_configuration, _dataProvider, _environment, token);
    } catch (...) {
        failure = Error::current();
    }
    // Set before the failure is looked at, as the throw below would skip it and leave those who
    // wait for the request hanging.
    _fetched.trySetResult();
    if (!failure) co_return;
    // Being offline is nothing to report.
    if (failure->kind() != engine::ErrorKind::HttpRequest) throw *failure;
    if (context.Activity) context.Activity->SetStatus(Diagnostics::ActivityStatus::Error, failure->message());
}

Task<void> AppIdentifiersInitializer::InitializeAsync(Hosting::StartupContext context, CancelToken token) {
    if (const auto* consent = _serviceProvider.Find<Consent::IConsentInfo>()) {
        try {
            co_await engine::withCancellation(consent->ConsentTask(), token);
        } catch (...) {
            // The identifiers are asked for in any case, but not when the game ends.
        }
        // The catch above swallows a cancellation together with a failed consent, so the token is
        // asked again here to tell them apart.
        token.throwIfCancelled();
        // The wait for the player is none of the request's time.
        if (context.Activity) context.Activity->SetStartTime(engine::utcNow());
    }
    using namespace Identifiers;
    const std::shared_ptr<AppIdentifiers> identifiers = co_await AppIdentifiers::GetAsync(token);
    // One object answers for all four types.
    _hostBuilder.Services().AddSingleton<AppIdentifiers, IAdvertisingId, IDeviceId, IAppSetId>(identifiers);
}

}  // namespace Kestrova::App
