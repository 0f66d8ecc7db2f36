/*
 * Turns typed event parameters into numbers and texts, and gathers them in a builder until the
 * event is logged. The builder keeps its draft behind a shared pointer, so copies of it add to the
 * same event, and one Send closes them all.
 */
#include "core/api/analytics_event.h"

#include "core/api/utilities.h"
#include "engine/base/error.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/base/session.h"

namespace Kestrova::Analytics {

// A text or a floating-point number gives none; nothing is converted or rounded.
std::optional<std::int64_t> AnalyticsEventParameter::TryGetIntegerOrBool() const {
    if (const bool* flag = std::get_if<bool>(&_value)) return *flag ? 1 : 0;
    if (const std::int64_t* number = std::get_if<std::int64_t>(&_value)) return *number;
    return std::nullopt;
}

std::optional<double> AnalyticsEventParameter::TryGetFloat() const {
    const double* number = std::get_if<double>(&_value);
    return number ? std::optional(*number) : std::nullopt;
}

std::string AnalyticsEventParameter::ToString() const {
    if (const std::string* text = std::get_if<std::string>(&_value)) return *text;
    if (const bool* flag = std::get_if<bool>(&_value)) return *flag ? "True" : "False";
    if (const std::int64_t* number = std::get_if<std::int64_t>(&_value)) return std::to_string(*number);
    return engine::toText(std::get<double>(_value), "G15");
}

std::string AnalyticsEvent::GetParametersAsString() const {
    std::string text = "[";
    for (const AnalyticsEventParameter& parameter : Parameters) {
        // Only the opening bracket means no parameter came before: two give "[a=1, b=True]", none
        // gives "[]".
        if (text.size() > 1) text += ", ";
        text += parameter.Name() + "=" + parameter.ToString();
    }
    return text + "]";
}

AnalyticsEventBuilder::AnalyticsEventBuilder(IAnalyticsEventLogger* analytics, std::string eventName)
    : _draft(std::make_shared<Draft>(analytics, std::move(eventName))) {}

AnalyticsEventBuilder& AnalyticsEventBuilder::AddParameter(std::string name, engine::DateTime value) {
    const std::int64_t seconds = DateTimeUtility::ToUnixTimestamp(value);
    // A moment up to 1970 converts to 0, which means none, so the parameter is left out.
    return seconds > 0 ? Add(std::move(name), seconds) : *this;
}

AnalyticsEventBuilder& AnalyticsEventBuilder::Add(std::string name, AnalyticsEventParameter::Value value) {
    if (_draft->isSent) {
        throw engine::Error::invalidOperation("Cannot add event parameters after Send() has been called.");
    }
    _draft->parameters.emplace_back(std::move(name), std::move(value));
    return *this;
}

void AnalyticsEventBuilder::Send() {
    // Set before anything else, so a second call throws even when there was no logger.
    if (std::exchange(_draft->isSent, true)) {
        throw engine::Error::invalidOperation("Send() can only be called once");
    }
    if (!_draft->analytics) return;
    // Name and parameters are moved out of the draft, so nothing may be added after this.
    _draft->analytics->LogEvent(
        {std::move(_draft->name), engine::newId32(), engine::utcNow(), std::move(_draft->parameters)});
}

}  // namespace Kestrova::Analytics
