#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/api/analytics_provider.h"
#include "data/api/configuration.h"
#include "engine/base/event.h"
#include "host/api/service_collection.h"
#include "platform/attribution.h"

namespace platform {
struct StoreProduct;
}
namespace Kestrova::PlayerLoop {
class IUpdateProvider;
}
namespace Kestrova::Segments {
class ISegmentQueryable;
}

namespace Kestrova::Singular {

// The attribution service starts once in a run, when the player's consent is settled. Nobody waits for it.
void AddSingularSdk(IServiceCollection& services);

namespace SingularInitializer {

// An error when it has started.
void Start(const platform::IAttribution::Settings& settings);
engine::Task<void> WaitInitializedAsync();

}  // namespace SingularInitializer
}  // namespace Kestrova::Singular

namespace Kestrova::Analytics::Singular {

struct SingularAnalyticsOptions : AnalyticsOptions {
    EventNames TrimParametersEvents;                   // sent by their name alone
    std::vector<std::string> SuffixWhitelistedEvents;  // whatever holds one of these passes, too
};

// The milestones that tell a campaign's worth.
SingularAnalyticsOptions GetDefaultOptions();

// Tells the attribution service of chosen milestones, of every purchase and of every paid ad. The
// configuration can switch it off for segments of players. What comes while it is off, or before the service
// has started, is lost. Of the user properties only the player's id is passed on.
class SingularAnalyticsProvider final : public InitializableAnalyticsProvider {
public:
    SingularAnalyticsProvider(std::unique_ptr<Logging::ILogger> logger, platform::IAttribution& attribution,
                              std::string appVersion, bool isRelease, const IConfiguration& configuration,
                              Segments::ISegmentQueryable& segmentation,
                              PlayerLoop::IUpdateProvider& updateProvider, SingularAnalyticsOptions options);

    void LogPurchaseEvent(const platform::StoreProduct& product, bool isRestored);
    void LogAdRevenueEvent(const platform::IAttribution::AdRevenue& revenue);

protected:
    engine::Task<void> Initialize(engine::CancelToken token) override;
    bool ShouldLogEvent(const std::string& name, bool isConversion) const override;
    void OnLogEventInitialized(const AnalyticsEvent& event, bool isConversion) override;
    void OnSetUserProperty(const std::string& name, const AnalyticsEventParameter::Value& value) override;
    void OnResetUserProperty(const std::string& name) override;
    void OnDispose() override { _updateSubscription.reset(); }

private:
    bool ShouldLogAnyEvent() const { return _isLoggingEnabledBySegment && _isRelease; }
    bool IsEnabledBySegment() const;

    platform::IAttribution& _attribution;
    const std::string _appVersion;
    const bool _isRelease;
    const IConfiguration& _configuration;
    Segments::ISegmentQueryable& _segmentation;
    PlayerLoop::IUpdateProvider& _updateProvider;
    const EventNames _trimParametersEvents;
    const std::vector<std::string> _suffixWhitelistedEvents;
    bool _isLoggingEnabledBySegment = false;
    engine::Subscription _updateSubscription;
};

// Registers the provider, and starts it with the host.
void AddSingularAnalyticsProvider(IServiceCollection& services, SingularAnalyticsOptions options);

}  // namespace Kestrova::Analytics::Singular
