#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova::Analytics {

// Names in exact letter case.
using EventNames = std::set<std::string, std::less<>>;

// Which events a service hears of.
struct AnalyticsOptions {
    EventNames ConversionEvents;
    bool SendConversionEventsOnly = false;
    EventNames BlacklistedEvents;
    EventNames WhitelistedEvents;  // when not empty, all others are left out
};

// The end of the road to one service: lets its events through and keeps its failures from whoever reports
// them. User properties pass unfiltered.
class AnalyticsProvider : public engine::Object, public IAnalyticsProvider, public Disposable {
public:
    AnalyticsProvider(std::unique_ptr<Logging::ILogger> logger, AnalyticsOptions options);

    // Errors after disposal.
    void LogEvent(const AnalyticsEvent& event) final;
    void SetUserProperty(const std::string& name, const UserPropertyValue& value) final;

protected:
    virtual bool ShouldLogEvent(const std::string& name, bool isConversion) const;
    virtual void OnLogEvent(const AnalyticsEvent& event, bool isConversion) = 0;
    virtual void OnResetUserProperty(const std::string& name) = 0;
    virtual void OnSetUserProperty(const std::string& name, const AnalyticsEventParameter::Value& value) = 0;

    Logging::ILogger& Logger() const { return *_logger; }
    const AnalyticsOptions& Options() const { return _options; }
    bool IsConversion(const std::string& name) const { return _options.ConversionEvents.contains(name); }
    void LogEventException(const char* methodName, const std::string& eventName) const;

private:
    void LogSetPropertyException(const char* methodName, const std::string& name,
                                 const std::optional<std::string>& value) const;

    std::unique_ptr<Logging::ILogger> _logger;
    const AnalyticsOptions _options;
};

// A provider whose service needs time to come up: events wait until then, and are delivered in their order.
class InitializableAnalyticsProvider : public AnalyticsProvider {
public:
    using AnalyticsProvider::AnalyticsProvider;
    // Once. Whoever calls it keeps the provider until it has ended. After a failure events go on waiting.
    engine::Task<void> InitializeAsync(engine::CancelToken token);

protected:
    void OnLogEvent(const AnalyticsEvent& event, bool isConversion) final;
    virtual void OnLogEventInitialized(const AnalyticsEvent& event, bool isConversion) = 0;
    virtual engine::Task<void> Initialize(engine::CancelToken token) = 0;

private:
    std::vector<AnalyticsEvent> _eventQueue;
    bool _initializeCalled = false, _initialized = false;
};

}  // namespace Kestrova::Analytics
