/*
 * Filters events and user properties and passes them to hooks that a concrete service fills in,
 * catching and logging what those hooks throw. The initializable kind adds a queue: events that
 * pass the filter wait there until InitializeAsync has finished, and are then sent in their order
 * of arrival.
 */
#include "analytics/api/analytics_provider.h"

#include <utility>

namespace Kestrova::Analytics {

using engine::Error;

AnalyticsProvider::AnalyticsProvider(std::unique_ptr<Logging::ILogger> logger, AnalyticsOptions options)
    : _logger(std::move(logger)), _options(std::move(options)) {
    if (!_logger) throw Error::argumentNull("logger");
}

void AnalyticsProvider::LogEvent(const AnalyticsEvent& event) {
    ThrowIfDisposed();
    if (event.Name.empty()) return;
    // Keeps track of the step under way, so that the handler can name the one that threw.
    const char* method = "ShouldLogEvent";
    try {
        const bool isConversion = IsConversion(event.Name);
        if (!ShouldLogEvent(event.Name, isConversion)) return;
        method = "OnLogEvent";
        OnLogEvent(event, isConversion);
    } catch (...) {
        LogEventException(method, event.Name);
    }
}

bool AnalyticsProvider::ShouldLogEvent(const std::string& name, bool isConversion) const {
    if (_options.BlacklistedEvents.contains(name)) return false;
    // An empty whitelist lets all names through. The blacklist is checked first, so it wins for a
    // name that stands in both.
    if (!_options.WhitelistedEvents.empty() && !_options.WhitelistedEvents.contains(name)) return false;
    return isConversion || !_options.SendConversionEventsOnly;
}

void AnalyticsProvider::SetUserProperty(const std::string& name, const UserPropertyValue& value) {
    ThrowIfDisposed();
    if (name.empty()) return;
    try {
        if (value) {
            OnSetUserProperty(name, *value);
        } else {
            OnResetUserProperty(name);
        }
    } catch (...) {
        // The handler branches on the value again to name the hook that was called.
        if (value) {
            LogSetPropertyException("OnSetUserProperty", name,
                                    AnalyticsEventParameter(name, *value).ToString());
        } else {
            LogSetPropertyException("OnResetUserProperty", name, std::nullopt);
        }
    }
}

void AnalyticsProvider::LogEventException(const char* methodName, const std::string& eventName) const {
    Logging::Log(*_logger, Logging::LogLevel::Error, {59887212, "LogEventException"}, Error::current(),
                 "Unexpected exception at {MethodName}({EventName})", methodName, eventName);
}

void AnalyticsProvider::LogSetPropertyException(const char* methodName, const std::string& name,
                                                const std::optional<std::string>& value) const {
    Logging::Log(*_logger, Logging::LogLevel::Error, {685546577, "LogSetPropertyException"}, Error::current(),
                 "Unexpected exception at {MethodName}({PropertyName}, {PropertyValue})", methodName, name,
                 value);
}

void InitializableAnalyticsProvider::OnLogEvent(const AnalyticsEvent& event, bool isConversion) {
    if (_initialized) {
        OnLogEventInitialized(event, isConversion);
    } else {
        // The queue keeps a copy, as the event belongs to the caller. Its timestamp stays that of
        // its creation.
        _eventQueue.push_back(event);
    }
}

engine::Task<void> InitializableAnalyticsProvider::InitializeAsync(engine::CancelToken token) {
    ThrowIfDisposed();
    // Marked before the wait, so a second call is refused even while the first still runs.
    if (std::exchange(_initializeCalled, true)) {
        throw Error::invalidOperation("InitializeAsync has already been called.");
    }
    co_await Initialize(std::move(token));
    // Set before the queue is emptied, so an event logged during the loop goes straight out
    // instead of into a queue that nobody reads again.
    _initialized = true;
    for (const AnalyticsEvent& event : std::exchange(_eventQueue, {})) {
        // Caught one by one, so a failing event does not hold back those after it.
        try {
            OnLogEventInitialized(event, IsConversion(event.Name));
        } catch (...) {
            LogEventException("OnLogEvent", event.Name);
        }
    }
}

}  // namespace Kestrova::Analytics
