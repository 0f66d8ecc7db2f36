#pragma once

#include <functional>
#include <utility>

#include "ads/api/ad_block.h"
#include "ads/framework/ad_plugin.h"
#include "data/api/configuration.h"
#include "data/api/connection_status.h"
#include "engine/base/object.h"

namespace Kestrova::Ads::AdBlock {

ENGINE_ENUM(AdBlockDetectionStatus, std::int32_t, Undetermined = 0, NotDetected, LikelyBlocked)

// Concludes from the answers of the networks that something keeps ads away: they fail again and again although the device
// is online. The next run begins with the conclusion of the last one.
class AdBlockTrackerPlugin final : public engine::Object, public IAdPlugin, public Tillwick::IAdBlockTracker {
public:
    using StatusChanged = std::function<void(AdBlockDetectionStatus before, AdBlockDetectionStatus now)>;
    AdBlockTrackerPlugin(const Http::IHttpConnectionStatusProvider& connection,
                         const Configuration::IConfiguration& configuration,
                         Configuration::ISettings* settings, StatusChanged changed);

    AdBlockDetectionStatus Status() const { return _status; }
    bool IsAdBlockDetected() const override { return _status == AdBlockDetectionStatus::LikelyBlocked; }

    void OnInitialize(const IAdUnits& units) override;
    void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) override;
    void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                        const AdError& error) override;

private:
    AdBlockDetectionStatus Judge(engine::DateTime now) const;
    void UpdateStatus(engine::DateTime now);
    void SetStatus(AdBlockDetectionStatus status) { _statusChanged(std::exchange(_status, status), status); }

    const Http::IHttpConnectionStatusProvider& _connection;
    Configuration::ISettings* _settings;
    const StatusChanged _statusChanged;
    engine::TimeSpan _warmupPeriod, _noFillTolerancePeriod;
    std::int32_t _warmupEventCount, _networkErrorThreshold;
    double _networkErrorRatioThreshold = 0.5;
    engine::DateTime _lastLoaded = engine::DateTime::min(), _start = engine::DateTime::min();
    // All answers; of them, failures and network errors since an ad has come.
    std::int32_t _totalEvents = 0, _loadFailed = 0, _networkErrors = 0;
    AdBlockDetectionStatus _status = AdBlockDetectionStatus::Undetermined;
};

}  // namespace Kestrova::Ads::AdBlock
