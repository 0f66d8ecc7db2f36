#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/error.h"

namespace engine {
class FormatValue;
}

// The front end of the log: whoever logs holds an ILogger of a category and writes plain lines, or lines with
// named holes, whose values the log keeps beside the text.
//
//     Info(logger, "OnFocus");
//     Log(logger, LogLevel::Error, error, "Initializer {Name} failed: {Reason}", name, reason);

namespace Kestrova::Logging {

enum class LogLevel { Trace = 0, Debug = 1, Information = 2, Warning = 3, Error = 4, Critical = 5, None = 6 };

// Names one kind of line. The name is a literal.
struct EventId {
    std::int32_t Id = 0;
    std::string_view Name;
};

// What fills a named hole.
class LogValue {
public:
    LogValue() = default;
    LogValue(std::string text) : _value(std::move(text)) {}
    LogValue(std::string_view text) : _value(std::string(text)) {}
    LogValue(const char* text) : _value(std::string(text ? text : "")) {}
    LogValue(bool flag) : _value(flag) {}
    LogValue(std::integral auto number) : _value(static_cast<std::int64_t>(number)) {}
    LogValue(float number) : _value(number) {}
    LogValue(double number) : _value(number) {}
    LogValue(engine::TimeSpan span) : _value(span) {}
    template <class T>
    LogValue(const std::optional<T>& value) {
        if (value) *this = LogValue(*value);
    }

    bool IsNull() const { return std::holds_alternative<std::monostate>(_value); }
    // By invariant rules, with the forms of engine/base/format.h.
    std::string ToString(std::string_view format = {}) const;
    engine::FormatValue Format() const;

private:
    std::variant<std::monostate, bool, std::int64_t, float, double, engine::TimeSpan, std::string> _value;
};
using LogProperty = std::pair<std::string, LogValue>;

struct LogEntry {
    LogLevel Level = LogLevel::Information;
    EventId Event;
    std::string Text;
    // With its holes; empty for a plain text.
    std::string_view Template;
    std::vector<LogProperty> Properties;
    std::optional<engine::Error> Error;
};

// Loggers may be used from any thread, and after the end of their factory, when they drop everything.
class ILogger {
public:
    virtual ~ILogger() = default;
    virtual bool IsEnabled(LogLevel level) const = 0;
    virtual void Write(LogEntry entry) = 0;
};

class ILoggerFactory {
public:
    virtual ~ILoggerFactory() = default;
    virtual std::unique_ptr<ILogger> CreateLogger(std::string category) = 0;
};

// Fills the holes in their order. A hole without a value stays as it is written.
void WriteTemplate(ILogger& logger, LogLevel level, EventId event, const std::optional<engine::Error>& error,
                   std::string_view messageTemplate, std::initializer_list<LogValue> values);

// `messageTemplate` is a literal.
template <class... Values>
void Log(ILogger& logger, LogLevel level, EventId event, const std::optional<engine::Error>& error,
         const char* messageTemplate, const Values&... values) {
    if (logger.IsEnabled(level)) {
        WriteTemplate(logger, level, event, error, messageTemplate, {LogValue(values)...});
    }
}
template <class... Values>
void Log(ILogger& logger, LogLevel level, const std::optional<engine::Error>& error,
         const char* messageTemplate, const Values&... values) {
    Log(logger, level, EventId(), error, messageTemplate, values...);
}

// Plain lines: braces in the text mean nothing.
void Write(ILogger& logger, LogLevel level, std::string text, const std::optional<engine::Error>& error = {});
inline void Trace(ILogger& logger, std::string text) {
    Write(logger, LogLevel::Trace, std::move(text));
}
inline void Debug(ILogger& logger, std::string text) {
    Write(logger, LogLevel::Debug, std::move(text));
}
inline void Info(ILogger& logger, std::string text) {
    Write(logger, LogLevel::Information, std::move(text));
}
inline void Warning(ILogger& logger, std::string text) {
    Write(logger, LogLevel::Warning, std::move(text));
}
inline void Error(ILogger& logger, std::string text, const std::optional<engine::Error>& error = {}) {
    Write(logger, LogLevel::Error, std::move(text), error);
}
// "Unhandled exception", at a method when one is named.
void UnhandledException(ILogger& logger, const engine::Error& error, std::string_view methodName = {});

}  // namespace Kestrova::Logging
