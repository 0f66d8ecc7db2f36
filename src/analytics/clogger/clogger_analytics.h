#pragma once

#include <memory>
#include <string>

#include "analytics/api/analytics_provider.h"
#include "analytics/clogger/analytics_entry.h"
#include "data/api/configuration.h"
#include "engine/http/uri.h"

namespace Kestrova::Http {
class IHttpClientFactory;
}

namespace Kestrova::Analytics::CLogger {

class BatchDelivery;
struct BatchScan;

struct CLoggerAnalyticsOptions : AnalyticsOptions {
    std::string ContentDirectory;  // the batches are kept below it
    engine::Uri ServiceUrl;
};

// Sends events to the game's own back end, each with the state of the player at its time. They are kept on
// the device until the back end has them, for up to a week. There is one in the game.
class CLoggerAnalytics final : public AnalyticsProvider {
public:
    CLoggerAnalytics(const Player2& player, const AnalyticsAppInfo& appInfo,
                     const IConfiguration& configuration, Logging::ILoggerFactory& loggerFactory,
                     Http::IHttpClientFactory& httpClientFactory, CLoggerAnalyticsOptions options);
    ~CLoggerAnalytics() override;

protected:
    void OnLogEvent(const AnalyticsEvent& event, bool isConversion) override;
    void OnResetUserProperty(const std::string& name) override;
    void OnSetUserProperty(const std::string& name, const AnalyticsEventParameter::Value& value) override;
    void OnDispose() override;

private:
    void LogStats(const BatchScan& scan);
    engine::Uri GetUrl() const;

    const Player2& _player;
    const AnalyticsAppInfo& _appInfo;
    const bool _statsEventEnabled;
    UserProperties _userProperties;
    std::shared_ptr<BatchDelivery> _delivery;
};

}  // namespace Kestrova::Analytics::CLogger
