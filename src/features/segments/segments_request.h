#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "features/api/bi_properties.h"
#include "features/api/segments.h"
#include "host/api/hosting.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Http {
class IHttpClientFactory;
}

namespace Kestrova::Segments::Infrastructure {

struct SegmentsRequestResult {
    std::vector<SegmentPtr> Segments;
    std::vector<BiProperties::BiPropertyPtr> BiProperties;
};

// Asks the segment service for the player's segments, once at each start. The settings keep the last answer.
class SegmentsRequestInitializer final : public Hosting::StartupInitializer {
public:
    explicit SegmentsRequestInitializer(IServiceProvider& services);

    // Ends without a result when the request fails; never with an error.
    engine::Task<std::optional<SegmentsRequestResult>> RequestTask() const { return _result.task(); }
    SegmentsRequestResult GetCachedServerSegments();

    engine::Task<void> InitializeAsync(Hosting::StartupContext context, engine::CancelToken token) override;

private:
    std::string GetSegmentsRequestUrl() const;
    engine::Task<void> RequestAsync(Hosting::StartupContext context, engine::CancelToken token);
    // What can't be read is left out.
    SegmentsRequestResult Deserialize(const std::string& text, bool save);
    void LogSkipped(const std::string& what, const engine::Error& error);

    std::unique_ptr<Logging::ILogger> _logger;
    IConfiguration& _configuration;
    ISettings& _settings;
    const Hosting::IHostEnvironment& _environment;
    Http::IHttpClientFactory& _clients;
    IPlayer& _player;
    engine::CompletionSource<std::optional<SegmentsRequestResult>> _result;
};

}  // namespace Kestrova::Segments::Infrastructure
