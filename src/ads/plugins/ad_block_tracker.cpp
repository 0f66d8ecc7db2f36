/*
 * Judges from the results of ad loads whether ads are likely blocked. Each result updates the
 * counters, then UpdateStatus asks Judge and, if the verdict is new, stores it and tells the
 * callback. OnInitialize has to come first, as it starts the warm-up and brings back the stored
 * status. No timer is involved: after that, the status changes only when a load succeeds or fails.
 */
#include "ads/plugins/ad_block_tracker.h"

#include "engine/base/session.h"

namespace Kestrova::Ads::AdBlock {
namespace {

constexpr const char* statusKey = "_ks_abds";

std::int32_t CountFrom(const Configuration::IConfiguration& configuration, const char* key,
                       std::int32_t usual) {
    const std::int32_t value = configuration.GetInt(key, usual);
    // Zero is a valid setting; only negative numbers give way to the default.
    return value >= 0 ? value : usual;
}

}  // namespace

AdBlockTrackerPlugin::AdBlockTrackerPlugin(const Http::IHttpConnectionStatusProvider& connection,
                                           const Configuration::IConfiguration& configuration,
                                           Configuration::ISettings* settings, StatusChanged changed)
    : _connection(connection),
      _settings(settings),
      _statusChanged(std::move(changed)),
      _warmupPeriod(
          engine::TimeSpan::fromSeconds(CountFrom(configuration, "Ads:AdBlockTracker:WarmupPeriod", 120))),
      _noFillTolerancePeriod(engine::TimeSpan::fromSeconds(
          CountFrom(configuration, "Ads:AdBlockTracker:NoFillTolerancePeriod", 120))),
      _warmupEventCount(CountFrom(configuration, "Ads:AdBlockTracker:WarmupEventCount", 7)),
      _networkErrorThreshold(CountFrom(configuration, "Ads:AdBlockTracker:NetworkErrorThreshold", 4)) {
    const float ratio = configuration.GetFloat("Ads:AdBlockTracker:NetworkErrorRatioThreshold", 0.5f);
    // Outside 0 to 1 the setting is ignored and the member keeps its initial 0.5.
    if (ratio >= 0 && ratio <= 1) _networkErrorRatioThreshold = ratio;
}

void AdBlockTrackerPlugin::OnInitialize(const IAdUnits&) {
    _start = engine::utcNow();
    _lastLoaded = engine::DateTime::min();
    const std::int32_t stored = _settings ? _settings->GetInt(statusKey) : 0;
    // Only the numbers of the enum, 0 to 2, are accepted, and an unchanged status causes no
    // callback.
    if (stored < 0 || stored > 2 || stored == static_cast<std::int32_t>(_status)) return;
    SetStatus(static_cast<AdBlockDetectionStatus>(stored));
}

void AdBlockTrackerPlugin::OnAdLoaded(const AdUnitDefinition&, const AdInfo&) {
    _lastLoaded = engine::utcNow();
    // The failure counts start over with each load, while the total goes on, since it only tells
    // whether enough has been seen.
    _loadFailed = _networkErrors = 0;
    ++_totalEvents;
    UpdateStatus(_lastLoaded);
}

void AdBlockTrackerPlugin::OnAdLoadFailed(const AdUnitDefinition&, const Tracking::FunnelPtr&,
                                          const AdError& error) {
    ++_totalEvents;
    ++_loadFailed;
    // A network error counts only while the device is online. Offline failures still raise
    // _loadFailed and so lower the share of network errors.
    if (error.ErrorCategory == AdErrorCategories::NetworkError && _connection.IsConnectionAvailable())
        ++_networkErrors;
    UpdateStatus(engine::utcNow());
}

AdBlockDetectionStatus AdBlockTrackerPlugin::Judge(engine::DateTime now) const {
    if (now - _start < _warmupPeriod || _totalEvents == 0) return _status;
    const bool hasJustLoaded =
        _lastLoaded != engine::DateTime::min() && now - _lastLoaded < _noFillTolerancePeriod;
    if (hasJustLoaded) return AdBlockDetectionStatus::NotDetected;
    if (_totalEvents < _warmupEventCount) return _status;
    // Both limits have to be reached. With the defaults, 4 network errors among 8 failures are
    // enough, as half of 8 is not above 4; among 10 failures they are not, as 5 is.
    const bool areTooFew =
        _networkErrors < _networkErrorThreshold || _networkErrorRatioThreshold * _loadFailed > _networkErrors;
    return areTooFew ? AdBlockDetectionStatus::NotDetected : AdBlockDetectionStatus::LikelyBlocked;
}

void AdBlockTrackerPlugin::UpdateStatus(engine::DateTime now) {
    const AdBlockDetectionStatus status = Judge(now);
    if (status == _status) return;
    // Saved before the callback runs, so the callback already finds the new status in the
    // settings.
    if (_settings) _settings->SetInt(statusKey, static_cast<std::int32_t>(status));
    SetStatus(status);
}

}  // namespace Kestrova::Ads::AdBlock
