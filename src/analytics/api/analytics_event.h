/*
 * Defines an analytics event with its typed parameters, the interfaces that receive it, and a
 * builder that puts it together. The builder turns the many C++ types into the four that a
 * parameter can hold and collects them in call order. Send then adds an id and the time and hands
 * the event to the logger.
 */
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"

namespace Kestrova::Analytics {

// A name with a value of one of four types. Neither changes through its methods after
// construction.
class AnalyticsEventParameter {
public:
    using Value = std::variant<std::string, bool, std::int64_t, double>;
    AnalyticsEventParameter(std::string name, Value value)
        : _name(std::move(name)), _value(std::move(value)) {}

    const std::string& Name() const { return _name; }
    const Value& GetValue() const { return _value; }
    // Rests on the order of types in Value: text is 0, flag 1, integer 2, double 3. Reordering
    // them would break this.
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

// Adds properties that describe the user rather than a single event.
class IAnalyticsProvider : public IAnalyticsEventLogger {
public:
    virtual void SetUserProperty(const std::string& name, const AnalyticsEventParameter::Value& value) = 0;
};

// Builds one event and sends it, once:
//
//     GetEventBuilder(analytics, "wrong_word").AddParameter("word", word).AddParameter("level_id", id).Send();
//
// A text or number that is absent adds nothing.
class AnalyticsEventBuilder {
public:
    AnalyticsEventBuilder(IAnalyticsEventLogger* analytics, std::string eventName)
        : _analytics(analytics), _eventName(std::move(eventName)) {}

    AnalyticsEventBuilder& AddParameter(std::string name, std::string value) {
        return Add(std::move(name), std::move(value));
    }
    // Needed for literals: without it a const char* would convert to bool sooner than to
    // std::string. The pointer must not be null.
    AnalyticsEventBuilder& AddParameter(std::string name, const char* value) {
        return Add(std::move(name), std::string(value));
    }
    // The integral template would take a bool as well, but this exact match wins and keeps it a
    // flag.
    AnalyticsEventBuilder& AddParameter(std::string name, bool value) { return Add(std::move(name), value); }
    AnalyticsEventBuilder& AddParameter(std::string name, std::integral auto value) {
        // An unsigned 64-bit value above the signed maximum would turn negative here.
        return Add(std::move(name), static_cast<std::int64_t>(value));
    }
    AnalyticsEventBuilder& AddParameter(std::string name, std::floating_point auto value) {
        return Add(std::move(name), static_cast<double>(value));
    }
    // In whole seconds.
    AnalyticsEventBuilder& AddParameter(std::string name, engine::TimeSpan value) {
        // The division drops the fraction: 1.9 seconds is sent as 1.
        return Add(std::move(name), value.ticks() / engine::TimeSpan::ticksPerSecond);
    }
    template <class T>
    AnalyticsEventBuilder& AddParameter(std::string name, const std::optional<T>& value) {
        // An absent value still returns the builder, so the chain goes on. A present one goes to
        // the overload for its own type.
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
    AnalyticsEventBuilder& Add(std::string name, AnalyticsEventParameter::Value value) {
        // Names are not checked for duplicates: adding one twice sends both.
        _eventParams.emplace_back(std::move(name), std::move(value));
        return *this;
    }

    // Not owned and may be null. Otherwise it must live until Send.
    IAnalyticsEventLogger* _analytics;
    std::string _eventName;
    std::vector<AnalyticsEventParameter> _eventParams;
    bool _isSent = false;
};

// Without a logger the event is built and goes nowhere.
inline AnalyticsEventBuilder GetEventBuilder(IAnalyticsEventLogger* analytics, std::string eventName) {
    return AnalyticsEventBuilder(analytics, std::move(eventName));
}
inline void LogEvent(IAnalyticsEventLogger* analytics, std::string eventName) {
    GetEventBuilder(analytics, std::move(eventName)).Send();
}

}  // namespace Kestrova::Analytics
