/*
 * Builds log entries and hands them to an ILogger. WriteTemplate fills a template and keeps its
 * values as named properties, Write takes finished text, and UnhandledException describes an
 * error. Of these, Write alone asks IsEnabled first; the other two do their formatting in any case
 * and leave the level to the logger.
 */
#include "core/api/logging.h"

#include "engine/base/format.h"

namespace Kestrova::Logging {

engine::FormatValue LogValue::Format() const {
    return std::visit(
        [](const auto& value) -> engine::FormatValue {
            // The parameter is a const reference, so its decltype matches only with const and &
            // spelled out.
            if constexpr (std::is_same_v<decltype(value), const std::monostate&>) {
                return {};
            } else {
                return value;
            }
        },
        _value);
}

std::string LogValue::ToString(std::string_view format) const {
    return engine::toText(Format(), format);
}

void WriteTemplate(ILogger& logger, LogLevel level, EventId event, const std::optional<engine::Error>& error,
                   std::string_view messageTemplate, std::initializer_list<LogValue> values) {
    LogEntry entry{level, event, {}, messageTemplate, {}, error};
    std::vector<engine::FormatValue> texts;
    texts.reserve(values.size());
    for (const LogValue& value : values) texts.push_back(value.Format());
    std::vector<std::string_view> names;
    entry.Text = engine::formatNamed(messageTemplate, texts, &names);
    entry.Properties.reserve(names.size());
    // Names and values run in step: "{Name} took {Time}ms" with Load and 12 gives Name = Load and
    // Time = 12. There may be no more names than values, as the pointer isn't tested against the
    // end.
    for (const LogValue* value = values.begin(); const std::string_view name : names) {
        entry.Properties.emplace_back(name, *value++);
    }
    logger.Write(std::move(entry));
}

void Write(ILogger& logger, LogLevel level, std::string text, const std::optional<engine::Error>& error) {
    if (logger.IsEnabled(level)) logger.Write({level, {}, std::move(text), {}, {}, error});
}

void UnhandledException(ILogger& logger, const engine::Error& error, std::string_view methodName) {
    LogEntry entry{LogLevel::Error, {0, "UnhandledException"}, "Unhandled exception", {}, {}, error};
    if (!methodName.empty()) {
        entry.Text += " at " + std::string(methodName);
        entry.Properties.emplace_back("MethodName", methodName);
    }
    logger.Write(std::move(entry));
}

}  // namespace Kestrova::Logging
