#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "engine/base/decimal.h"

// What the game reports of the player's doings. Events and user properties go to one IAnalyticsProvider,
// which passes them on to the services that listen. Main thread only.

namespace Kestrova::Analytics {

class AnalyticsEventParameter {
public:
    using Value = std::variant<std::string, bool, std::int64_t, double>;
    AnalyticsEventParameter(std::string name, Value value)
        : _name(std::move(name)), _value(std::move(value)) {}

    const std::string& Name() const { return _name; }
    const Value& GetValue() const { return _value; }
    bool IsNumber() const { return _value.index() >= 2; }
    std::optional<std::int64_t> TryGetIntegerOrBool() const;
    std::optional<double> TryGetFloat() const;
    // By invariant rules.
    std::string ToString() const;

private:
    std::string _name;
    Value _value;
};

// Something that happened, as all analytics services hear of it.
struct AnalyticsEvent {
    std::string Name;
    std::string Xguid;           // 32 hexadecimal digits
    engine::DateTime Timestamp;  // UTC
    std::vector<AnalyticsEventParameter> Parameters;

    // "[name=value, name=value]"
    std::string GetParametersAsString() const;
    std::string ToString() const { return Name + " " + GetParametersAsString(); }
};

class IAnalyticsEventLogger {
public:
    virtual ~IAnalyticsEventLogger() = default;
    virtual void LogEvent(const AnalyticsEvent& event) = 0;
};

// None clears the property.
using UserPropertyValue = std::optional<AnalyticsEventParameter::Value>;

class IAnalyticsProvider : public IAnalyticsEventLogger {
public:
    virtual void SetUserProperty(const std::string& name, const UserPropertyValue& value) = 0;
};

inline void SetUserId(IAnalyticsProvider& analytics, const std::string& userId) {
    analytics.SetUserProperty("uid", userId);
}

// Builds one event and sends it, once:
//
//     GetEventBuilder(analytics, "wrong_word").AddParameter("word", word).AddParameter("level_id", id).Send();
//
// What is absent adds nothing. Copies are the same event.
class AnalyticsEventBuilder {
public:
    AnalyticsEventBuilder(IAnalyticsEventLogger* analytics, std::string eventName);

    AnalyticsEventBuilder& AddParameter(std::string name, std::string value) {
        return Add(std::move(name), std::move(value));
    }
    AnalyticsEventBuilder& AddParameter(std::string name, const char* value) {
        return value ? Add(std::move(name), std::string(value)) : *this;
    }
    AnalyticsEventBuilder& AddParameter(std::string name, bool value) { return Add(std::move(name), value); }
    AnalyticsEventBuilder& AddParameter(std::string name, std::integral auto value) {
        return Add(std::move(name), static_cast<std::int64_t>(value));
    }
    AnalyticsEventBuilder& AddParameter(std::string name, std::floating_point auto value) {
        return Add(std::move(name), static_cast<double>(value));
    }
    AnalyticsEventBuilder& AddParameter(std::string name, const engine::Decimal& value) {
        return Add(std::move(name), value.toDouble());
    }
    // In whole seconds.
    AnalyticsEventBuilder& AddParameter(std::string name, engine::TimeSpan value) {
        return Add(std::move(name), value.ticks() / engine::TimeSpan::ticksPerSecond);
    }
    // In seconds since 1970; nothing up to then, since such moments mean "never".
    AnalyticsEventBuilder& AddParameter(std::string name, engine::DateTime value);
    template <class T>
    AnalyticsEventBuilder& AddParameter(std::string name, const std::optional<T>& value) {
        return value ? AddParameter(std::move(name), *value) : *this;
    }

    // The flow that it belongs to, and where that came from.
    AnalyticsEventBuilder& AddFunnel(const Tracking::FunnelPtr& funnel) {
        if (!funnel) return *this;
        return AddParameter("funnel_id", funnel->Id())
            .AddParameter("source", funnel->Source)
            .AddParameter("trigger", funnel->Trigger)
            .AddParameter("type", funnel->Type);
    }

    // An error of the kind InvalidOperation when called again.
    void Send();

private:
    struct Draft {
        IAnalyticsEventLogger* analytics;
        std::string name;
        std::vector<AnalyticsEventParameter> parameters;
        bool isSent = false;
    };
    AnalyticsEventBuilder& Add(std::string name, AnalyticsEventParameter::Value value);

    std::shared_ptr<Draft> _draft;
};

// Without a logger the event is built and goes nowhere.
inline AnalyticsEventBuilder GetEventBuilder(IAnalyticsEventLogger* analytics, std::string eventName) {
    return AnalyticsEventBuilder(analytics, std::move(eventName));
}
inline void LogEvent(IAnalyticsEventLogger* analytics, std::string eventName) {
    GetEventBuilder(analytics, std::move(eventName)).Send();
}

}  // namespace Kestrova::Analytics
