#include "features/api/product_feature.h"

#include <cstdio>

#include "core/api/logging.h"
#include "data/api/url_resolver.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "features/api/app_info.h"
#include "features/framework/feature_tag.h"
#include "host/api/service_provider.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {
namespace {

double RealTime() {
    return engine::Session::current().clock().realtime();
}

std::string SecondsSince(double start) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3g", RealTime() - start);
    return text;
}

}  // namespace

template <class Call>
void AbstractFeature<>::Guarded(Call call) {
    try {
        call();
    } catch (...) {
        LogException(engine::Error::current());
    }
}

AbstractFeature<>::AbstractFeature(FeatureContext& context, const FeatureAttribute& attribute,
                                   double updateInterval)
    : _context(context),
      _attribute(attribute),
      _updateInterval(updateInterval),
      _player(context.ServiceProvider.Get<Player2>()),
      _tag(attribute.Tag) {}

AbstractFeature<>::~AbstractFeature() = default;

const std::string& AbstractFeature<>::Tag() const {
    if (_tag.empty()) _tag = Features::DefaultFeatureTag(*this);
    return _tag;
}

Logging::ILogger& AbstractFeature<>::Logger() {
    if (!_logger) _logger = _context.LoggerFactory.CreateLogger(Tag());
    return *_logger;
}

Messaging::IMessenger& AbstractFeature<>::Messenger() {
    if (!_messenger) _messenger = Messaging::Messenger::Create(Logger());
    return *_messenger;
}

PlayerInventory& AbstractFeature<>::Inventory() const {
    return _player.Inventory();
}

void AbstractFeature<>::LogException(const engine::Error& error) {
    engine::logException(error, Tag());
}

Tracking::FunnelPtr AbstractFeature<>::CreateFunnel(std::optional<std::string> source, std::string trigger) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = source ? std::move(source) : std::optional(_context.AppInfo.GameModeId());
    funnel->Trigger = std::move(trigger);
    funnel->Type = Tag();
    return funnel;
}

std::unique_ptr<Features::FeatureTrigger> AbstractFeature<>::CreateTrigger(
    const Features::FeatureTriggerDto& config) {
    return std::make_unique<Features::FeatureTrigger>(config);
}

bool AbstractFeature<>::IsFeatureSegmentEnabled() const {
    return SegmentId() < 0 || _context.SegmentQueryable.Query()->Contains(SegmentId());
}

void AbstractFeature<>::LogIfNotForPlayer() {
    if (!IsFeatureSegmentEnabled()) {
        Logging::Info(Logger(), "Feature is disabled (" + std::to_string(SegmentId()) + ")");
    }
}

bool AbstractFeature<>::UseConfig(const Features::FeatureConfig& config) {
    if (!config.FeatureEnabled()) return false;
    _data.AddKeyValueRange(config.dx);
    return true;
}

engine::Task<void> AbstractFeature<>::InitializeContentAsync(engine::CancelToken token) {
    if (_attribute.ContentKey.empty()) return engine::doneTask();
    return _context.LoadContentAsync(std::string(_attribute.ContentKey), std::move(token));
}

// Whoever comes second waits for the first one's run.
engine::Task<void> AbstractFeature<>::StartAsync(engine::CancelToken token) {
    if (std::exchange(_initCalled, true))
        return engine::withCancellation(_initEnded.task(), std::move(token));
    return InitializeInternal(std::move(token));
}

engine::Task<void> AbstractFeature<>::WaitInitializedAsync() {
    return _initCalled ? _initEnded.task() : engine::doneTask();
}

engine::Task<void> AbstractFeature<>::InitializeInternal(engine::CancelToken token) {
    const double start = RealTime();
    bool isSwitchedOff = false;
    try {
        if (co_await InitializeImpl(std::move(token))) {
            _initialized = true;
            Logging::Info(Logger(), "Feature initialized successfully in " + SecondsSince(start) + "s");
            Guarded([this] { OnInitialized(); });
        } else {
            isSwitchedOff = true;
            Logging::Warning(Logger(), "Feature is disabled permanently (via config)");
        }
    } catch (...) {
        const engine::Error error = engine::Error::current();
        Logging::Error(Logger(),
                       "Feature initialization failed after " + SecondsSince(start) + "s: " + error.text(),
                       error);
    }
    _initEnded.trySetResult();
    _lastEnabled = IsInitializedAndEnabled();
    if (!isSwitchedOff) RaiseChanged();
}

engine::Task<void> AbstractFeature<>::RefetchAsync(engine::CancelToken token) {
    if (!_initialized) {
        Logging::Warning(Logger(), "Feature is not initialized. Reinit cancelled.");
        co_return;
    }
    _timerAction = nullptr;
    _timerTs.reset();
    _lastUpdateTs = 0;
    _lastEnabled = _changed = false;
    try {
        co_await ReinitializeImpl(std::move(token));
    } catch (...) {
        const engine::Error error = engine::Error::current();
        Logging::Error(Logger(), "Feature re-initialization failed: " + error.text(), error);
    }
    RaiseChanged();
}

void AbstractFeature<>::RaiseChanged() {
    if (!_initialized) return;
    _changed = false;
    Guarded([this] { OnChanged(); });
}

void AbstractFeature<>::Update() {
    if (!_initialized || (_updateInterval < 0 && !_timerTs)) return;
    const double now = RealTime();
    if (_timerTs && now >= *_timerTs) {
        _timerTs.reset();
        _changed = true;
        if (const auto action = std::exchange(_timerAction, nullptr)) Guarded(action);
    } else if (_updateInterval < 0 || now - _lastUpdateTs <= _updateInterval) {
        return;
    }
    const double elapsed = now - std::exchange(_lastUpdateTs, now);
    Guarded([&] { OnUpdate(elapsed); });
}

void AbstractFeature<>::OnUpdate(double) {
    const bool isEnabled = IsInitializedAndEnabled();
    if (!_changed && isEnabled == _lastEnabled) return;
    _lastEnabled = isEnabled;
    RaiseChanged();
}

void AbstractFeature<>::SetTimer(engine::TimeSpan after, std::function<void()> action) {
    if (after > engine::TimeSpan::zero()) {
        _timerTs = RealTime() + after.totalSeconds();
        _timerAction = std::move(action);
    } else {
        _timerTs.reset();
        _timerAction = nullptr;
    }
}

void AbstractFeature<>::SetPaused(bool paused) {
    if (paused == _paused) return;
    _paused = paused;
    Logging::Info(Logger(), paused ? "Feature is PAUSED" : "Feature is UNPAUSED");
    Logging::Trace(Logger(), "OnPaused");
    try {
        OnPaused(paused);
    } catch (...) {
        Logging::UnhandledException(Logger(), engine::Error::current(), "OnPaused");
    }
    RaiseChanged();
}

std::optional<std::string> AbstractFeature<>::LoadStateText() const {
    return _player.Features().TryGetValue(Tag());
}

void AbstractFeature<>::SaveStateText(std::string_view text) {
    _player.Features().SetState(Tag(), text);
}

}  // namespace Kestrova::Tillwick
