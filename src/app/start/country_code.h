#pragma once

#include <memory>

#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/clock.h"
#include "host/api/application.h"
#include "host/api/service_collection.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::App::CountryCode {

// Asks the game services which country a player is in, since the device can't say. The answer holds for an hour; one
// request runs at a time. What goes wrong leaves everything as it was.
class PlayerCountryCodeUpdater final : public engine::Object,
                                       public IPlayerCountryCodeUpdater,
                                       public IDisposable {
public:
    PlayerCountryCodeUpdater(IPlayer& player, Http::IHttpClientFactory& clientFactory,
                             Logging::ILoggerFactory& loggerFactory, const IConfiguration& configuration,
                             std::string serviceUrl);

    void Update() override;
    void Dispose() override;

private:
    engine::Task<void> UpdateQuietlyAsync();
    engine::Task<void> UpdateCountryCodeAsync();
    engine::Task<std::string> GetCountryCodeAsync(engine::CancelToken token);
    // Brings the player's country in line; true when it was another.
    bool Apply(std::string& oldCountryCode);

    IPlayer& _player;
    Http::IHttpClientFactory& _clientFactory;
    std::unique_ptr<Logging::ILogger> _logger;
    std::string _serviceUrl, _endpointPath;
    engine::Stopwatch _stopwatch;  // since the last answer
    std::string _countryCode;      // empty before the first one
    std::shared_ptr<engine::CancelSource> _disposeCts;
};

// Registers the updater and has it run when the host starts.
void AddCountryCode(IServiceCollection& services);

}  // namespace Kestrova::App::CountryCode
