/*
 * Starts the attribution SDK once in a session and lets others wait for it. The startup
 * initializer reads the settings, waits until the question of consent is settled and calls Start,
 * which completes a source that the session holds. WaitInitializedAsync hands out the task of that
 * same source, so it may be called before or after the start.
 */
#include "analytics/api/consent.h"
#include "analytics/api/singular.h"
#include "engine/base/session.h"
#include "host/api/hosting.h"
#include "platform/services.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Singular {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;

struct Started {
    engine::CompletionSource<void> source;
};
engine::CompletionSource<void>& StartedSource() {
    return engine::Session::current().get<Started>().source;
}

// The configuration is read first, so that missing keys are reported at once.
platform::IAttribution::Settings ReadSettings(const IConfiguration& configuration, const IPlayer& player) {
    platform::IAttribution::Settings settings;
    settings.apiKey = configuration.GetRequiredString("singular_api_key");
    settings.apiSecret = configuration.GetRequiredString("singular_api_secret");
    settings.customUserId = player.UserId();
    settings.sessionTimeoutSeconds = std::max(configuration.GetInt("singular_session_timeout", 1200), 0);
    // Counted in 64 bits so that the product can't overflow: 2 minutes give 120 seconds, a
    // negative value gives 0, and a huge one is cut to INT32_MAX.
    const std::int64_t minutes = std::max(configuration.GetInt("singular_att_tracking_timeout", 2), 0);
    settings.waitForTrackingAuthorization =
        static_cast<std::int32_t>(std::min<std::int64_t>(minutes * 60, INT32_MAX));
    return settings;
}

Task<void> StartAfterConsent(IServiceProvider* services, CancelToken token) {
    const auto settings = ReadSettings(services->Get<IConfiguration>(), services->Get<IPlayer>());
    if (const auto* consent = services->Find<Consent::IConsentInfo>()) {
        try {
            co_await consent->ConsentTask();
        } catch (...) {
            // The service asks the platform by itself what it may do.
        }
    }
    // The start may have been cancelled during the wait, and then the SDK must stay off.
    token.throwIfCancelled();
    SingularInitializer::Start(settings);
}

}  // namespace

void SingularInitializer::Start(const platform::IAttribution::Settings& settings) {
    if (StartedSource().task().isDone()) {
        throw Error::invalidOperation("InitializeAsync has already been called");
    }
    platform::Services::current().attribution->start(settings);
    // Completed after the start, so that nobody who waits gets to the SDK too early.
    StartedSource().trySetResult();
}

Task<void> SingularInitializer::WaitInitializedAsync() {
    return StartedSource().task();
}

void AddSingularSdk(IServiceCollection& services) {
    Hosting::AddStartupInitializer(
        services,
        [](IServiceProvider& provider, CancelToken token) { return StartAfterConsent(&provider, token); },
        "InitializeSingularSdk", Hosting::AwaitMode::DoNotAwait);
}

}  // namespace Kestrova::Singular
