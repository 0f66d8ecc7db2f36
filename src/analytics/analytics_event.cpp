/*
 * Reads typed parameter values back, turns them into text, and sends a built event. The readers
 * return nothing for a value of another type, so a caller can try one after the other.
 */
#include "analytics/api/analytics_event.h"

#include "engine/base/error.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/base/session.h"

namespace Kestrova::Analytics {

std::optional<std::int64_t> AnalyticsEventParameter::TryGetIntegerOrBool() const {
    // A flag passes as 1 or 0; a double is not converted and gives nothing.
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
    // The three other types have returned above, so this get cannot throw.
    return engine::toText(std::get<double>(_value), "G15");
}

std::string AnalyticsEvent::GetParametersAsString() const {
    std::string text = "[";
    for (const AnalyticsEventParameter& parameter : Parameters) {
        // The opening bracket alone has length 1, so the first parameter gets no comma.
        if (text.size() > 1) text += ", ";
        text += parameter.Name() + "=" + parameter.ToString();
    }
    return text + "]";
}

void AnalyticsEventBuilder::Send() {
    // Marked before anything else, so a second call throws even when there is no logger.
    if (std::exchange(_isSent, true)) throw engine::Error::invalidOperation("Send() can only be called once");
    if (!_analytics) return;
    _analytics->LogEvent({std::move(_eventName), engine::newId32(),
                          engine::Session::current().clock().utcNow(), std::move(_eventParams)});
}

}  // namespace Kestrova::Analytics
