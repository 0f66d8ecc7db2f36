#pragma once

#include <optional>
#include <string>

#include "core/api/logging.h"
#include "core/api/update.h"
#include "data/api/http_client.h"
#include "engine/base/object.h"

namespace Kestrova::Tillwick {

// Tells the tournaments service of a new name or picture, so that others see it there. One request at a time, ten seconds
// apart, until it has heard.
class UpdateProfileService final : public engine::Object {
public:
    UpdateProfileService(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http,
                         PlayerLoop::IUpdateProvider& updates, const std::string& serviceUrl);

private:
    void Update();
    engine::Task<void> Upload();

    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _http;
    std::optional<std::string> _username;
    std::optional<int> _avatarIndex;
    double _lastUpdateTime = 0;
    bool _busy = false;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
