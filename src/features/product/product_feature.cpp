/*
 * Extends the framework's feature with a player segment, a one-shot timer and notices of change.
 * The segment decides whether the feature is on for the player, and Update fires the timer before
 * the base does its own work. Listeners are told of a change after initialization and after a
 * refetch, but not before the feature is initialized.
 */
#include "features/api/product_feature.h"

#include <cstdio>

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "features/api/app_info.h"
#include "host/api/service_provider.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {
namespace {

double RealTime() {
    return engine::Session::current().clock().realtime();
}

// The segment isn't passed on to the framework; this class keeps and tests it itself.
Features::FeatureOptions OptionsOf(const FeatureAttribute& attribute) {
    Features::FeatureOptions options;
    options.Tag = attribute.Tag;
    options.ContentKey = attribute.ContentKey;
    options.Required = attribute.Required;
    return options;
}

}  // namespace

// The interval is given in seconds and handed to the base in whole milliseconds, so 0.5 becomes
// 500.
AbstractFeature<>::AbstractFeature(FeatureContext& context, const FeatureAttribute& attribute,
                                   double updateInterval)
    : Features::AbstractFeature<>(context, OptionsOf(attribute),
                                  static_cast<std::int32_t>(updateInterval * 1000)),
      _segment(attribute.Segment),
      _player(context.ServiceProvider.Get<Player2>()) {
    // The feature is its own factory, so a subclass that overrides CreateTrigger decides which
    // triggers it gets.
    SetTriggerFactory(this);
}

PlayerInventory& AbstractFeature<>::Inventory() const {
    return _player.Inventory();
}

Tracking::FunnelPtr AbstractFeature<>::CreateFunnel(std::optional<std::string> source, std::string trigger) {
    // Only an absent source is replaced by the game mode. An empty one is kept.
    if (!source) source = Context().AppInfo.GameModeId();
    return Features::AbstractFeature<>::CreateFunnel(std::move(source), std::move(trigger));
}

std::unique_ptr<Features::FeatureTrigger> AbstractFeature<>::CreateTrigger(
    const Features::FeatureTriggerDto& config) {
    return std::make_unique<Features::FeatureTrigger>(config);
}

bool AbstractFeature<>::UpdateEnabled(const Segments::SegmentQuery& query) {
    // A negative segment means everyone. Zero is looked up like other ids.
    return _segment < 0 || query.Contains(_segment);
}

bool AbstractFeature<>::IsFeatureSegmentEnabled() const {
    return _segment < 0 || SegmentQueryable().Query()->Contains(_segment);
}

bool AbstractFeature<>::IsInitializedAndEnabled() const {
    return IsInitialized() && !IsOff() && IsFeatureSegmentEnabled();
}

void AbstractFeature<>::LogIfNotForPlayer() {
    if (!IsFeatureSegmentEnabled())
        Logging::Info(Logger(), "Feature is disabled (" + std::to_string(_segment) + ")");
}

void AbstractFeature<>::LogException(const engine::Error& error) {
    engine::logException(error, Tag());
}

bool AbstractFeature<>::UseConfig(const Features::FeatureConfig& config) {
    // Returns before the data is added, so a config that is turned off leaves none of its values
    // behind.
    if (!config.FeatureEnabled()) return false;
    Data().AddKeyValueRange(config.dx);
    return true;
}

engine::Task<void> AbstractFeature<>::StartAsync(engine::CancelToken token) {
    // A later call waits for the start already made instead of running it again.
    if (HasStarted()) return engine::withCancellation(UntilStarted(), std::move(token));
    return Features::AbstractFeature<>::StartAsync(std::move(token));
}

void AbstractFeature<>::LogStart(const StartResult& result) {
    char seconds[32];
    // Three significant digits: 1.23456 is written as "1.23s".
    std::snprintf(seconds, sizeof seconds, "%.3gs", result.Seconds);
    if (result.Error) {
        Logging::Error(
            Logger(),
            std::string("Feature initialization failed after ") + seconds + ": " + result.Error->text(),
            *result.Error);
    } else if (IsInitialized()) {
        // No error and not initialized is the third outcome, logged below as turned off by the
        // config.
        Logging::Info(Logger(), std::string("Feature initialized successfully in ") + seconds);
    } else {
        Logging::Warning(Logger(), "Feature is disabled permanently (via config)");
    }
}

void AbstractFeature<>::OnInitialized() {
    Features::AbstractFeature<>::OnInitialized();
    RaiseChanged();
}

engine::Task<void> AbstractFeature<>::RefetchAsync(engine::CancelToken token) {
    if (!IsInitialized()) {
        Logging::Warning(Logger(), "Feature is not initialized. Reinit cancelled.");
        co_return;
    }
    // A timer set from the old data would stay armed and could fire while the refetch is awaited.
    SetTimer({}, nullptr);
    LogIfNotForPlayer();
    co_await Features::AbstractFeature<>::RefetchAsync(std::move(token));
    RaiseChanged();
}

void AbstractFeature<>::RaiseChanged() {
    if (!IsInitialized()) return;
    SetChanged();
    TellOfChange();
}

void AbstractFeature<>::Update() {
    // Checked only when Update runs, so the timer can fire late by up to the gap between updates.
    if (_timerTs && RealTime() >= *_timerTs) {
        _timerTs.reset();
        SetChanged();
        // The time and the action are both cleared before the call, so the action can set a new
        // timer that stays. A timer without an action still marks the feature as changed.
        if (const auto action = std::exchange(_timerAction, nullptr)) {
            try {
                action();
            } catch (...) {
                // Caught here so that a failing action doesn't keep the base update from running.
                LogException(engine::Error::current());
            }
        }
    }
    Features::AbstractFeature<>::Update();
}

void AbstractFeature<>::SetTimer(engine::TimeSpan after, std::function<void()> action) {
    _timerTs.reset();
    _timerAction = nullptr;
    // By now the old timer is gone, so a zero or negative time serves to cancel it.
    if (after <= engine::TimeSpan::zero()) return;
    _timerTs = RealTime() + after.totalSeconds();
    _timerAction = std::move(action);
}

}  // namespace Kestrova::Tillwick
