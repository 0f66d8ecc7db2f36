/*
 * Asks a server for the player's country and writes the answer into the player's record. Update()
 * starts this without waiting, and UpdateQuietlyAsync() keeps failures from its caller. A
 * confirmed code is cached in _countryCode: later calls first write it into the record again, and
 * ask the server only when it is an hour old. _disposeCts is both the means to cancel a request
 * and the sign that one is running, so there is one request at a time.
 */
#include "app/start/country_code.h"

#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "host/api/hosting.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::App::CountryCode {

using engine::Error;
using engine::Task;

namespace {

struct CountryCodeResponse {
    ENGINE_RECORD(CountryCodeResponse)
    std::int32_t result = 0;  // 1 or more is a success
    std::string cc;
};
ENGINE_DESCRIBE(CountryCodeResponse) {
    FIELD(result);
    FIELD(cc);
}

}  // namespace

PlayerCountryCodeUpdater::PlayerCountryCodeUpdater(IPlayer& player, Http::IHttpClientFactory& clientFactory,
                                                   Logging::ILoggerFactory& loggerFactory,
                                                   const IConfiguration& configuration,
                                                   std::string serviceUrl)
    : _player(player),
      _clientFactory(clientFactory),
      _logger(loggerFactory.CreateLogger("CountryCode")),
      _serviceUrl(std::move(serviceUrl)),
      _endpointPath(configuration.GetString("CountryCodeEndpoint", "authenticator/cc/")) {}

void PlayerCountryCodeUpdater::Update() {
    UpdateQuietlyAsync().forget();
}

// Swallows every exception, including the one thrown after a cancellation, because nobody awaits
// the task that Update() starts.
Task<void> PlayerCountryCodeUpdater::UpdateQuietlyAsync() {
    try {
        co_await UpdateCountryCodeAsync();
    } catch (...) {
        // The next call asks again.
    }
}

// Returns whether the record had to be changed. The old code is filled in either way, and the
// record isn't written when it already has the right one.
bool PlayerCountryCodeUpdater::Apply(std::string& oldCountryCode) {
    oldCountryCode = _player.Country();
    if (oldCountryCode == _countryCode) return false;
    _player.SetCountry(_countryCode);
    return true;
}

Task<void> PlayerCountryCodeUpdater::UpdateCountryCodeAsync() {
    using Logging::LogLevel;
    std::string old;
    // With a code confirmed at 10:00, a call at 10:40 corrects the record if needed and stops
    // there. A call at 11:05 does the same and then asks the server again.
    if (!_countryCode.empty()) {
        if (Apply(old)) {
            Logging::Log(*_logger, LogLevel::Information, {},
                         "Updating country code from {oldCountryCode} to {countryCode} with cached value.",
                         old, _countryCode);
        } else {
            Logging::Log(*_logger, LogLevel::Information, {},
                         "Cached country code is same as in player data {countryCode}", _countryCode);
        }
        if (_stopwatch.elapsed() < engine::TimeSpan::fromHours(1)) co_return;
    }
    if (_disposeCts) {
        Logging::Info(*_logger, "Ignoring update call as current call is in progress.");
        co_return;
    }
    // The local pointer keeps the source alive through the wait, since Dispose() takes it out of
    // the member.
    const auto source = std::make_shared<engine::CancelSource>();
    _disposeCts = source;
    std::string code;
    std::optional<Error> failure;
    try {
        code = co_await GetCountryCodeAsync(source->token());
    } catch (...) {
        // The error is held back until _disposeCts has been cleared below. Thrown from here, it
        // would leave the mark of a running request, and later calls would be ignored.
        failure = Error::current();
    }
    // After a disposal there is nobody left to tell.
    if (source->isCancelled()) throw source->token().error();
    _disposeCts = nullptr;
    if (failure) throw *failure;
    // The hour begins with a success. After a failure the old code and its age remain, so the next
    // call may ask at once.
    _stopwatch.restart();
    _countryCode = std::move(code);
    if (Apply(old)) {
        Logging::Log(*_logger, LogLevel::Information, {},
                     "Updated country code value from {oldCountryCode} to confirmed {countryCode}.", old,
                     _countryCode);
    } else {
        Logging::Log(*_logger, LogLevel::Information, {}, "Country code is confirmed to be {countryCode}.",
                     _countryCode);
    }
}

Task<std::string> PlayerCountryCodeUpdater::GetCountryCodeAsync(engine::CancelToken token) {
    const std::shared_ptr<engine::HttpClient> client = _clientFactory.CreateClient("CountryCode");
    client->baseAddress = engine::Uri::parse(_serviceUrl);
    const std::string body = co_await Http::GetStringAsync(*client, engine::Uri::parse(_endpointPath), token);
    const auto response = engine::fromJson<CountryCodeResponse>(body);
    // An empty code is refused even with a good result, because an empty _countryCode means that
    // nothing has been confirmed yet.
    if (response.result < 1 || response.cc.empty()) {
        throw Error::invalidOperation("Unable to get country code. Response " + body);
    }
    co_return response.cc;
}

void PlayerCountryCodeUpdater::Dispose() {
    // The member is emptied before the cancellation, so a second call finds nothing to cancel.
    if (const auto source = std::exchange(_disposeCts, nullptr)) source->cancel();
}

void AddCountryCode(IServiceCollection& services) {
    services.AddSingleton<IPlayerCountryCodeUpdater>([](IServiceProvider& provider) {
        const IConfiguration& configuration = provider.Get<IConfiguration>();
        return std::make_unique<PlayerCountryCodeUpdater>(
            provider.Get<IPlayer>(), provider.Get<Http::IHttpClientFactory>(),
            provider.Get<Logging::ILoggerFactory>(), configuration,
            Configuration::GetServicesUrl(configuration));
    });
    // Asks for the first time when the host starts. Update() returns without waiting for the
    // answer, so the server doesn't hold up the start.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<IPlayerCountryCodeUpdater>().Update(); },
        "UpdateCountryCode");
}

}  // namespace Kestrova::App::CountryCode
